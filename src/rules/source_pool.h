// Where the rules of sources are evaluated: on a pool of their own, since their scripts may run until the deadline.
#pragma once

#include "base/cancel_token.h"
#include "base/task.h"

#include <QString>

namespace reader {

QThreadPool& sourcePool();

// The right to evaluate rules of a source, until it is destroyed. Evaluations of one source run one after another in
// the order in which they asked, those of different sources side by side. Belongs to the interface thread.
class SourceTurn {
public:
    explicit SourceTurn(QString source);
    ~SourceTurn();
    SourceTurn(const SourceTurn&) = delete;
    SourceTurn& operator=(const SourceTurn&) = delete;

    // Wait for it before anything else.
    const Deferred<>& begun() const { return m_before; }

private:
    QString m_source;
    Deferred<> m_before;
    Deferred<> m_ended;
};

// The right to evaluate rules over a page, until it is destroyed. They take up to forty times the memory of their page, so all
// pages that are worked on together may be as large as one alone; the others wait in the order in which they came. Small pages,
// nearly all, neither wait nor count. Belongs to the interface thread.
class PageShare {
public:
    // `length` is that of the page's text.
    PageShare(qsizetype length, const CancelToken& cancel);
    ~PageShare();
    PageShare(const PageShare&) = delete;
    PageShare& operator=(const PageShare&) = delete;

    static bool isSmall(qsizetype length);
    // Wait for it before anything else. A cancellation ends the wait.
    const Deferred<>& begun() const { return m_begun; }

private:
    static void admit();

    const qsizetype m_length;
    bool m_isIn = false;
    const Deferred<> m_begun;
    Subscription m_cancelling;
};

}

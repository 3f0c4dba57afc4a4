// Where the rules of sources are evaluated: on a pool of their own, since their scripts may run until the deadline.
#pragma once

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

}

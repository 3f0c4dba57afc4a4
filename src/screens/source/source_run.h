// Goes through many sources, a few at a time: one run, with a token and counters of its own, from its start to the end of
// its last job.
#pragma once

#include "base/cancel_token.h"
#include "base/page_task.h"
#include "base/subscription.h"

#include <QHash>
#include <QObject>
#include <QSet>
#include <QStringList>

#include <chrono>
#include <functional>

namespace reader {

class SourceRun : public QObject {
    Q_OBJECT

public:
    // Works on the source of the address. False: it doesn't count, because the source is gone or the token was cancelled.
    using Job = std::function<Task<bool>(QString url, CancelToken cancel)>;

    // After `patience` a job goes on beside the others, and the next one takes its place.
    explicit SourceRun(Job job, std::chrono::milliseconds patience = std::chrono::seconds(30));
    ~SourceRun() override { stop(); }

    // Leaves out those that wait or run already.
    void add(const QStringList& urls);
    QStringList newOf(const QStringList& urls) const;
    bool hasDone(const QString& url) const { return m_finished.contains(url); }
    // What runs goes on.
    void pause() { m_isPaused = true; }
    void resume();
    bool isPaused() const { return m_isPaused; }
    // Cancels what runs and drops what waits. Nothing is told any more.
    void stop();
    // They count no more, and what runs for them is cancelled.
    void withdraw(const QSet<QString>& urls);

    int total() const { return m_total; }
    int done() const { return m_done; }
    double progress() const { return m_total > 0 ? double(m_done) / m_total : 0; }

signals:
    void changed();
    // All jobs have ended or were withdrawn.
    void finished();

private:
    struct Running {
        CancelToken cancel;
        bool hasPlace = true;
    };

    void startNext();
    void leavePlace(const QString& url, const CancelToken& cancel);
    PageTask<> work(QString url, CancelToken cancel);
    // False when it was withdrawn before.
    bool take(const QString& url, const CancelToken& cancel);
    void settle();

    Job m_job;
    std::chrono::milliseconds m_patience;
    // The next one is at the end.
    QStringList m_waiting;
    QHash<QString, Running> m_running;
    QSet<QString> m_finished;
    bool m_isPaused = false;
    int m_total = 0;
    int m_done = 0;
    Subscription m_concurrency;
};

}

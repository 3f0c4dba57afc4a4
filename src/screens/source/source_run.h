// Goes through many sources, a few at a time: one run, with counters of its own, from its start to the end of its last job.
#pragma once

#include "base/cancel_token.h"
#include "base/concurrent_queue.h"

#include <QHash>
#include <QObject>
#include <QSet>
#include <QStringList>

namespace reader {

class SourceRun : public QObject {
    Q_OBJECT

public:
    // Works on the source of the address. False: it doesn't count, because the source is gone or the token was cancelled.
    using Job = std::function<Task<bool>(QString url, CancelToken cancel)>;

    // After `patience` a job goes on beside the others, and the next one takes its place.
    explicit SourceRun(Job job, std::chrono::milliseconds patience = std::chrono::seconds(30));
    ~SourceRun() override { stop(); }

    // Leaves out those that wait or run already. Gives the others.
    QStringList add(const QStringList& urls);
    QStringList newOf(QStringList urls) const;
    bool hasDone(const QString& url) const { return m_finished.contains(url); }
    // Jobs that run already go on.
    void pause();
    void resume();
    bool isPaused() const { return m_isPaused; }
    // Cancels what runs and drops what waits. Nothing is told any more.
    void stop();
    // The sources count no more, and what runs for them is cancelled.
    void withdraw(const QSet<QString>& urls);

    int total() const { return m_done + int(m_open.size()); }
    int done() const { return m_done; }
    double progress() const { return total() > 0 ? double(m_done) / total() : 0; }

signals:
    void changed();
    // All jobs have ended or were withdrawn.
    void finished();

private:
    Task<> work(QString url);

    Job m_job;
    // The sources whose jobs wait or run; the latter have a token.
    QHash<QString, std::optional<CancelToken>> m_open;
    QSet<QString> m_finished;
    int m_done = 0;
    bool m_isPaused = false;
    ConcurrentQueue m_queue;
    Subscription m_concurrency;
};

}

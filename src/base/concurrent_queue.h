// Runs asynchronous jobs on the interface thread, a limited number at once, and tells listeners what happens.
//
// When as many jobs have ended as were added, the queue pauses itself: the next batch waits for `start`.
#pragma once

#include "base/listeners.h"
#include "base/perform.h"
#include "base/priority_queue.h"

#include <any>

namespace reader {

enum class QueueEventAction { active, add, completed, error, finished, idle, next, remove };
QString toString(QueueEventAction action);

struct QueueEvent {
    QueueEventAction action;
    // completed: the job's result. error: the std::exception_ptr. next: the job's key as a QString, when it has one.
    std::any value;
};

class ConcurrentQueue {
public:
    using Listener = std::function<void(const QueueEvent&)>;

    // Jobs that take longer than the time-out count as failed, though they run on; zero means no limit.
    explicit ConcurrentQueue(std::chrono::milliseconds timeout, qint64 concurrency = 4294967296, bool autoStart = true);
    // Drops what waits. Running jobs go on unobserved.
    ~ConcurrentQueue();
    ConcurrentQueue(const ConcurrentQueue&) = delete;

    // The job is a function that gives a value, a Task or a Deferred. Gives none when the job failed, took too long or was
    // dropped, or when its key was waiting already. Never fails.
    template <typename Job> Task<std::optional<JobResult<Job>>> add(Job job, std::optional<QString> key = {})
    {
        const std::any value = co_await submit(std::move(job), std::move(key));
        if (const auto* result = std::any_cast<JobResult<Job>>(&value))
            co_return *result;
        co_return std::nullopt;
    }

    // The same for thousands of jobs that nobody waits for.
    template <typename Job> Deferred<std::any> submit(Job job, std::optional<QString> key = {})
    {
        return enqueue([job = std::move(job)] { return performAny(job); }, std::move(key));
    }

    // The results in the order of the jobs.
    template <typename Job> Task<std::vector<std::optional<JobResult<Job>>>> addAll(std::vector<Job> jobs)
    {
        std::vector<Task<std::optional<JobResult<Job>>>> tasks;
        for (auto& job : jobs)
            tasks.push_back(add(std::move(job)));
        std::vector<std::optional<JobResult<Job>>> results;
        for (auto& task : tasks)
            results.push_back(co_await task);
        co_return results;
    }

    ConcurrentQueue& start();
    // Running jobs go on.
    void pause();
    // Drops what waits, counts from zero again, and pauses. Running jobs go on, and count no more.
    void clear();
    // Takes a waiting job out; empty when there is none of that key.
    PriorityQueue::Run remove(const QString& key);
    void setConcurrency(qint64 concurrency);

    bool isPaused() const;
    qint64 addedCount() const;
    qint64 completedCount() const;
    const PriorityQueue& waiting() const;

    // Listeners are called at once, inside whatever caused the event, and may add jobs.
    [[nodiscard]] Subscription onEvent(Listener listener);
    [[nodiscard]] Subscription on(QueueEventAction action, Listener listener);

private:
    using Work = std::function<Task<std::any>()>;
    struct Core;

    template <typename Job> static Task<std::any> performAny(Job job) { co_return std::any(co_await perform(std::move(job))); }
    Deferred<std::any> enqueue(Work work, std::optional<QString> key);

    // Shared with the running jobs: a listener may end the queue.
    std::shared_ptr<Core> m_core;
};

}

/*
 * Holds added jobs in a waiting queue and runs them as coroutines up to a limit. enqueue stores a
 * job and tries to start one; `run` carries it out and hands over to `next`, which starts another
 * in its place. All state sits in Core, shared with the running jobs so that they can outlive the
 * queue. The counters have no lock, so calls must stay on one thread.
 */
#include "base/concurrent_queue.h"

#include "base/enum_names.h"

#include <QDebug>

namespace reader {

namespace {

// Resumes who waits for a job when nothing can run it any more: after its end, or because it was dropped.
struct Outcome {
    Deferred<std::any> result;
    std::any value;
    // After a failure or a drop the value is still empty, which tells the waiter that there is no
    // result.
    ~Outcome() { result.resolve(std::move(value)); }
};

}

struct ConcurrentQueue::Core {
    std::chrono::milliseconds timeout;
    qint64 concurrency;
    bool isPaused;
    qint64 addedCount = 0;
    qint64 completedCount = 0;
    // Every running job, those of an earlier batch included: after `clear` they still take up
    // places under the limit.
    qint64 pendingCount = 0;
    // Those that `clear` left running belong to an earlier one, and don't count.
    int batch = 0;
    PriorityQueue waiting;
    Listeners<const QueueEvent&> listeners;

    void publish(QueueEventAction action, std::any value = {}) const { listeners.call({action, std::move(value)}); }

    bool tryToStartAnother()
    {
        if (waiting.isEmpty()) {
            if (pendingCount == 0)
                publish(QueueEventAction::idle);
            return false;
        }
        if (isPaused || pendingCount >= concurrency)
            return false;
        // Takes the job out before calling it, so that whatever it triggers finds the queue
        // without it.
        waiting.dequeue()();
        return true;
    }

    void processQueue()
    {
        while (tryToStartAnother()) { }
    }

    // The parameters are values because they must live in the coroutine across its waits; `core`
    // thereby keeps the state alive after the queue is gone.
    static Task<> run(std::shared_ptr<Core> core, Work work, std::optional<QString> key, std::shared_ptr<Outcome> outcome)
    {
        const int batch = core->batch;
        // Counted before listeners and the job are called: if they add jobs, this place must
        // already be taken.
        ++core->pendingCount;
        core->publish(QueueEventAction::active);
        try {
            auto task = work();
            if (core->timeout.count() > 0)
                task = withTimeout(std::move(task), core->timeout, "task timed out");
            // A job never ends in the turn in which it starts: each end starts the next job, and thousands that fail at
            // once would pile up on the stack.
            co_await roundRobin();
            // Only stored here. The waiter gets it when the last holder releases the outcome, and
            // so after `next` has run.
            outcome->value = co_await task;
            core->publish(QueueEventAction::completed, outcome->value);
        } catch (...) {
            core->publish(QueueEventAction::error, std::current_exception());
        }
        core->next(key, batch == core->batch);
    }

    void next(const std::optional<QString>& key, bool counts)
    {
        // Must come before tryToStartAnother: with a limit of 1, the place would still look taken
        // and nothing would start.
        --pendingCount;
        completedCount += counts;
        qDebug().noquote().nospace() << "--> next: " << completedCount << " / " << addedCount << ",  " << waiting.size() << ", "
                                     << key.value_or("null");
        tryToStartAnother();
        publish(QueueEventAction::next, key ? std::any(*key) : std::any());
        // Failed jobs count as completed too: of three added, the third to end pauses the queue,
        // however it ended.
        if (counts && completedCount >= addedCount) {
            isPaused = true;
            publish(QueueEventAction::finished);
        }
    }
};

QString toString(QueueEventAction action) { return "QueueEventAction." + enumName(action); }

ConcurrentQueue::ConcurrentQueue(std::chrono::milliseconds timeout, qint64 concurrency, bool autoStart)
    : m_core(std::make_shared<Core>(Core {timeout, concurrency, !autoStart}))
{
}

ConcurrentQueue::~ConcurrentQueue()
{
    m_core->listeners.clear();
    clear();
}

Deferred<std::any> ConcurrentQueue::enqueue(Work work, std::optional<QString> key)
{
    // Listeners called below may destroy the queue, and m_core with it.
    const auto core = m_core;
    ++core->addedCount;
    const auto outcome = std::make_shared<Outcome>();
    const auto result = outcome->result;
    try {
        core->waiting.enqueue(
            [weak = std::weak_ptr(core), work = std::move(work), key, outcome]() mutable {
                // Core owns the waiting queue and thus this function; a strong pointer here would
                // keep Core alive through itself.
                if (auto core = weak.lock())
                    Core::run(std::move(core), std::move(work), std::move(key), std::move(outcome));
            },
            key);
        core->publish(QueueEventAction::add);
    } catch (...) {
        core->publish(QueueEventAction::error, std::current_exception());
    }
    core->tryToStartAnother();
    return result;
}

ConcurrentQueue& ConcurrentQueue::start()
{
    // Does nothing when the queue isn't paused.
    if (std::exchange(m_core->isPaused, false))
        std::shared_ptr(m_core)->processQueue();
    return *this;
}

void ConcurrentQueue::pause() { m_core->isPaused = true; }

void ConcurrentQueue::clear()
{
    m_core->addedCount = 0;
    m_core->completedCount = 0;
    ++m_core->batch;
    m_core->isPaused = true;
    // Comes last, since dropping the jobs resolves their results: whoever that wakes finds the
    // counters reset and the queue paused.
    m_core->waiting = {};
}

// The event is published even when no job had the key. The function returned still holds the job's
// outcome: calling it starts the job regardless of limit and pause, and dropping it gives the
// waiter none.
PriorityQueue::Run ConcurrentQueue::remove(const QString& key)
{
    auto run = m_core->waiting.dequeue(key);
    std::shared_ptr(m_core)->publish(QueueEventAction::remove);
    return run;
}

void ConcurrentQueue::setConcurrency(qint64 concurrency)
{
    // A higher limit starts waiting jobs at once; a lower one stops none that run.
    m_core->concurrency = concurrency;
    std::shared_ptr(m_core)->processQueue();
}

bool ConcurrentQueue::isPaused() const { return m_core->isPaused; }

qint64 ConcurrentQueue::addedCount() const { return m_core->addedCount; }

qint64 ConcurrentQueue::completedCount() const { return m_core->completedCount; }

const PriorityQueue& ConcurrentQueue::waiting() const { return m_core->waiting; }

Subscription ConcurrentQueue::onEvent(Listener listener) { return m_core->listeners.add(std::move(listener)); }

Subscription ConcurrentQueue::on(QueueEventAction action, Listener listener)
{
    return onEvent([action, listener = std::move(listener)](const QueueEvent& event) {
        if (event.action == action)
            listener(event);
    });
}

}

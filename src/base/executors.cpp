/*
 * Runs actions as coroutines that last as long as the work. The debouncer holds at most one
 * pending action, and whatever replaces it resolves its Deferred, so that its caller stops
 * waiting. The serial executor chains Deferreds; the single one shares a flag.
 */
#include "base/executors.h"

#include <QScopeGuard>

namespace reader {

DebounceExecutor::DebounceExecutor(std::chrono::milliseconds delay, std::optional<std::chrono::milliseconds> maxWait)
    : m_delay(delay)
    , m_maxWait(maxWait)
{
    m_timer.setSingleShot(true);
    // Empties m_pending before the action starts, so that a run() or dispose() meanwhile leaves
    // this one alone.
    m_timer.callOnTimeout([this] { settle(*std::exchange(m_pending, std::nullopt)); });
}

Task<> DebounceExecutor::run(Work action)
{
    const auto now = std::chrono::steady_clock::now();
    dispose();
    // Timed runs don't set m_lastRun. With a delay of 300 ms and a longest wait of 1000, a call at
    // 0 runs at once, one at 400 runs at 700, one at 1000 at once again.
    if (m_maxWait && (!m_lastRun || now - *m_lastRun >= *m_maxWait)) {
        m_lastRun = now;
        co_await action();
    } else {
        const Deferred<> done;
        m_pending = {std::move(action), done};
        m_timer.start(m_delay);
        co_await done;
    }
}

Task<> DebounceExecutor::settle(Pending pending)
{
    try {
        co_await pending.action();
        pending.done.resolve();
    } catch (...) {
        pending.done.reject(std::current_exception());
    }
}

Task<> DebounceExecutor::immediate(Work action)
{
    dispose();
    co_await action();
}

void DebounceExecutor::dispose()
{
    m_timer.stop();
    if (const auto dropped = std::exchange(m_pending, std::nullopt))
        dropped->done.resolve();
}

Task<> SerialExecutor::run(Work action)
{
    const std::shared_ptr<void> own = co_await turn();
    co_await action();
}

Task<std::shared_ptr<void>> SerialExecutor::turn()
{
    const Deferred<> done;
    const Deferred<> previous = std::exchange(m_tail, done);
    // The deleter runs even for a null pointer: dropping the last copy ends the turn, also when
    // the action throws.
    std::shared_ptr<void> own(nullptr, [done](void*) { done.resolve(); });
    co_await previous;
    co_return own;
}

Task<> SingleExecutor::run(Work action)
{
    // The copy keeps the flag alive if the executor ends before the action.
    const auto busy = m_busy;
    if (*busy)
        co_return;
    *busy = true;
    const auto release = qScopeGuard([busy] { *busy = false; });
    co_await action();
}

}

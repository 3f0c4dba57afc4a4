#include "base/executors.h"

#include <QScopeGuard>

namespace reader {

namespace {
Task<> hold(Action action) { co_await action(); }
}

DebounceExecutor::DebounceExecutor(std::chrono::milliseconds delay, std::optional<std::chrono::milliseconds> maxWait)
    : m_delay(delay)
    , m_maxWait(maxWait)
{
    m_timer.setSingleShot(true);
    m_timer.callOnTimeout([this] { start(hold(std::exchange(m_pending, nullptr)), "delayed action"); });
}

Task<> DebounceExecutor::run(Action action)
{
    const auto now = std::chrono::steady_clock::now();
    if (m_maxWait && (!m_lastRun || now - *m_lastRun >= *m_maxWait)) {
        m_lastRun = now;
        dispose();
        co_await action();
    } else {
        m_pending = std::move(action);
        m_timer.start(m_delay);
    }
}

void DebounceExecutor::immediate(Action action)
{
    dispose();
    start(hold(std::move(action)), "immediate action");
}

void DebounceExecutor::dispose()
{
    m_timer.stop();
    m_pending = nullptr;
}

Task<> SerialExecutor::run(Action action)
{
    const auto previous = m_tail;
    const Deferred<> done;
    m_tail = done;
    const auto release = qScopeGuard([done] { done.resolve(); });
    co_await previous;
    co_await action();
}

Task<> SingleExecutor::run(Action action)
{
    const auto busy = m_busy;
    if (*busy)
        co_return;
    *busy = true;
    const auto release = qScopeGuard([busy] { *busy = false; });
    co_await action();
}

}

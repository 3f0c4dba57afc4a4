// Three ways to shape how often asynchronous work runs. An action and its captures live until its work has ended.
#pragma once

#include "base/task.h"

#include <QTimer>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>

namespace reader {

using Action = std::function<Task<>()>;

// Runs the newest action after a quiet time; with a longest wait, at once when that has passed.
class DebounceExecutor {
public:
    explicit DebounceExecutor(std::chrono::milliseconds delay, std::optional<std::chrono::milliseconds> maxWait = {});

    // Ends when the action has run, or when it is scheduled.
    Task<> run(Action action);
    // Drops the pending run and runs the action now.
    void immediate(Action action);
    // Drops the pending run. So does the end of the executor.
    void dispose();

private:
    std::chrono::milliseconds m_delay;
    std::optional<std::chrono::milliseconds> m_maxWait;
    std::optional<std::chrono::steady_clock::time_point> m_lastRun;
    Action m_pending;
    QTimer m_timer;
};

// Runs actions one after another in the order in which they came. A failed one doesn't hold up those behind it.
class SerialExecutor {
public:
    SerialExecutor() { m_tail.resolve(); }

    // Ends when the action has run; fails when the action does.
    Task<> run(Action action);

private:
    Deferred<> m_tail;
};

// Drops an action while another is running.
class SingleExecutor {
public:
    // Ends when the action has run, at once when it was dropped; fails when the action does.
    Task<> run(Action action);

private:
    std::shared_ptr<bool> m_busy = std::make_shared<bool>(false);
};

}

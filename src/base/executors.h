// Three ways to shape how often asynchronous work runs. An action and its captures live until its work has ended.
#pragma once

#include "base/task.h"

#include <QTimer>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>

namespace reader {

using Work = std::function<Task<>()>;

// Runs the newest action after a quiet time; with a longest wait, at once when that has passed.
class DebounceExecutor {
public:
    explicit DebounceExecutor(std::chrono::milliseconds delay, std::optional<std::chrono::milliseconds> maxWait = {});
    ~DebounceExecutor() { dispose(); }
    Q_DISABLE_COPY(DebounceExecutor)

    // Ends when the action has run or was dropped; fails when the action does.
    Task<> run(Work action);
    // Drops the pending run and runs the action now.
    Task<> immediate(Work action);
    // Drops the pending run. So does the end of the executor.
    void dispose();

private:
    struct Pending {
        Work action;
        Deferred<> done;
    };
    static Task<> settle(Pending pending);

    std::chrono::milliseconds m_delay;
    std::optional<std::chrono::milliseconds> m_maxWait;
    std::optional<std::chrono::steady_clock::time_point> m_lastRun;
    std::optional<Pending> m_pending;
    QTimer m_timer;
};

// Runs actions one after another in the order in which they came. A failed one doesn't hold up those behind it.
class SerialExecutor {
public:
    SerialExecutor() { m_tail.resolve(); }

    // Ends when the action has run; fails when the action does.
    Task<> run(Work action);
    // For work that can't be handed over: waits for the caller's turn, which lasts as long as the result is held.
    Task<std::shared_ptr<void>> turn();

private:
    Deferred<> m_tail;
};

// Drops an action while another is running.
class SingleExecutor {
public:
    // Ends when the action has run, at once when it was dropped; fails when the action does.
    Task<> run(Work action);

private:
    std::shared_ptr<bool> m_busy = std::make_shared<bool>(false);
};

}

// Asynchronous flows on the interface thread: what a coroutine returns, starts, waits for and hands to the pool.
//
// Parameters of a coroutine are values, never references, and a lambda that captures is never itself a coroutine:
// its captures die at the first wait. After each wait, ask whether the owner still lives.
#pragma once

#include "base/time_limit.h"

#include <QCoreApplication>
#include <QCoroTask>
#include <QThreadPool>
#include <QTimer>

#include <chrono>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace reader {

// Starts at once and runs on when nobody waits. Gives its value to one waiter; for more, use a Deferred.
// `co_return m_list;` empties the member: QCoro 0.8 moves out of whatever isn't const. Copy it: `co_return QList(m_list);`
template <typename T = void> using Task = QCoro::Task<T>;

struct TimeoutError : std::runtime_error {
    explicit TimeoutError(const std::string& what = "timed out") : std::runtime_error(what) { }
};

// An error that carries a text for people or for the log.
struct Error : std::runtime_error {
    explicit Error(const QString& message) : std::runtime_error(message.toStdString()) { }
    QString message() const { return QString::fromUtf8(what()); }
};

// What the error that is being handled says; call it inside a catch block.
QString currentErrorText();

// Runs the function in a later turn of the interface thread's loop. Any thread may call it.
void post(std::function<void()> function);

// Runs the function and prints what failed, with the operation's name. For slots, timers and subscribers:
// an exception that leaves one ends the process.
void guarded(const char* operation, const std::function<void()>& function);

void printFailure(const QString& operation, const std::exception_ptr& error);

// Lets a task run that nobody waits for, and prints what failed. What it gives is dropped.
template <typename T> void start(Task<T> task, QString operation)
{
    const auto report = [](Task<T> task, QString operation) -> Task<> {
        try {
            co_await task;
        } catch (...) {
            printFailure(operation, std::current_exception());
        }
    };
    report(std::move(task), std::move(operation));
}

// A result that comes once and that any number of coroutines wait for. Copies share it. Waiters go on in a later
// turn of the loop, in the order in which they began to wait. Belongs to the interface thread.
template <typename T = void> class Deferred {
    using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;
    struct State {
        std::optional<Value> value;
        std::exception_ptr error;
        std::vector<std::coroutine_handle<>> waiters;
        bool isDone() const { return value.has_value() || error; }
    };

public:
    Deferred() : m_state(std::make_shared<State>()) { }

    bool isDone() const { return m_state->isDone(); }

    // The first result stays; later ones are dropped.
    template <typename... V> void resolve(V&&... value) const
    {
        if (isDone())
            return;
        m_state->value.emplace(std::forward<V>(value)...);
        wake();
    }
    void reject(std::exception_ptr error) const
    {
        if (isDone())
            return;
        m_state->error = std::move(error);
        wake();
    }

    auto operator co_await() const
    {
        struct Awaiter {
            std::shared_ptr<State> state;
            bool await_ready() const { return state->isDone(); }
            void await_suspend(std::coroutine_handle<> waiter) { state->waiters.push_back(waiter); }
            T await_resume() const
            {
                if (state->error)
                    std::rethrow_exception(state->error);
                if constexpr (!std::is_void_v<T>)
                    return *state->value;
            }
        };
        return Awaiter {m_state};
    }

private:
    void wake() const
    {
        if (m_state->waiters.empty())
            return;
        post([waiters = std::exchange(m_state->waiters, {}), state = m_state] {
            for (const auto waiter : waiters)
                waiter.resume();
        });
    }
    std::shared_ptr<State> m_state;
};

namespace detail {
template <typename T> Task<> settle(Task<T> task, Deferred<T> result)
{
    try {
        if constexpr (std::is_void_v<T>) {
            co_await task;
            result.resolve();
        } else {
            result.resolve(co_await task);
        }
    } catch (...) {
        result.reject(std::current_exception());
    }
}
}

// The task's result for many waiters.
template <typename T> Deferred<T> share(Task<T> task)
{
    Deferred<T> result;
    detail::settle<T>(std::move(task), result);
    return result;
}

// Fails with TimeoutError when the task takes longer. The task itself runs on unobserved.
template <typename T> Task<T> withTimeout(Task<T> task, std::chrono::milliseconds limit, std::string message = "timed out")
{
    const auto result = share<T>(std::move(task));
    // Ends with the wait: a pending timer would hold the result until the limit.
    TimeLimit timer([result, message] { result.reject(std::make_exception_ptr(TimeoutError(message))); });
    timer.start(limit);
    co_return co_await result;
}

// Waits for the load under way instead of starting a second one. Keep one as a member for each thing that loads.
template <typename T = void> class SharedLoad {
public:
    template <typename Start> Task<T> run(Start start)
    {
        if (!m_load || m_load->isDone())
            m_load = share<T>(start());
        const auto load = *m_load;
        co_return co_await load;
    }
    bool isRunning() const { return m_load && !m_load->isDone(); }

private:
    std::optional<Deferred<T>> m_load;
};

// Waits in the loop without blocking it.
Task<> sleepFor(std::chrono::milliseconds time);

// Lets the loop's other work run. Long loops wait for it between their steps.
Task<> roundRobin();

// Runs the function on the pool. It works on values: shared records, preferences and the event bus belong to the
// interface thread. Its exception reaches the waiter.
template <typename F> Deferred<std::invoke_result_t<F>> runOnPool(F function, QThreadPool* pool = QThreadPool::globalInstance())
{
    using T = std::invoke_result_t<F>;
    Deferred<T> result;
    pool->start([result, function = std::move(function)]() mutable {
        std::function<void()> settle;
        try {
            if constexpr (std::is_void_v<T>) {
                function();
                settle = [result] { result.resolve(); };
            } else {
                auto value = std::make_shared<T>(function());
                settle = [result, value] { result.resolve(std::move(*value)); };
            }
        } catch (...) {
            settle = [result, error = std::current_exception()] { result.reject(error); };
        }
        post(std::move(settle));
    });
    return result;
}

}

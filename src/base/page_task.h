// What a page, or something on it, does over several waits. A member that returns a PageTask ends quietly at its next wait
// once its object is gone or its page has closed, so that nothing has to be checked after a wait:
//
//   PageTask<> ShelfLogic::load()
//   {
//       const auto books = co_await Dbm::book().gets();
//       m_books.setBooks(books);
//   }
//   start(load(), "loading the shelf");
//
// It ends by destroying its frame, like a return at the wait: no catch block sees it, and what its variables do in their
// destructors must not need the object. Only members can be one, and only a PageTask can wait for another: it ends with it.
//
// What must outlive the page is a Task: whatever the user wants written, with all its steps and the message if it fails.
#pragma once

#include "base/task.h"

#include <QPointer>

#include <concepts>

namespace reader {

template <typename T> class PageTask;

namespace detail {

// One run of a PageTask, apart from what it gives.
class PageRun : public std::enable_shared_from_this<PageRun> {
public:
    // Its object or page is gone, a newer run has taken its place, or nobody waits any more for what it gives.
    bool isOver() const
    {
        return m_stopped || !m_object || (m_hasEnded && m_hasEnded(m_object)) || (m_waiter && m_waiter->isOver());
    }
    bool isDone() const { return m_done; }
    bool hasEnded() const { return m_ended; }
    void stop() { m_stopped = true; }

    // After a wait: goes on, or ends here.
    void goOn()
    {
        if (isOver())
            end();
        else
            m_frame.resume();
    }
    // Only while the task waits.
    void end()
    {
        const auto self = shared_from_this();
        m_frame.destroy();
        m_ended = true;
        if (const auto waiter = std::exchange(m_waiter, nullptr))
            waiter->end();
    }
    void finish(std::exception_ptr error)
    {
        m_done = true;
        m_error = std::move(error);
        if (const auto waiter = std::exchange(m_waiter, nullptr))
            waiter->goOn();
        else
            report();
        if (m_whenDone && !isOver())
            m_whenDone(m_error);
    }

    void setWaiter(std::shared_ptr<PageRun> waiter) { m_waiter = std::move(waiter); }
    void setOperation(QString operation)
    {
        m_operation = std::move(operation);
        if (m_done)
            report();
    }
    void setWhenDone(std::function<void(const std::exception_ptr&)> whenDone)
    {
        if (m_done && !isOver())
            whenDone(m_error);
        else
            m_whenDone = std::move(whenDone);
    }
    void throwError() const
    {
        if (m_error)
            std::rethrow_exception(m_error);
    }

protected:
    template <typename O>
    PageRun(O& object, std::coroutine_handle<> frame) : m_object(const_cast<std::remove_const_t<O>*>(&object))
                                                      , m_frame(frame)
    {
        if constexpr (requires { object.hasEnded(); })
            m_hasEnded = [](const QObject* object) { return static_cast<const O*>(object)->hasEnded(); };
    }

private:
    void report() const
    {
        if (m_error && !m_operation.isEmpty())
            printFailure(m_operation, m_error);
    }

    QPointer<QObject> m_object;
    bool (*m_hasEnded)(const QObject*) = nullptr;
    std::coroutine_handle<> m_frame;
    std::shared_ptr<PageRun> m_waiter;
    std::exception_ptr m_error;
    QString m_operation;
    std::function<void(const std::exception_ptr&)> m_whenDone;
    bool m_stopped = false;
    bool m_done = false;
    bool m_ended = false;
};

template <typename T> class PageRunOf : public PageRun {
public:
    template <typename O> PageRunOf(O& object, std::coroutine_handle<> frame) : PageRun(object, frame) { }
    std::optional<std::conditional_t<std::is_void_v<T>, std::monostate, T>> value;
};

// Waits for anything but a PageTask. Somebody else waits in its place, so that the frame can be destroyed instead of resumed.
template <typename A> class PageWait {
    static decltype(auto) awaiter(A&& awaitable)
    {
        if constexpr (requires { std::forward<A>(awaitable).operator co_await(); })
            return std::forward<A>(awaitable).operator co_await();
        else if constexpr (requires { operator co_await(std::forward<A>(awaitable)); })
            return operator co_await(std::forward<A>(awaitable));
        else
            return std::forward<A>(awaitable);
    }
    using T = decltype(awaiter(std::declval<A>()).await_resume());
    using Value = std::conditional_t<std::is_void_v<T>, std::monostate, std::decay_t<T>>;

    struct Detached {
        struct promise_type {
            Detached get_return_object() { return {}; }
            std::suspend_never initial_suspend() noexcept { return {}; }
            std::suspend_never final_suspend() noexcept { return {}; }
            void return_void() { }
            void unhandled_exception() { std::terminate(); }
        };
    };

public:
    PageWait(A&& awaitable, std::shared_ptr<PageRun> run) : m_awaitable(std::forward<A>(awaitable)), m_run(std::move(run)) { }

    bool await_ready() const { return false; }
    bool await_suspend(std::coroutine_handle<>)
    {
        const auto run = m_run;
        if (!run->isOver()) {
            stand(this);
            if (!m_done) {
                m_waits = true;
                return true;
            }
            if (!run->isOver())
                return false;
        }
        run->end(); // and with it this object
        return true;
    }
    T await_resume()
    {
        if (m_error)
            std::rethrow_exception(m_error);
        if constexpr (!std::is_void_v<T>)
            return std::move(*m_value);
    }

private:
    static Detached stand(PageWait* wait)
    {
        try {
            if constexpr (std::is_void_v<T>)
                co_await std::forward<A>(wait->m_awaitable);
            else
                wait->m_value.emplace(co_await std::forward<A>(wait->m_awaitable));
        } catch (...) {
            wait->m_error = std::current_exception();
        }
        wait->m_done = true;
        if (wait->m_waits) {
            const auto run = wait->m_run;
            run->goOn();
        }
    }

    A m_awaitable;
    std::shared_ptr<PageRun> m_run;
    std::optional<Value> m_value;
    std::exception_ptr m_error;
    bool m_done = false;
    bool m_waits = false;
};

template <typename T> class PageTaskWait {
public:
    PageTaskWait(std::shared_ptr<PageRunOf<T>> awaited, std::shared_ptr<PageRun> run)
        : m_awaited(std::move(awaited))
        , m_run(std::move(run))
    {
    }

    bool await_ready() const { return false; }
    bool await_suspend(std::coroutine_handle<>)
    {
        const auto run = m_run;
        if (run->isOver() || m_awaited->hasEnded()) {
            m_awaited->stop();
            run->end();
            return true;
        }
        if (m_awaited->isDone())
            return false;
        m_awaited->setWaiter(run);
        return true;
    }
    T await_resume()
    {
        m_awaited->throwError();
        if constexpr (!std::is_void_v<T>)
            return std::move(*m_awaited->value);
    }

private:
    std::shared_ptr<PageRunOf<T>> m_awaited;
    std::shared_ptr<PageRun> m_run;
};

template <typename T> class PagePromiseBase {
public:
    template <typename O, typename... Arguments> explicit PagePromiseBase(std::coroutine_handle<> frame, O& object)
    {
        static_assert(std::derived_from<O, QObject>, "Only a member of a QObject can be a PageTask: it ends with the object.");
        m_run = std::make_shared<PageRunOf<T>>(object, frame);
    }

    PageTask<T> get_return_object() { return PageTask<T>(m_run); }
    std::suspend_never initial_suspend() noexcept { return {}; }
    std::suspend_never final_suspend() noexcept
    {
        const auto run = m_run;
        run->finish(m_error);
        return {};
    }
    void unhandled_exception() { m_error = std::current_exception(); }

    template <typename A> PageWait<A> await_transform(A&& awaitable) { return PageWait<A>(std::forward<A>(awaitable), m_run); }
    template <typename U> PageTaskWait<U> await_transform(PageTask<U>&& task) { return {std::move(task.m_run), m_run}; }
    template <typename U> PageTaskWait<U> await_transform(PageTask<U>& task) { return {task.m_run, m_run}; }

protected:
    std::shared_ptr<PageRunOf<T>> m_run;

private:
    std::exception_ptr m_error;
};

template <typename T> class PagePromise : public PagePromiseBase<T> {
public:
    template <typename O, typename... Arguments>
    explicit PagePromise(O& object, Arguments&...)
        : PagePromiseBase<T>(std::coroutine_handle<PagePromise>::from_promise(*this), object)
    {
    }
    template <typename V> void return_value(V&& value) { this->m_run->value.emplace(std::forward<V>(value)); }
};

template <> class PagePromise<void> : public PagePromiseBase<void> {
public:
    template <typename O, typename... Arguments>
    explicit PagePromise(O& object, Arguments&...)
        : PagePromiseBase<void>(std::coroutine_handle<PagePromise>::from_promise(*this), object)
    {
    }
    void return_void() { }
};

}

template <typename T = void> class [[nodiscard]] PageTask {
public:
    using promise_type = detail::PagePromise<T>;

    PageTask() = default;

    bool isRunning() const { return m_run && !m_run->isDone() && !m_run->hasEnded(); }
    // The task ends at its next wait.
    void stop()
    {
        if (m_run)
            m_run->stop();
    }

    // Called with what failed, or null; at once when it is done already, never when it ended before, or its object has.
    void whenDone(std::function<void(const std::exception_ptr& error)> function)
    {
        if (m_run)
            m_run->setWhenDone(std::move(function));
    }

private:
    template <typename> friend class detail::PagePromiseBase;
    template <typename U> friend void start(const PageTask<U>& task, QString operation);
    explicit PageTask(std::shared_ptr<detail::PageRunOf<T>> run) : m_run(std::move(run)) { }

    std::shared_ptr<detail::PageRunOf<T>> m_run;
};

// Lets the task run, and prints what failed.
template <typename T> void start(const PageTask<T>& task, QString operation)
{
    if (task.m_run)
        task.m_run->setOperation(std::move(operation));
}

}

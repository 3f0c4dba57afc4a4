// Runs a job that gives a value, a Task or a Deferred, and holds it, with what it captures, until its work has ended.
// That makes a lambda that captures safe as a job, even when it is a coroutine itself.
#pragma once

#include "base/task.h"

namespace reader {

namespace detail {
template <typename T> struct Awaited {
    using Type = T;
    static constexpr bool waits = false;
};
template <typename T> struct Awaited<Task<T>> {
    using Type = T;
    static constexpr bool waits = true;
};
template <typename T> struct Awaited<Deferred<T>> : Awaited<Task<T>> { };

template <typename Job> using AwaitedOf = Awaited<std::invoke_result_t<Job>>;
}

// The result of a job that gives nothing.
struct Nothing { };

// What a job gives in the end.
template <typename Job>
using JobResult
    = std::conditional_t<std::is_void_v<typename detail::AwaitedOf<Job>::Type>, Nothing, typename detail::AwaitedOf<Job>::Type>;

template <typename Job> Task<JobResult<Job>> perform(Job job)
{
    constexpr bool waits = detail::AwaitedOf<Job>::waits;
    if constexpr (std::is_same_v<JobResult<Job>, Nothing>) {
        if constexpr (waits)
            co_await job();
        else
            job();
        co_return Nothing();
    } else if constexpr (waits) {
        co_return co_await job();
    } else {
        co_return job();
    }
}

}

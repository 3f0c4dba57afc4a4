// Ends what takes too long.
#pragma once

#include <chrono>
#include <ctime>

namespace reader {

// How long this thread has worked.
inline std::chrono::nanoseconds workTime()
{
    timespec time {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

struct Deadline {
    using Clock = std::chrono::steady_clock;

    // Never over.
    Deadline() = default;
    // With `countsWork` it goes by what this thread works: a long text must read the same while others keep the computer busy.
    explicit Deadline(std::chrono::nanoseconds limit, bool countsWork)
        : time(Clock::now() + limit)
        , lastWork(countsWork ? workTime() + limit : std::chrono::nanoseconds(0))
    {
    }

    Clock::time_point time = Clock::time_point::max();
    std::chrono::nanoseconds lastWork {0};
    // For those who look at the clock only now and then.
    unsigned steps = 0;

    bool isOver()
    {
        const auto now = Clock::now();
        if (now <= time)
            return false;
        const auto left = lastWork - workTime();
        time = now + left;
        return left.count() <= 0;
    }
};

}

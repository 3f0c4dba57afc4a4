// What takes long must come out the same on a busy computer: there only the thread's own work counts.
#pragma once

#include <QtGlobal>

#include <chrono>
#include <ctime>

namespace reader {

class Deadline {
    using Clock = std::chrono::steady_clock;

public:
    // What is short goes by the clock alone: it costs less to ask.
    explicit Deadline(std::chrono::nanoseconds limit, bool isLong = true)
        : m_time(Clock::now() + limit)
        , m_lastWork(isLong ? workTime() + limit : std::chrono::nanoseconds(0))
    {
    }

    bool isOver()
    {
        const auto now = Clock::now();
        if (now <= m_time)
            return false;
        const auto left = m_lastWork - workTime();
        m_time = now + left;
        return left.count() <= 0;
    }
    // Of many short steps only some ask for the time.
    bool isOverAfterStep() { return (++m_steps & 63) == 0 && isOver(); }

private:
    // How long this thread has worked.
    static std::chrono::nanoseconds workTime()
    {
        timespec time {};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
    }

    Clock::time_point m_time;
    std::chrono::nanoseconds m_lastWork;
    uint m_steps = 0;
};

}

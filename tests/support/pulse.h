// How long the interface thread is held while something runs.
#pragma once

#include <QTimer>

#include <algorithm>
#include <ctime>

namespace reader {

// The longest work between two turns of the loop: by the clock, and in time that the thread really had, since other
// programs may hold it too.
class Pulse {
public:
    Pulse()
    {
        m_timer.callOnTimeout([this] {
            m_longest = std::max(m_longest, now(CLOCK_MONOTONIC) - m_turn);
            m_longestWork = std::max(m_longestWork, now(CLOCK_THREAD_CPUTIME_ID) - m_work);
            begin();
        });
        begin();
        m_timer.setTimerType(Qt::PreciseTimer);
        m_timer.start(2);
    }
    double longest() const { return m_longest; }
    double longestWork() const { return m_longestWork; }

private:
    static double now(clockid_t clock)
    {
        timespec time {};
        clock_gettime(clock, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    }
    void begin()
    {
        m_turn = now(CLOCK_MONOTONIC);
        m_work = now(CLOCK_THREAD_CPUTIME_ID);
    }

    QTimer m_timer;
    double m_turn = 0;
    double m_work = 0;
    double m_longest = 0;
    double m_longestWork = 0;
};

}

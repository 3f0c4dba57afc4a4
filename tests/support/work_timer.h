// How much this program works, for tests of what must not take long.
#pragma once

#include <QtGlobal>

#include <ctime>

namespace reader {

// Starts when it is made and is read like a QElapsedTimer, but stands still while others keep the machine busy.
class WorkTimer {
public:
    // In milliseconds, of all threads together.
    qint64 elapsed() const { return now() - m_start; }

private:
    static qint64 now()
    {
        timespec time {};
        clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
        return qint64(time.tv_sec) * 1000 + time.tv_nsec / 1'000'000;
    }

    qint64 m_start = now();
};

}

/*
 * Halts running time limits while a ThinkingTime exists, and later lets them go on with the time
 * they had left. Both classes share one set and one counter; each change of the counter or of the
 * leaving flag calls followAll(), which parks or restarts the timers.
 */
#include "base/time_limit.h"

#include <QSet>

namespace reader {

namespace {

struct Limits {
    QSet<TimeLimit*> all;
    int questions = 0;
    bool isLeaving = false;

    bool standStill() const { return questions > 0 && !isLeaving; }
};

Limits& limits()
{
    // Not deleted, so limits destroyed at program exit can still take themselves out.
    static auto* limits = new Limits;
    return *limits;
}

}

TimeLimit::TimeLimit(std::function<void()> over)
{
    m_timer.setSingleShot(true);
    m_timer.callOnTimeout(std::move(over));
    limits().all.insert(this);
}

TimeLimit::~TimeLimit() { limits().all.remove(this); }

void TimeLimit::start(std::chrono::milliseconds limit)
{
    m_timer.start(limit);
    // Parks the new limit at once when a question is open.
    follow();
}

void TimeLimit::stop()
{
    m_timer.stop();
    m_left.reset();
}

void TimeLimit::follow()
{
    if (!limits().standStill()) {
        if (const auto left = std::exchange(m_left, std::nullopt))
            m_timer.start(*left);
    } else if (m_timer.isActive()) {
        m_left = m_timer.remainingTimeAsDuration();
        m_timer.stop();
    }
}

void TimeLimit::followAll()
{
    for (TimeLimit* limit : std::as_const(limits().all))
        limit->follow();
}

ThinkingTime::ThinkingTime()
{
    ++limits().questions;
    TimeLimit::followAll();
}

ThinkingTime::~ThinkingTime()
{
    --limits().questions;
    TimeLimit::followAll();
}

void ThinkingTime::end()
{
    limits().isLeaving = true;
    TimeLimit::followAll();
}

}

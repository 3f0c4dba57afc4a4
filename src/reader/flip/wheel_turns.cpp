/*
 * Adds up wheel steps into page turns: 1 forward, -1 back, 0 for none. An event goes through see()
 * before take(), as see() starts the count anew after a pause and tells swipes from notches.
 */
#include "reader/flip/wheel_turns.h"

namespace reader {

namespace {

constexpr int kNotch = 120;
// Some mice divide their notches, evenly.
constexpr int kPartOfNotch = 15;
constexpr quint64 kPause = 150;

}

void WheelTurns::see(const QWheelEvent& event)
{
    if (event.phase() == Qt::ScrollBegin || event.timestamp() - m_lastAt > kPause)
        *this = {};
    m_lastAt = event.timestamp();
    const QPoint step = event.angleDelta();
    m_isSwipe |= event.phase() != Qt::NoScrollPhase || step.x() % kPartOfNotch != 0 || step.y() % kPartOfNotch != 0;
    ++m_seen;
}

int WheelTurns::take(const QWheelEvent& event)
{
    ++m_taken;
    // A swipe turns one page at most, and none if an event was seen but not taken.
    if (m_isSwipe && (m_hasTurned || m_taken < m_seen))
        return 0;
    m_way += event.angleDelta();
    const int way = std::abs(m_way.x()) > std::abs(m_way.y()) ? m_way.x() : m_way.y();
    if (std::abs(way) < kNotch)
        return 0;
    m_way = {};
    m_hasTurned = true;
    // Qt counts turns towards the user as negative.
    return way < 0 ? 1 : -1;
}

}

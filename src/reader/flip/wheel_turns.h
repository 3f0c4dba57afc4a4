// Which way the wheel turns the pages: one a notch. A touchpad tells of a swipe in many small steps, up, down or sideways; the
// whole swipe turns one page.
#pragma once

#include <QPoint>
#include <QWheelEvent>

namespace reader {

class WheelTurns {
public:
    // Sees all events that come to the window: a swipe that began on something else, such as a list at its end, turns nothing.
    void see(const QWheelEvent& event);
    // Takes the events that the pages get. 1 turns on and -1 back.
    int take(const QWheelEvent& event);

private:
    // When the last event came, by the system's clock, however long the program was busy.
    quint64 m_lastAt = 0;
    bool m_isSwipe = false;
    bool m_hasTurned = false;
    int m_seen = 0;
    int m_taken = 0;
    QPoint m_way;
};

}

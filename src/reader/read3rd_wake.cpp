/*
 * Holds the wake lock as long as a count of seconds isn't 0. The count changes only in set(),
 * which keeps the lock and the signal in step with it. tick() lowers a positive count while the
 * app is in front, and input in the followed window starts it over from the preference. A negative
 * count never runs down.
 */
#include "reader/read3rd_wake.h"

#include "base/global.h"
#include "settings/num_ext.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"

#include <QEvent>

namespace reader {

void Read3rdWake::set(qint64 seconds)
{
    m_seconds = seconds;
    lock();
    emit changed();
}

void Read3rdWake::begin() { set(PrefsReadControl::wakelockTime()); }

void Read3rdWake::lock() { m_lock.set(m_seconds != 0); }

void Read3rdWake::tick()
{
    if (m_seconds > 0 && Global::shared().state == AppLifecycleState::resumed)
        set(m_seconds - 1);
}

void Read3rdWake::changeMinutes(double minutes)
{
    // Fractions are dropped before the multiplication: 15.9 gives 900 seconds. -1 becomes -60,
    // which still means always.
    PrefsReadControl::wakelockTime.set(qint64(minutes) * 60);
    begin();
}

void Read3rdWake::follow(QObject* window)
{
    // The former window may be gone already; the QPointer is null then.
    if (m_window)
        m_window->removeEventFilter(this);
    m_window = window;
    if (window)
        window->installEventFilter(this);
}

bool Read3rdWake::eventFilter(QObject*, QEvent* event)
{
    switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::TouchBegin:
    case QEvent::TouchEnd:
    case QEvent::Wheel:
        // A time that has run out stays so.
        if (m_seconds > 0)
            begin();
        break;
    default:
        break;
    }
    // The events are only watched; true would keep them from the window.
    return false;
}

QString Read3rdWake::brief() const
{
    if (m_seconds == 0)
        return Trans::tr("read_wakelock_title");
    return m_seconds < 0 ? Trans::tr("read_wakelock_always") : IntExt::secondsToMMss(m_seconds);
}

QString Read3rdWake::detail() const
{
    if (m_seconds < 0)
        return Trans::tr("read_wakelock_alwaysLong");
    if (m_seconds > 0)
        return Trans::tr("read_wakelock_timingOff", {{"m", IntExt::secondsToMMss(m_seconds)}});
    const QString system = Trans::tr("read_wakelock_systemLong");
    // A count of 0 has two causes. If the preference names a time, that time has run out, and the
    // text says so first.
    return PrefsReadControl::wakelockTime() > 0 ? Trans::tr("read_wakelock_timingEnd") + u": "_qs + system : system;
}

QString Read3rdWake::option(int minutes)
{
    if (minutes == 0)
        return Trans::tr("read_wakelock_system");
    return minutes < 0 ? Trans::tr("read_wakelock_always") : QString::number(minutes) + Trans::tr("duration_unitFull_minute");
}

}

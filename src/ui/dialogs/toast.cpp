/*
 * Holds the one message of the whole program. It counts as shown while its timer runs, so both the
 * start and the end of the timer emit changed. Views also register their bars here, and floor()
 * works out from those how far down messages may reach.
 */
#include "ui/dialogs/toast.h"

#include <QQuickItem>
#include <QQuickWindow>

namespace reader {

namespace {
// A message fits below a bar that lies so high.
constexpr double kRoomBelow = 200;
}

Toast& Toast::shared()
{
    static Toast toast;
    return toast;
}

Toast::Toast()
{
    m_timer.setSingleShot(true);
    connect(&m_timer, &QTimer::timeout, this, &Toast::changed);
}

// Without a time, 50 characters stay for 1200 + 50 * 60 = 4200 ms. The bounds are 2000 and 6000
// ms, the upper one reached at 80 characters. Starting the timer anew gives a replacing message
// its full time.
void Toast::show(const QString& message, int kind, int time)
{
    if (message.isEmpty())
        return;
    Toast& toast = shared();
    toast.m_message = message;
    toast.m_kind = kind;
    // Chinese texts take few characters.
    toast.m_timer.start(time > 0 ? time : std::clamp<int>(1200 + int(message.size()) * 60, 2000, 6000));
    emit toast.changed();
}

void Toast::keepClearOf(QQuickItem* bar)
{
    m_bars.append(bar);
    for (const auto change : {&QQuickItem::visibleChanged, &QQuickItem::yChanged, &QQuickItem::heightChanged})
        connect(bar, change, this, &Toast::floorChanged);
    // floor() reads through each pointer in the list, so a bar has to leave it when it is
    // destroyed.
    connect(bar, &QObject::destroyed, this, [this, bar] {
        m_bars.removeOne(bar);
        emit floorChanged();
    });
    emit floorChanged();
}

double Toast::floor() const
{
    // Stays at this largest value when no visible bar reaches the window's lowest 200 units, which
    // means no limit.
    double floor = std::numeric_limits<double>::max();
    for (const QQuickItem* bar : m_bars) {
        const QRectF place = bar->mapRectToScene(bar->boundingRect());
        if (bar->isVisible() && place.height() > 0 && bar->window() && place.bottom() > bar->window()->height() - kRoomBelow)
            floor = std::min(floor, place.top());
    }
    return floor;
}

}

#include "ui/window/lifted_finger.h"

#include <QCoreApplication>
#include <QGuiApplication>
#include <QQuickItem>
#include <QQuickWindow>
#include <QStyleHints>
#include <QTouchEvent>

namespace reader {

namespace {

bool isInList(const QQuickItem* item)
{
    while (item && !item->inherits("QQuickFlickable"))
        item = item->parentItem();
    return item;
}

// A list takes the finger from its buttons and sliders as soon as it scrolls. At its end, or where all of it is in view, it
// doesn't, and they would take the swipe for a press.
bool wasSwipe(const QQuickItem* pressed, const QEventPoint& finger)
{
    const QPointF way = finger.scenePosition() - finger.scenePressPosition();
    // Sliders that are being dragged keep it.
    return std::abs(way.y()) > std::max<qreal>(std::abs(way.x()), QGuiApplication::styleHints()->startDragDistance())
        && pressed->inherits("QQuickControl") && !pressed->keepTouchGrab() && isInList(pressed);
}

}

LiftedFinger::LiftedFinger(QQuickWindow& window) { window.installEventFilter(this); }

bool LiftedFinger::eventFilter(QObject* window, QEvent* event)
{
    if (event->type() != QEvent::TouchUpdate && event->type() != QEvent::TouchEnd)
        return false;
    const auto* touch = static_cast<QTouchEvent*>(event);
    for (const QEventPoint& finger : touch->points()) {
        auto* pressed = qobject_cast<QQuickItem*>(touch->exclusiveGrabber(finger));
        if (pressed && finger.state() == QEventPoint::Released && wasSwipe(pressed, finger))
            pressed->ungrabTouchPoints();
    }
    // Else what lies where the finger was would look hovered from then on.
    if (event->type() == QEvent::TouchEnd)
        QCoreApplication::postEvent(window, new QEvent(QEvent::Leave));
    return false;
}

}

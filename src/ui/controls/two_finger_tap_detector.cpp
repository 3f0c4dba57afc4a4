/*
 * Watches the touches of the window that the item is in and keeps the ids of the fingers that came
 * down within its bounds. The filter moves along when the item changes windows. It returns false
 * on every path, so the touches still reach their receivers.
 */
#include "ui/controls/two_finger_tap_detector.h"

#include <QQuickWindow>
#include <QTouchEvent>

namespace reader {

void TwoFingerTapDetector::itemChange(ItemChange change, const ItemChangeData& value)
{
    if (change == ItemSceneChange) {
        if (m_window)
            m_window->removeEventFilter(this);
        m_window = value.window;
        // Fingers still down in the old window would never be seen lifted.
        m_fingers.clear();
        if (m_window)
            m_window->installEventFilter(this);
    }
    QQuickItem::itemChange(change, value);
}

bool TwoFingerTapDetector::eventFilter(QObject*, QEvent* event)
{
    // A cancelled touch is lifted without a word: it must not count with the next one.
    if (event->type() == QEvent::TouchCancel)
        m_fingers.clear();
    if (event->type() != QEvent::TouchBegin && event->type() != QEvent::TouchUpdate && event->type() != QEvent::TouchEnd)
        return false;
    for (const QEventPoint& point : static_cast<QTouchEvent*>(event)->points()) {
        // A finger is forgotten wherever it is lifted, even outside the item.
        if (point.state() == QEventPoint::Released)
            m_fingers.remove(point.id());
        if (point.state() != QEventPoint::Pressed || !contains(mapFromScene(point.scenePosition())))
            continue;
        m_fingers.insert(point.id());
        // A third finger empties the set, so counting starts again with the next press.
        if (m_fingers.size() == 2)
            emit twoFingerTap();
        else if (m_fingers.size() > 2)
            m_fingers.clear();
    }
    return false;
}

}

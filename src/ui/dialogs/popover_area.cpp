/*
 * Places a popover once its content has a size, and watches the pointer events of its children to
 * tell taps from drags and long presses. A press is remembered in m_press and judged at its
 * release; a tap then closes the popover through the event queue, after the pressed item has had
 * its turn. Meanwhile m_held makes leave() do nothing after any other release.
 */
#include "ui/dialogs/popover_area.h"

#include "ui/dialogs/popover_placement.h"
#include "ui/navigation/route.h"

#include <QPointerEvent>
#include <QQuickWindow>

namespace reader {

// Without this flag childMouseEventFilter would not be called.
PopoverArea::PopoverArea(QQuickItem* parent) : QQuickItem(parent) { setFiltersChildMouseEvents(true); }

void PopoverArea::itemChange(ItemChange change, const ItemChangeData& data)
{
    QQuickItem::itemChange(change, data);
    // The first time that everything inside has its size.
    if (change == ItemSceneChange && data.window && !m_placed)
        m_layout = connect(data.window, &QQuickWindow::afterAnimating, this, &PopoverArea::place);
}

void PopoverArea::place()
{
    // One call is enough, and afterAnimating would otherwise come with every frame.
    disconnect(m_layout);
    const Route* route = Route::qmlAttachedProperties(this);
    if (!m_frame || !route)
        return;
    const PopoverPlacement placement(size(), mapRectFromScene(route->anchor()), m_frame->size());
    m_above = placement.above;
    m_maximumHeight = placement.maximumHeight;
    m_frameX = placement.left;
    m_arrowX = placement.arrow;
    m_scaleOrigin = {placement.scaleX, placement.scaleY};
    m_placed = true;
    emit placedChanged();
}

void PopoverArea::leave()
{
    Route* route = Route::qmlAttachedProperties(this);
    if (route && !m_held)
        route->close();
}

bool PopoverArea::childMouseEventFilter(QQuickItem* item, QEvent* event)
{
    if (!event->isPointerEvent())
        return false;
    auto* pointer = static_cast<QPointerEvent*>(event);
    if (pointer->pointCount() == 0)
        return false;
    const Route* route = Route::qmlAttachedProperties(this);
    const QPointF position = pointer->point(0).scenePosition();
    if (pointer->isBeginEvent()) {
        // Nothing can be chosen any more while it takes its leave.
        if (!route || !route->isOpen())
            return true;
        m_press = {position, pointer->timestamp()};
    } else if (pointer->isEndEvent() && m_press) {
        const QPointF way = position - m_press->first;
        // Up to 10 units along each axis and 500 ms make a tap: a move of (6, 8) in 300 ms is one,
        // while 12 sideways or a hold of 600 ms isn't.
        const bool tap = std::abs(way.x()) <= 10 && std::abs(way.y()) <= 10 && pointer->timestamp() - m_press->second <= 500;
        m_press.reset();
        released(tap);
    }
    // The event goes on to the item inside, which still handles its own press and release.
    return false;
}

// What it points at lies elsewhere in a window of another size.
void PopoverArea::geometryChange(const QRectF& geometry, const QRectF& old)
{
    QQuickItem::geometryChange(geometry, old);
    // Size changes before the placing belong to the first layout and are ignored. The call is
    // queued so that the route isn't closed in the middle of a geometry change.
    if (m_placed && geometry.size() != old.size())
        QMetaObject::invokeMethod(this, &PopoverArea::leave, Qt::QueuedConnection);
}

void PopoverArea::released(bool tap)
{
    // Set at once, because the item handles this release before the queued call runs and may call
    // leave() itself.
    m_held = !tap;
    // The item under the pointer comes first.
    QMetaObject::invokeMethod(
        this,
        [this, tap] {
            if (tap)
                leave();
            m_held = false;
        },
        Qt::QueuedConnection);
}

}

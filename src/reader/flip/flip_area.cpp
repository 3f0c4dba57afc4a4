/*
 * Makes one state, m_press, out of mouse events that come from two sides: those for the item
 * itself, and those for its children, which it filters. A press begins undecided, becomes a hold
 * by the timer or a drag or something else by its first real movement, and ends in release() or
 * cancel(). What comes of it goes to the logic's flip, selection and gesture parts, as do the
 * wheel and keys.
 */
#include "reader/flip/flip_area.h"

#include "settings/prefs_read_control.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QStyleHints>

namespace reader {

namespace {
// The speed at the end of a drag comes from its last part.
constexpr qint64 kSpeedTime = 100;
}

FlipArea::FlipArea(QQuickItem* parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton);
    setFiltersChildMouseEvents(true);
    m_hold.setSingleShot(true);
    m_hold.callOnTimeout([this] {
        if (m_press != Press::undecided)
            return;
        // Whoever selects has to do it during this signal, as the next check asks for the result.
        emit held(m_start);
        // Where there is nothing to select, it stays a press like any other.
        if (!m_logic->selection.exists())
            return;
        m_press = Press::hold;
        setKeepMouseGrab(true);
    });
    m_clock.start();
}

// Dragging down (way above 0) moves the content towards its beginning, so there is room until that
// is reached. Without a scroller there is none.
bool FlipArea::scrolls(double way) const
{
    return m_scroller && !m_scroller->property(way > 0 ? "atYBeginning" : "atYEnd").toBool();
}

void FlipArea::press(const QPointF& point, QQuickItem* child)
{
    m_press = Press::undecided;
    m_start = point;
    m_scroller = child;
    while (m_scroller && !m_scroller->inherits("QQuickFlickable"))
        m_scroller = m_scroller->parentItem();
    m_samples = {{m_clock.elapsed(), point}};
    // A child that doesn't scroll, such as a button, keeps its long press to itself.
    if (!child || m_scroller)
        m_hold.start(QGuiApplication::styleHints()->mousePressAndHoldInterval());
}

bool FlipArea::move(const QPointF& point)
{
    const qint64 now = m_clock.elapsed();
    m_samples.append({now, point});
    // Keeps one sample from before the time span, so that the speed covers all of it. At 500,
    // samples of 350, 390 and 450 lose only the first, as 390 is already older than 400.
    while (m_samples.size() > 2 && m_samples[1].time < now - kSpeedTime)
        m_samples.removeFirst();
    if (m_press == Press::drag) {
        m_logic->flip.dragUpdate(point);
    } else if (m_press == Press::hold) {
        emit heldMoved(point);
    } else if (m_press == Press::undecided) {
        const QPointF way = point - m_start;
        const int threshold = QGuiApplication::styleHints()->startDragDistance();
        const double along = std::abs(m_logic->flip.isVertical() ? way.y() : way.x());
        const double across = std::abs(m_logic->flip.isVertical() ? way.x() : way.y());
        if (along <= threshold && across <= threshold)
            return false;
        m_hold.stop();
        // Decided once for the whole press: a view that reaches its end halfway doesn't hand the
        // drag over. With vertical turning, a view that can still scroll that way goes first.
        const bool isOwn = along >= across && !(m_logic->flip.isVertical() && scrolls(way.y()));
        m_press = isOwn ? Press::drag : Press::other;
        if (!isOwn)
            return false;
        setKeepMouseGrab(true);
        m_logic->selection.hideContextMenu();
        // Starts from here and not from m_start, or the page would jump by the threshold.
        m_logic->flip.dragStart(point);
    }
    return m_press == Press::drag || m_press == Press::hold;
}

// True when it was more than a tap.
bool FlipArea::release(const QPointF& point)
{
    m_hold.stop();
    setKeepMouseGrab(false);
    // Reset before anything is told, so that an ungrab after the release finds nothing left to end
    // in cancel().
    const Press press = std::exchange(m_press, Press::none);
    if (press == Press::drag)
        m_logic->flip.dragEnd(velocity());
    else if (press == Press::hold)
        emit heldEnded();
    else if (press == Press::other && !scrolls(1) && !scrolls(-1) && !m_logic->flip.isVertical()
        && PrefsReadControl::edgePanBack())
        m_logic->gesture.swipe(mapToScene(m_start).y(), mapToScene(point).y(), window()->height());
    return press != Press::undecided;
}

// Unlike release(), this makes neither a tap nor a swipe, and a drag ends without speed. The logic
// may already be gone.
void FlipArea::cancel()
{
    m_hold.stop();
    setKeepMouseGrab(false);
    const Press press = std::exchange(m_press, Press::none);
    if (press == Press::drag && m_logic)
        m_logic->flip.dragEnd({});
    else if (press == Press::hold)
        emit heldEnded();
}

// Needs at least one sample, which press() provides. The second check also keeps the division from
// a time of zero.
QPointF FlipArea::velocity() const
{
    const qint64 now = m_clock.elapsed();
    const Sample& first = m_samples.first();
    const Sample& last = m_samples.last();
    // The pointer rested before it was let go.
    if (now - last.time > kSpeedTime || last.time <= first.time)
        return {};
    // Pixels a second: -30 pixels in 60 ms make -500.
    return (last.point - first.point) * 1000 / double(last.time - first.time);
}

void FlipArea::mousePressEvent(QMouseEvent* event)
{
    forceActiveFocus(Qt::MouseFocusReason);
    if (event->button() == Qt::RightButton)
        emit menuWanted(event->position());
    else
        press(event->position(), nullptr);
}

void FlipArea::mouseMoveEvent(QMouseEvent* event) { move(event->position()); }

void FlipArea::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && m_press != Press::none && !release(event->position()))
        m_logic->gesture.tap(event->position());
}

void FlipArea::mouseUngrabEvent() { cancel(); }

bool FlipArea::childMouseEventFilter(QQuickItem* child, QEvent* event)
{
    if (event->type() == QEvent::UngrabMouse) {
        // Only an undecided press is forgotten. When grabMouse() below takes the mouse from the
        // child, the press is a drag or a hold and has to go on.
        if (m_press == Press::undecided)
            m_press = Press::none;
        return false;
    }
    const auto type = event->type();
    if (type != QEvent::MouseButtonPress && type != QEvent::MouseMove && type != QEvent::MouseButtonRelease)
        return false;
    const auto* mouse = static_cast<QMouseEvent*>(event);
    // The child's own coordinates would not fit m_start and the samples.
    const QPointF point = mapFromScene(mouse->scenePosition());
    if (type == QEvent::MouseButtonPress) {
        if (mouse->button() == Qt::LeftButton)
            press(point, child);
        return false;
    }
    if (m_press == Press::none)
        return false;
    if (type == QEvent::MouseMove) {
        const bool isOwn = move(point);
        // From now on the moves come to mouseMoveEvent() directly, and the child no longer gets
        // them.
        if (isOwn)
            grabMouse();
        return isOwn;
    }
    // A link below a long press doesn't learn of its end, and isn't followed.
    const bool isHold = m_press == Press::hold;
    // What scrolls doesn't know taps; buttons do.
    if (!release(point) && child->inherits("QQuickFlickable"))
        m_logic->gesture.tap(point);
    return isHold;
}

void FlipArea::wheelEvent(QWheelEvent* event)
{
    const int pixels = event->pixelDelta().y();
    // Wheels without pixel steps report angles instead. Turning down gives a negative delta, and
    // the minus makes it a way forward: -120 becomes 120.
    m_logic->flip.wheel(-double(pixels != 0 ? pixels : event->angleDelta().y()), m_wheel.take(*event));
    event->accept();
}

bool FlipArea::eventFilter(QObject* object, QEvent* event)
{
    // The filter sits on the window, so m_wheel also sees events that a view inside a page uses
    // up. They are only watched, not held back.
    if (event->type() == QEvent::Wheel)
        m_wheel.see(*static_cast<QWheelEvent*>(event));
    return QQuickItem::eventFilter(object, event);
}

void FlipArea::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Copy))
        return m_logic->selection.copy();
    // Some remote controls have no other keys.
    if (!event->isAutoRepeat() && m_logic->gesture.volumeKey(event->key()))
        return;
    if (!Read3rdGesture::knows(event->key()))
        return event->ignore();
    if (!event->isAutoRepeat())
        m_keys.insert(event->key());
}

void FlipArea::keyReleaseEvent(QKeyEvent* event)
{
    // A key held down sends releases while it repeats, too. Only the real one at the end may act.
    if (event->isAutoRepeat())
        return;
    // A key whose press went elsewhere, such as into a dialog that it closed, means nothing here.
    if (!m_keys.remove(event->key()) || !m_logic->gesture.key(event->key()))
        event->ignore();
}

void FlipArea::geometryChange(const QRectF& geometry, const QRectF& old)
{
    QQuickItem::geometryChange(geometry, old);
    if (m_logic)
        m_logic->flip.setSize(geometry.size());
}

void FlipArea::componentComplete()
{
    QQuickItem::componentComplete();
    // Window and size may have come before the logic was set, when itemChange() and
    // geometryChange() had to skip them.
    follow(window());
    m_logic->flip.setSize(size());
}

void FlipArea::follow(QQuickWindow* window)
{
    m_logic->flip.setWindow(window);
    // The window is null when the item leaves its scene. Installing the filter twice on one window
    // doesn't double it.
    if (window)
        window->installEventFilter(this);
    m_logic->wake.follow(window);
}

void FlipArea::itemChange(ItemChange change, const ItemChangeData& data)
{
    QQuickItem::itemChange(change, data);
    if (change == ItemSceneChange && m_logic)
        follow(data.window);
}

}

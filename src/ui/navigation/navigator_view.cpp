#include "ui/navigation/navigator_view.h"

#include "ui/dialogs/busy_overlay.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"
#include "ui/navigation/tab_order.h"

#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QInputMethod>
#include <QQmlContext>
#include <QQmlEngine>
#include <QQuickWindow>
#include <QStyleHints>

namespace reader {

// Of a question, in milliseconds.
static constexpr quint64 kReadingTime = 500;

// While a screen reader runs, the desktop passes keys on without their time.
static quint64 timeOf(const QKeyEvent& event)
{
    return event.timestamp() > 0 ? event.timestamp() : quint64(QDeadlineTimer::current().deadline());
}

NavigatorView::NavigatorView(QQuickItem* parent) : QQuickItem(parent)
{
    m_reading.setStartValue(0);
    m_reading.setEndValue(1);
    m_reading.setDuration(int(kReadingTime));
    setFlag(ItemIsFocusScope);
    setAcceptedMouseButtons(Qt::BackButton);
}

void NavigatorView::componentComplete()
{
    QQuickItem::componentComplete();
    m_frame = std::make_unique<QQmlComponent>(qmlEngine(this), routes::viewUrl(QStringLiteral("Ui/RouteFrame.qml")));
    Navigator& navigator = Navigator::shared();
    for (Route* route : navigator.routes())
        show(route);
    connect(&navigator, &Navigator::opened, this, &NavigatorView::show);
    connect(&navigator, &Navigator::changed, this, &NavigatorView::onChange);
    connect(&BusyOverlay::shared(), &BusyOverlay::shownChanged, this, &NavigatorView::onChange);
}

void NavigatorView::onChange()
{
    m_hasChanged = true;
    m_reading.stop();
    if (const Route* top = Navigator::shared().top(); top && top->isUnread())
        m_reading.start();
}

void NavigatorView::show(Route* route)
{
    QQuickItem* former = route->former() ? route->former()->frame() : nullptr;
    auto* frame = qobject_cast<QQuickItem*>(m_frame->createWithInitialProperties(
        {{QStringLiteral("route"), QVariant::fromValue(route)},
            {QStringLiteral("parent"), QVariant::fromValue<QQuickItem*>(this)},
            {QStringLiteral("animated"), !former && route != Navigator::shared().routes().first()},
            {QStringLiteral("former"), QVariant::fromValue(former)}},
        qmlContext(this)));
    if (!frame) {
        qWarning().noquote() << m_frame->errorString();
        return;
    }
    // Others may lie over both.
    if (former)
        frame->stackAfter(former);
    frame->setParent(this);
    QQmlEngine::setObjectOwnership(frame, QQmlEngine::CppOwnership);
    connect(frame, SIGNAL(gone()), frame, SLOT(deleteLater()));
    route->setFrame(frame);
    // A sheet shows parts of the page below it, and takes longer to leave.
    const QList<Route*> routes = Navigator::shared().routes();
    for (qsizetype i = routes.indexOf(route); i >= 0; --i) {
        routes[i]->hold();
        connect(frame, &QObject::destroyed, routes[i], &Route::release);
        if (routes[i]->kind() == Route::Page)
            break;
    }
}

void NavigatorView::itemChange(ItemChange change, const ItemChangeData& data)
{
    QQuickItem::itemChange(change, data);
    if (change == ItemSceneChange && data.window)
        data.window->installEventFilter(this);
}

// Whoever presses on and on means what lay there before the question came.
bool NavigatorView::isHasty(quint64 now, quint64 last)
{
    Route* top = Navigator::shared().top();
    if (!top || !top->isUnread() || BusyOverlay::shared().isShown())
        return false;
    if (isReading() || now - last < kReadingTime)
        return true;
    top->setRead();
    return false;
}

// The second half of a double click belongs to what the first one pressed, not to the page or the dialog that has come of it.
bool NavigatorView::isLateClick(const QPointerEvent& event)
{
    if (event.isEndEvent()) {
        m_clickEnd = event.timestamp();
        return std::exchange(m_dropsClick, false);
    }
    // Another finger, while the first one still rests elsewhere.
    if (event.type() == QEvent::TouchUpdate && event.isBeginEvent() && isHasty(event.timestamp(), m_clickEnd))
        return true;
    if (event.type() != QEvent::MouseButtonPress && event.type() != QEvent::TouchBegin)
        return m_dropsClick;
    const QPointF place = event.points().first().position();
    const QStyleHints& hints = *QGuiApplication::styleHints();
    const bool isSecond = m_hasChanged && qint64(event.timestamp() - m_clickTime) < hints.mouseDoubleClickInterval()
        && (place - m_clickPlace).manhattanLength() <= hints.mouseDoubleClickDistance();
    m_dropsClick = isSecond || isHasty(event.timestamp(), m_clickEnd);
    m_clickTime = event.timestamp();
    m_clickPlace = place;
    m_hasChanged = false;
    return m_dropsClick;
}

// Enter and Space press what has the focus; other keys only lead there. A field takes what is typed, however fast, and whoever
// types has read the question.
bool NavigatorView::isHastyKey(const QKeyEvent& event)
{
    const quint64 now = timeOf(event);
    const quint64 last = std::exchange(m_keyTime, now);
    const QQuickItem* focus = window()->activeFocusItem();
    const bool types = focus && focus->flags().testFlag(ItemAcceptsInputMethod);
    const bool presses = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter || event.key() == Qt::Key_Space;
    return isHasty(now, types ? 0 : last) && presses && !types;
}

// Keys go to what covers the window, also when something below it has taken the focus meanwhile. Shortcuts don't work.
bool NavigatorView::isKeptByVeil(QEvent& event)
{
    const bool isKey = event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
    if (isKey && !m_veil->hasActiveFocus())
        m_veil->forceActiveFocus();
    if (event.type() == QEvent::ShortcutOverride)
        event.accept();
    return event.type() == QEvent::ShortcutOverride;
}

bool NavigatorView::eventFilter(QObject* watched, QEvent* event)
{
    if (event->isPointerEvent())
        return isLateClick(*static_cast<QPointerEvent*>(event));
    if (m_veil && BusyOverlay::shared().isShown())
        return isKeptByVeil(*event);
    if (event->type() != QEvent::KeyPress || !window())
        return false;
    if (isHastyKey(*static_cast<QKeyEvent*>(event)))
        return true;
    const int key = static_cast<QKeyEvent*>(event)->key();
    QQuickItem* frame = scopedFocusItem();
    QQuickItem* focus = window()->activeFocusItem();
    const Route* top = Navigator::shared().top();
    // What floats over a page may have gone, and only takes presses.
    static const QSet<int> forPages {Qt::Key_Escape, Qt::Key_Left, Qt::Key_Right, Qt::Key_Up, Qt::Key_Down, Qt::Key_Home,
        Qt::Key_End, Qt::Key_PageUp, Qt::Key_PageDown};
    if (focus && focus != window()->contentItem() && !isAncestorOf(focus) && (!focus->isVisible() || forPages.contains(key))) {
        forceActiveFocus();
        focus = window()->activeFocusItem();
    }
    if ((key != Qt::Key_Tab && key != Qt::Key_Backtab) || !frame || !focus)
        return false;

    const bool forward = key == Qt::Key_Tab;
    const Qt::FocusReason reason = forward ? Qt::TabFocusReason : Qt::BacktabFocusReason;
    TabOrder::arrange(frame);
    QQuickItem* first = TabOrder::next(focus, forward);
    if (!first)
        return false;
    const auto isInReach = [&](const QQuickItem* item) {
        return frame->isAncestorOf(item) || (top && top->kind() == Route::Page && !isAncestorOf(item));
    };
    if (isInReach(first)) {
        if (focus->activeFocusOnTab() && first == focus->nextItemInFocusChain(forward))
            return false;
        // From an item that is no stop itself, Qt would begin anew with the window's first.
        first->forceActiveFocus(reason);
        return true;
    }
    // Past everything that lies below, round to the other end.
    for (QQuickItem* next = TabOrder::next(first, forward); next && next != first; next = TabOrder::next(next, forward)) {
        if (isInReach(next)) {
            next->forceActiveFocus(reason);
            break;
        }
    }
    return true;
}

void NavigatorView::keyPressEvent(QKeyEvent* event)
{
    const bool isBack = event->key() == Qt::Key_Escape || event->key() == Qt::Key_Back;
    // A key that is held leaves one thing.
    if (isBack && !event->isAutoRepeat())
        Navigator::shared().back();
    event->setAccepted(isBack);
}

void NavigatorView::mousePressEvent(QMouseEvent* event)
{
    // What is still being composed counts as typed.
    QGuiApplication::inputMethod()->commit();
    Navigator::shared().back();
}

}

#include "ui/controls/follow_focus.h"

#include "ui/navigation/route.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QQuickWindow>

namespace reader {

namespace {
constexpr qreal kMargin = 8;
}

void FollowFocus::setArea(QQuickItem* area)
{
    if (area == m_area)
        return;
    if (m_area)
        m_area->disconnect(this);
    m_area = area;
    if (area) {
        connect(area, &QQuickItem::windowChanged, this, &FollowFocus::setWindow);
        connect(area, SIGNAL(draggingChanged()), QGuiApplication::inputMethod(), SLOT(hide()), Qt::UniqueConnection);
        setWindow(area->window());
    }
    emit areaChanged();
}

void FollowFocus::leadTo(QQuickItem* item)
{
    if (!item || !item->window())
        return;
    item->forceActiveFocus(Qt::TabFocusReason);
    // A list may have given it the focus already, without showing it.
    QQuickItem* focused = item->window()->activeFocusItem();
    if (focused && focused->metaObject()->indexOfProperty("focusReason") >= 0)
        focused->setProperty("focusReason", Qt::TabFocusReason);
    // A list gives a row the focus before it has placed it.
    follow();
}

void FollowFocus::setWindow(QQuickWindow* window)
{
    if (m_window)
        m_window->disconnect(this);
    m_window = window;
    if (window)
        connect(window, &QQuickWindow::activeFocusItemChanged, this, &FollowFocus::follow);
}

void FollowFocus::follow()
{
    if (!m_window || !m_window->activeFocusItem())
        return;
    // A menu has closed: what had the focus before has it again, but the user may have scrolled on since.
    const Route* route = Route::qmlAttachedProperties(m_area);
    if (std::exchange(m_covered, route && !route->isTop()))
        return;
    const QQuickItem* item = m_enabled ? m_window->activeFocusItem() : nullptr;
    auto* content = m_area ? m_area->property("contentItem").value<QQuickItem*>() : nullptr;
    if (!item || !content || !content->isAncestorOf(item) || m_area->property("moving").toBool())
        return;
    const auto value = [this](const char* name) { return m_area->property(name).toReal(); };
    QRectF part(0, 0, item->width(), item->height());
    // Of a text the line in which the user types: the rest may lie hidden in a box that scrolls by itself.
    if (item->metaObject()->indexOfSignal("cursorRectangleChanged()") >= 0) {
        part = item->property("cursorRectangle").toRectF();
        connect(item, SIGNAL(cursorRectangleChanged()), this, SLOT(follow()), Qt::UniqueConnection);
        // Moved below a pressed pointer, the text would be marked from there to here.
        if (QGuiApplication::mouseButtons() != Qt::NoButton)
            return;
    }
    const qreal top = item->mapToItem(content, part.topLeft()).y() - kMargin;
    const qreal bottom = top + part.height() + 2 * kMargin;
    if (top < value("contentY")) {
        m_area->setProperty("contentY", std::max(value("originY") - value("topMargin"), top));
    } else if (bottom > value("contentY") + m_area->height()) {
        const qreal end = value("originY") + value("contentHeight") + value("bottomMargin");
        m_area->setProperty("contentY", std::min(bottom, end) - m_area->height());
    }
}

}

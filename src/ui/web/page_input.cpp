#include "ui/web/page_input.h"

#include "ui/navigation/navigator.h"
#include "ui/web/in_app_web_view.h"

#include <QGuiApplication>
#include <QStyleHints>

namespace reader {

namespace {

bool isDrag(const QPointerEvent& event)
{
    const QEventPoint& point = event.points().first();
    const bool isHeld = !event.isSinglePointEvent() || static_cast<const QMouseEvent&>(event).buttons() != Qt::NoButton;
    return isHeld
        && (point.position() - point.pressPosition()).manhattanLength() > QGuiApplication::styleHints()->startDragDistance();
}

bool isDownwards(const QPointerEvent& event)
{
    const QEventPoint& point = event.points().first();
    return point.position().y() > point.lastPosition().y();
}

const QSet<int> upwards {Qt::Key_Up, Qt::Key_PageUp, Qt::Key_Home};
const QSet<int> downwards {Qt::Key_Down, Qt::Key_PageDown, Qt::Key_End, Qt::Key_Space};

}

void PageInput::onScrollChanged(double y)
{
    constexpr double kLeastStep = 5;
    constexpr qint64 kLongestGlide = 1000;
    m_hasScrolled = true;
    const double step = y - std::exchange(m_scrollOffset, std::max(y, 0.0));
    // Pages scroll by themselves, too.
    if (!m_isDragged && (!m_sinceScroll.isValid() || m_sinceScroll.elapsed() > kLongestGlide))
        return;
    if (y <= 0 || step < -kLeastStep)
        emit scrolled(false);
    else if (step > kLeastStep)
        emit scrolled(true);
}

// The engine draws in an item of its own, which takes the events, and makes a new item when it likes.
void PageInput::watch(QQuickItem* item)
{
    item->installEventFilter(this);
    connect(item, &QQuickItem::childrenChanged, this, [this, item] {
        for (QQuickItem* child : item->childItems())
            child->installEventFilter(this);
    });
    for (QQuickItem* child : item->childItems())
        watch(child);
}

void PageInput::pressEscape(QObject* item)
{
    // The page has no say in leaving the full screen, nor when Escape comes again.
    if (m_page.isFullScreen())
        return m_page.leaveFullScreen();
    if (std::exchange(m_hasEscaped, true))
        return leave();
    m_escaping = item;
    m_page.offerEscape();
}

void PageInput::passEscape()
{
    // With the key's text the engine would never tell that the page has no use for Escape.
    QKeyEvent event(QEvent::KeyPress, Qt::Key_Escape, {});
    m_isPassingEscape = true;
    if (m_escaping)
        QCoreApplication::sendEvent(m_escaping, &event);
    m_isPassingEscape = false;
}

void PageInput::leave()
{
    post([self = QPointer(this)] {
        if (self && self->m_page.questions()->isInSight())
            Navigator::shared().back();
    });
}

void PageInput::whenReleased(const QJSValue& call)
{
    if (m_isPressed)
        connect(this, &PageInput::released, this, [call] { call.call(); }, Qt::SingleShotConnection);
    else
        call.call();
}

// Scrolling up shows what was hidden, even where the page doesn't move.
bool PageInput::eventFilter(QObject* item, QEvent* event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        // What comes before the first page is the program's own view.
        if (static_cast<QMouseEvent*>(event)->button() == Qt::BackButton && !m_page.canGoBack()) {
            leave();
            return true;
        }
        [[fallthrough]];
    case QEvent::TouchBegin:
        m_hasEscaped = false;
        m_isPressed = true;
        m_isDragged = false;
        m_hasScrolled = false;
        m_page.questions()->clicked();
        break;
    case QEvent::MouseMove:
    case QEvent::TouchUpdate:
        m_isDragged = m_isDragged || isDrag(*static_cast<QPointerEvent*>(event));
        if (m_isDragged && event->type() == QEvent::TouchUpdate && isDownwards(*static_cast<QPointerEvent*>(event)))
            emit scrolled(false);
        break;
    case QEvent::MouseButtonRelease:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel:
    case QEvent::UngrabMouse:
        if (std::exchange(m_isDragged, false))
            m_sinceScroll.start();
        m_isPressed = false;
        // The page hears of it after this.
        QMetaObject::invokeMethod(this, &PageInput::released, Qt::QueuedConnection);
        break;
    case QEvent::KeyPress:
        if (m_isPassingEscape)
            break;
        if (const auto* key = static_cast<QKeyEvent*>(event); key->key() == Qt::Key_Escape) {
            if (!key->isAutoRepeat())
                pressEscape(item);
            return true;
        }
        m_hasEscaped = false;
        m_page.questions()->clicked();
        if (const int key = static_cast<QKeyEvent*>(event)->key(); upwards.contains(key))
            emit scrolled(false);
        else if (downwards.contains(key))
            m_sinceScroll.start();
        break;
    case QEvent::Wheel:
        if (static_cast<QWheelEvent*>(event)->angleDelta().y() > 0)
            emit scrolled(false);
        else
            m_sinceScroll.start();
        break;
    default:
        break;
    }
    return false;
}

}

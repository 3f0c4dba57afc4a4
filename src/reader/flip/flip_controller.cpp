#include "reader/flip/flip_controller.h"

#include <QQuickWindow>

#include <cmath>

namespace reader {

using namespace std::chrono_literals;

namespace {

constexpr auto kTurnTime = 300ms;
// After that the user may want to go on without the chapter.
constexpr std::chrono::milliseconds kPatience = 3s;

bool isLoading(const FlipSlot& slot) { return slot.hasPage() && slot.page().state == ReaderPageState::loading; }

}

FlipController::FlipController(QObject* parent) : QObject(parent)
{
    for (FlipSlot*& slot : m_slots)
        slot = new FlipSlot(this);
    layOut();
    connect(&m_position, &PagePosition::moved, this, &FlipController::onMoved);
    connect(&m_position, &PagePosition::movingChanged, this, [this](bool isMoving) { setScrolling(isMoving || m_drag); });
}

std::optional<ReaderPageData> FlipController::tileAt(int place) const
{
    const FlipSlot& slot = slotAt(place);
    return slot.hasPage() ? std::optional(slot.page()) : std::nullopt;
}

// Where a jump is about to land, its page stays.
void FlipController::setTileAt(int place, const ReaderPageData& page)
{
    FlipSlot& slot = *m_slots[slotOf(place)];
    if (place == m_jump) {
        // Its chapter may have got another address.
        ReaderPageData moved = slot.page();
        moved.chUrl = page.chUrl;
        if (moved == page)
            slot.setPage(page);
        return;
    }
    const bool wasLoading = isLoading(slot);
    // Once its page has arrived and is there, the reader goes on from where it was entered.
    if (place == 0 && slot.relative() == 0)
        slot.setAtEnd(wasLoading && slot.isAtEnd());
    // What was left by a swipe stays where it was.
    else if (place != 0 && slot.page().chUrl != page.chUrl)
        slot.setAtEnd(place < 0);
    slot.setPage(page);
    if (place == 0 && !wasLoading && isLoading(slotAt(0)))
        m_waiting.start();
}

QList<QObject*> FlipController::places() const { return {m_slots.begin(), m_slots.end()}; }

void FlipController::setReach(int back, int forward)
{
    m_reach = {back, forward};
    // Pages that move on by themselves may have waited for these.
    if (!m_position.isMoving())
        creep();
}

bool FlipController::isAwaited(int direction) const
{
    if (m_jump || !isLoading(slotAt(0)) || !m_waiting.isValid() || m_waiting.elapsed() >= kPatience.count())
        return false;
    const bool isFromBehind = slotAt(0).page().wantedPage == kLastPage;
    return isFromBehind ? direction < 0 : direction > 0;
}

int FlipController::reach(int direction) const
{
    if (isAwaited(direction))
        return 0;
    if (m_reach)
        return direction < 0 ? m_reach->first : m_reach->second;
    return slotAt(direction).hasPage() ? 1 + slotAt(2 * direction).hasPage() : 0;
}

bool FlipController::canPrev() const { return reach(-1) > 0; }

bool FlipController::canNext() const { return reach(1) > 0; }

void FlipController::setWay(const FlipWay& way)
{
    const bool wasScrolling = m_way.mode == FlipMode::scroll;
    m_way = way;
    // Scrolling may rest between pages, the others may not.
    if (wasScrolling && way.mode != FlipMode::scroll)
        m_position.jumpTo(double(m_index));
    layOut();
    emit wayChanged();
}

void FlipController::setSize(const QSizeF& size)
{
    if (size == m_size)
        return;
    m_size = size;
    emit resized();
}

void FlipController::setScrolling(bool scrolling)
{
    if (scrolling == m_isScrolling)
        return;
    m_isScrolling = scrolling;
    // A page that was caught and put back didn't arrive.
    if (!scrolling)
        m_jump.reset();
    emit scrollingChanged(scrolling);
}

bool FlipController::hasJustTurned() const { return m_lastTurn.isValid() && m_lastTurn.elapsed() < kTurnTime.count(); }

void FlipController::setOffset(double offset)
{
    m_position.jumpTo(std::clamp(double(m_index) + offset, low(), high()));
    creep();
}

void FlipController::onMoved()
{
    updateIndex();
    if (m_drag)
        m_lastDragOffset = offset();
    layOut();
    emit moved();
}

// The page in view changes when the position lands on another one, or has passed it. Of those that scroll it is the upper one.
void FlipController::updateIndex()
{
    const double page = m_position.page();
    const double distance = page - double(m_index);
    // A throw may be longer than what is left of the book.
    if (page < low() || page > high())
        return m_position.jumpTo(std::clamp(page, low(), high()));
    if (distance == 0 || (!scrolls() && page != std::floor(page) && std::abs(distance) <= 1))
        return;
    const auto index = qint64(std::floor(page));
    if (index == m_index)
        return;
    m_index = index;
    m_jump.reset();
    m_lastDragOffset = 0;
    // The reader says anew what lies around this page.
    m_reach.reset();
    m_waiting.start();
    emit pageChanged();
}

void FlipController::layOut()
{
    for (int place = -2; place <= 2; ++place)
        m_slots[slotOf(place)]->place(place, flipDataOf(m_way, place, offset()));
}

bool FlipController::turn(int direction, double way)
{
    const bool isPossible = direction > 0 ? canNext() : canPrev();
    if (!isPossible || m_drag || hasJustTurned())
        return false;
    m_lastTurn.start();
    // A corner at the foot is lifted.
    m_dragOrigin = m_minor = 1;
    m_lastDragOffset = 0;
    const int time = m_way.mode == FlipMode::direct ? 1 : int(kTurnTime.count());
    // What scrolls goes on by what was in view, from wherever it rests.
    const double from = scrolls() ? m_position.page() : std::round(m_position.page());
    m_position.animateTo(std::clamp(from + direction * way, low(), high()), time);
    return true;
}

PageTask<bool> FlipController::jump(ReaderPageData page, bool backwards, int start)
{
    const int place = backwards ? -1 : 1;
    // A turn under way lands first, or this page would be put where it passes.
    while (isTurning() && !m_isAuto)
        co_await sleepFor(20ms);
    m_position.jumpTo(double(m_index));
    setTileAt(place, page);
    m_slots[slotOf(place)]->setAtEnd(start < 0);
    emit placeWanted(page.chUrl, start);
    m_jump = place;
    co_await refresh();
    // Pages that were laid out anew meanwhile don't hold it up.
    if (m_jump == place && !m_position.isMoving())
        m_lastTurn.invalidate();
    const bool turns = turn(place);
    if (!turns)
        m_jump.reset();
    co_return turns;
}

PageTask<> FlipController::refresh()
{
    layOut();
    if (!m_window || !m_window->isExposed())
        co_return;
    const Deferred<> drawn;
    connect(m_window, &QQuickWindow::frameSwapped, this, [drawn] { drawn.resolve(); }, Qt::SingleShotConnection);
    m_window->update();
    QTimer::singleShot(500ms, this, [drawn] { drawn.resolve(); });
    co_await drawn;
}

void FlipController::dragStart(const QPointF& point)
{
    if (m_dragDisabled)
        return;
    // The drag is noted before the movement stops: the position doesn't rest in between.
    m_drag = Drag {point, m_position.page()};
    m_position.stop();
    m_dragOrigin = point.y() / std::max(1.0, m_size.height());
    dragUpdate(point);
    setScrolling(true);
}

void FlipController::dragUpdate(const QPointF& point)
{
    if (!m_drag)
        return;
    const QPointF way = point - m_drag->start;
    m_minor = isVertical() ? point.x() / std::max(1.0, m_size.width()) : point.y() / std::max(1.0, m_size.height());
    const double page = m_drag->page - (isVertical() ? way.y() : way.x()) / extent();
    // At the book's end the page stays where it is, and comes along again when the finger turns back.
    const auto [low, high] = dragRange();
    m_position.jumpTo(std::clamp(page, low, high));
}

// However far the hand goes, it turns one page. What scrolls goes along.
std::pair<double, double> FlipController::dragRange() const
{
    if (scrolls())
        return {low(), high()};
    return {std::max(low(), std::ceil(m_drag->page) - 1), std::min(high(), std::floor(m_drag->page) + 1)};
}

void FlipController::dragEnd(const QPointF& velocity)
{
    if (!m_drag)
        return;
    const auto [low, high] = dragRange();
    m_drag.reset();
    const double speed = -(isVertical() ? velocity.y() : velocity.x()) / extent();
    if (m_isAuto)
        return creep();
    if (m_way.mode == FlipMode::scroll)
        m_position.glide(speed, low, high);
    else
        m_position.settle(speed, low, high);
    if (!m_position.isMoving())
        setScrolling(false);
}

void FlipController::wheel(double way, int pages)
{
    if (m_dragDisabled || m_drag)
        return;
    if (scrolls()) {
        m_position.jumpTo(std::clamp(m_position.page() + way / extent(), low(), high()));
        creep();
    } else if (pages != 0) {
        turn(pages);
    }
}

bool FlipController::startAutoReading()
{
    const bool isFitting = (m_way.mode == FlipMode::scroll && !m_way.reverse)
        || (m_way.mode == FlipMode::erase && m_way.reverse && m_way.vertical);
    if (!isFitting)
        return false;
    m_isAuto = true;
    creep();
    emit autoReadingChanged();
    return true;
}

void FlipController::creep()
{
    // A chapter that isn't there yet would pass unread.
    if (!m_isAuto || !m_isInSight || m_drag || !slotAt(0).page().isNormal() || !canNext())
        return;
    // On to the next whole page: it must arrive there to count as turned.
    const double target = std::floor(m_position.page()) + 1;
    const double pixels = (target - m_position.page()) * extent();
    const double speed = double(m_autoSpeed + 2) * 10;
    m_position.animateTo(target, int(1000 * pixels / speed), QEasingCurve::Linear, [this] { creep(); });
}

void FlipController::setInSight(bool inSight)
{
    if (inSight == m_isInSight)
        return;
    m_isInSight = inSight;
    if (m_isAuto)
        inSight ? creep() : m_position.stop();
    emit sightChanged();
}

void FlipController::setAutoSpeed(qint64 speed)
{
    m_autoSpeed = speed;
    if (m_isAuto)
        creep();
}

void FlipController::stopAutoReading()
{
    const bool wasAuto = std::exchange(m_isAuto, false);
    m_position.jumpTo(m_way.mode == FlipMode::scroll ? m_position.page() : std::floor(m_position.page()));
    if (wasAuto)
        emit autoReadingChanged();
}

void FlipController::endScrolling()
{
    if (m_isAuto || (m_way.mode == FlipMode::scroll && m_isScrolling))
        stopAutoReading();
}

double FlipController::curlX() const { return offset() < 0 ? -1 - 2 * offset() : 1 - 2 * offset(); }

// After the finger has left it, the corner runs on to the edge that it was taken from.
double FlipController::curlY() const
{
    if (m_drag)
        return m_minor;
    const double end = offset() <= m_lastDragOffset ? -1 : 1;
    const double way = end == m_lastDragOffset ? 1 : (offset() - m_lastDragOffset) / (end - m_lastDragOffset);
    const double edge = m_dragOrigin > 0.5 ? 1 : 0;
    return m_minor + (edge - m_minor) * std::clamp(way, 0.0, 1.0);
}

}

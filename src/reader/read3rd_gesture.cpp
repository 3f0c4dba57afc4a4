/*
 * Translates taps, keys and swipes into page turns, chapter jumps and panel changes. A tap is
 * reduced to one of nine zones, passes a short pause that swallows repeats, and is then used up by
 * the first thing that claims it: an automatic mode, a running scroll, an open panel or the zone's
 * own action. Enter joins that path as a tap in the middle, while the other keys act directly. The
 * key methods return whether they used the key.
 */
#include "reader/read3rd_gesture.h"

#include "base/global.h"
#include "reader/reader3rd_logic.h"
#include "settings/prefs_read_control.h"

#include <QSet>

namespace reader {

namespace {

constexpr int kTapPause = 100;
constexpr qreal kSwipeEdge = 200;
constexpr qreal kSwipeLength = 150;

// With an extent of 900 each third is 300 wide: 650 gives 2, and 900 itself would give 3 but is
// held at 2. Without an extent the middle third is taken, which avoids a division by zero.
int thirdOf(double position, double extent) { return extent > 0 ? std::clamp(int(position / (extent / 3)), 0, 2) : 1; }

}

RectZone RectZone::offset(const QPointF& point, const QSizeF& size)
{
    return {thirdOf(point.x(), size.width()), thirdOf(point.y(), size.height())};
}

// The zones are stored row by row: the right one in the middle row, x 2 and y 1, has index 5. The
// setting is read at each tap, so a change applies at once.
TapAreaAction RectZone::action() const { return (*PrefsReadActioin::zones[std::size_t(3 * y + x)])(); }

void Read3rdGesture::tap(const QPointF& point)
{
    m_reader.selection.hideContextMenu();
    onTap(RectZone::offset(point, m_reader.flip.size()));
}

// Taps in quick succession count once.
void Read3rdGesture::onTap(RectZone zone)
{
    static QElapsedTimer last;
    // A swallowed tap doesn't restart the clock. With taps at 0, 60 and 110 ms the second is
    // dropped and the third counts, being 110 ms after the first.
    if (last.isValid() && last.elapsed() < kTapPause)
        return;
    last.start();
    handleTap(zone);
}

void Read3rdGesture::handleTap(RectZone zone)
{
    if (Global::shared().isAdShowing)
        return;
    Read3rdPanel& panel = m_reader.panel;
    // These panels come before the general rule below, which would send them home instead of
    // pausing, unfolding or going back.
    switch (panel.panel()) {
    case Read3rdPanel::AutoMini:
        return panel.toggleAutoReading();
    case Read3rdPanel::Auto:
        return panel.show(Read3rdPanel::AutoMini);
    case Read3rdPanel::WakeLock:
        return panel.back();
    default:
        break;
    }
    // A tap that stops a running scroll does nothing else, so the reader doesn't also turn a page.
    if (m_reader.flip.way().mode == FlipMode::scroll && m_reader.flip.isScrolling())
        return m_reader.flip.endScrolling();
    if (panel.panel() != Read3rdPanel::None)
        return panel.home();
    switch (zone.action()) {
    case TapAreaAction::none:
        break;
    case TapAreaAction::menu:
        panel.show(Read3rdPanel::Menu);
        break;
    case TapAreaAction::prevPage:
        m_reader.action.toPrevPage();
        break;
    case TapAreaAction::nextPage:
        m_reader.action.toNextPage();
        break;
    case TapAreaAction::prevChapter:
        m_reader.action.toPrevChapter();
        break;
    case TapAreaAction::nextChapter:
        m_reader.action.toNextChapter();
        break;
    case TapAreaAction::bookmark:
        m_reader.action.toggleBookmark();
        break;
    case TapAreaAction::toc:
        panel.show(Read3rdPanel::Toc);
        break;
    }
}

bool Read3rdGesture::knows(int key)
{
    static const QSet<int> keys {Qt::Key_Left, Qt::Key_Right, Qt::Key_Up, Qt::Key_Down, Qt::Key_Home, Qt::Key_End, Qt::Key_Return,
        Qt::Key_Enter, Qt::Key_Escape};
    return keys.contains(key);
}

bool Read3rdGesture::key(int key)
{
    if (Global::shared().isAdShowing)
        return false;
    const bool isEnter = key == Qt::Key_Return || key == Qt::Key_Enter;
    // Stands before the check for panels, so that Enter can close them or steer automatic reading
    // just as a tap does.
    if (isEnter) {
        onTap({1, 1});
        return true;
    }
    // Below a panel only Escape is used; false for the rest shows that they did nothing here.
    if (m_reader.panel.panel() != Read3rdPanel::None) {
        if (key == Qt::Key_Escape)
            m_reader.panel.home();
        return key == Qt::Key_Escape;
    }
    switch (key) {
    case Qt::Key_Left:
    case Qt::Key_Up:
        m_reader.action.toPrevPage();
        return true;
    case Qt::Key_Right:
    case Qt::Key_Down:
        m_reader.action.toNextPage();
        return true;
    case Qt::Key_Home:
        m_reader.action.toPrevChapter();
        return true;
    case Qt::Key_End:
        m_reader.action.toNextChapter();
        return true;
    default:
        return false;
    }
}

bool Read3rdGesture::volumeKey(int key)
{
    const bool isUp = key == Qt::Key_VolumeUp;
    if (!PrefsReadControl::volumeTurn() || (!isUp && key != Qt::Key_VolumeDown))
        return false;
    // Up goes back and down goes on; the reversed setting swaps both. Up with it set gives true !=
    // true, so forwards.
    const bool backwards = isUp != PrefsReadControl::volumeTurnReversed();
    // The step comes from the place, as a scrolled view may need less than a whole page to show
    // cut lines again.
    backwards ? m_reader.flip.prev(m_reader.place.wayOn(true)) : m_reader.flip.next(m_reader.place.wayOn(false));
    return true;
}

void Read3rdGesture::swipe(qreal from, qreal to, qreal height)
{
    // Positions grow downwards, so an upward swipe has from above to in value. At a height of 800
    // it must start beyond 600 and cover more than 150: 700 to 540 counts, 700 to 560 doesn't.
    if (from <= height - kSwipeEdge || from - to <= kSwipeLength)
        return;
    if (m_reader.panel.panel() == Read3rdPanel::None)
        m_reader.system.back();
    else
        m_reader.panel.home();
}

}

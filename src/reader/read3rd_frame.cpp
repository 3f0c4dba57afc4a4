/*
 * Works out the geometry and look of everything around a page's text from the size and way of the
 * flip controller, the current theme and the settings for the status bars. Nothing is cached: each
 * getter calculates afresh, and the signals tell QML when to ask again. Bar heights depend on
 * whether a bar is empty, the text's size on what bars and padding leave over, and the column
 * sizes on that. When pages scroll, the text takes the full height instead.
 */
#include "reader/read3rd_frame.h"

#include "reader/flip/flip_controller.h"
#include "reader/theme/read3rd_theme.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_read_status.h"
#include "settings/prefs_read_theme.h"
#include "ui/pictures/pictures.h"

namespace reader {

namespace {
constexpr double kBarHeight = 20;
}

Read3rdFrame::Read3rdFrame(const FlipController& flip, const Read3rdTheme& theme) : m_flip(flip), m_theme(theme)
{
    connect(&theme, &Read3rdTheme::changed, this, &Read3rdFrame::changed);
    connect(&flip, &FlipController::wayChanged, this, &Read3rdFrame::changed);
    // Signals are chained, so any change of theme or way also reports the area. A mere resize
    // reports the area alone.
    connect(this, &Read3rdFrame::changed, this, &Read3rdFrame::areaChanged);
    connect(&flip, &FlipController::resized, this, &Read3rdFrame::areaChanged);
}

QSizeF Read3rdFrame::calcContentSize() const
{
    const QMarginsF padding = m_theme.pageStyle().paddingIn(m_flip.size());
    const QSizeF size = m_flip.size();
    const double room = size.width() - padding.left() - padding.right();
    const FlipWay& way = m_flip.way();
    // The limit on width holds for single columns only; otherwise the whole room is handed on to
    // be split into columns.
    const double width = way.hasOneColumn() ? std::min(room, m_theme.pageStyle().widestColumn()) : room;
    if (way.mode == FlipMode::scroll)
        return {width, size.height()};
    return {width, size.height() - padding.top() - padding.bottom() - headHeight() - footHeight()};
}

int Read3rdFrame::columns() const { return m_flip.way().hasOneColumn() ? 1 : m_theme.pageStyle().columns(calcContentSize()); }

QSizeF Read3rdFrame::columnSize() const
{
    const QSizeF content = calcContentSize();
    return m_flip.way().hasOneColumn() ? content : m_theme.pageStyle().columnSize(content);
}

QRectF Read3rdFrame::textArea() const
{
    const QMarginsF padding = m_theme.pageStyle().paddingIn(m_flip.size());
    const bool isScroll = m_flip.way().mode == FlipMode::scroll;
    const QSizeF content = calcContentSize();
    const double room = m_flip.size().width() - padding.left() - padding.right();
    // Centres text that is narrower than its room. With a width of 1000, paddings of 50 and a
    // widest column of 600, the room is 900 and the text starts at 50 + 300 / 2 = 200. Scrolled
    // text starts at the top edge, matching the full height from calcContentSize.
    return {{padding.left() + (room - content.width()) / 2, isScroll ? 0 : headHeight() + padding.top()}, content};
}

// The page's own padding lies between the bars and the text.
QMarginsF Read3rdFrame::calcBarPadding(bool isFoot) const
{
    const QMarginsF padding = m_theme.pageStyle().paddingIn(m_flip.size());
    return isFoot ? QMarginsF(padding.left(), padding.bottom(), padding.right(), 0)
                  : QMarginsF(padding.left(), 0, padding.right(), padding.top());
}

// Desktop windows have no parts that the system covers.
double Read3rdFrame::calcBarHeight(bool isFoot, bool isEmpty) const
{
    const char* const padding = isFoot ? "paddingBottom" : "paddingTop";
    // The theme's padding comes on top of the basic height. On a page 800 high, a padding of 30
    // gives 50, while 250 would give 270 and is cut to 200, a quarter of the page. On very low
    // pages the limit stays at the basic height, which also keeps the clamp's upper bound above
    // its lower one.
    const double height = m_theme.current()->number(u"status"_qs, padding, 0) + kBarHeight;
    // The text keeps most of the page.
    return isEmpty ? 0 : std::clamp(height, 0.0, std::max(m_flip.size().height() / 4, kBarHeight));
}

bool Read3rdFrame::barIsEmpty(bool isFoot) const
{
    using namespace PrefsReadStatus;
    const auto left = isFoot ? statusFootLeft() : statusHeadLeft(), right = isFoot ? statusFootRight() : statusHeadRight();
    // One corner in use is enough to keep the bar, but clean mode empties both bars whatever the
    // corners hold.
    return PrefsReadLayout::cleanMode() || (left == ReadStatus::none && right == ReadStatus::none);
}

QList<int> Read3rdFrame::corners() const
{
    using namespace PrefsReadStatus;
    return {int(statusHeadLeft()), int(statusHeadRight()), int(statusFootLeft()), int(statusFootRight())};
}

bool Read3rdFrame::showsBatteryValue() const { return PrefsReadStatus::showBatteryValue(); }

QColor Read3rdFrame::statusColor() const
{
    const auto style = ReaderThemeExt::getTextStyle(*m_theme.current(), u"global"_qs, m_theme.isDark());
    // A theme that names no colour for this text falls back to its primary colour.
    return style.color.value_or(m_theme.data().primary);
}

QColor Read3rdFrame::backdrop() const { return m_theme.colorOf({}); }

PageGround Read3rdFrame::decorationOf(bool isScroll, qint64 page) const
{
    const ReaderTheme& theme = *m_theme.current();
    // Only page 0 of a chapter that doesn't scroll looks for a picture of its own. Without one it
    // gets the same ground as the other pages.
    const QString first = !isScroll && page == 0 ? m_theme.groundPicture(theme, u"firstContent"_qs) : QString();
    PageGround ground;
    ground.color = m_theme.groundColor(theme);
    ground.image = Pictures::localFile(first.isEmpty() ? m_theme.groundPicture(theme) : first);
    return ground;
}

}

/*
 * Decides which panel lies over the page, and switches the turning of pages to fit it. Opening,
 * closing and going back end in show(), which sets the shown panel and the trail behind it, then
 * lets followAutoReading() start or stop automatic turning before QML hears of the change. The
 * trail begins with None, holds no panel twice and ends with the shown one; back() relies on that.
 * The apply functions bring the preferences to the reader's flip part.
 */
#include "reader/panels/read3rd_panel.h"

#include "base/screen.h"
#include "reader/reader3rd_logic.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/trans.h"
#include "ui/navigation/route.h"

namespace reader {

namespace {

struct Row {
    Read3rdPanel::Panel panel;
    // A file beside this one. It gets the reader as its `logic`, and says how high it is, or how wide.
    const char* view;
    // "menu": between the menu's bars, above their buttons. "bottom", "left": slides in from there. "over": fades in over
    // everything.
    const char* way;
    // The panel's view stays made while it is hidden; others begin anew each time.
    bool isKept = false;
};

// Later ones lie above earlier ones.
constexpr Row kTable[] {
    {Read3rdPanel::Menu, "ReadFootPanel", "menu", true},
    {Read3rdPanel::Light, "ReadLightPanel", "menu"},
    {Read3rdPanel::Layout, "ReadLayoutPanel", "menu"},
    {Read3rdPanel::BasicLayout, "LayoutView", "over"},
    {Read3rdPanel::ThemeList, "ReadThemePanel", "bottom"},
    {Read3rdPanel::ThemeEdit, "ReadThemeEditPanel", "bottom"},
    {Read3rdPanel::Font, "ReadFontPanel", "bottom"},
    {Read3rdPanel::Image, "ReadImagePanel", "bottom"},
    {Read3rdPanel::Color, "ReadColorPanel", "bottom"},
    {Read3rdPanel::AutoMini, "ReadAutoMiniPanel", "bottom"},
    {Read3rdPanel::Auto, "ReadAutoPanel", "bottom"},
    {Read3rdPanel::WakeLock, "ReadWakePanel", "bottom"},
    {Read3rdPanel::Flip, "ReadFlipPanel", "bottom"},
    {Read3rdPanel::Toc, "ReadTocPanel", "left", true},
    {Read3rdPanel::TapArea, "ReadTapPanel", "over"},
};

}

Read3rdPanel::Read3rdPanel(Reader3rdLogic& reader) : m_reader(reader) { }

QString Read3rdPanel::way() const
{
    const Row* row = std::ranges::find(kTable, m_panel, &Row::panel);
    return row == std::end(kTable) ? QString() : QString::fromLatin1(row->way);
}

QVariantList Read3rdPanel::table()
{
    QVariantList rows;
    for (const Row& row : kTable)
        rows.append(QVariantMap {{"panel", row.panel}, {"view", row.view}, {"way", row.way}, {"isKept", row.isKept}});
    return rows;
}

void Read3rdPanel::show(int number)
{
    const auto panel = Panel(number);
    if (panel == None && m_panel == None)
        return;
    if (panel == m_panel)
        return back();
    if (isAutoReading(panel) && !m_reader.isTextBook())
        return Screen::shared().toast(Trans::tr("book_unsupportedAuto"));
    if (m_panel == TapArea)
        PrefsReadControl::areaShown.set();
    // Before the panel changes, so that the list is filled when the view appears and goToCurrent()
    // below has rows to go to.
    if (panel == Toc)
        m_reader.toc.rebuild();
    if ((panel == None || isAutoReading(panel)) && m_reader.theme.takeRepaginateDue())
        m_reader.content.rePaginate();

    m_panel = panel;
    m_reader.flip.setDragDisabled(panel != None && !isAutoReading(panel));
    // A panel already on the trail is gone back to, and what came after it is forgotten: from
    // None, Menu, Layout, Font, showing Layout leaves None, Menu, Layout.
    if (const qsizetype known = m_history.indexOf(panel); known >= 0)
        m_history.resize(known + 1);
    else
        m_history.append(panel);
    followAutoReading();
    emit changed();
    if (Route* route = m_reader.route())
        route->setHasPanel(m_panel != None && m_panel != Menu);
    // The menu shows the page's number, and turns pages.
    if (m_panel == Menu && m_reader.theme.takeRepaginateDue())
        m_reader.content.rePaginate();
    if (m_panel == None || m_panel == Menu || m_panel == Layout)
        m_reader.theme.endEditing();
    // The list is there by now.
    if (panel == Toc)
        m_reader.toc.goToCurrent();
}

// The last entry is the open panel, so the one before it is wanted: None, Menu, Toc leads to Menu.
// Shorter trails lead to None.
void Read3rdPanel::back() { show(m_history.size() > 2 ? m_history[m_history.size() - 2] : None); }

void Read3rdPanel::home() { show(None); }

void Read3rdPanel::showSide(Tab tab)
{
    if (m_panel != Toc)
        show(Toc);
    m_tab = tab;
    emit tabChanged();
}

void Read3rdPanel::editTheme()
{
    // Shown again, the panel would close.
    if (m_panel != ThemeEdit)
        show(ThemeEdit);
}

void Read3rdPanel::goOnFrom(const Read3rdPanel& former)
{
    m_tab = former.m_tab;
    if (former.way() != u"menu" && !former.m_isAuto)
        return;
    // The trail is replayed, so that back() works as before and WakeLock finds automatic turning
    // already on if Auto came before it. The leading None does nothing while no panel is shown.
    for (const Panel panel : former.m_history)
        show(panel);
    if (!former.m_reader.flip.isAutoReading())
        m_reader.flip.stopAutoReading();
}

void Read3rdPanel::followAutoReading()
{
    // WakeLock keeps automatic turning alive but can't begin it: opened from Auto the mode goes
    // on, from Menu it stays off.
    const bool isAuto = isAutoReading(m_panel) || (m_isAuto && m_panel == WakeLock);
    if (isAuto == m_isAuto)
        return;
    // Set before the calls below: applyAutoReading() stops short while it is false, and
    // applyFlip() would take the automatic way while it is true.
    m_isAuto = isAuto;
    if (isAuto) {
        applyAutoReading();
        m_reader.flip.startAutoReading();
    } else {
        m_reader.flip.stopAutoReading();
        applyFlip();
    }
}

void Read3rdPanel::applyAutoReading()
{
    m_reader.flip.setAutoSpeed(PrefsReadLayout::flipAutoSpeed());
    if (!m_isAuto)
        return;
    // There are two ways; another version may have stored others.
    const bool erases = PrefsReadLayout::flipAutoMode() == FlipMode::erase;
    const FlipWay way {erases ? FlipMode::erase : FlipMode::scroll, true, erases, true};
    // An unchanged way must not interrupt the turning. A changed one stops it, so
    // followAutoReading() and changeFlipAutoMode() start it again afterwards.
    if (way == m_reader.flip.way())
        return;
    m_reader.flip.stopAutoReading();
    m_reader.place.hold();
    m_reader.flip.setWay(way);
}

void Read3rdPanel::toggleAutoReading()
{
    if (m_reader.flip.isAutoReading())
        m_reader.flip.stopAutoReading();
    else
        m_reader.flip.startAutoReading();
}

QString Read3rdPanel::speedText(int speed)
{
    static const QStringList names {
        "slowest", "superSlow", "slower", "slow", "normal", "fast", "faster", "superFast", "extremelyFast", "fastest"};
    // Speeds 0 to 9 have names, so 4 gives typing_speed_normal; any other number leaves the bare
    // prefix as the key.
    return Trans::tr(u"typing_speed_"_qs + names.value(speed));
}

void Read3rdPanel::changeFlipAutoMode(const QString& mode)
{
    PrefsReadLayout::flipAutoMode.setValue(mode);
    applyAutoReading();
    m_reader.flip.startAutoReading();
}

void Read3rdPanel::changeFlip(FlipMode mode, bool toast)
{
    static const QList<FlipMode> forAllBooks {FlipMode::cover, FlipMode::erase, FlipMode::pan, FlipMode::direct};
    m_reader.place.hold();
    FlipWay way = m_reader.flip.way();
    way.mode = mode;
    // Books that aren't text know just the four ways above; scroll, for one, becomes cover. The
    // directions in `way` are kept.
    if (!m_reader.isTextBook() && !forAllBooks.contains(mode)) {
        way.mode = FlipMode::cover;
        if (toast)
            Screen::shared().toast(Trans::tr("book_unsupportedFlip"));
    }
    m_reader.flip.setWay(way);
}

void Read3rdPanel::applyFlip(bool toast)
{
    // For a book that isn't text, home() ends automatic turning: followAutoReading() clears
    // m_isAuto and comes back here to apply the ordinary way.
    if (m_isAuto)
        return m_reader.isTextBook() ? applyAutoReading() : home();
    // The directions go first, still with the old mode, because changeFlip() starts from the
    // current way and replaces just the mode.
    m_reader.flip.setWay({m_reader.flip.way().mode, PrefsReadLayout::flipVertical(), PrefsReadLayout::flipReverse()});
    changeFlip(PrefsReadLayout::flip(), toast);
}

}

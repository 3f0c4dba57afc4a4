/*
 * Decides which theme the reader draws with, derives colours, fonts and page style from it, and
 * keeps the list of themes in step with their files. A choice is stored as an id, in the book or
 * in the preferences; apply() turns it into m_theme and the values drawn from it, between the
 * signals aboutToApply and applied. While a theme is edited, m_edited is shown in place of the
 * chosen one, and m_changed is what will be chosen when editing ends. Themes are shared objects
 * changed in place, so several steps compare pointers, not ids.
 */
#include "reader/theme/read3rd_theme.h"

#include "base/color_ext.h"
#include "base/get_ext.h"
#include "base/screen.h"
#include "base/user_action.h"
#include "books/file_care.h"
#include "books/import/theme_file.h"
#include "reader/theme/theme_files.h"
#include "settings/ask_to_delete.h"
#include "settings/date_time_ext.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_read_theme.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/pictures/pictures.h"
#include "ui/theme/algorithm_theme_data.h"
#include "ui/theme/fonts.h"
#include "ui/theme/theme.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

// The theme applied last: a reader that is opened again draws with it at once.
ReaderThemePtr& lastAppliedTheme()
{
    // Starts out empty, by which the constructor knows that nothing was applied yet.
    static ReaderThemePtr theme = ReaderThemeExt::factory(u"empty"_qs, {});
    return theme;
}

// Paper hides what lies below it: a colour that doesn't counts as laid on the program's own ground.
QColor paperColor(const Color& color)
{
    // Each channel is alpha * own + (1 - alpha) * ground: with alpha 0.5, own 1.0 and ground 0.2
    // it becomes 0.6. The result is opaque.
    const QColor ground = Theme::application().surface;
    const double alpha = std::clamp(color.alpha, 0.0, 1.0);
    const auto mix = [alpha](double own, double below) { return float(std::clamp(alpha * own + (1 - alpha) * below, 0.0, 1.0)); };
    return QColor::fromRgbF(mix(color.red, ground.redF()), mix(color.green, ground.greenF()), mix(color.blue, ground.blueF()));
}

// Null when no theme has this id.
ReaderThemePtr find(const QList<ReaderThemePtr>& themes, const QString& id)
{
    const auto theme = std::ranges::find(themes, id, &ReaderTheme::id);
    return theme == themes.end() ? nullptr : *theme;
}

Task<> storeTheme(BookPtr book) { co_await Dbm::book().update(book->bookUrl, store::partOf<&BookFields::theme>(*book)); }

}

// Starts with the theme applied last, which may not be this book's: goOnFrom() or loadThemes()
// puts that right. Only a theme that isn't empty counts as ready to draw with.
Read3rdTheme::Read3rdTheme(const Logic& screen, const BookPtr& book)
    : m_screen(screen)
    , m_book(book)
    , m_theme(lastAppliedTheme())
    , m_data(Theme::application())
{
    updateAbilityAndGlobal();
    m_isReady = !m_theme->isEmpty();
    m_rest.setSingleShot(true);
    m_rest.setInterval(300ms);
    m_rest.callOnTimeout([this] { start(recolor(), QStringLiteral("colouring the panels")); });
}

void Read3rdTheme::goOnFrom(const Read3rdTheme& former)
{
    m_themes = former.m_themes;
    // The list came over without reading files, so a theme is applied only if this book's differs
    // from the one drawn already.
    if (!m_themes.isEmpty() && currTheme()->id() != m_theme->id())
        setTheme();
}

PageTask<> Read3rdTheme::loadThemes()
{
    // The basic reader needs no files.
    if (!m_isReady && !PrefsReadControl::reader3rd())
        setTheme();
    QList<ReaderThemePtr> themes = co_await ThemeFiles::shared().read();
    // Presets come first and in their own order, each in its stored form if there is one.
    // removeTheme() relies on a preset being first.
    QList<ReaderThemePtr> presets;
    for (const QString& id : ReaderThemeExt::presets()) {
        const ReaderThemePtr stored = find(themes, id);
        presets.append(stored ? stored : ReaderThemeExt::preset(id));
    }
    themes.removeIf([](const ReaderThemePtr& theme) { return ReaderThemeExt::presets().contains(theme->id()); });
    m_themes = presets + themes;
    emit listChanged();
    // The pages of the theme applied last may be there by now: nothing is laid out twice.
    const ReaderThemePtr theme = currTheme();
    // The contents are compared, since a stored theme may have changed under the same id. When
    // they are equal the object from the list is still taken over: saveTheme() knows the shown
    // theme by its pointer.
    if (m_isReady && theme->map == m_theme->map)
        m_theme = lastAppliedTheme() = theme;
    else
        setTheme();
}

PageTask<> Read3rdTheme::takeImported()
{
    const QList<ReaderThemePtr> stored = co_await ThemeFiles::shared().read();
    // Themes already listed keep their objects, because m_theme, m_edited and m_changed may point
    // to them.
    for (const ReaderThemePtr& theme : stored) {
        if (!find(m_themes, theme->id()))
            m_themes.append(theme);
    }
    emit listChanged();
}

ReaderThemePtr Read3rdTheme::currTheme() const
{
    if (!PrefsReadControl::reader3rd())
        return ReaderThemeExt::basic();
    // The book's own theme goes before the general one. If the own one is no longer listed,
    // "default" follows at once and the general choice isn't tried. The built-in default answers
    // while the list is still empty.
    const QString own = m_book->theme;
    for (const QString& id : {own.isEmpty() ? PrefsReadLayout::theme() : own, u"default"_qs}) {
        if (const ReaderThemePtr theme = find(m_themes, id))
            return theme;
    }
    return ReaderThemeExt::preset(u"default"_qs);
}

void Read3rdTheme::setTheme(bool debounce)
{
    if (debounce)
        m_applying.soon();
    else
        m_applying.now();
}

Task<> Read3rdTheme::loadFonts(ReaderThemePtr theme)
{
    for (const char* section : {"global", "title", "subTitle", "content", "talk"}) {
        const QString name = theme->text(QString::fromLatin1(section), "fontFamily");
        if (name.isEmpty() || ReadFont::isPreset(name) || name.contains(u'/'))
            continue;
        // A font that can't be loaded is noted in the log and the loop goes on, so the theme is
        // applied without it.
        try {
            co_await fontLoaderFor(name).load();
        } catch (...) {
            qInfo().noquote() << "font" << name << "isn't there:" << currentErrorText();
        }
    }
}

// All waiting is done before aboutToApply. From there to applied nothing is awaited: the place is
// held while the old theme still stands, and the pages are laid out again with the new one
// complete.
PageTask<> Read3rdTheme::apply()
{
    const ReaderThemePtr theme = m_edited ? m_edited : currTheme();
    qInfo().noquote() << "setTheme:" << m_theme->id() << "->" << theme->id();
    co_await loadFonts(theme);
    if (const auto color = seed(*theme).color)
        co_await prepare(*color);
    emit aboutToApply();
    m_theme = theme;
    // A theme that is being tried out in the editor isn't what the next reader should start with.
    if (!m_edited)
        lastAppliedTheme() = theme;
    m_isReady = true;
    m_repaginateDue = false;
    updateAbilityAndGlobal();
    emit applied();
}

QColor Read3rdTheme::colorOf(const QString& css) const
{
    const auto color = ColorExt::fromCss(css);
    const Color fallback = m_isDark ? PrefsReadTheme::darkBackgroundColor() : PrefsReadTheme::lightBackgroundColor();
    return paperColor(color.value_or(fallback));
}

// A dark colour counts only if the theme has one. At night, a theme with nothing but a global
// backgroundColor keeps that one.
QColor Read3rdTheme::groundColor(const ReaderTheme& theme) const
{
    const QString global = u"global"_qs, darkGlobal = ReaderThemeExt::darkSection(global);
    const bool hasDarkColor = m_isDark && !theme.attribute(darkGlobal, "backgroundColor").is_null();
    return colorOf(theme.text(hasDarkColor ? darkGlobal : global, "backgroundColor"));
}

QString Read3rdTheme::groundPicture(const ReaderTheme& theme, const QString& section) const
{
    // The text of the night can't be read on a picture for the day.
    return theme.text(m_isDark ? ReaderThemeExt::darkSection(section) : section, "backgroundImage");
}

QColor Read3rdTheme::textColor() const { return m_style.of(TextScope::content).text.color.value_or(m_data.primary); }

// The program's colours, with the page's text colour for whatever stands on the paper. What lies
// on a patch of that colour needs the opposite: white text has lightness 1.0, so black is put on
// it.
ThemeData Read3rdTheme::paperData() const
{
    ThemeData data = m_data;
    const QColor text = textColor();
    data.primary = data.onPrimaryContainer = data.secondary = data.onSecondaryContainer = text;
    data.onSurface = data.onSurfaceVariant = text;
    data.onPrimary = data.secondaryContainer = text.lightnessF() > 0.5F ? Qt::black : Qt::white;
    return data;
}

// Algorithm, brightness and colour have to be the ones updateAbilityAndGlobal() then builds its
// data from.
Task<> Read3rdTheme::prepare(Color color)
{
    const Brightness brightness = GetExt::isDarkMode() ? Brightness::dark : Brightness::light;
    co_await AlgorithmThemeData::prepare(PrefsSystem::algorithm(), brightness, color);
}

// What the theme data is built from. Dark values replace the light ones singly: a theme with only
// a dark font keeps its light colour at night.
Read3rdTheme::Seed Read3rdTheme::seed(const ReaderTheme& theme)
{
    Seed seed {ColorExt::fromCss(theme.text(u"global"_qs, "backgroundColor")), theme.text(u"global"_qs, "fontFamily")};
    if (GetExt::isDarkMode()) {
        if (const auto dark = ColorExt::fromCss(theme.text(u"darkGlobal"_qs, "backgroundColor")))
            seed.color = dark;
        if (const QString dark = theme.text(u"darkGlobal"_qs, "fontFamily"); !dark.isEmpty())
            seed.font = dark;
    }
    // Only a theme that says nothing of a font gets the program's. One that is set but empty stays
    // empty.
    if (theme.attribute(u"global"_qs, "fontFamily").is_null() && seed.font.isEmpty())
        seed.font = PrefsSystem::globalFontName();
    return seed;
}

// The part that follows an edit at once. The panels' colours are left to updateAbilityAndGlobal().
void Read3rdTheme::restyle()
{
    m_isDark = GetExt::isDarkMode();
    m_style = PageStyle::from(*m_theme, m_isDark);
    const auto color = seed(*m_theme).color;
    m_backColor = color ? paperColor(*color) : QColor(0xBD, 0xBD, 0xBD);
}

void Read3rdTheme::updateAbilityAndGlobal()
{
    // A recolouring that is still due would only repeat what happens here.
    m_rest.stop();
    restyle();
    const auto [color, font] = seed(*m_theme);
    if (color) {
        m_data = AlgorithmThemeData(PrefsSystem::algorithm(), m_isDark ? Brightness::dark : Brightness::light, font, *color);
    } else {
        m_data = Theme::application();
        m_data.fontFamily = Fonts::family(font);
    }
    // The program takes over colour and font of a chosen theme, not of one that is merely edited.
    // Without a background colour it gets opaque black or white.
    if (PrefsSystem::followReaderTheme() && !m_theme->isEmpty() && !m_edited) {
        (m_isDark ? PrefsSystem::darkSeedColor : PrefsSystem::lightSeedColor)
            .set(color.value_or(Color::fromArgb(m_isDark ? 0xFF000000 : 0xFFFFFFFF)));
        PrefsSystem::globalFontName.set(font);
    }
    emit changed();
    emit listChanged();
}

PageTask<> Read3rdTheme::recolor()
{
    const Seed wanted = seed(*m_theme);
    if (wanted.color)
        co_await prepare(*wanted.color);
    // The theme may have changed during the wait. Then this result is out of date, and the change
    // brings its own recolouring: saveTheme() starts m_rest again, and apply() updates everything
    // itself.
    if (wanted == seed(*m_theme))
        updateAbilityAndGlobal();
}

QVariantList Read3rdTheme::basicTiles() const
{
    const QList<ColorPairTuple>& pairs = ColorPairTuple::values();
    // -1 if the stored pair isn't among the values, and then no tile is marked.
    const qsizetype chosen = pairs.indexOf(PrefsReadTheme::readColorTuple());
    QVariantList tiles;
    for (qsizetype i = 0; i < pairs.size(); ++i) {
        const ColorPair& colors = m_isDark ? pairs[i].dark : pairs[i].light;
        // The id is the pair's index, which changeTheme() turns back into a number.
        tiles.append(QVariantMap {{"id", QString::number(i)}, {"name", Trans::tr(QStringLiteral("read_colors_%1").arg(i))},
            {"chosen", i == chosen}, {"color", QColor::fromRgba(colors.foreground.toArgb())},
            {"backgroundColor", QColor::fromRgba(colors.background.toArgb())}, {"picture", QString()}, {"font", QString()}});
    }
    return tiles;
}

QVariantList Read3rdTheme::tiles() const
{
    if (!PrefsReadControl::reader3rd())
        return basicTiles();
    QVariantList tiles;
    // An edited theme is marked already, though it is stored as the choice only when editing ends.
    const QString chosen = (m_changed ? m_changed : currTheme())->id();
    for (const ReaderThemePtr& theme : m_themes) {
        const QString id = theme->id(), name = theme->displayName();
        const TextStyle text = ReaderThemeExt::getTextStyle(*theme, u"content"_qs, m_isDark);
        tiles.append(QVariantMap {{"id", id}, {"name", name.isEmpty() ? id : name}, {"pinned", theme->isPinned()},
            {"preset", ReaderThemeExt::presets().contains(id)}, {"chosen", id == chosen},
            {"color", text.color ? QVariant(*text.color) : QVariant()}, {"backgroundColor", groundColor(*theme)},
            {"picture", Pictures::localFile(groundPicture(*theme))}, {"font", text.fontFamily}});
    }
    return tiles;
}

void Read3rdTheme::withTheme(const QString& id, void (Read3rdTheme::*use)(ReaderThemePtr))
{
    if (const ReaderThemePtr theme = find(m_themes, id))
        (this->*use)(theme);
}

void Read3rdTheme::changeTheme(const QString& id)
{
    if (PrefsReadControl::reader3rd())
        return withTheme(id, &Read3rdTheme::changeTheme);
    // The basic reader follows its preferences.
    PrefsReadTheme::readColorTuple.set(ColorPairTuple::values().value(id.toInt()));
}

void Read3rdTheme::changeTheme(ReaderThemePtr theme)
{
    qInfo().noquote() << "changeTheme:" << theme->id();
    // Picking the theme that is chosen already just takes back one shown by the editor.
    if (currTheme()->id() == theme->id())
        return dropEdited();
    // Has to go before the theme is applied, since apply() prefers m_edited.
    m_edited.reset();
    m_changed.reset();
    choose(theme);
    // Fixes the mode that is shown now. If it is set already, the theme is applied directly.
    changeThemeMode(m_isDark ? ThemeMode::dark : ThemeMode::light);
}

// Where the choice goes: a book with a theme of its own keeps it to itself, otherwise it holds for
// all books without one.
void Read3rdTheme::choose(const ReaderThemePtr& theme)
{
    if (m_book->theme.isEmpty()) {
        PrefsReadLayout::theme.set(theme->id());
    } else {
        m_book->theme = theme->id();
        startForUser(storeTheme(m_book), QStringLiteral("common_save"));
    }
}

void Read3rdTheme::changeThemeMode(ThemeMode mode)
{
    // The program tells of the new mode, and the reader follows.
    if (mode == PrefsSystem::themeMode())
        setTheme();
    else
        PrefsSystem::themeMode.set(mode);
}

bool Read3rdTheme::isExclusive() const { return !m_book->theme.isEmpty(); }

void Read3rdTheme::setExclusiveTheme()
{
    const BookPtr book = m_book;
    // Switching on stores the theme in use, so nothing looks different. Switching off may bring
    // back another general theme, which is why only that applies one.
    book->theme = book->theme.isEmpty() ? currTheme()->id() : QString();
    startForUser(storeTheme(book), QStringLiteral("common_save"));
    if (book->theme.isEmpty())
        setTheme();
    emit listChanged();
}

void Read3rdTheme::editTheme(ReaderThemePtr theme)
{
    m_edited = theme->id() == currTheme()->id() ? nullptr : theme;
    setTheme();
    emit editing();
}

void Read3rdTheme::endEditing()
{
    // Only a theme that was changed becomes the choice; one that was just looked at gives way to
    // the former. Must come before dropEdited(), which forgets it.
    if (m_changed)
        choose(m_changed);
    dropEdited();
}

void Read3rdTheme::dropEdited()
{
    if (!m_edited && !m_changed)
        return;
    m_edited.reset();
    m_changed.reset();
    setTheme();
    emit listChanged();
}

void Read3rdTheme::copyTheme(ReaderThemePtr theme)
{
    const ReaderThemePtr copy = ReaderThemeExt::copy(*theme);
    // Named by the time, and two may be made at once.
    while (find(m_themes, copy->id()))
        copy->map["id"] = QString::number(copy->id().toLongLong() + 1);
    // The id is free by now: if "500" and "501" were taken, it is "502".
    m_themes.append(copy);
    saveTheme(copy);
    editTheme(copy);
    // saveTheme() didn't note the copy, as it wasn't shown yet. Set here, it is chosen after
    // editing even if nothing is altered.
    m_changed = copy;
    emit listChanged();
}

void Read3rdTheme::removeTheme(ReaderThemePtr theme)
{
    const QString id = theme->id();
    if (ReaderThemeExt::presets().contains(id) || !find(m_themes, id))
        return;
    // Done while the theme is still listed. Once it is gone, currTheme() already falls back to
    // "default", and changeTheme() could take that for the present choice and store nothing.
    if (currTheme()->id() == id)
        changeTheme(m_themes.first());
    else if (theme == m_edited || theme == m_changed)
        dropEdited();
    m_themes.removeIf([&](const ReaderThemePtr& each) { return each->id() == id; });
    emit listChanged();
    // The callback puts the theme back, at the end of the list. The reader may be closed by then,
    // so it is held weakly.
    startForUser(ThemeFiles::shared().remove(id), QStringLiteral("common_delete"), [self = QPointer(this), theme] {
        if (!self)
            return;
        self->m_themes.append(theme);
        emit self->listChanged();
    });
}

void Read3rdTheme::removeTheme(const QString& id)
{
    if (const ReaderThemePtr theme = find(m_themes, id))
        startForUser(askAndRemove(theme), QStringLiteral("common_delete"));
}

PageTask<> Read3rdTheme::askAndRemove(ReaderThemePtr theme)
{
    // removeTheme() looks into the list again, which may have changed while the question stood
    // open.
    if (co_await askToDelete(theme->displayName()))
        removeTheme(theme);
}

void Read3rdTheme::resetTheme(ReaderThemePtr theme)
{
    // Changes the object in place, so saveTheme() still recognizes it if it is on the pages.
    ReaderThemeExt::reset(*theme);
    saveTheme(theme);
}

void Read3rdTheme::togglePinTheme(ReaderThemePtr theme)
{
    // Not through saveTheme(): a pin changes nothing on the pages and shouldn't make an edited
    // theme the choice.
    theme->map["pin"] = !theme->isPinned();
    ThemeFiles::shared().save(theme);
    emit listChanged();
}

PageTask<> Read3rdTheme::checkReader3rd()
{
    // 2,592,000,000 milliseconds, more than a 32-bit int holds, hence the LL.
    constexpr qint64 month = 30LL * 24 * 60 * 60 * 1000;
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    if (PrefsReadControl::reader3rd() || now - PrefsReadControl::reader3rdCheck() < month)
        co_return;
    // Noted before the question, so that it isn't put again within the month whatever the answer.
    PrefsReadControl::reader3rdCheck.set(now);
    const auto answer = co_await Screen::shared().ask({.title = Trans::tr("common_prompt"),
        .text = Trans::tr("pref_read_2nd_suggest"),
        .answers = {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("pref_read_2nd_experience")}}});
    // Answers count from 0, so 1 is the second one.
    if (answer == 1)
        PrefsReadControl::reader3rd.set(true);
}

Task<> Read3rdTheme::shareTheme(ReaderThemePtr theme)
{
    auto busy = Screen::shared().busy();
    // A theme's name is all that tells it apart where it comes in.
    const ReaderThemePtr copy = ReaderThemeExt::copy(*theme);
    const QString id = u"theme-"_qs + DateTimeExt::toSerialString(QDateTime::currentDateTime());
    // Only the copy is renamed; the theme in the list keeps its id and name.
    copy->map["id"] = id;
    copy->map["name"] = id;
    const QString file = co_await runOnPool([=] { return packTheme(copy->map, id); });
    busy.reset();
    const bool isSaved = co_await shareFile(file);
    const QString result = Trans::tr(isSaved ? "common_success" : "common_failure");
    Screen::shared().toast(Trans::joined({Trans::tr("common_export"), Trans::tr("pref_read_theme_readTheme"), result}),
        isSaved ? ToastKind::success : ToastKind::error);
}

void Read3rdTheme::saveTheme(ReaderThemePtr theme)
{
    // By pointer: only the object on the pages needs restyling. Page colours follow at once, while
    // the panels wait until 300 ms have passed without another change. m_edited is null if the
    // chosen theme itself is edited, and then nothing is left to choose.
    if (theme == m_theme) {
        m_changed = m_edited;
        m_repaginateDue = true;
        restyle();
        m_rest.start();
        emit changed();
    }
    ThemeFiles::shared().save(theme);
    emit listChanged();
}

void Read3rdTheme::saveAll()
{
    // Closing in the middle of editing keeps the changed theme as the choice, as endEditing()
    // does, but applies nothing more.
    if (const ReaderThemePtr changed = std::exchange(m_changed, nullptr))
        choose(changed);
    start(ThemeFiles::shared().flush(), QStringLiteral("saving themes"));
}

}

#include "reader/theme/read3rd_theme.h"

#include "base/color_ext.h"
#include "base/get_ext.h"
#include "base/save_file.h"
#include "reader/reader3rd_logic.h"
#include "settings/folder.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_read_theme.h"
#include "settings/prefs_system.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/theme/algorithm_theme_data.h"
#include "ui/theme/fonts.h"
#include "ui/theme/theme.h"

#include <QDir>

namespace reader {

using namespace std::chrono_literals;

namespace {

// The theme applied last: a reader that is opened again draws with it at once.
ReaderThemePtr& lastAppliedTheme()
{
    static ReaderThemePtr theme = ReaderThemeExt::factory(u"empty"_qs, {});
    return theme;
}

void storeTheme(const BookPtr& book)
{
    start(Dbm::book().update(book->bookUrl, store::partOf<&BookFields::theme>(*book)), QStringLiteral("storing a theme"));
}

// A theme with an id that can't name its file takes the file's own name: it is written and deleted under its id.
ReaderThemePtr readTheme(const QFileInfo& file)
{
    QFile source(file.filePath());
    if (!source.open(QIODevice::ReadOnly))
        throw Error(source.errorString());
    const auto json = parseJson(source.readAll());
    if (!json || !json->is_object())
        throw Error(QStringLiteral("no JSON object"));
    auto theme = std::make_shared<ReaderTheme>(*json);
    ReaderThemeExt::establish(*theme);
    ReaderThemeExt::compatibleWithOld(*theme);
    const QString id = theme->id();
    if (id.isEmpty() || id.contains(u'/') || id.contains(u'\\') || id.startsWith(u'.'))
        theme->map["id"] = file.completeBaseName();
    return theme;
}

QList<ReaderThemePtr> readThemes(const QString& folder)
{
    QList<ReaderThemePtr> themes;
    for (const QFileInfo& file : QDir(folder).entryInfoList(QDir::Files)) {
        if (file.suffix().toLower() != u"json")
            continue;
        try {
            // Sorted by id; of two with the same one the first file counts.
            const ReaderThemePtr theme = readTheme(file);
            themes.insert(std::ranges::upper_bound(themes, theme->id(), {}, &ReaderTheme::id), theme);
        } catch (...) {
            qWarning().noquote() << "getAllTheme error:" << file.fileName() << currentErrorText();
        }
    }
    return themes;
}

// Paper hides what lies below it: a colour that doesn't counts as laid on the program's own ground.
QColor paperColor(const Color& color)
{
    const QColor ground = Theme::application().surface;
    const double alpha = std::clamp(color.alpha, 0.0, 1.0);
    const auto mix = [alpha](double own, double below) { return float(std::clamp(alpha * own + (1 - alpha) * below, 0.0, 1.0)); };
    return QColor::fromRgbF(mix(color.red, ground.redF()), mix(color.green, ground.greenF()), mix(color.blue, ground.blueF()));
}

ReaderThemePtr find(const QList<ReaderThemePtr>& themes, const QString& id)
{
    const auto theme = std::ranges::find(themes, id, &ReaderTheme::id);
    return theme == themes.end() ? nullptr : *theme;
}

}

Read3rdTheme::Read3rdTheme(Reader3rdLogic& reader) : ReaderPart(reader), m_theme(lastAppliedTheme()), m_data(Theme::application())
{
    updateAbilityAndGlobal();
    m_isReady = !m_theme->isEmpty();
}

PageTask<> Read3rdTheme::loadThemes()
{
    // The basic reader needs no files.
    if (!m_isReady && !PrefsReadControl::reader3rd())
        setTheme();
    QList<ReaderThemePtr> themes = co_await runOnPool([folder = Folder::theme().directory()] { return readThemes(folder); });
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
    if (m_isReady && theme->map == m_theme->map)
        m_theme = lastAppliedTheme() = theme;
    else
        setTheme();
}

ReaderThemePtr Read3rdTheme::currTheme() const
{
    if (!PrefsReadControl::reader3rd())
        return ReaderThemeExt::basic();
    const QString own = m_reader.book()->theme;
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
        try {
            co_await fontLoaderFor(name).load();
        } catch (...) {
            qInfo().noquote() << "font" << name << "isn't there:" << currentErrorText();
        }
    }
}

PageTask<> Read3rdTheme::apply()
{
    const ReaderThemePtr theme = currTheme();
    qInfo().noquote() << "setTheme:" << m_theme->id() << "->" << theme->id();
    co_await loadFonts(theme);
    m_reader.place.hold();
    m_theme = lastAppliedTheme() = theme;
    m_isReady = true;
    updateAbilityAndGlobal();
    m_reader.content.rePaginate();
}

QColor Read3rdTheme::colorOf(const QString& css) const
{
    const auto color = ColorExt::fromCss(css);
    const Color fallback = m_isDark ? PrefsReadTheme::darkBackgroundColor() : PrefsReadTheme::lightBackgroundColor();
    return paperColor(color.value_or(fallback));
}

QColor Read3rdTheme::textColor() const { return m_style.of(TextScope::content).text.color.value_or(m_data.primary); }

void Read3rdTheme::updateAbilityAndGlobal()
{
    m_isDark = GetExt::isDarkMode();
    m_style = PageStyle::from(*m_theme, m_isDark);
    auto color = ColorExt::fromCss(m_theme->text(u"global"_qs, "backgroundColor"));
    QString font = m_theme->text(u"global"_qs, "fontFamily");
    if (m_isDark) {
        if (const auto dark = ColorExt::fromCss(m_theme->text(u"darkGlobal"_qs, "backgroundColor")))
            color = dark;
        if (const QString dark = m_theme->text(u"darkGlobal"_qs, "fontFamily"); !dark.isEmpty())
            font = dark;
    }
    if (m_theme->attribute(u"global"_qs, "fontFamily").is_null() && font.isEmpty())
        font = PrefsSystem::globalFontName();
    m_backColor = color ? paperColor(*color) : QColor(0xBD, 0xBD, 0xBD);
    if (color) {
        m_data = AlgorithmThemeData(PrefsSystem::algorithm(), m_isDark ? Brightness::dark : Brightness::light, font, *color);
    } else {
        m_data = Theme::application();
        m_data.fontFamily = Fonts::family(font);
    }
    if (PrefsSystem::followReaderTheme() && !m_theme->isEmpty()) {
        (m_isDark ? PrefsSystem::darkSeedColor : PrefsSystem::lightSeedColor)
            .set(color.value_or(Color::fromArgb(m_isDark ? 0xFF000000 : 0xFFFFFFFF)));
        PrefsSystem::globalFontName.set(font);
    }
    emit changed();
}

void Read3rdTheme::changeTheme(const ReaderThemePtr& theme)
{
    qInfo().noquote() << "changeTheme:" << theme->id();
    if (m_theme->id() == theme->id())
        return;
    if (m_reader.book()->theme.isEmpty()) {
        PrefsReadLayout::theme.set(theme->id());
    } else {
        m_reader.book()->theme = theme->id();
        storeTheme(m_reader.book());
    }
    changeThemeMode(m_isDark ? ThemeMode::dark : ThemeMode::light);
}

void Read3rdTheme::changeThemeMode(ThemeMode mode)
{
    // The program tells of the new mode, and the reader follows.
    if (mode == PrefsSystem::themeMode())
        setTheme();
    else
        PrefsSystem::themeMode.set(mode);
}

void Read3rdTheme::setExclusiveTheme()
{
    const BookPtr book = m_reader.book();
    book->theme = book->theme.isEmpty() ? m_theme->id() : QString();
    storeTheme(book);
    if (book->theme.isEmpty())
        setTheme();
}

void Read3rdTheme::saveTheme(const ReaderThemePtr& theme)
{
    m_reader.place.hold();
    if (theme == m_theme)
        updateAbilityAndGlobal();
    m_repaginateDue = true;
    auto timer = std::make_shared<QTimer>();
    timer->setSingleShot(true);
    timer->callOnTimeout([this, id = theme->id()] {
        const Saving saving = m_saving.take(id);
        write(saving.theme);
    });
    timer->start(1s);
    m_saving[theme->id()] = {theme, timer};
}

void Read3rdTheme::saveAll()
{
    for (const Saving& saving : std::exchange(m_saving, {}))
        write(saving.theme);
}

void Read3rdTheme::write(const ReaderThemePtr& theme)
{
    const QString id = theme->id();
    if (id.startsWith(u"basic"))
        return;
    guarded("saving a theme", [&] {
        saveFile(Folder::theme().filePath(id + u".json"_qs), toUtf8(theme->map));
        qInfo().noquote() << "saveTheme:" << id;
    });
}

}

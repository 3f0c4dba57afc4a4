/*
 * Builds and changes the JSON object that says how a book's pages look. New themes start in
 * factory(), where establish() fills every gap, and are then overwritten with a preset's colours
 * or the basic reader's preferences. A theme from a file needs establish() before
 * compatibleWithOld(), which writes into sections that have to exist by then. Reading goes through
 * attribute(), which yields null for what is absent, so number() and text() can fall back without
 * touching the map. Nothing here saves or draws a theme: whoever changes one has to see to that.
 */
#include "reader/theme/reader_theme.h"

#include "base/global.h"
#include "base/string_ext.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_read_theme.h"
#include "settings/trans.h"

#include <QDateTime>

namespace reader {

namespace {

// displayName() translates by `i18n`; `name` is what copy() builds the name of a copy from.
struct Preset {
    const char* id;
    const char* name;
    const char* i18n;
    const char* background;
    const char* color;
};
// preset() finds an entry by its index in presets(), so both keep one order, and the first entry
// stands in for unknown ids. These are the colours by day; by night the presets share the dark
// pair below.
constexpr Preset kPresets[] = {
    {"default", "默认", "typing_theme_default", "#E5DBC6", "#2C2C2C"},
    {"white", "黑白", "typing_theme_white", "#f5f5f5", "#2C2C2C"},
    {"eye", "护眼", "typing_theme_eye", "#E3EDCD", "#2C2C2C"},
    {"night", "夜间", "typing_theme_night", "#202020", "#aaaaaa"},
};
// Also what compatibleWithOld() gives to themes that name no dark colours.
constexpr auto kDarkBackground = "#202020";
constexpr auto kDarkColor = "#aaaaaa";

// Milliseconds since 1970 in decimal digits: the id of a copy, and both id and name of a theme
// that comes without them.
QString timeText() { return QString::number(QDateTime::currentMSecsSinceEpoch()); }

// The section's attributes, which are there after establish().
Json& attributesOf(Json& map, const QString& section) { return map[section.toStdString()]["attributes"]; }

// A null in the file counts as absent and is replaced, while false, 0 and an empty text are values
// and stay.
void setDefault(Json& object, const char* key, const Json& value)
{
    if (at(object, key).is_null())
        object[key] = value;
}

void setDefaults(Json& object, std::initializer_list<std::pair<const char*, Json>> values)
{
    for (const auto& [key, value] : values)
        setDefault(object, key, value);
}

// Alpha comes first: an opaque #202020 gives "#ff202020".
QString colorText(const Color& color) { return '#' + QString::number(color.toArgb(), 16); }

// One size goes to four sections, so differences between them are lost: with content at 20 and
// titles at 28, a step up sets both to 21.
void setFontSize(ReaderTheme& theme, const Json& size)
{
    for (const char* section : {"global", "title", "subTitle", "content"})
        theme.setAttribute(QString::fromLatin1(section), QStringLiteral("fontSize"), size);
}

// Adds to the size that is drawn, whatever the file says. A whole number stays one.
Json sum(const Json& size, int step)
{
    // Limited before the step is added, so that a step shows at once: 500 is drawn as 400, and one
    // step down gives 399 and not 499.
    const double sum = std::clamp(size.get<double>(), 1.0, kLargestFont) + step;
    // 20.5 gives 21.5 and stays a fraction; 20.0 gives the whole number 21.
    return size.is_number_float() && sum != std::floor(sum) ? Json(sum) : Json(qint64(sum));
}

}

QString ReaderTheme::displayName() const
{
    // Keys may be written with dots, but are looked up with underscores: "typing.theme.eye"
    // becomes "typing_theme_eye". A theme without a key shows its plain name.
    const QString key = text("i18n");
    return key.isEmpty() ? text("name") : Trans::tr(QString(key).replace('.', '_'));
}

const Json& ReaderTheme::attribute(const QString& section, const char* key) const
{
    return at(at(at(map, section.toLatin1().constData()), "attributes"), key);
}

void ReaderTheme::setAttribute(const QString& section, const QString& key, Json value)
{
    // A null may be stored too, and then reads as absent, which is how the editor clears an
    // attribute.
    attributesOf(map, section)[key.toStdString()] = std::move(value);
}

std::optional<double> ReaderTheme::number(const QString& section, const char* key) const
{
    const Json& value = attribute(section, key);
    // No length is larger: files may come from anywhere.
    constexpr double limit = 10'000;
    // 25000 gives 10000 and -25000 gives -10000. Texts such as "20" and booleans give nothing, and
    // the caller's fallback applies.
    return value.is_number() ? std::optional(std::clamp(value.get<double>(), -limit, limit)) : std::nullopt;
}

QString ReaderTheme::text(const QString& section, const char* key) const
{
    return textOf(attribute(section, key)).value_or(QString());
}

const QStringList& ReaderThemeExt::sections()
{
    // establish() creates these sections and ThemeEditor::set() refuses others, so a new section
    // has to be entered here, as must its dark twin.
    static const QStringList sections {"global", "status", "title", "subTitle", "content", "talk", "firstContent", "darkGlobal",
        "darkStatus", "darkTitle", "darkSubTitle", "darkContent", "darkTalk", "darkFirstContent"};
    return sections;
}

QString ReaderThemeExt::darkSection(const QString& section) { return u"dark"_qs + StringExt::firstLetterCapitalized(section); }

// Existing values stay, so it may run again on a theme that is complete, as changeSpacing() does.
void ReaderThemeExt::establish(ReaderTheme& theme)
{
    Json& map = theme.map;
    for (const QString& section : sections())
        setDefault(map, section.toLatin1().constData(), Json::object());
    for (const QString& section : sections()) {
        Json& object = map[section.toStdString()];
        setDefault(object, "attributes", Json::object());
        // Stops here because the defaults below are written into this object by key, which needs
        // an object.
        if (!object["attributes"].is_object())
            throw std::runtime_error("a theme's attributes are no object");
    }
    const Json now(timeText());
    setDefaults(map, {{"name", now}, {"id", now}, {"pin", Json(false)}});

    Json& global = attributesOf(map, "global");
    // The older "paragraphSpacing" is the default for the bottom margins below. A file with 6
    // there and no "marginBottom" gets 6 in "global", "title", "subTitle" and "content"; without
    // either they get 12. A margin that the file names itself wins.
    const Json spacing = at(global, "paragraphSpacing").is_null() ? Json(12) : at(global, "paragraphSpacing");
    setDefaults(global,
        {{"paddingLeft", Json(16)}, {"paddingRight", Json(16)}, {"paddingTop", Json(16)}, {"paddingBottom", Json(16)},
            {"autoColumn", Json(true)}, {"autoColumnWidth", Json(Global::shared().isFoldable ? 800 : 1200)}, {"columns", Json(1)},
            {"columnSpacing", Json(16)}, {"lineSpacing", Json(8)}, {"marginBottom", spacing}, {"fontSize", Json(20)}});
    setDefaults(attributesOf(map, "status"), {{"paddingTop", Json(0)}, {"paddingBottom", Json(0)}});
    setDefaults(attributesOf(map, "title"),
        {{"textAlign", Json("center")}, {"fontSize", Json(28)}, {"fontWeight", Json(7)}, {"marginBottom", spacing}});
    setDefaults(attributesOf(map, "subTitle"),
        {{"textAlign", Json("center")}, {"fontSize", Json(24)}, {"fontWeight", Json(7)}, {"marginBottom", spacing}});
    setDefaults(attributesOf(map, "content"), {{"textIndent", Json(2)}, {"fontSize", Json(20)}, {"marginBottom", spacing}});
}

void ReaderThemeExt::compatibleWithOld(ReaderTheme& theme)
{
    // Copies an old value if the new place is empty, and leaves the old key where it is. An empty
    // text is not null and so is kept: the editor relies on this to clear these attributes for
    // good.
    const auto take = [&](const char* section, const char* key, const Json& old) {
        Json& attributes = attributesOf(theme.map, section);
        if (at(attributes, key).is_null())
            attributes[key] = old;
    };
    take("talk", "fontFamily", theme.attribute("content", "talkFont"));
    take("talk", "color", theme.attribute("content", "talkColor"));
    take("darkGlobal", "color", Json(kDarkColor));
    take("darkGlobal", "backgroundColor", Json(kDarkBackground));
    take("firstContent", "backgroundImage", theme.attribute("global", "chapterImage"));
}

ReaderThemePtr ReaderThemeExt::factory(const QString& id, const QString& name)
{
    auto theme = std::make_shared<ReaderTheme>();
    // Fills in a time as name and id, which the lines below replace.
    establish(*theme);
    theme->map["name"] = name;
    theme->map["id"] = id;
    theme->map["pin"] = false;
    return theme;
}

const QStringList& ReaderThemeExt::presets()
{
    static const QStringList ids = [] {
        QStringList ids;
        for (const Preset& preset : kPresets)
            ids.append(QString::fromLatin1(preset.id));
        return ids;
    }();
    return ids;
}

ReaderThemePtr ReaderThemeExt::preset(const QString& id)
{
    // indexOf() gives -1 for an unknown id, which becomes 0, the "default" preset.
    const Preset& preset = kPresets[std::max<qsizetype>(presets().indexOf(id), 0)];
    auto theme = factory(QString::fromLatin1(preset.id), QString::fromUtf8(preset.name));
    theme->map["i18n"] = preset.i18n;
    theme->map["pin"] = true;
    theme->setAttribute("global", "backgroundColor", Json(preset.background));
    theme->setAttribute("global", "color", Json(preset.color));
    theme->setAttribute("darkGlobal", "backgroundColor", Json(kDarkBackground));
    theme->setAttribute("darkGlobal", "color", Json(kDarkColor));
    return theme;
}

// A snapshot: the preferences are read during the call, so a later change of them needs a new
// theme.
ReaderThemePtr ReaderThemeExt::basic()
{
    namespace Layout = PrefsReadLayoutOld;
    namespace Colors = PrefsReadTheme;
    auto theme = factory(u"basic"_qs, u"基础版"_qs);
    // Overwrites, unlike setDefaults(), since factory() has already filled in defaults for many of
    // these keys.
    const auto set = [&](const char* section, std::initializer_list<std::pair<const char*, Json>> values) {
        for (const auto& [key, value] : values)
            attributesOf(theme->map, QString::fromLatin1(section))[key] = value;
    };
    const Json font(Layout::fontName());
    // With 8 for paragraphs and 20 for titles, "title" gets 20 below it and "subTitle" gets 8 - 20
    // = -12 above it, which leaves 8 between the two lines.
    const Json paragraph(Layout::paragraphSpacing()), title(Layout::titleSpacing());
    set("global",
        {{"fontFamily", font}, {"fontSize", Json(Layout::fontSize())}, {"lineSpacing", Json(Layout::lineSpacing())},
            {"letterSpacing", Json(Layout::letterSpacing())}, {"marginBottom", paragraph},
            {"paddingLeft", Json(Layout::marginLeft())}, {"paddingRight", Json(Layout::marginRight())},
            {"paddingTop", Json(Layout::marginTop())}, {"paddingBottom", Json(Layout::marginBottom())},
            {"columnSpacing", Json(Layout::columnSpacing())}, {"columns", Json(Layout::column())},
            {"autoColumn", Json(Layout::column() == 0)}, {"color", Json(colorText(Colors::lightForegroundColor()))},
            {"backgroundColor", Json(colorText(Colors::lightBackgroundColor()))},
            {"backgroundImage", Json(Colors::lightBackgroundImage())}});
    set("status", {{"paddingTop", Json(Layout::statusTop())}, {"paddingBottom", Json(Layout::statusBottom())}});
    set("title",
        {{"fontFamily", font}, {"fontSize", Json(Layout::fontSize() + 5)}, {"fontWeight", Json(7)}, {"marginBottom", title}});
    // A title on two lines has that space below both, and that of a paragraph between them.
    set("subTitle",
        {{"fontFamily", font}, {"fontSize", Json(Layout::fontSize() + 3)}, {"fontWeight", Json(7)}, {"marginBottom", title},
            {"marginTop", Json(Layout::paragraphSpacing() - Layout::titleSpacing())}});
    set("content",
        {{"fontFamily", font}, {"fontSize", Json(Layout::fontSize())}, {"fontWeight", Json(Layout::fontWeight())},
            {"textIndent", Json(Layout::textIndent())}, {"marginBottom", paragraph}});
    set("darkGlobal",
        {{"color", Json(colorText(Colors::darkForegroundColor()))},
            {"backgroundColor", Json(colorText(Colors::darkBackgroundColor()))},
            {"backgroundImage", Json(Colors::darkBackgroundImage())}});
    set("firstContent", {{"backgroundImage", Json(Colors::lightChapterImage())}});
    set("darkFirstContent", {{"backgroundImage", Json(Colors::darkChapterImage())}});
    return theme;
}

ReaderThemePtr ReaderThemeExt::copy(const ReaderTheme& theme)
{
    auto copy = std::make_shared<ReaderTheme>(theme.map);
    // The new id also makes the copy of a preset an ordinary theme, which can be renamed and which
    // reset() leaves alone.
    copy->map["id"] = timeText();
    copy->map["name"] = theme.text("name") + u"_copy"_qs;
    // Otherwise displayName() would go on showing the preset's translated name instead of the new
    // one.
    copy->map["i18n"] = "";
    copy->map["pin"] = false;
    return copy;
}

void ReaderThemeExt::reset(ReaderTheme& theme)
{
    if (!presets().contains(theme.id()))
        return;
    const ReaderThemePtr fresh = preset(theme.id());
    // Whole sections are replaced, with any attributes added to them. Name and pin return as well,
    // so the preset is pinned again; other top-level keys of the file stay.
    for (const auto& [key, value] : fresh->map.items())
        theme.map[key] = value;
}

void ReaderThemeExt::plusFont(ReaderTheme& theme)
{
    const Json size = theme.attribute("content", "fontSize");
    // The size of "content" decides for the other sections too. At 100 or more, or if it is no
    // number, nothing changes.
    if (size.is_number() && size.get<double>() < 100)
        setFontSize(theme, sum(size, 1));
}

void ReaderThemeExt::minusFont(ReaderTheme& theme)
{
    const Json size = theme.attribute("content", "fontSize");
    // 6.5 still passes and gives 5.5; 6 stays.
    if (size.is_number() && size.get<double>() > 6)
        setFontSize(theme, sum(size, -1));
}

void ReaderThemeExt::changeSpacing(ReaderTheme& theme, const QString& preset)
{
    struct Spacing {
        int padding;
        int line;
        int letter;
        int paragraph;
    };
    const Spacing spacing = preset == u"compact" ? Spacing {12, 2, 0, 0}
        : preset == u"wide"                      ? Spacing {20, 8, 4, 8}
        : preset == u"ultra"                     ? Spacing {24, 12, 6, 12}
                                                 : Spacing {16, 4, 0, 0};
    // The attributes written below need their sections, which a theme from elsewhere may lack.
    establish(theme);
    for (const char* side : {"paddingLeft", "paddingRight", "paddingTop", "paddingBottom"})
        theme.setAttribute("global", side, Json(spacing.padding));
    theme.setAttribute("global", "lineSpacing", Json(spacing.line));
    theme.setAttribute("global", "letterSpacing", Json(spacing.letter));
    theme.setAttribute("global", "marginBottom", Json(spacing.paragraph));
    // Zero takes the value of "global".
    for (const char* section : {"title", "subTitle", "content"}) {
        // So "wide" puts 8 between lines and 4 between letters in "global", and the titles and the
        // content follow it. The bottom margin is written out for each instead.
        theme.setAttribute(section, "lineSpacing", Json(0));
        theme.setAttribute(section, "letterSpacing", Json(0));
        theme.setAttribute(section, "marginBottom", Json(spacing.paragraph));
    }
}

}

/*
 * Connects the panels that edit a theme with the theme that is drawn. rows() says what can be
 * edited in a section, and edit() remembers a section and attribute as the target and opens the
 * panel for it. What the user picks there comes back through choose() or chooseColor() and ends in
 * set(), which writes the JSON and hands the theme to saveTheme(). Font size, spacing and the font
 * of "global" go to the preferences instead while the basic reader is in use. Questions and font
 * loading suspend, so those tasks hold on to the theme they began with.
 */
#include "reader/theme/theme_editor.h"

#include "base/color_ext.h"
#include "base/user_action.h"
#include "reader/reader3rd_logic.h"
#include "settings/ask_to_delete.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "ui/theme/fonts.h"

namespace reader {

namespace {

// Describes one attribute for the lists: `type` also selects the panel in edit(), and `fallback`
// is the option that counts when a picker's attribute is unset.
struct Property {
    const char* key;
    const char* type;
    std::optional<int> min;
    std::optional<int> max;
    std::optional<int> step;
    QStringList options;
    const char* fallback = nullptr;
};

// rows() follows this order, whatever the order in keysOf(). A key that is missing here gets no
// row, even if keysOf() names it.
const QList<Property>& properties()
{
    static const QList<Property> properties {{"color", "color"}, {"backgroundColor", "color"}, {"backgroundImage", "image"},
        {"autoColumn", "bool"}, {"autoColumnWidth", "number", 200, 10000, 100}, {"columns", "number", 1, 5},
        {"columnSpacing", "number"}, {"textAlign", "picker", {}, {}, {}, {"left", "center", "right", "justify"}, "justify"},
        {"fontFamily", "font"}, {"fontSize", "number", 8}, {"fontWeight", "number", 1, 9},
        {"textDecorationLine", "picker", {}, {}, {}, {"none", "underline", "overline", "lineThrough"}, "none"},
        {"textDecorationStyle", "picker", {}, {}, {}, {"solid", "double", "dotted", "dashed", "wavy"}, "solid"},
        {"textDecorationThickness", "number", 1}, {"textDecorationColor", "color"}, {"paddingLeft", "number"},
        {"paddingRight", "number"}, {"paddingTop", "number"}, {"paddingBottom", "number"}, {"marginTop", "number"},
        {"marginBottom", "number"}, {"lineSpacing", "number", 0}, {"letterSpacing", "number"}, {"textIndent", "number"}};
    return properties;
}

// By light sections; their dark twins have the same look.
QStringList keysOf(const QString& section, bool look)
{
    static const QStringList title {"textAlign", "fontFamily", "fontSize", "fontWeight", "textDecorationLine",
        "textDecorationStyle", "textDecorationThickness", "marginTop", "marginBottom"};
    static const QStringList textColors {"color", "textDecorationColor"};
    static const QHash<QString, QStringList> looks {{"global", {"color", "backgroundColor", "backgroundImage"}},
        {"title", textColors}, {"subTitle", textColors}, {"content", textColors}, {"talk", {"color"}},
        {"firstContent", {"backgroundImage"}}};
    static const QHash<QString, QStringList> layouts {
        {"global",
            {"autoColumn", "autoColumnWidth", "columns", "columnSpacing", "fontFamily", "paddingLeft", "paddingRight",
                "paddingTop", "paddingBottom", "lineSpacing", "letterSpacing"}},
        {"status", {"paddingTop", "paddingBottom"}}, {"title", title}, {"subTitle", title},
        {"content", title + QStringList {"textIndent"}}, {"talk", {"fontFamily"}}};
    return (look ? looks : layouts).value(section);
}

// The prefix is enough, as no light section's name begins with it.
bool isDark(const QString& section) { return section.startsWith(u"dark"); }

// "darkSubTitle" gives "subTitle".
QString lightSection(const QString& section) { return isDark(section) ? section[4].toLower() + section.sliced(5) : section; }

// Numbers come out as doubles, whole or not. Null, lists and objects give an invalid variant,
// which stands for "not set".
QVariant toVariant(const Json& value)
{
    if (value.is_boolean())
        return value.get<bool>();
    if (value.is_number())
        return value.get<double>();
    return value.is_string() ? QVariant(textOf(value).value_or(QString())) : QVariant();
}

Json toJson(const QVariant& value)
{
    // Kinds that are not listed, an invalid variant among them, give null, which set() takes as
    // the wish to clear the attribute.
    switch (value.typeId()) {
    case QMetaType::QColor:
        return Json(value.value<QColor>().name(QColor::HexArgb).toUpper());
    case QMetaType::Bool:
        return Json(value.toBool());
    case QMetaType::QString:
        return Json(value.toString());
    case QMetaType::Int:
    case QMetaType::LongLong:
        return Json(value.toLongLong());
    case QMetaType::Double: {
        // QML has only one kind of number, and whole ones stay whole.
        const double number = value.toDouble();
        // 20.0 is stored as 20, and 0.5 stays 0.5. Below 1e15 a whole double fits a qint64
        // exactly.
        return number == std::floor(number) && std::abs(number) < 1e15 ? Json(qint64(number)) : Json(number);
    }
    default:
        return {};
    }
}

// An attribute that is missing would be filled in again when the theme is read: there the empty text stands for none.
Json cleared(const QString& section, const QString& key)
{
    // These are the attributes that ReaderThemeExt::compatibleWithOld() fills in, and have to
    // match it: one that is missing here would return after being cleared.
    static const QSet<QString> filled {
        "darkGlobal.color", "darkGlobal.backgroundColor", "talk.color", "talk.fontFamily", "firstContent.backgroundImage"};
    return filled.contains(section + '.' + key) ? Json("") : Json();
}

}

ThemeEditor::ThemeEditor(Reader3rdLogic& reader) : ReaderPart(reader)
{
    connect(&m_reader.theme, &Read3rdTheme::changed, this, &ThemeEditor::changed);
    // The title and the current value depend on the target, so a new target has to refresh them as
    // a new theme does.
    connect(this, &ThemeEditor::targetChanged, this, &ThemeEditor::changed);
    connect(&m_reader.panel, &Read3rdPanel::changed, this, [this] {
        // The flag is taken back only once no panel is shown, so moving from one panel to another
        // keeps it.
        if (m_reader.panel.panel() == Read3rdPanel::None && std::exchange(m_editsList, false))
            emit viewChanged();
    });
}

QVariantMap ThemeEditor::values() const
{
    QVariantMap values;
    // Each section gets a map, an empty one if the theme has nothing there, so that readers can
    // look up attributes without asking for the section first.
    for (const QString& section : ReaderThemeExt::sections()) {
        QVariantMap attributes;
        const Json& stored = at(at(m_reader.theme.current()->map, section.toLatin1().constData()), "attributes");
        if (stored.is_object()) {
            for (const auto& [key, value] : stored.items())
                attributes[QString::fromStdString(key)] = toVariant(value);
        }
        values[section] = attributes;
    }
    return values;
}

QString ThemeEditor::name() const { return m_reader.theme.current()->displayName(); }

void ThemeEditor::setName(const QString& name)
{
    const ReaderThemePtr theme = m_reader.theme.current();
    // Presets are shown by their translated names, where a new name would not be seen. An
    // unchanged name is not worth a save.
    if (name.isEmpty() || isPreset() || name == theme->text("name"))
        return;
    theme->map["name"] = name;
    m_reader.theme.saveTheme(theme);
}

bool ThemeEditor::isPinned() const { return m_reader.theme.current()->isPinned(); }

void ThemeEditor::setPinned(bool pinned)
{
    if (pinned != isPinned())
        m_reader.theme.togglePinTheme(m_reader.theme.current());
    // Sent even if nothing was toggled, so that whatever shows the pin reads it again.
    emit changed();
}

bool ThemeEditor::isPreset() const { return ReaderThemeExt::presets().contains(m_reader.theme.current()->id()); }

QString ThemeEditor::title() const
{
    const QString part = Trans::tr("theme_edit_" + lightSection(m_section));
    // A font has no mode in its title, since keysOf() lists it under layout, which light and dark
    // share. For "darkTitle" and "color" the parts are dark, a hyphen and the section in brackets,
    // then the attribute.
    const QString mode = m_attribute == u"fontFamily" ? QString()
        : isDark(m_section)                           ? Trans::tr("theme_edit_dark") + '-'
                                                      : Trans::tr("theme_edit_light") + '-';
    return '[' + mode + part + u"] "_qs + Trans::tr("theme_attr_" + m_attribute);
}

QVariant ThemeEditor::value() const
{
    // Invalid while the attribute is not set, which choose() relies on when it compares.
    return toVariant(m_reader.theme.current()->attribute(m_section, m_attribute.toLatin1().constData()));
}

QColor ThemeEditor::colorOf(const QString& text)
{
    const auto color = ColorExt::fromCss(text);
    // An empty or unreadable text shows as no colour.
    return color ? QColor::fromRgba(color->toArgb()) : QColor(Qt::transparent);
}

QVariantList ThemeEditor::rows(const QString& section, bool look)
{
    QVariantList rows;
    // "darkTitle" is looked up as "title", so a dark section has the rows of its light twin.
    const QStringList keys = keysOf(lightSection(section), look);
    for (const Property& property : properties()) {
        const QString key = QString::fromLatin1(property.key);
        if (!keys.contains(key))
            continue;
        QVariantMap row {{"key", key}, {"label", Trans::tr("theme_attr_" + key)}, {"type", property.type}};
        for (const auto& [name, number] : {std::pair("min", property.min), {"max", property.max}, {"step", property.step}}) {
            // Limits that the property lacks are left out of the row, not given as 0.
            if (number)
                row[name] = *number;
        }
        QVariantList options;
        for (const QString& option : property.options)
            options.append(QVariantMap {{"value", option}, {"label", Trans::tr("typing_" + key + '_' + option)}});
        if (!options.isEmpty()) {
            row["options"] = options;
            row["fallback"] = property.fallback;
        }
        rows.append(row);
    }
    return rows;
}

void ThemeEditor::set(const QString& section, const QString& key, const QVariant& value)
{
    set(m_reader.theme.current(), section, key, value);
}

// A null value clears the attribute. This takes the theme as a parameter because chooseFont() may
// finish when another one is already drawn.
void ThemeEditor::set(const ReaderThemePtr& theme, const QString& section, const QString& key, const QVariant& value)
{
    const Json json = toJson(value);
    if (!ReaderThemeExt::sections().contains(section))
        return;
    // The picture would hide the colour.
    if (key == u"backgroundColor" && !json.is_null())
        theme->setAttribute(section, u"backgroundImage"_qs, {});
    // Clearing "talk.color" stores an empty text, clearing "title.color" a null.
    theme->setAttribute(section, key, json.is_null() ? cleared(section, key) : json);
    m_reader.theme.saveTheme(theme);
    // What was chosen for dialogues is seen only where they are told apart.
    if (lightSection(section) == u"talk" && !json.is_null() && !PrefsReadLayout::highlightTalk())
        PrefsReadLayout::highlightTalk.set(true);
    // These decide how many columns a page has, and with that how the text is divided into pages.
    if (key == u"autoColumn" || key == u"autoColumnWidth" || key == u"columns")
        m_reader.content.rePaginate();
}

void ThemeEditor::edit(const QString& section, const QString& key)
{
    const auto property = std::ranges::find(properties(), key, &Property::key);
    const QByteArray type = property == properties().end() ? QByteArray() : QByteArray(property->type);
    // Numbers, switches and pickers have no panel of their own, and neither have unknown keys. For
    // them the former target stays.
    const int panel = type == "font" ? Read3rdPanel::Font
        : type == "image"            ? Read3rdPanel::Image
        : type == "color"            ? Read3rdPanel::Color
                                     : Read3rdPanel::None;
    if (panel == Read3rdPanel::None)
        return;
    // The target is set and announced before the panel opens, so that the panel finds the right
    // value from the start.
    m_section = section;
    m_attribute = key;
    emit targetChanged();
    m_reader.panel.show(panel);
}

void ThemeEditor::choose(const QString& file)
{
    if (m_attribute != u"fontFamily")
        return set(m_section, m_attribute, value() == file ? QVariant() : file);
    // Of two that load, the newer choice counts.
    m_choosing.stop();
    m_choosing = chooseFont(file);
    start(m_choosing, QStringLiteral("choosing a font"));
}

// The font is passed by value, since the caller's text may be gone by the time the loading ends.
PageTask<> ThemeEditor::chooseFont(QString font)
{
    const bool isBasic = !PrefsReadControl::reader3rd() && m_section == u"global";
    // Section, theme and the choice between setting and clearing are settled before the wait, as
    // the user may open another target or theme meanwhile.
    const QString section = m_section;
    const ReaderThemePtr theme = m_reader.theme.current();
    const bool isCleared = !isBasic && value() == font;
    // The pages take the font only once Qt knows it.
    if (!isCleared && !ReadFont::isPreset(font)) {
        try {
            co_await fontLoaderFor(font).load();
        } catch (...) {
            // The choice is stored all the same: a font that fails to load is logged and doesn't
            // end the task.
            qInfo().noquote() << "font" << font << "can't be used:" << currentErrorText();
        }
    }
    if (isBasic)
        PrefsReadLayoutOld::fontName.set(font);
    else if (m_reader.theme.themes().contains(theme))
        // Another theme may be drawn by now, and this one deleted.
        set(theme, section, u"fontFamily"_qs, isCleared ? QVariant() : font);
}

void ThemeEditor::chooseColor(const QVariant& color) { set(m_section, m_attribute, color); }

void ThemeEditor::changeFont(int step)
{
    if (!PrefsReadControl::reader3rd()) {
        // Here the whole step is added. With a theme only its sign counts, so 3 adds 3 here but 1
        // there.
        PrefsReadLayoutOld::fontSize.set(PrefsReadLayoutOld::fontSize() + step);
        return;
    }
    const ReaderThemePtr theme = m_reader.theme.current();
    (step > 0 ? ReaderThemeExt::plusFont : ReaderThemeExt::minusFont)(*theme);
    m_reader.theme.saveTheme(theme);
}

void ThemeEditor::changeSpacing(const QString& preset)
{
    if (!PrefsReadControl::reader3rd()) {
        return preset == u"compact" ? PrefsReadLayoutOld::layoutCompact()
            : preset == u"plus"     ? PrefsReadLayoutOld::layoutPlus()
            : preset == u"ultra"    ? PrefsReadLayoutOld::layoutUltra()
                                    : PrefsReadLayoutOld::layoutRegular();
    }
    ReaderThemeExt::changeSpacing(*m_reader.theme.current(), preset);
    m_reader.theme.saveTheme(m_reader.theme.current());
}

void ThemeEditor::reset() { startForUser(askAndReset(), QStringLiteral("theme_edit_reset")); }

PageTask<> ThemeEditor::askAndReset()
{
    const ReaderThemePtr theme = m_reader.theme.current();
    ReaderTheme own = *theme;
    ReaderThemeExt::reset(own);
    // The reset is tried on a copy first. If it changes nothing, as with a theme that is no
    // preset, there is nothing to ask.
    if (own.map == theme->map)
        co_return;
    const QString question = Trans::tr("theme_edit_resetTips", {{"m", theme->displayName()}});
    // Held since before the question, so the answer applies to the theme that was named in it,
    // whichever is drawn by then.
    if (co_await Screen::shared().confirm(Trans::tr("theme_edit_reset"), question))
        m_reader.theme.resetTheme(theme);
}

void ThemeEditor::copy() { m_reader.theme.copyTheme(m_reader.theme.current()); }

void ThemeEditor::share()
{
    startForUser(Read3rdTheme::shareTheme(m_reader.theme.current()), QStringLiteral("theme_edit_share"));
}

void ThemeEditor::remove() { startForUser(askAndRemove(), QStringLiteral("common_delete")); }

PageTask<> ThemeEditor::askAndRemove()
{
    // The pointer keeps the theme alive during the question and ensures that the one named there
    // is the one removed.
    const ReaderThemePtr theme = m_reader.theme.current();
    if (!co_await askToDelete(theme->displayName()))
        co_return;
    // Closed first, the panel would leave the pages to the theme.
    m_reader.theme.removeTheme(theme);
    m_reader.panel.back();
}

}

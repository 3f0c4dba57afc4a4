/*
 * Turns a theme's sections into plain numbers, colours and fonts. PageStyle::from() works out the
 * style of each text scope, measures the punctuation of the font that results, then adds what
 * quoted speech and the whole page need. Font sizes and line spacing are clamped while they are
 * read, so that later divisions and line counts hold. The remaining methods fit columns and
 * margins to a size that is known only later.
 */
#include "reader/pages/page_style.h"

#include "base/color_ext.h"
#include "base/enum_names.h"
#include "ui/theme/fonts.h"

namespace reader {

namespace {

std::optional<QColor> colorOf(const QString& css)
{
    const auto color = css.isEmpty() ? std::nullopt : ColorExt::fromCss(css);
    return color ? std::optional(QColor::fromRgba(color->toArgb())) : std::nullopt;
}

QString firstOf(std::initializer_list<QString> texts)
{
    for (const QString& text : texts) {
        if (!text.isEmpty())
            return text;
    }
    return {};
}

// Zero means that the section has no value of its own.
double numberOrGlobal(const ReaderTheme& theme, const QString& section, const char* key)
{
    // So a section can't set 0 against a global value: with its own 0 and a global 2 it gets 2.
    const double own = theme.number(section, key, 0);
    return own != 0 ? own : theme.number(u"global"_qs, key, 0);
}

// The stressed colour, or its opposite where that would vanish in the page.
QColor stressed(const QColor& text, const std::optional<QColor>& page)
{
    constexpr int visible = 48;
    const QColor stress = QColor::fromRgba(ColorExt::stress(Color::fromArgb(text.rgba())).toArgb());
    // Only brightness is compared, from 0 to 255; without a page colour there is nothing to vanish
    // in.
    if (!page || std::abs(qGray(stress.rgb()) - qGray(page->rgb())) >= visible)
        return stress;
    // Goes as far from the text's colour the other way: a channel of 100 that stress moved to 140
    // becomes 60.
    const auto opposite = [](int own, int other) { return std::clamp(2 * own - other, 0, 255); };
    return {opposite(text.red(), stress.red()), opposite(text.green(), stress.green()), opposite(text.blue(), stress.blue())};
}

template <typename E> E memberOf(const QString& name, E fallback) { return enumFromName<E>(name).value_or(fallback); }

}

QFont TextStyle::font() const
{
    QFont font;
    if (!family.isEmpty())
        font.setFamily(family);
    // Qt takes no pixel size below 1, and rounding could give 0.
    font.setPixelSize(std::max(1, qRound(fontSize)));
    if (weight)
        font.setWeight(QFont::Weight(*weight));
    if (letterSpacing != 0)
        font.setLetterSpacing(QFont::AbsoluteSpacing, letterSpacing);
    // Widths must be the same at every scale of the screen.
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

// Only colours and the font's name have a dark twin; sizes and spacing are the same in both looks.
TextStyle ReaderThemeExt::getTextStyle(const ReaderTheme& theme, const QString& section, bool dark)
{
    const QString global = u"global"_qs;
    TextStyle style;
    // Lines of no height would never fill a page, and larger characters no page.
    style.fontSize = std::clamp(theme.number(section, "fontSize", 16), 1.0, kLargestFont);
    // The theme counts weights from 1 to 9, so 4 becomes 400. Without one the font keeps its
    // default.
    if (const auto weight = theme.number(section, "fontWeight"))
        style.weight = int(std::clamp(*weight, 1.0, 9.0)) * 100;
    style.letterSpacing = std::max(numberOrGlobal(theme, section, "letterSpacing"), -style.fontSize / 2);
    // The text stands in the middle of its line, which must still be on the page.
    const double lineSpacing = std::clamp(numberOrGlobal(theme, section, "lineSpacing"), -style.fontSize / 2, 600.0);
    style.height = (style.fontSize + lineSpacing) / style.fontSize;
    style.decoration = memberOf(theme.text(section, "textDecorationLine"), TextLine::none);
    style.decorationStyle = memberOf(theme.text(section, "textDecorationStyle"), TextLineStyle::solid);
    style.decorationThickness = theme.number(section, "textDecorationThickness");

    QString color = firstOf({theme.text(section, "color"), theme.text(global, "color")});
    QString decorationColor = theme.text(section, "textDecorationColor");
    style.fontFamily = firstOf({theme.text(section, "fontFamily"), theme.text(global, "fontFamily")});
    if (dark) {
        const QString twin = darkSection(section), darkGlobal = darkSection(global);
        // The global dark colour goes before the section's light one, which is only the last
        // resort.
        color = firstOf({theme.text(twin, "color"), theme.text(darkGlobal, "color"), color});
        // An empty twin replaces the light value too, so that the decoration then follows the dark
        // text's colour below.
        decorationColor = theme.text(twin, "textDecorationColor");
        style.fontFamily = firstOf({theme.text(twin, "fontFamily"), theme.text(darkGlobal, "fontFamily"), style.fontFamily});
    }
    style.color = colorOf(color);
    style.decorationColor = colorOf(firstOf({decorationColor, color}));
    style.family = Fonts::family(style.fontFamily);
    return style;
}

TextAlign ReaderThemeExt::getTextAlign(const ReaderTheme& theme, const QString& section)
{
    return memberOf(theme.text(section, "textAlign"), TextAlign::justify);
}

double ReaderThemeExt::getLeadingWidth(const ReaderTheme& theme, const QString& section, double characters)
{
    return (theme.number(section, "fontSize", 16) + theme.number(section, "letterSpacing", 0)) * characters;
}

PageStyle PageStyle::from(const ReaderTheme& theme, bool dark)
{
    using namespace ReaderThemeExt;
    PageStyle style;
    style.isEmpty = theme.isEmpty();
    for (const TextScope scope : enumValues<TextScope>()) {
        const QString section = enumName(scope);
        const TextStyle text = getTextStyle(theme, section, dark);
        // Punctuation is measured with the finished font, so the text style must be complete by
        // now.
        style.scopes[std::size_t(scope)] = {text, getTextAlign(theme, section),
            std::max(getLeadingWidth(theme, section, theme.number(section, "textIndent", 0)), 0.0),
            theme.number(section, "marginTop", 0), theme.number(section, "marginBottom", 0), Punctuation::of(text.font())};
    }

    ScopeStyle& content = style.scopes[std::size_t(TextScope::content)];
    // Quoted speech takes only a colour of its own: with that of all texts it wouldn't stand out.
    const QString talk = u"talk"_qs, global = u"global"_qs;
    const auto page = colorOf(theme.text(dark ? darkSection(global) : global, "backgroundColor"));
    style.talkColor = colorOf(theme.text(dark ? darkSection(talk) : talk, "color"))
                          .value_or(stressed(content.text.color.value_or(Qt::black), page));
    style.talkFamily = getTextStyle(theme, talk, dark).family;
    // Speech shares lines with the text around it, so only blanks that both fonts have may be
    // closed up.
    if (style.talkFamily != content.text.family) {
        QFont font = content.text.font();
        font.setFamily(style.talkFamily);
        content.punctuation = content.punctuation.with(Punctuation::of(font));
    }

    style.columnSpacing = theme.number(global, "columnSpacing", 16);
    style.padding = {theme.number(global, "paddingLeft", 0), theme.number(global, "paddingTop", 0),
        theme.number(global, "paddingRight", 0), theme.number(global, "paddingBottom", 0)};
    style.m_autoColumn = theme.attribute(global, "autoColumn") == Json(true);
    style.m_autoColumnWidth = theme.number(global, "autoColumnWidth", 1200);
    // At least 1, since columns() uses this as the upper bound of a std::clamp that starts at 1.
    style.m_columns = std::max(1, int(theme.number(global, "columns", 1)));
    return style;
}

int PageStyle::columns(const QSizeF& content) const
{
    // A page of exactly that width still has one column.
    if (m_autoColumn)
        return content.width() > m_autoColumnWidth ? 2 : 1;
    // Each column holds a character.
    const double narrowest = of(TextScope::content).text.fontSize + std::max(columnSpacing, 0.0);
    // There is one spacing less than there are columns; adding one to the width makes this a plain
    // division. With width 100, size 16 and spacing 16, 116 / 32 gives 3 columns, while a fourth
    // would need 112.
    return std::clamp(int((content.width() + columnSpacing) / narrowest), 1, m_columns);
}

QSizeF PageStyle::columnSize(const QSizeF& content) const
{
    const int count = columns(content);
    return {(content.width() - columnSpacing * (count - 1)) / count, content.height()};
}

QMarginsF PageStyle::paddingIn(const QSizeF& page) const
{
    // Some characters and lines stay, whatever the margins ask for.
    const double room = 4 * of(TextScope::content).text.lineHeight();
    // Opposite margins shrink by the same factor and keep their proportion. With a length of 300,
    // a room of 96 and margins of 300 and 100, the share is 0.51, which leaves 153 and 51. Margins
    // that add up to nothing or less stay as they are, which also avoids dividing by zero.
    const auto shareOf = [&](double both, double length) { return both > 0 ? std::clamp((length - room) / both, 0.0, 1.0) : 1; };
    const double across = shareOf(padding.left() + padding.right(), page.width());
    const double down = shareOf(padding.top() + padding.bottom(), page.height());
    return {padding.left() * across, padding.top() * down, padding.right() * across, padding.bottom() * down};
}

}

/*
 * Turns CSS colour texts into Color values, and shifts a colour to one that contrasts with it.
 * fromCss trims and lower-cases the text, picks a reader by its first characters, and looks up
 * what is left in a table of names. A number that can't be read is thrown as Unreadable and caught
 * in fromCss, which prints the text; a wrong count of parts or an unknown name gives none
 * silently. The table is built from kPalette when first needed.
 */
#include "base/color_ext.h"

#include <QDebug>

#include <algorithm>
#include <charconv>
#include <cmath>

namespace reader {

namespace {

// The colours of the Material palette that carry CSS names: softer on a page than the colours that CSS gives them.
constexpr struct {
    // Alpha in the top byte, then red, green and blue.
    quint32 argb;
    // Parted by single spaces, at which cssNamedColors splits them. Lower case, because fromCss
    // lowers its text before it looks here.
    const char* names;
} kPalette[] = {
    {0xff000000, "black"}, // black
    {0xffffffff, "floralwhite ghostwhite honeydew ivory mintcream seashell snow white"}, // white
    {0xffe3f2fd, "aliceblue azure"}, // blue 50
    {0xffbbdefb, "lightblue lightskyblue powderblue skyblue"}, // blue 100
    {0xff90caf9, "cornflowerblue deepskyblue lightsteelblue"}, // blue 200
    {0xff64b5f6, "cadetblue"}, // blue 300
    {0xff42a5f5, "dodgerblue steelblue"}, // blue 400
    {0xff2196f3, "blue"}, // blue 500
    {0xff1e88e5, "royalblue slateblue"}, // blue 600
    {0xff1976d2, "darkslateblue"}, // blue 700
    {0xff1565c0, "darkblue mediumblue"}, // blue 800
    {0xff0d47a1, "midnightblue navy"}, // blue 900
    {0xffefebe9, "beige linen oldlace wheat"}, // brown 50
    {0xffd7ccc8, "antiquewhite"}, // brown 100
    {0xffbcaaa4, "burlywood"}, // brown 200
    {0xffa1887f, "darkkhaki tan"}, // brown 300
    {0xff795548, "brown"}, // brown 500
    {0xff6d4c41, "rosybrown"}, // brown 600
    {0xff4e342e, "chocolate peru"}, // brown 800
    {0xff3e2723, "saddlebrown sienna"}, // brown 900
    {0xffb2ebf2, "aquamarine lightcyan"}, // cyan 100
    {0xff80deea, "paleturquoise"}, // cyan 200
    {0xff4dd0e1, "turquoise"}, // cyan 300
    {0xff26c6da, "mediumturquoise"}, // cyan 400
    {0xff00bcd4, "aqua cyan"}, // cyan 500
    {0xff0097a7, "darkturquoise"}, // cyan 700
    {0xff00838f, "darkcyan"}, // cyan 800
    {0xffa5d6a7, "palegreen"}, // green 200
    {0xff81c784, "chartreuse lawngreen lightgreen mediumaquamarine"}, // green 300
    {0xff66bb6a, "limegreen mediumspringgreen springgreen"}, // green 400
    {0xff4caf50, "green lime"}, // green 500
    {0xff43a047, "greenyellow mediumseagreen"}, // green 600
    {0xff388e3c, "darkgreen darkseagreen olivedrab seagreen yellowgreen"}, // green 700
    {0xff2e7d32, "darkolivegreen forestgreen olive"}, // green 800
    {0xfff5f5f5, "whitesmoke"}, // grey 100
    {0xffe0e0e0, "gainsboro lightgray lightgrey silver"}, // grey 300
    {0xffbdbdbd, "lightslategray lightslategrey"}, // grey 400
    {0xff9e9e9e, "dimgray dimgrey gray grey"}, // grey 500
    {0xff757575, "darkgray darkgrey"}, // grey 600
    {0xff616161, "darkslategray darkslategrey slategray slategrey"}, // grey 700
    {0xff3f51b5, "indigo"}, // indigo 500
    {0xfffff3e0, "blanchedalmond papayawhip peachpuff"}, // orange 50
    {0xffffcc80, "bisque"}, // orange 200
    {0xffffb74d, "lightsalmon"}, // orange 300
    {0xffff9800, "orange"}, // orange 500
    {0xfff57c00, "coral lightcoral salmon"}, // orange 700
    {0xffef6c00, "darksalmon sandybrown"}, // orange 800
    {0xffe65100, "darkgoldenrod darkorange goldenrod orangered"}, // orange 900
    {0xfffce4ec, "lavenderblush mistyrose"}, // pink 50
    {0xfff8bbd0, "lightpink"}, // pink 100
    {0xffe91e63, "pink"}, // pink 500
    {0xffad1457, "hotpink"}, // pink 800
    {0xff880e4f, "deeppink"}, // pink 900
    {0xffe1bee7, "lavender"}, // purple 100
    {0xffce93d8, "thistle"}, // purple 200
    {0xffba68c8, "mediumslateblue orchid palevioletred plum rebeccapurple violet"}, // purple 300
    {0xffab47bc, "mediumpurple"}, // purple 400
    {0xff9c27b0, "purple"}, // purple 500
    {0xff8e24aa, "mediumorchid mediumvioletred"}, // purple 600
    {0xff7b1fa2, "blueviolet darkorchid"}, // purple 700
    {0xff6a1b9a, "darkviolet"}, // purple 800
    {0xff4a148c, "darkmagenta"}, // purple 900
    {0xffe040fb, "fuchsia magenta"}, // purple accent 200
    {0xfff44336, "red"}, // red 500
    {0xffc62828, "indianred tomato"}, // red 800
    {0xffb71c1c, "crimson darkred firebrick maroon"}, // red 900
    {0xff4db6ac, "lightseagreen"}, // teal 300
    {0xff009688, "teal"}, // teal 500
    {0xfffffde7, "cornsilk lemonchiffon moccasin navajowhite"}, // yellow 50
    {0xfffff9c4, "lightgoldenrodyellow lightyellow"}, // yellow 100
    {0xfffff59d, "palegoldenrod"}, // yellow 200
    {0xffffeb3b, "yellow"}, // yellow 500
    {0xfffbc02d, "gold khaki"}, // yellow 700
};

// Thrown by the number readers and fromHex to leave nested calls at once; fromCss turns it into an
// empty result.
struct Unreadable { };

// Refuses an empty text, a fraction such as "12.5" and a number beyond 64 bits.
qint64 wholeNumber(const QString& text)
{
    bool ok = false;
    const qint64 number = text.toLongLong(&ok);
    return ok ? number : throw Unreadable();
}

double realNumber(const QString& text)
{
    bool ok = false;
    const double number = text.toDouble(&ok);
    return ok && std::isfinite(number) ? number : throw Unreadable();
}

// The sign may be missing: "50%" and "50" both give 0.5.
double percentage(QString text) { return realNumber(text.remove(u'%')) / 100; }

// What stands in "name(…)", split at its commas. As the characters of the name and the brackets are dropped wherever
// they stand, a missing or doubled bracket does no harm.
QStringList arguments(QString text, QStringView dropped)
{
    // `dropped` serves as a set of characters, not as a word: with "rgba()", the text "rgba(1, 2,
    // 3, 0.5)" becomes "1, 2, 3, 0.5".
    text.removeIf([dropped](QChar character) { return dropped.contains(character); });
    QStringList parts = text.split(u',');
    for (auto& part : parts)
        part = part.trimmed();
    return parts;
}

// The text must begin with its "#", which is cut off unchecked.
Color fromHex(const QString& text)
{
    // Seven characters mean that no alpha was given, so an opaque one goes in front: "#2196f3" is
    // read as "ff2196f3".
    const QByteArray digits = (text.size() == 7 ? "ff" : "") + text.sliced(1).toUtf8();
    quint64 argb = 0;
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), argb, 16);
    // from_chars stops without an error at the first character that is no hex digit, so the end is
    // compared too; otherwise "#12345g" would pass.
    return error == std::errc() && end == digits.end() ? Color::fromArgb(quint32(argb)) : throw Unreadable();
}

std::optional<Color> fromRgb(const QString& text)
{
    const QStringList parts = arguments(text, u"rgba()");
    if (parts.size() != 3 && parts.size() != 4)
        return std::nullopt;
    // Only the low eight bits count, so values wrap instead of stopping at the limits: 256 gives
    // 0, and -1 gives 255. A percentage is no whole number and throws.
    const auto channel = [&](int index) { return double(wholeNumber(parts[index]) & 0xff) / 255; };
    // Alpha is taken as written, without limits, and is 1 when there are only three parts.
    return Color {parts.size() == 4 ? realNumber(parts[3]) : 1, channel(0), channel(1), channel(2)};
}

std::optional<Color> fromHsl(const QString& text)
{
    const QStringList parts = arguments(text, u"hsla()");
    if (parts.size() != 3 && parts.size() != 4)
        return std::nullopt;
    // Degrees as a bare number; any size or sign will do, as the circle is closed below.
    const double hue = realNumber(parts[0]);
    const double saturation = std::clamp(percentage(parts[1]), 0.0, 1.0);
    const double lightness = std::clamp(percentage(parts[2]), 0.0, 1.0);
    // How far a channel can lie from the lightness. It is 0 at lightness 0 and 1, which gives
    // black and white whatever the hue.
    const double range = saturation * std::min(lightness, 1 - lightness);
    // Places the channel on a circle of twelve steps, 30 degrees each. For hue 120, saturation 1
    // and lightness 0.5, the range is 0.5: red has k = 4 and gives 0, green has k = 0 and gives 1,
    // blue has k = 8 and gives 0.
    const auto channel = [&](int offset) {
        // fmod keeps the sign of a negative hue: -60 gives -2 for red, which the next step turns
        // into 10.
        double k = std::fmod(offset + hue / 30, 12);
        if (k < 0)
            k += 12;
        return lightness - range * std::max(-1.0, std::min({k - 3, 9 - k, 1.0}));
    };
    return Color {parts.size() == 4 ? realNumber(parts[3]) : 1, channel(0), channel(8), channel(4)};
}

}

const QHash<QString, Color>& ColorExt::cssNamedColors()
{
    // Filled once, even when several threads make the first call together; later calls share the
    // same table.
    static const auto colors = [] {
        QHash<QString, Color> colors;
        for (const auto& [argb, names] : kPalette) {
            for (const auto& name : QString::fromLatin1(names).split(u' '))
                colors.insert(name, Color::fromArgb(argb));
        }
        return colors;
    }();
    return colors;
}

std::optional<Color> ColorExt::fromCss(const std::optional<QString>& css)
{
    const QString text = css.value_or(QString()).trimmed().toLower();
    // A missing or blank text counts as no colour rather than as an error, so nothing is printed.
    // It also means that `css` holds a value wherever the code below dereferences it.
    if (text.isEmpty())
        return std::nullopt;
    try {
        if (text.startsWith(u'#'))
            return fromHex(text);
        if (text.startsWith(u"rgb(") || text.startsWith(u"rgba("))
            return fromRgb(text);
        if (text.startsWith(u"hsl(") || text.startsWith(u"hsla("))
            return fromHsl(text);
    } catch (const Unreadable&) {
        qWarning().noquote().nospace() << "无法解析的颜色字符串: " << *css;
        return std::nullopt;
    }
    const auto& colors = cssNamedColors();
    const auto named = colors.find(text);
    return named == colors.end() ? std::nullopt : std::optional(*named);
}

Color ColorExt::stress(const Color& color)
{
    // Moves a channel by 0.3, upwards if that stays within 1: 0.5 becomes 0.8, and 0.9 becomes
    // 0.6. Alpha is left alone.
    const auto shift = [](double channel) { return channel + 0.3 <= 1 ? channel + 0.3 : std::max(channel - 0.3, 0.0); };
    return {color.alpha, shift(color.red), shift(color.green), shift(color.blue)};
}

}

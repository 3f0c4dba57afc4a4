/*
 * Replaces curly quotes and ellipses by typewriter ones among Latin letters, if the program's font
 * draws them wide. fit takes the words of a Text item to fitted, which asks hasWideMarks about the
 * font and leaves the work to narrowed. That one judges each mark by the script of its neighbours.
 */
#include "ui/text/marks.h"

#include "ui/theme/theme.h"

#include <QFontMetricsF>
#include <QHash>

#include <algorithm>

namespace reader {

namespace {

// Up to U+201B these are single quotes, then come the double ones; narrowed picks its replacement
// by that order.
bool isMark(QChar unit) { return (unit >= QChar(0x2018) && unit <= QChar(0x201D)) || unit == u'…'; }

bool hasWideMarks(const QString& family)
{
    // Measured once for each family. A quote that is broader than an n counts as wide.
    static QHash<QString, bool> known;
    const auto same = known.constFind(family);
    if (same != known.cend())
        return *same;
    const QFontMetricsF metrics {QFont(family)};
    return *known.insert(family, metrics.horizontalAdvance(u'’') > metrics.horizontalAdvance(u'n'));
}

// The script of the nearest character that is no mark itself.
enum class Script { none, latin, wide };
template <typename Iterator> Script scriptFrom(Iterator from, Iterator end)
{
    // Neighbouring marks are skipped, so the quotes in a row of several see the same letter. A
    // blank or the end of the text gives no script.
    const auto found = std::find_if_not(from, end, isMark);
    if (found == end || found->isSpace())
        return Script::none;
    // The CJK blocks begin at U+2E80. Everything below counts as latin, digits and Cyrillic
    // included.
    return *found >= u'\u2E80' ? Script::wide : Script::latin;
}

}

bool Marks::areIn(const QString& text) { return std::ranges::any_of(text, isMark); }

void Marks::fit(QQuickItem* text)
{
    // In markup the neighbours are tags.
    if (const QString words = text->property("text").toString(); !words.contains(u'<'))
        text->setProperty("text", fitted(words));
}

QString Marks::fitted(const QString& text) { return hasWideMarks(Theme::application().fontFamily) ? narrowed(text) : text; }

QString Marks::narrowed(const QString& text)
{
    QString narrowed;
    // Both ends of a quotation look alike.
    std::optional<bool> isQuoteNarrow;
    for (auto unit = text.begin(); unit != text.end(); ++unit) {
        if (!isMark(*unit)) {
            narrowed += *unit;
            continue;
        }
        // A reverse iterator made from `unit` starts at the character before it.
        const Script before = scriptFrom(std::reverse_iterator(unit), text.rend()), after = scriptFrom(unit + 1, text.end());
        // The enum's order matters: wide outweighs latin, and latin outweighs none. A mark becomes
        // narrow if one side is latin and neither is wide.
        bool isNarrow = std::max(before, after) == Script::latin;
        // A closing quote follows the verdict on its opening one. In 他说“Hi” the opening quote has
        // a wide neighbour and stays; the closing one, with only Latin beside it, would change if
        // judged alone. The verdict is used once, so a stray closing quote is judged by its own
        // neighbours.
        if (*unit == u'“')
            isQuoteNarrow = isNarrow;
        else if (*unit == u'”')
            isNarrow = std::exchange(isQuoteNarrow, std::nullopt).value_or(isNarrow);
        if (!isNarrow)
            narrowed += *unit;
        else if (*unit == u'…')
            narrowed += u"...";
        else
            narrowed += *unit < QChar(0x201C) ? u'\'' : u'"';
    }
    return narrowed;
}

}

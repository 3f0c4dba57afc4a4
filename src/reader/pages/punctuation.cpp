/*
 * Measures how much blank a font leaves around its marks, and tells from a text how much of that
 * can go. of() fills a table once for each font, slotOf() finds a character's place in it, and
 * sideOf() tells whether a mark opens or closes. gaps(), lead() and trail() combine the two,
 * leaving a little air. The static methods on line ends need only the text, not a font.
 */
#include "reader/pages/punctuation.h"

#include <QFontMetricsF>
#include <QHash>

namespace reader {

namespace {

enum class Side { none, opening, closing };

// The typewriter's quote is in neither list, so of() doesn't measure it and its blanks stay 0.
constexpr std::u16string_view kOpening = u"“‘（《〈「『【〖〔［｛", kClosing = u"”’）》〉」』】〗〕］｝，。、；：！？．";

// Chinese characters keep so much air on either side, Latin ones less.
constexpr double kAir = 0.1;
constexpr double kLatinAir = 0.05;

// Marks lie in three ranges, and the typewriter's quote by itself. Most characters are none.
constexpr int slotOf(char16_t code)
{
    // Slots 0 to 5 begin at U+2018, 6 to 32 at U+3001, 33 to 125 at U+FF01, and 126 is the
    // typewriter's quote. Some codes with a slot are no marks, such as fullwidth letters.
    if (code < 0x2018)
        return code == u'"' ? 126 : -1;
    if (code <= 0x201D)
        return code - 0x2018;
    if (code >= 0x3001 && code <= 0x301B)
        return code - 0x3001 + 6;
    return code >= 0xFF01 && code <= 0xFF5D ? code - 0xFF01 + 33 : -1;
}

// Worked out at compile time, so a mark without a slot is refused there instead of being written
// outside the array.
constexpr auto kSides = [] {
    std::array<Side, 127> sides {};
    for (const char16_t mark : kOpening)
        sides[std::size_t(slotOf(mark))] = Side::opening;
    for (const char16_t mark : kClosing)
        sides[std::size_t(slotOf(mark))] = Side::closing;
    return sides;
}();

Side sideOf(const QString& text, qsizetype i)
{
    const int slot = slotOf(text[i].unicode());
    if (slot < 0 || text[i] != u'"')
        return slot < 0 ? Side::none : kSides[std::size_t(slot)];
    // Looks alike at both ends of a quotation: what stands before it tells.
    const QChar before = i > 0 ? text[i - 1] : QChar();
    // In 他说："好。" the first quote follows a colon and opens, the second follows a full stop and
    // closes. Elsewhere the side stays unknown.
    return before == u'：' ? Side::opening : QStringView(u"。！？．").contains(before) ? Side::closing : Side::none;
}

bool isQuote(QChar unit) { return unit >= QChar(0x2018) && unit <= QChar(0x201D); }

// From here on scripts that set their characters side by side without blanks, and their punctuation.
bool isWide(QChar unit) { return unit.unicode() >= 0x2E80; }

bool isLatinQuote(const QString& text, qsizetype i) { return isQuote(text[i]) && !Punctuation::isChinese(text, i); }

// What may go of a blank.
double dispensable(const QString& text, qsizetype i, double blank)
{
    // A blank of 0.5 gives 0.4, or 0.45 at a quote between Latin letters; one narrower than the
    // air gives 0.
    return std::max(blank - (isLatinQuote(text, i) ? kLatinAir : kAir), 0.0);
}

}

bool Punctuation::isChinese(const QString& text, qsizetype index)
{
    const auto isWideAt = [&](qsizetype place) { return place >= 0 && place < text.size() && isWide(text[place]); };
    const char16_t code = text[index].unicode();
    // Dashes, curly quotes and the ellipsis serve both scripts; one wide neighbour is enough to
    // make them Chinese.
    return isWide(text[index]) || (code >= 0x2014 && code <= 0x2026 && (isWideAt(index - 1) || isWideAt(index + 1)));
}

bool Punctuation::isClosing(const QString& text, qsizetype index) { return sideOf(text, index) == Side::closing; }

bool Punctuation::isBound(const QString& text, qsizetype index)
{
    // Looks at the unit before, so the index must be at least 1.
    return isClosing(text, index) || sideOf(text, index - 1) == Side::opening;
}

int Punctuation::wideRun(const QString& text, qsizetype start) const
{
    const auto isUniform = [&](QChar unit) {
        const char16_t code = unit.unicode();
        if (code >= 0x4E00 && code < 0xA000)
            return true;
        const int slot = slotOf(code);
        // Narrow curly quotes end the run, and so does the typewriter's quote, which has no side
        // in the table.
        return slot >= 0 && kSides[std::size_t(slot)] != Side::none && (m_hasWideQuotes || !isQuote(unit));
    };
    qsizetype end = start;
    while (end < text.size() && isUniform(text[end]))
        ++end;
    return int(end - start);
}

Punctuation Punctuation::of(const QFont& font)
{
    // Qt measures ink in whole pixels.
    constexpr int size = 100;
    QFont large = font;
    // Size and spacing are made equal, so that fonts differing only in these share one entry.
    large.setPixelSize(size);
    large.setLetterSpacing(QFont::AbsoluteSpacing, 0);
    // A tenth of a millisecond for each mark is much while a colour is dragged.
    static QHash<QString, Punctuation> known;
    const QString key = large.key();
    if (const auto same = known.constFind(key); same != known.cend())
        return *same;

    const QFontMetricsF metrics(large);
    Punctuation marks;
    for (const auto side : {kOpening, kClosing}) {
        for (const char16_t mark : side) {
            const QRectF ink = metrics.boundingRect(QChar(mark));
            // With an advance of 100 and ink from 8 to 40, 0.08 is blank before and 0.6 after.
            marks.m_marks[std::size_t(slotOf(mark))]
                = {float(ink.left() / size), float((metrics.horizontalAdvance(QChar(mark)) - ink.right()) / size)};
        }
    }
    marks.m_hasWideQuotes = metrics.horizontalAdvance(u'“') > 0.75 * size;
    return *known.insert(key, marks);
}

Punctuation Punctuation::with(const Punctuation& other) const
{
    // The copy keeps this font's answer on wide quotes; only the blanks are compared.
    Punctuation both = *this;
    for (std::size_t i = 0; i < both.m_marks.size(); ++i)
        both.m_marks[i]
            = {std::min(m_marks[i].before, other.m_marks[i].before), std::min(m_marks[i].after, other.m_marks[i].after)};
    return both;
}

QString Punctuation::breakable(const QString& text) const
{
    // Units are replaced one for one, so a break found in the copy has the same index in the text.
    // Sides are read from the unchanged text.
    QString breakable = text;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (slotOf(text[i].unicode()) < 0 || (text[i] != u'"' && !isQuote(text[i])) || isLatinQuote(text, i))
            continue;
        const bool isWide = m_hasWideQuotes && text[i] != u'"';
        switch (sideOf(text, i)) {
        case Side::opening:
            breakable[i] = isWide ? u'「' : u'｢';
            break;
        case Side::closing:
            breakable[i] = isWide ? u'」' : u'｣';
            break;
        case Side::none:
            break;
        }
    }
    return breakable;
}

double Punctuation::lead(const QString& text, qsizetype index) const
{
    const int slot = slotOf(text[index].unicode());
    return slot < 0 ? 0 : dispensable(text, index, m_marks[std::size_t(slot)].before);
}

double Punctuation::trail(const QString& text, qsizetype index) const
{
    const int slot = slotOf(text[index].unicode());
    return slot < 0 ? 0 : dispensable(text, index, m_marks[std::size_t(slot)].after);
}

QList<Punctuation::Gap> Punctuation::gaps(const QString& text) const
{
    QList<Gap> gaps;
    for (qsizetype i = 0; i + 1 < text.size(); ++i) {
        if (slotOf(text[i].unicode()) < 0 && slotOf(text[i + 1].unicode()) < 0)
            continue;
        const double after = trail(text, i), before = lead(text, i + 1);
        if (after + before <= 0)
            continue;
        if (isLatinQuote(text, i) || isLatinQuote(text, i + 1)) {
            // The whole blank is surplus here, with nothing held back for full lines.
            gaps.append({int(i), after + before, 0});
            continue;
        }
        // Where 。 meets （ and each has 0.4 to give, the blank is 0.8: 0.3 is surplus and 0.5
        // spare. Between ） and ， with 0.4 and 0, all 0.4 is surplus. Before a plain character
        // nothing is, and the 0.4 is spare.
        const double blank = std::min(after, 0.5) + std::min(before, 0.5);
        const Side side = sideOf(text, i), next = sideOf(text, i + 1);
        double surplus = 0;
        if (side == Side::closing && next == Side::opening)
            // One half stays, as between sentences.
            surplus = std::clamp(blank - 0.5, 0.0, 0.5);
        else if (side != Side::none && next != Side::none)
            surplus = std::min(blank, 0.5);
        gaps.append({int(i), surplus, blank - surplus});
    }
    return gaps;
}

}

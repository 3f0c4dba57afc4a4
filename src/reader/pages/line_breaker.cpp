#include "reader/pages/line_breaker.h"

#include "base/regex.h"

#include <QFontMetricsF>

namespace reader {

namespace {

// So many lines may be squeezed to pull in one character.
constexpr std::size_t kSqueezedLines = 4;
// A line that holds so many units doesn't miss one.
constexpr std::size_t kLooseUnits = 8;

// What begins an address keeps so many widths of a character together.
constexpr double kAddressHead = 2.5;

// Whole, they would leave half a line blank.
QList<TextSpan> addressesIn(const QString& text)
{
    static const Regex address(
        u"(?:\\w{1,10}:\\/\\/|www\\.|[\\w.+\\-]{1,60}(?:@\\w|\\.[a-z]{2,6}\\/))[!-~]{0,500}[\\w\\/]"_qs, Regex::IgnoreCase);
    QList<TextSpan> addresses;
    for (const auto& match : address.matchAll(text))
        addresses.append({match.start(), match.end()});
    return addresses;
}

QTextOption wrapping(QTextOption::WrapMode mode)
{
    QTextOption option;
    option.setWrapMode(mode);
    option.setUseDesignMetrics(true);
    return option;
}

}

// Puts the units of a paragraph side by side.
class LineBreaker::Ruler {
public:
    Ruler(LineBreaker& breaker, const QString& text)
        : m_breaker(breaker)
        , m_text(text)
        , m_gaps(breaker.m_marks.gaps(text))
        , m_gap(m_gaps.cbegin())
    {
        m_breaker.m_units.clear();
    }

    // `width` is without the spaces at the end, which are `spaces` wide.
    void add(int start, int ink, int end, double width, double spaces)
    {
        const double size = m_breaker.m_size, left = m_left, spare = m_spare;
        const double right = left + width - passGaps(ink - 1);
        m_breaker.m_units.push_back({start, ink, end, float(left), float(right), float(spare), float(m_spare),
            float(m_breaker.m_marks.lead(m_text, start) * size), float(m_breaker.m_marks.trail(m_text, ink - 1) * size)});
        m_left = right + spaces - passGaps(end);
    }

private:
    double passGaps(int end)
    {
        double surplus = 0;
        for (; m_gap != m_gaps.cend() && m_gap->index < end; ++m_gap) {
            surplus += m_gap->surplus * m_breaker.m_size;
            m_spare += m_gap->spare * m_breaker.m_size;
        }
        return surplus;
    }

    LineBreaker& m_breaker;
    const QString& m_text;
    QList<Punctuation::Gap> m_gaps;
    QList<Punctuation::Gap>::const_iterator m_gap;
    double m_left = 0;
    double m_spare = 0;
};

LineBreaker::LineBreaker(const ScopeStyle& style, double room, bool isHeading)
    : m_marks(style.punctuation)
    , m_font(style.text.font())
    , m_size(style.text.fontSize)
    , m_wide(m_size + style.text.letterSpacing)
    , m_blank(QFontMetricsF(m_font).horizontalAdvance(u" "_qs))
    , m_room(room)
    , m_isHeading(isHeading)
{
}

void LineBreaker::measure(const QString& text, const QList<QTextLayout::FormatRange>& formats, double indent)
{
    static const QTextOption words = wrapping(QTextOption::WordWrap), anywhere = wrapping(QTextOption::WrapAnywhere);
    Ruler ruler(*this, text);
    QTextLayout layout(m_marks.breakable(text), m_font);
    layout.setTextOption(words);
    layout.setFormats(formats);
    layout.beginLayout();
    // All Chinese characters of a font have one width, as a rule.
    bool isUniform = true;
    const QList<TextSpan> addresses = m_isHeading ? QList<TextSpan>() : addressesIn(text);
    for (QTextLine part = layout.createLine(); part.isValid(); part = layout.createLine()) {
        const int start = part.textStart();
        int end = start, ink = start;
        double spaces = 0;
        // Qt leaves out the spaces at the end.
        const auto fill = [&](double width) {
            part.setLineWidth(width);
            ink = end = start + part.textLength();
            spaces = 0;
            for (; ink > start + 1 && text[ink - 1].isSpace(); --ink)
                spaces += text[ink - 1] == u' ' ? m_blank : m_wide;
        };

        // Chinese text is measured as a whole, which is much quicker.
        if (const int run = isUniform ? m_marks.wideRun(text, start) : 0; run > 1) {
            fill(run * m_wide + 0.5);
            const double width = part.horizontalAdvance() / (ink - start);
            isUniform = ink - start > run || std::abs(width - m_wide) < 0.01 * m_wide;
            if (isUniform && ink - start <= run) {
                for (int from = start, to = start + 1; from < ink; from = to++) {
                    while (to < ink && Punctuation::isBound(text, to))
                        ++to;
                    const bool isLast = to == ink;
                    ruler.add(from, to, isLast ? end : to, (to - from) * width, isLast ? spaces : 0);
                }
                continue;
            }
        }
        const double room = start == 0 ? m_room - indent : m_room;
        const auto cut = [&](double width) {
            layout.setTextOption(anywhere);
            fill(width);
            layout.setTextOption(words);
        };
        const auto address = std::ranges::find_if(addresses, [&](const TextSpan& each) { return start < each.end; });
        if (address != addresses.end() && address->start < start) {
            cut(0);
        } else {
            // Without room, each line holds only what can't be broken.
            fill(0);
            if (address != addresses.end() && address->start < end) {
                // Qt has no places beyond a line's width.
                fill(part.naturalTextWidth() + 0.5);
                cut(std::min(part.cursorToX(int(address->start)) + kAddressHead * m_size, room));
            } else if (part.naturalTextWidth() > room) {
                cut(room);
            }
        }
        ruler.add(start, ink, end, part.horizontalAdvance(), spaces);
    }
    layout.endLayout();
}

double LineBreaker::widthOf(std::size_t first, std::size_t end) const
{
    const Unit &from = m_units[first], &to = m_units[end - 1];
    return to.right - to.trail - from.left - from.lead;
}

std::size_t LineBreaker::fill(std::size_t first, double room, bool isSqueezed) const
{
    std::size_t end = first + 1;
    while (end < m_units.size() && widthOf(first, end + 1) - (isSqueezed ? spareOf(first, end + 1) : 0) <= room)
        ++end;
    return end;
}

bool LineBreaker::endsClause(const QString& text, const Unit& unit)
{
    // "Mr. Smith", and "Sub-Librarian", but not "12 - Rise".
    static const Regex joined(u"^(\\W*[A-Z][a-z]{1,2}\\.|.*\\w-)$"_qs);
    const bool isGap = unit.end > unit.ink && Punctuation::isChinese(text, unit.ink - 1);
    return isGap || unit.end == text.size()
        || (QStringView(u",;:.!?，；：。！？—–-").contains(text[unit.ink - 1])
            && !joined.hasMatch(text.sliced(unit.start, unit.ink - unit.start)));
}

// Ends no line within a clause that fits on one, then takes as few lines as it can, keeps words whole, and makes them alike.
std::vector<std::size_t> LineBreaker::breakHeading(const QString& text, double indent) const
{
    constexpr double split = 1e15, another = 1e10, hyphen = 1e8;
    struct Way {
        double cost = std::numeric_limits<double>::infinity();
        std::size_t previous = 0;
    };
    // The best one up to each unit.
    std::vector<Way> ways(m_units.size() + 1);
    ways[0].cost = 0;
    for (std::size_t first = 0; first < m_units.size(); ++first) {
        const double room = first == 0 ? m_room - indent : m_room;
        for (std::size_t end = first + 1, last = fill(first, room, false); end <= last; ++end) {
            const double free = room - widthOf(first, end);
            const Unit& unit = m_units[end - 1];
            const double cost = ways[first].cost + another + free * free + (endsClause(text, unit) ? 0 : split)
                + (text[unit.end - 1] == u'-' ? hyphen : 0);
            if (cost < ways[end].cost)
                ways[end] = {cost, first};
        }
    }
    std::vector<std::size_t> ends;
    for (std::size_t end = m_units.size(); end > 0; end = ways[end].previous)
        ends.insert(ends.begin(), end);
    return ends;
}

// A Chinese character and its marks, which may be those of a typewriter.
bool LineBreaker::isSingle(const QString& text, std::size_t first) const
{
    int count = 0;
    for (qsizetype i = m_units[first].start; i < text.size() && count < 2; ++i)
        count += !text[i].isPunct() && !text[i].isSpace() && !text[i].isLowSurrogate();
    return count < 2 && Punctuation::isChinese(text, m_units[first].start);
}

// Into as few lines above as will do. Where they hold too few marks, the last character gets company instead.
void LineBreaker::pullInLast(std::vector<std::size_t>& ends, double indent) const
{
    const std::size_t wanted = ends.size() - 1;
    for (std::size_t kept = wanted; kept > 0 && kept + kSqueezedLines > wanted;) {
        --kept;
        std::vector<std::size_t> tight(ends.begin(), ends.begin() + std::ptrdiff_t(kept));
        for (std::size_t first = kept > 0 ? tight.back() : 0; tight.size() < wanted && first < m_units.size();
            first = tight.back())
            tight.push_back(fill(first, tight.empty() ? m_room - indent : m_room, true));
        if (tight.back() == m_units.size()) {
            ends = std::move(tight);
            return;
        }
    }
    std::size_t& last = ends[wanted - 1];
    const bool isShort = m_units[last - 1].end - m_units[last - 1].start < 4;
    if (isShort && last - (wanted > 1 ? ends[wanted - 2] : 0) >= kLooseUnits)
        --last;
}

std::vector<std::size_t> LineBreaker::breakText(const QString& text, double indent) const
{
    std::vector<std::size_t> ends;
    for (std::size_t first = 0; first < m_units.size(); first = ends.back())
        ends.push_back(fill(first, ends.empty() ? m_room - indent : m_room, false));
    if (ends.size() > 1 && isSingle(text, ends[ends.size() - 2]))
        pullInLast(ends, indent);
    return ends;
}

std::vector<LineBreaker::Line> LineBreaker::lines(
    const QString& text, const QList<QTextLayout::FormatRange>& formats, double indent)
{
    measure(text, formats, indent);
    const std::vector<std::size_t> ends = m_isHeading ? breakHeading(text, indent) : breakText(text, indent);
    std::vector<Line> lines;
    std::size_t first = 0;
    for (const std::size_t end : ends) {
        lines.push_back({m_units[first].start, m_units[end - 1].end, widthOf(first, end)});
        first = end;
    }
    return lines;
}

}

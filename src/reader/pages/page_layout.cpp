/*
 * Lays out paragraphs one after another: a breaker for the paragraph's scope finds where its lines
 * end, each line gets its text, place, letter spacing and height, and a filler stacks the lines
 * into columns. Places count through the whole chapter, so each line can be traced back to its
 * text wherever the layout began. A column's line spacing is settled only once the column is full,
 * and the chapter's last line is dealt with after all others are in.
 */
#include "reader/pages/page_layout.h"

#include "reader/pages/line_breaker.h"
#include "reader/pages/regular_runs.h"

#include <numeric>

namespace reader {

namespace {

// What is missing to the column's width, between the characters. The last line of a paragraph is only ever squeezed.
double letterJustification(double free, qsizetype length, bool endsParagraph)
{
    if (length == 0 || (endsParagraph && free >= 0))
        return 0;
    // With 20 missing and 17 characters, each gap grows by (20 - 2) / 18 = 1. With 6 too many and
    // 12 characters, each shrinks by 0.5.
    return free > 0 ? (free - 2) / double(length + 1) : free / double(length);
}

// The first line of a paragraph begins further in, but never so far that no character fits.
double leadingGap(const ReaderLine& paragraph, const ScopeStyle& style, double width)
{
    const double gap = paragraph.indent ? style.indent : 0;
    const double longest = width - style.text.fontSize;
    // An indent of 40 in a column 50 wide, with characters of 20, is cut to 30.
    return std::min(gap, std::max(longest, 0.0));
}

// Gathers lines in an open column and closes it when the next one doesn't fit. Only closed columns
// have their lines spread over the full height; the one still open when `take` is called keeps its
// natural spacing.
class ColumnFiller {
public:
    explicit ColumnFiller(double height) : m_height(height) { }

    void add(const ReaderLine& line)
    {
        // A line higher than the whole column still goes into an empty one, so no column is closed
        // without lines.
        if (m_used + line.height > m_height && !m_column.isEmpty()) {
            finishColumn();
            m_used = 0;
        }
        m_used += line.height;
        m_column.append(line);
    }

    // How many columns are full.
    qsizetype count() const { return m_columns.size(); }

    // All that was added.
    QList<TextColumn> take()
    {
        if (!m_column.isEmpty())
            m_columns.append(m_column);
        return std::move(m_columns);
    }

    // At the chapter's end: a last line that would have a page to itself joins the one before, whose lines move together.
    void joinLast()
    {
        // `m_used` is still the height of the open column here. At a height of 1000, a full column
        // of 990 and a last line of 40 make 1030, within the 1060 allowed; over 25 lines, each
        // then moves up by 1.2.
        if (m_column.size() != 1 || m_columns.isEmpty() || heightOf(m_columns.last()) + m_used > kTightest * m_height)
            return;
        m_columns.last() += std::exchange(m_column, {});
        justify(m_columns.last());
    }

private:
    static constexpr double kTightest = 1.06;

    static double heightOf(const TextColumn& column)
    {
        return std::accumulate(
            column.begin(), column.end(), 0.0, [](double sum, const ReaderLine& line) { return sum + line.height; });
    }
    void justify(TextColumn& column) const
    {
        const double free = m_height - heightOf(column);
        // Replaced rather than added to, so a column can be justified again after a line has
        // joined it.
        for (ReaderLine& line : column)
            line.justifyLine = free / double(column.size());
    }
    void finishColumn()
    {
        justify(m_column);
        m_columns.append(std::exchange(m_column, {}));
    }

    double m_height;
    double m_used = 0;
    TextColumn m_column;
    QList<TextColumn> m_columns;
};

// What stands behind that place.
ReaderLine restOf(const ReaderLine& paragraph, qint64 from)
{
    ReaderLine rest = paragraph;
    // The text and the range must begin at the same character. The talks stay as they are, since
    // they are places in the chapter and `talksOfLine` subtracts the new start.
    rest.text = paragraph.text.sliced(from - paragraph.range.start);
    rest.range.start = from;
    rest.indent = false;
    return rest;
}

QList<QTextLayout::FormatRange> formatsOf(const ReaderLine& paragraph, const PageStyle& style)
{
    QList<QTextLayout::FormatRange> formats = regularRuns(paragraph.text, style.of(paragraph.scope).text.font());
    if (style.talkFamily == style.of(paragraph.scope).text.family)
        return formats;
    QTextCharFormat format;
    format.setFontFamilies({style.talkFamily});
    for (const TextSpan& talk : talksOfLine(paragraph))
        formats.append({int(talk.start), int(talk.end - talk.start), format});
    return formats;
}

}

QList<TextSpan> talksOfLine(const ReaderLine& line)
{
    const qint64 length = line.text.size() - line.text.endsWith(u'\n');
    QList<TextSpan> spans;
    for (const TextSpan& talk : line.talks) {
        // In a line from 100 on with 19 characters before its newline, a talk from 95 to 110
        // becomes 0 to 10, and one from 115 to 130 becomes 15 to 19. One that lies outside ends up
        // with its start at or behind its end and is dropped.
        const TextSpan span {std::max<qint64>(talk.start - line.range.start, 0), std::min(talk.end - line.range.start, length)};
        if (span.start < span.end)
            spans.append(span);
    }
    return spans;
}

QList<TextColumn> ReaderUtils::paginate(
    const QList<ReaderLine>& paragraphs, const PageStyle& style, const QSizeF& column, qint64 from, qsizetype most)
{
    if (style.isEmpty)
        return {};
    // For each scope.
    std::array breakers {LineBreaker(style.scopes[0], column.width(), true), LineBreaker(style.scopes[1], column.width(), true),
        LineBreaker(style.scopes[2], column.width(), false)};
    ColumnFiller filler(column.height());
    double marginAbove = 0;
    for (const ReaderLine& whole : paragraphs) {
        if (whole.range.end <= from)
            continue;
        // Checked once per paragraph, so a long one may have filled more columns than asked for,
        // and another may be open: hence the cut.
        if (filler.count() >= most)
            return filler.take().first(most);
        const ReaderLine paragraph = whole.range.start < from ? restOf(whole, from) : whole;
        const ScopeStyle& scope = style.of(paragraph.scope);
        const QString text = paragraph.text.chopped(paragraph.text.endsWith(u'\n'));
        const double gap = leadingGap(paragraph, scope, column.width());
        for (const auto& part : breakers[std::size_t(paragraph.scope)].lines(text, formatsOf(paragraph, style), gap)) {
            const bool isFirst = part.start == 0, isLast = part.end == text.size();
            ReaderLine line = paragraph;
            line.text = text.sliced(part.start, part.end - part.start);
            line.range.start = paragraph.range.start + part.start;
            line.range.end = paragraph.range.start + part.end;
            line.indent = isFirst && paragraph.indent;
            line.opensParagraph = isFirst;
            // Reckoned before the newline is put back, which would otherwise count as a character
            // to space out.
            line.justifyLetter = letterJustification(column.width() - (isFirst ? gap : 0) - part.width, line.text.size(), isLast);
            // The gap between paragraphs belongs to the first line of the lower one. The sum may
            // be negative, but must not make the line lower than its text.
            line.height = scope.text.lineHeight() + (isFirst ? std::max(scope.marginTop + marginAbove, 0.0) : 0);
            // A gap that leaves no room for its line begins a page.
            line.height = std::min(line.height, std::max(column.height(), scope.text.lineHeight()));
            if (isLast)
                line.text += u'\n';
            filler.add(line);
        }
        marginAbove = scope.marginBottom;
    }
    filler.joinLast();
    const QList<TextColumn> columns = filler.take();
    return columns.first(std::min(most, columns.size()));
}

}

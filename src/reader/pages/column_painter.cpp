/*
 * Lays out each line of a column when the painter is built, and keeps the result for drawing and
 * for questions about places. The constructor gives the lines their heights, setLine() shapes one
 * with LineSetter and finds where it begins, and paint() draws marks, text and decoration from
 * that. Spans and places count in the chapter, while a layout counts from the start of its line;
 * the line's range converts between them. Lines lie from top to bottom without holes, on which the
 * searches by height rely.
 */
#include "reader/pages/column_painter.h"

#include "reader/pages/mark_ink.h"
#include "reader/pages/regular_runs.h"

#include <QPainter>
#include <QPainterPath>
#include <QTextBoundaryFinder>
#include <QTextLayout>

namespace reader {

namespace {

constexpr qreal kKeywordOpacity = 0.6;
constexpr qreal kSpokenOpacity = 0.4;
// So much of a line can be missing unseen.
constexpr double kHair = 0.5;
// A line is widened by no more than this, in widths of a character: between Chinese characters and words, and within words
// that stand alone. Beyond that it would fall apart.
constexpr double kWidestGap = 0.5;
constexpr double kWidestInWords = 0.05;

// Cuts the blanks at the end, the line break among them, so that none of them is widened or
// marked. As only the end goes, offsets into the text stay valid.
QString visibleText(const ReaderLine& line)
{
    QString text = line.text;
    while (!text.isEmpty() && text.back().isSpace())
        text.chop(1);
    return text;
}

// The stretches of text behind whose characters a line may be widened, and how many characters they hold.
struct Stretches {
    QList<TextSpan> spans;
    int count = 0;
    // By how much each may grow.
    double most = kWidestGap;

    void add(const TextSpan& character)
    {
        if (!spans.isEmpty() && spans.last().end == character.start)
            spans.last().end = character.end;
        else
            spans.append(character);
        ++count;
    }
};

// Chinese characters and blanks. Latin words stay whole where there are any, and dashes, which fonts join.
Stretches stretchesOf(const QString& text)
{
    Stretches gaps, all {.most = kWidestInWords};
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    for (qsizetype start = 0, end = finder.toNextBoundary(); end > start && end < text.size(); end = finder.toNextBoundary()) {
        // In "我 go" the first character and the blank qualify: one span with a count of 2, while
        // the letters of the word stay together.
        if (text[start] != u'—'
            && (text[start].isSpace() || Punctuation::isChinese(text, start) || Punctuation::isChinese(text, end)))
            gaps.add({start, end});
        all.add({start, end});
        start = end;
    }
    return gaps.count > 0 ? gaps : all;
}

void layOut(QTextLayout& layout)
{
    QTextOption option;
    option.setWrapMode(QTextOption::NoWrap);
    option.setUseDesignMetrics(true);
    layout.setTextOption(option);
    layout.beginLayout();
    QTextLine line = layout.createLine();
    if (line.isValid())
        line.setLineWidth(1e6);
    layout.endLayout();
}

// Absolute spacing takes the place of the font's own, so callers pass the whole sum and not just
// what they add.
QTextLayout::FormatRange spaced(const TextSpan& span, double spacing)
{
    QTextCharFormat format;
    format.setFontLetterSpacingType(QFont::AbsoluteSpacing);
    format.setFontLetterSpacing(spacing);
    return {int(span.start), int(span.end - span.start), format};
}

// Sets one line, and makes it as wide as its column.
class LineSetter {
public:
    // Takes over the formats that the layout already has, so these must be set before. Lays the
    // text out at once, for width() to have a line to measure.
    LineSetter(QTextLayout& layout, const ScopeStyle& style)
        : m_layout(layout)
        , m_style(style)
        , m_formats(layout.formats())
        , m_gaps(style.punctuation.gaps(layout.text()))
    {
        for (const Punctuation::Gap& gap : m_gaps)
            m_spare += gap.spare * style.text.fontSize;
        set(0, 0);
    }

    double width() const { return m_layout.lineCount() > 0 ? m_layout.lineAt(0).naturalTextWidth() : 0; }

    // Spreads what is missing between the characters. What is too much is taken from the blanks of marks first.
    // Gives what is left: a line that lacks too much stays as it is.
    double justify(double free)
    {
        // The share of the spare blank to take: 8 pixels too many with 20 to spare give 0.4. With
        // 30 too many all of it goes, and a rest of -10 is left for the characters.
        const double squeezed = free < 0 && m_spare > 0 ? std::min(-free / m_spare, 1.0) : 0;
        const double rest = free + squeezed * m_spare, unspread = width() - squeezed * m_spare;
        m_stretches = stretchesOf(m_layout.text());
        // At a font size of 20, ten places between Chinese characters may take 100 pixels, but ten
        // within a lone Latin word only 10. A line that is too long has a negative `free` and goes
        // on.
        if (free > m_stretches.most * m_style.text.fontSize * m_stretches.count)
            return free;
        double step = rest / std::max(m_stretches.count, 1);
        for (int tries = 0; tries < 2; ++tries) {
            set(step, squeezed);
            const double gained = width() - unspread;
            // Where a font lacks a character, several may stand for it.
            if (std::abs(gained - rest) < 1 || gained * rest <= 0)
                break;
            // Wanted 40 and gained 50 make the step 0.8 times as large. The bounds keep one odd
            // measure from throwing the second try far off.
            step *= std::clamp(rest / gained, 0.5, 2.0);
        }
        return 0;
    }

private:
    void set(double step, double squeezed)
    {
        const double spacing = m_style.text.letterSpacing, size = m_style.text.fontSize;
        auto formats = m_formats;
        if (step != 0) {
            for (const TextSpan& span : m_stretches.spans)
                formats.append(spaced(span, spacing + step));
        }
        for (const Punctuation::Gap& gap : m_gaps) {
            const auto holds = [&](const TextSpan& span) { return span.start <= gap.index && gap.index < span.end; };
            // The mark's format follows that of its stretch and takes its place, so it must carry
            // the step again.
            const double added = std::ranges::any_of(m_stretches.spans, holds) ? step : 0;
            // With a surplus of 0.25, a spare of 0.2 and half of that squeezed, a mark at size 20
            // gives up (0.25 + 0.1) * 20 = 7 pixels.
            if (const double taken = (gap.surplus + squeezed * gap.spare) * size; taken > 0)
                formats.append(spaced({gap.index, gap.index + 1}, spacing + added - taken));
        }
        const qsizetype last = m_layout.text().size() - 1;
        if (const double trail = last >= 0 ? m_style.punctuation.trail(m_layout.text(), last) * size : 0; trail > 0)
            formats.append(spaced({last, last + 1}, spacing - trail));
        m_layout.setFormats(formats);
        layOut(m_layout);
    }

    QTextLayout& m_layout;
    const ScopeStyle& m_style;
    QList<QTextLayout::FormatRange> m_formats;
    QList<Punctuation::Gap> m_gaps;
    double m_spare = 0;
    Stretches m_stretches;
};

QColor faded(QColor color, qreal opacity)
{
    color.setAlphaF(opacity);
    return color;
}

}

ColumnPainter::ColumnPainter(const TextColumn& lines, const PageStyle& style, const QSizeF& size, bool isStrip)
    : m_style(style)
    , m_size(size)
{
    if (lines.isEmpty())
        return;
    // A paragraph's gap counts for the line below it, but at the top of a page there is nothing to keep apart: a full page
    // gives that height to the gaps between its lines, so that the last one stands where it does on every page.
    double recorded = 0;
    double drawn = 0;
    std::vector<double> heights;
    for (const ReaderLine& line : lines) {
        const ScopeStyle& scope = style.of(line.scope);
        const bool isFirst = &line == &lines.first() && !isStrip;
        const double above = line.opensParagraph ? std::max(scope.marginTop, 0.0) : 0;
        // With a text line of 30, a margin of 10 and a recorded height of 55, the first line of a
        // page takes 40: the margin stays, what lies beyond it goes.
        const double height = isFirst ? std::min(scope.text.lineHeight() + above, line.height) : line.height;
        heights.push_back(height);
        drawn += height;
        recorded += line.height + line.justifyLine;
    }
    // A column that isn't full keeps its own spacing, or a few lines would be spread over the
    // whole page. The 0.01 forgives rounding.
    const bool isFull = lines.first().justifyLine > 0 || recorded >= size.height() - 0.01;
    const qsizetype gaps = lines.size() - (isStrip ? 0 : 1);
    // With 600 to fill, 570 drawn and 16 lines, each of the 15 gaps gets 2. In a strip the first
    // line takes a share too.
    const double extra = isFull && gaps > 0 ? (size.height() - drawn) / double(gaps) : 0;

    double top = 0;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const double height = heights[std::size_t(i)] + (i > 0 || isStrip ? extra : 0);
        m_lines.push_back(setLine(lines[i], top, height));
        top += height;
    }
}

ColumnPainter::Line ColumnPainter::setLine(const ReaderLine& data, double top, double height) const
{
    const ScopeStyle& scope = m_style.of(data.scope);
    const QString text = visibleText(data);
    Line line {data, top, top + height, {}, std::make_unique<QTextLayout>(text, scope.text.font())};
    QTextCharFormat talk;
    talk.setForeground(m_style.talkColor);
    talk.setFontFamilies({m_style.talkFamily});
    QList<QTextLayout::FormatRange> formats = regularRuns(text, line.layout->font());
    for (const TextSpan& span : talksOfLine(data))
        formats.append({int(span.start), int(span.end - span.start), talk});
    line.layout->setFormats(formats);
    LineSetter setter(*line.layout, scope);
    if (line.layout->lineCount() == 0)
        return line;

    // Leaves room for one character: with a width of 30, a size of 20 and an indent of 40, the gap
    // is 10.
    const double gap = data.indent ? std::min(scope.indent, std::max(m_size.width() - scope.text.fontSize, 0.0)) : 0;
    const bool isFromRight = text.isRightToLeft();
    // An opening mark gives up its blank, which lies before it.
    const double lead = text.isEmpty() || isFromRight ? 0 : scope.punctuation.lead(text, 0) * scope.text.fontSize;
    // A width of 400, a gap of 40, text of 350 and a lead of 10 leave 20, since the lead hangs
    // outside the column.
    double free = m_size.width() - gap - setter.width() + lead;
    // Asked of the data, as the visible text has lost its line break. The last line of a paragraph
    // is squeezed when too long, but not widened.
    const bool endsParagraph = data.text.endsWith(u'\n');
    if (free < 0 || (!endsParagraph && scope.align == TextAlign::justify))
        free = setter.justify(free);
    // What is written from the right begins there, and its paragraphs too.
    const bool isFlush = scope.align == TextAlign::right || scope.align == TextAlign::end;
    const double shift = scope.align == TextAlign::center ? free / 2 : isFlush != isFromRight ? free : 0;
    // The text's own line stands at the foot of what the gap above it takes.
    const double lineTop = line.bottom - scope.text.lineHeight();
    const QTextLine laid = line.layout->lineAt(0);
    const double ownHeight = laid.ascent() + laid.descent();
    // Text from the right has its indent on the right: with a width of 400, a gap of 40 and text
    // of 300, `free` is 60, and a line that starts there ends at 360. What the line height leaves
    // over is split above and below the text.
    line.origin = {(isFromRight ? 0 : gap) + std::max(shift, 0.0) - lead, lineTop + (scope.text.lineHeight() - ownHeight) / 2};
    return line;
}

QRectF ColumnPainter::rectOf(const Line& line, const TextSpan& span) const
{
    const QTextLine laid = line.layout->lineCount() > 0 ? line.layout->lineAt(0) : QTextLine();
    const qint64 length = line.layout->text().size();
    // Clamped to the visible text, so a span over several lines gives each its part, and one that
    // misses this line gives an empty rectangle.
    const qint64 from = std::clamp<qint64>(span.start - line.data.range.start, 0, length);
    const qint64 to = std::clamp<qint64>(span.end - line.data.range.start, 0, length);
    if (!laid.isValid() || from >= to)
        return {};
    // In text from the right a later character has a smaller x, hence the sorting. With braces
    // std::minmax gives values; without them it would refer to temporaries that are gone.
    const auto [left, right] = std::minmax({laid.cursorToX(int(from)), laid.cursorToX(int(to))});
    // The blank of an opening mark hangs over the edge.
    const double start = std::max(line.origin.x() + left, 0.0);
    return {start, line.origin.y(), line.origin.x() + right - start, laid.ascent() + laid.descent()};
}

QList<QRectF> ColumnPainter::rectsOf(const TextSpan& span) const
{
    QList<QRectF> rects;
    for (const Line& line : m_lines) {
        if (const QRectF rect = rectOf(line, span); !rect.isEmpty())
            rects.append(rect);
    }
    return rects;
}

qint64 ColumnPainter::offsetAt(const QPointF& point, QTextLine::CursorPosition kind) const
{
    if (m_lines.empty())
        return 0;
    auto line = std::ranges::find_if(m_lines, [&](const Line& each) { return point.y() < each.bottom; });
    if (line == m_lines.end())
        --line;
    if (line->layout->lineCount() == 0)
        return line->data.range.start;
    const int offset = line->layout->lineAt(0).xToCursor(point.x() - line->origin.x(), kind);
    // No character stands beyond the last one.
    const int last = int(line->layout->text().size()) - (kind == QTextLine::CursorOnCharacter ? 1 : 0);
    // For a line that begins at 120 with 10 characters, a point far to the right gives 130 between
    // characters and 129 on one.
    return line->data.range.start + std::clamp(offset, 0, std::max(last, 0));
}

std::optional<double> ColumnPainter::restBelow(double edge) const
{
    // With an edge at 100, a line that ends at 100.3 passes as whole, and the search goes on to
    // the next.
    const auto line = std::ranges::find_if(m_lines, [edge](const Line& each) { return each.bottom > edge + kHair; });
    return line == m_lines.end() ? std::nullopt : std::optional(line->top);
}

double ColumnPainter::restAbove(double edge) const
{
    // With lines at 0, 30 and 60, each 30 high, and an edge at 45, the one at 60 is the first that
    // is whole below, so the answer is 60, the end of the line before it.
    const auto next = std::ranges::find_if(m_lines, [edge](const Line& each) { return each.top >= edge - kHair; });
    return next == m_lines.begin() ? 0 : std::prev(next)->bottom;
}

std::optional<qint64> ColumnPainter::lineAt(qint64 place) const
{
    // The end is exclusive, so a place where two lines meet belongs to the later one.
    const auto line = std::ranges::find_if(
        m_lines, [place](const Line& each) { return each.data.range.start <= place && place < each.data.range.end; });
    return line == m_lines.end() ? std::nullopt : std::optional(line->data.range.start);
}

void ColumnPainter::paint(QPainter& painter, const TextMarks& marks) const
{
    for (const Line& line : m_lines) {
        const QColor color = m_style.of(line.data.scope).text.color.value_or(Qt::gray);
        // Colours for drawing only: they are handed to draw() and leave the layout and its widths
        // untouched.
        QList<QTextLayout::FormatRange> inks;
        const auto mark = [&](const TextSpan& span, qreal opacity) {
            painter.fillRect(rectOf(line, span), faded(color, opacity));
            const qint64 length = line.layout->text().size();
            const qint64 from = std::clamp<qint64>(span.start - line.data.range.start, 0, length);
            const qint64 to = std::clamp<qint64>(span.end - line.data.range.start, 0, length);
            const QColor ink = inkOnMark(color, marks.ground, float(opacity));
            if (from >= to || ink == color)
                return;
            QTextCharFormat format;
            format.setForeground(ink);
            inks.append({int(from), int(to - from), format});
        };
        if (marks.spoken && line.data.range.start <= *marks.spoken && *marks.spoken < line.data.range.end)
            mark(line.data.range, kSpokenOpacity);
        for (const TextSpan& word : marks.found)
            mark(word, kKeywordOpacity);
        // Painted over the marks but under the characters.
        if (marks.selection.start < marks.selection.end)
            painter.fillRect(rectOf(line, marks.selection), marks.selectionColor);
        if (line.layout->lineCount() == 0)
            continue;
        painter.setPen(m_style.of(line.data.scope).text.color.value_or(Qt::black));
        line.layout->draw(&painter, line.origin, inks);
        paintDecoration(painter, line);
    }
}

// Qt draws none of these lines in a thickness or a colour of their own.
void ColumnPainter::paintDecoration(QPainter& painter, const Line& line) const
{
    const TextStyle& style = m_style.of(line.data.scope).text;
    const QRectF text = rectOf(line, line.data.range);
    if (style.decoration == TextLine::none || text.isEmpty())
        return;
    const QTextLine laid = line.layout->lineAt(0);
    const double baseline = line.origin.y() + laid.ascent();
    // One pixel at a size of 18, two at 36, and no less than one.
    const double width = std::max(1.0, style.fontSize / 18 * style.decorationThickness.value_or(1));
    // y grows downwards: at size 20 and a baseline of 100 the underline runs at 103.2, the
    // overline at 81.6 and the stroke through the text at 93.2.
    const double y = style.decoration == TextLine::underline ? baseline + style.fontSize * 0.16
        : style.decoration == TextLine::overline             ? baseline - style.fontSize * 0.92
                                                             : baseline - style.fontSize * 0.34;

    QPen pen(style.decorationColor.value_or(style.color.value_or(Qt::black)), width);
    if (style.decorationStyle == TextLineStyle::dotted)
        pen.setStyle(Qt::DotLine);
    else if (style.decorationStyle == TextLineStyle::dashed)
        pen.setStyle(Qt::DashLine);
    // The pen and the smoothing must not carry over to the lines painted after this one.
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(pen);
    painter.setBrush(Qt::NoBrush);
    if (style.decorationStyle == TextLineStyle::wavy) {
        const double step = 3 * width;
        QPainterPath wave({text.left(), y});
        int sign = 1;
        // Each arc is 6 pen widths long and bends the other way than the one before; the last is
        // cut at the text's edge.
        for (double x = text.left(); x < text.right(); x += 2 * step, sign = -sign)
            wave.quadTo(x + step, y + sign * step, std::min(x + 2 * step, text.right()), y);
        painter.drawPath(wave);
    } else {
        painter.drawLine(QLineF(text.left(), y, text.right(), y));
        if (style.decorationStyle == TextLineStyle::double_)
            painter.drawLine(QLineF(text.left(), y + 2 * width, text.right(), y + 2 * width));
    }
    painter.restore();
}

}

#include "reader/pages/page_layout.h"

#include "reader/pages/punctuation.h"

namespace reader {

namespace {

// What is missing to the column's width, between the characters. The last line of a paragraph is only ever squeezed.
double letterJustification(double free, qsizetype length, bool endsParagraph)
{
    if (length == 0 || (endsParagraph && free >= 0))
        return 0;
    return free > 0 ? (free - 2) / double(length + 1) : free / double(length);
}

// The first line of a paragraph begins further in, but never so far that no character fits.
double leadingGap(const ReaderLine& paragraph, const ScopeStyle& style, double width)
{
    const double gap = paragraph.indent ? style.indent : 0;
    const double longest = width - style.text.fontSize;
    return std::min(gap, std::max(longest, 0.0));
}

class ColumnFiller {
public:
    explicit ColumnFiller(double height) : m_height(height) { }

    void add(const ReaderLine& line)
    {
        if (m_used + line.height > m_height) {
            finishColumn();
            m_used = 0;
        }
        m_used += line.height;
        m_column.append(line);
    }

    QList<TextColumn> take()
    {
        if (!m_column.isEmpty())
            m_columns.append(m_column);
        return std::move(m_columns);
    }

private:
    void finishColumn()
    {
        for (ReaderLine& line : m_column)
            line.justifyLine = (m_height - m_used) / double(m_column.size());
        m_columns.append(std::exchange(m_column, {}));
    }

    double m_height;
    double m_used = 0;
    TextColumn m_column;
    QList<TextColumn> m_columns;
};

QTextOption lineBreaking()
{
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    option.setUseDesignMetrics(true);
    return option;
}

QList<QTextLayout::FormatRange> talkFormats(const ReaderLine& paragraph, const PageStyle& style)
{
    QList<QTextLayout::FormatRange> formats;
    if (style.talkFamily == style.of(paragraph.scope).text.family)
        return formats;
    QTextCharFormat format;
    format.setFontFamilies({style.talkFamily});
    for (const TextSpan& talk : talksOfLine(paragraph))
        formats.append({int(talk.start), int(talk.end - talk.start), format});
    return formats;
}

}

QTextLayout::FormatRange spaced(const TextSpan& span, double spacing)
{
    QTextCharFormat format;
    format.setFontLetterSpacingType(QFont::AbsoluteSpacing);
    format.setFontLetterSpacing(spacing);
    return {int(span.start), int(span.end - span.start), format};
}

QList<QTextLayout::FormatRange> punctuationSpacing(
    const QString& text, const ScopeStyle& style, const QList<TextSpan>& stretched, double step)
{
    QList<QTextLayout::FormatRange> formats;
    if (!style.isChinese)
        return formats;
    for (const Punctuation::Surplus& surplus : Punctuation::surplus(text)) {
        const auto holds = [&](const TextSpan& span) { return span.start <= surplus.index && surplus.index < span.end; };
        const double added = std::ranges::any_of(stretched, holds) ? step : 0;
        const double spacing = style.text.letterSpacing + added - surplus.width * style.text.fontSize;
        formats.append(spaced({surplus.index, surplus.index + 1}, spacing));
    }
    return formats;
}

QList<TextSpan> talksOfLine(const ReaderLine& line)
{
    const qint64 length = line.text.size() - line.text.endsWith(u'\n');
    QList<TextSpan> spans;
    for (const TextSpan& talk : line.talks) {
        const TextSpan span {std::max<qint64>(talk.start - line.range.start, 0), std::min(talk.end - line.range.start, length)};
        if (span.start < span.end)
            spans.append(span);
    }
    return spans;
}

QList<TextColumn> ReaderUtils::paginate(const QList<ReaderLine>& paragraphs, const PageStyle& style, const QSizeF& column)
{
    if (style.isEmpty)
        return {};
    const QTextOption option = lineBreaking();
    ColumnFiller filler(column.height());
    double marginAbove = 0;
    for (const ReaderLine& paragraph : paragraphs) {
        const ScopeStyle& scope = style.of(paragraph.scope);
        const QString text = paragraph.text.chopped(paragraph.text.endsWith(u'\n'));
        double gap = leadingGap(paragraph, scope, column.width());

        QTextLayout layout(scope.isChinese ? Punctuation::measured(text) : text, scope.text.font());
        layout.setTextOption(option);
        layout.setFormats(talkFormats(paragraph, style));
        layout.beginLayout();
        for (QTextLine part = layout.createLine(); part.isValid();) {
            part.setLineWidth(column.width() - gap);
            const QTextLine next = layout.createLine();
            const bool isFirst = part.textStart() == 0, isLast = !next.isValid();

            ReaderLine line = paragraph;
            line.text = text.sliced(part.textStart(), part.textLength());
            line.range.start = paragraph.range.start + part.textStart();
            line.range.end = line.range.start + line.text.size();
            line.indent = isFirst && paragraph.indent;
            line.opensParagraph = isFirst;
            line.justifyLetter = letterJustification(column.width() - gap - part.naturalTextWidth(), line.text.size(), isLast);
            line.height = scope.text.lineHeight() + (isFirst ? std::max(scope.marginTop + marginAbove, 0.0) : 0);
            if (isLast)
                line.text += u'\n';
            filler.add(line);
            gap = 0;
            part = next;
        }
        layout.endLayout();
        marginAbove = scope.marginBottom;
    }
    return filler.take();
}

}

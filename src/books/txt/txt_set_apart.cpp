/*
 * Finds lines that differ from the paragraphs by their indent or by the blank lines round them,
 * and picks possible titles from such lines. setLines records how each line stands, and
 * linesSetApart trusts a sign only if few lines show it. titlesAmong then weighs the lines it is
 * given by their wording, their repetition and the text below them.
 */
#include "books/txt/txt_set_apart.h"

#include "books/txt/txt_lines.h"

#include <QHash>

#include <algorithm>

namespace reader {

namespace {

struct SetLine {
    TextRange range;
    bool isIndented = false;
    // Blank lines round it.
    int above = 0;
    int below = 0;
};

// In the order of the text, without blank lines.
QList<SetLine> setLines(const QString& text)
{
    QList<SetLine> lines;
    // As if there were some above the first.
    int blank = 2;
    for (TextRange range = firstLine(text); range.start < text.size(); range = nextLine(text, range)) {
        // Between "\r" and "\n" lies an empty range that is no blank line; counted, it would make
        // each paragraph of such a text look set apart.
        const bool isEndOfBreak
            = range.length() == 0 && range.start > 0 && text[range.start] == u'\n' && text[range.start - 1] == u'\r';
        // One count serves both neighbours: it has grown as `below` of the line before, and
        // becomes `above` of this one. A last line with nothing behind it keeps 0 below.
        if (!lineAt(text, range).isEmpty())
            lines.append({range, text[range.start].isSpace(), std::exchange(blank, 0)});
        else if (!isEndOfBreak && !lines.isEmpty())
            lines.last().below = ++blank;
    }
    return lines;
}

bool readsLikeTitle(QStringView line)
{
    constexpr double longest = 15;
    return headingWidth(line) <= longest
        && std::ranges::all_of(line, [](QChar unit) { return unit.isLetterOrNumber() || unit.isSpace() || unit == u'·'; });
}

}

QList<TextRange> linesSetApart(const QString& text)
{
    // Of a hundred lines.
    constexpr qsizetype most = 25;
    const QList<SetLine> lines = setLines(text);
    // Of 40 lines, 10 are still few and 11 are not.
    const auto areFew = [&](const auto& stand) { return std::ranges::count_if(lines, stand) * 100 <= lines.size() * most; };
    // Paragraphs have one line between them, or none.
    const auto hasBlank = [](const SetLine& line) { return line.above > 0 && line.below > 0; };
    // Where blank lines between paragraphs are common, a heading needs at least two above it; else
    // one is enough.
    const int usual = areFew(hasBlank) ? 0 : 1;
    const auto isAlone = [=](const SetLine& line) { return line.above > usual && line.below > 0; };
    const auto isOutdented = [](const SetLine& line) { return !line.isIndented; };
    const bool tellsBlank = areFew(isAlone), tellsIndent = areFew(isOutdented);
    QList<TextRange> result;
    for (const SetLine& line : lines) {
        if ((tellsIndent && isOutdented(line)) || (tellsBlank && isAlone(line)))
            result.append(line.range);
    }
    return result;
}

QList<TextRange> titlesAmong(const QString& text, const QList<TextRange>& lines)
{
    constexpr qsizetype shortestChapter = 200;
    // What comes again and again is an advertisement or the like.
    QHash<QStringView, int> counts;
    for (const TextRange& line : lines)
        ++counts[lineAt(text, line)];
    QList<TextRange> titles;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QStringView line = lineAt(text, lines[i]);
        // The chapter reaches to the next line of the list, even if that one turns out to be no
        // title, and the last one to the end of the text.
        const qsizetype next = i + 1 < lines.size() ? lines[i + 1].start : text.size();
        if (next - lines[i].end >= shortestChapter && counts[line] <= 2 && readsLikeTitle(line))
            titles.append(lines[i]);
    }
    return titles;
}

}

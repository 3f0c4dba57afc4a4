/*
 * Walks a text as offsets of its lines, and measures and names single lines. Each break unit ends
 * a line, so "\r\n" leaves an empty line between its halves.
 */
#include "books/txt/txt_lines.h"

#include "base/regex.h"

#include <algorithm>

namespace reader {

namespace {

TextRange lineFrom(const QString& text, qsizetype start)
{
    const auto isBreak = [](QChar unit) { return unit == u'\n' || unit == u'\r'; };
    // Behind a last line without a break the start lies one past the end; clamped, it gives an
    // empty range at text.size(), where callers' loops stop.
    start = std::min(start, text.size());
    return {start, std::find_if(text.begin() + start, text.end(), isBreak) - text.begin()};
}

}

TextRange firstLine(const QString& text) { return lineFrom(text, 0); }

TextRange nextLine(const QString& text, TextRange line) { return lineFrom(text, line.end + 1); }

QStringView lineAt(const QString& text, TextRange line) { return QStringView(text).sliced(line.start, line.length()).trimmed(); }

double headingWidth(QStringView line)
{
    double width = 0;
    for (const QChar unit : line)
        width += unit.isSpace() ? 0 : unit < u'\u2E80' ? 1.0 / 3 : 1;
    return width;
}

QString nameOfHeading(QStringView line)
{
    static const Regex page(u"(?:[.…·]{2,}\\s*|\\s{2,}|\\t)\\d+$"_qs);
    // Two dots, two blanks or a tab must precede the page: "Water....12" gives "Water", but
    // "Chapter 12" keeps its number.
    QString name = !line.isEmpty() && line.back().isDigit() ? page.replace(line.toString(), QString()) : line.toString();
    return name.removeIf([](QChar unit) { return unit.isSpace(); });
}

}

#include "books/txt/txt_contents.h"

#include "books/txt/txt_lines.h"

#include <QMap>

#include <algorithm>

namespace reader {

namespace {

struct Entry {
    TextRange line;
    // The entry's name without blanks, and without the page that it stands on. Empty for a paragraph.
    QString name;

    // An entry may hold more than the heading, such as the name of the volume.
    bool names(const Entry& heading) const
    {
        constexpr qsizetype shortest = 4;
        return !heading.name.isEmpty()
            && (name == heading.name
                || (heading.name.size() >= shortest && (name.startsWith(heading.name) || name.endsWith(heading.name))));
    }
};

Entry entryAt(const QString& text, TextRange range)
{
    constexpr qsizetype longest = 60;
    const QStringView line = lineAt(text, range);
    return {range, line.size() > longest ? QString() : nameOfHeading(line)};
}

// What could be a table: short lines, the first of which comes again below them. It may come again within the table, too.
QList<QList<Entry>> possibleTables(const QString& text)
{
    constexpr qsizetype mostAbove = 30, mostLines = 5000, fewest = 3, mostTables = 4;
    QList<Entry> lines;
    QMap<qsizetype, qsizetype> ends;
    for (TextRange range = firstLine(text); range.start < text.size() && lines.size() < mostLines;
        range = nextLine(text, range)) {
        if (lineAt(text, range).isEmpty())
            continue;
        const Entry line = entryAt(text, range);
        if (line.name.isEmpty() && lines.size() > mostAbove)
            break;
        for (qsizetype i = 0; i < std::min(mostAbove, lines.size() - fewest + 1); ++i) {
            if (!ends.contains(i) && lines[i].names(line))
                ends.insert(i, lines.size());
        }
        lines.append(line);
    }
    QList<QList<Entry>> tables;
    for (auto end = ends.cbegin(); end != ends.cend() && tables.size() < mostTables; ++end)
        tables.append(lines.sliced(end.key(), end.value() - end.key()));
    return tables;
}

// None if the headings below don't follow the table.
TxtContents contentsOf(const QString& text, const QList<Entry>& table)
{
    constexpr qsizetype widestSkip = 4, shortestChapter = 200;
    const TextRange first = nextLine(text, table.last().line);
    TxtContents contents {{table.first().line.start, first.start}, {}};
    qsizetype expected = 0, found = 0;
    for (TextRange range = first; range.start < text.size() && expected < table.size(); range = nextLine(text, range)) {
        const Entry line = entryAt(text, range);
        const auto begin = table.begin() + expected;
        const auto end = begin + std::min(widestSkip, table.size() - expected);
        const auto entry
            = line.name.isEmpty() ? end : std::find_if(begin, end, [&](const Entry& each) { return each.names(line); });
        if (entry == end)
            continue;
        contents.headings.append(range);
        // The entry's other half may follow.
        const bool isWhole = entry->name.endsWith(line.name);
        found += isWhole;
        expected = entry - table.begin() + isWhole;
    }
    // Chapters stand between them, and no verses that come again.
    qsizetype chapters = 0;
    for (qsizetype i = 1; i < contents.headings.size(); ++i)
        chapters += contents.headings[i].start - contents.headings[i - 1].end > shortestChapter;
    return found * 5 >= table.size() * 4 && chapters * 2 > found ? contents : TxtContents();
}

}

TxtContents findTxtContents(const QString& text)
{
    for (const QList<Entry>& table : possibleTables(text)) {
        if (const TxtContents contents = contentsOf(text, table); !contents.headings.isEmpty())
            return contents;
    }
    return {};
}

}

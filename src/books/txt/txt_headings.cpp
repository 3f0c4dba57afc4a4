#include "books/txt/txt_headings.h"

#include "books/txt/txt_contents.h"
#include "books/txt/txt_heading_chain.h"
#include "books/txt/txt_lines.h"
#include "books/txt/txt_set_apart.h"

#include <QDebug>

#include <algorithm>

namespace reader {

namespace {

using Kind = HeadingLine::Kind;

// A single heading is no chance there.
constexpr qsizetype kBeginning = 2000;

bool isLatin(const QString& text)
{
    return std::ranges::count_if(text, [](QChar unit) { return unit >= u'\u2E80'; }) * 10 < text.size();
}

// All that the lines could be, but for those of the table of contents.
Candidates collectCandidates(const QString& text, TextRange table)
{
    constexpr qsizetype longest = 120;
    // With more, it is a table of numbers.
    constexpr qsizetype most = 200'000;
    const auto read = isLatin(text) ? readLatinHeadingLine : readHeadingLine;
    Candidates candidates;
    std::vector<HeadingLine> readings;
    qsizetype above = 0;
    for (TextRange range = firstLine(text); range.start < text.size(); range = nextLine(text, range)) {
        const QStringView line = lineAt(text, range);
        readings.clear();
        if (!line.isEmpty() && line.size() <= longest && (range.start < table.start || range.start >= table.end))
            read(line, readings);
        for (const HeadingLine& reading : readings)
            candidates.append({reading, range, above});
        // What is a heading beyond doubt is no text.
        if (readings.empty() || readings.front().kind == Kind::item || readings.front().look <= 0)
            above += line.size();
        if (candidates.size() > most)
            return {};
    }
    return candidates;
}

Candidates ofKind(const Candidates& candidates, Kind kind)
{
    Candidates result;
    std::ranges::copy_if(candidates, std::back_inserter(result), [=](const Candidate& each) { return each.kind == kind; });
    return result;
}

// Some repeat a heading below it, with more or less round it.
bool isRepeated(const QString& text, const Candidate& heading, const Candidate& next)
{
    if (startOf(heading) == startOf(next))
        return true;
    if (!QStringView(text).sliced(heading.line.end, startOf(next) - heading.line.end).trimmed().isEmpty())
        return false;
    const QString name = nameOfHeading(lineAt(text, heading.line)), nextName = nameOfHeading(lineAt(text, next.line));
    if (name == nextName || (heading.kind != Kind::named && heading.form == next.form && heading.number == next.number))
        return true;
    // "Part One" holds the "One" of its first chapter.
    constexpr qsizetype shortest = 4;
    return (heading.kind == Kind::volume) == (next.kind == Kind::volume) && std::min(name.size(), nextName.size()) >= shortest
        && (name.contains(nextName) || nextName.contains(name));
}

// Headings divide the whole text, and a few of them only a short one.
bool divide(const QString& text, const Candidates& lines)
{
    constexpr qsizetype fewest = 3, longChapter = 10'000;
    if (lines.size() < kManyHeadings)
        return lines.size() >= fewest && text.size() < lines.size() * longChapter;
    return (startOf(lines.last()) - startOf(lines.first())) * 3 > text.size();
}

Candidates volumesIn(const Candidates& candidates)
{
    Candidates volumes;
    for (const Chain& chain : findChains(ofKind(candidates, Kind::volume))) {
        // Others are spoken of: "第二集 精彩预告".
        const Candidate& first = chain.lines.first();
        const bool isSure = first.number <= 1 || first.look > 1 || (chain.lines.size() == 1 && startOf(first) < kBeginning);
        if (chain.score >= 1 && (isSure || chain.lines.last().number >= first.number + 2))
            volumes += withGapsFilled(chain.lines, candidates);
    }
    std::ranges::sort(volumes, {}, startOf);
    return volumes;
}

// "第120章 完" above the text of the last chapter, where the headings end with the one before.
Candidates finaleBehind(const QString& text, const Candidates& headings, const Candidates& candidates)
{
    constexpr qsizetype shortest = 100;
    const Candidate& last = headings.last();
    const auto isFinale = [&](const Candidate& each) {
        return each.kind == Kind::end && startOf(each) > startOf(last) && each.number == last.lastNumber() + 1
            && each.above - last.above >= shortest && text.size() - each.line.end >= shortest;
    };
    const auto finale = std::ranges::find_if(candidates, isFinale);
    return finale == candidates.end() ? Candidates() : Candidates {*finale};
}

// The forms in which chapters are counted, the best first.
QList<Chain> chapterChains(const QString& text, const Candidates& candidates)
{
    const auto isSure = [](const Chain& chain) {
        const bool isPlain = std::ranges::any_of(chain.lines, [](const Candidate& line) { return line.look > 0; });
        const bool countsUp = chain.steps() > 1, isAtBeginning = startOf(chain.lines.first()) < kBeginning;
        return isPlain ? countsUp || isAtBeginning : countsUp && isAtBeginning;
    };
    QList<Chain> chains = findChains(ofKind(candidates, Kind::chapter));
    chains.removeIf([&](const Chain& chain) { return chain.score < 1 || (!isSure(chain) && !divide(text, chain.lines)); });
    return chains;
}

// The chapters' headings that have numbers. `listed` is how many others a table of contents has.
Candidates numberedHeadings(
    const QString& text, const Candidates& candidates, const Candidates& volumes, qsizetype listed, bool mayBeginAnew = false)
{
    QList<Chain> chapters = chapterChains(text, candidates);
    Candidates itemLines = ofKind(candidates, Kind::item);
    for (Candidate& item : itemLines)
        item.volume = int(std::ranges::lower_bound(volumes, startOf(item), {}, startOf) - volumes.begin());
    // Items are mostly sections of chapters or entries of lists. They count the chapters of a text that has hardly any others, or
    // go on where those end.
    const QList<Chain> items = findChains(itemLines, mayBeginAnew);
    const double score = std::max(chapters.isEmpty() ? 0 : chapters.first().score, double(listed));
    if (!items.isEmpty() && items.first().score >= std::max(2 * score, double(volumes.size()))
        && divide(text, items.first().lines))
        chapters.prepend(items.first());
    if (chapters.isEmpty())
        return {};

    Candidates headings = chapters.first().lines;
    const qsizetype fewest = std::max(headings.size(), volumes.size()) / 5;
    for (const Chain& chain : items + chapters) {
        headings += continuationOf(headings, chain.lines);
        std::ranges::sort(headings, {}, startOf);
    }
    headings = withGapsFilled(headings, candidates);
    headings += finaleBehind(text, headings, candidates);
    // Others may stand within them, such as "第三节" in "第一章".
    for (const Chain& chain : chapters) {
        if (chain.lines.size() >= fewest && chain.steps() * 2 >= chain.lines.size())
            headings += withGapsFilled(chain.lines, candidates);
    }
    return headings;
}

// Headings without a number. They look like the others, which may stand apart from the paragraphs.
Candidates furtherHeadings(const QString& text, const Candidates& headings, Candidates named)
{
    const QList<TextRange> lines = linesSetApart(text);
    const auto standsApart
        = [&](const Candidate& heading) { return std::ranges::binary_search(lines, startOf(heading), {}, &TextRange::start); };
    const bool allStandApart = std::ranges::count_if(headings, standsApart) * 10 >= headings.size() * 9;
    if (!allStandApart)
        return named;
    Candidates titles;
    for (const TextRange& line : titlesAmong(text, lines)) {
        if (headings.isEmpty() || line.start > startOf(headings.first()))
            titles.append({{Kind::named, 0, 0, 0}, line});
    }
    if (headings.isEmpty())
        return divide(text, titles) ? named + titles : named;
    named.removeIf([&](const Candidate& heading) { return !standsApart(heading); });
    return named + titles;
}

}

QList<TextRange> findTxtHeadings(const QString& text)
{
    const TxtContents contents = findTxtContents(text);
    const Candidates candidates = withoutLists(collectCandidates(text, contents.table));
    const Candidates volumes = volumesIn(candidates);
    const auto isItem = [items = ofKind(candidates, Kind::item)](
                            const TextRange& line) { return std::ranges::binary_search(items, line.start, {}, startOf); };
    const qsizetype listed = contents.headings.size() - std::ranges::count_if(contents.headings, isItem);

    Candidates headings = volumes + numberedHeadings(text, candidates, volumes, listed);
    for (const TextRange& line : contents.headings)
        headings.append({{Kind::named, 0, 0, 1}, line});
    if (const Candidates dates = ofKind(candidates, Kind::date); headings.isEmpty() && divide(text, dates))
        headings = dates;
    std::ranges::sort(headings, {}, startOf);
    const Candidates named = ofKind(candidates, Kind::named);
    const Candidates further = furtherHeadings(text, headings, named);
    // The sections of a collection's stories begin anew each.
    if (headings.isEmpty() && further.size() == named.size())
        headings = numberedHeadings(text, candidates, volumes, listed, true);
    headings += further;
    std::ranges::sort(headings, {}, startOf);
    qDebug().noquote() << "candidates:" << candidates.size() << "listed:" << contents.headings.size()
                       << "headings:" << headings.size();

    QList<TextRange> result;
    for (qsizetype i = 0; i < headings.size(); ++i) {
        if (i == 0 || !isRepeated(text, headings[i - 1], headings[i]))
            result.append(headings[i].line);
    }
    return result;
}

}

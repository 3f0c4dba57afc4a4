/*
 * Collects lines that could be headings, then keeps those that form a convincing series.
 * findTxtHeadings first looks for a table of contents, whose range collectCandidates leaves out,
 * then gathers volumes, numbered chapters, named headings and at last titles set apart from the
 * paragraphs. Volumes come before chapters because items must know which volume they stand in.
 * Several steps search by a line's start, so their lists must be in the order of the text. The
 * last pass drops neighbours that repeat each other.
 */
#include "books/txt_headings.h"

#include "books/txt_contents.h"
#include "books/txt_heading_chain.h"
#include "books/txt_lines.h"
#include "books/txt_set_apart.h"

#include <QDebug>

#include <algorithm>
#include <optional>

namespace reader {

namespace {

using Kind = HeadingLine::Kind;

bool isLatin(const QString& text)
{
    // Fewer than one wide character in ten makes a text Latin; an empty text is not, since 0 is
    // not less than 0.
    return std::ranges::count_if(text, [](QChar unit) { return unit >= u'\u2E80'; }) * 10 < text.size();
}

// All that the lines could be, but for those of the table of contents.
Candidates collectCandidates(const QString& text, TextRange table)
{
    constexpr qsizetype longest = 120;
    // With more, it is a table of numbers.
    constexpr qsizetype most = 2'000'000;
    const auto read = isLatin(text) ? readLatinHeadingLine : readHeadingLine;
    Candidates candidates;
    std::vector<HeadingLine> readings;
    // How many characters of text, without the blanks at the ends of lines, precede the candidate.
    // Lines of the table are not read as headings, but they count here.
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
        // Giving up returns no candidates at all, so that only the table's headings or titles set
        // apart can still be found.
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

// `next` must not begin before `line` ends, or the slice would have a negative length. isRepeated
// therefore deals with equal starts first.
bool isNothingBetween(const QString& text, const Candidate& line, const Candidate& next)
{
    return QStringView(text).sliced(line.line.end, next.line.start - line.line.end).trimmed().isEmpty();
}

// Some repeat a heading below it, with more or less round it.
bool isRepeated(const QString& text, const Candidate& heading, const Candidate& next)
{
    // The same line can be chosen twice, by the table of contents and by a chain, for instance.
    if (startOf(heading) == startOf(next))
        return true;
    if (!isNothingBetween(text, heading, next))
        return false;
    // "Chapter 1" above "Chapter 1 Water" is a repetition, as the first name is part of the
    // second. Different names still match if form and number agree.
    const QString name = nameOfHeading(lineAt(text, heading.line)), nextName = nameOfHeading(lineAt(text, next.line));
    return name.contains(nextName) || nextName.contains(name)
        || (heading.kind != Kind::named && heading.form == next.form && heading.number == next.number);
}

// Chapters may begin anew in each of them.
void countVolumes(Candidates& candidates, const Candidates& volumes)
{
    // The number of volumes that begin before the candidate, 0 in front of the first. With volumes
    // at 100 and 900, a candidate at 500 gets 1. The volumes must be sorted by their start.
    for (Candidate& candidate : candidates)
        candidate.volume = int(std::ranges::lower_bound(volumes, startOf(candidate), {}, startOf) - volumes.begin());
}

// Headings divide the whole text, and a few of them only a short one.
bool divide(const QString& text, const Candidates& lines)
{
    // Four lines divide a text of less than 40,000 units. From kManyHeadings on, length no longer
    // matters, but first and last must lie more than a third of the text apart.
    constexpr qsizetype fewest = 3, longChapter = 10'000;
    if (lines.size() < kManyHeadings)
        return lines.size() >= fewest && text.size() < lines.size() * longChapter;
    return (startOf(lines.last()) - startOf(lines.first())) * 3 > text.size();
}

// The best chain of what may as well be sections of chapters or items of lists.
std::optional<Chain> chapterItems(const QString& text, const Candidates& items, bool hasChapters)
{
    // Without chapters, each story of a collection may begin anew.
    for (const bool mayBeginAnew : {false, true}) {
        const QList<Chain> chains = mayBeginAnew && hasChapters ? QList<Chain>() : findChains(items, mayBeginAnew);
        if (!chains.isEmpty() && divide(text, chains.first().lines))
            return chains.first();
    }
    return {};
}

// One or two headings are no chance at the beginning of a text only.
bool areChapters(const QString& text, const Chain& chain)
{
    constexpr qsizetype beginning = 2000;
    const auto isPlain = [](const Candidate& line) { return line.look > 0; };
    const bool isSure
        = std::ranges::any_of(chain.lines, isPlain) && (chain.steps() > 1 || startOf(chain.lines.first()) < beginning);
    // A score of 1 is needed in any case. Beyond that, a plain look with several steps or an early
    // start will do, or else the lines must divide the text.
    return chain.score >= 1 && (isSure || divide(text, chain.lines));
}

// The chapters' headings that have numbers.
Candidates numberedHeadings(
    const QString& text, const Candidates& candidates, Candidates items, const Candidates& volumes, qsizetype listed)
{
    QList<Chain> chapters = findChains(ofKind(candidates, Kind::chapter));
    chapters.removeIf([&](const Chain& chain) { return !areChapters(text, chain); });
    countVolumes(items, volumes);
    const double score = std::max(chapters.isEmpty() ? 0 : chapters.first().score, double(listed));
    const auto counted = chapterItems(text, items, !chapters.isEmpty());
    // Items are ambiguous, so they must clearly beat the chapters: with a best chapter score of 40
    // and 60 listed headings, they need 120, and no less than the number of volumes. If they win,
    // they go first and become the base below.
    if (counted && counted->score >= std::max(2 * score, double(volumes.size())))
        chapters.prepend(*counted);
    if (chapters.isEmpty())
        return {};
    Candidates headings = chapters.first().lines;
    // With 50 headings and 8 volumes, a further chain needs 10 lines to be added whole.
    const qsizetype fewest = std::max(headings.size(), volumes.size()) / 5;
    for (const Chain& chain : findChains(items) + chapters) {
        // A chain that begins where the base does adds nothing as a continuation. Others give what
        // continuationOf accepts, and sorting after each round hands the next one an ordered list.
        if (startOf(chain.lines.first()) != startOf(headings.first()))
            headings += continuationOf(headings, chain.lines);
        std::ranges::sort(headings, {}, startOf);
    }
    headings = withGapsFilled(headings, candidates);
    for (const Chain& chain : chapters) {
        // Chains that mostly count up are added whole, even where they overlap the base. Lines may
        // thus be in the result twice and out of order; findTxtHeadings sorts them and drops the
        // copies.
        if (chain.lines.size() >= fewest && chain.steps() * 2 >= chain.lines.size())
            headings += withGapsFilled(chain.lines, candidates);
    }
    return headings;
}

// Headings without a number, if all others stand apart from the paragraphs like them, or there are no others.
Candidates titlesSetApart(const QString& text, const Candidates& headings)
{
    const QList<TextRange> lines = linesSetApart(text);
    const auto standsApart
        = [&](const Candidate& heading) { return std::ranges::binary_search(lines, startOf(heading), {}, &TextRange::start); };
    // Of 20 headings, 18 must stand apart. With no headings the test passes, and the titles must
    // divide the text by themselves.
    if (std::ranges::count_if(headings, standsApart) * 10 < headings.size() * 9)
        return {};
    Candidates titles;
    for (const TextRange& line : titlesAmong(text, lines)) {
        // Lines in front of the first heading, such as the book's name or its author, are left
        // out.
        if (headings.isEmpty() || line.start > startOf(headings.first()))
            titles.append({{Kind::named, 0, 0, 0}, line});
    }
    return headings.isEmpty() && !divide(text, titles) ? Candidates() : titles;
}

}

QList<TextRange> findTxtHeadings(const QString& text)
{
    const TxtContents contents = findTxtContents(text);
    const Candidates candidates = withoutLists(collectCandidates(text, contents.table));
    Candidates chosen;
    for (const TextRange& line : contents.headings)
        chosen.append({{Kind::named, 0, 0, 1}, line});

    Candidates volumes;
    for (const Chain& chain : findChains(ofKind(candidates, Kind::volume))) {
        // A chain that begins at 3 counts only if its first line has a look above 1 or it reaches
        // 5 or more; 3 and 4 alone may be chance.
        if (chain.score >= 1
            && (chain.lines.first().number <= 1 || chain.lines.first().look > 1
                || chain.lines.last().number >= chain.lines.first().number + 2))
            volumes += withGapsFilled(chain.lines, candidates);
    }
    // Chains can interlock, and countVolumes searches this list by halves.
    std::ranges::sort(volumes, {}, startOf);
    const Candidates items = ofKind(candidates, Kind::item);
    chosen += volumes;
    const auto isItem = [&](const TextRange& line) { return std::ranges::binary_search(items, line.start, {}, startOf); };
    // Listed headings that read as items are not counted, or they would raise the bar that the
    // items themselves have to pass.
    const qsizetype listed = contents.headings.size() - std::ranges::count_if(contents.headings, isItem);
    chosen += numberedHeadings(text, candidates, items, volumes, listed);
    // Dates are a last resort, for a diary perhaps. Named headings are added only afterwards, so a
    // mere prologue does not keep the dates out.
    if (const Candidates dates = ofKind(candidates, Kind::date); chosen.isEmpty() && divide(text, dates))
        chosen = dates;
    chosen += ofKind(candidates, Kind::named);
    // titlesSetApart takes the first element for the earliest heading.
    std::ranges::sort(chosen, {}, startOf);
    chosen += titlesSetApart(text, chosen);
    std::ranges::sort(chosen, {}, startOf);
    qDebug().noquote() << "candidates:" << candidates.size() << "listed:" << contents.headings.size()
                       << "headings:" << chosen.size();

    QList<TextRange> headings;
    for (qsizetype i = 0; i < chosen.size(); ++i) {
        // Each line is compared with the one before it, even if that one was dropped, so a run of
        // repetitions leaves only its first line.
        if (i == 0 || !isRepeated(text, chosen[i - 1], chosen[i]))
            headings.append(chosen[i].line);
    }
    return headings;
}

}

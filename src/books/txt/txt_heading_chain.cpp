/*
 * Picks the headings of a novel out of lines with numbers. Candidates are grouped by form, and in
 * each group dynamic programming finds the chain that counts up best; the chains are then ranked
 * by score. Other functions drop dense lists, fill gaps in a chain and find where another form
 * takes over. They rely on candidates in the order of the text and compare distances by the text
 * above them.
 */
#include "books/txt/txt_heading_chain.h"

#include <QHash>

#include <algorithm>

namespace reader {

namespace {

// So many numbers may be missing in a row.
constexpr qint64 kWidestStep = 5;
// Entries of a list have less text between them than chapters.
constexpr qsizetype kListGap = 100;

bool isItem(const Candidate& candidate) { return candidate.kind == HeadingLine::Kind::item; }

// Each line adds its look and, if its number is the next one, a point. All other steps have their price, which what may as well
// be an item of a list can hardly pay.
Chain longestChain(const Candidates& group, bool mayBeginAnew)
{
    struct Link {
        double score = 0;
        qsizetype previous = -1;
    };
    QList<Link> links;
    // The best line with each number so far, of all, and of all in former volumes.
    QHash<qint64, qsizetype> best;
    qsizetype highest = -1, highestBefore = -1;
    for (qsizetype i = 0; i < group.size(); ++i) {
        const Candidate& line = group[i];
        Link link;
        // A link starts at 0 with nothing before it, so a line rather begins a new chain than
        // follows at a loss. On a tie the step tried first stays.
        const auto follow = [&](qsizetype previous, double points) {
            if (previous >= 0 && links[previous].score + points > link.score)
                link = {links[previous].score + points, previous};
        };
        // Noted before this line joins in, so it is the best end among the former volumes.
        if (i > 0 && line.volume != group[i - 1].volume)
            highestBefore = highest;
        follow(best.value(line.number - 1, -1), 1);
        for (qint64 step = 2; step <= kWidestStep; ++step)
            follow(best.value(line.number - step, -1), 0);
        follow(best.value(line.number, -1), isItem(line) ? -0.1 : 0);
        if (line.number <= 1)
            follow(highestBefore, 0);
        // A second 1 without a new volume, after 1, 2, 3 with a score of 2 and looks of 0: other
        // headings go on with 0.9, items with 0.5 if they may begin anew. Otherwise 2 - 6 is below
        // zero, and the item stands alone.
        follow(highest, !isItem(line) ? -1.1 : mayBeginAnew && line.number <= 1 ? -1.5 : -6);
        link.score += line.look;
        links.append(link);
        // Kept by the last number, as a line may cover several: one for 3 to 5 is followed by 6.
        if (const auto known = best.constFind(line.lastNumber()); known == best.constEnd() || links[*known].score < link.score)
            best[line.lastNumber()] = i;
        if (highest < 0 || links[highest].score < link.score)
            highest = i;
    }
    Chain chain;
    for (qsizetype i = highest; i >= 0; i = links[i].previous)
        chain.lines.prepend(group[i]);
    chain.score = highest < 0 ? 0 : links[highest].score;
    return chain;
}

}

qsizetype Chain::steps() const
{
    qsizetype count = 0;
    // 1, 2, 4, 5 has two such steps.
    for (qsizetype i = 1; i < lines.size(); ++i)
        count += lines[i].number == lines[i - 1].lastNumber() + 1;
    return count;
}

Candidates withoutLists(const Candidates& candidates)
{
    constexpr size_t shortest = 3;
    std::vector<bool> isListed(size_t(candidates.size()));
    // Of each form the last lines that follow each other closely.
    QHash<size_t, std::vector<size_t>> runs;
    for (size_t i = 0; i < isListed.size(); ++i) {
        const Candidate& line = candidates[qsizetype(i)];
        std::vector<size_t>& run = runs[line.form];
        const Candidate* before = run.empty() ? nullptr : &candidates[qsizetype(run.back())];
        const qsizetype gap = before ? line.above - before->above : 0;
        // Items are near with less than kListGap of text between them, other forms just with none
        // at all.
        const bool isNear = before && gap < (isItem(line) ? kListGap : 1);
        // Some novels repeat a heading below it.
        if (isNear && gap <= before->line.length() && line.number > 0 && line.number == before->number) {
            // The repetition is dropped without touching the run, so the next line is still
            // compared with the first of the two.
            isListed[i] = true;
            continue;
        }
        // 1, 2, 4 goes on, while 1, 2, 5 begins a new run at the 5.
        if (!isNear || line.number <= before->number || line.number > before->number + 2)
            run.clear();
        run.push_back(i);
        // The third line marks the two before it as well. From then on each marks itself.
        if (run.size() == shortest) {
            for (const size_t each : run)
                isListed[each] = true;
        }
        isListed[i] = run.size() >= shortest;
    }
    Candidates kept;
    for (size_t i = 0; i < isListed.size(); ++i) {
        if (!isListed[i])
            kept.append(candidates[qsizetype(i)]);
    }
    return kept;
}

QList<Chain> findChains(const Candidates& candidates, bool mayBeginAnew)
{
    QHash<size_t, Candidates> groups;
    for (const Candidate& candidate : candidates)
        groups[candidate.form].append(candidate);
    QList<Chain> chains;
    for (const Candidates& group : std::as_const(groups)) {
        const Chain chain = longestChain(group, mayBeginAnew);
        // By chance some of many items count up. A few must be all.
        const double fewest = double(group.size()) * (chain.lines.size() < kManyHeadings ? 0.8 : 0.4);
        const auto size = double(chain.lines.size());
        if (size > 0 && (!isItem(group.first()) || (size >= fewest && chain.score >= size / 3)))
            chains.append(chain);
    }
    // The hash yields its groups in no fixed order, so equal scores are settled by the position in
    // the text.
    std::ranges::sort(chains, [](const Chain& a, const Chain& b) {
        return a.score != b.score ? a.score > b.score : startOf(a.lines.first()) < startOf(b.lines.first());
    });
    return chains;
}

Candidates withGapsFilled(const Candidates& chain, const Candidates& candidates)
{
    Candidates result;
    for (qsizetype i = 0; i < chain.size(); ++i) {
        result.append(chain[i]);
        if (i + 1 == chain.size())
            break;
        const Candidate& next = chain[i + 1];
        // From 7 to 10 the step is 3, and 8 and 9 are looked for. Wider steps than kWidestStep are
        // left open.
        const qint64 step = next.number - chain[i].lastNumber();
        if (step < 2 || step > kWidestStep)
            continue;
        const auto end = std::ranges::lower_bound(candidates, startOf(next), {}, startOf);
        qint64 number = chain[i].lastNumber() + 1;
        for (auto each = std::ranges::upper_bound(candidates, startOf(chain[i]), {}, startOf);
            each != end && number < next.number; ++each) {
            const bool isMissing = each->look >= 0 && each->number >= number && each->number < next.number;
            const bool isMisprinted = each->form == chain[i].form && each->look >= chain[i].look;
            // The distance to both neighbours also keeps a line that comes as several candidates
            // from being added twice.
            if ((!isMissing && !isMisprinted) || each->above - result.last().above < kListGap
                || next.above - each->above < kListGap)
                continue;
            result.append(*each);
            // A misprinted line keeps its own number but stands for the missing one: an 18 between
            // 7 and 9 counts as 8, and the search ends.
            number = (isMissing ? each->lastNumber() : number) + 1;
        }
    }
    return result;
}

Candidates continuationOf(const Candidates& chain, const Candidates& other)
{
    constexpr qsizetype fewest = 3;
    // Neither list of lines is checked for order here, so the other one should be a chain itself,
    // and this one must not be empty.
    const auto isBehind
        = [&](const Candidate& line) { return startOf(line) > startOf(chain.last()) && line.number > chain.last().number; };
    const auto isBefore
        = [&](const Candidate& line) { return startOf(line) < startOf(chain.first()) && line.number < chain.first().number; };
    Candidates behind, before;
    std::ranges::copy_if(other, std::back_inserter(behind), isBehind);
    std::ranges::copy_if(other, std::back_inserter(before), isBefore);
    // A chain that ends with 40 is continued by three or more lines from 45 at the latest. What
    // comes behind is preferred to what stands before.
    if (behind.size() >= fewest && behind.first().number <= chain.last().number + kWidestStep)
        return behind;
    if (before.size() >= fewest && before.last().number >= chain.first().number - kWidestStep)
        return before;
    return {};
}

}

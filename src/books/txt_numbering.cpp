#include "books/txt_numbering.h"

#include "base/numerals.h"

#include <QHash>

#include <algorithm>
#include <optional>

namespace reader {

namespace {

// Of what stands before a heading's number and of its title, counted in Chinese characters.
constexpr qsizetype kLongestPrefix = 10;
constexpr double kLongestTitle = 30;
// Lines that follow each other more closely belong to a list.
constexpr qsizetype kListGap = 100;

// A line with a number at a place where headings may have it.
struct Numbered {
    TextRange line;
    qint64 number = 0;
    // How likely it is a heading. Entries of lists are none.
    double weight = 1;

    bool isListed() const { return weight == 0; }
};

struct Run {
    qsizetype start = 0;
    qsizetype end = 0;
};

// The next number in the line.
Run nextNumber(QStringView line, qsizetype from)
{
    const auto isNumeral = [](QChar unit) { return numeral(unit) >= 0; };
    const auto start = std::find_if(line.begin() + from, line.end(), isNumeral);
    return {start - line.begin(), std::find_if_not(start, line.end(), isNumeral) - line.begin()};
}

qint64 numberAt(QStringView line, Run run)
{
    constexpr double most = 1e12;
    return qint64(std::min(numberOf(line.sliced(run.start, run.end - run.start)), most));
}

bool readsLikeSentence(QStringView line)
{
    static const QString opening = u"“\"‘「『—…"_qs, ending = u"，,；;：:、"_qs;
    const qsizetype stop = line.indexOf(u'。');
    return opening.contains(line.front()) || ending.contains(line.back())
        || (stop >= 0 && (stop + 1 < line.size() || line.contains(u'，')));
}

// What stands before the number: "第", "Chapter", "（".
QString prefixOf(QStringView line, Run number)
{
    QString prefix;
    for (const QChar unit : line.first(number.start)) {
        if (numeral(unit) < 0 && !unit.isSpace())
            prefix += unit;
        else if (numeral(unit) >= 0 && !prefix.endsWith(u'#'))
            prefix += u'#';
    }
    return prefix;
}

// Headings share what stands round the number. "回" is a unit only where no "合" follows.
QString formOf(QStringView line, Run number)
{
    const auto at = [&](qsizetype place) { return place < line.size() ? line[place] : QChar(u'\n'); };
    const QChar unit = at(number.end);
    const bool isApart = !unit.isLetter() || !at(number.end + 1).isLetter();
    return QString(line[number.start] < u'\u2E80' ? u'1' : u'一') + unit + (isApart ? u'|' : u'+');
}

template <typename Use> void forEachLine(const QString& text, const Use& use)
{
    const auto isBreak = [](QChar unit) { return unit == u'\n' || unit == u'\r'; };
    for (auto from = text.begin(); from != text.end();) {
        const auto end = std::find_if(from, text.end(), isBreak);
        if (from != end)
            use(TextRange {from - text.begin(), end - text.begin()});
        from = end == text.end() ? end : end + 1;
    }
}

using Group = QList<Numbered>;

// By what stands before the number, and then by the form of the rest.
using Groups = QHash<QString, QHash<QString, Group>>;

Groups groupsByForm(const QString& text)
{
    constexpr qsizetype longest = 150;
    // With more, it is a table of numbers.
    constexpr qsizetype most = 1'000'000;
    qsizetype count = 0;
    Groups groups;
    forEachLine(text, [&](TextRange range) {
        const QStringView line = QStringView(text).sliced(range.start, range.length()).trimmed();
        if (line.isEmpty() || line.size() > longest || count > most || readsLikeSentence(line))
            return;
        for (Run run = nextNumber(line, 0); run.start < line.size() && run.start <= kLongestPrefix;
            run = nextNumber(line, run.end)) {
            constexpr qsizetype mostDigits = 8;
            ++count;
            if (run.end - run.start <= mostDigits && headingWidth(line.sliced(run.end)) <= kLongestTitle)
                groups[prefixOf(line, run)][formOf(line, run)].append(
                    {range, numberAt(line, run), line.endsWith(u'。') ? 0.9 : 1});
        }
    });
    return count > most ? Groups() : groups;
}

void markLists(Group& group)
{
    for (qsizetype i = 1; i < group.size(); ++i) {
        Numbered &line = group[i], &before = group[i - 1];
        if (line.line.start - before.line.end >= kListGap)
            continue;
        // Some repeat a heading below it.
        const qint64 step = line.number - before.number;
        if (step == 0 || step == 1)
            line.weight = 0;
        if (step == 1)
            before.weight = 0;
    }
}

struct Chain {
    double score = 0;
    Group lines;

    bool operator<(const Chain& other) const
    {
        if (score != other.score || lines.isEmpty())
            return score < other.score;
        return other.lines.first().line.start < lines.first().line.start;
    }
};

// The lines that count up best from the first to the last. Numbers may be missing or come twice, and each volume may begin
// anew, but all this has its price.
Chain longestChain(const Group& group)
{
    constexpr double priceOfGap = 1, priceOfRestart = 5;
    constexpr qint64 widestGap = 4;
    struct Link {
        double score = 0;
        qsizetype previous = -1;
    };
    QList<Link> links;
    // The best line with each number so far.
    QHash<qint64, qsizetype> best;
    qsizetype highest = -1;
    for (const Numbered& line : group) {
        Link link;
        const auto follow = [&](qsizetype previous, double price) {
            if (previous >= 0 && links[previous].score - price > link.score)
                link = {links[previous].score - price, previous};
        };
        for (qint64 gap = 1; gap <= widestGap; ++gap)
            follow(best.value(line.number - gap, -1), gap > 1 ? priceOfGap : 0);
        follow(best.value(line.number, -1), priceOfGap);
        if (line.number <= 1)
            follow(highest, priceOfRestart);
        link.score += line.weight;
        links.append(link);
        const qsizetype place = links.size() - 1;
        if (const auto known = best.constFind(line.number); known == best.constEnd() || links[*known].score < link.score)
            best[line.number] = place;
        if (highest < 0 || links[highest].score < link.score)
            highest = place;
    }
    Chain chain;
    for (qsizetype i = highest; i >= 0; i = links[i].previous)
        chain.lines.prepend(group[i]);
    chain.score = highest < 0 ? 0 : links[highest].score;
    return chain;
}

// Of so many it is no chance that they count up. Fewer must be all, and divide a short text.
constexpr double kManyHeadings = 8;
constexpr qsizetype kLongChapter = 10'000;

// Of lines of one form, if enough of them count up: by chance some of many do.
Chain headingsOf(Group& group)
{
    constexpr double some = 0.4, most = 0.8;
    markLists(group);
    Chain chain = longestChain(group);
    const auto alone = double(std::ranges::count(group, false, &Numbered::isListed));
    if (chain.score < (chain.score < kManyHeadings ? most : some) * alone)
        return {};
    if (chain.score < most * alone)
        return chain;
    // A number that comes twice was a mistake.
    Group lines;
    for (const Numbered& line : std::as_const(group)) {
        const bool isNext = !chain.lines.isEmpty() && line.line.start == chain.lines.first().line.start;
        if (isNext)
            chain.lines.removeFirst();
        if (isNext || (!line.isListed() && !lines.isEmpty() && std::abs(line.number - lines.last().number) <= 1))
            lines.append(line);
    }
    return {chain.score, lines};
}

// The chain that goes furthest, or several together where the author has changed the form on the way.
Chain joined(const QList<Chain>& chains)
{
    constexpr double gain = 1.1;
    Chain longest;
    Group all;
    for (const Chain& chain : chains) {
        all += chain.lines;
        longest = std::max(longest, chain);
    }
    if (all.size() == longest.lines.size())
        return longest;
    std::ranges::sort(all, {}, [](const Numbered& each) { return each.line.start; });
    const Chain together = longestChain(all);
    return together.score > std::max(gain * longest.score, kManyHeadings) ? together : longest;
}

// The number that counts a heading: the last one behind a "第", or the first.
Run countOf(QStringView line) { return nextNumber(line, std::max<qsizetype>(line.lastIndexOf(u'第'), 0)); }

// "第三卷", "卷三".
bool isVolume(QStringView line)
{
    const Run number = countOf(line);
    const QChar unit = number.end < line.size() ? line[number.end] : QChar();
    const QChar before = number.start > 0 && number.start < line.size() ? line[number.start - 1] : QChar();
    return (before == u'第' && (unit == u'卷' || unit == u'部')) || before == u'卷';
}

bool countUp(const QString& text, const QList<TextRange>& lines)
{
    constexpr double most = 0.6, few = 0.2;
    std::optional<qint64> before;
    qsizetype steps = 0, gaps = 0;
    for (const TextRange& range : lines) {
        const QStringView line = QStringView(text).sliced(range.start, range.length());
        const Run run = countOf(line);
        const qint64 number = numberAt(line, run);
        const qint64 step = before ? number - *before : 0;
        steps += step == 1;
        gaps += step > 1 && step < 10;
        before = number;
    }
    const auto all = double(lines.size() - 1);
    return steps > 0 && double(steps) >= most * all && double(gaps) <= few * all;
}

// Lines with a numeral are found in every novel. If they neither count up nor end like headings, it has none.
bool areSentences(const QString& text, const QList<TextRange>& lines)
{
    const auto isSentence = [&](TextRange range) {
        static const QString ending = u"。！？!?…～”」』，；"_qs;
        const QStringView line = QStringView(text).sliced(range.start, range.length()).trimmed();
        return !line.isEmpty() && ending.contains(line.back());
    };
    return std::ranges::count_if(lines, isSentence) * 2 > lines.size();
}

}

QList<TextRange> countingHeadings(const QString& text, const QList<TextRange>& found)
{
    constexpr double fewest = 3;
    const auto isVolumeAt = [&](TextRange range) { return isVolume(QStringView(text).sliced(range.start, range.length())); };
    const bool countsUp = countUp(text, found);
    const bool areVolumes = std::ranges::count_if(found, isVolumeAt) * 2 > found.size();
    if (countsUp && !areVolumes)
        return found;

    Chain chapters, volumes;
    Groups groups = groupsByForm(text);
    for (auto& forms : groups) {
        QList<Chain> chains;
        for (Group& group : forms) {
            const Chain chain = headingsOf(group);
            if (chain.lines.isEmpty())
                continue;
            if (isVolumeAt(chain.lines.first().line))
                volumes = std::max(volumes, chain);
            else
                chains.append(chain);
        }
        chapters = std::max(chapters, joined(chains));
    }
    qDebug().noquote() << "counting:" << chapters.lines.size() << "volumes:" << volumes.lines.size();
    const bool areFew = chapters.score < kManyHeadings;
    if (chapters.score < (areFew && text.size() > chapters.lines.size() * kLongChapter ? kManyHeadings : fewest)
        || (countsUp && chapters.lines.size() < 2 * found.size()))
        return countsUp || !areSentences(text, found) ? found : QList<TextRange>();
    QList<TextRange> headings;
    for (const Numbered& line : volumes.lines.size() > 1 ? chapters.lines + volumes.lines : chapters.lines)
        headings.append(line.line);
    std::ranges::sort(headings, {}, &TextRange::start);
    const auto [end, last] = std::ranges::unique(headings, {}, &TextRange::start);
    headings.erase(end, last);
    return headings;
}

}

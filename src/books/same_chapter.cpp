/*
 * Pairs the chapters of two lists in several passes, from the strictest key to the loosest. A pair
 * once made stays, so that a later pass fills only the gaps. Before the looser passes, Contents
 * brings both lists into reading order and extracts numbers and names, because repeated titles are
 * told apart by which of them comes first.
 */
#include "books/same_chapter.h"

#include "base/numerals.h"
#include "base/regex.h"
#include "model/headings.h"

#include <QSet>

namespace reader {

namespace {

struct Title {
    explicit Title(const QString& title)
    {
        static const Regex chapter(
            u"第\\s*([%1]+)\\s*[章节節回话話篇集折幕]|^\\s*([%1]+)(?:\\s*[章节節回话話篇集折幕、.．:：]|\\s|$)"
            "|\\b(?:chapter|episode)\\s*(\\d+)"_qs.arg(numerals),
            Regex::IgnoreCase);
        static const Regex signs(u"[\\s\\p{P}]+"_qs, Regex::Unicode);
        const auto match = chapter.match(title);
        // Only one of the three alternatives can have matched, so the joined groups are just its
        // number.
        if (match)
            number = numberOf(match->text(1) + match->text(2) + match->text(3));
        // What stands before the number goes, too: "第二卷 第1章 夜雨" has the number 1 and the name
        // "夜雨".
        name = signs.replace(match ? title.mid(match->end()) : title, QString());
    }
    // The same for "第1章 夜雨" and "第一章：夜雨".
    QString plain() const { return number ? QString::number(*number) + u' ' + name : name; }

    std::optional<double> number;
    QString name;
};

// A list of chapters as people read it.
struct Contents {
    explicit Contents(const QList<ChapterPtr>& chapters)
    {
        std::optional<double> last;
        std::optional<bool> countsDown;
        int beginnings = 0;
        for (const ChapterPtr& chapter : chapters) {
            places += places.size();
            titles += Title(chapter->title);
            const auto& number = titles.last().number;
            if (!number)
                continue;
            // A 1 right after another 1 is no new beginning: 1, 1, 2 begins once, but 1, 2, 1, 2
            // twice.
            beginnings += number == 1 && last != 1;
            // The first 1 and 2 that are neighbours among the numbered chapters decide: 3, 2, 1
            // counts down. Later volumes don't change that.
            if (!countsDown && (last == 1 || number == 1) && (last == 2 || number == 2))
                countsDown = last == 2;
            last = number;
        }
        if (countsDown.value_or(false))
            std::ranges::reverse(places);
        beginsAgain = beginnings > 1;
    }
    // For each chapter, how many up to it have a number.
    QList<double> counts() const
    {
        QList<double> counts(titles.size());
        double count = 0;
        // Indexed by the place in the list, though counted in reading order: volumes with 1, 2, 1,
        // 2 give 1, 2, 3, 4. A chapter without a number repeats the count before it.
        for (const qsizetype place : places)
            counts[place] = count += titles[place].number.has_value();
        return counts;
    }

    QList<Title> titles;
    // The first chapter's, the second one's and so on.
    QList<qsizetype> places;
    // Each volume counts from 1.
    bool beginsAgain = false;
};

}

std::optional<double> numberIn(const QString& title) { return Title(title).number; }

bool isSameList(const QList<ChapterPtr>& one, const QList<ChapterPtr>& other)
{
    return std::ranges::equal(one, other, [](const auto& a, const auto& b) { return a->url == b->url && a->title == b->title; });
}

QHash<qsizetype, qsizetype> formerPlaces(const QList<ChapterPtr>& before, const QList<ChapterPtr>& now, bool isOtherSource)
{
    QHash<qsizetype, qsizetype> former;
    QSet<qsizetype> taken;
    // Keeps the pairs one to one, whichever pass comes first. This is why the number of pairs
    // alone tells, further down, that the shorter list is used up.
    const auto take = [&](qsizetype place, qsizetype old) {
        if (old < 0 || former.contains(place) || taken.contains(old))
            return;
        former[place] = old;
        taken += old;
    };
    QHash<QString, qsizetype> known;
    // From the end, so that of equal entries the first one's place remains.
    for (qsizetype i = before.size() - 1; i >= 0; --i)
        known[before[i]->url + u' ' + before[i]->title] = i;
    for (qsizetype i = 0; i < now.size(); ++i)
        take(i, known.value(now[i]->url + u' ' + now[i]->title, -1));
    // Mostly there is nothing else than new ones.
    if (former.size() == std::min(before.size(), now.size()))
        return former;

    const Contents contentsBefore(before), contentsNow(now);
    const auto match = [&](auto keyBefore, auto keyNow) {
        QHash<Heading, qsizetype> left;
        Headings headings, headingsNow;
        // Chapters that already have a partner are counted as well; otherwise the second of two
        // equal titles would pass for the first.
        for (const qsizetype place : contentsBefore.places)
            left[headings.next(keyBefore(place))] = place;
        for (const qsizetype place : contentsNow.places) {
            const Heading heading = headingsNow.next(keyNow(place));
            // An empty key, as of a title that is only a number when names are compared, must not
            // pair anything.
            take(place, heading.first.isEmpty() ? -1 : left.value(heading, -1));
        }
    };
    const auto matchTitles = [&](auto keyOf) {
        match([&](qsizetype place) { return keyOf(*before[place], contentsBefore.titles[place]); },
            [&](qsizetype place) { return keyOf(*now[place], contentsNow.titles[place]); });
    };
    // Finds titles that are merely written in another way at the same address.
    matchTitles([](const Chapter& chapter, const Title& title) { return chapter.url + u' ' + title.plain(); });
    matchTitles([](const Chapter&, const Title& title) { return title.plain(); });
    // Finds chapters that were renumbered: "第5章 夜雨" and "第6章 夜雨" share the name.
    matchTitles([](const Chapter&, const Title& title) { return title.name; });
    // Finds those with a new title; the address comes last, after every key that has the title's
    // words.
    matchTitles([](const Chapter& chapter, const Title&) { return chapter.url; });
    // Within one source an equal number isn't enough, and such a chapter counts as new.
    if (!isOtherSource)
        return former;

    // Where only one of them counts on from volume to volume, its numbers are the other one's counts.
    const bool isCounted = contentsBefore.beginsAgain != contentsNow.beginsAgain;
    const auto numbersOf = [isCounted](const Contents& contents) {
        // With 1, 2, 1, 2 on one side and 1, 2, 3, 4 on the other, the second 1 is compared as 3.
        // Where the list stays empty, `value` below falls back to the chapter's own number.
        const QList<double> counts = isCounted && contents.beginsAgain ? contents.counts() : QList<double>();
        return [&contents, counts](qsizetype place) {
            const auto& number = contents.titles[place].number;
            return number ? QString::number(counts.value(place, *number)) : QString();
        };
    };
    match(numbersOf(contentsBefore), numbersOf(contentsNow));
    return former;
}

NewPlaces newPlaces(const QList<ChapterPtr>& before, const QList<ChapterPtr>& now, bool isOtherSource)
{
    return {fieldsOf(before), fieldsOf(now), formerPlaces(before, now, isOtherSource)};
}

}

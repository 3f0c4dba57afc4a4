#include "books/same_chapter.h"

#include "base/numerals.h"
#include "base/regex.h"
#include "model/headings.h"

namespace reader {

namespace {

// The first of them, the next one and so on: where another list has as many, they follow one another in the same order.
QList<qint64> placesOf(const QString& title, const QList<ChapterPtr>& chapters)
{
    QList<qint64> places;
    for (qsizetype i = 0; i < chapters.size(); ++i) {
        if (chapters[i]->title == title)
            places += i;
    }
    return places;
}

// What stands behind a chapter's number.
QString nameIn(const QString& title)
{
    static const Regex number(
        u"^.*第\\s*[%1]+\\s*[章节節回话話篇集折幕]|^\\s*[%1]+(?:\\s*[章节節回话話篇集折幕、.．:：]|\\s|$)"_qs.arg(numerals));
    static const Regex signs(u"[\\s\\p{P}]+"_qs, Regex::Unicode);
    return signs.replace(number.replace(title, QString()), QString());
}

struct Count {
    int volume = 0;
    // None for a notice.
    std::optional<double> number;
    bool operator==(const Count&) const = default;
};

// Where the numbers begin again, so does a volume, whether the list names it or not.
QList<Count> countsOf(const QList<ChapterPtr>& chapters)
{
    QList<Count> counts;
    counts.reserve(chapters.size());
    int volume = 0;
    double last = 0;
    for (const ChapterPtr& chapter : chapters) {
        const auto number = chapter->isVolume ? std::nullopt : numberIn(chapter->title);
        if (number && *number <= 1 && last > 2)
            ++volume;
        last = number.value_or(last);
        counts += Count {volume, number};
    }
    return counts;
}

}

std::optional<double> numberIn(const QString& title)
{
    static const Regex chapter(u"第\\s*([%1]+)\\s*[章节節回话話篇集折幕]|^\\s*([%1]+)(?:\\s*[章节節回话話篇集折幕、.．:：]|\\s|$)"
                               "|\\b(?:chapter|episode)\\s*(\\d+)"_qs.arg(numerals),
        Regex::IgnoreCase);
    const auto match = chapter.match(title);
    return match ? std::optional(numberOf(match->text(1) + match->text(2) + match->text(3))) : std::nullopt;
}

QString plainTitle(const QString& title)
{
    const auto number = numberIn(title);
    return number ? QString::number(*number) + u' ' + nameIn(title) : nameIn(title);
}

bool isNumberAlone(const QString& title) { return nameIn(title).isEmpty(); }

QHash<qsizetype, qsizetype> formerPlaces(const QList<ChapterPtr>& before, const QList<ChapterPtr>& now, bool isOtherSource)
{
    QHash<qsizetype, qsizetype> former;
    QSet<qsizetype> taken;
    const auto match = [&](auto keyOf) {
        QHash<Heading, qsizetype> known;
        Headings headings, headingsNow;
        for (qsizetype i = 0; i < before.size(); ++i)
            known[headings.next(keyOf(*before[i]))] = i;
        for (qsizetype i = 0; i < now.size(); ++i) {
            const Heading heading = headingsNow.next(keyOf(*now[i]));
            const qsizetype place = heading.first.isEmpty() || former.contains(i) ? -1 : known.value(heading, -1);
            if (place >= 0 && !taken.contains(place)) {
                former[i] = place;
                taken += place;
            }
        }
    };
    match([](const Chapter& chapter) { return chapter.url + u' ' + plainTitle(chapter.title); });
    match([](const Chapter& chapter) { return plainTitle(chapter.title); });
    match([](const Chapter& chapter) { return nameIn(chapter.title); });
    match([](const Chapter& chapter) { return chapter.url; });
    if (isOtherSource)
        match([](const Chapter& chapter) { return plainTitle(chapter.title).section(u' ', 0, 0); });
    return former;
}

qint64 sameChapter(const QList<ChapterPtr>& before, qint64 index, const QList<ChapterPtr>& now)
{
    if (index < 0 || index >= before.size() || now.isEmpty())
        return -1;
    const auto byTitle = [&](qint64 old) {
        const QList<qint64> places = placesOf(before[old]->title, now);
        if (places.size() == 1)
            return places.first();
        const QList<qint64> others = places.isEmpty() ? places : placesOf(before[old]->title, before);
        return others.size() == places.size() ? places.value(others.indexOf(old), -1) : -1;
    };
    if (const qint64 place = byTitle(index); place >= 0)
        return place;

    const QList<Count> formerCounts = countsOf(before), counts = countsOf(now);
    const auto byNumber = [&](qint64 old) {
        qint64 place = -1;
        const QString name = nameIn(before[old]->title);
        for (qsizetype i = 0; formerCounts[old].number && i < now.size(); ++i) {
            if (counts[i] != formerCounts[old])
                continue;
            // Some sites give a notice the number of the chapter before it.
            if (nameIn(now[i]->title) == name)
                return qint64(i);
            place = place < 0 ? i : place;
        }
        return place;
    };
    if (const qint64 place = byNumber(index); place >= 0)
        return place;

    constexpr qint64 farthest = 10;
    for (qint64 distance = 1; distance <= farthest; ++distance) {
        for (const qint64 step : {-distance, distance}) {
            const qint64 neighbour = index + step;
            if (neighbour < 0 || neighbour >= before.size())
                continue;
            const qint64 named = byTitle(neighbour);
            if (const qint64 place = named < 0 ? byNumber(neighbour) : named; place >= 0)
                return std::clamp<qint64>(place - step, 0, now.size() - 1);
        }
    }
    return -1;
}

}

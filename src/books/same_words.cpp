#include "books/same_words.h"

#include "books/simple_open_cc.h"

#include <algorithm>

namespace reader {

namespace {

constexpr qint64 kWords = 12;
constexpr qint64 kStep = 6;
// Beyond so much lost text the count alone has to do.
constexpr qint64 kFurthest = 2'000;
constexpr qint64 kMargin = 1'000;

qint64 nearest(QStringView text, QStringView words, qint64 place)
{
    const qint64 behind = text.indexOf(words, place);
    const qint64 before = text.first(std::clamp<qint64>(place + words.size() - 1, 0, text.size())).lastIndexOf(words);
    if (before < 0 || behind < 0)
        return std::max(before, behind);
    return behind - place < place - before ? behind : before;
}

}

BookProps::Place placeAt(const QString& chapterUrl, const QString& text, qint64 start)
{
    return {chapterUrl, start, text.mid(start, kKeptWords), text.size()};
}

qint64 foundIn(const QString& text, const BookProps::Place& place)
{
    // Whatever the chapter begins with now.
    if (place.start <= 0)
        return 0;
    if (!place.words.isEmpty() && QStringView(text).mid(place.start).startsWith(place.words))
        return place.start;
    // One of them may be converted.
    const QString before = SimpleOpenCC::comparable(place.words), now = SimpleOpenCC::comparable(text);
    const auto inText = [&](qint64 start) { return std::clamp<qint64>(start, 0, std::max<qint64>(now.size() - 1, 0)); };
    // So few words stand anywhere; at the end of the chapter its end tells.
    if (before.size() < kWords)
        return inText(
            !before.isEmpty() && place.start + before.size() >= place.length ? now.size() - before.size() : place.start);
    // Nothing has moved further than by what has come or gone.
    const qint64 reach = std::abs(place.length - now.size()) + kMargin;
    for (qint64 from = 0; from + kWords <= before.size(); from += kStep) {
        const qint64 old = place.start + from;
        const qint64 low = std::clamp<qint64>(old - reach, 0, now.size());
        const QStringView around = QStringView(now).sliced(low, std::clamp<qint64>(old + reach, low, now.size()) - low);
        const qint64 found
            = nearest(around, QStringView(before).sliced(from, kWords), std::clamp<qint64>(old - low, 0, around.size()));
        if (found < 0)
            continue;
        qint64 start = low + found;
        for (qint64 i = from; i > 0 && start > 0 && before[i - 1] == now[start - 1]; --i)
            --start;
        return start;
    }
    return inText(place.start);
}

qint64 placeOfWords(const QString& before, qint64 place, const QString& now)
{
    return foundIn(now, {{}, place, before.mid(place, kFurthest), before.size()});
}

}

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

qint64 placeOfWords(const QString& old, qint64 place, const QString& next)
{
    // One of them may be converted.
    const QString before = SimpleOpenCC::comparable(old), now = SimpleOpenCC::comparable(next);
    const qint64 end = std::min<qint64>(before.size() - kWords, place + kFurthest);
    // Nothing has moved further than by what has come or gone.
    const qint64 reach = std::abs(before.size() - now.size()) + kMargin;
    for (qint64 from = place; from <= end; from += kStep) {
        const qint64 low = std::clamp<qint64>(from - reach, 0, now.size());
        const QStringView around = QStringView(now).sliced(low, std::min<qint64>(from + reach, now.size()) - low);
        const qint64 found
            = nearest(around, QStringView(before).sliced(from, kWords), std::clamp<qint64>(from - low, 0, around.size()));
        if (found < 0)
            continue;
        qint64 start = low + found;
        for (qint64 i = from; i > place && start > 0 && before[i - 1] == now[start - 1]; --i)
            --start;
        return start;
    }
    return std::clamp<qint64>(place, 0, std::max<qint64>(now.size() - 1, 0));
}

}

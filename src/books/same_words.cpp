#include "books/same_words.h"

#include "books/simple_open_cc.h"

#include <algorithm>

namespace reader {

namespace {

constexpr qint64 kWords = 10;
constexpr qint64 kStep = 3;
constexpr qint64 kMargin = 1'000;

// What rules rarely touch: they take out blanks and put in other marks. One of two texts may be converted.
struct Letters {
    QString text;
    // Where each letter stands in the whole text.
    QList<qint64> places;
};

Letters lettersOf(const QString& text)
{
    const QString all = SimpleOpenCC::comparable(text);
    Letters letters;
    letters.text.reserve(all.size());
    letters.places.reserve(all.size());
    for (qint64 i = 0; i < all.size(); ++i) {
        if (!all[i].isLetterOrNumber())
            continue;
        letters.text += all[i];
        letters.places += i;
    }
    return letters;
}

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
    const auto inText = [&](qint64 start) { return std::clamp<qint64>(start, 0, std::max<qint64>(text.size() - 1, 0)); };
    const Letters before = lettersOf(place.words);
    // So few words stand anywhere; at the end of the chapter its end tells.
    if (before.text.size() < kWords) {
        const qint64 size = place.words.size();
        return inText(size > 0 && place.start + size >= place.length ? text.size() - size : place.start);
    }
    // Nothing has moved further than by what has come or gone.
    const qint64 reach = std::abs(place.length - text.size()) + kMargin;
    const qint64 low = std::clamp<qint64>(place.start - reach, 0, text.size());
    const Letters now = lettersOf(text.mid(low, place.start + place.words.size() + reach - low));
    for (qint64 from = 0; from + kWords <= before.text.size(); from += kStep) {
        const qint64 old = place.start + before.places[from] - low;
        const qint64 near = std::ranges::lower_bound(now.places, old) - now.places.begin();
        qint64 found = nearest(now.text, QStringView(before.text).sliced(from, kWords), near);
        if (found < 0)
            continue;
        qint64 first = from;
        for (; first > 0 && found > 0 && before.text[first - 1] == now.text[found - 1]; --first)
            --found;
        // The place begins with the marks that open the words.
        qint64 start = low + now.places[found];
        for (qint64 i = before.places[first]; i > 0 && start > 0 && text[start - 1] != u'\n'; --i) {
            if (place.words[i - 1] != text[start - 1])
                break;
            --start;
        }
        return start;
    }
    return inText(place.start);
}

WordsInBook::WordsInBook(QStringList chapters) : m_chapters(std::move(chapters))
{
    for (const QString& chapter : std::as_const(m_chapters)) {
        m_starts += m_letters.size();
        m_letters += lettersOf(chapter).text;
    }
}

std::optional<WordsInBook::Spot> WordsInBook::find(const QString& words, const QString& title, Spot near, bool isWhole) const
{
    if (near.chapter >= m_chapters.size())
        return std::nullopt;
    const qint64 old = m_starts[near.chapter] + lettersOf(m_chapters[near.chapter].left(near.start)).text.size();
    const QString all = lettersOf(words).text, opening = lettersOf(title).text;
    QStringList wanted {all};
    // The first page begins with the title, which may stand above other words by now.
    if (isWhole && all.startsWith(opening) && all.size() >= opening.size() + kWords)
        wanted += all.sliced(opening.size());
    for (const QString& letters : std::as_const(wanted)) {
        // Where some of them have changed, the longest part that is still there tells.
        for (qsizetype size = letters.size(); size > 0 && (size == letters.size() || (!isWhole && size >= kWords)); size /= 2) {
            for (qsizetype from = 0; from + size <= letters.size(); from += size) {
                const qint64 found = nearest(m_letters, QStringView(letters).sliced(from, size), old + from);
                if (found >= 0)
                    return firstOf(words, found);
            }
        }
    }
    return std::nullopt;
}

// Some of the words were found there, of which the first ones may stand in the chapter before.
WordsInBook::Spot WordsInBook::firstOf(const QString& words, qint64 found) const
{
    const qint64 chapter = std::ranges::upper_bound(m_starts, found) - m_starts.begin() - 1;
    const qint64 start = lettersOf(m_chapters[chapter]).places[found - m_starts[chapter]];
    const QString before = m_chapters.value(chapter - 1), text = before + m_chapters[chapter];
    const qint64 first = foundIn(text, {{}, before.size() + start, words, text.size()});
    return first < before.size() ? Spot {chapter - 1, first, before.size()}
                                 : Spot {chapter, first - before.size(), m_chapters[chapter].size()};
}

}

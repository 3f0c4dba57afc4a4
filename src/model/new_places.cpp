/*
 * Turns places in a former chapter list into places in the present one. The constructor works out
 * a table from former to present places, the set of former places with no chapter left, and those
 * of them that fall behind the present end. The other methods look these up, and the two `move`
 * overloads rewrite a stored place with them. With an empty `former` the table is empty too, so a
 * book that was begun isn't moved.
 */
#include "model/new_places.h"

#include "model/book_props.h"

#include <ranges>

namespace reader {

NewPlaces::NewPlaces(QList<ChapterFields> before, QList<ChapterFields> now, const QHash<qsizetype, qsizetype>& former)
    : m_before(std::move(before))
    , m_now(std::move(now))
    , m_places(m_before.size() + 1, -1)
{
    // The hash leads from now to before and is turned round here; -1 stays where no chapter came
    // through. The extra slot stands for a reader behind the last chapter.
    for (const auto& [place, known] : former.asKeyValueRange())
        m_places[known] = place;
    // Nothing tells.
    if (former.isEmpty())
        m_places.clear();
    // Before the first one that is left he comes before that, wherever it stands now.
    const auto isLeft = [](qint64 place) { return place >= 0; };
    const auto first = std::ranges::find_if(m_places, isLeft);
    qint64 next = first == m_places.end() ? 0 : std::max<qint64>(*first - 1, 0);
    qint64 last = -1;
    for (qsizetype i = 0; i < m_places.size(); ++i) {
        if (isLeft(m_places[i])) {
            // Where the chapters count the other way now, the one behind it stands before it.
            next = m_places[i] < last ? m_places[i] : m_places[i] + 1;
            last = m_places[i];
            continue;
        }
        m_gone.insert(i);
        // Former A B C D, now A C: the table starts as 0, -1, 1, -1, -1 and ends as 0, 1, 1, 1, 2.
        // B and D both land on C, but D is marked as behind the end. Just the extra slot may hold
        // the size of the present list.
        if (i < m_before.size() && next == m_now.size())
            m_behindEnd.insert(i);
        m_places[i] = i < m_before.size() ? std::min<qint64>(next, m_now.size() - 1) : next;
    }
}

QStringList NewPlaces::urlsOf(const QSet<QString>& formerUrls) const
{
    QStringList urls;
    for (qsizetype i = 0; i < m_before.size() && i < m_places.size(); ++i) {
        if (!m_gone.contains(i) && formerUrls.contains(m_before[i].url))
            urls += m_now[m_places[i]].url;
    }
    return urls;
}

bool NewPlaces::isOutside(qint64 place) const
{
    place = std::min<qint64>(place, m_before.size() - 1);
    const auto areGone = [this](qint64 begin, qint64 end) {
        return std::ranges::all_of(std::views::iota(begin, end), [this](qint64 each) { return m_gone.contains(each); });
    };
    // With 0 and 1 gone of four, 1 is outside; with 1 alone gone it isn't, since 0 and 2 are left.
    return m_gone.contains(place) && (areGone(0, place) || areGone(place, m_before.size()));
}

bool NewPlaces::move(BookFields& book) const
{
    const qint64 index = book.durChapterIndex;
    if (index < 0 || BookProps::isUntouched(book))
        return true;
    const ChapterFields former = m_before.value(index);
    auto place = BookProps::place(book);
    const bool isKnown = index < m_places.size()
        && (book.durChapterTitle.isEmpty() || book.durChapterTitle == former.title || (place && place->chapterUrl == former.url));
    // Nothing is written before this point, so a refused book stays as it was.
    if (!isKnown)
        return false;
    book.durChapterIndex = of(index);
    // The new index may equal the size of `m_now` here, so there is no chapter to look up.
    if (index == m_before.size())
        return true;
    const ChapterFields& chapter = m_now[book.durChapterIndex];
    book.durChapterTitle = chapter.title;
    if (m_gone.contains(index)) {
        book.durChapterPos = 0;
        place = BookProps::Place();
    }
    if (place) {
        place->chapterUrl = chapter.url;
        BookProps::setPlace(book, *place);
    }
    return true;
}

void NewPlaces::move(SpeechRecord& heard) const
{
    // The sets go by former places, so they are asked before the index changes.
    if (m_gone.contains(heard.chapterIdx))
        heard.progress = m_behindEnd.contains(heard.chapterIdx) ? 1 : 0;
    heard.chapterIdx = of(heard.chapterIdx);
}

}

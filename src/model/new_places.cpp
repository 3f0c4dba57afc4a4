#include "model/new_places.h"

#include "model/book_props.h"

#include <numeric>
#include <ranges>

namespace reader {

NewPlaces::NewPlaces(QList<ChapterFields> before, QList<ChapterFields> now, const QHash<qsizetype, qsizetype>& former)
    : m_before(std::move(before))
    , m_now(std::move(now))
    , m_places(m_before.size() + 1, -1)
{
    for (const auto& [place, known] : former.asKeyValueRange())
        m_places[known] = place;
    // Nothing tells.
    if (former.isEmpty())
        m_places.clear();
    // Where one list begins with the newest chapter and the other doesn't, the book's beginning stands at the former one's end.
    // What most chapters do counts: a notice may stand first in one list and last in the other.
    qsizetype backwards = 0;
    qint64 last = -1;
    for (const qint64 place : std::as_const(m_places)) {
        if (place >= 0 && last >= 0)
            backwards += place < last ? 1 : -1;
        last = place >= 0 ? place : last;
    }
    QList<qsizetype> order(m_places.size());
    std::iota(order.begin(), order.end(), 0);
    if (backwards > 0)
        std::reverse(order.begin(), order.end() - 1);
    qint64 next = 0;
    for (const qsizetype i : order) {
        if (m_places[i] >= 0) {
            next = m_places[i] + 1;
            continue;
        }
        m_gone.insert(i);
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
    if (!isKnown)
        return false;
    book.durChapterIndex = of(index);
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
    if (m_gone.contains(heard.chapterIdx))
        heard.progress = m_behindEnd.contains(heard.chapterIdx) ? 1 : 0;
    heard.chapterIdx = of(heard.chapterIdx);
}

}

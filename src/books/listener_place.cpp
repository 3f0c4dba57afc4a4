/*
 * Carries a listening position over a change of chapters: `of` reads the record and the old
 * chapters, and `moveTo` matches these with the book's new ones.
 */
#include "books/listener_place.h"

#include "books/same_chapter.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"
#include "store/speech_record_dbm.h"

namespace reader {

Task<std::optional<ListenerPlace>> ListenerPlace::of(QString bookUrl)
{
    const auto record = co_await Dbm::speechRecord().get(bookUrl);
    if (!record)
        co_return std::nullopt;
    ListenerPlace place;
    place.m_record = *record;
    place.m_chapters = co_await Dbm::chapter().gets(bookUrl);
    // An index past the list, such as 12 with 12 chapters, has no chapter to match, so those set
    // aside are taken instead.
    if (record->chapterIdx >= place.m_chapters.size()) {
        place.m_chapters.clear();
        for (const ChapterFields& chapter : co_await Dbm::chapter().getsSetAside(bookUrl))
            place.m_chapters += std::make_shared<Chapter>(chapter);
    }
    co_return place;
}

Task<> ListenerPlace::moveTo(BookPtr book) const
{
    // A copy, since the store is given the old index as well.
    SpeechRecord record = m_record;
    newPlaces(m_chapters, book->chapters).move(record);
    co_await Dbm::speechRecord().move(book->bookUrl, m_record.chapterIdx, record.chapterIdx, record.progress);
}

}

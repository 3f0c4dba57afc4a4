#include "books/listener_place.h"

#include "books/book_on_read.h"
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
    if (record->chapterIdx >= place.m_chapters.size()) {
        place.m_chapters.clear();
        for (const ChapterFields& chapter : co_await Dbm::chapter().getsSetAside(bookUrl))
            place.m_chapters += std::make_shared<Chapter>(chapter);
    }
    co_return place;
}

Task<> ListenerPlace::moveTo(BookPtr book) const
{
    const ChapterPtr chapter = m_chapters.value(m_record.chapterIdx);
    const qint64 known = chapter ? BookOnRead::placeOf(*book, chapter->url) : -1;
    Book heard;
    heard.durChapterIndex = known < 0 ? m_record.chapterIdx : known;
    heard.durChapterTitle = chapter ? chapter->title : QString();
    heard.chapters = book->chapters;
    if (chapter && known < 0)
        heard.formerPlace = {m_chapters, m_record.chapterIdx};
    BookOnRead::calibrate(heard);
    if (book->bookUrl == m_record.bookUrl)
        co_await Dbm::speechRecord().move(book->bookUrl, m_record.chapterIdx, heard.durChapterIndex, m_record.progress);
    else
        co_await Dbm::speechRecord().record(book->bookUrl, book->name, heard.durChapterIndex, 0, m_record.progress);
}

}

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
    const QList<ChapterPtr> chapters = co_await Dbm::chapter().gets(bookUrl);
    if (const ChapterPtr chapter = chapters.value(record->chapterIdx))
        place.m_chapter = *chapter;
    else
        place.m_chapter = (co_await Dbm::chapter().getsSetAside(bookUrl)).value(record->chapterIdx);
    co_return place;
}

Task<> ListenerPlace::moveTo(BookPtr book) const
{
    const qint64 known = BookOnRead::placeOf(*book, m_chapter.url);
    Book heard;
    heard.durChapterIndex = known < 0 ? m_record.chapterIdx : known;
    heard.durChapterTitle = m_chapter.title;
    heard.chapters = book->chapters;
    BookOnRead::calibrate(heard);
    if (book->bookUrl == m_record.bookUrl)
        co_await Dbm::speechRecord().move(book->bookUrl, m_record.chapterIdx, heard.durChapterIndex, m_record.progress);
    else
        co_await Dbm::speechRecord().record(book->bookUrl, book->name, heard.durChapterIndex, 0, m_record.progress);
}

}

/*
 * Keeps one place and one total of listening time for a book. Both forms of record() and copy()
 * end in write(), which updates the book's row or inserts the first one. Methods that go through
 * m_database send the event of changed() along with their write; copy() works on the caller's
 * connection and leaves that to the caller.
 */
#include "store/speech_record_dbm.h"

#include "store/book_config.h"
#include "store/chapter_dbm.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

DataChangeEvent changed() { return {{QStringLiteral("speech_record")}}; }

qint64 write(Connection& c, const QString& bookUrl, const QString& bookName, qint64 chapterIdx, qint64 duration, double progress)
{
    const auto now = QDateTime::currentMSecsSinceEpoch();
    // Adds to the stored duration within the statement, so no earlier read is needed. The name of
    // the book and the time of the first listening stay as they were.
    const auto known = c.execute("UPDATE speech_record SET chapter_idx = ?, progress = ?, duration = duration + ?, "
                                 "last_read = ? WHERE book_url = ?",
        chapterIdx, progress, duration, now, bookUrl);
    // No row was changed, so this is the first record of the book. It began when the stretch did:
    // with now at 100000 and a duration of 5000, at 95000.
    return known > 0
        ? known
        : c.insert(tables::speechRecord, SpeechRecord {bookUrl, bookName, chapterIdx, progress, now - duration, now, duration});
}

}

Task<std::optional<SpeechRecord>> SpeechRecordDbm::get(QString bookUrl) const
{
    return m_database->run([=](Connection& c) { return c.selectOne(tables::speechRecord, where("book_url = ?", bookUrl)); });
}

Task<QStringList> SpeechRecordDbm::getBookUrls() const
{
    return m_database->run([](Connection& c) { return c.column<QString>("SELECT DISTINCT book_url FROM speech_record"); });
}

Task<qint64> SpeechRecordDbm::record(QString bookUrl, QString bookName, qint64 chapterIdx, qint64 duration, double progress) const
{
    return m_database->run([=](Connection& c) { return write(c, bookUrl, bookName, chapterIdx, duration, progress); }, changed());
}

Task<qint64> SpeechRecordDbm::record(
    QString bookUrl, QString bookName, ChapterPtr chapter, qint64 duration, double progress, BookProps::Place place) const
{
    // The task gets its own copy of the chapter's fields, so later changes to the shared chapter
    // don't reach it.
    return m_database->run(
        [=, chapter = ChapterFields(*chapter)](Connection& c) {
            // One transaction, so that the words and the place are stored together or not at all.
            return c.transaction([&] {
                if (!place.words.isEmpty())
                    setConfigOf(c, bookUrl, "heard", BookProps::toJson(place));
                return write(c, bookUrl, bookName, ChapterDbm::placeOf(c, chapter), duration, progress);
            });
        },
        changed());
}

Task<qint64> SpeechRecordDbm::move(QString bookUrl, qint64 from, qint64 to, double progress) const
{
    // The old chapter number in the condition is the guard: for a move from 7 to 8, a row that has
    // gone on to 9 doesn't match, and 0 rows change.
    return m_database->execute({"UPDATE speech_record SET chapter_idx = ?, progress = ? WHERE book_url = ? AND chapter_idx = ?",
                                   to, progress, bookUrl, from},
        changed());
}

void SpeechRecordDbm::copy(Connection& c, const QString& from, const BookFields& to, const NewPlaces& places)
{
    auto heard = c.selectOne(tables::speechRecord, where("book_url = ?", from));
    if (!heard)
        return;
    // Must come before write(), which takes the chapter and progress from the moved record.
    places.move(*heard);
    // A duration of 0 moves the place without counting time: a row that the new edition has keeps
    // its total, a new one starts at 0.
    write(c, to.bookUrl, to.name, heard->chapterIdx, 0, heard->progress);
}

Task<qint64> SpeechRecordDbm::remove(QString bookUrl) const
{
    return m_database->execute({"DELETE FROM speech_record WHERE book_url = ?", bookUrl}, changed());
}

}

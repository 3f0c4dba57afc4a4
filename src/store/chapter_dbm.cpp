/*
 * Stores the chapter lists of books with the read and fetched marks of each chapter. Replacing a
 * list is the large step: the member replaceAll matches new rows to old ones by their former
 * addresses, lets the static one swap the rows, and then takes the reading place, the listening
 * place and the bookmarks along, all in one transaction. Stored indexes may have gaps, so gets
 * numbers the chapters anew and placeOf counts rows. The calls that mark a single chapter change
 * the caller's object first and then the row, and pass a ReadEvent.
 */
#include "store/chapter_dbm.h"

#include "base/events.h"
#include "model/book_props.h"
#include "model/speech_record.h"
#include "store/bookmark_dbm.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {
// Whoever is in the book stays in the same chapter.
void moveAll(Connection& c, const QString& bookUrl, const NewPlaces& places)
{
    constexpr auto damaged = Connection::Damaged::skip;
    const auto ofBook = where("book_url = ?", bookUrl);
    const auto listened = c.select(tables::speechRecord, ofBook, damaged);
    for (BookFields& book : c.select(tables::books, ofBook, damaged)) {
        // What was heard is looked up with the progress of the speech record, so without such a
        // record there is nothing to carry over.
        auto words = listened.isEmpty() ? std::nullopt : BookProps::heard(book, listened.first().progress);
        // What was heard last knows its chapter by the address.
        if (words) {
            // If the chapter has no address in the new list, value(0) gives an empty one.
            words->chapterUrl = places.urlsOf({words->chapterUrl}).value(0);
            BookProps::setHeard(book, *words);
        }
        // The move stands first in the condition so that it runs in any case; the words alone are
        // also reason enough to write. Only the four columns named here are updated, and the rest
        // of the book's row stays as stored.
        if (places.move(book) || words) {
            c.update(tables::books,
                partOf<&BookFields::durChapterIndex, &BookFields::durChapterPos, &BookFields::durChapterTitle,
                    &BookFields::readConfig>(book),
                ofBook);
        }
    }
    for (SpeechRecord& heard : c.select(tables::speechRecord, ofBook, damaged)) {
        places.move(heard);
        c.update(tables::speechRecord, partOf<&SpeechRecord::chapterIdx, &SpeechRecord::progress>(heard), ofBook);
    }
    // The bookmarks are all read before the first is moved, and places.of gets the index from the
    // old list.
    BookmarkDbm::move(c, c.select(tables::bookmarks, ofBook, damaged),
        [&](const Bookmark& bookmark) { return places.of(bookmark.chapterIndex); });
}

// The same for a book that was restored without its chapters: a bookmark has the title of its own, the listener its address.
void findAll(Connection& c, const QString& bookUrl)
{
    constexpr auto damaged = Connection::Damaged::skip;
    const auto ofBook = where("book_url = ?", bookUrl);
    BookmarkDbm::move(c, c.select(tables::bookmarks, ofBook, damaged), [&](const Bookmark& bookmark) {
        // Titles may repeat, so the nearest chapter wins: for a bookmark at index 12 with its
        // title at 3 and 10, the distances are 9 and 2, and it goes to 10. If no chapter has the
        // title, the bookmark keeps its index.
        const Sql nearest("SELECT \"index\" FROM chapters WHERE book_url = ? AND title = ? ORDER BY abs(\"index\" - ?)", bookUrl,
            bookmark.chapterName, bookmark.chapterIndex);
        return c.value<qint64>(nearest).value_or(bookmark.chapterIndex);
    });
    const auto listened = c.select(tables::speechRecord, ofBook, damaged);
    for (const BookFields& book : c.select(tables::books, ofBook, damaged)) {
        // Words from elsewhere say nothing of where listening stopped.
        const auto heard = listened.isEmpty() ? std::nullopt : BookProps::heard(book, listened.first().progress);
        // If no chapter has the address, the join finds no row and chapter_idx stays as it was.
        if (heard) {
            c.execute("UPDATE speech_record SET chapter_idx = \"index\" FROM chapters WHERE speech_record.book_url = ?1 "
                      "AND chapters.book_url = ?1 AND url = ?2",
                bookUrl, heard->chapterUrl);
        }
    }
}

QSet<QString> readUrls(Connection& c, const QString& bookUrl)
{
    const auto read = c.column<QString>({"SELECT url FROM chapters WHERE book_url = ? AND is_read = 1", bookUrl});
    return {read.begin(), read.end()};
}
}

Task<QList<ChapterPtr>> ChapterDbm::gets(QString bookUrl) const
{
    return m_database->run([=](Connection& c) {
        // Older versions have numbered those below zero that belonged to a former file.
        const auto chapters
            = c.select<Chapter>(tables::chapters, where("book_url = ? AND \"index\" >= 0 ORDER BY \"index\"", bookUrl));
        // Stored lists may have gaps, where chapters with the same address stood.
        for (qsizetype i = 0; i < chapters.size(); ++i)
            chapters[i]->index = i;
        // Rows stored at 0, 1 and 3 come out as 0, 1 and 2. Only the loaded objects change; the
        // table keeps its numbers.
        return chapters;
    });
}

Task<ChapterPtr> ChapterDbm::get(QString bookUrl, QString url) const
{
    return m_database->run(
        [=](Connection& c) { return c.selectOne<Chapter>(tables::chapters, where("book_url = ? AND url = ?", bookUrl, url)); });
}

Task<QStringList> ChapterDbm::getBookUrls() const
{
    return m_database->run([](Connection& c) { return c.column<QString>("SELECT DISTINCT book_url FROM chapters"); });
}

Task<qint64> ChapterDbm::placeOf(ChapterPtr chapter) const
{
    return m_database->run([chapter = ChapterFields(*chapter)](Connection& c) { return placeOf(c, chapter); });
}

qint64 ChapterDbm::placeOf(Connection& c, const ChapterFields& chapter)
{
    const auto index
        = c.value<qint64>({"SELECT \"index\" FROM chapters WHERE book_url = ? AND url = ?", chapter.bookUrl, chapter.url});
    // A chapter that is not stored has no rows to count, so its own index has to do.
    if (!index)
        return chapter.index;
    // Stored lists may have gaps.
    const Sql before("SELECT COUNT(*) FROM chapters WHERE book_url = ? AND \"index\" < ?", chapter.bookUrl, *index);
    // Counts the rows in front: with rows at 0, 1 and 3, the chapter stored at 3 has the place 2,
    // which is the index that gets gives it.
    return c.value<qint64>(before).value_or(0);
}

Task<> ChapterDbm::upsertAll(QList<ChapterPtr> chapters) const
{
    // Rows that the list does not mention stay, unlike in replaceAll.
    return m_database->run([rows = fieldsOf(chapters)](Connection& c) { c.insertOrReplace(tables::chapters, rows); });
}

Task<> ChapterDbm::replaceAll(QString bookUrl, QList<ChapterPtr> chapters, QHash<QString, QString> formerUrls) const
{
    return m_database->run(
        [=, rows = fieldsOf(chapters)](Connection& c) mutable {
            c.transaction([&] {
                // Must be read before the rows are swapped, as the old list is gone from the table
                // afterwards.
                const auto before
                    = c.select(tables::chapters, where("book_url = ? ORDER BY \"index\"", bookUrl), Connection::Damaged::skip);
                QHash<QString, qsizetype> known;
                for (qsizetype i = 0; i < before.size(); ++i)
                    known[before[i].url] = i;
                QSet<QString> urls;
                for (const ChapterFields& chapter : rows)
                    urls += chapter.url;
                // Leads from a position in the new list to the one in the old list. If x is put in
                // front of a and b, and these keep their addresses, it holds 1 to 0 and 2 to 1,
                // and x has no entry.
                QHash<qsizetype, qsizetype> former;
                for (qsizetype i = 0; i < rows.size(); ++i) {
                    const QString url = formerUrls.value(rows[i].url);
                    if (!known.contains(url))
                        continue;
                    // The fetched mark comes along under the condition by which
                    // ChapterContentDbm::follow moves a text: the address is the same, or no
                    // chapter of the new list uses the former one. Otherwise the mark would
                    // promise a text that did not come along. The larger value wins, so a mark set
                    // in either list survives.
                    former[i] = known[url];
                    // The whole book may be on its way into the cache meanwhile.
                    if (url == rows[i].url || !urls.contains(url))
                        rows[i].isGain = std::max(rows[i].isGain, before[former[i]].isGain);
                }
                // The new rows have to be in the table before findAll runs, because it looks up
                // titles and addresses there.
                replaceAll(c, bookUrl, rows, formerUrls);
                // With at least one match, the places move along. Without any old rows, they are
                // searched for by title and address. If there were old rows but none matches, the
                // places are left as they are.
                if (!former.isEmpty())
                    moveAll(c, bookUrl, NewPlaces(before, rows, former));
                else if (before.isEmpty())
                    findAll(c, bookUrl);
            });
        },
        ChaptersEvent {bookUrl});
}

void ChapterDbm::replaceAll(
    Connection& c, const QString& bookUrl, QList<ChapterFields> chapters, const QHash<QString, QString>& formerUrls)
{
    // Whoever loaded the list may not know what was read in another view meanwhile.
    const QSet<QString> read = readUrls(c, bookUrl);
    // The mark is looked up under the former address, so even a chapter whose address has not
    // changed needs its entry in formerUrls to get its stored mark back.
    for (ChapterFields& chapter : chapters)
        chapter.isRead = chapter.isRead || read.contains(formerUrls.value(chapter.url));
    // The marks had to be collected before this, since they go with the rows.
    c.execute("DELETE FROM chapters WHERE book_url = ?", bookUrl);
    c.insertOrReplace(tables::chapters, chapters);
}

void ChapterDbm::copyRead(Connection& c, const QString& from, const QString& to, const NewPlaces& places)
{
    // Only sets marks: what is already read in the target edition stays read.
    c.execute("UPDATE chapters SET is_read = 1 WHERE book_url = ? AND url IN ?", to, places.urlsOf(readUrls(c, from)));
}

Task<qint64> ChapterDbm::remove(QString bookUrl) const
{
    if (bookUrl.isEmpty())
        co_return 0;
    co_return co_await m_database->execute({"DELETE FROM chapters WHERE book_url = ?", bookUrl});
}

Task<bool> ChapterDbm::read(ChapterPtr chapter) const
{
    // The object is marked before the write and stays so when no row has the address; the result
    // is false then.
    chapter->isRead = 1;
    co_return co_await m_database->execute({"UPDATE chapters SET is_read = 1 WHERE url = ?", chapter->url},
        ReadEvent {.boolUrl = chapter->bookUrl, .chapterUrls = {chapter->url}, .read = 1})
        > 0;
}

Task<bool> ChapterDbm::gain(ChapterPtr chapter) const
{
    chapter->isGain = 1;
    // The lambda gets its own copy of the address and does not need the chapter object.
    co_return co_await m_database->runTogether(
        [url = chapter->url](Connection& c) { return c.execute("UPDATE chapters SET is_gain = 1 WHERE url = ?", url); },
        ReadEvent {.boolUrl = chapter->bookUrl, .chapterUrls = {chapter->url}, .gain = 1})
        > 0;
}

Task<bool> ChapterDbm::removeGain(ChapterPtr chapter) const
{
    // Without its text the chapter counts as unread too, in the object, the row and the event
    // alike.
    chapter->isGain = 0;
    chapter->isRead = 0;
    co_return co_await m_database->execute({"UPDATE chapters SET is_gain = 0, is_read = 0 WHERE url = ?", chapter->url},
        ReadEvent {.boolUrl = chapter->bookUrl, .chapterUrls = {chapter->url}, .read = 0, .gain = 0})
        > 0;
}

Task<qint64> ChapterDbm::updateGains(BookPtr book, QMap<QString, bool> gains) const
{
    QStringList fetched;
    QStringList missing;
    for (const auto& chapter : book->chapters) {
        // An address that is not in gains gives false, so chapters without a stored text end up
        // among the missing ones.
        chapter->isGain = gains.value(chapter->url);
        (chapter->isGain ? fetched : missing) += chapter->url;
    }
    return m_database->run(
        [=](Connection& c) {
            // Both updates take effect together. The sum counts every row found by its address,
            // also those that had the right mark before.
            return c.transaction([&] {
                return c.execute("UPDATE chapters SET is_gain = 1 WHERE url IN ?", fetched)
                    + c.execute("UPDATE chapters SET is_gain = 0 WHERE url IN ?", missing);
            });
        },
        ReadEvent {.boolUrl = book->bookUrl, .chapterUrls = gains.keys()});
}

}

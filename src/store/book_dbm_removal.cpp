/*
 * Takes books off the shelf or out of the reading history, deletes those that are then in neither,
 * and clears away rows left behind by books that are gone. The public methods change the rows in
 * books first, and cleanUp then has removeUnlinks delete what has lost both places. Deletion goes
 * in batches: the library database in one transaction, then the texts in the content database,
 * then the files if asked for. What a failure leaves between the two databases is found later by
 * removeUnlinkDatas, which compares the linked tables with books.
 */
#include "store/book_dbm.h"

#include "base/my_progress.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/quarantine.h"
#include "store/reader_database.h"
#include "store/tables.h"
#include "store/undo.h"

#include <QElapsedTimer>
#include <QSet>

namespace reader {

using namespace store;

namespace {

QStringList urlsOf(const BookDbm::Books& books)
{
    QStringList urls;
    for (const auto& book : books)
        urls += book->bookUrl;
    return urls;
}

// Runs inside the transaction of deleteSome, so these rows and the book rows go together or not at
// all. The content database can't share that transaction and has its own step.
void removeFromData(Connection& c, const QStringList& urls)
{
    // Some databases hold chapters of no book.
    c.execute("DELETE FROM chapters WHERE book_url IN ? AND book_url <> ''", urls);
    c.execute("DELETE FROM bookmarks WHERE book_url IN ?", urls);
    c.execute("DELETE FROM cache_book WHERE book_url IN ?", urls);
    c.execute("DELETE FROM speech_record WHERE book_url IN ?", urls);
}

void fireRemoved()
{
    Event::bus().fire(BookmarkEvent {});
    Event::bus().fire(CacheBookEvent {});
    Event::bus().fire(DataChangeEvent {{QStringLiteral("speech_record")}});
}

// Takes a moment for each job, so that a reader who opens a chapter meanwhile needn't wait for all of them.
qsizetype removeSomeTexts(Connection& c, const QStringList& urls)
{
    // In milliseconds. The clock is read before each book, so a job overruns by the time its last
    // book takes.
    constexpr qint64 moment = 100;
    QElapsedTimer time;
    time.start();
    return c.transaction([&] {
        qsizetype done = 0;
        while (done < urls.size() && time.elapsed() < moment) {
            // An empty address counts as done though nothing is removed for it; otherwise the
            // caller would hand it in again without end.
            const QString& url = urls[done++];
            if (!url.isEmpty())
                ChapterContentDbm::removeBooks(c, {url});
        }
        return done;
    });
}

Task<> removeFromContent(QStringList urls)
{
    const auto content = Dbm::contentDatabase();
    // The loop advances by what a job managed: if the first of 120 addresses takes 40, the next
    // job starts at the 41st. A job that got through none is simply repeated.
    for (qsizetype done = 0; done < urls.size();)
        done += co_await content->run([rest = urls.mid(done)](Connection& c) { return removeSomeTexts(c, rest); });
    co_await content->execute({"DELETE FROM readRecord WHERE book_url IN ?", urls});
}

void removeOrphans(Connection& c, const QByteArray& table, const QStringList& urls, const std::weak_ptr<MyProgress>& step)
{
    constexpr qsizetype atOnce = 50;
    for (qsizetype done = 0; done < urls.size(); done += atOnce) {
        // Table names can't be bound as parameters, so the name is joined into the statement; it
        // comes from the fixed list in tablesOfBooks.
        if (table == tables::chapterContents.name)
            ChapterContentDbm::removeBooks(c, urls.mid(done, atOnce));
        else
            c.execute({"DELETE FROM " + table + " WHERE book_url IN ?", urls.mid(done, atOnce)});
        // The weak pointer lets a late update do nothing once the progress is gone. With 120
        // addresses the values are 0.42, 0.83 and 1, the last cut down from 1.25.
        post([step, value = std::min(1.0, double(done + atOnce) / double(urls.size()))] {
            if (const auto shown = step.lock())
                shown->setValue(value);
        });
    }
}

Task<BookDbm::Books> deleteSome(std::shared_ptr<Database> database, Sql which)
{
    const auto books = co_await database->run([=](Connection& c) {
        return c.transaction([&] {
            // Read before the deletion and with the same condition in the same transaction, so the
            // result is exactly what went. The addresses and files are still needed afterwards.
            const auto books = c.select<Book>(tables::books, where(which));
            removeFromData(c, urlsOf(books));
            c.delete_(tables::books, where(which));
            return books;
        });
    });
    // The books are gone, whatever becomes of their texts: what stays goes when the library is put in order.
    try {
        if (!books.isEmpty())
            co_await removeFromContent(urlsOf(books));
    } catch (...) {
        printFailure(QStringLiteral("removing the texts of removed books"), std::current_exception());
    }
    co_return BookDbm::Books(books);
}

Task<> deleteFiles(BookDbm::Books books)
{
    for (const auto& book : books) {
        // Caught for each book, so that one file that can't be deleted doesn't keep the others
        // from their turn.
        try {
            if (BookDbm::deleteLocalFile)
                co_await BookDbm::deleteLocalFile(book);
        } catch (...) {
            qWarning().noquote() << "--> a deleted book's file stays:" << currentErrorText();
        }
    }
}

// Deletes these books and all that belongs to them. Each commit waits for the disk: some books share one. Returns how many went.
Task<qint64> deleteBooks(std::shared_ptr<Database> database, Sql condition, bool withFiles, BookDbm::Report report)
{
    constexpr qsizetype atOnce = 50;
    const QStringList urls = co_await database->run(
        [=](Connection& c) { return QStringList(c.column<QString>(Sql("SELECT book_url FROM books") + where(condition))); });
    if (urls.isEmpty())
        co_return 0;
    // Set up after the empty check, so nothing is announced when no book matched. It also runs
    // when a later batch throws, since earlier batches are already committed.
    const auto tell = qScopeGuard([] {
        fireRemoved();
        Dbm::giveBackSpace();
    });
    qint64 count = 0;
    for (qsizetype done = 0; done < urls.size(); done += atOnce) {
        if (report)
            report(double(done) / double(urls.size()));
        const QStringList some = urls.mid(done, atOnce);
        if (BookDbm::endLoads)
            BookDbm::endLoads(some);
        // The condition is asked again with each batch: a book put back on the shelf since the
        // addresses were collected no longer matches removeUnlinks and stays.
        const auto books = co_await deleteSome(database, allOf({condition, {"book_url IN ?", some}}));
        if (withFiles)
            co_await deleteFiles(books);
        count += books.size();
    }
    co_return count;
}

// A table whose rows name their book.
struct LinkedTable {
    const char* step;
    const char* name;
    std::shared_ptr<Database> database;
    // Leaves alone what it holds under the empty address.
    bool keepsUnnamed = false;
    // How large the rows of some books are, where that counts.
    const char* size = nullptr;
};

// Each entry names the database that holds its table. The order is also that of the progress
// steps, which removeUnlinkDatas matches by index.
std::vector<LinkedTable> tablesOfBooks(const std::shared_ptr<Database>& data)
{
    const std::shared_ptr<Database> content = Dbm::contentDatabase();
    return {
        {"unlink_chapter", "chapters", data, true,
            "SELECT sum(length(url) + length(title) + length(variable)) FROM chapters WHERE book_url IN ? AND book_url <> ''"},
        {"unlink_content", "chapter_contents", content, true,
            "SELECT sum(length(CAST(content AS BLOB)) + length(CAST(pure_content AS BLOB))) FROM chapter_contents "
            "WHERE book_url IN ? AND book_url <> ''"},
        {"unlink_bookmark", "bookmarks", data},
        {"unlink_cacheBook", "cache_book", data},
        {"unlink_speechRecord", "speech_record", data},
        {"unlink_readRecord", "readRecord", content},
    };
}

// The books that the table names and that aren't in the library.
Task<QStringList> orphansOf(std::shared_ptr<Database> data, LinkedTable table)
{
    // Grouping yields an address once however many rows it has. The library is asked second, so a
    // book added in between is not taken for an orphan.
    const auto held = co_await table.database->run([name = QByteArray(table.name)](Connection& c) {
        return c.column<QString>("SELECT book_url FROM " + name + " GROUP BY book_url");
    });
    co_return co_await data->run([held](Connection& c) {
        // A library without books may be a new one in place of another, which comes back out of a backup.
        return c.exists(tables::books)
            ? QStringList(c.column<QString>({"SELECT value FROM ? WHERE value NOT IN (SELECT book_url FROM books)", held}))
            : QStringList();
    });
}

// The books have left the shelf or the history, whatever becomes of their data: what stays goes with the next removal.
Task<> cleanUp(BookDbm books, BookDbm::Report report = {})
{
    // The change to the shelf or history is already stored. An exception passed on from here would
    // make the callers' undo set the objects back although the rows have changed.
    try {
        co_await books.removeUnlinks(report);
    } catch (...) {
        printFailure(QStringLiteral("removing the data of removed books"), std::current_exception());
    }
}

}

Task<qint64> BookDbm::removeShelf(BookPtr book) const
{
    // Covers the two fields that removeShelves leaves alone in the object; that method has its own
    // undo for shelf.
    const Undo<&BookFields::group, &BookFields::customTag> undo(Books {book});
    book->group = 0;
    book->customTag.clear();
    return undo.ifFails(removeShelves({book}));
}

Task<qint64> BookDbm::removeShelf2(QString bookUrl) const { return removeShelves2({bookUrl}); }

Task<qint64> BookDbm::removeShelves(Books books, Report report) const
{
    const Undo<&BookFields::shelf> undo(books);
    QStringList urls;
    for (const auto& book : books) {
        book->shelf = false;
        urls += book->bookUrl;
    }
    return undo.ifFails(removeShelves2(urls, report));
}

Task<qint64> BookDbm::removeShelves2(QStringList bookUrls, Report report) const
{
    // A copy, because the coroutine goes on after a wait and the object it was called on may be
    // gone by then.
    const auto self = *this;
    // The reading time stays, so a book that still has a place in the history survives the
    // cleanup.
    const auto count = co_await m_database->execute(
        {"UPDATE books SET shelf = 0, \"group\" = 0, custom_tag = '' WHERE book_url IN ?", bookUrls});
    co_await cleanUp(self, report);
    Event::bus().fire(ShelfEvent {bookUrls});
    co_return count;
}

Task<qint64> BookDbm::removeHistory(BookPtr book) const
{
    const Undo<&BookFields::durChapterTime> undo(Books {book});
    book->durChapterTime = 0;
    return undo.ifFails(removeHistories2({book->bookUrl}));
}

Task<qint64> BookDbm::removeHistory2(QString bookUrl) const { return removeHistories2({bookUrl}); }

Task<qint64> BookDbm::removeHistories2(QStringList bookUrls) const
{
    const auto self = *this;
    const auto count = co_await m_database->execute(
        {"UPDATE books SET dur_chapter_time = 0 WHERE book_url IN ?", bookUrls}, ShelfEvent {bookUrls});
    co_await cleanUp(self);
    co_return count;
}

// Both conditions must hold: a shelved book with time 0 stays, as does an unshelved one with a
// reading time. Files are left where they are.
Task<qint64> BookDbm::removeUnlinks(Report report) const
{
    return deleteBooks(m_database, "shelf = 0 AND dur_chapter_time = 0", false, report);
}

// Deletes whatever the shelf and history say, and the books' files too.
Task<qint64> BookDbm::deleteAll(QStringList bookUrls, Report report) const
{
    // Some books may be gone when it fails.
    const auto tell = qScopeGuard([=] { Event::bus().fire(ShelfEvent {bookUrls}); });
    co_return co_await deleteBooks(m_database, {"book_url IN ?", bookUrls}, true, report);
}

// While either database answers yes, unlinked reports nothing and removeUnlinkDatas deletes
// nothing. The second is asked only when the first says no.
Task<bool> BookDbm::isSetAside() const
{
    const auto content = Dbm::contentDatabase();
    co_return co_await m_database->run(hasSetAside) || co_await content->run(hasSetAside);
}

Task<BookDbm::Removable> BookDbm::unlinked() const
{
    const std::shared_ptr<Database> data = m_database;
    Removable found;
    if (co_await isSetAside())
        co_return found;
    // A set, so that a book with rows in several tables counts once, while the sizes of its tables
    // add up.
    QSet<QString> books;
    for (const auto& table : tablesOfBooks(data)) {
        const QStringList urls = co_await orphansOf(data, table);
        books.unite({urls.begin(), urls.end()});
        if (!urls.isEmpty() && table.size)
            found.size
                += co_await table.database->run([=](Connection& c) { return c.value<qint64>({table.size, urls}).value_or(0); });
    }
    books.remove(QString());
    found.books = books.size();
    co_return found;
}

Task<qint64> BookDbm::removeUnlinkDatas(std::shared_ptr<MyProgress> progress) const
{
    const std::shared_ptr<Database> data = m_database;
    const auto tables = tablesOfBooks(data);
    std::vector<std::shared_ptr<MyProgress>> steps;
    for (const auto& table : tables)
        steps.push_back(progress->addChild(std::make_shared<MyProgress>(QString::fromLatin1(table.step), 1000)));

    const bool isHeld = co_await isSetAside();
    qint64 count = 0;
    for (std::size_t i = 0; i < tables.size(); ++i) {
        const auto& table = tables[i];
        // Asked for anew, so that a book added since the start keeps its data.
        auto orphans = isHeld ? QStringList() : co_await orphansOf(data, table);
        // Adds up addresses per table: one found in three tables counts three times here, unlike
        // in unlinked.
        count += orphans.size();
        if (table.keepsUnnamed)
            orphans.removeAll(QString());
        if (!orphans.isEmpty())
            co_await table.database->run([name = QByteArray(table.name), orphans, step = std::weak_ptr(steps[i])](
                                             Connection& c) { c.transaction([&] { removeOrphans(c, name, orphans, step); }); });
        steps[i]->setValue(1);
    }
    if (count > 0)
        fireRemoved();
    co_return count;
}

}

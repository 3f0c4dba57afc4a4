#include "store/book_dbm.h"

#include "base/my_progress.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "store/tables.h"
#include "store/undo.h"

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

// A job for each book, so that a reader who opens a chapter meanwhile needn't wait for all of them.
Task<> removeFromContent(QStringList urls)
{
    for (const QString& url : urls)
        co_await Dbm::content().removeBook(url);
    co_await Dbm::contentDatabase()->execute({"DELETE FROM readRecord WHERE book_url IN ?", urls});
    fireRemoved();
}

void removeOrphans(Connection& c, const QByteArray& table, const QStringList& urls, const std::weak_ptr<MyProgress>& step)
{
    constexpr qsizetype atOnce = 50;
    for (qsizetype done = 0; done < urls.size(); done += atOnce) {
        if (table == tables::chapterContents.name)
            ChapterContentDbm::removeBooks(c, urls.mid(done, atOnce));
        else
            c.execute({"DELETE FROM " + table + " WHERE book_url IN ?", urls.mid(done, atOnce)});
        post([step, value = std::min(1.0, double(done + atOnce) / double(urls.size()))] {
            if (const auto shown = step.lock())
                shown->setValue(value);
        });
    }
}

// Deletes these books and all that belongs to them, and gives them back.
Task<BookDbm::Books> deleteBooks(std::shared_ptr<Database> database, Sql condition)
{
    const QStringList urls = co_await database->run(
        [=](Connection& c) { return QStringList(c.column<QString>(Sql("SELECT book_url FROM books") + where(condition))); });
    if (urls.isEmpty())
        co_return {};
    if (BookDbm::endLoads)
        BookDbm::endLoads(urls);
    const Sql same = allOf({condition, {"book_url IN ?", urls}});
    const auto books = co_await database->run([=](Connection& c) {
        return c.transaction([&] {
            const auto books = c.select<Book>(tables::books, where(same));
            removeFromData(c, urlsOf(books));
            c.delete_(tables::books, where(same));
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

// The books have left the shelf or the history, whatever becomes of their data: what stays goes with the next removal.
Task<> cleanUp(BookDbm books)
{
    try {
        co_await books.removeUnlinks();
    } catch (...) {
        printFailure(QStringLiteral("removing the data of removed books"), std::current_exception());
    }
}

}

Task<qint64> BookDbm::removeShelf(BookPtr book) const
{
    const Undo<&BookFields::group, &BookFields::customTag> undo(Books {book});
    book->group = 0;
    book->customTag.clear();
    return undo.ifFails(removeShelves({book}));
}

Task<qint64> BookDbm::removeShelf2(QString bookUrl) const { return removeShelves2({bookUrl}); }

Task<qint64> BookDbm::removeShelves(Books books) const
{
    const Undo<&BookFields::shelf> undo(books);
    QStringList urls;
    for (const auto& book : books) {
        book->shelf = false;
        urls += book->bookUrl;
    }
    return undo.ifFails(removeShelves2(urls));
}

Task<qint64> BookDbm::removeShelves2(QStringList bookUrls) const
{
    const auto self = *this;
    const auto count = co_await m_database->execute(
        {"UPDATE books SET shelf = 0, \"group\" = 0, custom_tag = '' WHERE book_url IN ?", bookUrls});
    co_await cleanUp(self);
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

Task<qint64> BookDbm::removeUnlinks() const
{
    const auto books = co_await deleteBooks(m_database, "shelf = 0 AND dur_chapter_time = 0");
    co_return books.size();
}

Task<qint64> BookDbm::deleteAll(QStringList bookUrls) const
{
    const auto books = co_await deleteBooks(m_database, {"book_url IN ?", bookUrls});
    for (const auto& book : books) {
        if (!deleteLocalFile)
            break;
        try {
            co_await deleteLocalFile(book);
        } catch (...) {
            qWarning().noquote() << "--> a deleted book's file stays:" << currentErrorText();
        }
    }
    Event::bus().fire(ShelfEvent {bookUrls});
    co_return books.size();
}

Task<qint64> BookDbm::removeUnlinkDatas(std::shared_ptr<MyProgress> progress) const
{
    struct Table {
        const char* step;
        const char* name;
        std::shared_ptr<Database> database;
        // Leaves alone what it holds under the empty address.
        bool keepsUnnamed = false;
    };
    const std::shared_ptr<Database> data = m_database;
    const std::shared_ptr<Database> content = Dbm::contentDatabase();
    const std::vector<Table> tables {
        {"unlink_chapter", "chapters", data, true},
        {"unlink_content", "chapter_contents", content, true},
        {"unlink_bookmark", "bookmarks", data},
        {"unlink_cacheBook", "cache_book", data},
        {"unlink_speechRecord", "speech_record", data},
        {"unlink_readRecord", "readRecord", content},
    };
    std::vector<std::shared_ptr<MyProgress>> steps;
    for (const auto& table : tables)
        steps.push_back(progress->addChild(std::make_shared<MyProgress>(QString::fromLatin1(table.step), 1000)));

    qint64 count = 0;
    for (std::size_t i = 0; i < tables.size(); ++i) {
        const auto& table = tables[i];
        const auto held = co_await table.database->run([name = QByteArray(table.name)](Connection& c) {
            return c.column<QString>("SELECT book_url FROM " + name + " GROUP BY book_url");
        });
        // Asked for anew, so that a book added since the start keeps its data.
        auto orphans = co_await data->run([held](Connection& c) {
            // A library that was set aside as damaged may come back out of a backup: what belongs to its books waits for them.
            return c.exists(tables::books)
                ? c.column<QString>({"SELECT value FROM ? WHERE value NOT IN (SELECT book_url FROM books)", held})
                : QList<QString>();
        });
        count += orphans.size();
        if (table.keepsUnnamed)
            orphans.removeAll(QString());
        co_await table.database->run([name = QByteArray(table.name), orphans, step = std::weak_ptr(steps[i])](
                                         Connection& c) { c.transaction([&] { removeOrphans(c, name, orphans, step); }); });
        steps[i]->setValue(1);
    }
    if (count > 0)
        fireRemoved();
    co_return count;
}

}

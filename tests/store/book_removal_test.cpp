/*
 * Checks what remains of a book after it leaves the shelf, the history or the library, and what
 * the clean-ups of old texts and ownerless data may take. addBook() writes the book's row, and
 * addData() puts one row for it into each of six tables in two databases. leftOf() then sums up in
 * a few words what is still there, and the tests compare that text. Clean-ups are run after
 * expired() or unlinked() has forecast their work, so forecast and result are checked against each
 * other.
 */
#include "store/library.h"

#include "base/book_family.h"
#include "base/my_progress.h"
#include "model/bookmark.h"
#include "model/cache_book.h"
#include "model/chapter_content.h"
#include "model/read_record.h"
#include "model/speech_record.h"
#include "store/book_dbm.h"
#include "store/cache_book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/tables.h"

using namespace reader;
using namespace reader::store;

namespace {

constexpr qint64 kDay = 86'400'000;

// kDay makes this a 64-bit product: 31 days are 2,678,400,000 ms, more than a 32-bit int holds.
qint64 daysAgo(int days) { return QDateTime::currentMSecsSinceEpoch() - days * kDay; }

// For each book one row in every table that holds something of it.
void addData(const QStringList& urls)
{
    QList<ChapterFields> chapters;
    QList<Bookmark> bookmarks;
    QList<CacheBookFields> jobs;
    QList<SpeechRecord> listening;
    QList<ChapterContent> texts;
    QList<ReadRecord> reading;
    for (const auto& url : urls) {
        // isGain is set for the only chapter, so the book counts as completely stored until a test
        // resets it.
        chapters += ChapterFields {.url = "1", .bookUrl = url, .isGain = 1};
        bookmarks.emplaceBack().bookUrl = url;
        jobs.emplaceBack().bookUrl = url;
        listening.emplaceBack().bookUrl = url;
        texts += ChapterContent {.bookUrl = url, .content = "text"};
        reading.emplaceBack().bookUrl = url;
    }
    // The rows lie in two databases, so they take two runs. No row goes into books here, which is
    // why withoutBook() can use this function alone to make data without an owner.
    runNow(*Dbm::dataDatabase(), [&](Connection& c) {
        c.insert(tables::chapters, chapters);
        c.insert(tables::bookmarks, bookmarks);
        c.insert(tables::cacheBook, jobs);
        c.insert(tables::speechRecord, listening);
    });
    runNow(*Dbm::contentDatabase(), [&](Connection& c) {
        c.insert(tables::chapterContents, texts);
        c.insert(tables::readRecord, reading);
    });
}

// A readTime of 0 means never read. With shelf false as well, the book belongs to neither shelf
// nor history but still has its row.
BookPtr addBook(const QString& url, bool shelf, qint64 readTime, qint64 canUpdate = 1)
{
    const auto book = std::make_shared<Book>();
    book->bookUrl = url;
    book->shelf = shelf;
    book->durChapterTime = readTime;
    book->canUpdate = canUpdate;
    await(Dbm::book().upsertAll({book}));
    addData({url});
    return book;
}

// What there still is of the book: its row, its table of contents, its texts, its caching job, and its records.
QString leftOf(const QString& url)
{
    const auto count = [&](const std::shared_ptr<ReaderDatabase>& database, const Layout& table) {
        return runNow(*database, [&](Connection& c) { return c.countX(table, where("book_url = ?", url)); });
    };
    const auto data = Dbm::dataDatabase();
    const auto content = Dbm::contentDatabase();
    QStringList left;
    if (count(data, tables::books))
        left += "row";
    if (count(data, tables::chapters))
        left += "toc";
    if (count(content, tables::chapterContents))
        left += "text";
    if (count(data, tables::cacheBook))
        left += "job";
    // The word stands for bookmarks, speech record and reading record together: losing one of the
    // three is enough to drop it.
    if (count(data, tables::bookmarks) && count(data, tables::speechRecord) && count(content, tables::readRecord))
        left += "records";
    return left.join(' ');
}

// The exception is thrown inside the coroutine, so it reaches whoever awaits the task and not the
// one who merely calls the function.
Task<> failingTask()
{
    co_await roundRobin();
    throw std::runtime_error("no such file");
}

// The words must stand in the order in which leftOf() appends them.
const QString kAll = "row toc text job records";

}

class BookRemovalTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    void init() { emptyLibrary(); }
    // The hook is static and outlives a test, while the function set in forGood() refers to a
    // local list. Qt Test calls cleanup() after a failed test too, so the hook never dangles.
    void cleanup() { BookDbm::deleteLocalFile = nullptr; }

    void fromTheShelf()
    {
        const auto read = addBook("read", true, daysAgo(1));
        const auto unread = addBook("unread", true, 0);
        addBook("other", true, 0);
        read->customTag = "组";
        // Given several books, the write changes the rows but not the tags in the objects. The
        // single removeShelf() below does bring its object up to date, and returns 1 although the
        // row was off the shelf already.
        QCOMPARE(await(Dbm::book().removeShelves({read, unread})), 2);
        QCOMPARE(read->customTag, "组");
        QCOMPARE(await(Dbm::book().removeShelf(read)), 1);
        QVERIFY(!read->shelf && read->customTag.isEmpty());
        QVERIFY(!await(Dbm::book().get("read"))->shelf);
        // "read" is still in the history, so its data stays. "unread" was never read, so nothing
        // holds it any more and all of it goes.
        QCOMPARE(leftOf("read"), kAll);
        QCOMPARE(leftOf("unread"), "");
        FiredEvents events;
        QCOMPARE(await(Dbm::book().removeShelf2("other")), 1);
        // The event for the book comes last, after any others that the removal may cause.
        QCOMPARE(events.take().constLast(), toString(ShelfEvent {{"other"}}));
        QCOMPARE(leftOf("other"), "");
    }

    void fromTheHistory()
    {
        const auto shelved = addBook("shelved", true, daysAgo(1));
        addBook("looked at", false, daysAgo(1));
        // A book on the shelf just loses its reading time. One that was in the history alone, as
        // below, goes with all its data.
        QCOMPARE(await(Dbm::book().removeHistory(shelved)), 1);
        QCOMPARE(shelved->durChapterTime, 0);
        QCOMPARE(leftOf("shelved"), kAll);

        // Open screens learn of it before the data goes.
        FiredEvents events;
        QCOMPARE(await(Dbm::book().removeHistory2("looked at")), 1);
        QCOMPARE(events.take().constFirst(), toString(ShelfEvent {{"looked at"}}));
        QCOMPARE(leftOf("looked at"), "");
    }

    void forGood()
    {
        addBook("a", true, daysAgo(1));
        addBook("b", true, daysAgo(1));
        QStringList files;
        // Deleting the file fails on purpose. The rows must go all the same, and the failure must
        // not reach the caller.
        BookDbm::deleteLocalFile = [&](BookPtr book) {
            files += book->bookUrl;
            return failingTask();
        };
        FiredEvents events;
        QCOMPARE(await(Dbm::book().deleteAll({"a", "none"})), 1);
        // "none" has no row, so the hook isn't called for it.
        QCOMPARE(files, QStringList {"a"});
        QCOMPARE(leftOf("a"), "");
        QCOMPARE(leftOf("b"), kAll);
        // The event names all urls that were asked for, even those without a row, and it is fired
        // even if nothing was deleted.
        QCOMPARE(events.take().constLast(), toString(ShelfEvent {{"a", "none"}}));
        QCOMPARE(await(Dbm::book().deleteAll({"none"})), 0);
        QCOMPARE(events.take(), QStringList {toString(ShelfEvent {{"none"}})});
    }

    // "kept": the user wanted the texts. "unknown": an older program stored them. Else they were stored while the book was read.
    void notOpenedForLong_data()
    {
        QTest::addColumn<bool>("shelf");
        QTest::addColumn<QString>("texts");
        QTest::addColumn<int>("days");
        QTest::addColumn<QString>("left");
        // all is what remains of a book whose texts are spared. The days 29 and 31 lie on either
        // side of the limit.
        const QString chapters = "row toc records", all = "row toc text records";
        QTest::newRow("shelf, recent") << true << "" << 29 << all;
        QTest::newRow("shelf") << true << "" << 31 << chapters;
        QTest::newRow("shelf, never read") << true << "" << 20'000 << chapters;
        QTest::newRow("shelf, finished") << true << "finished" << 31 << all;
        QTest::newRow("shelf, heard lately") << true << "heard" << 31 << all;
        QTest::newRow("shelf, stored lately") << true << "stored" << 31 << all;
        QTest::newRow("shelf, kept") << true << "kept" << 31 << all;
        QTest::newRow("shelf, unknown") << true << "unknown" << 31 << all;
        QTest::newRow("shelf, all chapters") << true << "whole" << 31 << all;
        QTest::newRow("shelf, in the list") << true << "listed" << 31 << "row toc text job records";
        // Off the shelf the table of contents goes along with the texts, while the row and the
        // records stay.
        QTest::newRow("history") << false << "" << 31 << "row records";
        QTest::newRow("history, kept") << false << "kept" << 31 << all;
    }

    void notOpenedForLong()
    {
        QFETCH(bool, shelf);
        QFETCH(QString, texts);
        QFETCH(int, days);
        QFETCH(QString, left);
        // The last argument becomes canUpdate, so "finished" stores 0 and any other case 1.
        const auto book = addBook("a", shelf, std::max<qint64>(daysAgo(days), 0), texts != "finished");
        const auto data = [](const char* sql, auto... values) { await(Dbm::dataDatabase()->execute({sql, values...})); };
        // addData() has given the book everything that could protect its texts. Each reason is
        // taken away here unless the row is about it, so that just one is at work.
        if (texts != "listed")
            data("DELETE FROM cache_book");
        if (texts != "whole")
            data("UPDATE chapters SET is_gain = 0");
        data("UPDATE speech_record SET last_read = ?", daysAgo(texts == "heard" ? 29 : 31));
        // "unknown" gets no note about its texts. The others have one that is 29 or 31 days old.
        if (texts != "unknown") {
            runNow(*Dbm::contentDatabase(),
                [&](Connection& c) { c.insert(tables::bookTexts, BookTexts {"a", daysAgo(texts == "stored" ? 29 : 31)}); });
        }
        if (texts == "kept")
            await(Dbm::content().keep("a"));

        const auto expired = await(Dbm::book().expired());
        // Worked out from the expected rest: if the texts stay, nothing has expired. "listed"
        // needs its own check, because its rest contains "job" and so differs from the usual text.
        const bool isExpired = left != "row toc text records" && texts != "listed";
        QCOMPARE(expired.books, isExpired);
        QCOMPARE(expired.size > 0, isExpired);
        const auto progress = std::make_shared<MyProgress>("clean-up");
        QCOMPARE(await(Dbm::book().removeExpiredHistories(progress)), isExpired);
        QCOMPARE(leftOf("a"), left);
        QCOMPARE(progress->children().front()->name(), "expired_content");
        // The progress must reach 1.0 even if there was nothing to remove.
        QCOMPARE(progress->progress(), 1.0);
        // A second look finds nothing, so a clean-up doesn't leave work that the next one would
        // count again.
        QCOMPARE(await(Dbm::book().expired()).books, 0);
        // No mark speaks of a text that is gone.
        QCOMPARE(await(Dbm::content().counts({"a"})).value("a"), left.contains("text"));
    }

    // Local books are read again, unless their files are gone.
    void lastCopies()
    {
        for (const BookFileType& type : bookFileTypes) {
            const QString here = QString("here") + type.extension, gone = QString("gone") + type.extension;
            addBook(here, true, daysAgo(31));
            addBook(gone, true, daysAgo(31));
            // A caching job would keep the texts, as the "listed" case above shows, and hide the
            // difference between the two books.
            await(Dbm::cacheBook().removeAll());
            QFile file(Folder::book().filePath(here));
            // Opening for writing creates the file. It stays empty, as its presence is all that
            // counts.
            QVERIFY(file.open(QIODevice::WriteOnly));
            await(Dbm::book().removeExpiredHistories(std::make_shared<MyProgress>("clean-up")));
            // addData() marks the chapter as stored and no note exists, which would each spare the
            // texts of other books. A file that is still there outweighs both.
            QCOMPARE(leftOf(here), "row toc records");
            QCOMPARE(leftOf(gone), "row toc text records");
            QVERIFY(file.remove());
        }
    }

    // The user deletes them, and reads the book again later.
    void notesOfTexts()
    {
        // Gives null if there is no note for the book.
        const auto note
            = [] { return runNow(*Dbm::contentDatabase(), [](Connection& c) { return ChapterContentDbm::noteOf(c, "a"); }); };
        const auto store = [] { await(Dbm::content().upsert({.url = "1", .bookUrl = "a", .content = "text"})); };
        QVERIFY(!note());
        store();
        QVERIFY(!note()->isKept && note()->storedAt > daysAgo(1));
        await(Dbm::content().keep("a"));
        // Storing another text renews the note but must not take back the user's wish to keep
        // them.
        store();
        QVERIFY(note()->isKept);
        // Removing the texts removes the note as well, so the next text starts without the old
        // wish.
        await(Dbm::content().removeBook("a"));
        QVERIFY(!note());
        store();
        QVERIFY(!note()->isKept);

        // A file of an older program.
        await(Dbm::contentDatabase()->execute("DROP TABLE book_texts"));
        // Without the table nobody knows why the texts were stored, so they count as kept. The
        // table comes back on first use, and the three accesses tried here, reading a note,
        // storing and removing, must each cope with its absence.
        QVERIFY(note()->isKept);
        await(Dbm::contentDatabase()->execute("DROP TABLE book_texts"));
        // The older texts have to be noted before the new one is, else the book would end up as
        // not kept.
        store();
        QVERIFY(note()->isKept);
        await(Dbm::contentDatabase()->execute("DROP TABLE book_texts"));
        QCOMPARE(await(Dbm::content().removeBook("a")), 1);
        QVERIFY(!note());
    }

    void withoutBook()
    {
        addBook("a", false, 0);
        const auto progress = std::make_shared<MyProgress>("clean-up");
        // The book is on neither shelf nor history, but its row exists, and that is enough to own
        // the data.
        QCOMPARE(await(Dbm::book().removeUnlinkDatas(progress)), 0);
        QCOMPARE(progress->progress(), 1.0);

        QStringList urls;
        for (int i = 0; i < 120; ++i)
            urls += QString::number(i);
        addData(urls);
        // One book lacks a row in one table, so the number of removed rows shows that they are
        // really counted.
        runNow(*Dbm::dataDatabase(), [](Connection& c) { c.execute("DELETE FROM bookmarks WHERE book_url = '7'"); });
        const auto unlinked = await(Dbm::book().unlinked());
        QCOMPARE(unlinked.books, 120);
        // Each book has the text "text", which takes at least 4 bytes.
        QVERIFY(unlinked.size >= 120 * 4);

        // A damaged library lies beside the new one, which has its first book again.
        QFile damaged(Folder::data().filePath("reader.sqlite.corrupt.2026-01-01T00-00-00-000000"));
        QVERIFY(damaged.open(QIODevice::WriteOnly));
        // Job, stored chapter and recent note are all taken away, so this book would be due. The
        // zeros below can then come from nothing but the damaged file, and the 1 after its removal
        // confirms it.
        addBook("unread", true, daysAgo(90));
        await(Dbm::cacheBook().remove("unread"));
        await(Dbm::dataDatabase()->execute("UPDATE chapters SET is_gain = 0 WHERE book_url = 'unread'"));
        runNow(*Dbm::contentDatabase(), [](Connection& c) { c.insert(tables::bookTexts, BookTexts {.bookUrl = "unread"}); });
        QCOMPARE(await(Dbm::book().unlinked()).books, 0);
        QCOMPARE(await(Dbm::book().expired()).books, 0);
        QCOMPARE(await(Dbm::book().removeUnlinkDatas(std::make_shared<MyProgress>())), 0);
        QCOMPARE(await(Dbm::book().removeExpiredHistories(std::make_shared<MyProgress>())), 0);
        // While the damaged library is there, its books may be the owners of these rows, so none
        // is removed.
        QCOMPARE(leftOf("8"), "toc text job records");
        QVERIFY(damaged.remove());
        QCOMPARE(await(Dbm::book().expired()).books, 1);

        const auto again = std::make_shared<MyProgress>("clean-up");
        QList<double> values;
        again->setOnChange([&] { values += again->progress(); });
        // Six tables with 120 rows each, less the bookmark deleted above: 719.
        QCOMPARE(await(Dbm::book().removeUnlinkDatas(again)), 6 * 120 - 1);
        QCOMPARE(again->children().size(), 6U);
        QCOMPARE(again->children()[4]->name(), "unlink_speechRecord");
        // The progress never goes back, and more than 12 values for six children mean that it also
        // moves within a table.
        QVERIFY(std::ranges::is_sorted(values) && values.size() > 12);
        QCOMPARE(values.constLast(), 1.0);
        // Book 7 has a gap in its data and 119 is the last of the list, so neither a missing row
        // nor the end of the list may stop the removal.
        QCOMPARE(leftOf("7") + leftOf("119"), "");
        QCOMPARE(leftOf("a"), kAll);

        // Its library was damaged, and may come back.
        await(Dbm::dataDatabase()->execute("DELETE FROM books"));
        // With no row in books, all data would look ownerless, so an empty table stops the
        // clean-up.
        QCOMPARE(await(Dbm::book().removeUnlinkDatas(std::make_shared<MyProgress>())), 0);
        QCOMPARE(leftOf("a"), "toc text job records");
    }
};

QTEST_GUILESS_MAIN(BookRemovalTest)
#include "book_removal_test.moc"

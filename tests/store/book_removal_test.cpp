#include "store/library.h"

#include "base/my_progress.h"
#include "model/bookmark.h"
#include "model/cache_book.h"
#include "model/chapter_content.h"
#include "model/read_record.h"
#include "model/speech_record.h"
#include "store/book_dbm.h"
#include "store/tables.h"

using namespace reader;
using namespace reader::store;

namespace {

constexpr qint64 kDay = 86'400'000;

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
        chapters.emplaceBack().bookUrl = url;
        bookmarks.emplaceBack().bookUrl = url;
        jobs.emplaceBack().bookUrl = url;
        listening.emplaceBack().bookUrl = url;
        texts.emplaceBack().bookUrl = url;
        reading.emplaceBack().bookUrl = url;
    }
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

BookPtr addBook(const QString& url, bool shelf, qint64 readTime, qint64 canUpdate = 1)
{
    const auto book = std::make_shared<Book>();
    book->bookUrl = url;
    book->shelf = shelf;
    book->durChapterTime = readTime;
    book->canUpdate = canUpdate;
    finish(Dbm::book().upsertAll({book}));
    addData({url});
    return book;
}

// What there still is of the book: its row, its chapters and their texts, its caching job, and its records.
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
    if (count(data, tables::chapters) && count(content, tables::chapterContents))
        left += "text";
    if (count(data, tables::cacheBook))
        left += "job";
    if (count(data, tables::bookmarks) && count(data, tables::speechRecord) && count(content, tables::readRecord))
        left += "records";
    return left.join(' ');
}

Task<> failingTask()
{
    co_await roundRobin();
    throw std::runtime_error("no such file");
}

const QString kAll = "row text job records";

}

class BookRemovalTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    void init() { emptyLibrary(); }
    void cleanup() { BookDbm::deleteLocalFile = nullptr; }

    void fromTheShelf()
    {
        const auto read = addBook("read", true, daysAgo(1));
        const auto unread = addBook("unread", true, 0);
        addBook("other", true, 0);
        read->customTag = "组";
        QCOMPARE(finish(Dbm::book().removeShelves({read, unread})), 2);
        QCOMPARE(read->customTag, "组");
        QCOMPARE(finish(Dbm::book().removeShelf(read)), 1);
        QVERIFY(!read->shelf && read->customTag.isEmpty());
        QVERIFY(!finish(Dbm::book().get("read"))->shelf);
        QCOMPARE(leftOf("read"), kAll);
        QCOMPARE(leftOf("unread"), "");
        FiredEvents events;
        QCOMPARE(finish(Dbm::book().removeShelf2("other")), 1);
        QCOMPARE(events.take().constLast(), toString(ShelfEvent {{"other"}}));
        QCOMPARE(leftOf("other"), "");
    }

    void fromTheHistory()
    {
        const auto shelved = addBook("shelved", true, daysAgo(1));
        addBook("looked at", false, daysAgo(1));
        QCOMPARE(finish(Dbm::book().removeHistory(shelved)), 1);
        QCOMPARE(shelved->durChapterTime, 0);
        QCOMPARE(leftOf("shelved"), kAll);

        // Open screens learn of it before the data goes.
        FiredEvents events;
        QCOMPARE(finish(Dbm::book().removeHistory2("looked at")), 1);
        QCOMPARE(events.take().constFirst(), toString(ShelfEvent {{"looked at"}}));
        QCOMPARE(leftOf("looked at"), "");
    }

    void forGood()
    {
        addBook("a", true, daysAgo(1));
        addBook("b", true, daysAgo(1));
        QStringList files;
        BookDbm::deleteLocalFile = [&](BookPtr book) {
            files += book->bookUrl;
            return failingTask();
        };
        FiredEvents events;
        QCOMPARE(finish(Dbm::book().deleteAll({"a", "none"})), 1);
        QCOMPARE(files, QStringList {"a"});
        QCOMPARE(leftOf("a"), "");
        QCOMPARE(leftOf("b"), kAll);
        QCOMPARE(events.take().constLast(), toString(ShelfEvent {{"a", "none"}}));
        QCOMPARE(finish(Dbm::book().deleteAll({"none"})), 0);
        QCOMPARE(events.take(), QStringList {toString(ShelfEvent {{"none"}})});
    }

    void notOpenedForLong_data()
    {
        QTest::addColumn<bool>("shelf");
        QTest::addColumn<int>("days");
        QTest::addColumn<int>("canUpdate");
        QTest::addColumn<QString>("left");
        QTest::newRow("shelf, recent") << true << 29 << 1 << kAll;
        QTest::newRow("shelf") << true << 31 << 1 << "row records";
        QTest::newRow("shelf, finished") << true << 31 << 0 << "row text records";
        QTest::newRow("history") << false << 31 << 1 << "row";
        QTest::newRow("history, finished") << false << 31 << 0 << "row text";
    }

    void notOpenedForLong()
    {
        QFETCH(bool, shelf);
        QFETCH(int, days);
        QFETCH(int, canUpdate);
        QFETCH(QString, left);
        addBook("a", shelf, daysAgo(days), canUpdate);
        const auto progress = std::make_shared<MyProgress>("clean-up");
        QCOMPARE(finish(Dbm::book().removeExpiredHistories(progress)), days > 30 ? 1 : 0);
        QCOMPARE(leftOf("a"), left);
        QCOMPARE(progress->children().front()->name(), "expired_content");
        QCOMPARE(progress->progress(), 1.0);
    }

    // Local books are read again, unless their files are gone.
    void lastCopies()
    {
        addBook("here.txt", true, daysAgo(31));
        addBook("gone.txt", true, daysAgo(31));
        QFile file(Folder::book().filePath("here.txt"));
        QVERIFY(file.open(QIODevice::WriteOnly));
        finish(Dbm::book().removeExpiredHistories(std::make_shared<MyProgress>("clean-up")));
        QCOMPARE(leftOf("here.txt"), "row records");
        QCOMPARE(leftOf("gone.txt"), "row text records");
        QVERIFY(file.remove());
    }

    void withoutBook()
    {
        addBook("a", false, 0);
        const auto progress = std::make_shared<MyProgress>("clean-up");
        QCOMPARE(finish(Dbm::book().removeUnlinkDatas(progress)), 0);
        QCOMPARE(progress->progress(), 1.0);

        QStringList urls;
        for (int i = 0; i < 120; ++i)
            urls += QString::number(i);
        addData(urls);
        runNow(*Dbm::dataDatabase(), [](Connection& c) { c.execute("DELETE FROM bookmarks WHERE book_url = '7'"); });
        const auto again = std::make_shared<MyProgress>("clean-up");
        QList<double> values;
        again->setOnChange([&] { values += again->progress(); });
        QCOMPARE(finish(Dbm::book().removeUnlinkDatas(again)), 6 * 120 - 1);
        QCOMPARE(again->children().size(), 6U);
        QCOMPARE(again->children()[4]->name(), "unlink_speechRecord");
        QVERIFY(std::ranges::is_sorted(values) && values.size() > 12);
        QCOMPARE(values.constLast(), 1.0);
        QCOMPARE(leftOf("7") + leftOf("119"), "");
        QCOMPARE(leftOf("a"), kAll);
    }
};

QTEST_GUILESS_MAIN(BookRemovalTest)
#include "book_removal_test.moc"

/*
 * Checks the reading records through the managers of a real library, emptied before each test.
 * Records made by readAt() are written, then read back as totals, as sums for a day, month or
 * year, or as one entry for each book name. textOf() turns such lists into short texts, so an
 * expectation shows date and minutes together. Books are stored only where their shelf, group,
 * cover or name matters, since records can exist without them.
 */
#include "store/library.h"

#include "model/book.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "support/reading_records.h"

using namespace reader;

namespace {

// Durations are in milliseconds.
constexpr qint64 kMinute = 60'000;

// The change is applied before the book is stored, so each test names only what differs from a
// plain book.
void addBook(const QString& url, const std::function<void(Book&)>& change)
{
    const auto book = std::make_shared<Book>(BookFields {.bookUrl = url, .name = "书"});
    change(*book);
    await(Dbm::book().upsertAll({book}));
}

// Twelve minutes on 5 March 2024 become "2024-3-5:12", without leading zeros. The division drops
// what is less than a minute.
QString textOf(const QList<ReadRecord>& records)
{
    QStringList texts;
    for (const auto& record : records)
        texts += QStringLiteral("%1-%2-%3:%4").arg(record.year).arg(record.month).arg(record.day).arg(record.duration / kMinute);
    return texts.join(' ');
}

}

class ReadRecordDbmTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    void init() { emptyLibrary(); }

    void writing()
    {
        const auto manager = Dbm::readRecord();
        auto first = readAt("a", "2024-03-05 10:10", 5);
        QVERIFY(await(manager.add(first)) > 0);
        // A record without a book address is not stored, and 0 tells so.
        QCOMPARE(await(manager.add(readAt("", "2024-03-05 10:10", 5))), 0);
        first.duration *= 2;
        await(manager.upsert(first));
        // What was put aside doesn't overwrite.
        QCOMPARE(await(manager.upsertAll({readAt("a", "2024-03-05 10:10", 1), readAt("a", "2024-03-05 10:40", 2),
                     readAt("", "2024-03-05 10:50", 1)})),
            2);
        QCOMPARE(await(manager.getAll()).size(), 2);
        // Ten minutes of the doubled record and two of the one from 10:40. Had the copy of one
        // minute replaced the first, this would be 3.
        QCOMPARE(await(manager.getTotalDuration()), 12 * kMinute);

        const QDateTime time(QDate(2024, 3, 5), QTime(10, 59));
        // Two records began in this hour, and the later one is returned. A minute on, at 11:00,
        // there is none, nor with 1 as the last argument.
        QCOMPARE(await(manager.getNow("a", "机", time, 0))->duration, 2 * kMinute);
        QVERIFY(!await(manager.getNow("a", "机", time.addSecs(60), 0)));
        QVERIFY(!await(manager.getNow("a", "机", time, 1)));

        await(manager.add(readAt("b", "2024-03-05 10:10", 5, "别")));
        QCOMPARE(await(manager.getBookUrls()), (QStringList {"a", "b"}));
        // Made only now, after the writes above, as this part is about what removing fires.
        FiredEvents events;
        QCOMPARE(await(manager.removeByName("书")), 2);
        // Two rows were removed, but they fire a single event.
        QCOMPARE(events.take(), QStringList {toString(ShelfEvent {})});
        QCOMPARE(await(manager.remove("b")), 1);
        // Without records both answers are 0, not an error.
        QCOMPARE(await(manager.getTotalDuration()) + await(manager.getStartTime()), 0);
    }

    void periods_data()
    {
        QTest::addColumn<ReadRecordGroup>("group");
        QTest::addColumn<int>("days");
        QTest::addColumn<QString>("records");
        // One entry for each day. 29 February adds up two books, 1 and 2 minutes, while 28
        // February is missing because its record has no duration.
        const auto all = "2023-12-31:1 2024-2-29:3 2024-3-1:1 2024-3-3:2 2024-3-4:1";
        // Counts every day with reading, just like the last row, and not only the one asked for.
        QTest::newRow("day") << ReadRecordGroup::day << 5 << all;
        // Monday, 26 February to Sunday, 3 March.
        QTest::newRow("week") << ReadRecordGroup::week << 3 << all;
        // March has the 1st, the 3rd and the 4th.
        QTest::newRow("month") << ReadRecordGroup::month << 3 << all;
        // One entry for each month, dated by its latest day with reading: 1, 2 and 1 minutes make
        // 4 for March. The days leave out 2023.
        QTest::newRow("year") << ReadRecordGroup::year << 4 << "2023-12-31:1 2024-2-29:3 2024-3-4:4";
        // One entry for each year, so 2024 has 3 + 1 + 2 + 1 = 7 minutes.
        QTest::newRow("all") << ReadRecordGroup::all << 5 << "2023-12-31:1 2024-3-4:7";
    }

    void periods()
    {
        QFETCH(ReadRecordGroup, group);
        QFETCH(int, days);
        QFETCH(QString, records);
        const auto manager = Dbm::readRecord();
        // Midnight and 23:00 put records close to the borders of day, week and year.
        await(manager.upsertAll({readAt("a", "2024-03-04 00:00", 1), readAt("a", "2024-03-03 23:00", 2),
            readAt("a", "2024-03-01 09:00", 1), readAt("a", "2024-02-29 20:00", 1), readAt("b", "2024-02-29 21:00", 2),
            readAt("a", "2024-02-28 09:00", 0), readAt("a", "2023-12-31 23:00", 1)}));
        QCOMPARE(await(manager.getReadingDays(group, QDate(2024, 3, 3))), days);
        QCOMPARE(textOf(await(manager.getRecords(group))), records);
    }

    // A record belongs to the week in which it began, also when it ends in the next.
    void weekBorders()
    {
        const auto manager = Dbm::readRecord();
        await(manager.upsertAll({readAt("a", "2024-02-25 23:55", 10), readAt("a", "2024-03-03 23:55", 10)}));
        QCOMPARE(await(manager.getReadingDays(ReadRecordGroup::week, QDate(2024, 2, 25))), 1);
        // Only the record of 3 March counts. The one of 25 February runs until 00:05 on Monday and
        // would make it 2 if its end mattered.
        QCOMPARE(await(manager.getReadingDays(ReadRecordGroup::week, QDate(2024, 2, 26))), 1);
        QCOMPARE(await(manager.getReadingDays(ReadRecordGroup::week, QDate(2024, 3, 4))), 0);
    }

    // Both bounds count.
    void bounds()
    {
        const auto manager = Dbm::readRecord();
        const auto first = readAt("a", "2024-03-01 09:00", 1);
        const auto second = readAt("a", "2024-03-02 09:00", 2);
        const auto third = readAt("a", "2024-03-03 09:00", 4);
        // Written out of order, so the answers can't rest on the order of the rows.
        await(manager.upsertAll({third, first, second}));
        QCOMPARE(await(manager.getTotalDuration(second.startTime, third.startTime)), 6 * kMinute);
        // An empty lower bound leaves the start open, and an upper bound one millisecond before
        // the second record leaves only the first.
        QCOMPARE(await(manager.getTotalDuration({}, second.startTime - 1)), kMinute);
        QCOMPARE(await(manager.getStartTime(first.startTime + 1)), second.startTime);
        // Equal bounds still find a record that begins at that very moment.
        QCOMPARE(textOf(await(manager.getRecords(ReadRecordGroup::day, second.startTime, second.startTime))), "2024-3-2:2");
    }

    void byBook()
    {
        const auto hidden = await(Dbm::group().add("隐", false));
        // The three books share a name but differ: this one is on the shelf in a hidden group, and
        // only "c" has a cover.
        addBook("a", [&](Book& b) { b.shelf = true, b.group = hidden; });
        addBook("b", [](Book& b) { b.canUpdate = 0; });
        addBook("c", [](Book& b) { b.coverUrl = "封面"; });
        const auto manager = Dbm::readRecord();
        const auto first = readAt("a", "2024-02-10 08:00", 2);
        const auto last = readAt("b", "2024-03-05 08:00", 4);
        await(manager.upsertAll({readAt("a", "2024-03-02 08:00", 1), first, last, readAt("a", "2024-01-01 08:00", 0),
            readAt("c", "2024-03-03 08:00", 8), readAt("gone", "2024-03-03 08:00", 16, "没了")}));

        // Editions of one name are one entry, which stands for the one on the shelf.
        const auto books = await(manager.getRecordsGroupByBook());
        QCOMPARE(books.size(), 2);
        // 2 and 1 minutes from "a", 4 from "b" and 8 from "c".
        QCOMPARE(books[0].duration, 15 * kMinute);
        // Not 1 January, whose record has no duration.
        QCOMPARE(books[0].startTime, first.startTime);
        QCOMPARE(books[0].endTime, last.endTime);
        QCOMPARE(books[0].book->bookUrl, "a");
        // "a" has no cover, so the entry borrows the one of "c".
        QCOMPARE(books[0].book->coverUrl, "封面");
        // No such book is stored, so address and name come from the record.
        QCOMPARE(books[1].book->bookUrl + books[1].book->name, "gone没了");
        QVERIFY(!books[1].book->shelf);

        const auto days = await(manager.getRecordsByBookName("书"));
        QCOMPARE(textOf(days), "2024-2-10:2 2024-3-2:1 2024-3-3:8 2024-3-5:4");
        // The first day belongs to "a" and the third to "c". Each keeps the state of its own
        // edition, although they share a name.
        QVERIFY(days[0].book->isInHiddenGroup && !days[2].book->isInHiddenGroup);
        QCOMPARE(await(manager.getRecordsGroupByBook(last.startTime)).size(), 1);
    }

    // What was read of it before counts on. Another book that is called so now keeps its own.
    void renamed()
    {
        const auto manager = Dbm::readRecord();
        addBook("a", [](Book& b) { b.name = "沙丘"; });
        addBook("b", [](Book& b) { b.name = "别的"; });
        // No book is stored for "old", so only the name links its record to "a".
        await(manager.upsertAll({readAt("a", "2024-03-01 08:00", 1, "沙丘"), readAt("old", "2024-03-02 08:00", 2, "沙丘"),
            readAt("b", "2024-03-03 08:00", 4, "别的")}));
        await(Dbm::book().rename(await(Dbm::book().get("a")), "Dune"));
        await(manager.add(readAt("a", "2024-03-04 08:00", 8, "Dune")));
        QCOMPARE(textOf(await(manager.getRecordsByBookName("Dune"))), "2024-3-1:1 2024-3-2:2 2024-3-4:8");
        QCOMPARE(await(manager.getRecordsGroupByBook()).size(), 2);

        await(Dbm::book().rename(await(Dbm::book().get("b")), "沙丘"));
        // The record of "old" goes to the book that now bears the name it was written with. Those
        // of "a" stay with "a", also the one from before its renaming.
        QCOMPARE(textOf(await(manager.getRecordsByBookName("Dune"))), "2024-3-1:1 2024-3-4:8");
        await(manager.removeByName("Dune"));
        // Removing by the new name leaves the two records of the other title alone.
        QCOMPARE(textOf(await(manager.getRecordsByBookName("沙丘"))), "2024-3-2:2 2024-3-3:4");
    }
};

QTEST_GUILESS_MAIN(ReadRecordDbmTest)
#include "read_record_dbm_test.moc"

/*
 * Checks how reading time is counted and stored. The tests carry a ReadRecord from call to call,
 * as each call returns the record to go on with, and pass in the time themselves so that nobody
 * has to wait. The library is opened once and emptied before each test; stored() then shows what
 * has reached it.
 */
#include "books/book_on_read.h"
#include "store/library.h"
#include "store/read_record_dbm.h"

#include <QTest>

using namespace reader;

class ReadingTimeTest : public QObject {
    Q_OBJECT

    BookPtr m_book;

    static QList<ReadRecord> stored() { return await(Dbm::readRecord().getAll()); }
    // A record that began at this time of the day.
    ReadRecord startedAt(const QDateTime& time)
    {
        // Takes a real record for its book and sets back only its times, in the copy returned. The
        // date and hour must agree with startTime, as the hour decides whether a record can go on.
        ReadRecord record = await(BookOnRead::durationRecordStart(m_book, 0, true));
        record.startTime = record.endTime = record.countStart = time.toMSecsSinceEpoch();
        record.day = time.date().day();
        record.month = time.date().month();
        record.year = time.date().year();
        record.hour = time.time().hour();
        return record;
    }

private slots:
    void initTestCase() { openLibrary(); }
    void init()
    {
        emptyLibrary();
        m_book = std::make_shared<Book>(BookFields {.bookUrl = "b", .originName = "site", .name = "name"});
    }

    void starts()
    {
        // Taken before the first record, so that a change of the hour at any point up to the check
        // below is noticed.
        const QDateTime now = QDateTime::currentDateTime();
        const ReadRecord first = await(BookOnRead::durationRecordStart(m_book, 0));
        QCOMPARE(first.bookName + first.origin, "namesite");
        QCOMPARE(first.week, QDateTime::fromMSecsSinceEpoch(first.startTime).date().dayOfWeek());
        // Another second argument makes a record of its own; the same one again, further down,
        // finds the first.
        await(BookOnRead::durationRecordStart(m_book, 1));
        QCOMPARE(stored().size(), 2);
        // A new hour begins a new record, and the comparison with the first would fail.
        if (now.time().hour() != QTime::currentTime().hour())
            QSKIP("the hour has just changed");
        const ReadRecord again = await(BookOnRead::durationRecordStart(m_book, 0));
        QCOMPARE(again.startTime, first.startTime);
        QVERIFY(again.countStart >= first.countStart);
        QCOMPARE(stored().size(), 2);
    }

    // Each minute counts once, however often the record ends, and pauses don't count.
    void counts()
    {
        const QDateTime start(QDate(2024, 5, 1), QTime(10, 0));
        const auto minute = [&](int count) { return start.addSecs(60 * count); };
        ReadRecord record = startedAt(start);
        for (int i = 1; i <= 5; ++i)
            record = await(BookOnRead::durationRecordUpdate(m_book, record, minute(i)));
        // Five minutes came from the updates, and the pause adds the five since the last.
        record = await(BookOnRead::durationRecordPause(record, minute(10)));
        QCOMPARE(record.duration, 10 * 60'000);
        // While it is paused nothing moves it.
        record = await(BookOnRead::durationRecordPause(record, minute(12)));
        record = await(BookOnRead::durationRecordUpdate(m_book, record, minute(15), true));
        record = await(BookOnRead::durationRecordEnd(record, minute(18)));
        // Counting goes on from minute 20. The second call at 21 must not start it anew, or a
        // minute would be lost: 10 + (26 - 20) = 16.
        record = await(BookOnRead::durationRecordResume(m_book, record, minute(20)));
        record = await(BookOnRead::durationRecordResume(m_book, record, minute(21)));
        record = await(BookOnRead::durationRecordEnd(record, minute(25)));
        record = await(BookOnRead::durationRecordEnd(record, minute(26)));
        QCOMPARE(record.duration, 16 * 60'000);
        QCOMPARE(record.endTime, minute(26).toMSecsSinceEpoch());
        const auto isStored = [&](const ReadRecord& each) { return each.duration == 16 * 60'000; };
        QVERIFY(std::ranges::any_of(stored(), isStored));

        // Another 274 minutes would make 290, but a record holds an hour at most.
        record = await(BookOnRead::durationRecordEnd(record, minute(300)));
        QCOMPARE(record.duration, 3'600'000);
    }

    void sleeps()
    {
        const QDateTime start(QDate(2024, 5, 1), QTime(10, 0));
        const auto minute = [&](int count) { return start.addSecs(60 * count); };
        // Minutes 5 to 30 are left out: 5 before them and 10 up to the pause make 15.
        ReadRecord record = await(BookOnRead::durationRecordSkip(m_book, startedAt(start), minute(5), minute(30)));
        record = await(BookOnRead::durationRecordPause(record, minute(40)));
        QCOMPARE(record.duration, 15 * 60'000);
        // The book was out of sight before, and still is.
        record = await(BookOnRead::durationRecordSkip(m_book, record, minute(45), minute(50)));
        // Had the skip ended the pause, the five minutes from 50 would have been added here.
        record = await(BookOnRead::durationRecordEnd(record, minute(55)));
        QCOMPARE(record.duration, 15 * 60'000);
    }

    void nextHour()
    {
        const QDateTime start(QDate(2024, 5, 1), QTime(10, 50));
        const ReadRecord record = startedAt(start);
        // 600 seconds after 10:50 it is exactly 11:00, which already belongs to the next hour. The
        // new record begins with nothing.
        const ReadRecord next = await(BookOnRead::durationRecordUpdate(m_book, record, start.addSecs(600), true));
        QVERIFY(next.startTime > record.startTime);
        QCOMPARE(next.duration, 0);
        // It has slept over the hour.
        const ReadRecord paused = await(BookOnRead::durationRecordPause(startedAt(start), start.addSecs(60)));
        // Paused at 10:51 and resumed at 12:50: the old record isn't continued, and the new one
        // isn't paused.
        const ReadRecord woken = await(BookOnRead::durationRecordResume(m_book, paused, start.addSecs(7200)));
        QVERIFY(woken.startTime > paused.startTime);
        QCOMPARE(woken.pausedAt, 0);
    }

    // What was deleted while the book is open doesn't come back: only the time since then is kept.
    void deleted()
    {
        const QDateTime start(QDate(2024, 5, 1), QTime(10, 0));
        // Twenty minutes are counted and then deleted. The two calls after that add a minute each,
        // so the stored record has two and begins at 10:20, where the deleted one ended.
        ReadRecord record = await(BookOnRead::durationRecordEnd(startedAt(start), start.addSecs(1200)));
        await(Dbm::readRecord().removeByName("name"));
        record = await(BookOnRead::durationRecordEnd(record, start.addSecs(1260)));
        record = await(BookOnRead::durationRecordEnd(record, start.addSecs(1320)));
        QCOMPARE(stored().size(), 1);
        QCOMPARE(stored()[0].duration, 120'000);
        QCOMPARE(stored()[0].startTime, start.addSecs(1200).toMSecsSinceEpoch());
    }

    void placeholder()
    {
        // A record without a start is not worth keeping, even if it names a book.
        await(BookOnRead::durationRecordEnd(ReadRecord {.bookUrl = "b"}));
        QVERIFY(stored().isEmpty());
    }
};

// Gives the tests a QCoreApplication, but no windows.
QTEST_GUILESS_MAIN(ReadingTimeTest)
#include "reading_time_test.moc"

// The reading time: its periods, and what the pages make of the same records.
#include "screens/duration/read_book_logic.h"
#include "screens/duration/read_books_logic.h"
#include "screens/duration/read_duration_logic.h"
#include "screens/duration/read_heatmap_logic.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "support/actions.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/reading_records.h"
#include "support/settle.h"
#include "ui/navigation/navigator.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QQuickItem>
#include <QTest>

using namespace reader;

namespace {

using enum ReadRecordGroup;

// A record of book "a", starting at noon. Its length isn't divided at midnight: the 1440 minutes
// in charts_data() all count for the day given here.
ReadRecord summed(QDate day, qint64 minutes)
{
    return readAt(QStringLiteral("a"), day.toString(Qt::ISODate) + " 12:00", minutes);
}

// Joins the number and unit of the parts as a page shows them side by side, so 10 with "min"
// becomes "10min". A missing key adds nothing.
QString textOf(const QVariantList& parts)
{
    QString text;
    for (const QVariant& part : parts)
        text += part.toMap()[QStringLiteral("number")].toString() + part.toMap()[QStringLiteral("unit")].toString();
    return text;
}

// The start value has to be 0.0: with a plain 0 the sum would be kept as an int and lose fractions
// at every step.
double sum(const BarChartData& chart) { return std::accumulate(chart.heights.begin(), chart.heights.end(), 0.0); }

}

// Checks the reading time from the bottom up: first the arithmetic of periods and charts from
// tables, then the four pages that read the same records, last real taps in a window. One
// ReaderApp serves the whole run, while cleanup() closes the pages and deletes the records after a
// test. Books stay in the database, so tests use their own addresses or write over what is there.
// Several pages can lie on top of each other; the references that open() returned are used again
// once the pages above are closed.
class DurationTest : public QObject {
    Q_OBJECT

    std::unique_ptr<ReaderApp> m_app;
    FakeScreen* m_screen = nullptr;

    template <typename L> static L& open(const char* route, const QVariant& argument = {}, const RouteParameters& parameters = {})
    {
        Navigator::shared().open(QString::fromLatin1(route), argument, parameters);
        return *Logic::find<L>();
    }

private slots:
    void initTestCase()
    {
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        // Empties what an earlier run left. It has to come after the check of the path and before
        // startProgram(), which must find the folder empty.
        QDir(FsEntities::documentsPath()).removeRecursively();
        startProgram();
        m_app = std::make_unique<ReaderApp>();
        // toAMonth() relies on this size: it taps a fixed point and expects a tab to be 375 wide.
        m_app->window().resize(375, 667);
        m_app->window().show();
        QVERIFY(QTest::qWaitForWindowExposed(&m_app->window()));
        // The tests compare finished texts such as "Mon" and "Average daily reading", so the
        // language is fixed before a page is opened.
        Trans::setLocale({QStringLiteral("en"), QStringLiteral("US")});
        DateTimeExt::setLocale(QStringLiteral("en"));
        m_screen = &FakeScreen::install();
    }
    void cleanupTestCase() { m_app.reset(); }
    void cleanup()
    {
        // The condition is never true, so nothing is left open, not even the bottom page.
        Navigator::shared().closeUntil([](const Route&) { return false; });
        // Records are removed by book. One with several records comes up more than once, and the
        // later turns find nothing left.
        for (const ReadRecord& record : await(Dbm::readRecord().getAll()))
            await(Dbm::readRecord().remove(record.bookUrl));
        m_screen->toasts.clear();
        m_screen->questions.clear();
    }

    void moves_data()
    {
        QTest::addColumn<ReadRecordGroup>("group");
        QTest::addColumn<QDate>("date");
        QTest::addColumn<QDate>("previous");
        QTest::addColumn<QDate>("next");
        // A week moves by seven days and doesn't care about the year: 1 January 2025 goes back to
        // 25 December 2024.
        QTest::newRow("week over the new year") << week << QDate(2025, 1, 1) << QDate(2024, 12, 25) << QDate(2025, 1, 8);
        // The 31st becomes the last day of a shorter month, 28 February and 30 April.
        QTest::newRow("short months") << month << QDate(2025, 3, 31) << QDate(2025, 2, 28) << QDate(2025, 4, 30);
        // Where the day is missing it moves on to 1 March. QDate::addYears() alone would give 28
        // February.
        QTest::newRow("leap day") << year << QDate(2024, 2, 29) << QDate(2023, 3, 1) << QDate(2025, 3, 1);
        // All time has no neighbours, so the date stays in both directions.
        QTest::newRow("all time") << all << QDate(2024, 2, 29) << QDate(2024, 2, 29) << QDate(2024, 2, 29);
    }
    void moves()
    {
        QFETCH(ReadRecordGroup, group);
        QFETCH(QDate, date);
        // The inner parentheses are needed: without them the macro would split its argument at the
        // comma between the braces.
        QTEST((ReadingPeriod {group, date}.previous().date), "previous");
        QTEST((ReadingPeriod {group, date}.next().date), "next");
    }

    void charts_data()
    {
        QTest::addColumn<ReadingPeriod>("period");
        QTest::addColumn<QList<ReadRecord>>("records");
        QTest::addColumn<QString>("labels");
        QTest::addColumn<QString>("scale");
        const QDate day(2025, 2, 26);
        // Without records there are still five years, ending with that of the period, and a scale
        // from 0 to 1 minute.
        QTest::newRow("nothing") << ReadingPeriod {all, day} << QList<ReadRecord>() << "2021 2022 2023 2024 2025" << "0 1 m";
        // The years end with the last one that has records, 2024, though the period's date lies in
        // 2025, and are filled up to five at the front. The longest bar, 90 minutes, turns the
        // unit into hours.
        QTest::newRow("two years") << ReadingPeriod {all, day}
                                   << QList {summed(QDate(2023, 1, 1), 90), summed(QDate(2024, 1, 1), 60)}
                                   << "2020 2021 2022 2023 2024" << "0 1 h";
        // February 2025 is labelled on the 1st, on each fifth day and on its last. 59 minutes are
        // still minutes, and the top line is 59 itself instead of the next step, 60.
        QTest::newRow("28 days") << ReadingPeriod {month, day} << QList {summed(day, 59)} << "1 5 10 15 20 25 28"
                                 << "0 12 24 36 48 59 m";
        // 1440 minutes are 24 hours, just enough for the unit to become a day.
        QTest::newRow("week") << ReadingPeriod {week, day} << QList {summed(day, 1440)} << "Mon Tue Wed Thu Fri Sat Sun"
                              << "0 1 d";
        // Clocks set wrong give years from 1970 to 2099. These are 130, and still only five labels
        // are written, 26 years apart. The six minutes of 1970 set the scale.
        QTest::newRow("wrong clocks") << ReadingPeriod {all, day}
                                      << QList {summed(QDate(1970, 1, 1), 6), summed(QDate(2099, 1, 1), 1)}
                                      << "1976 2002 2028 2054 2080" << "0 2 4 6 m";
    }
    void charts()
    {
        QFETCH(ReadingPeriod, period);
        QFETCH(QList<ReadRecord>, records);
        const BarChartData chart = period.chart(records);
        QStringList labels = chart.labels;
        // Bars without a label have an empty one. They are dropped only from this copy, because
        // the chart's own list must keep one entry for each bar, as checked below.
        labels.removeAll(QString());
        QTEST(labels.join(' '), "labels");
        QString scale;
        for (const int line : chart.lines)
            scale += QString::number(line) + ' ';
        QTEST(scale + chart.unit, "scale");
        QCOMPARE(chart.heights.size(), chart.labels.size());
        // The tallest bar reaches exactly the top of the chart. Without records the bars are 0,
        // though the scale still goes to 1. Dereferencing is fine since that case has bars, too.
        QCOMPARE(*std::ranges::max_element(chart.heights), records.isEmpty() ? 0 : chart.top);
    }

    // Sunday night to Monday, in one sitting: the same ten minutes everywhere, and nowhere once they are deleted.
    void overMidnight()
    {
        const QDate today = QDate::currentDate();
        // Qt counts Monday as 1 and Sunday as 7. A Wednesday, 3, goes back two days, and a Sunday
        // goes back six, so the result is never in the future.
        const QDate monday = today.addDays(1 - today.dayOfWeek());
        const auto book = std::make_shared<Book>(
            BookFields {.bookUrl = QStringLiteral("a"), .name = QStringLiteral("书"), .totalChapterNum = 9, .shelf = true});
        await(Dbm::book().upsertAll({book}));
        // 23:54 plus six minutes ends where the second record begins. Together they are ten
        // minutes on two days and in two weeks.
        await(Dbm::readRecord().upsertAll({readAt(QStringLiteral("a"), monday.addDays(-1).toString(Qt::ISODate) + " 23:54", 6),
            readAt(QStringLiteral("a"), monday.toString(Qt::ISODate) + " 00:00", 4)}));

        auto& figures = open<ReadDurationLogic>("/mine/readDuration");
        QTRY_COMPARE(textOf(figures.state().total), QStringLiteral("10min"));
        QCOMPARE(sum(figures.state().chart), 10.0);
        QCOMPARE(figures.state().readDays, 2);
        QCOMPARE(figures.state().readingCount, 1);
        // Ten minutes over the two days with reading, not over all the days of the period.
        QCOMPARE(figures.state().tips, QStringLiteral("Average daily reading 5 min"));
        figures.setGroup(QStringLiteral("week"));
        // This week began on Monday, so it holds only the four minutes after midnight.
        QTRY_COMPARE(textOf(figures.state().total), QStringLiteral("4min"));
        QCOMPARE(figures.state().readDays, 1);
        figures.prevRange();
        QTRY_COMPARE(textOf(figures.state().total), QStringLiteral("6min"));
        QCOMPARE(figures.state().readDays, 1);
        // Sunday is the last bar of the week before.
        QCOMPARE(figures.state().chart.heights.last(), 6.0);

        auto& heat = open<ReadHeatmapLogic>("/mine/readHeatmap");
        QTRY_COMPARE(heat.property("levels").value<HeatLevels>(), (HeatLevels {{monday.addDays(-1), 1}, {monday, 1}}));
        auto& books = open<ReadBooksLogic>("/mine/readBooks", {}, {{QStringLiteral("type"), QStringLiteral("read")}});
        // The counts are: all books, those being read, those finished.
        QTRY_COMPARE(books.counts(), QList({1, 1, 0}));
        auto& one = open<ReadBookLogic>("/mine/readBook", QVariant::fromValue(book));
        QTRY_COMPARE(textOf(one.property("total").toList()), QStringLiteral("10min"));
        QCOMPARE(one.readDays(), 2);

        m_screen->answer = 1;
        one.removeRecords();
        // Both records go with one question, and the pages are checked from the top down as they
        // come into sight.
        QTRY_COMPARE(one.readDays(), 0);
        QCOMPARE(one.property("startTips").toString(), QStringLiteral("--"));
        // The pages below follow when they are in sight again.
        Navigator::shared().close();
        QTRY_COMPARE(books.counts(), QList({0, 0, 0}));
        Navigator::shared().close();
        Navigator::shared().close();
        // Two closes, for the books and the heatmap. The figures still stand at last week, whose
        // six minutes are gone now.
        QTRY_COMPARE(textOf(figures.state().total), QStringLiteral("0min"));
    }

    void onlyWhereRecordsAre()
    {
        await(Dbm::readRecord().add(summed(QDate::currentDate(), 75)));
        auto& figures = open<ReadDurationLogic>("/mine/readDuration");
        // Two groups in a row without waiting. If the year's answer arrived late and were taken,
        // the chart wouldn't have one bar for each day of this month.
        figures.setGroup(QStringLiteral("year"));
        figures.setGroup(QStringLiteral("month"));
        // Of the one that was asked for last.
        QTRY_COMPARE(figures.state().chart.heights.size(), QDate::currentDate().daysInMonth());
        // 75 minutes on the only day with reading are 1.25 hours, rounded to 1.3.
        QCOMPARE(figures.state().tips, QStringLiteral("Average daily reading 1.3 h"));
        figures.nextRange();
        figures.prevRange();
        // Today's record is the first and the last one, so there is nowhere to go. Both refusals
        // come as toasts, in the order of the calls, and the range stays where it was.
        QTRY_COMPARE(m_screen->toasts, QStringList({Trans::tr("duration_noLater"), Trans::tr("duration_noEarlier")}));
        QVERIFY(figures.state().timeRange.contains(QString::number(QDate::currentDate().year())));
    }

    void booksRead()
    {
        // The length of the name serves as the day in July: "x" was last read on the 1st, "xx" on
        // the 2nd, "xxx" on the 3rd. All three were begun in March.
        const auto add = [](const char* name, bool shelf, qint64 canUpdate) {
            const QString url = QString::fromLatin1(name);
            await(Dbm::book().upsertAll(
                {std::make_shared<Book>(BookFields {.bookUrl = url, .name = url, .canUpdate = canUpdate, .shelf = shelf})}));
            await(Dbm::readRecord().upsertAll({readAt(url, QStringLiteral("2020-03-01 10:00"), 5, url),
                readAt(url, QStringLiteral("2020-07-0%1 10:00").arg(url.size()), 5, url)}));
        };
        add("x", true, 1);
        // canUpdate 0 is what makes this book count as finished below.
        add("xx", true, 0);
        add("xxx", false, 1);
        // An unknown type has to fall back to "all".
        auto& books = open<ReadBooksLogic>("/mine/readBooks", {}, {{QStringLiteral("type"), QStringLiteral("?")}});
        QTRY_COMPARE(books.counts(), QList({2, 1, 1}));
        QCOMPARE(books.status(), QStringLiteral("all"));
        run(books.menu(), QStringLiteral("duration_book_showNoShelf"));
        // The book that isn't on the shelf, "xxx", joins the total and those being read.
        QCOMPARE(books.counts(), QList({3, 2, 1}));
        // The last read comes first, and says since when.
        const auto told = [&](int row, const char* role) {
            const RecordModel& model = *books.records();
            // Looks the role up by its name, as a delegate in QML would. A name the model doesn't
            // have gives 0, which is the display role.
            return model.index(row).data(model.roleNames().key(role)).toString();
        };
        QCOMPARE(told(0, "name"), QStringLiteral("xxx"));
        QCOMPARE(told(0, "tip"), QStringLiteral("Mar 2020 started"));
        // A finished book tells the month of its last record, one still being read that of its
        // first.
        QCOMPARE(told(1, "tip"), QStringLiteral("Jul 2020 finished"));

        books.setManaging(true);
        // Declined, so "x" keeps its records, and the next removal has to ask again.
        m_screen->answer = 0;
        books.removeRecords(QStringLiteral("x"));
        m_screen->answer = 1;
        books.removeRecords(QStringLiteral("xx"));
        QTRY_COMPARE(books.counts(), QList({2, 2, 0}));
        books.removeRecords(QStringLiteral("xxx"));
        QTRY_COMPARE(books.counts(), QList({1, 1, 0}));
        // Two questions, for "x" and "xx". After the first yes, "xxx" went without one.
        QCOMPARE(m_screen->questions.size(), 2);
        // Managing anew forgets that yes, so the next removal asks a third time.
        books.setManaging(true);
        books.removeRecords(QStringLiteral("x"));
        QCOMPARE(m_screen->questions.size(), 3);
    }

    void marksABook()
    {
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = QStringLiteral("m"), .name = QStringLiteral("m")});
        auto& page = open<ReadBookLogic>("/mine/readBook", QVariant::fromValue(book));
        page.markAsFinished();
        // The book isn't stored yet. Marking it reports that it was deleted and must leave the
        // page unchanged.
        QTRY_COMPARE(m_screen->toasts, QStringList("<m> " + Trans::tr("book_deleted")));
        QVERIFY(!page.isFinished());
        await(Dbm::book().upsertAll({book}));
        page.markAsFinished();
        QTRY_VERIFY(page.isFinished());
        page.markAsReading();
        QTRY_VERIFY(!page.isFinished());
        // Asks the database, so that the mark is known to be stored and not only shown by the
        // page.
        QVERIFY(!await(Dbm::book().get(QStringLiteral("m")))->isRead());
    }

    void heat()
    {
        ReadRecord damaged = readAt(QStringLiteral("b"), QStringLiteral("2024-11-15 10:00"), 1);
        // An impossible year must be left out. Taken as it is, it would stretch the list of years
        // by millions; moved to 2024, its minute would make the 48 on that day 49 and raise the
        // level.
        damaged.year = 5'000'000;
        await(Dbm::readRecord().upsertAll({damaged, readAt(QStringLiteral("a"), QStringLiteral("1970-01-02 10:00"), 1),
            readAt(QStringLiteral("a"), QStringLiteral("2024-11-15 10:00"), 48),
            readAt(QStringLiteral("a"), QStringLiteral("2024-11-16 10:00"), 49),
            readAt(QStringLiteral("a"), QStringLiteral("2099-12-31 10:00"), 600)}));
        auto& heat = open<ReadHeatmapLogic>("/mine/readHeatmap");
        // From 1970 to 2099, both included.
        QTRY_COMPARE(heat.years()->count(), 130);
        QCOMPARE(heat.months()->count(), 130 * 12);
        const auto levels = heat.property("levels").value<HeatLevels>();
        QCOMPARE(levels[QDate(1970, 1, 2)], 1);
        // 48 minutes are the most for level 1, and the 49 of the next day already give 2. The 600
        // minutes further down give 10.
        QCOMPARE(levels[QDate(2024, 11, 15)], 1);
        QCOMPARE(levels[QDate(2024, 11, 16)], 2);
        QCOMPARE(levels[QDate(2099, 12, 31)], 10);
        // Rows count months from January of the first year, so March is row 2. Dates before or
        // after the records are held to the first and the last row, here 1559.
        QCOMPARE(heat.rowOf(1970, 3), 2);
        QCOMPARE(heat.rowOf(1960, 1), 0);
        QCOMPARE(heat.rowOf(2100, 1), 130 * 12 - 1);
    }

    // A tap on a month of the year leads to its days, and a date opens the page there.
    void toAMonth()
    {
        await(fillReadRecords(800, {{QStringLiteral("a"), QStringLiteral("a")}}));
        QQuickView& window = m_app->window();
        open<ReadHeatmapLogic>("/mine/readHeatmap");
        settle(window);
        // Both are looked up at each call, because the page is closed and opened again in between
        // and a kept pointer would belong to the old one.
        const auto tabs = [&] { return window.rootObject()->findChild<QQuickItem*>(QStringLiteral("tabs")); };
        const auto months = [&] { return window.rootObject()->findChild<QQuickItem*>(QStringLiteral("months")); };
        // One window width to the right is the tab of the years, where the page opens without a
        // date. 0 is the tab of the days.
        QCOMPARE(tabs()->property("contentX").toDouble(), 375.0);
        QTest::mouseClick(&window, Qt::LeftButton, {}, QPoint(290, 500));
        QTRY_COMPARE(tabs()->property("contentX").toDouble(), 0.0);
        // The tap has to scroll to its month, too; a list still at its start would mean that only
        // the tab changed.
        QVERIFY(months()->property("contentY").toDouble() > 100);
        Navigator::shared().close();
        settle(window);

        // With a date the page starts on the days. Today belongs to the last month, hence the end
        // of the list.
        open<ReadHeatmapLogic>("/mine/readHeatmap", QDate::currentDate());
        settle(window);
        QCOMPARE(tabs()->property("contentX").toDouble(), 0.0);
        QVERIFY(months()->property("atYEnd").toBool());
    }
};

int main(int argc, char** argv)
{
    // Draws without a graphics card. The choice is read when Qt Quick starts drawing, so it must
    // be made before the first window.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    // Declared after the application and so destroyed before it, together with a window that it
    // may still hold.
    DurationTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "duration_test.moc"

/*
 * Feeds ReadingFigures with made-up days and checks its sums and phrases: without records, then
 * with three days in Chinese, then in English. The texts follow the language of the moment, so the
 * same object is asked again after the switch.
 */
#include "reader/pages/reading_figures.h"
#include "settings/date_time_ext.h"
#include "settings/trans.h"

#include <QTest>

using namespace reader;

namespace {

ReadRecord dayOf(int year, int month, int minutes)
{
    ReadRecord record;
    record.startTime = QDateTime(QDate(year, month, 3), QTime(20, 0)).toMSecsSinceEpoch();
    // One millisecond short of a further minute: 30 + 61 + 61 gives 152, and the three rests add
    // two whole minutes.
    record.duration = minutes * 60'000 + 59'999;
    record.year = year;
    record.month = month;
    record.day = 3;
    return record;
}

}

class ReadingFiguresTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { Trans::setLocale(Locale {"zh", "CN"}); }

    void figures()
    {
        ReadingFigures figures;
        QCOMPARE(figures.total(), 0);
        QCOMPARE(figures.startTip() + figures.lastTip() + figures.longestDate(), "------");

        const int year = QDate::currentDate().year();
        figures.setRecords({dayOf(2019, 11, 30), dayOf(2020, 2, 61), dayOf(year, 5, 61)});
        QCOMPARE(figures.days(), 3);
        // Seconds count in the sum only.
        QCOMPARE(figures.total(), 154);
        QCOMPARE(figures.longest(), 61);
        // Of two days with 61 minutes the earlier one counts.
        QCOMPARE(figures.longestDate(), "2020年2月3日");
        QCOMPARE(figures.startTip(), "2019年11月开始阅读");
        QCOMPARE(figures.lastTip(), "开始阅读 ▪ 5月");

        DateTimeExt::setLocale("en");
        QCOMPARE(figures.longestDate(), "Feb 3, 2020");
        // The newer day stands first now, and the start tip takes the first record, whatever its
        // date.
        figures.setRecords({dayOf(year, 5, 1), dayOf(2020, 2, 1)});
        QVERIFY(figures.startTip().startsWith("May"));
        QVERIFY(figures.lastTip().endsWith("▪ 2020"));
    }
};

QTEST_MAIN(ReadingFiguresTest)
#include "reading_figures_test.moc"

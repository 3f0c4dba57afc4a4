/*
 * Checks calendar bounds, week labels, date groups, relative times and the wording of sizes and
 * durations at the values where the result changes. The time zone is fixed before the first case,
 * since local midnights and the serial string depend on it. Most cases pass in their own "now", so
 * the day of the run doesn't matter. Words that are translated are looked up through Trans rather
 * than spelled out.
 */
#include "settings/date_time_ext.h"
#include "settings/num_ext.h"
#include "settings/trans.h"

#include <QTest>

#include <ctime>

using namespace reader;

class DateTimeExtTest : public QObject {
    Q_OBJECT

    static QDateTime date(const char* text) { return QDateTime::fromString(text, Qt::ISODate); }
    static QString text(const QDateTime& date) { return date.toString(u"yyyy-MM-dd HH:mm:ss.zzz"); }

private slots:
    void initTestCase()
    {
        // Clocks go forward at midnight of the first Sunday in November.
        qputenv("TZ", "BRT3BRST,M11.1.0/0,M2.3.0/0");
        // Makes the C library take up the TZ just set. In this zone 3 November 2024 has no
        // midnight: the clock goes from 23:59:59 to 01:00.
        tzset();
    }

    void periods_data()
    {
        QTest::addColumn<QString>("bounds");
        // The tag is the date under test. The bounds stand in the order of the calls in periods(),
        // cut to the hour. This date is a Sunday, the last day of a week that began on 26
        // February.
        QTest::newRow("2024-03-03T15:04:05")
            << "2024-02-26 00/2024-03-03 23/2024-03-01 00/2024-03-31 23/2024-01-01 00/2024-12-31 23";
        QTest::newRow("2024-12-30T00:00:00")
            << "2024-12-30 00/2025-01-05 23/2024-12-01 00/2024-12-31 23/2024-01-01 00/2024-12-31 23";
        // A week and a month with a day that begins at one o'clock.
        QTest::newRow("2024-11-01T12:00:00")
            << "2024-10-28 00/2024-11-03 23/2024-11-01 00/2024-11-30 23/2024-01-01 00/2024-12-31 23";
    }
    void periods()
    {
        QFETCH(QString, bounds);
        // The new variable already hides the function of the same name in its own initializer,
        // hence this->.
        const auto date = this->date(QTest::currentDataTag());
        QStringList seen;
        for (const auto& bound : {DateTimeExt::startOfWeek(date), DateTimeExt::endOfWeek(date), DateTimeExt::startOfMonth(date),
                 DateTimeExt::endOfMonth(date), DateTimeExt::startOfYear(date), DateTimeExt::endOfYear(date)}) {
            // The text is split after the hour. Appending comes first, so an odd size below means
            // a start and an even one an end.
            seen += text(bound).first(13);
            QCOMPARE(text(bound).sliced(13), seen.size() % 2 ? ":00:00.000" : ":59:59.999");
        }
        QCOMPARE(seen.join('/'), bounds);
    }

    // Weeks begin on Monday, and the days before the first Monday are week 0. A month that starts
    // on a Monday has no week 0, so 31 July 2024 falls in week 5.
    void weeksOfAMonth()
    {
        const struct {
            const char* date;
            int week;
        } cases[] = {
            {"2024-05-01T00:00:00", 0}, // a Wednesday
            {"2024-05-05T23:00:00", 0},
            {"2024-05-06T00:00:00", 1},
            {"2024-05-13T00:00:00", 2},
            {"2024-07-01T00:00:00", 1}, // a Monday
            {"2024-07-07T00:00:00", 1},
            {"2024-07-31T00:00:00", 5},
            {"2024-09-01T00:00:00", 0}, // a Sunday
            {"2024-09-02T00:00:00", 1},
        };
        for (const auto& [date, week] : cases)
            QCOMPARE(DateTimeExt::weekOfMonth(this->date(date)), week);

        const auto label = [](const char* date, const char* now) {
            return DateTimeExt::weekOfMonthDescription(DateTimeExtTest::date(date), DateTimeExtTest::date(now));
        };
        const QString nth = Trans::tr("time_nthWeek", {{"n", "5"}});
        QCOMPARE(label("2024-08-02T12:00:00", "2024-07-30T12:00:00"), Trans::tr("time_thisWeek") + " 7/29~8/4");
        DateTimeExt::setLocale("en");
        // The week is named after the month of its Monday: 2 August belongs to the week of 29
        // July, which is week 5 of July.
        QCOMPARE(label("2024-08-02T12:00:00", "2024-08-02T12:00:00"), "2024July" + nth + " 7/29~8/4");
        // An unknown locale falls back to Chinese month names instead of keeping the English ones
        // set before.
        DateTimeExt::setLocale("nonsense");
        QCOMPARE(label("2024-08-02T12:00:00", "2024-08-02T12:00:00"), "2024七月" + nth + " 7/29~8/4");
    }

    void groups()
    {
        // The title looks at the time too, the group only at the date. Seven days back to the
        // second, the title shrinks to the month while the group is still the day; one second
        // later the title is the full date.
        const auto now = date("2024-03-10T12:00:00");
        const struct {
            const char* date;
            const char* group;
            const char* title;
        } cases[] = {
            {"2024-03-09T01:02:03", "2024-03-09", "2024-03-09"},
            {"2024-03-03T12:00:01", "2024-03-03", "2024-03-03"},
            {"2024-03-03T12:00:00", "2024-03-03", "2024-03"},
            {"2024-02-28T12:00:00", "2024-02-01", "2024-02"},
            {"2023-12-31T12:00:00", "2023-01-01", "2023"},
            {"2025-12-31T12:00:00", "2025-01-01", "2025-12-31"},
        };
        for (const auto& [date, group, title] : cases) {
            QCOMPARE(DateTimeExt::ymdGroup(this->date(date).date(), now.date()).toString(Qt::ISODate), group);
            QCOMPARE(DateTimeExt::ymdGroupString(this->date(date), now), title);
        }
        QCOMPARE(DateTimeExt::toSerialString(date("2024-03-03T15:04:05")), "20240303150405");
        // A time in UTC is written as local time, here three hours behind: 15:04:05 becomes
        // 12:04:05.
        QCOMPARE(DateTimeExt::toSerialString(date("2024-03-03T15:04:05Z")), "20240303120405");
    }

    void relativeTimes()
    {
        const auto now = date("2024-03-10T12:00:00");
        // Positive seconds lie in the past. Units are cut off, not rounded: 3599 seconds are 59
        // minutes, and a year counts as 365 days.
        const auto ago = [&](qint64 seconds) { return DateTimeExt::ago(now.addSecs(-seconds), now); };
        constexpr qint64 day = 86400;
        QCOMPARE(ago(-100), Trans::tr("time_just"));
        QCOMPARE(ago(59), Trans::tr("time_just"));
        QCOMPARE(ago(3599), "59" + Trans::tr("time_minutesAgo"));
        QCOMPARE(ago(day - 1), "23" + Trans::tr("time_hoursAgo"));
        QCOMPARE(ago(365 * day - 1), "364" + Trans::tr("time_daysAgo"));
        QCOMPARE(ago(365 * day), "1" + Trans::tr("time_yearsAgo"));
        QCOMPARE(DateTimeExt::ago(date("1999-12-31T00:00:00"), now), "");
    }

    void sizesAndDurations()
    {
        const struct {
            qint64 bytes;
            const char* text;
        } sizes[] = {{1023, "1023"}, {1024, "1.0K"}, {1536, "1.5K"}, {1'048'575, "1023.99K"}, {1'048'576, "1.0M"},
            {1'073'741'823, "1023.99M"}, {1'073'741'824, "1.0G"}, {5'000'000'000'000, "4656.61G"}};
        // Fractions are cut to two digits, so one byte short of 1M stays 1023.99K. G is the
        // largest unit, even for thousands of them.
        for (const auto& [bytes, text] : sizes)
            QCOMPARE(IntExt::byteDescription(bytes), text);
        // Minutes aren't carried into hours: 7530 = 125 * 60 + 30.
        QCOMPARE(IntExt::secondsToMMss(7530), "125:30");
        QCOMPARE(IntExt::secondsToMMss(5), "00:05");

        const QString d = Trans::tr("duration_unit_day"), h = Trans::tr("duration_unitFull_hour"),
                      m = Trans::tr("duration_unitFull_minute");
        QCOMPARE(IntExt::minutesToDuration(1500), "1" + d + "1" + h + "0" + m);
        QCOMPARE(IntExt::minutesToDuration(60), "1" + h + "0" + m);
        QCOMPARE(IntExt::msToDuration(59 * 60'000 + 59'999), "59" + m);
        // Unlike minutesToDuration, this leaves out minutes that are zero, unless nothing else
        // remains, as in the next check.
        QCOMPARE(NumExt::durationString(90'000'000), "1" + d + "1" + h);
        QCOMPARE(NumExt::durationString(59'999.9), "0" + m);
        // 3,720,000 ms are 62 minutes, giving one hour and two minutes.
        const auto details = NumExt::durationDetails(3'720'000);
        QCOMPARE(details.size(), 2);
        QCOMPARE(details[1], std::pair(qint64(2), m));
    }
};

QTEST_GUILESS_MAIN(DateTimeExtTest)
#include "date_time_ext_test.moc"

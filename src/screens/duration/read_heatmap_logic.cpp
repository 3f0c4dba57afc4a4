/*
 * Turns the reading time of each day into heat levels and into one row for each month and year.
 * load() sums the days up in maps sorted by date, then walks from the first month to the last so
 * that the lists have no gaps. rowOf() relies on that: it computes a row from the distance to the
 * first month instead of searching. A date handed to the page is answered with monthWanted() after
 * the rows are set.
 */
#include "screens/duration/read_heatmap_logic.h"

#include "model/read_record.h"
#include "settings/date_time_ext.h"
#include "settings/num_ext.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/read_record_dbm.h"

namespace reader {

namespace {

// One level for each 48 minutes that were begun; from eight hours on it's the highest.
int levelOf(qint64 duration)
{
    constexpr qint64 step = 2'880'000;
    // Adding step - 1 rounds the division up: 2,880,000 ms give 1, one more gives 2, and eight
    // hours give 10. A duration of 0 is lifted to 1.
    return int(std::clamp<qint64>((duration + step - 1) / step, 1, 10));
}

QString titleOf(const QString& name, int days)
{
    return name + " ▪ " + Trans::tr("duration_accumulation") + QString::number(days) + Trans::tr("duration_unit_day");
}

// The first day serves as the key under which all days of the month meet.
QDate monthOf(QDate day) { return QDate(day.year(), day.month(), 1); }
QDate yearOf(QDate day) { return QDate(day.year(), 1, 1); }

}

QString ReadHeatmapLogic::monthTitle(const Span& month)
{
    return titleOf(DateTimeExt::format(month.start.startOfDay(), "yMMMM"), month.days);
}

QString ReadHeatmapLogic::yearTitle(const Span& year) { return titleOf(QString::number(year.start.year()), year.days); }

QString ReadHeatmapLogic::summaryOf(const Span& span)
{
    return Trans::tr("duration_accumulation") + IntExt::msToDuration(span.duration);
}

QStringList ReadHeatmapLogic::monthNames()
{
    QStringList names;
    // The year only completes the date; the format leaves just the month's name.
    for (int month = 1; month <= 12; ++month)
        names.append(DateTimeExt::format(QDate(2024, month, 1).startOfDay(), "MMM"));
    return names;
}

PageTask<> ReadHeatmapLogic::load()
{
    const QList<ReadRecord> records = co_await Dbm::readRecord().getRecords(ReadRecordGroup::day);
    HeatLevels levels;
    QMap<QDate, Span> months, years;
    for (const ReadRecord& record : records) {
        const QDate day(int(record.year), int(record.month), int(record.day));
        // Numbers that form no real date are skipped, or they would become a key and spoil the
        // range of months.
        if (!day.isValid())
            continue;
        levels[day] = levelOf(record.duration);
        // The class has its own monthOf() and yearOf() for a Span, which hide the ones for a date;
        // hence the qualifier. A missing entry is created empty. Each record adds one day, so a
        // day must come only once.
        for (Span* span : {&months[reader::monthOf(day)], &years[reader::yearOf(day)]}) {
            ++span->days;
            span->duration += record.duration;
        }
    }
    // The months between them, too.
    const QDate today = QDate::currentDate();
    // The map is sorted, so its ends are the earliest and the latest month. Without records only
    // the current month is listed.
    const QDate first = months.isEmpty() ? reader::monthOf(today) : months.firstKey();
    const QDate last = months.isEmpty() ? first : months.lastKey();
    QList<Span> allMonths, allYears;
    // With records in January and March, February gets a row with 0 days.
    for (QDate month = first; month <= last; month = month.addMonths(1)) {
        const Span span = months.value(month);
        allMonths.append({month, span.days, span.duration});
    }
    for (QDate year = reader::yearOf(first); year <= last; year = year.addYears(1)) {
        const Span span = years.value(year);
        allYears.append({year, span.days, span.duration});
    }
    m_levels = levels;
    m_months.setRecords(allMonths);
    m_years.setRecords(allYears);
    emit loaded();
    if (const auto date = argument<QDate>())
        emit monthWanted(rowOf(date->year(), date->month()));
}

int ReadHeatmapLogic::rowOf(int year, int month) const
{
    if (m_months.records().isEmpty())
        return -1;
    const QDate first = m_months.records().first().start;
    // If the first row is November 2023, February 2024 gives 12 + 2 - 11 = 3. An empty list has to
    // return earlier, as the clamp's upper limit would be -1.
    return std::clamp((year - first.year()) * 12 + month - first.month(), 0, m_months.count() - 1);
}

}

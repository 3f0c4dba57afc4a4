/*
 * Computes the limits, the neighbours, the label and the bar chart of a reading period. The group
 * decides everything: which dates bound the period, how far a step goes and which field of a
 * record places it on the chart. For the chart, a list of bars is laid out first, the durations
 * are summed by place, and setScale() then picks the unit and the grid lines from the longest bar.
 * Groups other than week, month and year have no limits and are charted by years.
 */
#include "screens/duration/reading_period.h"

#include "settings/date_time_ext.h"
#include "settings/trans.h"

#include <cmath>

namespace reader {

namespace {

constexpr double kMinute = 60'000;

// One bar of the chart. The place is compared with a field of the records, so both must count
// alike: from 1 for days and months, or as full years.
struct Bar {
    qint64 place = 0;
    QString label;
};

QList<Bar> weekBars()
{
    const QStringList names = Trans::tr("duration_weeks").split(u',');
    QList<Bar> bars;
    // value() gives an empty label if the translation has fewer than seven names, where an index
    // would fail.
    for (int day = 1; day <= 7; ++day)
        bars.append({day, names.value(day - 1)});
    return bars;
}

QList<Bar> monthBars(int days)
{
    QList<Bar> bars;
    for (int day = 1; day <= days; ++day) {
        // Of 31 days this labels 1, 5, 10, 15, 20, 25 and 31. The limit of 27 drops the 30, which
        // would stand right beside the 31; in a month of 30 days it is labelled as the last.
        const bool isLabelled = day == 1 || day == days || (day % 5 == 0 && day <= 27);
        bars.append({day, isLabelled ? QString::number(day) : QString()});
    }
    return bars;
}

QList<Bar> yearBars()
{
    QList<Bar> bars;
    for (int month = 1; month <= 12; ++month)
        bars.append({month, QString::number(month)});
    return bars;
}

// At least five.
QList<Bar> allBars(qint64 first, qint64 last)
{
    // A single year, 2024, is widened to 2020 to 2024.
    first = std::min(first, last - 4);
    // Rounds a fifth of the number of years up, which leaves at most five labels. 2013 to 2024 are
    // 12 years, so the step is 3 and 2013, 2016, 2019 and 2022 are labelled.
    const qint64 step = (last - first + 1 + 4) / 5;
    QList<Bar> bars;
    for (qint64 year = first; year <= last; ++year)
        bars.append({year, year % step == 0 ? QString::number(year) : QString()});
    return bars;
}

void setScale(BarChartData& chart, double longest)
{
    // The heights and the longest come in minutes. All are divided alike: a longest bar of 150
    // minutes switches the chart to hours and is 2.5 high.
    const double divisor = longest < 60 ? 1 : longest < 1440 ? 60 : 1440;
    chart.unit = longest < 60 ? QStringLiteral("m") : longest < 1440 ? QStringLiteral("h") : QStringLiteral("d");
    for (double& height : chart.heights)
        height /= divisor;
    // At least 1, because a top of 0 would make the interval 0 and the loop below endless.
    chart.top = std::max(1.0, longest / divisor);
    const int interval = int(std::ceil(chart.top / 5));
    for (int line = 0; line <= chart.top; line += interval)
        chart.lines.append(line);
    // A whole top gets its own line when the interval misses it. With 7 hours the interval is 2,
    // so the lines are 0, 2, 4, 6 and then 7.
    if (chart.top == std::floor(chart.top) && chart.lines.last() != chart.top)
        chart.lines.append(int(chart.top));
}

}

std::optional<qint64> ReadingPeriod::start() const
{
    const QDateTime day = date.startOfDay();
    switch (group) {
    case ReadRecordGroup::week:
        return DateTimeExt::startOfWeek(day).toMSecsSinceEpoch();
    case ReadRecordGroup::month:
        return DateTimeExt::startOfMonth(day).toMSecsSinceEpoch();
    case ReadRecordGroup::year:
        return DateTimeExt::startOfYear(day).toMSecsSinceEpoch();
    default:
        return {};
    }
}

std::optional<qint64> ReadingPeriod::end() const
{
    const QDateTime day = date.startOfDay();
    switch (group) {
    case ReadRecordGroup::week:
        return DateTimeExt::endOfWeek(day).toMSecsSinceEpoch();
    case ReadRecordGroup::month:
        return DateTimeExt::endOfMonth(day).toMSecsSinceEpoch();
    case ReadRecordGroup::year:
        return DateTimeExt::endOfYear(day).toMSecsSinceEpoch();
    default:
        return {};
    }
}

ReadingPeriod ReadingPeriod::moved(int steps) const
{
    switch (group) {
    case ReadRecordGroup::week:
        return {group, date.addDays(7 * steps)};
    case ReadRecordGroup::month:
        // A day cut off by a shorter month doesn't come back: 31 January goes to 28 February in a
        // common year, and from there to 28 March.
        return {group, date.addMonths(steps)};
    case ReadRecordGroup::year:
        // From 29 February to 1 March.
        return {group, QDate(date.year() + steps, date.month(), 1).addDays(date.day() - 1)};
    default:
        return *this;
    }
}

QString ReadingPeriod::label() const
{
    switch (group) {
    case ReadRecordGroup::week:
        return DateTimeExt::weekOfMonthDescription(date.startOfDay());
    case ReadRecordGroup::month:
        return DateTimeExt::format(date.startOfDay(), "yMMMM");
    case ReadRecordGroup::year:
        return QString::number(date.year());
    default:
        return {};
    }
}

BarChartData ReadingPeriod::chart(const QList<ReadRecord>& records) const
{
    QList<Bar> bars;
    // The field that places a record must fit the bars chosen with it. The year is for the groups
    // that end up in the default branch.
    qint64 ReadRecord::* place = &ReadRecord::year;
    switch (group) {
    case ReadRecordGroup::week:
        place = &ReadRecord::week;
        bars = weekBars();
        break;
    case ReadRecordGroup::month:
        place = &ReadRecord::day;
        bars = monthBars(date.daysInMonth());
        break;
    case ReadRecordGroup::year:
        place = &ReadRecord::month;
        bars = yearBars();
        break;
    default:
        // Takes the range from the ends of the list, so the records must come in ascending order
        // of years.
        bars = records.isEmpty() ? allBars(date.year(), date.year()) : allBars(records.first().year, records.last().year);
    }

    QHash<qint64, qint64> durations;
    // Records with the same place are added together. A bar without any gets 0 below, and a record
    // whose place has no bar isn't drawn.
    for (const ReadRecord& record : records)
        durations[record.*place] += record.duration;
    BarChartData chart;
    double longest = records.isEmpty() ? 1 : 0;
    for (const Bar& bar : bars) {
        chart.labels.append(bar.label);
        chart.heights.append(double(durations.value(bar.place)) / kMinute);
        longest = std::max(longest, chart.heights.last());
    }
    // Needs all the heights first, since the unit depends on the longest one.
    setScale(chart, longest);
    return chart;
}

}

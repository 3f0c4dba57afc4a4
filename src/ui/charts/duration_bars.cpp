/*
 * Turns a flat list of daily durations into the rows of a folding list: a row for each month,
 * followed by its days while the month is open. Both a new list of days and the toggling of a
 * month end in show(), which groups the days anew and replaces all records. Only the days and the
 * keys of the open months are kept between two rebuilds.
 */
#include "ui/charts/duration_bars.h"

#include "settings/date_time_ext.h"
#include "settings/num_ext.h"

namespace reader {

namespace {

struct Month {
    QString key;
    QList<DateDuration> days;
    qint64 total = 0;
    qint64 longest = 0;
};

// In the order in which they come first.
QList<Month> monthsOf(const QList<DateDuration>& days)
{
    QList<Month> months;
    // Indexes instead of pointers: appending to months may move the ones that are there.
    QHash<QString, qsizetype> places;
    for (const DateDuration& day : days) {
        const QString key = day.date.toString(u"yyyy-MM");
        if (!places.contains(key)) {
            places[key] = months.size();
            months.append(Month {key});
        }
        Month& month = months[places[key]];
        month.days.append(day);
        month.total += day.duration;
        month.longest = std::max(month.longest, day.duration);
    }
    return months;
}

// A whole below 1 gives 0, which avoids a division by zero.
double share(qint64 part, qint64 whole) { return whole < 1 ? 0 : std::clamp(double(part) / double(whole), 0.0, 1.0); }

}

void DurationBars::setDays(const QVariant& days)
{
    m_days = days.value<QList<DateDuration>>();
    m_open.clear();
    show();
    emit daysChanged();
}

void DurationBars::toggle(const QString& month)
{
    // remove() tells whether the key was there, so an open month is closed by the test itself.
    if (!m_open.remove(month))
        m_open.insert(month);
    show();
}

void DurationBars::show()
{
    const QList<Month> months = monthsOf(m_days);
    qint64 most = 0;
    for (const Month& month : months)
        most = std::max(most, month.total);

    QList<Bar> bars;
    for (const Month& month : months) {
        const bool isOpen = m_open.contains(month.key);
        // The bars of months begin at half the width: totals of 10 and 5 hours give 1.0 and 0.75.
        // Days are measured from 0 against the longest day of their own month.
        bars.append({month.key, DateTimeExt::format(month.days.first().date.startOfDay(), "yMMMM"),
            NumExt::durationString(double(month.total)), most > 0 ? 0.5 + 0.5 * share(month.total, most) : 0, true, isOpen});
        for (const DateDuration& day : isOpen ? month.days : QList<DateDuration>())
            bars.append({day.date.toString(Qt::ISODate), DateTimeExt::format(day.date.startOfDay(), "d"),
                NumExt::durationString(double(day.duration)), share(day.duration, month.longest)});
    }
    m_rows.setRecords(bars);
}

}

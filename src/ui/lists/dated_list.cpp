/*
 * Sorts times into periods and makes the texts of each period once, at its first use.
 */
#include "ui/lists/dated_list.h"

#include "settings/date_time_ext.h"

namespace reader {

// The reference holds only until the next call, which may insert an entry and move the others.
const Period& Periods::at(const QDateTime& time)
{
    const QDate first = DateTimeExt::ymdGroup(time.date(), m_today);
    Period& period = m_periods[first];
    // An empty key marks an entry that the lookup has just created.
    if (period.key.isEmpty()) {
        const QDateTime start = first.startOfDay();
        period = {start.toString(Qt::ISODate), DateTimeExt::ymdGroupString(start)};
    }
    return period;
}

// The key is the period's start as ISO text, so the title can be made from it alone.
QString periodTitle(const QString& key) { return DateTimeExt::ymdGroupString(QDateTime::fromString(key, Qt::ISODate)); }

}

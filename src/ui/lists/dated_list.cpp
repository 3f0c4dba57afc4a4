#include "ui/lists/dated_list.h"

#include "settings/date_time_ext.h"

namespace reader {

const Period& Periods::at(const QDateTime& time)
{
    if (const QDate today = QDate::currentDate(); today != m_today) {
        m_today = today;
        m_days.clear();
    }
    Period& period = m_days[time.date()];
    if (period.key.isEmpty()) {
        const QDateTime start = DateTimeExt::ymdGroup(time);
        period = {start.toString(Qt::ISODate), DateTimeExt::ymdGroupString(start)};
    }
    return period;
}

QString periodTitle(const QString& key) { return DateTimeExt::ymdGroupString(QDateTime::fromString(key, Qt::ISODate)); }

}

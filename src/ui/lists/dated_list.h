// The dates under which a page lists its records: `periods` of a DatedList.
#pragma once

#include <QDateTime>
#include <QHash>
#include <QList>
#include <QVariant>

namespace reader {

struct Period {
    // Tells the period apart from others with the same title.
    QString key;
    QString title;
};

// By days in this month, by months in this year, by years before it. A day that lies further back has its month as title.
// As of the day on which this was made.
class Periods {
public:
    const Period& at(const QDateTime& time);

private:
    // By their first days. The texts of dates take long, and lists have many.
    QHash<QDate, Period> m_periods;
    QDate m_today = QDate::currentDate();
};
QString periodTitle(const QString& key);

// Each with the row at which it begins. Records of one period stand together.
template <typename R, typename F> QVariantList periodsOf(const QList<R>& records, F periodOf)
{
    QVariantList periods;
    QString last;
    for (qsizetype row = 0; row < records.size(); ++row) {
        const Period period = periodOf(records[row]);
        if (period.key != last)
            periods.append(QVariantMap {{"key", period.key}, {"title", period.title}, {"row", row}});
        last = period.key;
    }
    return periods;
}

}

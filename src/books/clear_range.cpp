/*
 * Turns a chosen range or a written date into local times to compare records with.
 */
#include "books/clear_range.h"

#include <QStringList>

namespace reader {

QDateTime ClearRanges::monthAgo(QDate today)
{
    // Counted from the first, since addMonths alone would cut the day: 31 March 2026 becomes 1
    // February plus 30 days, 3 March.
    return QDate(today.year(), today.month(), 1).addMonths(-1).addDays(today.day() - 1).startOfDay();
}

bool ClearRanges::contains(ClearRange range, qint64 time)
{
    if (range == ClearRange::today)
        return time >= QDate::currentDate().startOfDay().toMSecsSinceEpoch();
    return range == ClearRange::all || time < monthAgo().toMSecsSinceEpoch();
}

ClearRanges::Period ClearRanges::period(const QString& text)
{
    const QStringList parts = text.split(u'-');
    // Missing parts count as 1: "2026-07" runs from 1 July to 1 August.
    const auto part = [&](qsizetype index) { return index < parts.size() ? parts[index].toInt() : 1; };
    const QDate start(part(0), part(1), part(2));
    const QDate end = parts.size() > 2 ? start.addDays(1) : parts.size() > 1 ? start.addMonths(1) : start.addYears(1);
    return {start.startOfDay(), end.startOfDay()};
}

}

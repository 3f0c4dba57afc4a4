// Which records of a list that grows by itself are cleared: by their age, or by a period such as "2026-07".
#pragma once

#include <QDateTime>

namespace reader {

enum class ClearRange { today, monthAgo, all };

namespace ClearRanges {

// Midnight of the same day of the month before; a day past its end runs on into this month.
QDateTime monthAgo(QDate today = QDate::currentDate());

// Whether what has this time, in milliseconds, goes with it.
bool contains(ClearRange range, qint64 time);

// From the first moment of a year, a month or a day up to the next one's.
struct Period {
    QDateTime start;
    QDateTime end;
};
Period period(const QString& text);

}

}

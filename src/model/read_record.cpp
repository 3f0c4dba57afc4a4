/*
 * Writes a record as JSON, copies it for another period and tells when its hour is over. The
 * fields for the running count stay out of the JSON and are reset in copies.
 */
#include "model/read_record.h"

namespace reader {

Json ReadRecord::toJson() const
{
    return {{"userId", userId}, {"deviceId", deviceId}, {"bookUrl", bookUrl}, {"deviceName", deviceName}, {"bookName", bookName},
        {"origin", origin}, {"type", type}, {"startTime", startTime}, {"endTime", endTime}, {"duration", duration},
        {"year", year}, {"month", month}, {"week", week}, {"day", day}, {"hour", hour}};
}

ReadRecord ReadRecord::copyWith(
    std::optional<qint64> year, std::optional<qint64> month, std::optional<qint64> week, std::optional<qint64> day) const
{
    ReadRecord copy = *this;
    copy.year = year.value_or(this->year);
    copy.month = month.value_or(this->month);
    copy.week = week.value_or(this->week);
    copy.day = day.value_or(this->day);
    copy.countStart = copy.pausedAt = copy.pausedTotal = 0;
    copy.book.reset();
    return copy;
}

// Measures from the full hour, not from `startTime`: for hour 14, 14:59:59 is 3599 seconds on and
// still inside, 15:00:00 is 3600 and crosses. An earlier time gives a negative number and doesn't
// cross, nor does a record without a book.
bool ReadRecord::isCross(const QDateTime& time) const
{
    if (bookUrl.isEmpty())
        return false;
    const QDateTime start(QDate(int(year), int(month), int(day)), QTime(int(hour), 0));
    return start.secsTo(time) >= 3600;
}

}

// What the pages of the reading time write: durations for DurationText, {number, unit} each, and dates.
#pragma once

#include "settings/date_time_ext.h"
#include "settings/num_ext.h"
#include "settings/trans.h"

#include <QVariant>

namespace reader {

inline QVariantList durationParts(const QList<std::pair<qint64, QString>>& details)
{
    QVariantList parts;
    for (const auto& [number, unit] : details)
        parts.append(QVariantMap {{"number", number}, {"unit", unit}});
    return parts;
}

// Days and hours, or hours and minutes.
inline QVariantList durationParts(qint64 milliseconds) { return durationParts(NumExt::durationDetails(double(milliseconds))); }

inline QVariantList hoursAndMinutes(qint64 milliseconds)
{
    const qint64 minutes = milliseconds / 60'000;
    QList<std::pair<qint64, QString>> details {{minutes % 60, Trans::tr("duration_unitFull_minute")}};
    if (minutes >= 60)
        details.prepend({minutes / 60, Trans::tr("duration_unitFull_hour")});
    return durationParts(details);
}

// With its year, unless that is the current one.
inline QString monthOf(qint64 time)
{
    const QDateTime date = QDateTime::fromMSecsSinceEpoch(time);
    return DateTimeExt::format(date, date.date().year() == QDate::currentDate().year() ? "MMM" : "yMMM");
}

}

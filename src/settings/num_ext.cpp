#include "settings/num_ext.h"

#include "base/json.h"
#include "settings/trans.h"

namespace reader {

namespace {

using Parts = QList<std::pair<qint64, QString>>;

Parts split(qint64 minutes, bool minutesAfterDays)
{
    const std::pair minutePart(minutes % 60, Trans::tr("duration_unitFull_minute"));
    const std::pair hourPart(minutes / 60 % 24, Trans::tr("duration_unitFull_hour"));
    if (minutes < 60)
        return {minutePart};
    if (minutes < 24 * 60)
        return {hourPart, minutePart};
    Parts parts {{minutes / (24 * 60), Trans::tr("duration_unit_day")}, hourPart};
    if (minutesAfterDays)
        parts.append(minutePart);
    return parts;
}

QString join(const Parts& parts)
{
    QString text;
    for (const auto& [number, unit] : parts)
        text += QString::number(number) + unit;
    return text;
}

QString twoDigits(qint64 number) { return QString::number(number).rightJustified(2, u'0'); }

}

QString IntExt::byteDescription(qint64 bytes)
{
    constexpr qint64 K = 1024, M = 1024 * K, G = 1024 * M;
    // JSON writes a whole number among reals with its ".0".
    const auto in = [bytes](qint64 unit) { return toText(Json(double(bytes * 100 / unit) / 100)); };
    if (bytes < K)
        return QString::number(bytes);
    if (bytes < M)
        return in(K) + u'K';
    return bytes < G ? in(M) + u'M' : in(G) + u'G';
}

QString IntExt::secondsToMMss(qint64 seconds) { return twoDigits(seconds / 60) + u':' + twoDigits(seconds % 60); }

QString IntExt::minutesToDuration(qint64 minutes) { return join(split(minutes, true)); }

QString IntExt::msToDuration(qint64 milliseconds) { return minutesToDuration(milliseconds / 60'000); }

QList<std::pair<qint64, QString>> NumExt::durationDetails(double milliseconds)
{
    return split(qint64(milliseconds / 1000 / 60), false);
}

QString NumExt::durationString(double milliseconds) { return join(durationDetails(milliseconds)); }

}

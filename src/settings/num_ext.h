// Sizes and durations as people read them.
#pragma once

#include <QList>
#include <QString>

#include <utility>

namespace reader {

namespace IntExt {
// "1.5K", "12.34M": two decimals at most, cut off.
QString byteDescription(qint64 bytes);
// "125:30".
QString secondsToMMss(qint64 seconds);
// Days, hours and minutes.
QString minutesToDuration(qint64 minutes);
QString msToDuration(qint64 milliseconds);
}

namespace NumExt {
// The number and the unit of each part of a duration. From one day on the minutes are left out.
QList<std::pair<qint64, QString>> durationDetails(double milliseconds);
// The same as one text.
QString durationString(double milliseconds);
}

}

/*
 * Keeps the display statistics of one dialog up to date and writes them as JSON.
 */
#include "model/dialog_record.h"

#include <QDateTime>

namespace reader {

Json DialogRecord::toJson() const
{
    return {{"id", id}, {"firstDisplayTime", firstDisplayTime}, {"lastDisplayTime", lastDisplayTime},
        {"totalDisplayTime", totalDisplayTime}, {"maxDisplayDuration", maxDisplayDuration}, {"displayTimes", displayTimes}};
}

// `shownAt` must come from the same millisecond clock: a showing from 1000 to 4000 adds 3000 to
// the total.
void DialogRecord::recordClose(qint64 shownAt)
{
    if (firstDisplayTime == 0)
        firstDisplayTime = shownAt;
    lastDisplayTime = shownAt;
    const qint64 span = QDateTime::currentMSecsSinceEpoch() - shownAt;
    totalDisplayTime += span;
    maxDisplayDuration = std::max(maxDisplayDuration, span);
    ++displayTimes;
}

}

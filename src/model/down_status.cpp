/*
 * Tells finished downloads from those that may go on, and gives a status its text.
 */
#include "model/down_status.h"

#include "base/enum_names.h"

namespace reader {

bool isNotFinalState(DownStatus status)
{
    switch (status) {
    case DownStatus::complete:
    case DownStatus::notFound:
    case DownStatus::failed:
    case DownStatus::canceled:
        return false;
    // Enqueued, running, waiting to retry and paused end up here.
    default:
        return true;
    }
}

QString toText(DownStatus status) { return QStringLiteral("DownStatus.") + enumName(status); }

}

// The states of a download, stored by name.
#pragma once

#include <QString>

namespace reader {

enum class DownStatus { enqueued, running, complete, notFound, failed, canceled, waitingToRetry, paused };

// Whether the download may still go on.
bool isNotFinalState(DownStatus status);
QString toText(DownStatus status);

}

// How often and how long a dialog or notice of the server was shown.
#pragma once

#include "base/json.h"

namespace reader {

struct DialogRecord {
    QString id;
    // Milliseconds since 1970; 0 when it was never shown.
    qint64 firstDisplayTime = 0;
    qint64 lastDisplayTime = 0;
    // Milliseconds on screen in all, and the longest showing.
    qint64 totalDisplayTime = 0;
    qint64 maxDisplayDuration = 0;
    qint64 displayTimes = 0;

    Json toJson() const;
    QString toString() const { return toText(toJson()); }
    // Counts a showing that began at `shownAt` and ends now.
    void recordClose(qint64 shownAt);
};

}

// A book source whose request is running. A row left from the last run names a source that may have ended it.
#pragma once

#include "base/json.h"

namespace reader {

struct CrashSource {
    QString url;
    QString reserved;

    Json toJson() const { return {{"url", url}, {"reserved", reserved}}; }
    QString toString() const { return toText(toJson()); }
};

}

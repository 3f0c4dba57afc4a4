// The mark of a read feed article. Its table exists for other builds; this one has no use for it.
#pragma once

#include "base/json.h"

namespace reader {

struct RssReadRecord {
    QString record;
    qint64 read = 0;

    Json toJson() const { return {{"record", record}, {"read", read}}; }
    QString toString() const { return toText(toJson()); }
};

}

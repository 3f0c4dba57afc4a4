// The layout's fingerprint. Its table exists for other builds; this one has no use for it.
#pragma once

#include "base/json.h"

namespace reader {

struct RoomMasterTable {
    qint64 id = 0;
    QString identityHash;

    Json toJson() const { return {{"id", id}, {"identity_hash", identityHash}}; }
    QString toString() const { return toText(toJson()); }
};

}

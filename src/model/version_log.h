// One released version in the change log.
#pragma once

#include "base/json.h"

namespace reader {

struct VersionLog {
    QString intro;
    QString reserved;
    // The full release notes.
    QString url;
    QString version;
    // The version when the log gives no date.
    QString date;

    // Throws at a value of a wrong kind.
    static VersionLog fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}

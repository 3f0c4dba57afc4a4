// A pattern for the addresses that the in-app browser refuses to load.
#pragma once

#include "base/json.h"

namespace reader {

struct Interceptor {
    QString regex;
    qint64 enabled = 0;

    Json toJson() const { return {{"regex", regex}, {"enabled", enabled}}; }
    QString toString() const { return toText(toJson()); }
};

}

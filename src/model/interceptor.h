// A pattern for links that the user follows in the in-app browser.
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

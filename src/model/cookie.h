// A stored cookie text. Its table exists for other builds: the program's cookies live in the cookie store.
#pragma once

#include "base/json.h"

namespace reader::store {

struct Cookie {
    QString url;
    QString cookie;

    Json toJson() const { return {{"url", url}, {"cookie", cookie}}; }
    QString toString() const { return toText(toJson()); }
};

}

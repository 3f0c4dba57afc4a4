// A stored value with a deadline. Its table exists for other builds; this one has no use for it.
#pragma once

#include "base/json.h"

namespace reader::store {

struct Cache {
    QString key;
    QString value;
    qint64 deadline = 0;

    Json toJson() const { return {{"key", key}, {"value", value}, {"deadline", deadline}}; }
    QString toString() const { return toText(toJson()); }
};

}

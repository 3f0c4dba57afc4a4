// A stored server entry, which has nothing to do with the local web server.
// Its table exists for other builds; this one has no use for it.
#pragma once

#include "base/json.h"

namespace reader::store {

struct Server {
    qint64 id = 0;
    QString name;
    QString type;
    QString config;
    qint64 sortNumber = 0;

    Json toJson() const { return {{"id", id}, {"name", name}, {"type", type}, {"config", config}, {"sortNumber", sortNumber}}; }
    QString toString() const { return toText(toJson()); }
};

}

// A feed subscription. Its table exists for other builds; this one has no use for it.
#pragma once

#include "base/json.h"

namespace reader {

struct RssSub {
    qint64 id = 0;
    QString name;
    QString url;
    qint64 type = 0;
    qint64 customOrder = 0;
    qint64 autoUpdate = 0;
    qint64 update = 0;

    Json toJson() const
    {
        return {{"id", id}, {"name", name}, {"url", url}, {"type", type}, {"customOrder", customOrder},
            {"autoUpdate", autoUpdate}, {"update", update}};
    }
    QString toString() const { return toText(toJson()); }
};

}

// A dictionary rule. Its table exists for other builds; this one has no use for it.
#pragma once

#include "base/json.h"

namespace reader {

struct DictRule {
    QString name;
    QString urlRule;
    QString showRule;
    qint64 enabled = 0;
    qint64 sortNumber = 0;

    Json toJson() const
    {
        return {{"name", name}, {"urlRule", urlRule}, {"showRule", showRule}, {"enabled", enabled}, {"sortNumber", sortNumber}};
    }
    QString toString() const { return toText(toJson()); }
};

}

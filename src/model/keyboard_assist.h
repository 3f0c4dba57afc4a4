// A text offered above the keyboard. Its table exists for other builds; this one has no use for it.
#pragma once

#include "base/json.h"

namespace reader {

struct KeyboardAssist {
    qint64 type = 0;
    QString key;
    QString value;
    qint64 serialNo = 0;

    Json toJson() const { return {{"type", type}, {"key", key}, {"value", value}, {"serialNo", serialNo}}; }
    QString toString() const { return toText(toJson()); }
};

}

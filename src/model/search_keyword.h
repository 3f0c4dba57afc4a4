// A word that the user searched for.
#pragma once

#include "base/json.h"

namespace reader {

struct SearchKeyword {
    QString word;
    // How often it was searched, and when last, in milliseconds since 1970.
    qint64 usage = 0;
    qint64 lastUseTime = 0;

    Json toJson() const { return {{"word", word}, {"usage", usage}, {"lastUseTime", lastUseTime}}; }
    QString toString() const { return toText(toJson()); }
};

}

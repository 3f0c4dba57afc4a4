// A rule that finds the chapter titles of plain-text books.
#pragma once

#include "base/json.h"

namespace reader {

struct TxtTocRule {
    // -1 until the rule is stored.
    qint64 id = -1;
    QString name;
    // A regular expression that matches a title line.
    QString rule;
    QString example;
    qint64 serialNumber = 0;
    qint64 enable = 0;

    // Throws when a text key holds something else.
    static TxtTocRule fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }

    TxtTocRule copyWith(qint64 id) const;
};

}

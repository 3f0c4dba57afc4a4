// What a web page tells about the book that it belongs to.
#pragma once

#include "base/json.h"

namespace reader {

struct StoryBook {
    QString name;
    QString cover;
    QString url;
    QString intro;
    QString author;
    QString kind;
    QString lastChapter;

    // Throws at a value of a wrong kind.
    static StoryBook fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}

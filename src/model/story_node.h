// A link that was found on a web page. Equal to every other link to the same address.
#pragma once

#include "base/json.h"

#include <QHashFunctions>

#include <memory>

namespace reader {

class Chapter;

struct StoryNode {
    QString title;
    QString href;
    // The place among the links collected for a book; not in JSON.
    qint64 index = 0;
    // The page's own order of its links.
    qint64 ref = -1;

    // Throws at a value of a wrong kind.
    static StoryNode fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }

    // As an entry of a table of contents.
    std::shared_ptr<Chapter> chapter() const;

    bool operator==(const StoryNode& other) const { return href == other.href; }
};

inline size_t qHash(const StoryNode& node, size_t seed = 0) { return qHash(node.href, seed); }

}

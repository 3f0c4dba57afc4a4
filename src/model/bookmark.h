// A marked position in a book. Equal to every other bookmark at the same position.
#pragma once

#include "base/json.h"

#include <QHashFunctions>

namespace reader {

struct Bookmark {
    // Milliseconds since 1970.
    qint64 createAt = 0;
    QString bookUrl;
    QString bookName;
    QString bookAuthor;
    qint64 chapterIndex = 0;
    qint64 chapterPos = 0;
    QString chapterName;
    QString bookText;
    // The text at the position, on one line.
    QString content;

    // Made now, with nothing else set.
    static Bookmark empty();
    Json toJson() const;
    QString toString() const { return toText(toJson()); }

    QString id() const;
    bool operator==(const Bookmark& other) const { return id() == other.id(); }
    // How long ago it was made, in words.
    QString ago() const;
};

inline size_t qHash(const Bookmark& bookmark, size_t seed = 0) { return qHash(bookmark.id(), seed); }

}

// What a screen wants from a list, without SQL.
#pragma once

#include "settings/prefs_other.h"

#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

namespace reader {

struct Fetch {
    // Counted from 1. With only one of the two: the first page, or no limit.
    std::optional<qint64> page;
    std::optional<qint64> size;
    // A keyword; the empty text is none.
    std::optional<QString> name;
};

struct BookFetch : Fetch {
    explicit BookFetch(std::optional<qint64> page = std::nullopt, std::optional<qint64> size = std::nullopt)
        : Fetch {page, size, std::nullopt}
    {
    }

    // None: by last reading, then by latest chapter.
    std::optional<Collation> collation;
    // True also puts pinned books first.
    std::optional<bool> shelf;
    // True: only books that were opened.
    std::optional<bool> hasRead;
    // From 0 on the books of one group.
    std::optional<qint64> group;
    std::optional<bool> finished;
    // Heeded without a group only.
    QList<qint64> excludeGroups;
    // SQL conditions over the books' columns, taken as they are: never put a text from outside into one.
    QStringList conditions;
};

}

// The reading time in a file of its own. It takes little room, and lies beside the texts of chapters, which few people take
// along.
#pragma once

#include "base/task.h"

namespace reader {

namespace store {
class Connection;
}

namespace ReadingTimeFile {

// Below the data root: a part of every backup, and of what a net disk carries.
inline const QString path = QStringLiteral("data/reading_time.json");

// Brings the file up to date. One in which nothing changes keeps its time. Never fails: the shelf goes without it when the texts'
// database is damaged.
Task<> update();

// These throw Error. Of two records of the same hour the longer one counts.

// What the file holds.
void addTo(store::Connection& content, const QString& file);
// What another database holds, as far as it can be read.
void addRecords(store::Connection& content, const QString& database);

}

}

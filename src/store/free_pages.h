// Pages of a database file that hold nothing any more. SQLite keeps them for later rows.
#pragma once

#include "store/connection.h"

namespace reader::store::FreePages {

// The size of the free pages in bytes; none where giving them back isn't worth it.
qint64 sizeOf(Connection& connection);

// A new file, or one that is about to be compacted, can give them back within a moment from then on.
void prepare(Connection& connection);

// Makes the file smaller, when that is worth it.
void giveBack(Connection& connection);
// The same when nobody has asked for it: only when they are a good part of the file.
void giveBackMany(Connection& connection);

}

// What SQLite's refusals mean for the file.
#pragma once

#include "store/connection.h"

namespace reader::store {

// Whether the file is damaged, or no database.
bool isCorrupt(const SqlError& error);

// The disk has no room left.
bool isFull(const SqlError& error);

// The disk doesn't answer any more, or another file lies there now.
bool isLost(const SqlError& error);

}

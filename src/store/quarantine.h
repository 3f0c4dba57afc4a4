// What happens to a database file before it is opened.
#pragma once

#include "store/connection.h"

#include <optional>

namespace reader::store {

// Sets a corrupt or emptied file aside with its journals, so that a new one takes its place, and clears the journals that a
// missing file left behind. Gives the new path of a file that it set aside. Never fails.
std::optional<QString> quarantineIfCorrupt(const QString& path);

// Whether it is such a file, or a journal of one. The user decides when it goes.
bool isSetAside(const QString& path);
// The last one of this file; empty when there is none.
QString lastSetAside(const QString& path);
// Whether one lies beside the open file.
bool hasSetAside(Connection& connection);

// Reads the whole file. A file that can't be read for another reason, such as a locked one, is not corrupt.
bool isDatabaseCorrupt(const QString& path);

}

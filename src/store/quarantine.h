// What happens to a database file before it is opened.
#pragma once

#include <QString>

#include <optional>

namespace reader::store {

// Sets a corrupt or emptied file aside with its journals, so that a new one takes its place, and clears the journals that a
// missing file left behind. Gives the new path of a file that it set aside. Never fails.
std::optional<QString> quarantineIfCorrupt(const QString& path);

// Reads the whole file. A file that can't be read for another reason, such as a locked one, is not corrupt.
bool isDatabaseCorrupt(const QString& path);

}

// A library that came from somebody else: out of a backup, or from a net disk.
#pragma once

#include <QString>

namespace reader::store {

// A file may hold more than rows: triggers and views that run unasked, columns that compute, checks that refuse what is
// written later. One with anything but the known tables is replaced by a new one that has their rows. Any thread. Throws
// SqlError for a file that is no sound database.
void keepKnownTables(const QString& path);

}

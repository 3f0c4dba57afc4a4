// Why the program has no library to begin with.
#pragma once

#include "base/task.h"

namespace reader {

// A folder can't be made, or not be written.
struct FolderError : Error {
    explicit FolderError(const QString& path) : Error("can't write to the folder " + path), path(path) { }
    QString path;
};

// The library of the last start is gone, perhaps with its disk, and the system now names another documents folder. Somebody has
// to decide: an empty library there would pass for the user's from then on.
struct LibraryAwayError : Error {
    LibraryAwayError(const QString& path, const QString& other) : Error("no library at " + path), path(path), other(other) { }
    QString path;
    // Where the library would be now.
    QString other;
};

}

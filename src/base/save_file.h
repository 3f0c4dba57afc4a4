// Files that take their place only when all of them has reached the disk: a full disk leaves the old ones. QSaveFile alone
// doesn't see to that. Its commit() answers true although its last bytes could not be written, and its write() may take
// only a part.
#pragma once

#include "base/task.h"

#include <QSaveFile>

namespace reader {

struct DiskFullError : Error {
    using Error::Error;
};

// These throw Error with the file's path and the reason.

void writeAll(QFileDevice& file, QByteArrayView bytes);
// Waits until the disk has all that was written so far.
void flushToDisk(QFileDevice& file);
// Flushes, checks and puts the file in its place. The only way to commit one.
void commitFile(QSaveFile& file);

// Any thread. Without permissions the file gets the usual ones, or those of the file that it replaces.
void saveFile(const QString& path, QByteArrayView content, QFile::Permissions permissions = {});

// Where a file grows that comes in parts, and may be left behind when the program ends. `finishFile` puts it in its place.
inline QString unfinishedPath(const QString& path) { return path + QStringLiteral(".part"); }
// Whoever writes many at once flushes them together: `isFlushed` leaves it to them.
void finishFile(const QString& path, bool isFlushed = true);

inline constexpr QFile::Permissions ownerOnly = QFile::ReadOwner | QFile::WriteOwner;

}

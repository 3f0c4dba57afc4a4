/*
 * Writes bytes in a loop, pushes them through Qt's buffer and the system's cache, and renames the
 * file only after that. Each step throws through one helper, so a later step never runs after a
 * failed one, and the rename comes last.
 */
#include "base/save_file.h"

#include <cerrno>
#include <cstdio>

#include <unistd.h>

namespace reader {

namespace {

[[noreturn]] void fail(const QFileDevice& file, const QString& reason)
{
    const QString message = file.fileName() + u": "_qs + reason;
    // The reason arrives as text, so a full disk is known by the system's own message for ENOSPC.
    if (reason == qt_error_string(ENOSPC))
        throw DiskFullError(message);
    throw Error(message);
}

// After a part was written, only the second try tells what is wrong.
bool flushFully(QFileDevice& file) { return file.flush() || file.flush(); }

// Some file systems find room, or the lack of it, only now.
bool reachesDisk(const QFileDevice& file)
{
    // These three codes say that the file can't be synced at all, not that data was lost.
    return fsync(file.handle()) == 0 || errno == EINVAL || errno == ENOSYS || errno == ENOTSUP;
}

}

void writeAll(QFileDevice& file, QByteArrayView bytes)
{
    while (!bytes.isEmpty()) {
        const qint64 size = file.write(bytes.data(), bytes.size());
        if (size <= 0) {
            // The failure is certain already; this only brings errorString() up to date.
            flushFully(file);
            fail(file, file.errorString());
        }
        bytes = bytes.sliced(size);
    }
}

void flushToDisk(QFileDevice& file)
{
    if (!flushFully(file))
        fail(file, file.errorString());
    if (!reachesDisk(file))
        fail(file, qt_error_string(errno));
}

void commitFile(QSaveFile& file)
{
    flushToDisk(file);
    if (!file.commit())
        fail(file, file.errorString());
}

void saveFile(const QString& path, QByteArrayView content, QFile::Permissions permissions)
{
    // When a step below throws, the destructor drops the temporary file, and the old one at `path`
    // stays.
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly) || (permissions && !file.setPermissions(permissions)))
        fail(file, file.errorString());
    writeAll(file, content);
    commitFile(file);
}

void finishFile(const QString& path, bool isFlushed)
{
    QFile file(unfinishedPath(path));
    if (!file.open(QIODevice::ReadOnly))
        fail(file, file.errorString());
    // The sync comes first: after a failure the file keeps its unfinished name.
    if ((isFlushed && !reachesDisk(file)) || std::rename(QFile::encodeName(file.fileName()), QFile::encodeName(path)) != 0)
        fail(file, qt_error_string(errno));
}

}

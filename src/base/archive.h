// Zip and tar archives: unpacking them into a folder, listing them, and writing zip files.
#pragma once

#include "base/cancel_token.h"
#include "base/task.h"

#include <QByteArray>
#include <QHash>
#include <QList>
#include <QString>
#include <QStringList>

#include <limits>

class QFileDevice;

namespace reader {

// Permission bits in an archive aren't applied.
inline constexpr bool isPosixSupported = false;

// What isn't an archive, or a damaged one.
struct ArchiveError : Error {
    using Error::Error;
};
struct EncryptedError : Error {
    using Error::Error;
};
// An archive made to fill the disk or the memory.
struct UnpackingError : Error {
    using Error::Error;
};

// Unpacks on the pool; see extractArchive.
Task<> myExtractFileToDisk(
    QString inputPath, QString outputFolder, qint64 limit = std::numeric_limits<qint64>::max(), CancelToken cancel = {});
// The names of the files in a zip, in its order.
Task<QStringList> listArchiveFiles(QString path);

// These do the work on the calling thread, and throw Error.

// The path's ending tells the format. Entries that would leave the folder are left out without a message. Files are
// replaced by complete ones only; when one can't be written, the others still are, and then the call fails.
// `limit`: how many bytes it may unpack to, if that is less than its own limit. Gives how many they were.
// Cancelled, it throws CancelledError and leaves the files that are whole.
qint64 extractArchive(const QString& inputPath, const QString& outputFolder, qint64 limit = std::numeric_limits<qint64>::max(),
    const CancelToken& cancel = {});
// What no archive of honest files of this size exceeds.
qint64 unpackingLimit(const QString& path);
QStringList archiveFileNames(const QString& path);

// The files of a zip that are wanted, by their names. Limited in size like unpacking.
QHash<QString, QByteArray> readZip(const QString& path, const std::function<bool(const QString& name)>& isWanted,
    qint64 limit = std::numeric_limits<qint64>::max());

struct ZipFile {
    QString path;
    QString name; // inside the archive, with "/" between folders
    // A file that has gone by its turn is left out. Without this, the zip fails.
    bool mayBeGone = false;
};
// The zip appears at its path when it is complete. `progress` gets the share that is done, up to 1, on this thread.
void writeZip(const QString& path, const QList<ZipFile>& files, const std::function<void(double)>& progress = {});
// The same into an open file. What `progress` throws ends the writing.
void writeZip(QFileDevice& target, const QList<ZipFile>& files, const std::function<void(double)>& progress = {});

}

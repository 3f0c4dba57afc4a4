// The files below the data root. Paths count from there, with "/" between folders.
#pragma once

#include <QDateTime>
#include <QHash>
#include <QList>
#include <QString>
#include <QStringList>

namespace reader {

struct LibraryFile {
    QString path;
    qint64 size = 0;
    QDateTime modified;
    // On a net disk, until it lies at its path.
    QString place;

    // Size and time tell both sides whether a file is the same.
    bool isSame(const LibraryFile& other) const
    {
        return size == other.size && modified.toMSecsSinceEpoch() == other.modified.toMSecsSinceEpoch();
    }
};
using FilesByPath = QHash<QString, LibraryFile>;

namespace LibraryFiles {

inline const QString dataFile = QStringLiteral("data/reader.sqlite");
inline const QString contentFile = QStringLiteral("content/content.sqlite");

inline bool isDatabase(const QString& path) { return path == dataFile || path == contentFile; }

// What is made here while files come and go: neither sent nor backed up. The next start empties it.
QString workFolder();

// Any thread. All files, also those that take part in nothing.
QList<LibraryFile> all();
// The files that are copied into backups and onto net disks.
QList<LibraryFile> parts();
FilesByPath byPath(const QList<LibraryFile>& files);
// The files that take part in synchronising and that the other side lacks, or has otherwise. Without prefixes, of all paths.
QList<LibraryFile> different(QList<LibraryFile> files, const FilesByPath& others, const QStringList& prefixes = {});
// One entry for each file and folder right below the data root, with the size of what lies in it. For views, which would take too
// long over thousands.
QList<LibraryFile> totals(const QList<LibraryFile>& files);
// Whether the library keeps a file of that name: it may be copied, and others may bring one. Journals, half files, damaged
// libraries that were set aside, what would lie outside, and the program's own lock are none.
bool isPart(const QString& path);
// The prefixes are plain beginnings of the path.
bool hasPrefix(const QString& path, const QStringList& prefixes);

// Where the file lies on this computer's disk.
QString placeOf(const QString& path);

}

}

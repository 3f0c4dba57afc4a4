// The files below the data root. Paths count from there, with "/" between folders.
#pragma once

#include <QDateTime>
#include <QList>
#include <QString>
#include <QStringList>

namespace reader {

struct LibraryFile {
    QString path;
    qint64 size = 0;
    QDateTime modified;
};

namespace LibraryFiles {

inline const QString dataFile = QStringLiteral("data/reader.sqlite");
inline const QString contentFile = QStringLiteral("content/content.sqlite");

// What is made here while files come and go: neither sent nor backed up. The next start empties it.
QString workFolder();

// Any thread. All files, also those that take part in nothing.
QList<LibraryFile> all();
// One for each file and folder right below the data root, with the size of what lies in it. For views, which would take too long
// over thousands.
QList<LibraryFile> totals(const QList<LibraryFile>& files);
// Whether the library keeps a file of that name: it may be copied, and others may bring one. Journals, half files, what would
// lie outside, and the program's own lock are none.
bool isPart(const QString& path);
// Plain beginnings of the path.
bool hasPrefix(const QString& path, const QStringList& prefixes);

// On the disk.
QString placeOf(const QString& path);

}

}

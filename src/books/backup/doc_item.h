// A part of the data root that the user may choose, to back it up, to send it or to delete it.
#pragma once

#include "books/backup/library_files.h"

namespace reader {

struct DocItem {
    // The beginning of its files' paths.
    QString path;
    QString title;
    QString tips;
    bool checked = true;
    // The user can't change it.
    bool readonly = false;
    // In bytes; 0 until they are measured.
    qint64 localSize = 0;
    qint64 remoteSize = 0;

    // For backups and net disks.
    static QList<DocItem> presets();
    // For deleting.
    static QList<DocItem> managePresets();

    static qint64 sizeOf(const QString& path, const QList<LibraryFile>& files);
    static QStringList checkedPaths(const QList<DocItem>& items);
};

}

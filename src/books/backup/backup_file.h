// The zip of a backup.
#pragma once

#include "base/my_progress.h"
#include "books/backup/unfinished_backup.h"
#include "store/dbm.h"

#include <QStringList>

namespace reader {

// Writes the library's files whose paths begin so, while the library is in use: the databases are copied first.
Task<> writeBackup(
    std::shared_ptr<UnfinishedBackup> zip, QStringList prefixes, std::shared_ptr<MyProgress> progress, CancelToken cancel = {});

// A copy of a database of the library in the work folder. It goes with this.
struct DatabaseCopy {
    QString path;
    // Which state of the library's file the copy shows.
    Dbm::FileState state;
    std::shared_ptr<void> file;
};
Task<DatabaseCopy> copyDatabase(QString name, std::function<void(double)> progress = {}, CancelToken cancel = {});

}

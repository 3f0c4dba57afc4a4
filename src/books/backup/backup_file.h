// The zip of a backup.
#pragma once

#include "base/my_progress.h"
#include "store/dbm.h"

#include <QStringList>

namespace reader {

// Of the library's files whose paths begin so, while it is in use: the databases are copied first.
Task<> writeBackup(QString zip, QStringList prefixes, std::shared_ptr<MyProgress> progress);

// A copy of a database of the library, at a place of its own in the work folder; its name is that of the library's file.
struct DatabaseCopy {
    QString path;
    Dbm::FileState state;
};
Task<DatabaseCopy> copyDatabase(QString name, std::function<void(double)> progress = {});

}

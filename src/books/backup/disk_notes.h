// What this computer remembers of a net disk. It lies outside the library, which may come from another computer.
#pragma once

#include "books/backup/library_files.h"
#include "model/web_dav_item.h"

#include "base/task.h"

namespace reader {

struct DiskNotes {
    // The disk's files as this computer last sent or fetched them.
    FilesByPath files;
    // Those that it has sent and that may not be the library's yet.
    FilesByPath waiting;
    // There was no book in that library.
    bool isEmpty = false;

    // How a disk is known, whatever number its account has in a library.
    static QString nameOf(const WebDavItem& account);

    // For the pool. By which uploads from here are told from others. The users of one machine share its identifier, and so do
    // machines that were copied.
    static QString ownName();
    // For the pool.
    static DiskNotes read(const QString& disk);
    // Whether this computer has sent or fetched the file as it lies there.
    bool knows(const LibraryFile& file) const
    {
        return file.isSame(files.value(file.path)) || file.isSame(waiting.value(file.path));
    }
    // These are there as they are here. Never fails: it would ask once more.
    static Task<> remember(QString disk, QList<LibraryFile> files);
    static Task<> rememberWaiting(QString disk, LibraryFile file);
    // For the pool. Of an older library nobody can say that it may replace what is on a disk.
    static void forgetFiles();

    // The account with which a library is fetched stays, whatever accounts come with it: noted before the library goes in, it is
    // put back then, or by the next start when the program ends meanwhile.
    static void keepAccount(const WebDavItem& account);
    static Task<> putBackAccounts();

private:
    void write(const QString& disk) const;
};

}

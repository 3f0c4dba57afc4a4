// What this computer remembers of a net disk. It lies outside the library, which may come from another computer.
#pragma once

#include "books/backup/library_files.h"
#include "model/web_dav_item.h"

#include "base/task.h"

namespace reader {

// A file that this computer has sent or fetched, as it lies on both sides. Servers give files times of their own.
struct SharedFile {
    LibraryFile there, here;
    // Another library has come here since: nobody can say that its file may replace the one there.
    bool isForeign = false;
};

struct DiskNotes {
    QHash<QString, SharedFile> files;
    // The files that this computer has sent and that may not be the library's yet.
    QHash<QString, SharedFile> waiting;
    // There was no book in the library on the disk.
    bool isEmpty = false;
    // The accounts with which the logins in the library on the disk have proved to be the user's own. A copy of the disk has its
    // number, too. An empty one, from before an update, stands for the first that comes.
    QStringList owners;
    // The folder there in which an upload from here waits. Two, a line each, when one of them may have become the other.
    QString upload;
    // The library here was damaged since: the disk may have what is missing in it.
    bool isBeforeDamage = false;

    // How an account is known, whatever number it has in a library.
    static QString nameOf(const WebDavItem& account);
    // For the pool. How a disk is known, whatever address leads there. One without an identifier goes by the account.
    static QString nameOfDisk(const QByteArray& id, const WebDavItem& account);

    // For the pool.
    static DiskNotes read(const QString& disk);
    bool isOwn(const WebDavItem& account) const { return owners.contains(nameOf(account)) || owners.contains(QString()); }
    // Whether this computer has sent or fetched the file as it lies there, and may replace it.
    bool knows(const LibraryFile& there) const;
    bool isSame(const LibraryFile& here, const LibraryFile& there) const;
    // Whether what waits in the folder of this computer's upload is the file here. Some servers change its time.
    bool hasSent(const LibraryFile& here, const LibraryFile& there) const;
    // The library's files, with the disk's sizes and times where it has the same.
    QList<LibraryFile> asThere(QList<LibraryFile> here, const FilesByPath& there) const;

    // Changes of the notes never fail: the user would only be asked once more.
    static Task<> change(QString disk, std::function<void(DiskNotes&)> change);
    static Task<> rememberOwner(QString disk, WebDavItem account);
    // Notes that these files are on the disk as they are here.
    static Task<> remember(QString disk, QList<SharedFile> files);
    static Task<> rememberWaiting(QString disk, SharedFile file);
    // For the pool. The library that comes here is another one than those on the disks, but for the one that it comes from.
    static void disown(const QString& except = {});

    // The account with which a library is fetched stays, whatever accounts come with it: noted before the library goes in, it is
    // put back then, or by the next start when the program ends meanwhile.
    static void keepAccount(const WebDavItem& account);
    static Task<> putBackAccounts();

private:
    void write(const QString& disk) const;
};

}

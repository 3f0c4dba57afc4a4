// Makes backups of the library, and puts them back. Also holds the accounts of net disks, for the page that shows them.
#pragma once

#include "model/web_dav_item.h"

#include "base/executors.h"

#include <QList>
#include <QObject>

namespace reader {

class SyncService : public QObject {
    Q_OBJECT

public:
    // The first call goes on with a restore that ended with the program.
    static SyncService& shared();

    const QList<WebDavItem>& webdavItems() const { return m_webdavItems; }
    Task<> loadWebdav();

    // These never fail: they tell the user how it went.

    // Backs up the files whose paths begin so.
    Task<> backup(QStringList prefixes, bool optimize);
    // Makes a backup for a new installation, which imports the tables instead of taking over the databases.
    Task<> backupForReinstall();
    // Lets the user pick a backup.
    Task<> restore();

    // Ends when the user is asked to start the program anew. Fails when it could not be restored; the library is as it was then,
    // but for some tables of a reinstall backup, which the error names.
    Task<> restoreZipFile(QString path, bool isReinstall = false);

signals:
    void changed();

private:
    SyncService();
    Task<> write(QString name, QStringList prefixes, bool optimize, bool isReinstall);

    QList<WebDavItem> m_webdavItems;
    bool m_isBusy = false;
    // What ended programs left is gone.
    Deferred<> m_tidied;
    SerialExecutor m_restores;
};

}

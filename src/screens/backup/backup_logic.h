// Backups of the library, and the net disks with which it is synchronised. What begins here runs on when the page closes.
#pragma once

#include "base/reload.h"
#include "books/backup/net_synchro.h"
#include "books/backup/sync_service.h"
#include "screens/backup/doc_choice.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class BackupLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* accounts READ accounts CONSTANT)
    Q_PROPERTY(QString lastBackup READ lastBackup NOTIFY changed)

public:
    BackupLogic();

    RecordModel* accounts() { return &m_accounts; }
    static QString lastBackup();

    // These ask first.
    Q_INVOKABLE void backup();
    Q_INVOKABLE void restore();
    Q_INVOKABLE void backupForReinstall();

    // Opens the form of an account; without an id that of a new one.
    Q_INVOKABLE void edit(qint64 id = -2);
    Q_INVOKABLE void remove(qint64 id);
    // What one can do with its disk: send, fetch, or cancel what runs.
    Q_INVOKABLE void showActions(qint64 id);

signals:
    void changed();

protected:
    void onReady() override;

private:
    PageTask<> load();
    PageTask<> measure();
    PageTask<> measureCleanUp(DocChoice& choice);
    PageTask<> measureDisk(std::shared_ptr<NetSynchro> disk);
    DocChoice& choiceOf(NetSynchro& disk);
    PageTask<> askForBackup();
    PageTask<> askForDisk(std::shared_ptr<NetSynchro> disk);
    void show();
    WebDavItem account(qint64 id) const;

    SyncService& m_service = SyncService::shared();
    RecordList<WebDavItem, &WebDavItem::id> m_accounts;
    QSet<NetSynchro*> m_followed;
    DocChoice m_backup {DocItem::presets()};
    QHash<NetSynchro*, DocChoice*> m_disks;
    Reload m_reload {this, &BackupLogic::load, QStringLiteral("loading the net disks")};
};

}

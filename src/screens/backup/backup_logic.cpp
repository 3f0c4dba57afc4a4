/*
 * Runs the backup page: it lists WebDAV accounts with the state of their disks, and turns what the
 * user picks into coroutines that ask before they hand the work to SyncService or a NetSynchro.
 * Rows come from the service by way of show(), while the state of a transfer is read from the
 * NetSynchro itself. A dialog gets a pointer to a DocChoice, which the measuring tasks go on
 * filling while it is open. The coroutines outside the class take their data by value, so they
 * need nothing of the page once it has closed.
 */
#include "screens/backup/backup_logic.h"

#include "base/connectivity_manager.h"
#include "base/user_action.h"
#include "screens/backup/clean_up_note.h"
#include "screens/backup/web_dav_edit_logic.h"
#include "settings/ask_to_delete.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/web_dav_item_dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

Deferred<QVariant> open(const char* view, const QVariantMap& properties)
{
    return Navigator::shared().show(Route::Dialog, {QString::fromLatin1(view), properties});
}

QVariantMap answer(const char* label, const char* size) { return {{"label", label}, {"size", size}}; }

// Whether the library may go for another one.
Task<bool> askToReplace(QString text)
{
    const Question question {Trans::tr("common_prompt"), text,
        {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_confirm"), Question::Tone::danger}}};
    // Answers count from 0 in the order of the list above, so 1 is the confirming one; whatever
    // else comes back leaves the library alone.
    co_return co_await Screen::shared().ask(question) == 1;
}

Task<> askAndRestore()
{
    if (co_await askToReplace(Trans::tr("backup_restore_tips")))
        co_await SyncService::shared().restore();
}

Task<> askAndDownload(std::shared_ptr<NetSynchro> disk, QStringList prefixes)
{
    if (co_await askToReplace(Trans::tr("backup_netdisk_downloadTips")))
        co_await disk->download(prefixes);
}

Task<> askAndBackup()
{
    // The note is awaited before the question opens, so the user confirms with the full list of
    // what goes in view.
    const QString question = Trans::tr("backup_reinstall_alert") + '\n' + co_await cleanUpNote();
    if (co_await Screen::shared().confirm(Trans::tr("common_prompt"), question))
        co_await SyncService::shared().backupForReinstall();
}

Task<> askAndRemove(WebDavItem account)
{
    if (!co_await askToDelete(account.name.isEmpty() ? account.url : account.name))
        co_return;
    // Nobody could end the transfer afterwards.
    NetSynchro::of(account)->cancel();
    co_await Dbm::webdavItem().remove(account.id);
}

Task<> askToCancel(std::shared_ptr<NetSynchro> disk)
{
    // The dialog holds only a raw pointer to the disk; the shared pointer in this coroutine's
    // frame keeps it alive until the dialog has answered.
    const QVariant chosen = co_await open("Screens/TransferDialog.qml",
        {{"title", disk->account().name}, {"transfer", QVariant::fromValue<QObject*>(disk.get())},
            {"uploading", disk->isUploading()}});
    // An invalid QVariant converts to 0, so a dialog closed without an answer lets the transfer
    // run on.
    if (chosen.toInt() == 1)
        disk->cancel();
}

}

// The first three roles are fields of the record. The last three ask the account's NetSynchro at
// each read, so they are not stored in the record and need a change notice of their own, which
// show() connects.
BackupLogic::BackupLogic()
    : m_accounts({{"accountId", &WebDavItem::id}, {"name", &WebDavItem::name}, {"url", &WebDavItem::url},
          {"step", [](const WebDavItem& account) { return NetSynchro::of(account)->step(); }},
          {"running", [](const WebDavItem& account) { return NetSynchro::of(account)->isRunning(); }},
          {"progress", [](const WebDavItem& account) { return NetSynchro::of(account)->progress(); }}})
{
}

void BackupLogic::onReady()
{
    m_reload.now();
    start(measure(), QStringLiteral("measuring the library"));
    connect(&m_service, &SyncService::changed, this, &BackupLogic::show);
    follow<DataChangeEvent>([this](const DataChangeEvent& event) {
        if (event.entityTypes.contains(u"webdav_item"))
            m_reload.soon();
    });
}

PageTask<> BackupLogic::load() { co_await m_service.loadWebdav(); }

void BackupLogic::show()
{
    // This runs at each change of the service, so m_followed remembers which disks are connected
    // already; without it a disk would gain one more connection each time and announce its
    // progress repeatedly.
    m_accounts.setRecords(m_service.webdavItems());
    for (const WebDavItem& account : m_accounts.records()) {
        const auto disk = NetSynchro::of(account);
        if (m_followed.contains(disk.get()))
            continue;
        m_followed.insert(disk.get());
        // The edit is empty because what changed lies in the NetSynchro, not in the record; it
        // serves to have the row read again. The id is captured rather than a row number, which
        // may shift when the list is replaced.
        connect(disk.get(), &NetSynchro::changed, this, [this, id = account.id] { m_accounts.change(id, [](WebDavItem&) { }); });
    }
    emit changed();
}

PageTask<> BackupLogic::measure()
{
    m_backup.setLocalFiles(co_await runOnPool([] { return LibraryFiles::totals(LibraryFiles::parts()); }));
}

QString BackupLogic::lastBackup()
{
    const auto time = PrefsOther::lastBackup();
    return time ? QDateTime::fromMSecsSinceEpoch(*time).toString(u"yyyy-MM-dd HH:mm:ss") : Trans::tr("backup_back_never");
}

void BackupLogic::backup() { start(askForBackup(), QStringLiteral("a backup")); }

// The choice is taken by reference across a wait, so it must live as long as the page: m_backup is
// a member, and those from choiceOf() are children of this object.
PageTask<> BackupLogic::measureCleanUp(DocChoice& choice)
{
    const QString note = co_await cleanUpNote();
    // Going through the property rather than the field lets Qt emit changed, which an open dialog
    // needs to show the note.
    choice.setProperty("cleanNote", note);
}

PageTask<> BackupLogic::askForBackup()
{
    // begin() empties the note, so it has to come before the task that fills it.
    m_backup.begin();
    start(measureCleanUp(m_backup), QStringLiteral("measuring what can be deleted"));
    const QVariant chosen = co_await open("Screens/DocItemsDialog.qml",
        {{"title", Trans::tr("backup_chosen_title")}, {"choice", QVariant::fromValue<QObject*>(&m_backup)}, {"cleanable", true},
            {"answers", QVariantList {answer("backup_chosen_backup", "localSize")}}});
    // Validity is tested and not the number: the first answer is 0, which an invalid QVariant
    // would convert to as well.
    if (chosen.isValid())
        start(m_service.backup(DocItem::checkedPaths(m_backup.items()), m_backup.cleans()), QStringLiteral("a backup"));
}

void BackupLogic::restore() { startForUser(askAndRestore(), u"backup_restore_title"_qs); }

void BackupLogic::backupForReinstall() { startForUser(askAndBackup(), u"backup_reinstall_title"_qs); }

// QList::value gives a default account when the row is out of range, where an index operator would
// not be allowed.
WebDavItem BackupLogic::account(qint64 id) const { return m_accounts.records().value(m_accounts.rowOf(id)); }

void BackupLogic::edit(qint64 id) { WebDavEditLogic::open(account(id)); }

void BackupLogic::remove(qint64 id) { startForUser(askAndRemove(account(id)), u"common_delete"_qs); }

void BackupLogic::showActions(qint64 id)
{
    const auto disk = NetSynchro::of(account(id));
    if (disk->isRunning())
        start(askToCancel(disk), QStringLiteral("cancelling a transfer"));
    else
        start(askForDisk(disk), QStringLiteral("a net disk"));
}

// Each disk has a choice of its own: what one answers late would stand in the dialog of another.
DocChoice& BackupLogic::choiceOf(NetSynchro& disk)
{
    // For a new disk the hash inserts a null pointer, and the reference lets the next lines fill
    // that very entry. The reference must not be kept, since a later insertion may move entries;
    // the DocChoice itself stays where it is.
    DocChoice*& choice = m_disks[&disk];
    if (!choice)
        choice = new DocChoice({}, this);
    return *choice;
}

PageTask<> BackupLogic::measureDisk(std::shared_ptr<NetSynchro> disk)
{
    DocChoice& choice = choiceOf(*disk);
    // Local sizes are set outside the try block and before the disk is asked, so they show early
    // and remain when the listing fails.
    choice.setLocalFiles(co_await runOnPool([] { return LibraryFiles::totals(LibraryFiles::parts()); }));
    try {
        const auto files = co_await disk->getRemoteFiles();
        choice.setRemoteFiles(co_await runOnPool([files] { return LibraryFiles::totals(files); }));
    } catch (...) {
        qWarning().noquote() << "--> measuring a net disk:" << currentErrorText();
        // The empty first argument means that the contents are unknown, and the reason makes
        // remoteSize() go from the ellipsis to an empty text.
        choice.setRemoteFiles({}, NetSynchro::reasonOf(std::current_exception()));
    }
}

PageTask<> BackupLogic::askForDisk(std::shared_ptr<NetSynchro> disk)
{
    DocChoice& choice = choiceOf(*disk);
    choice.begin(disk->items());
    // Drops the sizes and the problem of the previous opening, so old figures don't pass for
    // current ones while the disk is listed anew.
    choice.setRemoteFiles({});
    start(measureDisk(disk), QStringLiteral("measuring a net disk"));
    start(measureCleanUp(choice), QStringLiteral("measuring what can be deleted"));
    const QVariant chosen = co_await open("Screens/DocItemsDialog.qml",
        {{"title", disk->account().name}, {"choice", QVariant::fromValue<QObject*>(&choice)}, {"cleanable", true},
            {"warning", ConnectivityManager::instance().isMobile() ? Trans::tr("backup_netdisk_wifi") : QString()},
            {"answers", QVariantList {answer("common_download", "remoteSize"), answer("common_upload", "localSize")}}});
    // Ticks are kept with the disk even when the dialog is dismissed, and the next opening begins
    // with them.
    disk->items() = choice.items();
    if (!chosen.isValid())
        co_return;
    const QStringList prefixes = DocItem::checkedPaths(choice.items());
    // 0 is the download, the first of the two answers. It asks once more since it replaces what is
    // in the library; the upload starts at once.
    if (chosen.toInt() == 0)
        startForUser(askAndDownload(disk, prefixes), u"common_download"_qs);
    else
        start(disk->upload(choice.cleans(), prefixes), QStringLiteral("an upload to a net disk"));
}

}

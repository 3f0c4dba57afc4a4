/*
 * Writes chosen files of the library into a zip where the user wants it, and puts such a zip in
 * the library's place again. Both kinds of backup run through write(), which turns a second call
 * away while one is busy. Restores wait for each other instead; they unpack into a folder beside
 * the library and let Takeover move the files in. A backup for a new installation carries exported
 * tables, which are imported once its files are in place. A restore that succeeds ends by asking
 * for a restart.
 */
#include "books/backup/sync_service.h"

#include "base/archive.h"
#include "base/cancel_token.h"
#include "base/event_bus.h"
#include "base/freed_memory.h"
#include "base/save_file.h"
#include "base/screen.h"
#include "books/backup/arrivals.h"
#include "books/backup/backup_file.h"
#include "books/backup/backup_kind.h"
#include "books/backup/coming_logins.h"
#include "books/backup/disk_notes.h"
#include "books/backup/doc_item.h"
#include "books/backup/reading_time_file.h"
#include "books/backup/reinstall.h"
#include "books/backup/restore_event.h"
#include "books/backup/takeover.h"
#include "books/epub/book_on_epub.h"
#include "books/file_care.h"
#include "books/import/import_error.h"
#include "settings/date_time_ext.h"
#include "settings/folder.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/web_dav_item_dbm.h"

namespace reader {

namespace {

// These only begin the proposed file name. restore() tells the kinds apart by what the archive
// holds, so a renamed backup still works.
const QString backupName = QStringLiteral("BeiFen-");
const QString reinstallName = QStringLiteral("ChongZhuangBeiFen-");

// What covers the window shows it.
std::shared_ptr<MyProgress> newProgress()
{
    const auto root = std::make_shared<MyProgress>(QStringLiteral("backup_root"));
    // The callback belongs to the object it reports on. A shared pointer in it would keep that
    // object alive forever.
    root->setOnChange([root = std::weak_ptr(root)] {
        if (const auto all = root.lock())
            Screen::shared().showProgress(all->percentage(), all->progress());
    });
    return root;
}

qint64 sizeOf(const QStringList& prefixes)
{
    qint64 size = 0;
    for (const LibraryFile& file : LibraryFiles::parts())
        size += LibraryFiles::hasPrefix(file.path, prefixes) ? file.size : 0;
    return size;
}

Task<> askToRestart()
{
    // With one answer and no way to dismiss the question, the exit below is reached only through
    // that answer.
    co_await Screen::shared().ask({.title = Trans::tr("common_prompt"),
        .text = Trans::tr("backup_restore_success"),
        .answers = {{Trans::tr("backup_restore_reboot"), Question::Tone::danger}},
        .dismissible = false});
    QCoreApplication::exit(0);
}

Task<> goOnImporting()
{
    const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    try {
        co_await Reinstall::importTables();
        Screen::shared().toast(
            Trans::joined({Trans::tr("backup_restore_title"), Trans::tr("common_success")}), ToastKind::success);
    } catch (...) {
        Screen::shared().toast(
            Trans::tr("backup_restore_incomplete") + '\n' + currentErrorText(), ToastKind::error, std::chrono::seconds(8));
    }
}

}

SyncService& SyncService::shared()
{
    static SyncService service;
    return service;
}

SyncService::SyncService()
{
    // Runs beside the start of the program. write() waits for it before it begins a zip, so the
    // clearing of old backups never meets a new one.
    m_tidied = runOnPool([] {
        guarded("removing old backups", UnfinishedBackup::removeOld);
        guarded("removing old downloads from net disks", Arrivals::dropOld);
    });
    start(DiskNotes::putBackAccounts(), QStringLiteral("putting back the net disk's account"));
    start(BookOnEpub::makeMissingCovers(), QStringLiteral("making covers"));
    if (Reinstall::isUnfinished())
        start(goOnImporting(), QStringLiteral("going on with a restore"));
}

Task<> SyncService::loadWebdav()
{
    m_webdavItems = co_await Dbm::webdavItem().gets();
    emit changed();
}

Task<> SyncService::backup(QStringList prefixes, bool optimize) { return write(backupName, prefixes, optimize, false); }

Task<> SyncService::backupForReinstall()
{
    // Compared with the whole path of a preset, not its beginning. The exported tables and the
    // reading time file, added below, go along in place of the databases.
    static const QStringList left {"data", "content", "download", "onnx"};
    QStringList prefixes;
    for (const DocItem& item : DocItem::presets()) {
        if (!left.contains(item.path))
            prefixes += item.path;
    }
    return write(reinstallName, prefixes << QStringLiteral(".reinstall") << ReadingTimeFile::path, true, true);
}

Task<> SyncService::write(QString name, QStringList prefixes, bool optimize, bool isReinstall)
{
    // Nothing is awaited between this test and the setting of the flag, so no other call on this
    // thread slips in between.
    if (m_isBusy)
        co_return;
    m_isBusy = true;
    const auto free = qScopeGuard([this] {
        m_isBusy = false;
        giveBackFreedMemory();
    });
    const CancelToken cancel;
    try {
        const QString serial = DateTimeExt::toSerialString(QDateTime::currentDateTime());
        const QString target = co_await Screen::shared().pickTarget(Trans::tr("common_saveFile"), name + serial + ".zip");
        // Picking no target ends like a cancel further on, with the same message.
        if (target.isEmpty())
            throw CancelledError();
        const auto busy = Screen::shared().busy(Trans::tr("backup_back_doing"), cancel);
        co_await m_tidied;
        // The zip is made first of all: the target may be no place for it.
        auto zip = co_await runOnPool([target] { return std::make_shared<UnfinishedBackup>(target); });
        const auto root = newProgress();
        const qint64 size = co_await runOnPool([prefixes] { return sizeOf(prefixes); });
        // Counted in KiB, but at least 10,000: 50 MiB give 51,200, while 2 MiB would give 2,048
        // and are raised. It is added before the optimizing, so that the total includes the zip
        // from the start.
        const auto zipping
            = root->addChild(std::make_shared<MyProgress>(QStringLiteral("backup_4"), std::max<qint64>(size / 1024, 10'000)));
        if (optimize) {
            co_await optimizeUserData(root);
            // A cancel during the first step keeps the repair from starting.
            cancel.throwIfCancelled();
            co_await Dbm::repairAll();
        }
        // Has to be done before the zip is written, which takes in the folder of the exports.
        if (isReinstall)
            co_await Reinstall::exportTables();
        co_await writeBackup(std::move(zip), prefixes, zipping, cancel);
    } catch (const CancelledError&) {
        co_return Screen::shared().toast(Trans::tr("backup_back_cancelled"));
    } catch (...) {
        qWarning().noquote() << "--> backup failed:" << currentErrorText();
        const QString reason = Screen::shared().reasonOf(std::current_exception());
        co_return Screen::shared().toast(
            Trans::tr("backup_back_failure") + '\n' + reason, ToastKind::error, std::chrono::seconds(8));
    }
    PrefsOther::lastBackup.set(QDateTime::currentMSecsSinceEpoch());
    emit changed();
    Screen::shared().toast(Trans::tr("backup_back_success"), ToastKind::success);
}

Task<> SyncService::restore()
{
    const QStringList paths = co_await Screen::shared().pickFiles({QStringLiteral(".zip")});
    if (paths.isEmpty()) {
        Screen::shared().toast(Trans::tr("backup_restore_cancel"));
        co_return;
    }
    try {
        const BackupKind kind = backupKindOf(co_await listArchiveFiles(paths.first()));
        if (kind == BackupKind::none)
            throw ImportError("backup_restore_noBackup");
        co_await restoreZipFile(paths.first(), kind == BackupKind::reinstall);
    } catch (...) {
        qWarning().noquote() << "--> restore failed:" << currentErrorText();
        Screen::shared().toast(importFailure(), ToastKind::error, std::chrono::seconds(8));
    }
}

Task<> SyncService::restoreZipFile(QString path, bool isReinstall)
{
    // The folder is the same for every restore, and prepare() empties it. Without the turn, a
    // second restore would wipe the files the first is still unpacking.
    const Takeover takeover(Takeover::restored());
    const auto turn = co_await m_restores.turn();
    auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    const QString files = takeover.filesFolder();
    std::exception_ptr failure;
    try {
        co_await takeover.prepare();
        co_await myExtractFileToDisk(path, files);
        // The marker moves in together with the exports. If the program ends before the import is
        // through, the constructor finds it at the next start and goes on.
        if (isReinstall)
            co_await runOnPool([files] { saveFile(files + u"/.reinstall/"_qs + Reinstall::marker, {}); });
        co_await takeover.check();
        co_await ComingLogins::ask(files);
        co_await runOnPool([] { DiskNotes::disown(); });
        // Fired only when the checks and questions are over: a backup that is refused closes no
        // book.
        Event::bus().fire(RestoreEvent {});
        co_await takeover.run();
    } catch (...) {
        qWarning().noquote() << "--> restore failed:" << currentErrorText();
        failure = std::make_exception_ptr(ImportError(Trans::tr("backup_restore_unchanged") + '\n' + importFailure()));
    }
    // Dropping the folder has to be awaited, which C++ doesn't allow inside a catch block; hence
    // the stored exception.
    if (failure) {
        co_await takeover.drop();
        std::rethrow_exception(failure);
    }
    // Stands outside the first try: the files are in by now, so a failure here may no longer say
    // that the library is unchanged.
    if (isReinstall) {
        try {
            co_await Reinstall::importTables();
        } catch (...) {
            throw ImportError(Trans::tr("backup_restore_incomplete") + '\n' + currentErrorText());
        }
    }
    busy.reset();
    // Started, not awaited: the caller goes on and the turn is freed while the question is still
    // open.
    start(askToRestart(), QStringLiteral("ending the program"));
}

}

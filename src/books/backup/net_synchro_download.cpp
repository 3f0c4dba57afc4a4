// The library on its way from a net disk.
#include "books/backup/net_synchro.h"

#include "base/event_bus.h"
#include "base/save_file.h"
#include "base/screen.h"
#include "books/backup/coming_logins.h"
#include "books/backup/restore_event.h"
#include "books/backup/takeover.h"
#include "books/epub/book_on_epub.h"
#include "books/file_copy.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/web_dav_item_dbm.h"

#include <QStorageInfo>

#include <numeric>

namespace reader {

namespace {

// Those of the wanted files that aren't here yet. Fails when the disk has no room for them.
QList<LibraryFile> stillToCome(const Arrivals& arrivals, const QList<LibraryFile>& wanted)
{
    const auto missing = arrivals.missing(wanted);
    const auto size = std::accumulate(
        missing.begin(), missing.end(), qint64(0), [](qint64 sum, const LibraryFile& file) { return sum + file.size; });
    const QStorageInfo disk(FsEntities::rootPath());
    if (disk.isValid() && size > disk.bytesAvailable())
        throw DiskFullError(disk.rootPath() + u": no room for "_qs + QString::number(size));
    return missing;
}

// What has come, on both sides. Files that are here already, only with other times, stay: another disk may know them by these.
QList<SharedFile> keepSame(const Arrivals& arrivals, const QList<LibraryFile>& came)
{
    QList<SharedFile> files;
    for (const LibraryFile& file : came) {
        const QFileInfo here(LibraryFiles::placeOf(file.path));
        const QString arrived = arrivals.placeOf(file.path);
        const bool isSame = !LibraryFiles::isDatabase(file.path) && haveSameContent(here.filePath(), arrived);
        if (isSame)
            QFile::remove(arrived);
        files.append({file, isSame ? LibraryFile {file.path, here.size(), here.lastModified()} : file});
    }
    return files;
}

Task<> askToGoWithout(QString reasons)
{
    const Question question {Trans::tr("common_prompt"), Trans::tr("backup_netdisk_missing", {{"files", reasons}}),
        {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_continue"), Question::Tone::danger}}};
    if (co_await Screen::shared().ask(question) != 1)
        throw CancelledError();
}

}

Task<> NetSynchro::download(QStringList prefixes)
{
    if (isRunning())
        co_return;
    begin(m_isDownloading);
    Screen::shared().toast(Trans::tr("common_downloading"));
    const Arrivals arrivals(DiskNotes::nameOf(m_account));
    const auto outcome = std::make_shared<Outcome>();
    std::exception_ptr failure;
    try {
        co_await awaitOthers();
        co_await findNotes();
        const int edition = Takeover::edition();
        co_await fetchAll(arrivals, prefixes, outcome);
        // The books' files say nothing without the shelf.
        if (outcome->failed.contains(LibraryFiles::dataFile) || (outcome->done.isEmpty() && !outcome->failed.isEmpty()))
            throw Error(outcome->reasons());
        if (!outcome->failed.isEmpty())
            co_await askToGoWithout(outcome->reasons());
        // A backup has come back since: that is what the user wants now.
        if (edition != Takeover::edition())
            throw CancelledError();
        const auto came = co_await runOnPool([=, files = outcome->done] { return keepSame(arrivals, files); });
        if (co_await runOnPool([=] { return arrivals.isEmpty(); }))
            co_await runOnPool([=] { arrivals.drop(); });
        else
            co_await takeIn(arrivals);
        co_await DiskNotes::remember(m_disk, came);
        tellResult("backup_netdisk_downloaded", *outcome);
    } catch (...) {
        failure = std::current_exception();
    }
    if (failure)
        co_await tellUnchanged(failure, arrivals);
    end();
}

// Fills the outcome: what has come, and what can't be had.
Task<> NetSynchro::fetchAll(Arrivals arrivals, QStringList prefixes, std::shared_ptr<Outcome> outcome)
{
    constexpr int kMostRounds = 5;
    const QDateTime begun = QDateTime::currentDateTime();
    // The library as it is now: whoever reads on meanwhile changes it.
    const auto local = co_await runOnPool(LibraryFiles::all);
    const DiskNotes notes = co_await runOnPool([disk = m_disk] { return DiskNotes::read(disk); });
    const auto receive = [this, arrivals](const LibraryFile& file, const Progress& progress) {
        return fetch(file, arrivals.placeOf(file.path), progress);
    };
    // Another computer may send files meanwhile. They belong together when none has changed since the first one came.
    for (int round = 0; round < kMostRounds; ++round) {
        auto remote = co_await getRemoteFiles();
        for (LibraryFile& file : remote) {
            if (!file.modified.isValid())
                file.modified = begun;
        }
        // Nobody has sent all of the library yet.
        const bool hasShelf = std::ranges::find(remote, LibraryFiles::dataFile, &LibraryFile::path) != remote.end();
        outcome->note = hasShelf ? QString() : Trans::tr("backup_netdisk_noShelf");
        const auto here = LibraryFiles::byPath(notes.asThere(local, LibraryFiles::byPath(remote)));
        auto wanted = LibraryFiles::different(remote, here, prefixes);
        // Other editions of the books here would not fit the shelf here.
        if (!hasShelf)
            wanted.removeIf([&](const LibraryFile& file) { return here.contains(file.path); });
        const auto missing = co_await runOnPool([=] { return stillToCome(arrivals, wanted); });
        const auto came = std::make_shared<Outcome>();
        co_await transfer(missing, newProgress(), receive, came);
        m_cancel.throwIfCancelled();
        outcome->done = wanted;
        outcome->failed = came->failed;
        // Files that failed are tried again as long as others come.
        if (came->done.isEmpty())
            break;
    }
    outcome->done.removeIf([&](const LibraryFile& file) { return outcome->failed.contains(file.path); });
}

Task<LibraryFile> NetSynchro::fetch(LibraryFile file, QString target, Progress progress)
{
    co_await downloadFile(file, target, progress);
    co_return file;
}

Task<> NetSynchro::takeIn(Arrivals arrivals)
{
    // Covers the window: else somebody opens a book now, whose place is then written over the one that has come.
    const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    const Takeover takeover(Takeover::received(m_account.id));
    const QList<WebDavItem> accounts = co_await Dbm::webdavItem().gets();
    const bool isOwn = co_await runOnPool([disk = m_disk, account = m_account] { return DiskNotes::read(disk).isOwn(account); });
    co_await takeover.prepare();
    co_await runOnPool([=, id = m_account.id] {
        if (const auto own = std::ranges::find(accounts, id, &WebDavItem::id); own != accounts.end())
            DiskNotes::keepAccount(*own);
        arrivals.moveTo(takeover.filesFolder());
    });
    std::exception_ptr failure;
    try {
        co_await takeover.check();
        if (co_await ComingLogins::ask(takeover.filesFolder(), isOwn) || isOwn)
            co_await DiskNotes::rememberOwner(m_disk, m_account);
        co_await runOnPool([disk = m_disk] { DiskNotes::disown(disk); });
        Event::bus().fire(RestoreEvent {});
        co_await takeover.run();
    } catch (...) {
        failure = std::current_exception();
    }
    start(DiskNotes::putBackAccounts(), QStringLiteral("putting back the net disk's account"));
    if (!failure) {
        start(BookOnEpub::makeMissingCovers(), QStringLiteral("making covers"));
        co_return;
    }
    co_await runOnPool([=] { guarded("keeping what has come", [&] { arrivals.takeBack(takeover.filesFolder()); }); });
    co_await takeover.drop();
    std::rethrow_exception(failure);
}

Task<> NetSynchro::tellUnchanged(std::exception_ptr failure, Arrivals arrivals)
{
    bool isCancelled = m_cancel.isCancelled(), isFull = false;
    try {
        std::rethrow_exception(failure);
    } catch (const CancelledError&) {
        isCancelled = true;
    } catch (const DiskFullError&) {
        isFull = true;
    } catch (...) {
    }
    const bool isKept = co_await runOnPool([=] {
        // The library itself needs the room.
        if (isFull)
            arrivals.drop();
        return !arrivals.isEmpty();
    });
    const QString kept = isKept ? '\n' + Trans::tr("backup_netdisk_kept") : QString();
    if (isCancelled)
        Screen::shared().toast(Trans::tr("backup_netdisk_downloadCancelled") + kept);
    else
        tellFailure("common_downloadFailure", failure, kept);
}

}

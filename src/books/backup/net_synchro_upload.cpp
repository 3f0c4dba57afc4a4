// The library on its way to a net disk.
#include "books/backup/net_synchro.h"

#include "base/screen.h"
#include "books/backup/reading_time_file.h"
#include "books/backup/takeover.h"
#include "books/file_care.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/reader_database.h"

#include <QFile>

namespace reader {

namespace {

// Older versions see them go to their places one by one: the shelf comes last, and what it doesn't miss comes first.
QList<LibraryFile> inOrder(QList<LibraryFile> files, const FilesByPath& remote)
{
    std::ranges::sort(files, {}, [&](const LibraryFile& file) {
        return std::pair(LibraryFiles::isDatabase(file.path) ? 2 : int(remote.contains(file.path)), file.path);
    });
    return files;
}

std::shared_ptr<store::ReaderDatabase> databaseOf(const QString& path)
{
    return path == LibraryFiles::dataFile ? Dbm::dataDatabase() : Dbm::contentDatabase();
}

}

Task<> NetSynchro::upload(bool optimize, QStringList prefixes)
{
    if (isRunning())
        co_return;
    begin(m_isUploading);
    Screen::shared().toast(Trans::tr("common_beginUpload"));
    const auto outcome = std::make_shared<Outcome>();
    try {
        co_await awaitOthers();
        co_await sendAll(optimize, prefixes, outcome);
        tellResult(outcome->isCancelled ? "backup_netdisk_uploadCancelled" : "backup_netdisk_uploaded", *outcome);
    } catch (const CancelledError&) {
        Screen::shared().toast(Trans::tr("backup_netdisk_uploadCancelled"));
    } catch (...) {
        if (m_cancel.isCancelled())
            Screen::shared().toast(Trans::tr("backup_netdisk_uploadCancelled"));
        else
            tellFailure("common_uploadFailure", std::current_exception());
    }
    end();
}

Task<> NetSynchro::sendAll(bool optimize, QStringList prefixes, std::shared_ptr<Outcome> outcome)
{
    co_await ReadingTimeFile::update();
    const auto remote = LibraryFiles::byPath(co_await setup());
    co_await findNotes();
    co_await askToReplace(remote, prefixes);
    const auto progress = newProgress();
    if (optimize)
        co_await this->optimize(prefixes, remote, progress);
    // A run that was cut off has sent some already.
    const QList<LibraryFile> waiting = co_await getWaitingFiles();
    const auto shipment = co_await pack(remote, LibraryFiles::byPath(waiting), prefixes);
    co_await DiskNotes::remember(m_disk, shipment->shared(shipment->known));
    // What has changed since takes up room that a full disk lacks.
    auto useless = waiting;
    useless.removeIf(
        [used = LibraryFiles::byPath(shipment->waiting)](const LibraryFile& file) { return used.contains(file.path); });
    if (!useless.isEmpty())
        co_await dropWaiting(useless, useless.size() == waiting.size());

    outcome->done = shipment->waiting;
    const QList<LibraryFile> files = shipment->waiting + shipment->missing;
    const auto moving = progress->addChild(std::make_shared<MyProgress>(QStringLiteral("moving"), files.size() * 10'000));
    co_await makeFolders(files);
    co_await transfer(
        shipment->missing, progress, [=, this](LibraryFile file, Progress progress) { return send(shipment, file, progress); },
        outcome);
    if (outcome->isCancelled || outcome->done.isEmpty())
        co_return;

    // Without the files that are missed, those of two libraries would lie side by side. The texts of the chapters may stay the
    // old ones: what they lack is loaded again, and after years they may be larger than the server takes.
    const auto isMissed = [&](const QString& path) {
        const bool isReplaced = remote.contains(path) && path != LibraryFiles::contentFile;
        return path == LibraryFiles::dataFile || (isReplaced && QFile::exists(LibraryFiles::placeOf(path)));
    };
    if (std::ranges::any_of(outcome->failed.keys(), isMissed))
        throw Error(outcome->reasons());
    if (shipment->edition != Takeover::edition())
        throw Error(Trans::tr("backup_netdisk_replaced"));
    const auto sent = co_await runOnPool([=, done = outcome->done] { return inOrder(done, remote); });
    co_await takeOver(sent, remote, [moving](double share) { moving->setValue(share); });
    if (!m_cancel.isCancelled())
        co_await noteSent(shipment, sent);
}

QList<SharedFile> NetSynchro::Shipment::shared(const QList<LibraryFile>& there) const
{
    QList<SharedFile> files;
    for (const LibraryFile& file : there)
        files.append({file, here.value(file.path), edition != Takeover::edition()});
    return files;
}

// Packs all files as they are now, like a backup.
Task<std::shared_ptr<const NetSynchro::Shipment>> NetSynchro::pack(FilesByPath remote, FilesByPath waiting, QStringList prefixes)
{
    const auto turn = co_await Takeover::turns().turn();
    // What was changed last reaches the files.
    co_await Takeover::whileHeld(roundRobin);
    auto shipment = co_await runOnPool([=, disk = m_disk] {
        const DiskNotes notes = DiskNotes::read(disk);
        const auto local = LibraryFiles::all();
        Shipment shipment {.here = LibraryFiles::byPath(local)};
        for (const LibraryFile& file : notes.asThere(local, remote)) {
            if (remote.contains(file.path) && remote[file.path].isSame(file))
                shipment.known += file;
        }
        for (const LibraryFile& file : LibraryFiles::different(notes.asThere(local, remote), remote, prefixes)) {
            const auto sent = waiting.constFind(file.path);
            const bool isThere = sent != waiting.cend() && notes.hasSent(file, *sent);
            (isThere ? shipment.waiting : shipment.missing) += isThere ? *sent : file;
        }
        shipment.missing = inOrder(shipment.missing, remote);
        return shipment;
    });
    shipment.edition = Takeover::edition();
    for (const LibraryFile& file : std::as_const(shipment.missing)) {
        if (!LibraryFiles::isDatabase(file.path))
            continue;
        const DatabaseCopy copy = co_await copyDatabase(file.path, [cancel = m_cancel](double) { cancel.throwIfCancelled(); });
        shipment.copies[file.path] = copy;
        shipment.here[file.path] = {file.path, copy.state.size, copy.state.modified};
    }
    co_return std::make_shared<const Shipment>(std::move(shipment));
}

// Some servers give a new time to files that go to their places.
Task<> NetSynchro::noteSent(std::shared_ptr<const Shipment> shipment, QList<LibraryFile> sent)
{
    const auto remote = LibraryFiles::byPath(co_await getRemoteFiles());
    QList<LibraryFile> there;
    for (const LibraryFile& file : sent) {
        if (const LibraryFile now = remote.value(file.path); now.size == file.size)
            there += now;
    }
    co_await DiskNotes::remember(m_disk, shipment->shared(there));
    co_await DiskNotes::rememberOwner(m_disk, m_account);
}

// Asks when the disk's library would go that another computer has sent there, or one with books for one without, or a whole one
// for what is left of it here.
Task<> NetSynchro::askToReplace(FilesByPath remote, QStringList prefixes)
{
    const bool isEmpty = co_await Dbm::book().count() == 0;
    const char* const reason = co_await runOnPool([=, disk = m_disk]() -> const char* {
        const DiskNotes notes = DiskNotes::read(disk);
        const auto isKnown = [&](const LibraryFile& file) {
            const auto found = remote.constFind(file.path);
            return found == remote.cend() || notes.knows(*found);
        };
        const auto files = LibraryFiles::different(notes.asThere(LibraryFiles::all(), remote), remote, prefixes);
        const auto data = std::ranges::find(files, LibraryFiles::dataFile, &LibraryFile::path);
        if (isEmpty && data != files.end() && remote.contains(data->path) && !(isKnown(*data) && notes.isEmpty))
            return "backup_netdisk_emptyLibrary";
        if (!std::ranges::all_of(files, isKnown))
            return "backup_netdisk_otherLibrary";
        const bool replacesLibrary = std::ranges::any_of(
            files, [&](const LibraryFile& file) { return LibraryFiles::isDatabase(file.path) && remote.contains(file.path); });
        return notes.isBeforeDamage && replacesLibrary ? "backup_netdisk_damagedLibrary" : nullptr;
    });
    if (!reason)
        co_return;
    const Question question {Trans::tr("common_prompt"), Trans::tr(reason),
        {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_upload"), Question::Tone::danger}}};
    if (co_await Screen::shared().ask(question) != 1)
        throw CancelledError();
}

// Whoever compacts a file gives it a new time, for all disks: one that the server has already stays as it is.
Task<> NetSynchro::optimize(QStringList prefixes, FilesByPath remote, std::shared_ptr<MyProgress> progress)
{
    co_await optimizeUserData(progress);
    const DiskNotes notes = co_await runOnPool([disk = m_disk] { return DiskNotes::read(disk); });
    for (const QString& name : {LibraryFiles::dataFile, LibraryFiles::contentFile}) {
        const auto state = Dbm::FileState::of(LibraryFiles::placeOf(name));
        const bool isWanted = prefixes.isEmpty() || LibraryFiles::hasPrefix(name, prefixes);
        if (isWanted && state.size > 0 && !notes.isSame({name, state.size, state.modified}, remote.value(name)))
            co_await Dbm::repair(databaseOf(name));
    }
}

Task<> NetSynchro::makeFolders(QList<LibraryFile> files)
{
    QStringList folders;
    for (const LibraryFile& file : files) {
        const QString folder = file.path.section(u'/', 0, -2);
        if (!folders.contains(folder))
            folders += folder;
    }
    for (const QString& folder : folders) {
        try {
            co_await makeFolder(folder);
        } catch (...) {
            if (endsAll(std::current_exception()))
                throw;
            qWarning().noquote() << "创建目录失败: " + folder + u", "_qs + currentErrorText();
        }
    }
}

// A sent file is noted at once: after a run that was cut off, it would pass for another computer's.
Task<LibraryFile> NetSynchro::send(std::shared_ptr<const Shipment> shipment, LibraryFile file, Progress progress)
{
    const auto copy = shipment->copies.constFind(file.path);
    const QString place = copy != shipment->copies.cend() ? copy->path : LibraryFiles::placeOf(file.path);
    // The file was deleted since the run began.
    if (!QFile::exists(place))
        throw Error(Trans::tr("status_download_notFound"));
    const LibraryFile sent = co_await uploadFile(file.path, place, progress);
    co_await DiskNotes::rememberWaiting(m_disk, {sent, shipment->here.value(file.path)});
    co_return sent;
}

}

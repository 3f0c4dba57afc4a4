// The library on its way to a net disk.
#include "books/backup/net_synchro.h"

#include "base/cancel_token.h"
#include "base/screen.h"
#include "books/backup/backup_file.h"
#include "books/backup/disk_notes.h"
#include "books/file_care.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/reader_database.h"

#include <QFile>

#include <sys/stat.h>

namespace reader {

namespace {

std::shared_ptr<store::ReaderDatabase> databaseOf(const QString& path)
{
    return path == LibraryFiles::dataFile ? Dbm::dataDatabase() : Dbm::contentDatabase();
}

// Gives the file the time that it has on the server, unless it has changed since it was sent.
void takeTime(const QString& path, const Dbm::FileState& sent, const QDateTime& time)
{
    QFile file(path);
    struct stat now;
    if (!time.isValid() || !file.open(QIODevice::ReadOnly | QIODevice::ExistingOnly) || fstat(file.handle(), &now) != 0)
        return;
    const qint64 modified = qint64(now.st_mtim.tv_sec) * 1000 + now.st_mtim.tv_nsec / 1'000'000;
    if (now.st_size == sent.size && modified == sent.modified.toMSecsSinceEpoch())
        file.setFileTime(time, QFileDevice::FileModificationTime);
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
        co_await sendAll(optimize, prefixes, outcome);
        tellResult(m_cancelRequested ? "backup_netdisk_uploadCancelled" : "backup_netdisk_uploaded", *outcome);
    } catch (const CancelledError&) {
        Screen::shared().toast(Trans::tr("backup_netdisk_uploadCancelled"));
    } catch (...) {
        tellFailure("common_uploadFailure", std::current_exception());
    }
    end();
}

Task<> NetSynchro::sendAll(bool optimize, QStringList prefixes, std::shared_ptr<Outcome> outcome)
{
    const QString disk = DiskNotes::nameOf(m_account);
    co_await setup();
    const auto remote = LibraryFiles::byPath(co_await getRemoteFiles());
    co_await askToReplace(remote, prefixes);
    const auto progress = newProgress();
    if (optimize)
        co_await this->optimize(prefixes, remote, progress);
    const auto local = co_await runOnPool(LibraryFiles::all);
    // What is the same on both sides is known, too.
    auto known = local;
    known.removeIf([&](const LibraryFile& file) { return !remote.contains(file.path) || !remote[file.path].isSame(file); });
    co_await DiskNotes::remember(disk, known);
    auto files = LibraryFiles::different(local, remote, prefixes);
    // When this run is cut off, whoever fetches a library finds its books there, and as few as can be of this one's in their
    // place.
    std::ranges::sort(files, {}, [&](const LibraryFile& file) {
        return std::pair(LibraryFiles::isDatabase(file.path) ? 2 : int(remote.contains(file.path)), file.path);
    });
    co_await makeFolders(files);
    co_await transfer(
        files, progress, [=, this](LibraryFile file, Progress progress) { return sendAndNote(disk, file, progress); }, outcome);
}

// At once: after a run that was cut off, it would pass for another computer's.
Task<LibraryFile> NetSynchro::sendAndNote(QString disk, LibraryFile file, Progress progress)
{
    const LibraryFile sent = co_await send(file, progress);
    co_await DiskNotes::remember(disk, {sent});
    co_return sent;
}

// When the disk's library would go that another computer has sent there, or one with books for one without.
Task<> NetSynchro::askToReplace(FilesByPath remote, QStringList prefixes)
{
    const QString disk = DiskNotes::nameOf(m_account);
    const bool isEmpty = co_await Dbm::book().count() == 0;
    const char* const reason = co_await runOnPool([=]() -> const char* {
        const DiskNotes notes = DiskNotes::read(disk);
        const auto isKnown = [&](const LibraryFile& file) {
            const auto found = remote.constFind(file.path);
            return found == remote.cend() || found->isSame(notes.files.value(file.path));
        };
        const auto files = LibraryFiles::different(LibraryFiles::all(), remote, prefixes);
        const auto data = std::ranges::find(files, LibraryFiles::dataFile, &LibraryFile::path);
        if (isEmpty && data != files.end() && remote.contains(data->path) && !(isKnown(*data) && notes.isEmpty))
            return "backup_netdisk_emptyLibrary";
        return std::ranges::all_of(files, isKnown) ? nullptr : "backup_netdisk_otherLibrary";
    });
    if (!reason)
        co_return;
    const Question question {Trans::tr("common_prompt"), Trans::tr(reason),
        {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_upload"), Question::Tone::danger}}};
    if (co_await Screen::shared().ask(question) != 1)
        throw CancelledError();
}

// Whoever compacts a file gives it a new time: those that the server has already stay as they are.
Task<> NetSynchro::optimize(QStringList prefixes, FilesByPath remote, std::shared_ptr<MyProgress> progress)
{
    co_await optimizeUserData(progress);
    for (const QString& name : {LibraryFiles::dataFile, LibraryFiles::contentFile}) {
        const auto state = Dbm::FileState::of(LibraryFiles::placeOf(name));
        const bool isWanted = prefixes.isEmpty() || LibraryFiles::hasPrefix(name, prefixes);
        if (isWanted && state.size > 0 && !remote.value(name).isSame({name, state.size, state.modified}))
            co_await Dbm::repair(databaseOf(name));
    }
}

Task<> NetSynchro::makeFolders(QList<LibraryFile> files)
{
    QStringList folders;
    for (const LibraryFile& file : files) {
        const QString folder = file.path.section(u'/', 0, -2);
        if (!folder.isEmpty() && !folders.contains(folder))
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

Task<LibraryFile> NetSynchro::send(LibraryFile file, Progress progress)
{
    const QString place = LibraryFiles::placeOf(file.path);
    if (!LibraryFiles::isDatabase(file.path)) {
        const auto state = Dbm::FileState::of(place);
        const LibraryFile sent = co_await uploadFile(file.path, place, progress);
        co_await runOnPool([=] { takeTime(place, state, sent.modified); });
        co_return sent;
    }
    const DatabaseCopy copy = co_await copyDatabase(file.path);
    const LibraryFile sent = co_await uploadFile(file.path, copy.path, progress);
    // On its worker nobody writes meanwhile.
    co_await databaseOf(file.path)->run([=](store::Connection&) { takeTime(place, copy.state, sent.modified); });
    co_return sent;
}

}

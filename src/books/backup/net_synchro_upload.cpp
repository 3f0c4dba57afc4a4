// The library on its way to a net disk.
#include "books/backup/net_synchro.h"

#include "base/cancel_token.h"
#include "base/screen.h"
#include "books/backup/backup_file.h"
#include "books/backup/disk_notes.h"
#include "books/backup/reading_time_file.h"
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

Task<> keepTime(QString path, Dbm::FileState sent, QDateTime time)
{
    const QString place = LibraryFiles::placeOf(path);
    // On its worker nobody writes meanwhile.
    if (LibraryFiles::isDatabase(path))
        co_await databaseOf(path)->run([=](store::Connection&) { takeTime(place, sent, time); });
    else
        co_await runOnPool([=] { takeTime(place, sent, time); });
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
        tellResult(outcome->isCancelled ? "backup_netdisk_uploadCancelled" : "backup_netdisk_uploaded", *outcome);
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
    co_await ReadingTimeFile::update();
    const auto remote = LibraryFiles::byPath(co_await setup());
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
    // Older versions see them go to their places one by one: the shelf comes last, and what it doesn't miss comes first.
    std::ranges::sort(files, {}, [&](const LibraryFile& file) {
        return std::pair(LibraryFiles::isDatabase(file.path) ? 2 : int(remote.contains(file.path)), file.path);
    });
    // A run that was cut off has sent some already.
    const auto waiting = LibraryFiles::byPath(co_await getWaitingFiles());
    QList<LibraryFile> missing;
    for (const LibraryFile& file : files) {
        const LibraryFile sent = waiting.value(file.path);
        (file.isSame(sent) ? outcome->done : missing) += file.isSame(sent) ? sent : file;
    }
    const auto moving = progress->addChild(std::make_shared<MyProgress>(QStringLiteral("moving"), files.size() * 10'000));
    co_await makeFolders(files);
    co_await transfer(
        missing, progress, [=, this](LibraryFile file, Progress progress) { return sendAndNote(disk, file, progress); }, outcome);
    if (outcome->isCancelled || outcome->done.isEmpty())
        co_return;

    // Else files of two libraries would lie side by side. The texts of the chapters may stay the old ones: what they lack is
    // loaded again, and after years they may be larger than the server takes.
    const auto isMissed = [&](const QString& path) {
        const bool isReplaced = remote.contains(path) && path != LibraryFiles::contentFile;
        return path == LibraryFiles::dataFile || (isReplaced && QFile::exists(LibraryFiles::placeOf(path)));
    };
    if (std::ranges::any_of(outcome->failed.keys(), isMissed))
        throw Error(outcome->reasons());
    const auto now = co_await getRemoteFiles();
    const auto isAsBefore = [&](const LibraryFile& file) { return file.isSame(remote.value(file.path)); };
    if (now.size() != remote.size() || !std::ranges::all_of(now, isAsBefore))
        throw Error(Trans::tr("backup_netdisk_changed"));

    const auto sent = LibraryFiles::byPath(outcome->done);
    files.removeIf([&](const LibraryFile& file) { return !sent.contains(file.path); });
    for (LibraryFile& file : files)
        file = sent[file.path];
    co_await takeOver(files, [moving](double share) { moving->setValue(share); });
    co_await noteSent(disk, files);
}

// At once: after a run that was cut off, it would pass for another computer's.
Task<LibraryFile> NetSynchro::sendAndNote(QString disk, LibraryFile file, Progress progress)
{
    const LibraryFile sent = co_await send(file, progress);
    co_await DiskNotes::rememberWaiting(disk, sent);
    co_return sent;
}

// Some servers give a new time to files that go to their places.
Task<> NetSynchro::noteSent(QString disk, QList<LibraryFile> sent)
{
    const auto remote = LibraryFiles::byPath(co_await getRemoteFiles());
    QList<LibraryFile> there;
    for (const LibraryFile& file : sent) {
        const LibraryFile now = remote.value(file.path);
        if (now.size != file.size)
            continue;
        if (!now.isSame(file))
            co_await keepTime(file.path, {file.size, file.modified}, now.modified);
        there += now;
    }
    co_await DiskNotes::remember(disk, there);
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
            return found == remote.cend() || notes.knows(*found);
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

Task<LibraryFile> NetSynchro::send(LibraryFile file, Progress progress)
{
    QString place = LibraryFiles::placeOf(file.path);
    // Deleted since the run began.
    if (!QFile::exists(place))
        throw Error(Trans::tr("status_download_notFound"));
    auto state = Dbm::FileState::of(place);
    std::shared_ptr<void> copied;
    if (LibraryFiles::isDatabase(file.path)) {
        const DatabaseCopy copy = co_await copyDatabase(file.path);
        place = copy.path;
        state = copy.state;
        copied = copy.file;
    }
    const LibraryFile sent = co_await uploadFile(file.path, place, progress);
    co_await keepTime(file.path, state, sent.modified);
    co_return sent;
}

}

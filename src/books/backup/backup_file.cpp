#include "books/backup/backup_file.h"

#include "base/archive.h"
#include "base/save_file.h"
#include "books/backup/library_files.h"
#include "books/backup/reading_time_file.h"
#include "books/backup/reinstall.h"
#include "books/backup/takeover.h"
#include "store/reader_database.h"

#include <QDir>

namespace reader {

namespace {

// The copies take about a tenth of the time.
constexpr double kCopying = 0.1;

QList<ZipFile> filesToZip(const QStringList& prefixes, const QHash<QString, DatabaseCopy>& copies)
{
    QList<ZipFile> files;
    for (const LibraryFile& file : LibraryFiles::parts()) {
        const bool isWanted = LibraryFiles::hasPrefix(file.path, prefixes) && file.path != u".reinstall/"_qs + Reinstall::marker;
        if (isWanted && file.path != LibraryFiles::dataFile && file.path != LibraryFiles::contentFile)
            files.append({LibraryFiles::placeOf(file.path), file.path, true});
    }
    for (const auto& [name, copy] : copies.asKeyValueRange())
        files.append({copy.path, name});
    return files;
}

// For jobs on the pool: the interface thread hears of every thousandth.
std::function<void(double)> inSteps(const std::shared_ptr<MyProgress>& progress)
{
    return [progress, last = 0.0](double share) mutable {
        if (share - last < 0.001 && share < 1)
            return;
        last = share;
        post([progress, share] { progress->setValue(kCopying + (1 - kCopying) * share); });
    };
}

}

Task<DatabaseCopy> copyDatabase(QString name, std::function<void(double)> progress, CancelToken cancel)
{
    // A backup and several net disks may each need one.
    static int number = 0;
    const QString path = LibraryFiles::workFolder() + u"/copies/"_qs + QString::number(++number) + ".sqlite";
    // Large ones take a while to go.
    const std::shared_ptr<void> file(
        nullptr, [path](void*) { QThreadPool::globalInstance()->start([path] { QFile::remove(path); }); });
    co_await runOnPool([path] {
        if (!QDir().mkpath(QFileInfo(path).path()))
            throw Error(path + u": not writable"_qs);
    });
    const auto database = name == LibraryFiles::dataFile ? Dbm::dataDatabase() : Dbm::contentDatabase();
    const auto state = co_await Dbm::copyFile(database, path, progress, cancel);
    co_return DatabaseCopy {path, state, file};
}

Task<> writeBackup(
    std::shared_ptr<UnfinishedBackup> zip, QStringList prefixes, std::shared_ptr<MyProgress> progress, CancelToken cancel)
{
    // The backup may have to wait for a net disk.
    const auto turn = co_await Takeover::turns().turn();
    cancel.throwIfCancelled();
    co_await ReadingTimeFile::update();
    // What was changed last reaches the files.
    co_await Takeover::whileHeld(roundRobin);
    QHash<QString, DatabaseCopy> copies;
    for (const QString& name : {LibraryFiles::dataFile, LibraryFiles::contentFile}) {
        if (!LibraryFiles::hasPrefix(name, prefixes) || !QFileInfo::exists(LibraryFiles::placeOf(name)))
            continue;
        const double begun = progress->value();
        copies[name]
            = co_await copyDatabase(name, [=](double share) { progress->setValue(begun + share * kCopying / 2); }, cancel);
    }
    co_await runOnPool([=, zip = std::move(zip), report = inSteps(progress)] {
        // Without this limit, a slow disk would have most of it to write when all seems done.
        constexpr qint64 kMostWaiting = 32 << 20;
        QFile& file = zip->file();
        writeZip(file, filesToZip(prefixes, copies), [&, flushed = qint64(0)](double share) mutable {
            cancel.throwIfCancelled();
            if (file.pos() - flushed > kMostWaiting) {
                flushToDisk(file);
                flushed = file.pos();
            }
            report(share);
        });
        zip->finish();
    });
}

}

/*
 * Lists the files below the data root and decides which of them are copied, synchronised or left
 * alone. all() finds everything, parts() narrows that by isPart(), and different() compares one
 * side with the other by path, size and time. Nothing is stored between calls: each listing reads
 * the disk again.
 */
#include "books/backup/library_files.h"

#include "base/regex.h"
#include "settings/folder.h"
#include "store/quarantine.h"

#include <QDir>
#include <QDirIterator>
#include <QMap>

namespace reader {

namespace {

void add(QList<LibraryFile>& files, const QFileInfo& info, const QDir& root)
{
    files.append({root.relativeFilePath(info.filePath()), info.size(), info.lastModified()});
}

}

QString LibraryFiles::workFolder() { return FsEntities::rootPath() + QStringLiteral("/.work"); }

QString LibraryFiles::placeOf(const QString& path) { return FsEntities::rootPath() + '/' + path; }

QList<LibraryFile> LibraryFiles::all()
{
    QList<LibraryFile> files;
    const QDir root(FsEntities::rootPath());
    // Somebody may have moved a large folder to another disk and left a link. Further links may lead anywhere.
    for (const QFileInfo& entry : root.entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)) {
        if (entry.isFile())
            add(files, entry, root);
        if (!entry.isDir())
            continue;
        // The folder itself may be a link, but links inside it are neither listed nor followed, so
        // the search can't run in circles.
        QDirIterator entries(entry.filePath(), QDir::Files | QDir::Hidden | QDir::NoSymLinks, QDirIterator::Subdirectories);
        while (entries.hasNext()) {
            entries.next();
            add(files, entries.fileInfo(), root);
        }
    }
    return files;
}

QList<LibraryFile> LibraryFiles::parts()
{
    QList<LibraryFile> files = all();
    files.removeIf([](const LibraryFile& file) { return !isPart(file.path); });
    return files;
}

FilesByPath LibraryFiles::byPath(const QList<LibraryFile>& files)
{
    FilesByPath known;
    for (const LibraryFile& file : files)
        known[file.path] = file;
    return known;
}

QList<LibraryFile> LibraryFiles::different(QList<LibraryFile> files, const FilesByPath& others, const QStringList& prefixes)
{
    files.removeIf([&](const LibraryFile& file) {
        const auto other = others.constFind(file.path);
        // A path that the other side lacks counts as different. isPart() alone isn't enough for
        // the next check, as it also admits ".cookies/" and ".reinstall/" without asking
        // canNetSync().
        const bool isSame = other != others.cend() && other->isSame(file);
        const bool isSynchronised = isPart(file.path) && FsEntities::canNetSync(placeOf(file.path));
        return isSame || !isSynchronised || !(prefixes.isEmpty() || hasPrefix(file.path, prefixes));
    });
    return files;
}

QList<LibraryFile> LibraryFiles::totals(const QList<LibraryFile>& files)
{
    QMap<QString, qint64> sizes;
    // The first part of the path is the key: "book/a" with 10 bytes and "book/b" with 5 give one
    // entry "book" with 15.
    for (const LibraryFile& file : files)
        sizes[file.path.section(u'/', 0, 0)] += file.size;
    QList<LibraryFile> totals;
    for (const auto& [path, size] : sizes.asKeyValueRange())
        totals.append({path, size, {}});
    return totals;
}

bool LibraryFiles::isPart(const QString& path)
{
    static const Regex passing(uR"(\.sqlite-(journal|wal|shm)$|\.sqlite\.new|\.part$|^PrefsBox\.(gs|bak)\.)"_qs);
    // Names may come from elsewhere and must not lead out of the data root. Comparing with the
    // cleaned path refuses "a/../b" and "a//b", but "../b" is clean already and needs its own
    // check.
    const bool isPlain = !path.isEmpty() && QDir::cleanPath(path) == path && QDir::isRelativePath(path) && path != u".."
        && !path.startsWith(u"../") && !path.contains(QChar::Null);
    const bool isOwn = path.startsWith(u".cookies/") || path.startsWith(u".reinstall/") || FsEntities::canNetSync(placeOf(path));
    return isPlain && isOwn && !passing.hasMatch(path) && !store::isSetAside(path);
}

bool LibraryFiles::hasPrefix(const QString& path, const QStringList& prefixes)
{
    // False for an empty list, which is why different() asks for that case first.
    return std::ranges::any_of(prefixes, [&](const QString& prefix) { return path.startsWith(prefix); });
}

}

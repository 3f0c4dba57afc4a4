/*
 * Keeps an unfinished download in a folder for each disk, below one common folder in the library.
 * A new attempt compares that folder with the wanted files, deletes what doesn't match and learns
 * what is still to come. When nothing is missing, the whole folder can be renamed into its place,
 * and renamed back if the library can't take it in. The common folder goes with the last disk's
 * folder.
 */
#include "books/backup/arrivals.h"

#include "base/task.h"

#include <QDir>
#include <QDirIterator>

#include <filesystem>

namespace reader {

namespace {

constexpr qint64 kDaysKept = 8;

QList<LibraryFile> filesIn(const QString& folder)
{
    QList<LibraryFile> files;
    QDirIterator entries(folder, QDir::Files | QDir::Hidden | QDir::System, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        // Cuts off the folder and its slash, so that the paths compare with those of the library's
        // files.
        const QString path = entries.next().mid(folder.size() + 1);
        files.append({path, entries.fileInfo().size(), entries.fileInfo().lastModified()});
    }
    return files;
}

// Files have the times that they have on their disk: only the system knows when they came.
bool isOld(const QString& folder)
{
    const QDateTime oldest = QDateTime::currentDateTime().addDays(-kDaysKept);
    QDirIterator entries(folder, QDir::Files | QDir::Hidden | QDir::System, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        entries.next();
        // One file younger than eight days keeps the whole folder; a folder without files counts
        // as old.
        if (entries.fileInfo().metadataChangeTime() > oldest)
            return false;
    }
    return true;
}

void rename(const QString& from, const QString& to)
{
    std::error_code error;
    std::filesystem::rename(QFile::encodeName(from).toStdString(), QFile::encodeName(to).toStdString(), error);
    if (error)
        throw Error(to + u": "_qs + QString::fromStdString(error.message()));
}

}

QString Arrivals::allFolder() { return LibraryFiles::placeOf(QStringLiteral(".arrived")); }

bool Arrivals::isEmpty() const { return filesIn(m_folder).isEmpty(); }

QList<LibraryFile> Arrivals::missing(const QList<LibraryFile>& wanted) const
{
    const auto known = LibraryFiles::byPath(wanted);
    QSet<QString> here;
    for (const LibraryFile& file : filesIn(m_folder)) {
        const auto found = known.constFind(file.path);
        if (found != known.cend() && found->isSame(file))
            here.insert(file.path);
        else
            QFile::remove(placeOf(file.path));
    }
    QList<LibraryFile> missing = wanted;
    // What is left keeps the order of the wanted files.
    missing.removeIf([&](const LibraryFile& file) { return here.contains(file.path); });
    return missing;
}

void Arrivals::moveTo(const QString& folder) const
{
    rename(m_folder, folder);
    // rmdir() fails on a folder that isn't empty, so other disks' arrivals stay.
    QDir().rmdir(allFolder());
}

void Arrivals::takeBack(const QString& folder) const
{
    // With both databases gone, the next missing() asks for them again.
    for (const QString& name : {LibraryFiles::dataFile, LibraryFiles::contentFile})
        QFile::remove(folder + '/' + name);
    QDir().mkpath(allFolder());
    rename(folder, m_folder);
}

void Arrivals::drop() const
{
    QDir(m_folder).removeRecursively();
    QDir().rmdir(allFolder());
}

void Arrivals::dropOld()
{
    const QDir all(allFolder());
    for (const QString& name : all.entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot)) {
        if (isOld(all.filePath(name)))
            Arrivals(name).drop();
    }
}

}

/*
 * Compares, copies and names files by reading them in blocks of 1 MiB, so that a large one never
 * lies in memory as a whole. Both ways of adding a file to a folder end in copyFile, which throws
 * on failure; addTo first looks for a name that is free or already holds the same bytes. Paths are
 * compared in canonical form where links could mislead.
 */
#include "books/file_copy.h"

#include "base/save_file.h"
#include "base/task.h"
#include "books/import/stored_name.h"

#include <QDir>
#include <QDirIterator>
#include <QFileInfo>

namespace reader {

QString bareName(const QString& path) { return QFileInfo(path).fileName().section(u'.', 0, 0); }

bool haveSameContent(const QString& path, const QString& other)
{
    QFile first(path), second(other);
    // A file that can't be opened counts as different, and unequal sizes spare the reading.
    if (!first.open(QIODevice::ReadOnly) || !second.open(QIODevice::ReadOnly) || first.size() != second.size())
        return false;
    while (!first.atEnd()) {
        const QByteArray block = first.read(1 << 20);
        if (block.isEmpty() || block != second.read(block.size()))
            return false;
    }
    return true;
}

void copyFile(const QString& path, const QString& target)
{
    QFile source(path);
    // QSaveFile leaves the target as it was until the commit, so an error thrown on the way
    // doesn't damage it.
    QSaveFile copy(target);
    if (!source.open(QIODevice::ReadOnly))
        throw Error(path + u": "_qs + source.errorString());
    if (!copy.open(QIODevice::WriteOnly))
        throw Error(target + u": "_qs + copy.errorString());
    while (!source.atEnd()) {
        const QByteArray block = source.read(1 << 20);
        // Nothing read before the end means a read error; without the throw the loop would never
        // end.
        if (block.isEmpty())
            throw Error(path + u": "_qs + source.errorString());
        writeAll(copy, block);
    }
    commitFile(copy);
}

QString copyInto(const Folder& folder, const QString& path, const QString& fileName)
{
    const QString target = folder.filePath(fileName);
    // The source may be the target itself, also by way of a link. A target that doesn't exist has
    // an empty canonical path, which no existing source equals.
    if (QFileInfo(target).canonicalFilePath() == QFileInfo(path).canonicalFilePath())
        return target;
    // QSaveFile follows links, so a direct copy would overwrite the file behind one.
    if (!QFileInfo(target).isSymLink()) {
        copyFile(path, target);
        return target;
    }
    // The link leads to the user's own file, who keeps it elsewhere: only the link is replaced.
    copyFile(path, unfinishedPath(target));
    finishFile(target);
    return target;
}

QString copyInto(const Folder& folder, const QString& path) { return copyInto(folder, path, storedFileName(path)); }

QString freeName(const Folder& folder, const QString& fileName, const std::function<bool(const QString& name)>& isMeant)
{
    const QFileInfo info(fileName);
    const QString extension = info.suffix().isEmpty() ? QString() : '.' + info.suffix();
    QString name = fileName;
    // Each try starts from the given name: "a.tar.gz" leads to "a.tar_1.gz", then "a.tar_2.gz".
    for (int i = 1; folder.existsSync(name) && !(isMeant && isMeant(name)); ++i)
        name = info.completeBaseName() + '_' + QString::number(i) + extension;
    return name;
}

QString addTo(const Folder& folder, const QString& path, const QString& fileName)
{
    const auto isThere = [&](const QString& name) { return haveSameContent(path, folder.filePath(name)); };
    const QString name = freeName(folder, fileName, isThere);
    // A name that exists here has passed isThere, so its file already holds the same content.
    return folder.existsSync(name) ? folder.filePath(name) : copyInto(folder, path, name);
}

bool isOwnFile(const QString& path)
{
    const QString file = QFileInfo(path).canonicalFilePath();
    const QStringList folders {FsEntities::rootPath(), Folder::temp().directory(), FsEntities::cachePath()};
    return std::any_of(folders.begin(), folders.end(), [&](const QString& folder) {
        const QString root = QFileInfo(folder).canonicalFilePath();
        // The slash keeps "/data/app2/x" from counting as below "/data/app". A missing file has an
        // empty path and gives false.
        return !root.isEmpty() && file.startsWith(root + '/');
    });
}

QStringList filesBelow(const QString& folder)
{
    QStringList files;
    QDirIterator entries(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        const QString path = entries.next();
        // What macOS adds to an archive has the names of the files in it.
        if (!path.contains(u"/__MACOSX/") && entries.fileName() != u".DS_Store")
            files.append(path);
    }
    // QDirIterator promises no order.
    files.sort();
    return files;
}

}

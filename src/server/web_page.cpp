/*
 * Unpacks the page from the archive in the program's resources into a folder, and lists its files
 * by request path. The archive's hash, kept in a mark file, tells whether the folder already holds
 * this very page.
 */
#include "server/web_page.h"

#include "base/archive.h"
#include "base/save_file.h"
#include "settings/folder.h"

#include <QCryptographicHash>
#include <QDir>
#include <QDirIterator>

namespace reader {

namespace {

// Gives empty bytes when the file can't be opened, so a missing mark differs from the hash and
// leads to unpacking.
QByteArray readAll(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

}

QHash<QByteArray, QString> unpackWebPage()
{
    // An older version kept the page there.
    static const bool isMoved = QDir(Folder::doc().filePath(QStringLiteral("web"))).removeRecursively();
    Q_UNUSED(isMoved)

    const QByteArray archive = readAll(QStringLiteral(":/assets/web.zip"));
    const QByteArray version = QCryptographicHash::hash(archive, QCryptographicHash::Sha256).toHex();
    const Folder folder(QStringLiteral("web"), FsEntities::supportPath());
    // The mark is written last: where it is, the page is whole.
    const QString mark = folder.filePath(QStringLiteral(".version"));
    if (readAll(mark) != version) {
        // Removes the old mark along with files that the new archive lacks. An unpacking that
        // throws midway leaves no mark and is done again at the next call.
        QDir(folder.directory()).removeRecursively();
        const QString copy = folder.filePath(QStringLiteral("web.zip"));
        saveFile(copy, archive);
        extractArchive(copy, folder.directory());
        QFile::remove(copy);
        saveFile(mark, version);
    }

    QHash<QByteArray, QString> files;
    const QDir root(folder.directory());
    QDirIterator entries(root.path(), QDir::Files, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        const QString path = entries.next();
        // The file js/app.js in the folder gets the key "/js/app.js".
        files['/' + root.relativeFilePath(path).toUtf8()] = path;
    }
    return files;
}

}

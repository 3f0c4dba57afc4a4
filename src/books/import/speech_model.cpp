/*
 * Unpacks a model into a temporary folder, finds the folder that really holds it, and moves that
 * to a free name among the models. A model that is there already with the same files isn't stored
 * again. What is left of the temporary folder goes when the function ends, also when it throws.
 */
#include "books/import/speech_model.h"

#include "base/archive.h"
#include "base/task.h"
#include "books/file_copy.h"
#include "settings/folder.h"

#include <QDir>
#include <QDirIterator>
#include <QTemporaryDir>

namespace reader {

namespace {

// In the archive they may have been sound, but what lay beside the folder isn't there any more.
void removeLinksOutOf(const QString& folder)
{
    // Absolute and clean, as the link targets are compared with it as text. The slash added below
    // matters: without it a link from "voice" into "voice_1" would pass as lying inside.
    const QString root = QDir::cleanPath(QFileInfo(folder).absoluteFilePath());
    QDirIterator entries(
        root, QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        const QFileInfo entry(entries.next());
        if (entry.isSymLink() && !entry.symLinkTarget().startsWith(root + '/'))
            QFile::remove(entry.filePath());
    }
}

// Links don't count: some of the stored one's are gone.
QStringList filesOf(const QString& model)
{
    QStringList files = filesBelow(model);
    files.removeIf([](const QString& file) { return QFileInfo(file).isSymLink(); });
    // Paths relative to the model, so that the lists of two folders can be compared.
    return files.replaceInStrings(model + '/', QString());
}

bool isSameModel(const QString& model, const QString& other)
{
    const QStringList files = filesOf(model);
    // Contents are read only when both have the same list of files.
    return files == filesOf(other) && std::ranges::all_of(files, [&](const QString& file) {
        return haveSameContent(model + '/' + file, other + '/' + file);
    });
}

}

// Archives often hold just one folder: what lies in it is the model.
qint64 unpackModel(const QString& path, const QString& name, qint64 limit)
{
    // It lies in the models' own folder, so that the move below is a mere rename.
    const QTemporaryDir parts(Folder::onnx().filePath(QStringLiteral(".import-XXXXXX")));
    const qint64 size = extractArchive(path, parts.path(), limit);
    QString content = parts.path();
    for (;;) {
        // Goes down while a folder is all there is. Hidden entries count, and a link is not
        // followed. With a/b/ holding two files, it passes a and stops at b.
        const auto entries = QDir(content).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
        if (entries.size() != 1 || !entries.first().isDir() || entries.first().isSymLink())
            break;
        content = entries.first().filePath();
    }
    QString target = Folder::onnx().filePath(name);
    // Tries name, name_1, name_2 and so on, and compares with each that exists, so a model that
    // was stored under a number is found too.
    for (int i = 1; QFileInfo::exists(target); ++i) {
        if (isSameModel(content, target))
            return size;
        target = Folder::onnx().filePath(name + '_' + QString::number(i));
    }
    if (!QDir().rename(content, target))
        throw Error(target + u": not writable"_qs);
    // Only after the move, since links are judged by the folder where the model stays.
    removeLinksOutOf(target);
    return size;
}

}

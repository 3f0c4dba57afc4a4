/*
 * Tells kinds of files by their extension, and reads, measures and deletes files. The tasks do
 * their work on the thread pool with their own copy of the path; readText and readHeadLines work
 * on the thread that calls them. When a file can't be opened, the first gives an empty text and
 * the second throws.
 */
#include "base/file_ext.h"

#include "base/charset.h"
#include "base/import_types.h"

#include <QFile>
#include <QFileInfo>

namespace reader {

QString FileExt::extension(const QString& path)
{
    const QString name = path.section(u'/', -1);
    const qsizetype dot = name.lastIndexOf(u'.');
    // "a/B.TXT" gives ".txt"; ".hidden", whose only dot comes first, and "book" give nothing.
    return dot > 0 ? name.sliced(dot).toLower() : QString();
}

bool FileExt::belongTo(const QString& path, const QStringList& extensions) { return extensions.contains(extension(path)); }

bool FileExt::isImage(const QString& path) { return belongTo(path, ImportTypes::extensions(ImportType::image)); }

bool FileExt::isFont(const QString& path) { return belongTo(path, ImportTypes::extensions(ImportType::font)); }

bool FileExt::isMusic(const QString& path) { return belongTo(path, ImportTypes::extensions(ImportType::music)); }

Task<qint64> FileExt::fileSize(QString path)
{
    co_return co_await runOnPool([path] { return QFileInfo(path).size(); });
}

// Deleting a large file takes the file system a while.
Task<bool> FileExt::deleteWithoutException(QString path)
{
    co_return co_await runOnPool([path] { return QFile::remove(path); });
}

QString FileExt::readText(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return {};
    return charset::decodeText(file.readAll());
}

Task<QString> FileExt::getFileContent(QString path)
{
    co_return co_await runOnPool([path] { return readText(path); });
}

QString FileExt::readHeadLines(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(u"文件不存在: "_qs + path);
    // Keeps its state between parts, so a character cut at the limit of a part is put together
    // again.
    QStringDecoder decode(QStringDecoder::Utf8);
    QString text;
    for (int lines = 0; lines < 20 && !file.atEnd();) {
        // What is no text may go on for gigabytes without a line break.
        const QByteArray part = file.readLine(1 << 20);
        text += decode(part);
        // A zero byte is valid UTF-8, so binary files need a test of their own.
        if (decode.hasError() || part.contains('\0'))
            throw Error(path + u": not in UTF-8"_qs);
        // Long lines come in several parts, and just the part with the break counts.
        lines += part.endsWith('\n');
    }
    text.replace(u"\r\n"_qs, u"\n"_qs);
    if (text.endsWith(u'\n'))
        text.chop(1);
    return text;
}

}

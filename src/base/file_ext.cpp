#include "base/file_ext.h"

#include "base/charset.h"

#include <QFile>
#include <QFileInfo>

namespace reader {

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
    const QByteArray bytes = file.readAll();
    return charset::decodeBytes(bytes, charset::detect(bytes));
}

Task<QString> FileExt::getFileContent(QString path)
{
    co_return co_await runOnPool([path] { return readText(path); });
}

}

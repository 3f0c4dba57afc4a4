#include "base/file_ext.h"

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

}

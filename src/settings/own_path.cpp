/*
 * Turns a name taken from a record into a path inside a folder, or into an empty text when the
 * name or a symbolic link leads out of it.
 */
#include "settings/own_path.h"

#include <QFileInfo>

namespace reader {

bool isPlainName(const QString& fileName)
{
    return !fileName.isEmpty() && fileName != u"." && fileName != u".." && !fileName.contains(u'/') && !fileName.contains(u'\\')
        && !fileName.contains(QChar::Null);
}

QString ownPath(const Folder& folder, const QString& fileName)
{
    if (!isPlainName(fileName))
        return {};
    const QFileInfo file(folder.filePath(fileName));
    // The folder itself may lie on another disk.
    const QString real = QFileInfo(file.path()).canonicalFilePath() + '/';
    // A link whose target is missing has an empty canonical path and is refused as well.
    return file.isSymLink() && !file.canonicalFilePath().startsWith(real) ? QString() : file.filePath();
}

}

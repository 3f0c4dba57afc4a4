/*
 * Stores files in a folder and removes the oldest once they outgrow a limit. store() keeps a
 * running total, so the folder is listed only the first time and when the limit is passed.
 */
#include "settings/cache_folder.h"

#include "base/save_file.h"

#include <QDir>

namespace reader {

void CacheFolder::store(const QString& name, const QByteArray& content)
{
    saveFile(filePath(name), content);
    const std::lock_guard lock(m_mutex);
    if (m_size)
        *m_size += content.size();
    if (!m_size || *m_size > m_most)
        trim();
}

// Replaces m_size by a fresh count, so the caller holds m_mutex, as store() does.
void CacheFolder::trim()
{
    // QDir::Time puts the newest first; the loop below runs from the end and so begins with the
    // oldest.
    const QFileInfoList files = QDir(m_folder.directory()).entryInfoList(QDir::Files, QDir::Time);
    qint64 size = 0;
    for (const QFileInfo& file : files)
        size += file.size();
    // Makes room for more than one file, so that not each new one has to.
    const qint64 goal = size > m_most ? m_most / 4 * 3 : m_most;
    // With a limit of 100, a size of 120 is brought down to 75 or less, while 90 stays as it is. A
    // file that can't be removed still counts.
    for (auto file = files.rbegin(); file != files.rend() && size > goal; ++file) {
        if (QFile::remove(file->filePath()))
            size -= file->size();
    }
    m_size = size;
}

}

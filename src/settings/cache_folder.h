// A folder of files that can be fetched again. When they become too large together, the oldest go.
#pragma once

#include "settings/folder.h"

#include <mutex>

namespace reader {

class CacheFolder {
public:
    // In bytes.
    CacheFolder(Folder folder, qint64 most) : m_folder(std::move(folder)), m_most(most) { }

    QString filePath(const QString& name) const { return m_folder.filePath(name); }
    // For the pool. Throws as `saveFile` does.
    void store(const QString& name, const QByteArray& content);

private:
    void trim();

    const Folder m_folder;
    const qint64 m_most;
    std::mutex m_mutex;
    // The size of all files: too much when some were replaced or deleted since they were counted, none before that.
    std::optional<qint64> m_size;
};

}

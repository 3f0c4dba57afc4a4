// The files in an EPUB, by the names that the book's links give: these may differ from the real ones in case and escapes.
#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>

namespace reader {

class EpubArchive {
public:
    explicit EpubArchive(QString path) : m_path(std::move(path)) { }

    // Throws when the archive is broken; a file that it lacks is none the less asked for.
    void read(const QStringList& names);
    // What has been read; empty when there is no such file.
    QByteArray file(const QString& name) const;

private:
    QString m_path;
    QHash<QString, QByteArray> m_files;
    QHash<QString, QByteArray> m_byKey;
};

}

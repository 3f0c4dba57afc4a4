// The files in an EPUB, by the names that the book's links give: these may differ from the real ones in case and escapes.
#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>

namespace reader {

class EpubArchive {
public:
    // Throws when it is no archive.
    explicit EpubArchive(QString path);

    // Throws when the archive is broken; a file that it lacks is none the less asked for.
    void read(const QStringList& names);
    // What has been read; empty when there is no such file.
    QByteArray file(const QString& name) const;
    // The real name of a file that a link names, in another folder too if only one there is called so. Else empty.
    QString find(const QString& name) const;

private:
    QString m_path;
    QHash<QString, QByteArray> m_files;
    QHash<QString, QByteArray> m_byKey;
    // The names of all files: by themselves, without case and escapes, and without their folders.
    QHash<QString, QString> m_names;
    QMultiHash<QString, QString> m_namesAnywhere;
};

}

/*
 * Writes a zip under a random name beside its target, after noting that path in the backups
 * folder. finish() flushes it and renames it to the target. The destructor, or removeOld() at a
 * later start, follows the note and deletes what still lies there.
 */
#include "books/backup/unfinished_backup.h"

#include "base/save_file.h"
#include "settings/folder.h"

#include <QDir>
#include <QUuid>

#include <cerrno>
#include <cstdio>

namespace reader {

namespace {

Folder notes() { return Folder(QStringLiteral("backups"), FsEntities::supportPath()); }

// A backup stays noted while its disk isn't there.
void removeNoted(const QString& note)
{
    QFile file(note);
    const QString path = file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
    if (path.isEmpty() || (QFileInfo(QFileInfo(path).path()).isDir() && (QFile::remove(path) || !QFileInfo::exists(path))))
        file.remove();
}

}

UnfinishedBackup::UnfinishedBackup(const QString& target) : m_target(target)
{
    const QString number = QUuid::createUuid().toString(QUuid::Id128);
    m_note = notes().filePath(number);
    m_file.setFileName(unfinishedPath(QFileInfo(target).path() + u"/BeiFen-"_qs + number.left(8)));
    saveFile(m_note, m_file.fileName().toUtf8());
    if (m_file.open(QIODevice::WriteOnly | QIODevice::NewOnly, ownerOnly))
        return;
    // The destructor doesn't run for a constructor that throws, so the note has to go here.
    QFile::remove(m_note);
    throw Error(target + u": "_qs + m_file.errorString());
}

UnfinishedBackup::~UnfinishedBackup()
{
    m_file.close();
    // After finish() nothing lies under the noted path any more, and only the note is removed.
    removeNoted(m_note);
}

void UnfinishedBackup::finish()
{
    flushToDisk(m_file);
    m_file.close();
    if (std::rename(QFile::encodeName(m_file.fileName()), QFile::encodeName(m_target)) != 0)
        throw Error(m_target + u": "_qs + qt_error_string(errno));
}

void UnfinishedBackup::removeOld()
{
    const QDir folder(notes().directory());
    for (const QString& name : folder.entryList(QDir::Files))
        removeNoted(folder.filePath(name));
}

}

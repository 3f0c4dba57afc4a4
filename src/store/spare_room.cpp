/*
 * Keeps a file of reserved blocks in the folder, deletes it when a thread must write on a full
 * disk, and reserves it again once the last such thread is done. The mutex guards the folder and
 * the count of users; the mark of each thread pairs its use() with one giveBack().
 */
#include "store/spare_room.h"

#include <QFile>

#include <mutex>

#include <fcntl.h>
#include <sys/statvfs.h>

namespace reader::store::SpareRoom {

namespace {

// Enough to delete a novel of some thousand chapters.
constexpr qint64 kSize = 24 << 20;
constexpr qint64 kSmallest = 1 << 20;

std::mutex s_mutex;
QString s_folder;
// How many threads use it.
int s_users = 0;
thread_local bool isUser = false;

QString path() { return s_folder + QStringLiteral("/.spare"); }

bool hasRoom(qint64 size)
{
    struct statvfs disk;
    // A disk that can't be asked counts as having room, so use() keeps the file then.
    return statvfs(QFile::encodeName(s_folder), &disk) != 0 || qint64(disk.f_bavail) * qint64(disk.f_frsize) >= size;
}

// Takes less room when somebody else was faster.
void hold()
{
    QFile file(path());
    if (!file.open(QIODevice::ReadWrite))
        return;
    // Tries 24, 12, 6, 3 and 1.5 MiB. A failed try may leave some blocks behind, which the resize
    // frees before the next.
    for (qint64 size = kSize; size >= kSmallest; size /= 2) {
        if (posix_fallocate(file.handle(), 0, size) == 0)
            return;
        file.resize(0);
    }
}

}

void keepIn(const QString& folder)
{
    const std::lock_guard lock(s_mutex);
    s_folder = folder;
    // Asks for twice the size, so that about 24 MiB stay free after the file has taken its own.
    if (QFile(path()).size() < kSmallest && hasRoom(2 * kSize))
        hold();
}

void use()
{
    if (isUser)
        return;
    const std::lock_guard lock(s_mutex);
    // The first user deletes the file, and only when the disk is short. Later ones just join the
    // count, as the room is already free.
    if (s_folder.isEmpty() || (s_users == 0 && (hasRoom(kSize) || !QFile::remove(path()))))
        return;
    isUser = true;
    ++s_users;
}

void giveBack()
{
    // Clears the mark as it reads it, so a call without a successful use() leaves the count alone.
    if (!std::exchange(isUser, false))
        return;
    const std::lock_guard lock(s_mutex);
    if (--s_users == 0)
        hold();
}

}

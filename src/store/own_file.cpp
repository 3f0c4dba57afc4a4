/*
 * Recognises a file by its disk and inode, which change when another file is put under the same
 * path. opened() notes both; later failures and a fresh look at the path decide whether to open
 * anew, and awaitReturn() holds that back while nothing lies there.
 */
#include "store/own_file.h"

#include "base/event_bus.h"
#include "base/events.h"
#include "store/sql_faults.h"

#include <QFile>

#include <sqlite3.h>
#include <sys/stat.h>

namespace reader::store {

OwnFile::Identity OwnFile::found() const
{
    struct stat file;
    return stat(QFile::encodeName(m_path), &file) == 0 ? Identity {file.st_dev, file.st_ino} : Identity();
}

void OwnFile::awaitReturn()
{
    if (m_path.isEmpty() || found() != Identity())
        return;
    m_isOther = true;
    throw SqlError(m_path + QStringLiteral(": the file isn't there"), SQLITE_IOERR);
}

void OwnFile::opened(Connection& connection)
{
    m_path = connection.value<QString>("SELECT file FROM pragma_database_list WHERE name = 'main'").value_or(QString());
    m_identity = found();
    m_isLost = false;
    // Fires once after a change of file, and only when the new one is open.
    if (std::exchange(m_isOther, false))
        post([] { Event::bus().fire(ShelfEvent {}); });
}

void OwnFile::look(const std::exception_ptr& failure)
{
    try {
        std::rethrow_exception(failure);
    } catch (const SqlError& error) {
        // A loss once seen stays noted until the next opening, whatever later jobs report.
        m_isLost |= store::isLost(error);
    } catch (...) {
        // Other failures say nothing about the file.
    }
}

bool OwnFile::isLost()
{
    const Identity identity = found();
    // A file that is only gone can still be read.
    const bool isReplaced = identity != m_identity && identity != Identity();
    if (!m_isLost && !isReplaced)
        return false;
    qWarning().noquote() << "--> the library was lost and is opened anew:" << m_path;
    // The same file may be opened again after a mere failure; then the shelf needn't hear of it.
    m_isOther |= identity != m_identity;
    return true;
}

}

#include "store/file_copy.h"

#include <sqlite3.h>

namespace reader::store {

namespace {

// Pages have 4 KiB each, as a rule: a step takes some milliseconds.
constexpr int kPages = 1000;

}

FileCopy::FileCopy(Connection& source, const QString& path) : m_target(std::make_unique<Connection>(path))
{
    // Half a copy is of no use to anybody: it needs no journal, and whoever keeps it flushes it.
    m_target->execute("PRAGMA journal_mode = OFF");
    m_target->execute("PRAGMA synchronous = OFF");
    m_backup = sqlite3_backup_init(m_target->m_database, "main", source.m_database, "main");
    if (!m_backup)
        throw SqlError(QString::fromUtf8(sqlite3_errmsg(m_target->m_database)), sqlite3_errcode(m_target->m_database));
}

FileCopy::~FileCopy() { sqlite3_backup_finish(m_backup); }

bool FileCopy::step()
{
    const int code = sqlite3_backup_step(m_backup, kPages);
    if (code == SQLITE_DONE)
        return true;
    if (code != SQLITE_OK && code != SQLITE_BUSY && code != SQLITE_LOCKED)
        throw SqlError(QString::fromUtf8(sqlite3_errstr(code)), code);
    return false;
}

double FileCopy::progress() const
{
    const int pages = sqlite3_backup_pagecount(m_backup);
    return pages > 0 ? 1 - double(sqlite3_backup_remaining(m_backup)) / pages : 0;
}

}

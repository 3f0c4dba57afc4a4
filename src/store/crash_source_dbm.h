// The sources whose search is running. Those left from the last run may have ended it.
//
// Writes never fail: they give 0 instead.
#pragma once

#include "model/crash_source.h"
#include "store/database.h"

namespace reader {

class CrashSourceDbm {
public:
    explicit CrashSourceDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<CrashSource>> gets() const;

    Task<qint64> add(QString url) const;
    Task<qint64> delete_(QString url) const;
    Task<qint64> deleteAll() const;
    Task<qint64> deleteAll(QStringList urls) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

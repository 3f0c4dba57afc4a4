/*
 * Reads and writes the crash_source table through jobs of the database. The writes hand their task
 * to zeroOnFailure, while an error in gets reaches its caller.
 */
#include "store/crash_source_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

// Awaiting inside the try brings the job's error here. Callers can't tell the resulting 0 from a
// delete that matched no row.
Task<qint64> zeroOnFailure(Task<qint64> write)
{
    try {
        co_return co_await write;
    } catch (...) {
        co_return 0;
    }
}

}

Task<QList<CrashSource>> CrashSourceDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select(tables::crashSource); });
}

Task<qint64> CrashSourceDbm::add(QString url) const
{
    return zeroOnFailure(
        m_database->runTogether([=](Connection& c) { return c.insert(tables::crashSource, CrashSource {url, {}}); }));
}

Task<qint64> CrashSourceDbm::delete_(QString url) const
{
    return zeroOnFailure(
        m_database->runTogether([=](Connection& c) { return c.execute("DELETE FROM crash_source WHERE url = ?", url); }));
}

Task<qint64> CrashSourceDbm::deleteAll() const { return zeroOnFailure(m_database->execute("DELETE FROM crash_source")); }

Task<qint64> CrashSourceDbm::deleteAll(QStringList urls) const
{
    return zeroOnFailure(m_database->execute({"DELETE FROM crash_source WHERE url IN ?", urls}));
}

}

/*
 * Each method is one job on the database, and the pattern's text is the key by which rows are
 * changed and removed.
 */
#include "store/interceptor_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

Task<QList<Interceptor>> InterceptorDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select(tables::interceptors); });
}

Task<qint64> InterceptorDbm::add(Interceptor interceptor) const
{
    return m_database->run([=](Connection& c) { return c.insert(tables::interceptors, interceptor); });
}

Task<qint64> InterceptorDbm::update(Interceptor interceptor, QString before) const
{
    // `before` finds the row, so the pattern itself can change. To switch only `enabled`, pass the
    // same text in both.
    return m_database->execute(
        {"UPDATE interceptors SET regex = ?, enabled = ? WHERE regex = ?", interceptor.regex, interceptor.enabled, before});
}

Task<qint64> InterceptorDbm::remove(QString regex) const
{
    return m_database->execute({"DELETE FROM interceptors WHERE regex = ?", regex});
}

}

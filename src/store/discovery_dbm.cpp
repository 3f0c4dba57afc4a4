/*
 * Fetches the whole table in one job, in no promised order.
 */
#include "store/discovery_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

Task<QList<Discovery>> DiscoveryDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select(tables::discoveries); });
}

}

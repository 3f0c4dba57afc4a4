/*
 * Stores WebDAV accounts in webdavItems through closures or statements handed to the database.
 * Each write also passes an event that names webdav_item, while reading passes none.
 */
#include "store/web_dav_item_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

DataChangeEvent changed() { return {{QStringLiteral("webdav_item")}}; }

}

Task<QList<WebDavItem>> WebDavItemDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select(tables::webdavItems); });
}

Task<qint64> WebDavItemDbm::add(WebDavItem item) const
{
    return m_database->run([=](Connection& c) { return c.insert(tables::webdavItems, item); }, changed());
}

Task<qint64> WebDavItemDbm::update(WebDavItem item) const
{
    return m_database->run([=](Connection& c) { return c.replace(tables::webdavItems, item); }, changed());
}

// The result counts deleted rows, so an id that no row has gives 0.
Task<qint64> WebDavItemDbm::remove(qint64 id) const
{
    return m_database->execute({"DELETE FROM webdavItems WHERE id = ?", id}, changed());
}

}

/*
 * Reads and writes the favourite sites, each call as one job on the worker. The writes hand a
 * SiteEvent along, which is fired once the job has succeeded, even when no row matched.
 */
#include "store/favorite_dbm.h"

#include "base/string_ext.h"
#include "store/site_rows.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

SiteEvent changed() { return {SiteType::favorite}; }

}

Task<QList<Site>> FavoriteDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select(tables::favorites, orderBy("top DESC, update_at DESC")); });
}

Task<std::optional<Site>> FavoriteDbm::getById(QString siteId) const
{
    return m_database->run([=](Connection& c) { return c.selectOne(tables::favorites, where("id = ?", siteId)); });
}

Task<bool> FavoriteDbm::has(QString url) const
{
    // The address is brought into the same form as in removeUrl, so what is found here is also
    // what goes there. Both must change together.
    return m_database->run(
        [=](Connection& c) { return c.exists(tables::favorites, where("url = ?", StringExt::persistURL(url))); });
}

Task<qint64> FavoriteDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::favorites); });
}

Task<qint64> FavoriteDbm::add(Site site) const
{
    return m_database->run([=](Connection& c) { return siteRows::add(c, tables::favorites, site); }, changed());
}

Task<qint64> FavoriteDbm::update(Site site) const
{
    return m_database->run([=](Connection& c) { return siteRows::update(c, tables::favorites, site); }, changed());
}

// A list of one, so that there is a single DELETE by id to maintain.
Task<qint64> FavoriteDbm::remove(QString siteId) const { return removeIds({siteId}); }

Task<qint64> FavoriteDbm::removeUrl(QString url) const
{
    return m_database->execute({"DELETE FROM favorites WHERE url = ?", StringExt::persistURL(url)}, changed());
}

// One statement for all ids: they go together or not at all, and open screens hear of it once.
Task<qint64> FavoriteDbm::removeIds(QStringList ids) const
{
    return m_database->execute({"DELETE FROM favorites WHERE id IN ?", ids}, changed());
}

}

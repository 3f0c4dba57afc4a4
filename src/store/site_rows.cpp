/*
 * Looks for another row with the same address before it writes a Site, and fails through refuse()
 * with SQLite's own code for a unique conflict.
 */
#include "store/site_rows.h"

#include "base/string_ext.h"

#include <QUuid>

#include <sqlite3.h>

namespace reader::store {

// Fails as the table does for an id that it has.
static void refuse(const Site& site)
{
    throw SqlError(u"There is a site with this address: "_qs + site.url, SQLITE_CONSTRAINT_UNIQUE);
}

qint64 siteRows::add(Connection& c, const Table<Site>& table, Site site)
{
    site = site.persisted();
    if (c.exists(table, where("url = ?", site.url)))
        refuse(site);
    // The id is the MD5 of the address. An edited row keeps its id, so a row moved from A to B
    // still holds the id of A; when A is added again, a random id serves.
    site.id = StringExt::md5Code(site.url);
    if (c.exists(table, where("id = ?", site.id)))
        site.id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    return c.insert(table, site);
}

qint64 siteRows::update(Connection& c, const Table<Site>& table, Site site)
{
    site = site.persisted();
    site.updateAt = QDateTime::currentDateTime();
    const auto before = c.selectOne(table, where("id = ?", site.id));
    // With an unchanged address the look-up would find the row itself, so it runs only for a new
    // one.
    if (before && before->url != site.url && c.exists(table, where("url = ?", site.url)))
        refuse(site);
    return c.replace(table, site);
}

}

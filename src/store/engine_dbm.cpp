/*
 * Reads and writes the search engines, each call as one job on the worker. The writes hand a
 * SiteEvent along, which is fired once they have succeeded; addDefaults fires it itself, as only
 * its result tells whether anything changed.
 */
#include "store/engine_dbm.h"

#include "model/engine_ext.h"
#include "store/site_rows.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

SiteEvent changed() { return {SiteType::engine}; }

}

Task<QList<Site>> EngineDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select(tables::engines, orderBy("top DESC")); });
}

Task<Site> EngineDbm::getDefault(QString id) const
{
    return m_database->run([=](Connection& c) {
        // Both looks are in one job, so no removal slips in between. The second has no order: it
        // takes the row that SQLite gives first.
        auto site = c.selectOne(tables::engines, where("id = ?", id));
        if (!site)
            site = c.selectOne(tables::engines);
        return site.value_or(EngineExt::baidu());
    });
}

Task<qint64> EngineDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::engines); });
}

Task<qint64> EngineDbm::add(Site site) const
{
    return m_database->run([=](Connection& c) { return siteRows::add(c, tables::engines, site); }, changed());
}

Task<qint64> EngineDbm::update(Site site) const
{
    return m_database->run([=](Connection& c) { return siteRows::update(c, tables::engines, site); }, changed());
}

Task<qint64> EngineDbm::remove(QString id) const
{
    return m_database->execute({"DELETE FROM engines WHERE id = ?", id}, changed());
}

Task<> EngineDbm::reset() const
{
    return m_database->run(
        [](Connection& c) {
            // Without the transaction, a failing insert would leave the table empty.
            c.transaction([&] {
                c.delete_(tables::engines, {});
                c.insert(tables::engines, EngineExt::presets());
            });
        },
        changed());
}

Task<> EngineDbm::addDefaults() const
{
    const auto isEmpty = co_await m_database->run([](Connection& c) {
        // Counted and filled in the same job, so an engine added meanwhile can't end up beside the
        // presets by chance.
        const auto isEmpty = c.countX(tables::engines) == 0;
        if (isEmpty)
            c.insert(tables::engines, EngineExt::presets());
        return isEmpty;
    });
    if (isEmpty)
        Event::bus().fire(changed());
}

}

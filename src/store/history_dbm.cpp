/*
 * Reads and writes the rows of `histories` as jobs on the shared database. The conditions are
 * built before a job is handed over, so the start of today is that of the call. Each write passes
 * an event for the history along with its job; the reads pass none.
 */
#include "store/history_dbm.h"

#include "base/string_ext.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

SiteEvent changed() { return {SiteType::history}; }

// The start is included and the end isn't, so ranges that meet at midnight count no entry twice.
// Either bound may be missing.
Sql visited(const std::optional<QDateTime>& startTime, const std::optional<QDateTime>& endTime)
{
    std::vector<Sql> terms;
    if (startTime)
        terms.emplace_back("update_at >= ?", *startTime);
    if (endTime)
        terms.emplace_back("update_at < ?", *endTime);
    return where(allOf(terms));
}

// The day begins at local midnight. There is no upper bound, so an entry dated later than today
// counts as well.
Sql visitedToday(const QString& url)
{
    return where("url = ? AND update_at >= ?", StringExt::persistURL(url), QDate::currentDate().startOfDay());
}

}

Task<QList<Site>> HistoryDbm::gets(Fetch fetch) const
{
    Sql clauses;
    if (const auto name = fetch.name.value_or(QString()); !name.isEmpty())
        clauses = where("name LIKE ? OR url LIKE ?", name, u'%' + name + u'%');
    clauses += orderBy("update_at DESC");
    // The second page of 20 skips 20 * (2 - 1) = 20 rows. Without a size the page is ignored.
    if (fetch.size)
        clauses += limit(*fetch.size, *fetch.size * (fetch.page.value_or(1) - 1));
    return m_database->run([=](Connection& c) { return c.select(tables::histories, clauses); });
}

Task<std::optional<Site>> HistoryDbm::todayOf(QString url) const
{
    return m_database->run([today = visitedToday(url)](Connection& c) { return c.selectOne(tables::histories, today); });
}

Task<qint64> HistoryDbm::count(std::optional<QDateTime> startTime, std::optional<QDateTime> endTime) const
{
    return m_database->run([range = visited(startTime, endTime)](Connection& c) { return c.countX(tables::histories, range); });
}

Task<qint64> HistoryDbm::add(Site site) const
{
    // The address as it is written: decoded, "C%23" becomes another search.
    site.reserved = site.url;
    // Both initialisers see the method's own `site`, so `today` is made from the address as it was
    // before persisted().
    return m_database->run(
        [=, site = site.persisted(), today = visitedToday(site.url)](Connection& c) {
            // Updating first tells whether today has an entry; only when no row matched is one
            // inserted, within the same job.
            const auto known = c.execute(
                Sql("UPDATE histories SET update_at = ?, reserved = ?", QDateTime::currentDateTime(), site.reserved) + today);
            return known > 0 ? known : c.insert(tables::histories, site);
        },
        changed());
}

Task<qint64> HistoryDbm::update(Site site) const
{
    site = site.persisted();
    // Replaces whatever time the caller has set, so the entry moves to the front of gets().
    site.updateAt = QDateTime::currentDateTime();
    return m_database->run([=](Connection& c) { return c.replace(tables::histories, site); }, changed());
}

Task<qint64> HistoryDbm::remove(QString id) const
{
    return m_database->execute({"DELETE FROM histories WHERE id = ?", id}, changed());
}

Task<qint64> HistoryDbm::removeRange(std::optional<QDateTime> startTime, std::optional<QDateTime> endTime) const
{
    return m_database->run(
        [range = visited(startTime, endTime)](Connection& c) { return c.delete_(tables::histories, range); }, changed());
}

Task<qint64> HistoryDbm::removeAll() const { return m_database->execute("DELETE FROM histories", changed()); }

}

/*
 * Keeps the cache_book table, which holds the jobs as plain rows, while callers work with shared
 * job objects. Writes copy the fields out of the objects before the database gets its lambda, and
 * pass a CacheBookEvent along. Reads build new objects from the rows.
 */
#include "store/cache_book_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

Task<CacheBookDbm::Jobs> CacheBookDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select<CacheBook>(tables::cacheBook); });
}

Task<qint64> CacheBookDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::cacheBook); });
}

Task<QStringList> CacheBookDbm::getBookUrls() const
{
    return m_database->run([](Connection& c) { return c.column<QString>("SELECT DISTINCT book_url FROM cache_book"); });
}

Task<qint64> CacheBookDbm::add(CacheBookPtr job) const
{
    return m_database->run(
        [row = CacheBookFields(*job)](Connection& c) { return c.insert(tables::cacheBook, row); }, CacheBookEvent {});
}

Task<> CacheBookDbm::addAll(Jobs jobs) const
{
    // Copied here, so that the write does not depend on what happens to the job objects later.
    QList<CacheBookFields> rows;
    for (const CacheBookPtr& job : jobs)
        rows += *job;
    return m_database->run([rows](Connection& c) { c.insertOrIgnore(tables::cacheBook, rows); }, CacheBookEvent {});
}

Task<qint64> CacheBookDbm::update(CacheBookPtr job) const
{
    // Both times go into the caller's object first, since the row is copied from it further down.
    // With 10 of 10 chapters the job gets a completion time; with 9 of 10 that field stays as it
    // was.
    job->updateAt = QDateTime::currentMSecsSinceEpoch();
    if (job->cachedChapterNum >= job->totalChapterNum)
        job->completeAt = job->updateAt;
    return m_database->runTogether(
        [row = CacheBookFields(*job)](Connection& c) { return c.replace(tables::cacheBook, row); }, CacheBookEvent {});
}

Task<qint64> CacheBookDbm::remove(QString bookUrl) const
{
    return m_database->execute({"DELETE FROM cache_book WHERE book_url = ?", bookUrl}, CacheBookEvent {});
}

Task<qint64> CacheBookDbm::removeAll() const { return m_database->execute("DELETE FROM cache_book", CacheBookEvent {}); }

Task<CacheBookDbm::Jobs> CacheBookDbm::removeRange(std::optional<QDateTime> startTime, std::optional<QDateTime> endTime) const
{
    // The range includes its start and leaves out its end: a job updated exactly at endTime stays.
    std::vector<Sql> terms;
    if (startTime)
        terms.emplace_back("update_at >= ?", startTime->toMSecsSinceEpoch());
    if (endTime)
        terms.emplace_back("update_at < ?", endTime->toMSecsSinceEpoch());
    return m_database->run(
        [range = where(allOf(terms))](Connection& c) {
            // Reading and deleting share a transaction and a condition, so that the jobs returned
            // are those that went.
            return c.transaction([&] {
                const auto jobs = c.select<CacheBook>(tables::cacheBook, range);
                c.delete_(tables::cacheBook, range);
                return jobs;
            });
        },
        CacheBookEvent {});
}

}

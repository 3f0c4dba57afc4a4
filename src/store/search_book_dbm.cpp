/*
 * Stores and finds search hits, and spares queries for sources that have none. The first `gets`
 * for a keyword starts one query for all sources with stored hits; the calls that follow wait for
 * that same result and ask for hits only if their source is in it. `addAll` adds to this knowledge
 * as hits arrive, and the deletions throw it away. The knowledge is shared by all objects of the
 * class and kept for one keyword and one database at a time.
 */
#include "store/search_book_dbm.h"

#include "settings/prefs_network.h"
#include "store/tables.h"

#include <QSet>

namespace reader {

using namespace store;

namespace {

// The sources with hits for the keyword that was asked for last. A search asks for hundreds of sources at once: most have
// none, and a query for each would wait behind the hits that the others store.
struct Origins {
    // Held weakly, so that remembering a search doesn't keep the database open.
    std::weak_ptr<Database> database;
    QString keyword;
    Deferred<QSet<QString>> stored;
    QSet<QString> added = {};
};
std::shared_ptr<Origins> s_origins;

// The arguments are taken by value because a coroutine outlives the call that started it.
Task<QSet<QString>> readOrigins(std::shared_ptr<Database> database, QString keyword)
{
    const auto origins = co_await database->run(
        [=](Connection& c) { return c.column<QString>({"SELECT DISTINCT origin FROM search_book WHERE keyword = ?", keyword}); });
    co_return QSet<QString>(origins.begin(), origins.end());
}

Task<QList<SearchBook>> readHits(std::shared_ptr<Database> database, std::shared_ptr<Origins> origins, QString origin)
{
    try {
        // `added` comes first: it needs no waiting, and it knows sources whose hits were stored
        // after the query had run.
        if (!origins->added.contains(origin) && !(co_await origins->stored).contains(origin))
            co_return {};
    } catch (...) {
        // The next source asks anew.
        if (s_origins == origins)
            s_origins.reset();
        throw;
    }
    co_return co_await database->run([=, keyword = origins->keyword](Connection& c) {
        return c.select(tables::searchBook, where("origin = ? AND keyword = ?", origin, keyword), Connection::Damaged::skip);
    });
}

}

Task<QList<SearchBook>> SearchBookDbm::gets(QString origin, QString keyword) const
{
    // If the earlier database is gone, `lock` gives null and the state is built anew. With 300
    // sources of which 12 have hits, a search takes 13 queries instead of 300.
    if (!s_origins || s_origins->keyword != keyword || s_origins->database.lock() != m_database)
        s_origins = std::make_shared<Origins>(m_database, keyword, share(readOrigins(m_database, keyword)));
    return readHits(m_database, s_origins, origin);
}

Task<QList<SearchBook>> SearchBookDbm::getsByKeyword(QString keyword) const
{
    return m_database->run(
        [=](Connection& c) { return c.select(tables::searchBook, where("keyword = ?", keyword), Connection::Damaged::skip); });
}

Task<> SearchBookDbm::addAll(QList<SearchBook> hits) const
{
    for (const SearchBook& hit : hits) {
        // The database isn't compared here. A source noted without need costs one query that finds
        // nothing.
        if (s_origins && s_origins->keyword == hit.keyword)
            s_origins->added += hit.origin;
    }
    return m_database->runTogether([=](Connection& c) { c.insertOrIgnore(tables::searchBook, hits); });
}

Task<qint64> SearchBookDbm::deleteKeyword(QString keyword) const
{
    // The remembered sources may lose their hits now, so the next `gets` has to read them again.
    s_origins.reset();
    return m_database->execute({"DELETE FROM search_book WHERE keyword = ?", keyword});
}

Task<qint64> SearchBookDbm::deleteExpired() const
{
    s_origins.reset();
    // `time` is in milliseconds, and 86'400'000 of them make a day. A hit exactly at the limit
    // stays.
    const auto oldest = QDateTime::currentMSecsSinceEpoch() - PrefsNetwork::searchCacheDay() * 86'400'000;
    return m_database->execute({"DELETE FROM search_book WHERE time < ?", oldest});
}

Task<qint64> SearchBookDbm::deleteAll() const
{
    s_origins.reset();
    return m_database->execute("DELETE FROM search_book");
}

}

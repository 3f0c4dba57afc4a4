#include "store/search_book_dbm.h"

#include "settings/prefs_network.h"
#include "store/tables.h"

namespace reader {

using namespace store;

Task<QList<SearchBook>> SearchBookDbm::gets(QString origin, QString keyword) const
{
    return m_database->run(
        [=](Connection& c) { return c.select(tables::searchBook, where("origin = ? AND keyword = ?", origin, keyword)); });
}

Task<QList<SearchBook>> SearchBookDbm::getsByKeyword(QString keyword) const
{
    return m_database->run([=](Connection& c) { return c.select(tables::searchBook, where("keyword = ?", keyword)); });
}

Task<> SearchBookDbm::addAll(QList<SearchBook> hits) const
{
    return m_database->run([=](Connection& c) { c.insert(tables::searchBook, hits); });
}

Task<qint64> SearchBookDbm::deleteKeyword(QString keyword) const
{
    return m_database->execute({"DELETE FROM search_book WHERE keyword = ?", keyword});
}

Task<qint64> SearchBookDbm::deleteExpired() const
{
    const auto oldest = QDateTime::currentMSecsSinceEpoch() - PrefsNetwork::searchCacheDay() * 86'400'000;
    return m_database->execute({"DELETE FROM search_book WHERE time < ?", oldest});
}

Task<qint64> SearchBookDbm::deleteAll() const { return m_database->execute("DELETE FROM search_book"); }

}

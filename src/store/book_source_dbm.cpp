#include "store/book_source_dbm.h"

#include "base/string_ext.h"
#include "store/source_query.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

// Reliable and fast sources first.
Sql usualOrder() { return orderBy("weight DESC, respond_time, last_update_time DESC"); }

BookSourceFields rowOf(BookSourceFields source)
{
    source.bookSourceUrl = StringExt::uriRemoveTrailingSlash(source.bookSourceUrl);
    return source;
}

std::pair<QString, qint64> groupAndCount(const Row& row)
{
    return {row.get<QString>("book_source_group"), row.get<qint64>("count")};
}

}

Task<BookSourceDbm::Sources> BookSourceDbm::gets(QStringList filters, QStringList groups, QString keyword) const
{
    return m_database->run([=](Connection& c) {
        return c.selectSorted<BookSource>(
            tables::bookSources, sourceQuery("book_source_", filters, groups, keyword, usualOrder()));
    });
}

Task<BookSourceDbm::Sources> BookSourceDbm::getActives(QStringList groups, QList<qint64> types) const
{
    std::vector<Sql> terms {"enabled = 1 AND search_url <> ''"};
    if (!types.isEmpty())
        terms.emplace_back("book_source_type IN ?", types);
    if (!groups.isEmpty())
        terms.emplace_back("book_source_group IN ?", groups);
    return m_database->run(
        [=](Connection& c) { return c.selectSorted<BookSource>(tables::bookSources, where(allOf(terms)) + usualOrder()); });
}

Task<qint64> BookSourceDbm::activeCount(QList<qint64> types) const
{
    std::vector<Sql> terms {"enabled = 1 AND search_url <> ''"};
    if (!types.isEmpty())
        terms.emplace_back("book_source_type IN ?", types);
    return m_database->run([=](Connection& c) { return c.countX(tables::bookSources, where(allOf(terms))); });
}

Sql BookSourceDbm::conditionByGroupsAndUrls(const QStringList& groups, const QStringList& urls, const QList<qint64>& types)
{
    // An empty list matches nothing.
    std::vector<Sql> terms {"enabled = 1", Sql("book_source_group IN ? OR book_source_url IN ?", groups, urls)};
    if (!types.isEmpty())
        terms.emplace_back("book_source_type IN ?", types);
    return allOf(terms);
}

Task<BookSourceDbm::Sources> BookSourceDbm::getByGroupsAndUrls(QStringList groups, QStringList urls, QList<qint64> types) const
{
    if (groups.isEmpty() && urls.isEmpty())
        co_return {};
    const auto condition = conditionByGroupsAndUrls(groups, urls, types);
    co_return co_await m_database->run(
        [=](Connection& c) { return c.selectSorted<BookSource>(tables::bookSources, where(condition) + usualOrder()); });
}

Task<qint64> BookSourceDbm::countByGroupsAndUrls(QStringList groups, QStringList urls, QList<qint64> types) const
{
    if (groups.isEmpty() && urls.isEmpty())
        co_return 0;
    const auto condition = conditionByGroupsAndUrls(groups, urls, types);
    co_return co_await m_database->run([=](Connection& c) { return c.countX(tables::bookSources, where(condition)); });
}

Task<qint64> BookSourceDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::bookSources); });
}

Task<BookSourcePtr> BookSourceDbm::get(QString url) const
{
    return m_database->run([=](Connection& c) {
        const auto find
            = [&](const QString& url) { return c.selectOne<BookSource>(tables::bookSources, where("book_source_url = ?", url)); };
        const auto source = find(url);
        return source ? source : find(url.endsWith(u'/') ? url.chopped(1) : url + u'/');
    });
}

Task<BookSourceDbm::Sources> BookSourceDbm::getByUrls(QStringList urls) const
{
    if (urls.isEmpty())
        co_return {};
    co_return co_await m_database->run([=](Connection& c) {
        return c.selectSorted<BookSource>(
            tables::bookSources, where("enabled = 1 AND book_source_url IN ?", urls) + usualOrder());
    });
}

Task<QStringList> BookSourceDbm::getGroups(QString keyword) const
{
    return m_database->run([=](Connection& c) {
        return c.column<QString>(Sql("SELECT DISTINCT book_source_group FROM book_sources")
            + where(sourceKeyword("book_source_", keyword)) + orderBy("book_source_group DESC"));
    });
}

Task<BookSourceDbm::GroupCounts> BookSourceDbm::getGroupsWithCount() const
{
    return m_database->run([](Connection& c) {
        return c.map("SELECT book_source_group, count(1) AS \"count\" FROM book_sources WHERE enabled = 1 AND search_url <> '' "
                     "GROUP BY book_source_group",
            groupAndCount);
    });
}

// Sources without a discovery address are listed, though the groups don't count them.
Task<BookSourceDbm::Sources> BookSourceDbm::getDiscoveries(bool all, QString group, QString keyword, qint64 type) const
{
    std::vector<Sql> terms {Sql("enabled = 1 AND book_source_type = ?", type)};
    if (!keyword.isEmpty())
        terms.emplace_back("book_source_name LIKE ? OR book_source_url LIKE ?", containing(keyword), containing(keyword));
    if (!all)
        terms.emplace_back("enabled_explore = 1");
    if (!group.isEmpty())
        terms.emplace_back("book_source_group = ?", group);
    return m_database->run(
        [=](Connection& c) { return c.selectSorted<BookSource>(tables::bookSources, where(allOf(terms)) + usualOrder()); });
}

Task<BookSourceDbm::GroupCounts> BookSourceDbm::getDiscoveryGroupsWithCount(bool all, QString keyword, qint64 type) const
{
    std::vector<Sql> terms {Sql("enabled = 1 AND explore_url <> '' AND rule_explore <> '' AND book_source_type = ?", type)};
    if (!keyword.isEmpty())
        terms.emplace_back("book_source_name LIKE ? OR book_source_url LIKE ?", containing(keyword), containing(keyword));
    if (!all)
        terms.emplace_back("enabled_explore = 1");
    return m_database->run([=](Connection& c) {
        return c.map(Sql("SELECT book_source_group, count(1) AS \"count\" FROM book_sources") + where(allOf(terms))
                + "GROUP BY book_source_group",
            groupAndCount);
    });
}

Task<BookSourceDbm::Sources> BookSourceDbm::getTopTenDiscovery() const
{
    return m_database->run([](Connection& c) {
        return c.selectSorted<BookSource>(
            tables::bookSources, where("enabled = 1 AND enabled_explore = 1") + usualOrder() + limit(10));
    });
}

Task<qint64> BookSourceDbm::discoveriesCount() const
{
    return m_database->run(
        [](Connection& c) { return c.countX(tables::bookSources, where("enabled = 1 AND enabled_explore = 1")); });
}

Task<qint64> BookSourceDbm::add(BookSourceFields source) const
{
    return m_database->run([=](Connection& c) { return c.insert(tables::bookSources, rowOf(source)); }, SourceEvent {true});
}

Task<> BookSourceDbm::upsertAll(QList<BookSourceFields> sources) const
{
    return m_database->run(
        [=](Connection& c) {
            QList<BookSourceFields> rows;
            std::ranges::transform(sources, std::back_inserter(rows), rowOf);
            c.insertOrReplace(tables::bookSources, rows);
        },
        SourceEvent {true});
}

Task<qint64> BookSourceDbm::update(BookSourceFields source, std::optional<QString> originUrl) const
{
    return m_database->run(
        [=](Connection& c) {
            return c.update(
                tables::bookSources, rowOf(source), where("book_source_url = ?", originUrl.value_or(source.bookSourceUrl)));
        },
        SourceEvent {true});
}

Task<qint64> BookSourceDbm::remove(QString url) const { return removeIds({url}); }

Task<qint64> BookSourceDbm::removeIds(QStringList urls) const
{
    return m_database->execute({"DELETE FROM book_sources WHERE book_source_url IN ?", urls}, SourceEvent {true});
}

Task<qint64> BookSourceDbm::toggle(QString url, bool enabled) const { return toggleMulti({url}, enabled); }

Task<qint64> BookSourceDbm::toggleMulti(QStringList urls, bool enabled) const
{
    return m_database->execute(
        {"UPDATE book_sources SET enabled = ? WHERE book_source_url IN ?", enabled, urls}, SourceEvent {false});
}

Task<qint64> BookSourceDbm::toggleExplore(QString url, bool enabled) const
{
    return m_database->execute(
        {"UPDATE book_sources SET enabled_explore = ? WHERE book_source_url = ?", enabled, url}, SourceEvent {true});
}

Task<qint64> BookSourceDbm::toggleMultiExplore(QStringList urls, bool enabled) const
{
    return m_database->execute(
        {"UPDATE book_sources SET enabled_explore = ? WHERE book_source_url IN ?", enabled, urls}, SourceEvent {false});
}

Task<qint64> BookSourceDbm::moveTo(QStringList urls, QString group) const
{
    return m_database->execute(
        {"UPDATE book_sources SET book_source_group = ? WHERE book_source_url IN ?", group, urls}, SourceEvent {false});
}

Task<qint64> BookSourceDbm::renameGroup(QString oldGroup, QString newGroup) const
{
    return m_database->execute(
        {"UPDATE book_sources SET book_source_group = ? WHERE book_source_group = ?", newGroup, oldGroup}, SourceEvent {false});
}

Task<qint64> BookSourceDbm::removeGroups(QStringList groups) const
{
    return m_database->execute(
        {"UPDATE book_sources SET book_source_group = '' WHERE book_source_group IN ?", groups}, SourceEvent {false});
}

Task<qint64> BookSourceDbm::updateWeight(QString url, std::optional<qint64> weight, std::optional<qint64> respondTime) const
{
    return m_database->runTogether(
        [=](Connection& c) {
            return c.execute("UPDATE book_sources SET weight = iif(weight = 9, 9, coalesce(?, weight)), "
                             "respond_time = coalesce(?, respond_time) WHERE book_source_url = ?",
                weight, respondTime, url);
        },
        SourceEvent {false});
}

Task<qint64> BookSourceDbm::resetAllWeight() const
{
    return m_database->execute("UPDATE book_sources SET weight = 0, respond_time = 0", SourceEvent {false});
}

}

/*
 * Keeps the book sources in book_sources, found by their address, and answers what lists, searches
 * and checks ask about them. Queries collect conditions as Sql terms, join them with allOf and
 * mostly sort by usualOrder. Whole sources pass through rowOf before they are written, so that
 * addresses are stored in one form. When rules may have changed, upsertAll, mergeAll and update
 * also delete earlier finds from search_book, and the latter two pass the source on to the shelf's
 * books through BookDbm::updateSource. Checks report back through endCheck, which ignores results
 * for rules that have changed since.
 */
#include "store/book_source_dbm.h"

#include "base/string_ext.h"
#include "model/source_ext.h"
#include "store/book_dbm.h"
#include "store/merge.h"
#include "store/source_query.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

// Shared by getTopTenDiscovery and discoveriesCount, so that the list and the count speak of the
// same sources.
constexpr auto hasDiscovery = "enabled = 1 AND enabled_explore = 1 AND explore_url <> ''";

// Reliable and fast sources first.
Sql usualOrder() { return orderBy("weight DESC, respond_time, last_update_time DESC"); }

BookSourceFields rowOf(BookSourceFields source)
{
    // Queries compare addresses as exact text, so the same address with and without a slash at its
    // end would otherwise become two sources.
    source.bookSourceUrl = StringExt::uriRemoveTrailingSlash(source.bookSourceUrl);
    return source;
}

QList<BookSourceFields> rowsOf(const QList<BookSourceFields>& sources)
{
    QList<BookSourceFields> rows;
    rows.reserve(sources.size());
    std::ranges::transform(sources, std::back_inserter(rows), rowOf);
    return rows;
}

// Whether they work alike: what lists and checks change doesn't count.
bool haveSameRules(BookSourceFields a, const BookSourceFields& b)
{
    // The parameter is a copy, so levelling these fields leaves the caller's source as it is. Any
    // other field that toJson writes still counts as a difference.
    a.weight = b.weight;
    a.respondTime = b.respondTime;
    a.enabled = b.enabled;
    a.enabledExplore = b.enabledExplore;
    a.bookSourceGroup = b.bookSourceGroup;
    a.customOrder = b.customOrder;
    // A list that doesn't tell it has a new one each time.
    a.lastUpdateTime = b.lastUpdateTime;
    return a.toJson() == b.toJson();
}

// The stored source; none when it is gone or has other rules.
std::optional<BookSourceFields> unchanged(Connection& c, const BookSourceFields& source)
{
    auto stored = c.selectOne(tables::bookSources, where("book_source_url = ?", source.bookSourceUrl));
    return stored && haveSameRules(*stored, source) ? stored : std::nullopt;
}

std::pair<QString, qint64> groupAndCount(const Row& row)
{
    // Columns are read by name, so a query that uses this must call its count "count".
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

Task<QList<SourceFace>> BookSourceDbm::getFaces(QStringList filters, QStringList groups, QString keyword) const
{
    // Fetches only what a tile needs instead of whole rows. The GLOB asks for at least one
    // character in bookUrl: "bookUrl":"a" matches, "bookUrl":"" doesn't. A login_url of 1000
    // characters or more comes back as an empty text.
    return m_database->run([=](Connection& c) {
        // No tile shows more of a name.
        const Sql sql
            = Sql("SELECT book_source_url, substr(book_source_name, 1, 200), book_source_group, weight, respond_time, enabled, "
                  "enabled_explore, explore_url <> '' AND rule_explore GLOB '*\"bookUrl\":\"[^\"]*', "
                  "iif(length(login_url) < 1000, login_url, '') FROM book_sources")
            + sourceQuery("book_source_", filters, groups, keyword, usualOrder());
        // Columns are read by position, so the SELECT list and these numbers must change together:
        // 7 is the computed test for discovery, 8 the shortened login address.
        return c.map(sql, [](const Row& row) {
            return SourceFace {row.get<QString>(0), row.get<QString>(1), row.get<QString>(2), row.get<qint64>(3),
                row.get<qint64>(4), row.get<bool>(5), row.get<bool>(6), row.get<bool>(7),
                SourceExt::loginPage(row.get<QString>(0), row.get<QString>(8))};
        });
    });
}

Task<BookSourceDbm::Sources> BookSourceDbm::getActives(QStringList groups, QList<qint64> types) const
{
    // An empty list of types or groups adds no term and so doesn't restrict the result, unlike the
    // lists of groups and addresses in conditionByGroupsAndUrls.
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
    // The same terms as in getActives without groups; they must stay alike for the count to fit
    // the list.
    std::vector<Sql> terms {"enabled = 1 AND search_url <> ''"};
    if (!types.isEmpty())
        terms.emplace_back("book_source_type IN ?", types);
    return m_database->run([=](Connection& c) { return c.countX(tables::bookSources, where(allOf(terms))); });
}

// A source qualifies by its group or by its address, and must be enabled in either case. With
// groups {"A"} and no addresses, the sources of A are found. An empty list of types, however,
// means every type.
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
    // Nothing could match, so the database isn't asked.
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
        // The exact address goes first, then its other spelling, with the slash at the end taken
        // off or added. This way a book that holds the address in the other form still finds its
        // source.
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

Task<QList<BookSourceFields>> BookSourceDbm::getAllOf(QStringList urls) const
{
    return m_database->run([=](Connection& c) {
        QList<BookSourceFields> sources;
        // One query for each address keeps the result in the order asked for. Unknown addresses
        // are skipped, and disabled sources are included, which getByUrls leaves out.
        for (const QString& url : urls) {
            if (auto source = c.selectOne(tables::bookSources, where("book_source_url = ?", url)))
                sources.append(std::move(*source));
        }
        return sources;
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
        // The condition is that of getActives, so a group's count is the number of sources a
        // search in it can use. Groups without such a source don't appear at all.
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
    // With all set, sources whose discovery is switched off are included too, but disabled sources
    // never are.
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
        return c.selectSorted<BookSource>(tables::bookSources, where(hasDiscovery) + usualOrder() + limit(10));
    });
}

Task<qint64> BookSourceDbm::discoveriesCount() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::bookSources, where(hasDiscovery)); });
}

Task<qint64> BookSourceDbm::add(BookSourceFields source) const
{
    return m_database->run([=](Connection& c) { return c.insert(tables::bookSources, rowOf(source)); }, SourceEvent {true});
}

Task<> BookSourceDbm::upsertAll(QList<BookSourceFields> sources) const
{
    return m_database->run(
        [=](Connection& c) {
            // Replaces stored rows as a whole. Unlike in mergeAll, a stored pin, group or switch
            // doesn't survive unless the incoming source carries it.
            c.insertOrReplace(tables::bookSources, rowsOf(sources));
            // What the former rules found.
            c.execute("DELETE FROM search_book");
        },
        SourceEvent {true});
}

Task<> BookSourceDbm::mergeAll(QList<BookSourceFields> sources) const
{
    const auto keep = [](BookSourceFields& source, const BookSourceFields& stored) {
        // Here the stored values win over the incoming ones, since they are the user's choices. A
        // weight is kept only when it is the pin: a stored weight of 3 gives way to the incoming
        // one.
        source.enabled = stored.enabled;
        // The source may have discovery lists for the first time.
        if (!stored.exploreUrl.isEmpty())
            source.enabledExplore = stored.enabledExplore;
        source.customOrder = stored.customOrder;
        if (!stored.bookSourceGroup.isEmpty())
            source.bookSourceGroup = stored.bookSourceGroup;
        // The user's pin stays.
        if (stored.weight == kPinnedWeight)
            source.weight = kPinnedWeight;
    };
    const auto placeOf = [](const BookSourceFields& source) { return where("book_source_url = ?", source.bookSourceUrl); };
    const auto write = [=](Connection& c, const QList<BookSourceFields>& rows) {
        // What the former rules found goes with them.
        QStringList changed;
        // Starts with all addresses, and merge strikes out those whose rules turn out the same. A
        // source that is new here stays in the list, so finds left under its address by an earlier
        // source go as well.
        for (const BookSourceFields& source : rows)
            changed += source.bookSourceUrl;
        merge(c, tables::bookSources, rows, placeOf, [&](BookSourceFields& source, const BookSourceFields& stored) {
            // The fields that keep overwrites are among those haveSameRules ignores, so the stored
            // choices don't make a source look changed.
            if (haveSameRules(source, stored))
                changed.removeOne(source.bookSourceUrl);
            keep(source, stored);
        });
        c.execute({"DELETE FROM search_book WHERE origin IN ?", changed});
        // Only sources that books on the shelf come from need to be passed on to them.
        const auto origins = c.column<QString>("SELECT DISTINCT origin FROM books");
        const QSet<QString> used(origins.begin(), origins.end());
        for (const BookSourceFields& source : rows) {
            // Books may hold the address with a slash that rowOf has removed from the source. The
            // source is read again because rows still has the incoming values, without what keep
            // took over; the row exists, as merge has just written it in this transaction.
            if (used.contains(source.bookSourceUrl) || used.contains(source.bookSourceUrl + u'/'))
                BookDbm::updateSource(c, *c.selectOne(tables::bookSources, placeOf(source)), source.bookSourceUrl);
        }
    };
    return m_database->run(
        [=](Connection& c) { c.transaction([&] { write(c, rowsOf(sources)); }); }, SourceEvent {true}, ShelfEvent {});
}

Task<> BookSourceDbm::update(BookSourceFields source, std::optional<BookSourceFields> before) const
{
    // The new source is brought to the stored form, while before stays as the caller had it, since
    // it serves to find the row.
    const auto write = [source = rowOf(source), before](Connection& c) {
        // The row is looked up by its former address, so a changed address alters the same row
        // instead of adding a second one. If the row is gone meanwhile, the source is inserted.
        const auto row = before ? where("book_source_url = ?", before->bookSourceUrl) : Sql();
        if (!before || !c.exists(tables::bookSources, row))
            c.insert(tables::bookSources, source);
        else if (const auto changed = changes(tables::bookSources, *before, source); !changed.members().empty())
            c.update(tables::bookSources, changed, row);
        // What the former rules found. A new address may have been another source's.
        const QString former = before ? before->bookSourceUrl : source.bookSourceUrl;
        c.execute({"DELETE FROM search_book WHERE origin IN ?", QStringList {former, source.bookSourceUrl}});
        if (before) {
            // The stored row may hold newer values than source in fields that weren't edited, so
            // the books get that one. They are looked up by the former address, which they had
            // until now.
            const auto stored = c.selectOne(tables::bookSources, where("book_source_url = ?", source.bookSourceUrl));
            BookDbm::updateSource(c, stored.value_or(source), before->bookSourceUrl);
        }
    };
    return m_database->run([write](Connection& c) { c.transaction([&] { write(c); }); }, SourceEvent {true}, ShelfEvent {});
}

Task<qint64> BookSourceDbm::remove(QString url) const { return removeIds({url}); }

Task<qint64> BookSourceDbm::removeIds(QStringList urls) const
{
    return m_database->execute({"DELETE FROM book_sources WHERE book_source_url IN ?", urls}, SourceEvent {true});
}

Task<qint64> BookSourceDbm::toggle(QString url, bool enabled) const
{
    return m_database->execute(
        {"UPDATE book_sources SET enabled = ? WHERE book_source_url = ?", enabled, url}, SourceEvent {true});
}

Task<qint64> BookSourceDbm::pin(QString url, bool pinned) const
{
    // Pinning overwrites the weight, so the earlier one can't come back; an unpinned source starts
    // again at 2.
    return m_database->execute(
        {"UPDATE book_sources SET weight = ? WHERE book_source_url = ?", pinned ? kPinnedWeight : 2, url}, SourceEvent {true});
}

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
    // When newGroup already exists, the two groups become one, as a group is nothing but the text
    // in its sources.
    return m_database->execute(
        {"UPDATE book_sources SET book_source_group = ? WHERE book_source_group = ?", newGroup, oldGroup}, SourceEvent {false});
}

Task<qint64> BookSourceDbm::removeGroups(QStringList groups) const
{
    // The sources themselves stay, with an empty group.
    return m_database->execute(
        {"UPDATE book_sources SET book_source_group = '' WHERE book_source_group IN ?", groups}, SourceEvent {false});
}

Task<qint64> BookSourceDbm::updateWeight(QString url, std::optional<qint64> weight, std::optional<qint64> respondTime) const
{
    return m_database->runTogether(
        [=](Connection& c) {
            // A missing value leaves its column alone, and a pinned weight is never overwritten,
            // though the respond time is. With 5 stored, no weight and a time of 300, the row
            // keeps 5 and gets 300; with a weight of 7 it would get 7.
            return c.execute("UPDATE book_sources SET weight = iif(weight = ?, weight, coalesce(?, weight)), "
                             "respond_time = coalesce(?, respond_time) WHERE book_source_url = ?",
                kPinnedWeight, weight, respondTime, url);
        },
        SourceEvent {false});
}

Task<qint64> BookSourceDbm::resetAllWeight() const
{
    // A pin is a weight too, so this takes off all pins.
    return m_database->execute("UPDATE book_sources SET weight = 0, respond_time = 0", SourceEvent {false});
}

Task<std::optional<qint64>> BookSourceDbm::endCheck(BookSourceFields source, std::function<Verdict(qint64 weight)> judge) const
{
    return m_database->runTogether(
        [=](Connection& c) -> std::optional<qint64> {
            // The rules may have been edited, or the source removed, while the check ran. Its
            // result then says nothing about what is stored, so nothing is written and the caller
            // gets no value.
            const auto stored = unchanged(c, source);
            if (!stored)
                return std::nullopt;
            // The pin is the user's, also one that came or went meanwhile.
            const bool keeps = stored->weight == kPinnedWeight || source.weight == kPinnedWeight;
            // If the source was pinned when the check began and the user has set it to 2 since, 2
            // stays. If it was pinned meanwhile, the pin stays. Only when neither side has the pin
            // does the weight from the check count.
            const qint64 weight = keeps ? stored->weight : source.weight;
            // The verdict rests on the weight that will be stored, which may differ from the one
            // the check arrived at.
            const Verdict verdict = judge(weight);
            if (verdict.removed) {
                c.execute("DELETE FROM book_sources WHERE book_source_url = ?", source.bookSourceUrl);
            } else {
                // A verdict without a value for a switch leaves that switch as it is stored now,
                // not as it was when the check began.
                c.execute("UPDATE book_sources SET weight = ?, respond_time = ?, enabled = coalesce(?, enabled), "
                          "enabled_explore = coalesce(?, enabled_explore) WHERE book_source_url = ?",
                    weight, source.respondTime, verdict.enabled, verdict.enabledExplore, source.bookSourceUrl);
            }
            // Also returned for a source just deleted: a value means that the result was applied,
            // not that the source still exists.
            return weight;
        },
        SourceEvent {true});
}

Task<QStringList> BookSourceDbm::getOutdated(QList<BookSourceFields> sources) const
{
    return m_database->run([=](Connection& c) {
        QStringList urls;
        for (const BookSourceFields& source : sources) {
            // Covers sources that are gone as well as those with other rules. A different weight,
            // group or switch alone doesn't make a source outdated.
            if (!unchanged(c, source))
                urls.append(source.bookSourceUrl);
        }
        return urls;
    });
}

}

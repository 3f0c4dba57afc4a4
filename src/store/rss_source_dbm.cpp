/*
 * Queries and changes the rssSources table, with `source_url` telling one source from another.
 * Each method hands a piece of work or a statement to the shared database and returns its task.
 * The work captures its arguments by value, so it doesn't depend on the caller's variables staying
 * alive. Methods that write pass an RssSourceEvent along with the work, and those that read pass
 * none; a new writing method has to do the same.
 */
#include "store/rss_source_dbm.h"

#include "store/merge.h"
#include "store/source_query.h"
#include "store/tables.h"

namespace reader {

using namespace store;

Task<QList<RssSourcePtr>> RssSourceDbm::gets(QStringList filters, QStringList groups, QString keyword) const
{
    return m_database->run(
        [=](Connection& c) { return c.select<RssSource>(tables::rssSources, sourceQuery("source_", filters, groups, keyword)); });
}

Task<QList<RssSourceFields>> RssSourceDbm::getAllOf(QStringList urls) const
{
    return m_database->run([=](Connection& c) { return c.select(tables::rssSources, where("source_url IN ?", urls)); });
}

// A group is taken as one whole text, so "News" and "News,Tech" are two entries.
Task<QStringList> RssSourceDbm::getGroups(QString keyword) const
{
    return m_database->run([=](Connection& c) {
        return c.column<QString>(Sql("SELECT DISTINCT source_group FROM rssSources") + where(sourceKeyword("source_", keyword))
            + orderBy("source_group DESC"));
    });
}

Task<qint64> RssSourceDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::rssSources); });
}

Task<qint64> RssSourceDbm::add(RssSourceFields source) const
{
    return m_database->run([=](Connection& c) { return c.insert(tables::rssSources, source); }, RssSourceEvent {});
}

// Stored sources aren't looked at first: what the user has set in them is replaced too, unlike in
// `mergeAll`.
Task<> RssSourceDbm::upsertAll(QList<RssSourceFields> sources) const
{
    return m_database->run([=](Connection& c) { c.insertOrReplace(tables::rssSources, sources); }, RssSourceEvent {});
}

Task<> RssSourceDbm::mergeAll(QList<RssSourceFields> sources) const
{
    // Changes the incoming source before it is stored, taking over what belongs to the user.
    const auto keep = [](RssSourceFields& source, const RssSourceFields& stored) {
        source.enabled = stored.enabled;
        source.customOrder = stored.customOrder;
        // A stored group wins only if there is one. With "Tech" stored and "News" coming in,
        // "Tech" stays; with an empty group stored, the source goes into "News".
        if (!stored.sourceGroup.isEmpty())
            source.sourceGroup = stored.sourceGroup;
    };
    return m_database->run(
        [=](Connection& c) {
            merge(
                c, tables::rssSources, sources,
                [](const RssSourceFields& source) { return where("source_url = ?", source.sourceUrl); }, keep);
        },
        RssSourceEvent {});
}

// Looking for the row, comparing and writing are one piece of work on one connection.
Task<> RssSourceDbm::update(RssSourceFields source, std::optional<RssSourceFields> before) const
{
    return m_database->run(
        [=](Connection& c) {
            // The row is sought by the address from before the edit, because the edit may have
            // changed it: going from A to B finds the row of A and writes B into it. Without
            // `before` the condition stays empty and isn't used, as the next test stops at
            // `!before`.
            const auto row = before ? where("source_url = ?", before->sourceUrl) : Sql();
            if (!before || !c.exists(tables::rssSources, row))
                c.insert(tables::rssSources, source);
            else if (const auto changed = changes(tables::rssSources, *before, source); !changed.members().empty())
                c.update(tables::rssSources, changed, row);
        },
        RssSourceEvent {});
}

// Replaces the whole group text of these sources.
Task<qint64> RssSourceDbm::moveTo(QStringList urls, QString group) const
{
    return m_database->execute({"UPDATE rssSources SET source_group = ? WHERE source_url IN ?", group, urls}, RssSourceEvent {});
}

Task<qint64> RssSourceDbm::renameGroup(QString oldGroup, QString newGroup) const
{
    // The values follow the order of the placeholders, so the new name comes before the old one.
    // If the new name is in use already, the two groups become one.
    return m_database->execute(
        {"UPDATE rssSources SET source_group = ? WHERE source_group = ?", newGroup, oldGroup}, RssSourceEvent {});
}

// The sources themselves stay; they just have no group afterwards.
Task<qint64> RssSourceDbm::removeGroups(QStringList groups) const
{
    return m_database->execute({"UPDATE rssSources SET source_group = '' WHERE source_group IN ?", groups}, RssSourceEvent {});
}

// Goes through the form for several, so that there is one statement to maintain.
Task<qint64> RssSourceDbm::toggle(QString url, bool enabled) const { return toggleMulti({url}, enabled); }

Task<qint64> RssSourceDbm::toggleMulti(QStringList urls, bool enabled) const
{
    return m_database->execute({"UPDATE rssSources SET enabled = ? WHERE source_url IN ?", enabled, urls}, RssSourceEvent {});
}

Task<qint64> RssSourceDbm::remove(QString url) const { return removeIds({url}); }

Task<qint64> RssSourceDbm::removeIds(QStringList urls) const
{
    return m_database->execute({"DELETE FROM rssSources WHERE source_url IN ?", urls}, RssSourceEvent {});
}

}

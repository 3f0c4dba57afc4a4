// The book sources. Those that work well and answer fast come first in every list, unless another order is asked for.
//
// A source has one group, the whole text; the empty text stands for none.
#pragma once

#include "model/book_source.h"
#include "model/source_face.h"
#include "store/database.h"

#include <QStringList>

#include <functional>
#include <utility>

namespace reader {

class BookSourceDbm {
public:
    using Sources = QList<BookSourcePtr>;
    using GroupCounts = QList<std::pair<QString, qint64>>;

    explicit BookSourceDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // --- Reading

    // A filter is an SQL condition, or an order: "sort:" or "sort desc:" and an SQL expression. They are taken as they
    // are: only the program's own menus supply them, never a text from outside.
    Task<Sources> gets(QStringList filters = {}, QStringList groups = {}, QString keyword = {}) const;
    // The same for lists.
    Task<QList<SourceFace>> getFaces(QStringList filters = {}, QStringList groups = {}, QString keyword = {}) const;
    // The sources that a search asks: enabled, with a search address. Without groups or types, those of all.
    Task<Sources> getActives(QStringList groups, QList<qint64> types) const;
    Task<qint64> activeCount(QList<qint64> types) const;
    // The enabled sources that are in one of the groups or have one of the addresses.
    Task<Sources> getByGroupsAndUrls(QStringList groups, QStringList urls, QList<qint64> types) const;
    Task<qint64> countByGroupsAndUrls(QStringList groups, QStringList urls, QList<qint64> types) const;
    static store::Sql conditionByGroupsAndUrls(const QStringList& groups, const QStringList& urls, const QList<qint64>& types);

    Task<qint64> count() const;
    // Found with and without a slash at the end. Null when there is none.
    Task<BookSourcePtr> get(QString url) const;
    // Gives only the enabled sources.
    Task<Sources> getByUrls(QStringList urls) const;
    // Gives the disabled sources, too, as they are stored, in the order of the addresses.
    Task<QList<BookSourceFields>> getAllOf(QStringList urls) const;

    Task<QStringList> getGroups(QString keyword = {}) const;
    // Counts the sources that a search asks.
    Task<GroupCounts> getGroupsWithCount() const;

    // The sources with discovery lists; with `all` also those whose lists are switched off.
    Task<Sources> getDiscoveries(bool all, QString group, QString keyword, qint64 type) const;
    // Leaves out sources without a discovery address, which the list above shows.
    Task<GroupCounts> getDiscoveryGroupsWithCount(bool all, QString keyword, qint64 type) const;
    Task<Sources> getTopTenDiscovery() const;
    Task<qint64> discoveriesCount() const;

    // --- Writing. Addresses are stored without a slash at the end.

    // The new row's id. Fails when there is a source with this address.
    Task<qint64> add(BookSourceFields source) const;
    Task<> upsertAll(QList<BookSourceFields> sources) const;
    // Adds sources from somebody's list: where the user has put stored ones, and what is switched on, stays. Their books get the
    // new rules.
    Task<> mergeAll(QList<BookSourceFields> sources) const;

    // Stores what an edit has changed, in the row and in the books of the source; everything else stays as it is stored now.
    // Without `before` it is a new source, and so it is when the row has gone. Fails when another one has the address.
    // SourceEdits::save also carries the preferences over.
    Task<> update(BookSourceFields source, std::optional<BookSourceFields> before) const;

    // These return how many sources changed.
    Task<qint64> remove(QString url) const;
    Task<qint64> removeIds(QStringList urls) const;
    Task<qint64> toggle(QString url, bool enabled) const;
    // Unpinned, it counts as one that works.
    Task<qint64> pin(QString url, bool pinned) const;
    Task<qint64> toggleMulti(QStringList urls, bool enabled) const;
    Task<qint64> toggleExplore(QString url, bool enabled) const;
    Task<qint64> toggleMultiExplore(QStringList urls, bool enabled) const;

    Task<qint64> moveTo(QStringList urls, QString group) const;
    Task<qint64> renameGroup(QString oldGroup, QString newGroup) const;
    Task<qint64> removeGroups(QStringList groups) const;

    // What a run has found out; none: it stays as it is. A source that the user pinned, with a weight of 9, keeps it.
    Task<qint64> updateWeight(QString url, std::optional<qint64> weight, std::optional<qint64> respondTime) const;
    Task<qint64> resetAllWeight() const;

    // What follows from a check; what it leaves out stays as it is.
    struct Verdict {
        std::optional<bool> enabled;
        std::optional<bool> enabledExplore;
        bool removed = false;
    };
    // A check of the source has ended, which began with these rules and found out its weight and response time. Stores them
    // and what follows from the weight that the source has now. Gives that weight; none, with nothing changed, when the
    // source is gone or was edited meanwhile.
    Task<std::optional<qint64>> endCheck(BookSourceFields source, std::function<Verdict(qint64 weight)> judge) const;
    // The addresses of those sources that are gone or were edited since they were read.
    Task<QStringList> getOutdated(QList<BookSourceFields> sources) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

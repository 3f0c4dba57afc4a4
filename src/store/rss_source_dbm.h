// The feed sources. A source has one group, the whole text; the empty text stands for none.
#pragma once

#include "model/rss_source.h"
#include "store/database.h"

#include <QStringList>

namespace reader {

class RssSourceDbm {
public:
    explicit RssSourceDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // Filters are those of the book sources.
    Task<QList<RssSourcePtr>> gets(QStringList filters = {}, QStringList groups = {}, QString keyword = {}) const;
    Task<QList<RssSourceFields>> getAllOf(QStringList urls) const;
    Task<QStringList> getGroups(QString keyword = {}) const;
    Task<qint64> count() const;

    // The new row's id. Fails when there is a source with this address.
    Task<qint64> add(RssSourceFields source) const;
    Task<> upsertAll(QList<RssSourceFields> sources) const;
    // Adds feeds from somebody's list: where the user has put stored ones, and what is switched on, stays.
    Task<> mergeAll(QList<RssSourceFields> sources) const;

    // Stores what an edit has changed; everything else stays as it is stored now. Without `before` it is a new source, and so it
    // is when the row has gone. Fails when another one has the address.
    Task<> update(RssSourceFields source, std::optional<RssSourceFields> before) const;

    // These return how many sources changed.
    Task<qint64> moveTo(QStringList urls, QString group) const;
    Task<qint64> renameGroup(QString oldGroup, QString newGroup) const;
    Task<qint64> removeGroups(QStringList groups) const;
    Task<qint64> toggle(QString url, bool enabled) const;
    Task<qint64> toggleMulti(QStringList urls, bool enabled) const;
    Task<qint64> remove(QString url) const;
    Task<qint64> removeIds(QStringList urls) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

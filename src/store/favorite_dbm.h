// The user's favourite sites.
#pragma once

#include "model/site.h"
#include "store/database.h"

#include <QStringList>

namespace reader {

class FavoriteDbm {
public:
    explicit FavoriteDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // Pinned ones first, then the latest.
    Task<QList<Site>> gets() const;
    Task<std::optional<Site>> getById(QString siteId) const;
    Task<bool> has(QString url) const;
    Task<qint64> count() const;

    // The new row's id. Fails when there is one with this address.
    Task<qint64> add(Site site) const;
    // These return how many sites changed. An update fails when the site moves to an address that another one has.
    Task<qint64> update(Site site) const;
    Task<qint64> remove(QString siteId) const;
    Task<qint64> removeUrl(QString url) const;
    Task<qint64> removeIds(QStringList ids) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

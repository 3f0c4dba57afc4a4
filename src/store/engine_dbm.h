// The web search engines. In an address "{query}" stands for the words.
#pragma once

#include "model/site.h"
#include "store/database.h"

namespace reader {

class EngineDbm {
public:
    explicit EngineDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // Pinned ones first.
    Task<QList<Site>> gets() const;
    // The one with this id; else the first, and without any a preset that isn't stored.
    Task<Site> getDefault(QString id) const;
    Task<qint64> count() const;

    // The new row's id. Fails when there is one with this address.
    Task<qint64> add(Site site) const;
    // These return how many engines changed. An update fails when the site moves to an address that another one has.
    Task<qint64> update(Site site) const;
    Task<qint64> remove(QString id) const;

    // Leaves just the presets.
    Task<> reset() const;
    // Fills an empty table with the presets.
    Task<> addDefaults() const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

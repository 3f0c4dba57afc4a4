// The pages visited in the browser, one entry for each page and day.
#pragma once

#include "model/fetch.h"
#include "model/site.h"
#include "store/database.h"

namespace reader {

class HistoryDbm {
public:
    explicit HistoryDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // The latest first. The fetch's keyword is the whole name or a part of the address.
    Task<QList<Site>> gets(Fetch fetch) const;
    Task<std::optional<Site>> todayOf(QString url) const;
    // These two take what was visited last from the first time on and before the second.
    Task<qint64> count(std::optional<QDateTime> startTime = {}, std::optional<QDateTime> endTime = {}) const;
    Task<qint64> removeRange(std::optional<QDateTime> startTime = {}, std::optional<QDateTime> endTime = {}) const;

    // A visit: on the first of the day a new entry, later ones just renew its time. `reserved` keeps the address as it was
    // loaded. Returns the new row's id, or how many
    // rows changed.
    Task<qint64> add(Site site) const;
    // These return how many entries changed.
    Task<qint64> update(Site site) const;
    Task<qint64> remove(QString id) const;
    Task<qint64> removeAll() const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

// The jobs that cache whole books for reading offline, one a book.
#pragma once

#include "model/cache_book.h"
#include "store/database.h"

#include <QStringList>

namespace reader {

class CacheBookDbm {
public:
    using Jobs = QList<CacheBookPtr>;

    explicit CacheBookDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<Jobs> gets() const;
    Task<qint64> count() const;
    Task<QStringList> getBookUrls() const;

    // The new row's id. Fails when the book has a job.
    Task<qint64> add(CacheBookPtr job) const;
    // A book that has a job keeps it.
    Task<> addAll(Jobs jobs) const;
    // Notes the time in the job too, and that it is complete when no chapter is missing. Returns how many rows changed.
    Task<qint64> update(CacheBookPtr job) const;
    // These return how many jobs went.
    Task<qint64> remove(QString bookUrl) const;
    Task<qint64> removeAll() const;
    // Removes the jobs last updated from the first time on and before the second. Returns them.
    Task<Jobs> removeRange(std::optional<QDateTime> startTime = {}, std::optional<QDateTime> endTime = {}) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

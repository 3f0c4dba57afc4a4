// The hits of earlier searches, kept so that the same search needn't ask the sources again.
#pragma once

#include "model/search_book.h"
#include "store/database.h"

namespace reader {

class SearchBookDbm {
public:
    explicit SearchBookDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // The hits of one source for one word.
    Task<QList<SearchBook>> gets(QString origin, QString keyword) const;
    Task<QList<SearchBook>> getsByKeyword(QString keyword) const;

    // Sites list a book twice: the first one counts.
    Task<> addAll(QList<SearchBook> hits) const;

    // These return how many hits went.
    Task<qint64> deleteKeyword(QString keyword) const;
    // Deletes the hits that are older than the preference `searchCacheDay` allows.
    Task<qint64> deleteExpired() const;
    Task<qint64> deleteAll() const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

// The words that the user searched for, for the recent and popular lists of the search screen.
#pragma once

#include "model/search_keyword.h"
#include "store/database.h"

namespace reader {

class SearchKeywordDbm {
public:
    explicit SearchKeywordDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<SearchKeyword>> getRecents() const;
    Task<QList<SearchKeyword>> getHots() const;

    // Counts one more use of the word. Addresses are not kept: 0.
    Task<qint64> add(QString word) const;
    Task<qint64> count() const;
    Task<qint64> remove(QString word) const;
    Task<qint64> removeAll() const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

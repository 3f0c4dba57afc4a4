// The patterns of the addresses that the browser refuses to load.
#pragma once

#include "model/interceptor.h"
#include "store/database.h"

namespace reader {

class InterceptorDbm {
public:
    explicit InterceptorDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<Interceptor>> gets() const;

    // The new row's id. Fails when the pattern is stored already.
    Task<qint64> add(Interceptor interceptor) const;
    // These return how many patterns changed.
    Task<qint64> update(Interceptor interceptor) const;
    Task<qint64> remove(QString regex) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

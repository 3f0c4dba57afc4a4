// The patterns for links. They are kept; nothing applies them yet.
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
    // These return how many patterns changed. An update takes the pattern as it was; it fails when the new one is stored already.
    Task<qint64> update(Interceptor interceptor, QString before) const;
    Task<qint64> remove(QString regex) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

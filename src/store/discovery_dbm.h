// The stored entries of the discovery screen.
#pragma once

#include "model/discovery.h"
#include "store/database.h"

namespace reader {

class DiscoveryDbm {
public:
    explicit DiscoveryDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<Discovery>> gets() const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

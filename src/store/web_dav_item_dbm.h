// The user's WebDAV accounts. Rows hold passwords: never log them.
#pragma once

#include "model/web_dav_item.h"
#include "store/database.h"

namespace reader {

class WebDavItemDbm {
public:
    explicit WebDavItemDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<WebDavItem>> gets() const;

    // The new account's id.
    Task<qint64> add(WebDavItem item) const;
    // These return how many accounts changed.
    Task<qint64> update(WebDavItem item) const;
    Task<qint64> remove(qint64 id) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}

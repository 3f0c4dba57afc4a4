// A WebDAV account. Its JSON holds the password in clear: never log it.
#pragma once

#include "base/json.h"

namespace reader {

struct WebDavItem {
    // Given by the database; -1 stands for iCloud, -2 for an account not stored yet.
    qint64 id = -2;
    QString url;
    QString name;
    QString username;
    QString password;
    QString extra;
    QString reserved;
    qint64 enable = 1;

    static const WebDavItem& icloud();
    WebDavItem copyWith(qint64 id, const QString& name) const;
    Json toJson() const;
};

}

// One of a book's own reading settings, while the others stay as they are stored.
#pragma once

#include "base/json.h"
#include "store/connection.h"

namespace reader::store {

inline qint64 setConfigOf(Connection& connection, const QString& bookUrl, const QByteArray& key, const Json& value)
{
    return connection.execute(
        "UPDATE books SET read_config = json_set(iif(json_valid(read_config), read_config, '{}'), ?, json(?)) "
        "WHERE book_url = ?",
        QString::fromLatin1("$." + key), toText(value), bookUrl);
}

}

// Records that come from elsewhere, over those that the user has worked with.
#pragma once

#include "store/connection.h"

namespace reader::store {

// Stores the records in place of the rows with the same keys, from which `keep(record, stored)` first takes what is the user's. A
// row that can't be read is replaced whole. `rowOf` gives the condition for a record's row.
template <typename R, typename RowOf, typename Keep>
void merge(Connection& connection, const Table<R>& table, QList<R> records, RowOf rowOf, Keep keep)
{
    connection.transaction([&] {
        for (R& record : records) {
            const QList<R> stored = connection.select(table, rowOf(record), Connection::Damaged::skip);
            if (!stored.isEmpty())
                keep(record, stored.first());
        }
        connection.insertOrReplace(table, records);
    });
}

}

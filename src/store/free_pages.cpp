#include "store/free_pages.h"

namespace reader::store {

namespace {

constexpr qint64 kWorthIt = 16 << 20;

qint64 numberOf(Connection& connection, const char* pragma) { return connection.value<qint64>(pragma).value_or(0); }

}

qint64 FreePages::sizeOf(Connection& connection)
{
    return numberOf(connection, "PRAGMA freelist_count") * numberOf(connection, "PRAGMA page_size");
}

void FreePages::prepare(Connection& connection) { connection.execute("PRAGMA auto_vacuum = INCREMENTAL"); }

void FreePages::giveBack(Connection& connection)
{
    const qint64 free = sizeOf(connection);
    const qint64 all = numberOf(connection, "PRAGMA page_count") * numberOf(connection, "PRAGMA page_size");
    const bool isPrepared = numberOf(connection, "PRAGMA auto_vacuum") != 0;
    if (free < kWorthIt || free < all / (isPrepared ? 8 : 2))
        return;
    if (isPrepared) {
        // All at once, which takes a fraction of the time that SQLite needs for steps of some pages each.
        connection.execute("PRAGMA auto_vacuum = FULL");
    } else {
        // A file of an older version is written anew, for the only time.
        prepare(connection);
        connection.execute("VACUUM");
    }
    prepare(connection);
}

}

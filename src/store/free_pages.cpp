#include "store/free_pages.h"

namespace reader::store {

namespace {

constexpr qint64 kWorthIt = 16 << 20;

qint64 numberOf(Connection& connection, const char* pragma) { return connection.value<qint64>(pragma).value_or(0); }

bool isPrepared(Connection& connection) { return numberOf(connection, "PRAGMA auto_vacuum") != 0; }

}

qint64 FreePages::sizeOf(Connection& connection)
{
    const qint64 size = numberOf(connection, "PRAGMA freelist_count") * numberOf(connection, "PRAGMA page_size");
    return size < kWorthIt ? 0 : size;
}

void FreePages::prepare(Connection& connection) { connection.execute("PRAGMA auto_vacuum = INCREMENTAL"); }

void FreePages::giveBack(Connection& connection)
{
    if (sizeOf(connection) == 0)
        return;
    if (isPrepared(connection)) {
        // All at once, which takes a fraction of the time that SQLite needs for steps of some pages each.
        connection.execute("PRAGMA auto_vacuum = FULL");
    } else {
        // A file of an older version is written anew, for the only time.
        prepare(connection);
        connection.execute("VACUUM");
    }
    prepare(connection);
}

void FreePages::giveBackMany(Connection& connection)
{
    const qint64 all = numberOf(connection, "PRAGMA page_count") * numberOf(connection, "PRAGMA page_size");
    if (sizeOf(connection) >= all / (isPrepared(connection) ? 8 : 2))
        giveBack(connection);
}

}

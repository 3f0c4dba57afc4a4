/*
 * Sorts SQLite's errors by their primary code, which covers the extended ones too; the moved file
 * is an extended code itself, so it is compared with the full one.
 */
#include "store/sql_faults.h"

#include <sqlite3.h>

namespace reader::store {

bool isCorrupt(const SqlError& error) { return error.primaryCode() == SQLITE_CORRUPT || error.primaryCode() == SQLITE_NOTADB; }

bool isFull(const SqlError& error) { return error.primaryCode() == SQLITE_FULL; }

bool isLost(const SqlError& error) { return error.primaryCode() == SQLITE_IOERR || error.code == SQLITE_READONLY_DBMOVED; }

}

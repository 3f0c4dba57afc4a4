// Whole tables written to JSON files, as the backup keeps them.
#pragma once

#include "store/database.h"

#include "base/json.h"

#include <QStringList>

namespace reader::store {

// One file for each table in the reinstall folder. Fails at the end when one of them did.
Task<> exportTablesToJson(Database& database, QStringList tables);

// A stored value as the files hold it.
Json toJson(const Value& value);

// The raw values under the columns' names in camel case. An empty table leaves an earlier file as it is.
Task<> exportTableToJson(Database& database, QString table, QString path);

// The same for tables of any size: one row a line. Without rows there is no file.
Task<> exportRows(Database& database, const Layout& table, Sql clauses, QString path);
// Puts them back, in place of those with the same keys. Other statements run in between.
Task<> importRows(std::shared_ptr<Database> database, const Layout& table, QString path);

}

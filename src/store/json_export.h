// Whole tables written to JSON files, as the backup keeps them.
#pragma once

#include "store/database.h"

#include "base/json.h"

#include <QStringList>

namespace reader::store {

// One file for each table in the reinstall folder. Goes on with the next table when one fails.
Task<> exportTablesToJson(Database& database, QStringList tables);

// A stored value as the files hold it.
Json toJson(const Value& value);

// The raw values under the columns' names in camel case. An empty table leaves an earlier file as it is.
Task<> exportTableToJson(Database& database, QString table, QString path);

}

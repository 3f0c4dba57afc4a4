// Rows that the user adds and edits by their address: search engines and favourites. For the worker.
#pragma once

#include "model/site.h"
#include "store/connection.h"
#include "store/table.h"

namespace reader::store::siteRows {

// Gives the row an id of its own: an edited one keeps that of its old address. Returns its number; fails when a row has the
// address.
qint64 add(Connection& c, const Table<Site>& table, Site site);
// Returns how many rows changed; fails when the site moves to an address that another row has.
qint64 update(Connection& c, const Table<Site>& table, Site site);

}

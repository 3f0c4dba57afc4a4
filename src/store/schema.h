// Which tables each file holds, and how they looked in earlier versions.
#pragma once

#include "store/table.h"

#include <span>

namespace reader::store {

inline constexpr int kSchemaVersion = 7;

using TableList = std::vector<const Layout*>;

// In the order in which they are created.
const TableList& dataTables();
const TableList& contentTables();

// The table's layout in a file of the given version, 2 to 7.
Layout layoutAt(const Layout& table, int version);

}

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

inline constexpr int kOldestLayout = 2;
// The table's layout in a file of the given version, 2 to 7.
Layout layoutAt(const Layout& table, int version);

// --- For files from elsewhere, or of which not all can be read

// A statement without the blanks and quotes in which builds differ.
QString plainSql(QString sql);
// What a create statement says between its outer brackets: the columns and the key, each by itself. Empty for any other
// statement.
QStringList definitionsIn(const QString& sql, const QByteArray& table);
// That version's layout, with those of today's columns that the file has too. They are named in lower case.
Layout layoutWith(const Layout& table, int version, const QByteArrayList& present);
// What goes into the column: the default in place of a null where none may be.
QByteArray valueOf(const Column& column, const QByteArray& given);

}

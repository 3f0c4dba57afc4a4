/*
 * Compares the columns that a table has with those its layout declares, and closes the gap either
 * by adding columns at the end or by copying the rows into a new table of the declared shape. The
 * names are read from the file at each call, so a step sees what earlier ones have done. Failures
 * are swallowed only while a transaction is still open.
 */
#include "store/migrator.h"

namespace reader::store {

// A table that isn't there gives no names, as if it lacked every column.
QByteArrayList Migrator::columnNames(const Layout& table)
{
    QByteArrayList names;
    m_connection.forEach(Sql("PRAGMA table_info('" + table.name + "');"),
        [&](const Row& row) { names.append(row.get<QString>("name").toUtf8()); });
    return names;
}

bool Migrator::columnExists(const Layout& table, const QByteArray& column) { return columnNames(table).contains(column); }

void Migrator::addColumn(const Layout& table, const Column& column)
{
    m_connection.execute(Sql("ALTER TABLE " + quoted(table.name) + " ADD COLUMN " + column.definition()));
}

void Migrator::ensureColumns(const Layout& table)
{
    const auto present = columnNames(table);
    QByteArrayList missing;
    for (const auto& column : table.columns) {
        if (!present.contains(column.name))
            missing.append(column.name);
    }
    if (missing.isEmpty())
        return;
    qInfo().noquote() << "--> ensureColumns: " + table.name + " 缺少 " + missing.join(", ");
    for (const auto& name : missing)
        addColumn(table, *table.find(name));
}

void Migrator::restoreColumns(const Layout& table)
{
    const auto present = columnNames(table);
    for (Column column : table.columns) {
        if (present.contains(column.name))
            continue;
        // SQLite refuses to add a column that forbids NULL and has no default, so it gets '' or 0
        // here. `column` is a copy: the declared layout stays as it is.
        if (column.defaultValue.isEmpty() && !column.isNullable)
            column.defaultValue = column.type == ColumnType::text ? "''" : "0";
        addColumn(table, column);
    }
}

// `column` must be one that `table` declares, since find() has to yield its definition.
void Migrator::tryAddColumn(const Layout& table, const QByteArray& column)
{
    try {
        if (!columnExists(table, column))
            addColumn(table, *table.find(column));
    } catch (const std::exception& error) {
        qWarning().noquote() << "addColumn error: " + table.name + '.' + column + ": " + error.what();
        rethrowWithoutTransaction();
    }
}

void Migrator::checkAndAddColumn(const Layout& table, const QByteArray& column)
{
    try {
        // rebuild() drops the old table before the new one takes its name, so the steps must
        // succeed or fail together.
        if (!columnExists(table, column))
            m_connection.transaction([&] { rebuild(table); });
    } catch (const std::exception& error) {
        qWarning().noquote() << "checkAndAddColumn error: " + QByteArray(error.what());
        rethrowWithoutTransaction();
    }
}

void Migrator::recreate(const Layout& table)
{
    m_connection.execute(Sql("DROP TABLE IF EXISTS " + quoted(table.name)));
    m_connection.execute(Sql(table.createStatement()));
}

void Migrator::rebuild(const Layout& table)
{
    const auto present = columnNames(table);
    QByteArrayList names, values;
    for (const auto& column : table.columns) {
        const bool isPresent = present.contains(column.name);
        // Left out of both lists, such a column becomes NULL, or the insertion fails where NULL is
        // forbidden. A missing number with the default 1 gets 1 in every row, a missing text
        // without a default gets ''.
        if (!isPresent && column.defaultValue.isEmpty() && column.type != ColumnType::text)
            continue;
        names.append(quoted(column.name));
        if (isPresent)
            values.append(quoted(column.name));
        else
            values.append(column.defaultValue.isEmpty() ? "''" : column.defaultValue);
    }
    const auto rebuilt = table.name + "_rebuilt";
    m_connection.execute(Sql("DROP TABLE IF EXISTS " + quoted(rebuilt)));
    m_connection.execute(Sql(table.createStatement(rebuilt)));
    m_connection.execute(Sql("INSERT INTO " + quoted(rebuilt) + " (" + names.join(", ") + ") SELECT " + values.join(", ")
        + " FROM " + quoted(table.name)));
    // Only now are the rows copied. Columns that the layout doesn't declare are lost here, and the
    // old table's indexes and triggers go with it.
    m_connection.execute(Sql("DROP TABLE " + quoted(table.name)));
    m_connection.execute(Sql("ALTER TABLE " + quoted(rebuilt) + " RENAME TO " + quoted(table.name)));
}

void Migrator::rethrowWithoutTransaction()
{
    // Passes on the exception being handled; outside a catch block this would end the program.
    if (!m_connection.isInTransaction())
        throw;
}

}

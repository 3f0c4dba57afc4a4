/*
 * Derives from a table's columns and key its create statement, the checks on its columns and the
 * text for messages. definition() and createStatement() share the work on the key: an
 * auto-increment column carries the key itself, in other tables a clause at the end names it.
 */
#include "store/table.h"

#include <algorithm>

namespace reader::store {

QByteArray Column::definition() const
{
    // Picked by the number of the column type, so the order must follow that of the enum.
    static constexpr const char* types[] = {"TEXT", "INTEGER", "INTEGER", "INTEGER", "REAL", "BLOB"};
    auto text = quoted(name) + ' ' + types[int(type)] + (isNullable ? " NULL" : " NOT NULL");
    // Goes into the statement as it is, so it must already be written as SQL.
    if (!defaultValue.isEmpty())
        text += " DEFAULT " + defaultValue;
    if (isChecked)
        text += " CHECK (" + quoted(name) + " IN (0, 1))";
    if (isUnique)
        text += " UNIQUE";
    // SQLite accepts AUTOINCREMENT only right behind PRIMARY KEY in the column's own definition.
    if (isAutoIncrement)
        text += " PRIMARY KEY AUTOINCREMENT";
    return text;
}

const Column* Layout::find(const QByteArray& column) const
{
    const auto found = std::ranges::find(columns, column, &Column::name);
    // Points into the layout's own list, so it holds only as long as that list is unchanged.
    return found == columns.end() ? nullptr : &*found;
}

bool Layout::isKey(const Column& column) const { return std::ranges::find(key, column.name) != key.end(); }

bool Layout::isRowId(const Column& column) const
{
    // Other column types are stored as INTEGER too, but only the plain one counts here. In a key
    // of two columns neither is a row id.
    return column.type == ColumnType::integer && key.size() == 1 && key.front() == column.name;
}

bool Layout::isRequired(const Column& column) const
{
    return !column.isNullable && !column.isConverted && column.defaultValue.isEmpty() && !isRowId(column);
}

namespace {

struct TextOfValue {
    QString operator()(std::monostate) const { return QStringLiteral("null"); }
    QString operator()(const QString& text) const { return text; }
    QString operator()(const QByteArray& bytes) const { return QStringLiteral("%1 bytes").arg(bytes.size()); }
    QString operator()(auto number) const { return QString::number(number); }
};

}

QString Layout::toString(const void* record, const std::vector<const Column*>& shown) const
{
    QStringList values;
    for (const auto* column : shown) {
        // The columns read their members through an untyped pointer: the record must be of the
        // type that the table was declared for.
        const auto value = column->value(record);
        values += QString::fromUtf8(column->name) + ": "
            + (column->isSecret ? QStringLiteral("***") : std::visit(TextOfValue(), static_cast<const Value::variant&>(value)));
    }
    return QString::fromUtf8(name) + '(' + values.join(QStringLiteral(", ")) + ')';
}

QByteArray Layout::createStatement(const QByteArray& as) const
{
    QByteArrayList parts;
    bool hasKeyClause = true;
    for (const auto& column : columns) {
        parts += column.definition();
        // A second PRIMARY KEY would make SQLite refuse the table.
        if (column.isAutoIncrement)
            hasKeyClause = false;
    }
    if (hasKeyClause) {
        QByteArrayList names;
        for (const auto& column : key)
            names += quoted(column);
        parts += "PRIMARY KEY (" + names.join(", ") + ')';
    }
    // A table that exists already under this name stays as it is, even when its columns differ.
    return "CREATE TABLE IF NOT EXISTS " + quoted(as) + " (" + parts.join(", ") + ");";
}

}

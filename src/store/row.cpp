/*
 * Reads the current row of an SQLite statement and turns its stored values into the C++ types that
 * callers ask for. Each `get` for a plain type looks at what SQLite holds in that column of this
 * very row, converts it where it can, and otherwise throws through `refuse` with the column's
 * name. The optional forms and the date build on the plain ones, so they share their conversions
 * and failures. Whole records go through `read`, which finds each column by name and leaves the
 * conversion to the column's own reader.
 */
#include "store/row.h"

#include "store/connection.h"

#include <sqlite3.h>

#include <cmath>

namespace reader::store {

namespace {

// Doesn't return, so the null cases in the switches below need no `break` before `default`.
[[noreturn]] void refuse(const Row& row, int column, const char* reason)
{
    throw Error(QStringLiteral("column %1: %2").arg(QString::fromUtf8(row.columnName(column)), QString::fromLatin1(reason)));
}

// Rounded toward zero, as far as 64 bits go.
qint64 truncated(double number)
{
    // This is 2^63, which a double holds exactly. The largest qint64 is one less and would be
    // rounded up to it, hence `>=` here, while -2^63 itself still fits and the lower test is a
    // plain `<`. So -2.7 gives -2, and 1e19 gives the largest qint64.
    constexpr double limit = 9223372036854775808.0;
    // Both comparisons below are false for NaN, so it would reach the cast, which is undefined for
    // it.
    if (std::isnan(number))
        return 0;
    if (number >= limit)
        return std::numeric_limits<qint64>::max();
    return number < -limit ? std::numeric_limits<qint64>::min() : qint64(number);
}

}

int Row::columnCount() const { return sqlite3_column_count(m_statement); }

QByteArray Row::columnName(int column) const { return sqlite3_column_name(m_statement, column); }

// The case of the letters counts. Where a join returns a name twice, the first column wins.
int Row::indexOf(const QByteArray& name) const
{
    for (int column = 0; column < columnCount(); ++column) {
        if (name == sqlite3_column_name(m_statement, column))
            return column;
    }
    return -1;
}

int Row::requiredIndexOf(const QByteArray& name) const
{
    const int column = indexOf(name);
    if (column < 0)
        throw Error(QStringLiteral("the result has no column ") + QString::fromUtf8(name));
    return column;
}

// `record` must point to the type that the layout describes, as the columns write through an
// untyped pointer. A column without a member is passed over, so the query needn't return it; any
// other that is missing throws.
void Row::read(const Layout& table, void* record, const QByteArray& prefix) const
{
    for (const auto& column : table.columns) {
        if (column.member)
            column.read(*this, requiredIndexOf(prefix.isEmpty() ? column.name : prefix + '.' + column.name), record);
    }
}

bool Row::isNull(int column) const { return sqlite3_column_type(m_statement, column) == SQLITE_NULL; }

// Keeps the type that SQLite stored. A null is no failure here but an empty Value.
Value Row::value(int column) const
{
    switch (sqlite3_column_type(m_statement, column)) {
    case SQLITE_INTEGER:
        return qint64(sqlite3_column_int64(m_statement, column));
    case SQLITE_FLOAT:
        return sqlite3_column_double(m_statement, column);
    case SQLITE_TEXT:
        return get<QString>(column);
    case SQLITE_BLOB:
        return get<QByteArray>(column);
    default:
        return {};
    }
}

template <> QString Row::get<QString>(int column) const
{
    // The text has to be fetched before its length: SQLite turns a number into text in this call,
    // and the byte count must be that of the converted text.
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, column));
    if (!text && isNull(column))
        refuse(*this, column, "null where a text is needed");
    return QString::fromUtf8(text, sqlite3_column_bytes(m_statement, column));
}

template <> qint64 Row::get<qint64>(int column) const
{
    switch (sqlite3_column_type(m_statement, column)) {
    case SQLITE_INTEGER:
        return sqlite3_column_int64(m_statement, column);
    case SQLITE_FLOAT:
        return truncated(sqlite3_column_double(m_statement, column));
    case SQLITE_NULL:
        refuse(*this, column, "null where a whole number is needed");
    // Texts and blobs end here. " 42 " gives 42, but "4.2" is refused, as toLongLong takes no
    // fraction.
    default: {
        bool isNumber = false;
        const auto number = get<QString>(column).trimmed().toLongLong(&isNumber);
        if (!isNumber)
            refuse(*this, column, "a text where a whole number is needed");
        return number;
    }
    }
}

template <> bool Row::get<bool>(int column) const
{
    switch (sqlite3_column_type(m_statement, column)) {
    case SQLITE_INTEGER:
    case SQLITE_FLOAT:
        // Read as a double so that 0.5 counts as true; as a whole number it would become 0.
        return sqlite3_column_double(m_statement, column) != 0;
    case SQLITE_NULL:
        refuse(*this, column, "null where a truth value is needed");
    default:
        return true;
    }
}

template <> double Row::get<double>(int column) const
{
    switch (sqlite3_column_type(m_statement, column)) {
    case SQLITE_INTEGER:
    case SQLITE_FLOAT:
        return sqlite3_column_double(m_statement, column);
    case SQLITE_NULL:
        refuse(*this, column, "null where a number is needed");
    default: {
        bool isNumber = false;
        const auto number = get<QString>(column).toDouble(&isNumber);
        if (!isNumber)
            refuse(*this, column, "a text where a number is needed");
        return number;
    }
    }
}

template <> QByteArray Row::get<QByteArray>(int column) const
{
    // The type is asked, not the pointer, because SQLite returns a null pointer for an empty blob
    // too.
    if (isNull(column))
        refuse(*this, column, "null where bytes are needed");
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(m_statement, column));
    return QByteArray(bytes, sqlite3_column_bytes(m_statement, column));
}

// The column holds seconds since the epoch. A null is refused by the whole number's `get`, and a
// fraction is cut off there.
template <> QDateTime Row::get<QDateTime>(int column) const { return QDateTime::fromSecsSinceEpoch(get<qint64>(column)); }

// The null has to be caught first, since the plain `get` would throw on it.
template <> std::optional<QString> Row::get<std::optional<QString>>(int column) const
{
    return isNull(column) ? std::nullopt : std::optional(get<QString>(column));
}

template <> std::optional<qint64> Row::get<std::optional<qint64>>(int column) const
{
    return isNull(column) ? std::nullopt : std::optional(get<qint64>(column));
}

template <> std::optional<QByteArray> Row::get<std::optional<QByteArray>>(int column) const
{
    return isNull(column) ? std::nullopt : std::optional(get<QByteArray>(column));
}

}

// One row of a result, read by column number or name. Valid until the statement moves on.
//
// A null fails where the type has no room for it, and so does a text where a number is asked for.
#pragma once

#include "store/sql.h"

struct sqlite3_stmt;

namespace reader::store {

struct Layout;
template <typename R> class Table;

class Row {
public:
    explicit Row(sqlite3_stmt* statement) : m_statement(statement) { }

    int columnCount() const;
    QByteArray columnName(int column) const;
    // -1 when the result has no such column.
    int indexOf(const QByteArray& name) const;

    bool isNull(int column) const;
    Value value(int column) const;
    template <typename T> T get(int column) const;
    template <typename T> T get(const char* column) const { return get<T>(requiredIndexOf(column)); }

    // The record of a row that holds the table's columns, in any order and among others; with a prefix
    // under names such as "b.book_url".
    template <typename R> R record(const Table<R>& table, const QByteArray& prefix = {}) const
    {
        R record {};
        read(table, &record, prefix);
        return record;
    }

private:
    int requiredIndexOf(const QByteArray& name) const;
    void read(const Layout& table, void* record, const QByteArray& prefix) const;

    sqlite3_stmt* m_statement;
};

template <> QString Row::get<QString>(int column) const;
template <> qint64 Row::get<qint64>(int column) const;
template <> bool Row::get<bool>(int column) const;
template <> double Row::get<double>(int column) const;
template <> QByteArray Row::get<QByteArray>(int column) const;
template <> QDateTime Row::get<QDateTime>(int column) const;
template <> std::optional<QString> Row::get<std::optional<QString>>(int column) const;
template <> std::optional<qint64> Row::get<std::optional<qint64>>(int column) const;
template <> std::optional<QByteArray> Row::get<std::optional<QByteArray>>(int column) const;

}

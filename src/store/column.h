// One column of a table: its place in the schema, and how it goes to and from the member of the record.
//
//     col<&BookFields::shelf>("shelf").def(0)
//     col<&DownTaskFields::status, DownStatusConverter>("status")
//
// The member's type decides how the value is stored. A converter has fromSql(QString) and toSql(value).
#pragma once

#include "store/row.h"

#include <type_traits>
#include <vector>

namespace reader::store {

enum class ColumnType { text, integer, boolean, dateTime, real, blob };

template <typename T> constexpr ColumnType columnTypeOf()
{
    if constexpr (std::is_same_v<T, bool>)
        return ColumnType::boolean;
    else if constexpr (std::is_same_v<T, qint64> || std::is_same_v<T, std::optional<qint64>>)
        return ColumnType::integer;
    else if constexpr (std::is_same_v<T, double>)
        return ColumnType::real;
    else if constexpr (std::is_same_v<T, QDateTime>)
        return ColumnType::dateTime;
    else if constexpr (std::is_same_v<T, std::optional<QByteArray>>)
        return ColumnType::blob;
    else
        return ColumnType::text;
}

struct Column {
    QByteArray name;
    ColumnType type = ColumnType::text;
    bool isNullable = false;
    // Goes through a converter, and is left out of the check before a write.
    bool isConverted = false;
    bool isAutoIncrement = false;
    bool isUnique = false;
    // Holds only 0 and 1, which the schema checks.
    bool isChecked = false;
    // Whole records are written without it: SQLite gives the value.
    bool isAssigned = false;
    // Never shown in a text.
    bool isSecret = false;
    // As it stands in the schema; empty for none.
    QByteArray defaultValue;

    // Which member it is, see memberTag; null for a column without one.
    const void* member = nullptr;
    Value (*value)(const void* record) = nullptr;
    void (*read)(const Row&, int index, void* record) = nullptr;

    // Its definition in a CREATE TABLE or ADD COLUMN.
    QByteArray definition() const;
};

// The column of a member of R, with what its declaration adds.
template <typename R> struct ColumnOf : Column {
    ColumnOf def(int number) && { return defaultValue = QByteArray::number(number), std::move(*this); }
    ColumnOf def(const char* text) &&
    {
        return defaultValue = '\'' + QByteArray(text).replace('\'', "''") + '\'', std::move(*this);
    }
    ColumnOf autoIncrement() && { return isAutoIncrement = true, std::move(*this); }
    ColumnOf unique() && { return isUnique = true, std::move(*this); }
    ColumnOf assigned() && { return isAssigned = true, std::move(*this); }
    ColumnOf secret() && { return isSecret = true, std::move(*this); }
};

// Its address stands for the member. Not constant, so that no linker takes two of them for one.
template <auto M> inline char memberTag = 0;

template <auto M> struct MemberOf;
template <typename R, typename T, T R::* M> struct MemberOf<M> {
    using Record = R;
    using Type = T;
};

struct NoConverter { };

template <auto M, typename Converter = NoConverter> ColumnOf<typename MemberOf<M>::Record> col(const char* name)
{
    using R = typename MemberOf<M>::Record;
    using T = typename MemberOf<M>::Type;
    ColumnOf<R> column;
    column.name = name;
    column.member = &memberTag<M>;
    if constexpr (std::is_same_v<Converter, NoConverter>) {
        column.type = columnTypeOf<T>();
        column.isChecked = column.type == ColumnType::boolean;
        column.isNullable = column.type == ColumnType::blob;
        column.value = [](const void* record) { return Value(static_cast<const R*>(record)->*M); };
        column.read = [](const Row& row, int index, void* record) { static_cast<R*>(record)->*M = row.get<T>(index); };
    } else {
        column.isConverted = true;
        column.value = [](const void* record) { return Value(Converter::toSql(static_cast<const R*>(record)->*M)); };
        column.read = [](const Row& row, int index, void* record) {
            static_cast<R*>(record)->*M = Converter::fromSql(row.get<QString>(index));
        };
    }
    return column;
}

// A column that no member answers to: every write stores the empty text, no read takes it.
template <typename R> ColumnOf<R> emptyCol(const char* name)
{
    ColumnOf<R> column;
    column.name = name;
    column.value = [](const void*) { return Value(QString()); };
    column.read = [](const Row&, int, void*) { };
    return column;
}

}

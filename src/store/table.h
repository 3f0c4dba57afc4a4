// The declaration of a table, from which its create statement, the check before a write, the binding, the reading
// of rows and the migrations' column checks all follow.
#pragma once

#include "store/column.h"

#include <algorithm>
#include <functional>
#include <initializer_list>

namespace reader::store {

using Key = std::vector<QByteArray>;

template <typename... N> Key key(N... columns) { return {QByteArray(columns)...}; }

// A table without its record.
struct Layout {
    QByteArray name;
    Key key;
    std::vector<Column> columns;

    const Column* find(const QByteArray& column) const;
    bool isKey(const Column& column) const;
    // An integer column that alone is the key: SQLite gives its value when an insert leaves it out.
    bool isRowId(const Column& column) const;
    // A write that adds a row must give the value.
    bool isRequired(const Column& column) const;

    // For messages: the values of these columns, without secrets.
    QString toString(const void* record, const std::vector<const Column*>& columns) const;

    QByteArray createStatement() const { return createStatement(name); }
    // The same table under another name, for a rebuild.
    QByteArray createStatement(const QByteArray& as) const;
};

template <typename R> class Table : public Layout {
public:
    Table(const char* name, Key key, std::initializer_list<ColumnOf<R>> columns)
        : Layout {name, std::move(key), {columns.begin(), columns.end()}}
    {
    }
    Q_DISABLE_COPY_MOVE(Table)
};

// One value of a partial row: set<&BookFields::order>(3).
template <typename R> struct Setting {
    const void* member;
    std::function<void(R&)> apply;
};

template <auto M> auto set(typename MemberOf<M>::Type value)
{
    using R = typename MemberOf<M>::Record;
    return Setting<R> {&memberTag<M>, [value = std::move(value)](R& record) { record.*M = value; }};
}

using Members = std::vector<const void*>;

// A partial row: a record in which only some members count.
template <typename R> class Partial {
public:
    Partial(std::initializer_list<Setting<R>> settings)
    {
        for (const auto& setting : settings)
            add(setting);
    }
    Partial(R record, Members members) : m_record(std::move(record)), m_members(std::move(members)) { }
    void add(const Setting<R>& setting)
    {
        setting.apply(m_record);
        m_members.push_back(setting.member);
    }
    const R& record() const { return m_record; }
    const Members& members() const { return m_members; }
    template <auto M> bool has() const { return std::ranges::find(m_members, &memberTag<M>) != m_members.end(); }

private:
    R m_record {};
    Members m_members;
};

// A partial row with these members of a record: partOf<&BookFields::shelf, &BookFields::group>(book).
template <auto M, auto... More> auto partOf(const typename MemberOf<M>::Record& record)
{
    return Partial<typename MemberOf<M>::Record> {set<M>(record.*M), set<More>(record.*More)...};
}

// What an edit has changed: stored over the row, it leaves alone what others wrote there since it began.
template <typename R> Partial<R> changes(const Table<R>& table, const R& before, const R& after)
{
    Members members;
    for (const Column& column : table.columns) {
        if (column.member && column.value(&before) != column.value(&after))
            members.push_back(column.member);
    }
    return {after, members};
}

}

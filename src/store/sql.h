// A piece of SQL with the values bound to its question marks, and the pieces that queries are made of.
#pragma once

#include <QByteArray>
#include <QDateTime>
#include <QString>

#include <concepts>
#include <optional>
#include <ranges>
#include <variant>
#include <vector>

namespace reader::store {

// A value as SQLite keeps it. A text is never null: an empty and a null QString are both the empty text.
struct Value : std::variant<std::monostate, qint64, double, QString, QByteArray> {
    Value() = default;
    Value(std::nullopt_t) { }
    Value(std::integral auto number) : variant(qint64(number)) { }
    Value(double number) : variant(number) { }
    Value(QString text) : variant(std::move(text)) { }
    Value(const char* text) : variant(QString::fromUtf8(text)) { }
    Value(QByteArray bytes) : variant(std::move(bytes)) { }
    // Times that are dates are kept in whole seconds.
    Value(const QDateTime& time) : variant(time.toMSecsSinceEpoch() / 1000) { }
    template <typename T> Value(const std::optional<T>& value)
    {
        if (value)
            *this = Value(*value);
    }
};

template <typename T>
concept ValueList = std::ranges::range<T> && !std::convertible_to<T, Value>;

// Sql("name = ? AND \"group\" IN ?", name, groups): a list stands for all its values, however many there are.
class Sql {
public:
    Sql() = default;
    Sql(const char* text) : m_text(text) { }
    template <typename... V> Sql(QByteArray text, const V&... values) : m_text(std::move(text)) { (bind(values), ...); }

    const QByteArray& text() const { return m_text; }
    const std::vector<Value>& values() const { return m_values; }
    bool isEmpty() const { return m_text.isEmpty(); }

    // Joins the two by a blank.
    Sql& operator+=(const Sql& other);
    friend Sql operator+(Sql left, const Sql& right) { return std::move(left += right); }

private:
    void bind(const Value& value) { m_values.push_back(value); }
    template <ValueList L> void bind(const L& list)
    {
        std::vector<Value> values;
        for (const auto& value : list)
            values.emplace_back(value);
        bindList(values);
    }
    void bindList(const std::vector<Value>& list);

    QByteArray m_text;
    std::vector<Value> m_values;
};

// where("shelf = ? ORDER BY name", true). What follows a condition may stand in it or be added with +.
template <typename... V> Sql where(QByteArray condition, const V&... values) { return Sql("WHERE " + condition, values...); }

// For conditions put together at run time; an empty one selects every row.
Sql where(const Sql& condition);

// The terms joined by AND, each in brackets; empty when there are none.
Sql allOf(const std::vector<Sql>& terms);

// The columns of the order, such as "weight DESC, respond_time".
Sql orderBy(const QByteArray& terms);

Sql limit(qint64 count, qint64 offset = 0);

// A name as it stands in a statement, in double quotes.
QByteArray quoted(const QByteArray& name);

}

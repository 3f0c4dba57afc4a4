/*
 * Joins pieces of SQL while keeping their values in the order of their question marks. That order
 * is the one rule here: texts and values are appended together, and a list is folded into a single
 * value so that one mark still stands for one value.
 */
#include "store/sql.h"

#include "base/json.h"

namespace reader::store {

namespace {

// Where the question mark of the value with this number stands, or -1.
qsizetype positionOfMark(const QByteArray& text, std::size_t number)
{
    // Holds the quote that is open, since a question mark within quotes is plain text. A doubled
    // quote closes and opens again, which comes to the same.
    char quote = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (quote) {
            if (c == quote)
                quote = 0;
        } else if (c == '\'' || c == '"') {
            quote = c;
        } else if (c == '?' && number-- == 0) {
            return i;
        }
    }
    return -1;
}

Json jsonOf(const Value& value)
{
    return std::visit(
        [](const auto& stored) {
            using T = std::decay_t<decltype(stored)>;
            // JSON has no form for bytes, so they become null in a list, as an absent value does.
            if constexpr (std::is_same_v<T, std::monostate> || std::is_same_v<T, QByteArray>)
                return Json();
            else
                return Json(stored);
        },
        static_cast<const Value::variant&>(value));
}

}

// One bound text carries the whole list, so that its length meets no limit of the statement.
void Sql::bindList(const std::vector<Value>& list)
{
    Json values = Json::array();
    for (const auto& value : list)
        values.push_back(jsonOf(value));
    // The values bound so far give the number of the list's mark: in "a = ? AND b IN ?" with one
    // value bound, it is number 1, the second. The new text has one mark itself, so later values
    // still count right. The list's value must be added after this, or the count would be one too
    // high.
    if (const auto mark = positionOfMark(m_text, m_values.size()); mark >= 0)
        m_text.replace(mark, 1, "(SELECT value FROM json_each(?))");
    m_values.emplace_back(toText(values));
}

Sql& Sql::operator+=(const Sql& other)
{
    if (!m_text.isEmpty() && !other.m_text.isEmpty())
        m_text += ' ';
    m_text += other.m_text;
    m_values.insert(m_values.end(), other.m_values.begin(), other.m_values.end());
    return *this;
}

Sql where(const Sql& condition) { return condition.isEmpty() ? Sql() : Sql("WHERE") + condition; }

Sql allOf(const std::vector<Sql>& terms)
{
    Sql all;
    for (const auto& term : terms) {
        if (!all.isEmpty())
            all += "AND";
        // The brackets keep an OR within its term: "a OR b" and "c" give "(a OR b) AND (c)". A
        // term must not be empty, as bare brackets are no condition.
        all += Sql("(") + term + ")";
    }
    return all;
}

Sql orderBy(const QByteArray& terms) { return Sql("ORDER BY " + terms); }

Sql limit(qint64 count, qint64 offset) { return Sql("LIMIT ? OFFSET ?", count, offset); }

// Works on a copy, as replace() changes the array in place. A quote within the name is doubled:
// a"b becomes "a""b".
QByteArray quoted(const QByteArray& name) { return '"' + QByteArray(name).replace('"', "\"\"") + '"'; }

}

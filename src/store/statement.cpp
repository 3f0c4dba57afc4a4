#include "store/statement.h"

#include "store/connection.h"

#include <sqlite3.h>

namespace reader::store {

Statement::Statement(sqlite3* database, const QByteArray& sql) : m_database(database)
{
    check(sqlite3_prepare_v2(database, sql.constData(), int(sql.size()) + 1, &m_statement, nullptr));
}

Statement::~Statement() { sqlite3_finalize(m_statement); }

void Statement::check(int code) const
{
    if (code != SQLITE_OK)
        throw SqlError(QString::fromUtf8(sqlite3_errmsg(m_database)), sqlite3_extended_errcode(m_database));
}

// The empty text has an address of its own, since SQLite takes a null pointer for NULL.
void Statement::bind(int index, const QString& text)
{
    const auto utf8 = text.toUtf8();
    check(sqlite3_bind_text(m_statement, index, utf8.isNull() ? "" : utf8.constData(), int(utf8.size()), SQLITE_TRANSIENT));
}

void Statement::bind(int index, qint64 number) { check(sqlite3_bind_int64(m_statement, index, number)); }

void Statement::bind(int index, double number) { check(sqlite3_bind_double(m_statement, index, number)); }

void Statement::bind(int index, const QByteArray& bytes)
{
    check(sqlite3_bind_blob(m_statement, index, bytes.isNull() ? "" : bytes.constData(), int(bytes.size()), SQLITE_TRANSIENT));
}

void Statement::bind(int index, const QDateTime& time) { bind(index, Value(time)); }

void Statement::bind(int index, const Value& value)
{
    std::visit(
        [&](const auto& stored) {
            if constexpr (std::is_same_v<std::decay_t<decltype(stored)>, std::monostate>)
                bindNull(index);
            else
                bind(index, stored);
        },
        static_cast<const Value::variant&>(value));
}

void Statement::bindNull(int index) { check(sqlite3_bind_null(m_statement, index)); }

bool Statement::step()
{
    const int code = sqlite3_step(m_statement);
    if (code != SQLITE_ROW && code != SQLITE_DONE)
        check(code);
    return code == SQLITE_ROW;
}

void Statement::reset() { check(sqlite3_reset(m_statement)); }

}

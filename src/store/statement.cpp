/*
 * Wraps one SQLite statement from preparing to finalizing, and turns failed calls into SqlError.
 * Values are bound first, then step() is called until it returns false; reset() must come before
 * the next values, as SQLite refuses to bind while a statement is running.
 */
#include "store/statement.h"

#include "store/connection.h"

#include <sqlite3.h>

namespace reader::store {

Statement::Statement(sqlite3* database, const QByteArray& sql) : m_database(database)
{
    // The size counts the closing zero as well, which spares SQLite a copy of the text. When this
    // throws, the destructor doesn't run, but SQLite has then left no statement to finalize.
    check(sqlite3_prepare_v2(database, sql.constData(), int(sql.size()) + 1, &m_statement, nullptr));
}

Statement::~Statement() { sqlite3_finalize(m_statement); }

void Statement::check(int code) const
{
    // Text and code are read from the connection, which keeps only its latest error: no other call
    // may come between the failure and this.
    if (code != SQLITE_OK)
        throw SqlError(QString::fromUtf8(sqlite3_errmsg(m_database)), sqlite3_extended_errcode(m_database));
}

namespace {

// What is empty gets an address all the same, since SQLite takes a null pointer for NULL.
struct Binder {
    sqlite3_stmt* statement;
    int index;

    int operator()(std::monostate) const { return sqlite3_bind_null(statement, index); }
    int operator()(qint64 number) const { return sqlite3_bind_int64(statement, index, number); }
    int operator()(double number) const { return sqlite3_bind_double(statement, index, number); }
    int operator()(const QString& text) const
    {
        const auto utf8 = text.toUtf8();
        // The UTF-8 bytes die when this returns, so SQLite must make its own copy.
        return sqlite3_bind_text(statement, index, utf8.isNull() ? "" : utf8.constData(), int(utf8.size()), SQLITE_TRANSIENT);
    }
    int operator()(const QByteArray& bytes) const
    {
        return sqlite3_bind_blob(statement, index, bytes.isNull() ? "" : bytes.constData(), int(bytes.size()), SQLITE_TRANSIENT);
    }
};

}

void Statement::bind(int index, const Value& value)
{
    check(std::visit(Binder {m_statement, index}, static_cast<const Value::variant&>(value)));
}

int Statement::parameterCount() const { return sqlite3_bind_parameter_count(m_statement); }

bool Statement::step()
{
    const int code = sqlite3_step(m_statement);
    // Both codes mean success here but differ from SQLITE_OK, so check() would throw for them.
    if (code != SQLITE_ROW && code != SQLITE_DONE)
        check(code);
    return code == SQLITE_ROW;
}

// SQLite reports the error of a failed step once more on reset, so this throws again after one.
void Statement::reset() { check(sqlite3_reset(m_statement)); }

}

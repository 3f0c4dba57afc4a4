// A prepared statement. Bindings count from 1, as in SQLite.
#pragma once

#include "store/row.h"

struct sqlite3;

namespace reader::store {

class Statement {
public:
    Statement(sqlite3* database, const QByteArray& sql);
    ~Statement();
    Q_DISABLE_COPY_MOVE(Statement)

    void bind(int index, const Value& value);
    int parameterCount() const;

    // False when no row is left.
    bool step();
    // Ready for the next round of values; the old ones stay bound until they are replaced.
    void reset();
    Row row() const { return Row(m_statement); }

private:
    void check(int code) const;

    sqlite3* m_database;
    sqlite3_stmt* m_statement = nullptr;
};

}

// Brings single tables of an older file to their declared shape.
#pragma once

#include "store/connection.h"

namespace reader::store {

class Migrator {
public:
    explicit Migrator(Connection& connection) : m_connection(connection) { }

    bool columnExists(const Layout& table, const QByteArray& column);
    // Adds every declared column that the table lacks, at its end.
    void ensureColumns(const Layout& table);
    // The same where a newer build has dropped them: the rows get the default, or an empty value.
    void restoreColumns(const Layout& table);
    // The two below only log a failure.
    void tryAddColumn(const Layout& table, const QByteArray& column);
    // Rebuilds the table when it lacks the column.
    void checkAndAddColumn(const Layout& table, const QByteArray& column);

    // Drops the table with its rows and makes it anew.
    void recreate(const Layout& table);
    // Gives the table this shape and keeps its rows. Missing columns get their default, or the empty text.
    void rebuild(const Layout& table);

    // What failed may have ended the whole transaction, as a full disk does. Then nothing may go on as if it stood:
    // call it in a catch block that swallows an error.
    void rethrowWithoutTransaction();

private:
    QByteArrayList columnNames(const Layout& table);
    void addColumn(const Layout& table, const Column& column);

    Connection& m_connection;
};

}

/*
 * Opens one SQLite file and carries records between its tables and memory. A Layout lists the
 * columns of a table; the helpers here pick some of them, build the SQL from their names, and bind
 * or read the members in that same order. Reads hand each row to a Target, while writes end in
 * insertRows, updateRows or execute. Failures come as exceptions, and Transaction relies on that:
 * unless commit was reached, its destructor takes the changes back.
 */
#include "store/connection.h"

#include "base/name_order.h"
#include "base/save_file.h"
#include "store/comparable_text.h"
#include "store/spare_room.h"
#include "store/statement.h"

#include <QFile>

#include <sqlite3.h>

namespace reader::store {

namespace {

// How long a statement waits for another process that holds the file.
constexpr int kBusyMilliseconds = 1000;

// SQLite gives lengths in bytes and no closing zero, so both sizes have to be passed on.
int compareNames(void* order, int size, const void* name, int otherSize, const void* other)
{
    return static_cast<const NameOrder*>(order)->compare(
        QString::fromUtf8(static_cast<const char*>(name), size), QString::fromUtf8(static_cast<const char*>(other), otherSize));
}

// The text must be asked for before its size, since asking may convert the value to UTF-8 and
// change the number of bytes. An SQL null gives a null view, which differs from an empty text.
QByteArrayView textOf(sqlite3_value* value)
{
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return {text, text ? sqlite3_value_bytes(value) : 0};
}

// COMPARABLE(text), to find the place of what LIKE has found.
void makeComparable(sqlite3_context* context, int, sqlite3_value** values)
{
    // Empty means that nothing differs, so the value goes back as it came, null included. A
    // changed text has to be copied by SQLite, as this array ends with the function.
    const QByteArray text = comparableText(textOf(*values));
    if (text.isEmpty())
        sqlite3_result_value(context, *values);
    else
        sqlite3_result_text64(context, text.constData(), quint64(text.size()), SQLITE_TRANSIENT, SQLITE_UTF8);
}

// Whoever looks for "Ahab's" finds "Ahab’s", and "红楼" finds "紅樓": in all lists alike.
void like(sqlite3_context* context, int, sqlite3_value** values)
{
    // SQLite calls `text LIKE pattern` with the pattern first. Leaving without a result yields
    // null, as SQL wants it for a null operand.
    const QByteArrayView pattern = textOf(values[0]), text = textOf(values[1]);
    if (pattern.isNull() || text.isNull())
        return;
    const QByteArray comparablePattern = comparableText(pattern), comparable = comparableText(text);
    // sqlite3_strlike returns 0 for a match and ignores case in ASCII only; its last argument 0
    // means no escape character. It reads up to a closing zero, which both SQLite's texts and
    // QByteArray have.
    sqlite3_result_int(context,
        sqlite3_strlike(comparablePattern.isEmpty() ? pattern.data() : comparablePattern.constData(),
            comparable.isEmpty() ? text.data() : comparable.constData(), 0)
            == 0);
}

// A question mark without a value would silently stand for null.
void bindAll(Statement& statement, const Sql& sql, int index = 1)
{
    // Values may follow others that are bound already. After two columns and one key, `index`
    // comes in as 4; one value more makes it 5, and the statement must then have 4 question marks.
    for (const auto& value : sql.values())
        statement.bind(index++, value);
    if (statement.parameterCount() != index - 1)
        throw Error("the values don't fit the question marks: " + QString::fromUtf8(sql.text()));
}

// With the separator " AND " and " = ?" after each name, the columns a and b give a = ? AND b = ?,
// each name quoted.
QByteArray namesOf(const std::vector<const Column*>& columns, const QByteArray& separator, const QByteArray& after = {})
{
    QByteArrayList names;
    for (const auto* column : columns)
        names += quoted(column->name) + after;
    return names.join(separator);
}

// The pointers lead into the layout, which must outlive them. They keep the order of the schema,
// and other code here tells columns apart by these addresses.
std::vector<const Column*> columnsOf(const Layout& table, const std::function<bool(const Column&)>& isWanted)
{
    std::vector<const Column*> columns;
    for (const auto& column : table.columns) {
        if (isWanted(column))
            columns.push_back(&column);
    }
    return columns;
}

// Columns that no member answers to are left out, even when `members` is empty.
std::vector<const Column*> columnsOf(const Layout& table, const Members& members)
{
    return columnsOf(
        table, [&](const Column& column) { return column.member && std::ranges::find(members, column.member) != members.end(); });
}

std::vector<const Column*> memberColumnsOf(const Layout& table)
{
    return columnsOf(table, [](const Column& column) { return column.member != nullptr; });
}

std::vector<const Column*> keyColumnsOf(const Layout& table)
{
    std::vector<const Column*> columns;
    for (const auto& name : table.key)
        columns.push_back(table.find(name));
    return columns;
}

// Refuses a new row that lacks values, before anything is written.
void verifyInsert(const Layout& table, const void* record, const std::vector<const Column*>& present)
{
    // All missing columns are gathered first, so that one error names them together.
    QString missing;
    for (const auto& column : table.columns) {
        if (column.member && table.isRequired(column) && std::ranges::find(present, &column) == present.end())
            missing += QStringLiteral("\n%1: the value is required but not present").arg(QString::fromUtf8(column.name));
    }
    if (!missing.isEmpty())
        throw Error(table.toString(record, present) + " can't be written:" + missing);
}

}

// These are extended codes, which the connection gets through SQLITE_OPEN_EXRESCODE. The plain
// code would be the same for every broken constraint.
bool SqlError::isTaken() const { return code == SQLITE_CONSTRAINT_UNIQUE || code == SQLITE_CONSTRAINT_PRIMARYKEY; }

Connection::Connection(const QString& path, Mode mode)
{
    // Accounts with their passwords lie in the file. SQLite gives its journals the rights of the file.
    if (mode == Mode::create)
        QFile(path).open(QFile::WriteOnly | QFile::NewOnly, ownerOnly);
    // NewOnly doesn't touch a file that is there already, so its rights are narrowed here, in
    // either mode.
    QFile::setPermissions(path, ownerOnly);

    // NOMUTEX leaves out SQLite's own lock on the connection, so two threads must not use it at
    // the same time.
    const int flags
        = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX | SQLITE_OPEN_EXRESCODE | (mode == Mode::create ? SQLITE_OPEN_CREATE : 0);
    const int code = sqlite3_open_v2(QFile::encodeName(path).constData(), &m_database, flags, nullptr);
    if (code != SQLITE_OK) {
        // The message belongs to the handle and has to be copied before the handle is closed.
        // Closing is needed here, since SQLite mostly gives a handle even on failure and no
        // destructor runs after a throwing constructor.
        const SqlError error(QString::fromUtf8(m_database ? sqlite3_errmsg(m_database) : sqlite3_errstr(code)), code);
        sqlite3_close(m_database);
        throw error;
    }
    sqlite3_busy_timeout(m_database, kBusyMilliseconds);
    // Without this, a misspelt column in double quotes reads as a text.
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_DQS_DDL, 0, nullptr);
    // ORDER BY name COLLATE NAMES sorts as people count.
    sqlite3_create_collation_v2(m_database, "NAMES", SQLITE_UTF8, new NameOrder, compareNames,
        [](void* order) { delete static_cast<NameOrder*>(order); });
    // Innocuous functions stay usable within the schema although TRUSTED_SCHEMA is switched off
    // below. Deterministic ones may be computed once for equal arguments, so both functions must
    // depend on nothing else.
    constexpr int pure = SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS;
    sqlite3_create_function_v2(m_database, "COMPARABLE", 1, pure, nullptr, makeComparable, nullptr, nullptr, nullptr);
    // This takes the place of the built-in operator for each LIKE on this connection. LIKE with
    // ESCAPE calls a function of three arguments and stays the built-in one.
    sqlite3_create_function_v2(m_database, "LIKE", 2, pure, nullptr, like, nullptr, nullptr, nullptr);
    // The library has none. What a file brought from elsewhere shall not run.
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_ENABLE_TRIGGER, 0, nullptr);
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
}

// A copy that is made of it may end later.
Connection::~Connection() { sqlite3_close_v2(m_database); }

// Value i of the row goes to columns[i], so the SELECT must name the same columns in the same
// order. The record exists before it is filled; if a value can't be read, `drop` takes the
// half-filled record away and reading goes on with the next row. Without `drop`, the error ends
// the whole read.
void Connection::readRow(const Layout& table, const Row& row, const Columns& columns, const Target& target)
{
    void* record = target.nextRecord();
    try {
        for (int i = 0; i < int(columns.size()); ++i)
            columns[i]->read(row, i, record);
    } catch (const std::exception& error) {
        if (!target.drop)
            throw;
        target.drop();
        qWarning().noquote() << "--> a row of" << table.name << "can't be read:" << error.what();
    }
}

void Connection::read(const Layout& table, const Sql& clauses, const Target& target)
{
    const auto columns = memberColumnsOf(table);
    const auto sql = Sql("SELECT " + namesOf(columns, ", ") + " FROM " + quoted(table.name)) + clauses;
    Statement statement(m_database, sql.text());
    bindAll(statement, sql);
    while (statement.step())
        readRow(table, statement.row(), columns, target);
}

// Sorts the row numbers alone and then fetches the rows one by one, so that the sorting doesn't
// have to carry whole records. The clauses belong to the first statement only. The table needs a
// rowid.
void Connection::readSorted(const Layout& table, const Sql& clauses, const Target& target)
{
    const auto sql = Sql("SELECT rowid FROM " + quoted(table.name)) + clauses;
    Statement order(m_database, sql.text());
    bindAll(order, sql);
    const auto columns = memberColumnsOf(table);
    Statement statement(m_database, "SELECT " + namesOf(columns, ", ") + " FROM " + quoted(table.name) + " WHERE rowid = ?");
    while (order.step()) {
        statement.bind(1, order.row().get<qint64>(0));
        statement.step();
        readRow(table, statement.row(), columns, target);
        // A statement takes new values only after a reset.
        statement.reset();
    }
}

qint64 Connection::countX(const Layout& table, const Sql& where)
{
    return value<qint64>(Sql("SELECT COUNT(*) FROM " + quoted(table.name)) + where).value_or(0);
}

void Connection::forEach(const Sql& sql, const std::function<void(const Row&)>& function)
{
    Statement statement(m_database, sql.text());
    bindAll(statement, sql);
    while (statement.step())
        function(statement.row());
}

// Takes no step beyond the first row, and doesn't call the function when there is none.
void Connection::first(const Sql& sql, const std::function<void(const Row&)>& function)
{
    Statement statement(m_database, sql.text());
    bindAll(statement, sql);
    if (statement.step())
        function(statement.row());
}

qint64 Connection::write(OnConflict onConflict, const Layout& table, Records records)
{
    // A plain insert leaves the row's number to SQLite. The other ways need it, as a conflict may
    // be found by that very number.
    const auto columns = columnsOf(table,
        [&](const Column& column) { return !column.isAssigned && (onConflict != OnConflict::fail || !table.isRowId(column)); });
    // A single INSERT is atomic by itself; several need a transaction, so that either all records
    // are stored or none. Only a single record gives back a row number, other counts give 0.
    if (records.count == 1)
        return insertRows(onConflict, table, columns, records);
    if (records.count > 1)
        transaction([&] { insertRows(onConflict, table, columns, records); });
    return 0;
}

// Needs at least one column. REPLACE deletes the old row, so columns missing from the list fall
// back to their defaults, while the update keeps the row and those columns.
qint64 Connection::insertRows(OnConflict onConflict, const Layout& table, const Columns& columns, Records records)
{
    auto sql = QByteArray("INSERT");
    if (onConflict == OnConflict::replace)
        sql += " OR REPLACE";
    if (onConflict == OnConflict::ignore)
        sql += " OR IGNORE";
    sql += " INTO " + quoted(table.name) + " (" + namesOf(columns, ", ") + ") VALUES (?"
        + QByteArray(", ?").repeated(qsizetype(columns.size()) - 1) + ')';
    // With the key url and the column title this adds ON CONFLICT (url) DO UPDATE SET title =
    // excluded.title, where `excluded` is the row that could not be inserted.
    if (onConflict == OnConflict::update) {
        QByteArrayList updates;
        for (const auto* column : columns) {
            if (!table.isKey(*column))
                updates += quoted(column->name) + " = excluded." + quoted(column->name);
        }
        sql += " ON CONFLICT (" + namesOf(keyColumnsOf(table), ", ") + ") DO UPDATE SET " + updates.join(", ");
    }

    // Prepared once for all records, which lie one after another in memory, `records.size` apart.
    Statement statement(m_database, sql);
    for (qsizetype i = 0; i < records.count; ++i) {
        const void* record = records.first + i * qsizetype(records.size);
        int index = 1;
        for (const auto* column : columns)
            statement.bind(index++, column->value(record));
        statement.step();
        statement.reset();
    }
    return sqlite3_last_insert_rowid(m_database);
}

qint64 Connection::insertPartial(const Layout& table, Records record, const Members& members)
{
    // Columns without a member are always written, since they supply their own value. Whatever
    // else is left out gets its default from the schema.
    auto columns = columnsOf(table,
        [&](const Column& column) { return !column.member || std::ranges::find(members, column.member) != members.end(); });
    verifyInsert(table, record.first, columns);
    return insertRows(OnConflict::fail, table, columns, record);
}

// The question marks stand in the order of the settings, the keys and `where`, and the values are
// bound in that order. Defaults take no mark. When there are keys, the WHERE is written here, so
// `where` can't begin with another.
qint64 Connection::updateRows(const Layout& table, const void* record, const Columns& columns, const Columns& defaults,
    const Columns& keys, const Sql& where)
{
    // An UPDATE without settings is no valid SQL.
    if (columns.empty() && defaults.empty())
        return 0;
    QByteArrayList settings;
    for (const auto* column : columns)
        settings += quoted(column->name) + " = ?";
    // The default is already an SQL literal, as 0 or a text in single quotes, so it goes in as it
    // stands.
    for (const auto* column : defaults)
        settings += quoted(column->name) + " = " + column->defaultValue;
    auto sql = "UPDATE " + quoted(table.name) + " SET " + settings.join(", ") + ' ';
    if (!keys.empty())
        sql += "WHERE " + namesOf(keys, " AND ", " = ?");

    SpareRoom::use();
    Statement statement(m_database, sql + where.text());
    int index = 1;
    for (const auto& list : {columns, keys}) {
        for (const auto* column : list)
            statement.bind(index++, column->value(record));
    }
    bindAll(statement, where, index);
    statement.step();
    // Counts the rows that were found, also those whose values were the same before.
    return sqlite3_changes64(m_database);
}

// Finds the row by the key members of the record and never inserts: 0 means that no row has this
// key.
qint64 Connection::replaceWhole(const Layout& table, const void* record)
{
    const auto columns = columnsOf(table, [&](const Column& column) { return !table.isKey(column); });
    return updateRows(table, record, columns, {}, keyColumnsOf(table), {});
}

// Acts as if the row were written anew from the given members. A column declared with def(0) and
// missing from `members` goes back to 0; one without a default keeps its value.
qint64 Connection::replacePartial(const Layout& table, const void* record, const Members& members)
{
    const auto present = columnsOf(table, members);
    verifyInsert(table, record, present);
    const auto isPresent = [&](const Column& column) { return std::ranges::find(present, &column) != present.end(); };
    const auto columns = columnsOf(table, [&](const Column& column) { return !table.isKey(column) && isPresent(column); });
    const auto defaults
        = columnsOf(table, [&](const Column& column) { return !isPresent(column) && !column.defaultValue.isEmpty(); });
    return updateRows(table, record, columns, defaults, keyColumnsOf(table), {});
}

// Writes the same values to each row that `where` finds. The row's number is left out, since rows
// can't share it.
qint64 Connection::updateWhole(const Layout& table, const void* record, const Sql& where)
{
    const auto columns = columnsOf(table, [&](const Column& column) { return !table.isRowId(column); });
    return updateRows(table, record, columns, {}, {}, where);
}

qint64 Connection::updatePartial(const Layout& table, const void* record, const Members& members, const Sql& where)
{
    return updateRows(table, record, columnsOf(table, members), {}, {}, where);
}

// With an empty `where`, all rows go.
qint64 Connection::delete_(const Layout& table, const Sql& where)
{
    return execute(Sql("DELETE FROM " + quoted(table.name)) + where);
}

qint64 Connection::execute(const Sql& sql)
{
    // Told by the first letters, so the SQL has to begin with the word in capitals.
    if (sql.text().startsWith("DELETE") || sql.text().startsWith("UPDATE"))
        SpareRoom::use();
    Statement statement(m_database, sql.text());
    bindAll(statement, sql);
    // sqlite3_changes64 keeps the number of the last write when a statement writes nothing. After
    // a DELETE of 5 rows, COMMIT would return 5 again; the unchanged total shows that it is 0.
    const auto before = sqlite3_total_changes64(m_database);
    while (statement.step()) { }
    return sqlite3_total_changes64(m_database) == before ? 0 : sqlite3_changes64(m_database);
}

std::unique_ptr<Statement> Connection::prepare(const QByteArray& sql) { return std::make_unique<Statement>(m_database, sql); }

// SQLite leaves autocommit at BEGIN and returns to it at the end, also when it rolls back by
// itself.
bool Connection::isInTransaction() const { return !sqlite3_get_autocommit(m_database); }

Connection::Transaction::Transaction(Connection& connection)
    : m_connection(connection)
    , m_isOutermost(!connection.isInTransaction())
{
    // IMMEDIATE takes the right to write at once, so that waiting for another process happens here
    // and not halfway through. Nested transactions share one name; SQLite takes the latest
    // savepoint of that name, so an inner one must end before the outer.
    m_connection.execute(m_isOutermost ? "BEGIN IMMEDIATE" : "SAVEPOINT nested");
}

// SQLite may have rolled everything back by itself, as on a full disk.
Connection::Transaction::~Transaction()
{
    if (!m_isOpen || !m_connection.isInTransaction())
        return;
    // A destructor may run while another exception is on its way, so nothing may leave it.
    try {
        if (m_isOutermost) {
            m_connection.execute("ROLLBACK");
        } else {
            // ROLLBACK TO undoes the changes but keeps the savepoint, which RELEASE then removes.
            // The outer transaction goes on.
            m_connection.execute("ROLLBACK TO nested");
            m_connection.execute("RELEASE nested");
        }
    } catch (const std::exception& error) {
        qWarning().noquote() << "--> rollback failed:" << error.what();
    }
}

void Connection::Transaction::commit()
{
    // If this throws, the transaction still counts as open and the destructor rolls it back. A
    // nested one becomes lasting only with the outermost commit.
    m_connection.execute(m_isOutermost ? "COMMIT" : "RELEASE nested");
    m_isOpen = false;
}

}

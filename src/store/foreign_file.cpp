/*
 * Reduces a given library file to the tables that the program's own layouts describe. Each entry
 * of sqlite_master is compared with what those layouts would create; if all are known, the file
 * stays. Otherwise a new file is built beside it, with tables made from the own layouts and just
 * the rows read from the given one, so that its triggers, views and other definitions stay behind.
 * The new file then takes its place.
 */
#include "store/foreign_file.h"

#include "store/connection.h"
#include "store/schema.h"

#include <QFile>

#include <filesystem>
#include <set>

namespace reader::store {

namespace {

using Texts = std::set<QString>;

// The tables of both files of a library: which of them the given one is, nobody says.
const TableList& knownTables()
{
    static const TableList list = [] {
        TableList tables = dataTables();
        std::ranges::copy_if(contentTables(), std::back_inserter(tables),
            [](const Layout* table) { return std::ranges::find(dataTables(), table) == dataTables().end(); });
        return tables;
    }();
    return list;
}

// None for another kind of statement.
std::optional<Texts> partsOfTable(const QByteArray& name, const QString& sql)
{
    const auto parts = definitionsIn(sql, name);
    // As a set, so the order of the parts doesn't matter: a column added later stands at the end
    // of the stored statement.
    return parts.isEmpty() ? std::nullopt : std::optional(Texts(parts.begin(), parts.end()));
}

bool isKnownTable(const QByteArray& name, const QString& sql)
{
    const auto table = std::ranges::find(knownTables(), name, &Layout::name);
    if (table == knownTables().end())
        return false;
    const auto parts = partsOfTable(name, sql);
    // Tries each version down to the oldest, since the file may come from any of them. SQLite
    // stores a statement without IF NOT EXISTS and the closing semicolon, so the own one loses
    // them before the comparison.
    for (int version = kSchemaVersion; parts && version >= kOldestLayout; --version) {
        const QString own
            = QString::fromUtf8(layoutAt(**table, version).createStatement()).remove(QStringLiteral(" IF NOT EXISTS"));
        if (parts == partsOfTable(name, own.chopped(1)))
            return true;
    }
    return false;
}

bool isKnown(const Row& entry)
{
    const auto type = entry.get<QString>("type"), name = entry.get<QString>("name"), table = entry.get<QString>("tbl_name");
    const auto sql = entry.get<std::optional<QString>>("sql");
    if (type == "index") {
        // The keys' own have no statement.
        return sql ? plainSql(*sql) == QStringLiteral("CREATE INDEX %1_book_url ON %1 ( book_url )").arg(table)
                   : name.startsWith(QLatin1String("sqlite_autoindex_"));
    }
    if (name == "sqlite_sequence")
        return sql == QStringLiteral("CREATE TABLE sqlite_sequence(name,seq)");
    // Triggers and views end here as unknown.
    return type == "table" && sql && isKnownTable(name.toUtf8(), *sql);
}

bool hasOnlyKnown(Connection& connection)
{
    const auto known = connection.map("SELECT type, name, tbl_name, sql FROM sqlite_master", isKnown);
    return !known.contains(false);
}

void copyTable(Connection& connection, const Layout& table, int version)
{
    // Copies neither views nor virtual tables, whose rows come from anywhere.
    const Sql isStored(
        "SELECT count(1) FROM given.sqlite_master WHERE type = 'table' AND rootpage > 0 AND lower(name) = lower(?)",
        QString::fromUtf8(table.name));
    if (connection.value<qint64>(isStored).value_or(0) == 0)
        return;
    QByteArrayList present;
    // Generated and hidden columns have another number than 0 here and are left out. The names are
    // in lower case for the lookup below.
    connection.forEach(Sql("PRAGMA given.table_xinfo(" + quoted(table.name) + ")"), [&](const Row& column) {
        if (column.get<qint64>("hidden") == 0)
            present += column.get<QString>("name").toLower().toUtf8();
    });
    const Layout own = layoutWith(table, version, present);
    QByteArrayList names, values;
    // Both lists grow in step, so each value stands at the place of its name. A column that the
    // file lacks starts from NULL.
    for (const Column& column : own.columns) {
        names += quoted(column.name);
        values += valueOf(column, present.contains(column.name.toLower()) ? quoted(column.name) : "NULL");
    }
    connection.execute(Sql(own.createStatement()));
    // A row that breaks a key or a NOT NULL rule is skipped and doesn't end the copy. NOT INDEXED
    // reads the table itself, whatever the file's indexes say.
    connection.execute(Sql("INSERT OR IGNORE INTO main." + quoted(own.name) + " (" + names.join(", ") + ") SELECT "
        + values.join(", ") + " FROM given." + quoted(own.name) + " NOT INDEXED"));
}

void copyKnown(const QString& path, const QString& target)
{
    Connection connection(target);
    // Half a copy is of no use to anybody, and whoever takes the file over flushes it.
    connection.execute("PRAGMA journal_mode = OFF");
    connection.execute("PRAGMA synchronous = OFF");
    // An attached file must have the encoding of the main one, which can only be set while that is
    // still empty. So it is read over a connection of its own, before ATTACH.
    const QString encoding = Connection(path, Connection::Mode::existing).value<QString>("PRAGMA encoding").value_or("UTF-8");
    connection.execute(Sql("PRAGMA encoding = '" + encoding.toUtf8() + '\''));
    connection.execute("ATTACH ? AS given", path);
    const auto version = int(connection.value<qint64>("PRAGMA given.user_version").value_or(0));
    connection.transaction([&] {
        for (const Layout* table : knownTables())
            copyTable(connection, *table, version);
        connection.execute(Sql("PRAGMA main.user_version = " + QByteArray::number(version)));
    });
    // SQLite refuses this inside a transaction, so it comes after the commit.
    connection.execute("DETACH given");
}

}

void keepKnownTables(const QString& path)
{
    // A journal may name any other file, which SQLite then deletes.
    QFile::remove(path + "-journal");
    // The temporary connection is gone before the next statement, so the file is closed when it is
    // replaced below.
    if (hasOnlyKnown(*std::make_unique<Connection>(path, Connection::Mode::existing)))
        return;
    qWarning().noquote() << "--> not only known tables in" << path;
    const QString own = path + ".own";
    // What a broken attempt left would otherwise be opened as the target.
    QFile::remove(own);
    copyKnown(path, own);
    // A log left here would be taken for the new file's.
    for (const char* left : {"-wal", "-shm"})
        QFile::remove(path + left);
    // Replaces an existing file, which QFile::rename refuses to do, and throws when it fails.
    std::filesystem::rename(own.toStdU16String(), path.toStdU16String());
}

}

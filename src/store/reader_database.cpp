#include "store/reader_database.h"

#include "store/damage_report.h"
#include "store/free_pages.h"
#include "store/quarantine.h"
#include "store/sql_faults.h"
#include "store/tables.h"
#include "store/upgrade.h"

#include "settings/folder.h"

#include <QFileInfo>

#include <filesystem>

namespace reader::store {

namespace {

// Chapters are looked up by their book, for which the table's key has no order. A file works without the index.
void createHelperIndex(Connection& connection, const Layout& table)
{
    try {
        connection.execute(Sql(
            "CREATE INDEX IF NOT EXISTS " + quoted(table.name + "_book_url") + " ON " + quoted(table.name) + " (\"book_url\")"));
    } catch (const std::exception& error) {
        qWarning().noquote() << "--> helper index failed: " + QByteArray(error.what());
    }
}

void salvageFrom(const QString& damaged, Connection& connection, const TableList& tables)
{
    Salvaged salvaged;
    try {
        salvaged = salvage(damaged, connection, tables);
        // Lists of chapters may have holes now: those of files are made anew, and sites are asked at the next look.
        if (connection.value<qint64>("SELECT 1 FROM sqlite_master WHERE name = 'books'"))
            connection.execute("UPDATE books SET last_check_time = 0");
        qInfo().noquote() << "--> rows copied out of the damaged database:" << salvaged.rows;
    } catch (const SqlError& error) {
        // There may be room for the rows at the next try.
        if (isFull(error))
            throw;
        qWarning().noquote() << "--> nothing can be copied out of the damaged database:" << error.what();
    } catch (const std::exception& error) {
        qWarning().noquote() << "--> nothing can be copied out of the damaged database:" << error.what();
    }
    // The user misses what it held, and may save some of it.
    post([=] { tellDamage(damaged, salvaged); });
}

std::unique_ptr<Connection> connect(const QString& path, bool hasSecrets)
{
    auto connection = std::make_unique<Connection>(path);
    connection->execute("pragma journal_mode = DELETE;");
    // A commit ends with the journal's removal. Until the folder is flushed too, a power cut brings it back, and undoes the
    // change.
    connection->execute("PRAGMA synchronous = EXTRA");
    // The cache's size in KiB. Removing many books touches most pages of the chapters' key, which SQLite else writes again and
    // again.
    connection->execute("PRAGMA cache_size = -32000");
    // With `secure_delete`, deleting chapters takes thrice as long: all that they held is written over with zeros.
    if (!hasSecrets)
        connection->execute("PRAGMA secure_delete = OFF");
    return connection;
}

}

std::unique_ptr<Connection> ReaderDatabase::open(Kind kind, const QString& path, const std::shared_ptr<UpgradeState>& state)
{
    qInfo().noquote() << "db: " + path;
    const auto setAside = quarantineIfCorrupt(path);
    // A new file gets its name when it has its tables: an empty one has lost them, also when the first start was cut short.
    const bool isNew = !QFileInfo::exists(path);
    const QString unfinished = path + ".new";
    if (isNew) {
        QFile::remove(unfinished);
        QFile::remove(unfinished + "-journal");
    }
    auto connection = connect(isNew ? unfinished : path, kind == Kind::data);
    const TableList& tables = kind == Kind::data ? dataTables() : contentTables();
    if (isNew) {
        FreePages::prepare(*connection);
        // Also when the program ended before it had copied everything.
        if (const QString damaged = setAside.value_or(lastSetAside(path)); !damaged.isEmpty()) {
            UpgradeReport report(state);
            report.begin();
            report.riseTo(0, 1);
            const auto end = qScopeGuard([&] { report.end(); });
            salvageFrom(damaged, *connection, tables);
        }
    }

    std::unique_ptr<Upgrade> upgrade;
    if (kind == Kind::data)
        upgrade = std::make_unique<DataUpgrade>(*connection, tables, UpgradeReport(state));
    else
        upgrade = std::make_unique<ContentUpgrade>(*connection, tables, UpgradeReport(state));

    const auto version = int(connection->value<qint64>("PRAGMA user_version").value_or(0));
    if (version == 0) {
        qInfo().noquote() << "--> onCreate";
        connection->transaction([&] {
            upgrade->createMissingTables();
            connection->execute(Sql("PRAGMA user_version = " + QByteArray::number(schemaVersion)));
        });
    } else if (version != schemaVersion) {
        upgrade->run(version);
    } else {
        // A library from elsewhere may lack some. On a full disk the others can be read all the same.
        guarded("creating missing tables", [&] { upgrade->createMissingTables(); });
    }
    if (isNew) {
        upgrade.reset();
        connection.reset();
        std::filesystem::rename(unfinished.toStdU16String(), path.toStdU16String());
        connection = connect(path, kind == Kind::data);
    }
    const auto word = [](bool value) { return value ? QStringLiteral("true") : QStringLiteral("false"); };
    qInfo().noquote() << "--> beforeOpen: " + word(version == 0) + ", " + word(version != 0 && version != schemaVersion);
    return connection;
}

ReaderDatabase::ReaderDatabase(Kind kind, std::function<QString()> path, std::shared_ptr<UpgradeState> state)
    : Database([kind, path = std::move(path), state] { return open(kind, path(), state); },
          [kind](Connection& connection) {
              if (kind == Kind::data)
                  createHelperIndex(connection, tables::chapters);
              else
                  createHelperIndex(connection, tables::chapterContents);
          })
    , m_state(std::move(state))
{
}

DataDatabase::DataDatabase() : ReaderDatabase(Kind::data, [] { return Folder::data().filePath(QStringLiteral("reader.sqlite")); })
{
}

}

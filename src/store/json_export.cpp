/*
 * Turns tables into JSON files in two ways and reads one of them back. exportTable() gathers all
 * rows in memory and writes them at once; exportRows() has SQLite make each row's JSON and writes
 * it straight away, in the line format that importRows() takes apart. camelCase() names the keys
 * on the way out and finds them on the way in, so after a change to it the import would miss keys
 * in earlier files.
 */
#include "store/json_export.h"

#include "base/save_file.h"
#include "settings/folder.h"

namespace reader::store {

namespace {

// book_source_url becomes bookSourceUrl. Only an underscore before a small letter goes.
std::string camelCase(const QByteArray& column)
{
    std::string name;
    for (qsizetype i = 0; i < column.size(); ++i) {
        // `item_2` and an underscore at the end stay as they are. The length is checked before the
        // next character is read.
        const bool isJoint = column[i] == '_' && i + 1 < column.size() && column[i + 1] >= 'a' && column[i + 1] <= 'z';
        name += isJoint ? char(column[++i] - 'a' + 'A') : column[i];
    }
    return name;
}

struct JsonOfValue {
    Json operator()(std::monostate) const { return {}; }
    Json operator()(qint64 number) const { return Json(number); }
    Json operator()(double number) const { return Json(number); }
    Json operator()(const QString& text) const { return Json(text); }
    Json operator()(const QByteArray& bytes) const
    {
        // A list of numbers from 0 to 255; without quint8 a byte above 127 could come out
        // negative.
        Json list = Json::array();
        for (const char byte : bytes)
            list.push_back(quint8(byte));
        return list;
    }
};

Json jsonOfRow(const Row& row)
{
    Json object = Json::object();
    for (int column = 0; column < row.columnCount(); ++column)
        object[camelCase(row.columnName(column))] = toJson(row.value(column));
    return object;
}

void exportTable(Connection& connection, const QString& table, const QString& path)
{
    try {
        qInfo().noquote() << "--> exportTableToJson: " + table;
        Json rows = Json::array();
        connection.forEach(
            Sql("SELECT * FROM " + quoted(table.toUtf8())), [&](const Row& row) { rows.push_back(jsonOfRow(row)); });
        if (rows.empty()) {
            qInfo().noquote() << "--> Table " + table + " is empty";
            return;
        }
        // The file holds accounts with their keys, as the database does.
        saveFile(path, toUtf8(rows, 2), ownerOnly);
        qInfo().noquote() << QStringLiteral("--> Exported %1 records to ").arg(rows.size()) + path;
    } catch (const std::exception& error) {
        qWarning().noquote() << "--> Error exporting table " + table + ": " + QString::fromUtf8(error.what());
        // A single export fails with this, while exportTablesToJson() collects it and goes on with
        // the next table.
        throw;
    }
}

}

Json toJson(const Value& value) { return std::visit(JsonOfValue(), static_cast<const Value::variant&>(value)); }

Task<> exportTableToJson(Database& database, QString table, QString path)
{
    return database.run([table, path](Connection& c) { exportTable(c, table, path); });
}

Task<> exportTablesToJson(Database& database, QStringList tables)
{
    return database.run([tables](Connection& c) {
        QStringList failures;
        for (const auto& table : tables) {
            try {
                exportTable(c, table, Folder::reinstall().filePath(table + ".json"));
            } catch (const std::exception& error) {
                qWarning().noquote() << "--> Failed to export table " + table + ": " + QString::fromUtf8(error.what());
                failures += table + u": "_qs + QString::fromUtf8(error.what());
            }
        }
        // Thrown only after the last table, with one line for each that failed.
        if (!failures.isEmpty())
            throw Error(failures.join('\n'));
    });
}

Task<> exportRows(Database& database, const Layout& table, Sql clauses, QString path)
{
    QByteArrayList pairs;
    for (const Column& column : table.columns)
        pairs += '\'' + QByteArray::fromStdString(camelCase(column.name)) + "', " + quoted(column.name);
    const Sql rows("SELECT json_object(" + pairs.join(", ") + ") FROM " + quoted(table.name));
    return database.run([=](Connection& c) {
        // An earlier file would otherwise outlive an export that finds no rows.
        QFile::remove(path);
        QSaveFile file(path);
        c.forEach(rows + clauses, [&](const Row& row) {
            // Opened at the first row, and restricted to the owner before anything is written.
            if (!file.isOpen() && !(file.open(QIODevice::WriteOnly) && file.setPermissions(ownerOnly)))
                throw Error(path + u": "_qs + file.errorString());
            // JSON escapes line breaks inside a text, so a row never spreads over two lines;
            // importRows() relies on that.
            writeAll(file, (file.pos() == 0 ? "[\n" : ",\n") + row.get<QString>(0).toUtf8());
        });
        if (file.isOpen()) {
            writeAll(file, "\n]\n");
            commitFile(file);
        }
    });
}

Task<> importRows(std::shared_ptr<Database> database, const Layout& table, QString path)
{
    constexpr qsizetype kBytesOfStep = 1 << 20;
    QByteArrayList names, values;
    for (const Column& column : table.columns) {
        names += quoted(column.name);
        // A key that the file lacks gives NULL. Where the column forbids that, OR REPLACE puts in
        // the column's default, and without one the step fails.
        values += "json_extract(value, '$." + QByteArray::fromStdString(camelCase(column.name)) + "')";
    }
    const QByteArray insertion = "INSERT OR REPLACE INTO " + quoted(table.name) + " (" + names.join(", ") + ") SELECT "
        + values.join(", ") + " FROM json_each(?)";
    // Shared by the jobs, so each goes on reading where the last one stopped.
    const auto file = std::make_shared<QFile>(path);
    if (!file->open(QIODevice::ReadOnly))
        throw Error(path + u": "_qs + file->errorString());
    while (!file->atEnd()) {
        co_await database->run([=](Connection& c) {
            QByteArray rows;
            // The size is checked before a line is read, so a step takes about 1 MiB and may
            // exceed it by one row.
            while (!file->atEnd() && rows.size() < kBytesOfStep) {
                QByteArray line = file->readLine().trimmed();
                if (line.endsWith(','))
                    line.chop(1);
                // Skips the lines of the brackets. When only the closing one is left for a step,
                // `[]` is passed and inserts nothing.
                if (line.startsWith('{'))
                    rows += (rows.isEmpty() ? "" : ",") + line;
            }
            c.execute(Sql(insertion, QString::fromUtf8('[' + rows + ']')));
        });
    }
}

}

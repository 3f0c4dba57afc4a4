/*
 * Rebuilds a library from a damaged SQLite file, table by table, inside one transaction on the new
 * file. The schema is read first, as it tells where each table starts and which columns it has; a
 * `TableCopy` then creates the table and takes its rows. Tables that couldn't be read to the end
 * get a second chance from pages that nothing leads to, and lost book groups are rebuilt from the
 * books. At the end the rows are counted against the key indexes of the damaged file to tell what
 * is missing.
 */
#include "store/salvage.h"

#include "model/book_group.h"
#include "store/connection.h"
#include "store/damaged_file.h"
#include "store/statement.h"
#include "store/tables.h"

namespace reader::store {

namespace {

// Takes the rows of one table.
class TableCopy {
public:
    // The columns as the damaged file names them, in its order.
    TableCopy(Connection& target, const Layout& table, int version, const QByteArrayList& columns)
        : m_target(target)
        , m_layout(layoutWith(table, version, columns))
        , m_columns(columns)
    {
        // `names`, `values` and `m_places` run in the order of the layout's columns, and `add`
        // binds in that order too. Change one and the others must follow.
        QByteArrayList names, values;
        for (const Column& column : m_layout.columns) {
            names += quoted(column.name);
            // A column that takes no null gets its placeholder wrapped in `ifnull`, so a value
            // that couldn't be read becomes the default instead of failing the row.
            values += valueOf(column, "?");
            m_places.push_back(columns.indexOf(column.name.toLower()));
            m_hasOwnId |= m_layout.isRowId(column);
        }
        // Without a column that stands for the row id, the id is written explicitly. Otherwise
        // SQLite would number the rows anew, and `addGroupsOfBooks` relies on the old order.
        if (!m_hasOwnId) {
            names += "rowid";
            values += "?";
        }
        // The table must exist before the insert is prepared, as SQLite checks the names while
        // preparing.
        target.execute(Sql(m_layout.createStatement()));
        // A row whose key is there already is dropped, so the first copy wins. Rows found through
        // the table come before those from stray pages.
        m_insert = target.prepare(
            "INSERT OR IGNORE INTO " + quoted(m_layout.name) + " (" + names.join(", ") + ") VALUES (" + values.join(", ") + ')');
    }

    const QByteArray& name() const { return m_layout.name; }
    qint64 count() const { return m_target.countX(m_layout); }

    void add(const DamagedFile::StoredRow& row)
    {
        int index = 1;
        for (std::size_t i = 0; i < m_places.size(); ++i) {
            const Value value = valueIn(row, i);
            // Without its key a row would stand for another one.
            if (m_layout.isKey(m_layout.columns[i]) && std::holds_alternative<std::monostate>(value))
                return;
            m_insert->bind(index++, value);
        }
        if (!m_hasOwnId)
            m_insert->bind(index, row.id);
        m_insert->step();
        m_insert->reset();
    }

    // Whether it may be a row of this table.
    bool fits(const DamagedFile::StoredRow& row) const
    {
        // The number of values must be exactly that of the columns in the file.
        if (qsizetype(row.values.size()) != m_columns.size())
            return false;
        for (std::size_t i = 0; i < m_places.size(); ++i) {
            const Value value = valueIn(row, i);
            const bool isText = std::holds_alternative<QString>(value), isBlob = std::holds_alternative<QByteArray>(value);
            const ColumnType type = m_layout.columns[i].type;
            // Null fits anywhere. A text needs a text column and a blob a blob column, and the
            // reverse; whole and broken numbers aren't told apart. So 5 in a text column rules the
            // table out.
            if (!std::holds_alternative<std::monostate>(value)
                && (isText != (type == ColumnType::text) || isBlob != (type == ColumnType::blob)))
                return false;
        }
        return true;
    }

    // Where the file has the index of the table's key; 0 when nobody knows.
    quint32 keyIndex = 0;

private:
    Value valueIn(const DamagedFile::StoredRow& row, std::size_t column) const
    {
        // SQLite stores null in the row for such a column and keeps the number as the row's id.
        if (m_layout.isRowId(m_layout.columns[column]))
            return row.id;
        const qsizetype place = m_places[column];
        // Gives null for a column that the file doesn't have or a row that ends before it.
        return place >= 0 && place < qsizetype(row.values.size()) ? row.values[std::size_t(place)] : Value();
    }

    Connection& m_target;
    Layout m_layout;
    QByteArrayList m_columns;
    // The place of each column in the file; -1 when it isn't there.
    std::vector<qsizetype> m_places;
    bool m_hasOwnId = false;
    std::unique_ptr<Statement> m_insert;
};

struct SchemaEntry {
    quint32 firstPage = 0;
    QString sql;
};

// Tables and indexes by their names. False when some may be missing.
bool readSchema(DamagedFile& file, QHash<QString, SchemaEntry>& entries)
{
    // The columns of SQLite's schema table are type, name, table name, first page and statement,
    // so 1, 3 and 4 are used here. An automatic index has no statement and gets an empty text.
    return file.read(DamagedFile::schema, [&](const DamagedFile::StoredRow& row) {
        const auto text = [&](std::size_t column) {
            const auto* value = column < row.values.size() ? std::get_if<QString>(&row.values[column]) : nullptr;
            return value ? *value : QString();
        };
        const auto* page = row.values.size() > 3 ? std::get_if<qint64>(&row.values[3]) : nullptr;
        entries[text(1)] = {page ? quint32(*page) : 0, text(4)};
    });
}

// Takes the first word of each definition, in lower case: "bookUrl TEXT NOT NULL" gives "bookurl".
// If the statement is lost or has another form, the columns are assumed to be those of the
// version's layout.
QByteArrayList columnsOf(const QString& sql, const Layout& table, int version)
{
    QByteArrayList columns;
    for (const QString& part : definitionsIn(sql, table.name)) {
        if (!part.startsWith(u"PRIMARY KEY"))
            columns += part.section(u' ', 0, 0).toLower().toUtf8();
    }
    if (columns.isEmpty()) {
        for (const Column& column : layoutAt(table, version).columns)
            columns += column.name.toLower();
    }
    return columns;
}

// A page that nothing leads to says by the form of its rows where it belongs.
void readStrays(DamagedFile& file, const std::vector<TableCopy*>& tables)
{
    file.readStrays([&](const std::vector<DamagedFile::StoredRow>& rows) {
        std::vector<TableCopy*> fitting = tables;
        // One row that doesn't fit is enough to rule a table out for the whole page.
        std::erase_if(fitting, [&](const TableCopy* table) {
            return !std::ranges::all_of(rows, [&](const auto& row) { return table->fits(row); });
        });
        // If several tables would take the page, it is left out rather than put into the wrong
        // one.
        if (fitting.size() == 1)
            std::ranges::for_each(rows, [&](const auto& row) { fitting.front()->add(row); });
    });
}

// The books still know the names of groups that are lost. The book that was moved last has the newest name.
void addGroupsOfBooks(Connection& target)
{
    // With a single max() in the query, SQLite takes the bare columns from the row that has the
    // maximum, so max(rowid) chooses the name although nobody reads it. If books 3 and 9 are in
    // group 2 with the tags "Old" and "New", the group becomes "New".
    const auto groups = target.map("SELECT \"group\", custom_tag, max(rowid) FROM books "
                                   "WHERE \"group\" > 0 AND custom_tag <> '' GROUP BY \"group\"",
        [](const Row& row) {
            return BookGroupFields {.groupId = row.get<qint64>(0), .groupName = row.get<QString>(1), .show = true};
        });
    // Groups that were read from the file stay as they are.
    target.insertOrIgnore(tables::bookGroups, groups);
}

}

Salvaged salvage(const QString& damaged, Connection& target, const TableList& tables)
{
    DamagedFile file(damaged);
    // A file without a version is taken for the newest. Others are brought into the known range,
    // with 1 becoming 2 and 9 becoming 7.
    const int version = file.version() == 0 ? kSchemaVersion : std::clamp(file.version(), kOldestLayout, kSchemaVersion);
    QHash<QString, SchemaEntry> schema;
    const bool isSchemaWhole = readSchema(file, schema);
    Salvaged result;
    target.transaction([&] {
        std::vector<std::unique_ptr<TableCopy>> copies;
        std::vector<TableCopy*> partial;
        for (const Layout* table : tables) {
            const QString name = QString::fromUtf8(table->name);
            // Older files lack some tables.
            if (isSchemaWhole && !schema.contains(name))
                continue;
            const SchemaEntry entry = schema.value(name);
            auto copy = std::make_unique<TableCopy>(target, *table, version, columnsOf(entry.sql, *table, version));
            const auto isWhole = file.read(entry.firstPage, [&](const auto& row) { copy->add(row); });
            // This is the name SQLite gives the first automatic index of a table. If there is
            // none, the page is 0.
            copy->keyIndex = schema.value(u"sqlite_autoindex_%1_1"_qs.arg(name)).firstPage;
            if (!isWhole)
                partial.push_back(copy.get());
            copies.push_back(std::move(copy));
        }
        // Comes before the groups, so that they can use books from stray pages too.
        if (!partial.empty())
            readStrays(file, partial);
        const auto isIn = [](const auto& list, const Layout& table) {
            return std::ranges::any_of(list, [&](const auto& copy) { return copy->name() == table.name; });
        };
        // The query needs the books table, which may have been left out above.
        if (isIn(partial, tables::bookGroups) && isIn(copies, tables::books))
            addGroupsOfBooks(target);
        // Counted after everything has been added. With 10 keys in the index and 8 rows copied, 2
        // are missing; without a readable index the number stays open. Tables read to the end
        // aren't listed.
        for (const TableCopy* copy : partial) {
            const auto all = file.countIndex(copy->keyIndex);
            if (!all || *all > copy->count())
                result.missing[copy->name()] = all ? std::optional(*all - copy->count()) : std::nullopt;
        }
        for (const auto& copy : copies)
            result.rows += copy->count();
        target.execute(Sql("PRAGMA user_version = " + QByteArray::number(version)));
    });
    return result;
}

}

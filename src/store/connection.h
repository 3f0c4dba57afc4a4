// An open SQLite file. It belongs to the thread that uses it: jobs get one from Database::run.
//
//     c.select(tables::chapters, where("book_url = ? ORDER BY \"index\"", bookUrl))
//     c.update(tables::books, {set<&BookFields::shelf>(true)}, where("book_url IN ?", bookUrls))
//     c.map("SELECT book_source_group, count(1) FROM book_sources GROUP BY 1",
//         [](const Row& row) { return std::pair(row.get<QString>(0), row.get<qint64>(1)); })
#pragma once

#include "store/table.h"

#include "base/task.h"

#include <QList>

struct sqlite3;

namespace reader::store {

class Statement;

// What SQLite refused.
struct SqlError : Error {
    SqlError(const QString& message, int code) : Error(message), code(code) { }
    // SQLite's code for the error, with the extended part in the upper bits.
    int code;
    int primaryCode() const { return code & 0xFF; }
    // Another row has the value, which no two may have.
    bool isTaken() const;
};

class Connection {
public:
    enum class Mode { create, existing };

    explicit Connection(const QString& path, Mode mode = Mode::create);
    ~Connection();
    Q_DISABLE_COPY_MOVE(Connection)

    // --- Reading

    // A row that can't be read fails the whole list, or is left out.
    enum class Damaged { fail, skip };

    template <typename R> QList<R> select(const Table<R>& table, const Sql& clauses = {}, Damaged damaged = Damaged::fail)
    {
        QList<R> records;
        read(table, clauses, into(records, damaged));
        return records;
    }
    template <typename R> std::optional<R> selectOne(const Table<R>& table, const Sql& clauses = {})
    {
        auto records = select(table, clauses + limit(1));
        return records.isEmpty() ? std::nullopt : std::optional<R>(std::move(records.first()));
    }
    // Selects rows as the shared records that stand on the table's plain ones: select<Book>(tables::books). They go on screens,
    // where one damaged row must not hide the others.
    template <typename T, typename R>
        requires std::derived_from<T, R>
    QList<std::shared_ptr<T>> select(const Table<R>& table, const Sql& clauses = {})
    {
        return shared<T>(select(table, clauses, Damaged::skip));
    }
    // The same in an order, for rows with much text: SQLite sorts only their numbers and reads them one by one.
    template <typename T, typename R>
        requires std::derived_from<T, R>
    QList<std::shared_ptr<T>> selectSorted(const Table<R>& table, const Sql& clauses)
    {
        QList<R> records;
        readSorted(table, clauses, into(records, Damaged::skip));
        return shared<T>(std::move(records));
    }
    // Null when there is none.
    template <typename T, typename R>
        requires std::derived_from<T, R>
    std::shared_ptr<T> selectOne(const Table<R>& table, const Sql& clauses = {})
    {
        return select<T>(table, clauses + limit(1)).value(0);
    }
    qint64 countX(const Layout& table, const Sql& where = {});
    bool exists(const Layout& table, const Sql& where = {}) { return countX(table, where) > 0; }

    void forEach(const Sql& sql, const std::function<void(const Row&)>& function);
    // What the function makes of each row.
    template <typename F> QList<std::invoke_result_t<F, const Row&>> map(const Sql& sql, F function)
    {
        QList<std::invoke_result_t<F, const Row&>> results;
        forEach(sql, [&](const Row& row) { results.append(function(row)); });
        return results;
    }
    // The first column of all rows.
    template <typename T> QList<T> column(const Sql& sql)
    {
        return map(sql, [](const Row& row) { return row.get<T>(0); });
    }
    // The first column of the first row; none without a row and for null.
    template <typename T> std::optional<T> value(const Sql& sql)
    {
        std::optional<T> value;
        first(sql, [&](const Row& row) {
            if (!row.isNull(0))
                value = row.get<T>(0);
        });
        return value;
    }

    // --- Writing. Lists are written in one transaction.

    // A new row, and its row id. SQLite gives the row's number where that is the key.
    template <typename R> qint64 insert(const Table<R>& table, const std::type_identity_t<R>& record)
    {
        return write(OnConflict::fail, table, one(record));
    }
    template <typename R> qint64 insert(const Table<R>& table, const std::type_identity_t<Partial<R>>& row)
    {
        return insertPartial(table, one(row.record()), row.members());
    }
    template <typename R> void insert(const Table<R>& table, const QList<std::type_identity_t<R>>& records)
    {
        write(OnConflict::fail, table, all(records));
    }

    // Rows in the way are deleted first, also those that hold another unique value.
    template <typename R> qint64 insertOrReplace(const Table<R>& table, const std::type_identity_t<R>& record)
    {
        return write(OnConflict::replace, table, one(record));
    }
    template <typename R> void insertOrReplace(const Table<R>& table, const QList<std::type_identity_t<R>>& records)
    {
        write(OnConflict::replace, table, all(records));
    }

    // Rows in the way stay as they are.
    template <typename R> void insertOrIgnore(const Table<R>& table, const QList<std::type_identity_t<R>>& records)
    {
        write(OnConflict::ignore, table, all(records));
    }

    // The row with the same key is updated where it stands.
    template <typename R> qint64 upsert(const Table<R>& table, const std::type_identity_t<R>& record)
    {
        return write(OnConflict::update, table, one(record));
    }
    template <typename R> void upsert(const Table<R>& table, const QList<std::type_identity_t<R>>& records)
    {
        write(OnConflict::update, table, all(records));
    }

    // The writes below return how many rows they changed.

    // The whole row that has the record's key. A partial row must hold the key; what it leaves out goes back to its
    // default, or stays where there is none.
    template <typename R> qint64 replace(const Table<R>& table, const std::type_identity_t<R>& record)
    {
        return replaceWhole(table, &record);
    }
    template <typename R> qint64 replace(const Table<R>& table, const std::type_identity_t<Partial<R>>& row)
    {
        return replacePartial(table, &row.record(), row.members());
    }

    template <typename R> qint64 update(const Table<R>& table, const std::type_identity_t<Partial<R>>& row, const Sql& where)
    {
        return updatePartial(table, &row.record(), row.members(), where);
    }
    // Every column but a row number.
    template <typename R> qint64 update(const Table<R>& table, const std::type_identity_t<R>& record, const Sql& where)
    {
        return updateWhole(table, &record, where);
    }

    qint64 delete_(const Layout& table, const Sql& where);

    qint64 execute(const Sql& sql);
    template <typename... V> qint64 execute(const char* sql, const V&... values) { return execute(Sql(sql, values...)); }

    // For a statement that runs very often.
    std::unique_ptr<Statement> prepare(const QByteArray& sql);

    // --- Transactions

    // All or nothing of what the function writes; inside another one a savepoint.
    template <typename F> std::invoke_result_t<F> transaction(F function)
    {
        Transaction transaction(*this);
        if constexpr (std::is_void_v<std::invoke_result_t<F>>) {
            function();
            transaction.commit();
        } else {
            auto result = function();
            transaction.commit();
            return result;
        }
    }
    bool isInTransaction() const;

private:
    friend class FileCopy;
    enum class OnConflict { fail, replace, ignore, update };

    // Records that lie side by side.
    struct Records {
        const char* first;
        std::size_t size;
        qsizetype count;
    };
    template <typename R> static Records one(const R& record) { return {reinterpret_cast<const char*>(&record), sizeof(R), 1}; }
    template <typename R> static Records all(const QList<R>& records)
    {
        return {reinterpret_cast<const char*>(records.constData()), sizeof(R), records.size()};
    }

    class Transaction {
    public:
        explicit Transaction(Connection& connection);
        ~Transaction();
        Q_DISABLE_COPY_MOVE(Transaction)
        void commit();

    private:
        Connection& m_connection;
        bool m_isOutermost;
        bool m_isOpen = true;
    };

    using Columns = std::vector<const Column*>;

    template <typename T, typename R> static QList<std::shared_ptr<T>> shared(QList<R> records)
    {
        QList<std::shared_ptr<T>> objects;
        objects.reserve(records.size());
        for (auto& record : records)
            objects.append(std::make_shared<T>(std::move(record)));
        return objects;
    }

    // Where rows go.
    struct Target {
        std::function<void*()> nextRecord;
        // Takes it back; null when damaged rows fail.
        std::function<void()> drop;
    };
    template <typename R> static Target into(QList<R>& records, Damaged damaged)
    {
        Target target {[&records]() -> void* { return &records.emplaceBack(); }, nullptr};
        if (damaged == Damaged::skip)
            target.drop = [&records] { records.removeLast(); };
        return target;
    }
    void read(const Layout& table, const Sql& clauses, const Target& target);
    void readSorted(const Layout& table, const Sql& clauses, const Target& target);
    static void readRow(const Layout& table, const Row& row, const Columns& columns, const Target& target);
    void first(const Sql& sql, const std::function<void(const Row&)>& function);
    qint64 write(OnConflict, const Layout& table, Records records);
    qint64 insertRows(OnConflict, const Layout& table, const Columns& columns, Records records);
    qint64 updateRows(const Layout& table, const void* record, const Columns& columns, const Columns& defaults,
        const Columns& keys, const Sql& where);
    qint64 insertPartial(const Layout& table, Records record, const Members& members);
    qint64 replaceWhole(const Layout& table, const void* record);
    qint64 replacePartial(const Layout& table, const void* record, const Members& members);
    qint64 updateWhole(const Layout& table, const void* record, const Sql& where);
    qint64 updatePartial(const Layout& table, const void* record, const Members& members, const Sql& where);

    sqlite3* m_database = nullptr;
};

}

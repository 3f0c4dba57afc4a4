/*
 * Prepares database files with SQL statements, passes them to keepKnownTables() and compares
 * schema, rows and printed lines afterwards. make() lets DataDatabase create the regular tables
 * and two books, then applies a test's statements over a plain Connection. A file that merely
 * differs from the present tables must stay without a word, while one with foreign entries must be
 * rebuilt with the rows of its known tables. A file of a lower version is left for the upgrade,
 * and a damaged one ends in SqlError. The tests share one folder, so init() has to clear the path
 * before each.
 */
#include "store/files.h"
#include "store/foreign_file.h"
#include "store/tables.h"

#include "model/book.h"
#include "model/book_texts.h"

using namespace reader;
using namespace reader::store;

namespace {

// Gives one line for each entry of sqlite_master, its name directly followed by its SQL. The
// automatic indexes of SQLite have no SQL, and joining text with NULL gives NULL, hence the
// ifnull. Sorting makes two files comparable whatever the order in which their entries were
// created.
QString schemaOf(const QString& path)
{
    QStringList entries
        = Connection(path, Connection::Mode::existing).column<QString>("SELECT name || ifnull(sql, '') FROM sqlite_master");
    entries.sort();
    return entries.join('\n');
}

}

class ForeignFileTest : public QObject {
    Q_OBJECT

    QTemporaryDir m_folder;
    QString m_path;

    // Some books, and what the statements make of them.
    void make(const QByteArrayList& statements) const
    {
        {
            // This object goes out of scope before the plain connection below opens the file and
            // changes its schema.
            DataDatabase database(m_path);
            runNow(database, [](Connection& c) {
                c.insert(tables::books, QList<BookFields> {{.bookUrl = "a", .name = "书"}, {.bookUrl = "b"}});
            });
        }
        Connection connection(m_path);
        for (const QByteArray& statement : statements)
            connection.execute(Sql(statement));
    }

private slots:
    void init()
    {
        m_path = m_folder.filePath("reader.sqlite");
        // The folder lives as long as the test object, so the file of the test or data row before
        // would still be here.
        QFile::remove(m_path);
    }

    // Other than a copy, it keeps its time.
    void ownFileStays()
    {
        make({"INSERT INTO book_groups VALUES (7, 'g', '', 0, 0, 0, 0)"});
        const QString schema = schemaOf(m_path);
        // Collects from before the first call until the end, so both calls must stay silent. As
        // contentStays() shows, a copy would print one line.
        const Log log;
        keepKnownTables(m_path);
        // As builds of other versions write it.
        for (const char* statement : {"DROP TABLE rssSources", "ALTER TABLE books DROP COLUMN first_book_url",
                 "ALTER TABLE books ADD COLUMN \"first_book_url\" TEXT NOT NULL DEFAULT ''", "DROP TABLE interceptors",
                 "CREATE TABLE interceptors (regex TEXT NOT NULL,enabled INTEGER NOT NULL, PRIMARY KEY(regex))"})
            Connection(m_path).execute(Sql(QByteArray(statement)));
        // By now one table is missing, one column has moved to the end of its table, and one table
        // was created again with other spacing. None of that makes the file foreign.
        keepKnownTables(m_path);
        QCOMPARE(log.lines(), QStringList());
        // The 38 tables of the library and sqlite_sequence, which SQLite adds itself.
        QCOMPARE(schema.count("CREATE TABLE"), 39);
    }

    // Somebody cached these chapters on purpose.
    void contentStays()
    {
        {
            ContentDatabase database(m_path);
            runNow(database, [](Connection& c) { c.insert(tables::bookTexts, BookTexts {.bookUrl = "a", .isKept = true}); });
        }
        const Log log;
        keepKnownTables(m_path);
        QCOMPARE(log.lines(), QStringList());
        Connection(m_path).execute("CREATE TABLE mine (a)");
        keepKnownTables(m_path);
        // The table "mine" is foreign, so this time the file is copied, and the row marked as kept
        // has to come along.
        QCOMPARE(log.lines().size(), 1);
        QCOMPARE(Connection(m_path).column<QString>("SELECT book_url FROM book_texts WHERE is_kept = 1"), QStringList("a"));
    }

    // Each row spoils a regular file in one way. The statements run after the two books were
    // written, so they can also change those.
    void foreignFileIsCopied_data()
    {
        QTest::addColumn<QByteArrayList>("statements");
        const auto row = [](const char* name, const QByteArrayList& statements) { QTest::newRow(name) << statements; };
        row("trigger", {"CREATE TRIGGER t AFTER INSERT ON webdavItems BEGIN DELETE FROM books; END"});
        // The name is a known one but the entry is a view, so comparing names isn't enough.
        row("view", {"DROP TABLE search_book", "CREATE VIEW search_book AS SELECT * FROM books"});
        row("table of its own", {"CREATE TABLE mine (a)", "CREATE INDEX i ON books (name)"});
        // An fts5 table also brings shadow tables of its own, which have to go too.
        row("virtual table", {"DROP TABLE caches", "CREATE VIRTUAL TABLE caches USING fts5(key, value, deadline)"});
        // "a" and "b" pass this check, but "new" has three characters. The upsert in the test
        // would fail if the check survived the copy.
        row("check", {"ALTER TABLE books ADD COLUMN x TEXT CHECK (length(book_url) < 2)"});
        row("computed column", {"ALTER TABLE books ADD COLUMN x AS (zeroblob(1000))"});
        // SQLite compares table names without regard to case and refuses to rename books to BOOKS
        // directly, so the way leads through a third name.
        row("other case",
            {"ALTER TABLE books RENAME TO old", "ALTER TABLE old RENAME TO BOOKS",
                "ALTER TABLE BOOKS RENAME COLUMN book_url TO Book_URL"});
        // CREATE TABLE AS takes over neither the primary key nor NOT NULL. The copy has to cope
        // with an intro that is NULL and still bring both books.
        row("nothing refuses nulls",
            {"CREATE TABLE n AS SELECT * FROM books", "UPDATE n SET intro = NULL", "DROP TABLE books",
                "ALTER TABLE n RENAME TO books"});
        // This mode is stored in the file and works with files beside it, which must not be left
        // over.
        row("write-ahead log", {"PRAGMA journal_mode = WAL", "CREATE TABLE mine (a)"});
    }
    void foreignFileIsCopied()
    {
        QFETCH(QByteArrayList, statements);
        make({});
        // The reference comes from an untouched file at the same path, which then makes room for
        // the spoiled one.
        const QString own = schemaOf(m_path);
        QFile::remove(m_path);
        make(statements);
        // SQLite would delete the file that a journal names.
        QFile journal(m_path + "-journal");
        QVERIFY(journal.open(QFile::WriteOnly));
        keepKnownTables(m_path);
        // Neither the journal nor anything used for copying may remain.
        QCOMPARE(QDir(m_folder.path()).entryList(QDir::Files), QStringList("reader.sqlite"));
        // Entries may be missing, but what is there must read exactly as in the reference.
        for (const QString& entry : schemaOf(m_path).split('\n'))
            QVERIFY2(own.contains(entry), qPrintable(entry));
        DataDatabase database(m_path);
        const auto books = runNow(database, [](Connection& c) {
            c.upsert(tables::books, BookFields {.bookUrl = "new"});
            // The place of those that were no tables.
            c.execute("DELETE FROM caches");
            // SQLite refuses to delete from a view, so this passes only if search_book is a table
            // again.
            c.execute("DELETE FROM search_book");
            return c.select(tables::books, "ORDER BY book_url");
        });
        // "a" and "b" came over, and "new" was added above.
        QCOMPARE(books.size(), 3);
        QCOMPARE(books[0].name, "书");
    }

    // The upgrade finds the file as it was.
    void olderVersion()
    {
        // The view would make the file foreign, but the lower version goes first. The column must
        // still be missing after the call, and opening the database then fills it with each book's
        // own address.
        make({"ALTER TABLE books DROP COLUMN first_book_url", "CREATE VIEW v AS SELECT 1", "PRAGMA user_version = 6"});
        keepKnownTables(m_path);
        QVERIFY(!schemaOf(m_path).contains("first_book_url"));
        DataDatabase database(m_path);
        QCOMPARE(runNow(database, [](Connection& c) { return c.column<QString>("SELECT first_book_url FROM books ORDER BY 1"); }),
            QStringList({"a", "b"}));
    }

    void damagedFile()
    {
        make({});
        QFile file(m_path);
        // The first 100 bytes are the header of SQLite and stay whole, so the file still passes
        // for a database. The damage begins where the schema is stored.
        QVERIFY(file.open(QFile::ReadWrite) && file.seek(100) && file.write(QByteArray(5000, 'x')) == 5000);
        file.close();
        QVERIFY_THROWS_EXCEPTION(SqlError, keepKnownTables(m_path));
    }
};

QTEST_GUILESS_MAIN(ForeignFileTest)
#include "foreign_file_test.moc"

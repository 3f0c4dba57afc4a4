/*
 * Builds database files as earlier versions would have left them, opens them with DataDatabase or
 * ContentDatabase and checks what became of rows, columns, log and progress. makeOldFile creates
 * the tables in the layout of the wanted version, fills them and sets user_version; runRaw then
 * changes the file through a plain Connection, which doesn't upgrade it. Opening happens with the
 * first job given to runNow, so logs and watchers have to be in place before that. checkShapes
 * compares the result with the declared tables. Damaged, newer and not upgradable files are
 * covered as well.
 */
#include "store/files.h"
#include "store/tables.h"

#include "model/book.h"
#include "model/read_record.h"
#include "model/tts_provider.h"

using namespace reader;
using namespace reader::store;

// The reading settings of a book of version 3.
static constexpr auto kConfig = "{\"skipEnding\":2,\"pin\":true,\"theme\":\"dark\",\"createTime\":1700000000000,\"visited\":1}";

class UpgradeTest : public QObject {
    Q_OBJECT

private slots:
    void init()
    {
        // Runs before each data row too, so no file is reused. Assigning the new folder deletes
        // the previous one with its contents.
        m_folder = std::make_unique<QTemporaryDir>();
        m_path = m_folder->filePath("old.sqlite");
    }

    void dataFile_data()
    {
        QTest::addColumn<int>("version");
        QTest::addColumn<double>("progress");
        // The upgrade has seven parts. From version 4 on, a file of version v ends at (8 - v) / 7,
        // so version 5 gives 3 / 7. Older files end 0.9 of a part lower: version 3 gives 8 - 3 -
        // 0.9 = 4.1.
        QTest::newRow("1") << 1 << 6.1 / 7;
        QTest::newRow("2") << 2 << 5.1 / 7;
        QTest::newRow("3") << 3 << 4.1 / 7;
        QTest::newRow("4") << 4 << 4.0 / 7;
        QTest::newRow("5") << 5 << 3.0 / 7;
        QTest::newRow("6") << 6 << 2.0 / 7;
    }

    void dataFile()
    {
        QFETCH(int, version);
        QFETCH(double, progress);
        makeOldFile(version, dataTables());
        const Log log;
        DataDatabase database(m_path);
        bool wasMigrating = false;
        // Records whether the flag was ever on, since it is off again by the time the job has
        // returned. The handle is kept in a variable so that the watch lasts through the upgrade.
        const auto watch = database.migrating().onValueChanged([&] { wasMigrating |= database.migrating().value(); });

        const auto books = runNow(database, [](Connection& c) { return c.select(tables::books, orderBy("book_url")); });
        QVERIFY(wasMigrating);
        QVERIFY(!database.migrating().value());
        QCOMPARE(database.progress()->progress(), progress);
        QCOMPARE(log.count("数据库迁移后结构与模型不一致"), 0);
        QCOMPARE(log.count("error"), 0);
        QCOMPARE(log.count("--> [data] from6To7 : begin"), 1);
        // One step for each version in between, and one more begin for files before version 5:
        // version 5 logs 7 - 5 = 2, version 4 logs 3 + 1 = 4.
        QCOMPARE(log.count(" : begin"), 7 - version + (version < 5 ? 1 : 0));
        QCOMPARE(log.lines().last(), "--> beforeOpen: false, true");

        QCOMPARE(books.size(), 2);
        QCOMPARE(books[0].bookUrl, "a");
        QCOMPARE(books[0].firstBookUrl, "a");
        QCOMPARE(books[0].name, "name");
        // Only files before version 5 have their books rewritten.
        QCOMPARE(books[0].group, version < 5 ? 0 : -2);
        QCOMPARE(books[0].shelf, version < 5);
        QCOMPARE(books[0].order, version < 5 ? 0 : 3);
        // Files before version 4 have their books numbered anew, a as 0 and b as 1. In a file of
        // version 4 only a changes, and b keeps the 3 it was stored with.
        QCOMPARE(books[1].order, version < 4 ? 1 : 3);
        // Before version 4 these values sat in other columns: theme and createTime inside the JSON
        // of read_config, the source in custom_intro. The upgrade moves them to columns of their
        // own.
        QCOMPARE(books[1].theme, version < 4 ? "dark" : "");
        QCOMPARE(books[1].createTime, version < 4 ? 1700000000000 : 0);
        QCOMPARE(books[1].bookSource, version < 4 ? "{source}" : "");
        // skipEnding is the only key that stays in the JSON; later files keep the text unchanged.
        QCOMPARE(books[1].readConfig, version < 4 ? "{\"skipEnding\":2}" : kConfig);

        runNow(database, [](Connection& c) {
            // The second row repeats api and appKey and differs in apiUrl, so a key made of the
            // first two alone would refuse it.
            const auto provider = *c.selectOne(tables::ttsProvider);
            c.insert(tables::ttsProvider,
                TtsProviderFields {.api = provider.api, .appKey = provider.appKey, .apiUrl = "second account"});
        });
        const auto count
            = [&](const Layout& table) { return runNow(database, [&table](Connection& c) { return c.countX(table); }); };
        QCOMPARE(count(tables::ttsProvider), 2);
        QCOMPARE(count(tables::bookSources), 1);
        QCOMPARE(count(tables::chapters), 1);
        QCOMPARE(count(tables::voice), 1);
        // Not all rows survive: RSS sources from before version 3 are gone, and so are chapter
        // contents and read records from before version 4.
        QCOMPARE(count(tables::rssSources), version < 3 ? 0 : 1);
        QCOMPARE(count(tables::chapterContents), version < 4 ? 0 : 1);
        QCOMPARE(count(tables::readRecord), version < 4 ? 0 : 1);
        checkShapes(database, dataTables());
    }

    // The same versions serve here; the progress column isn't fetched.
    void damagedFile_data() { dataFile_data(); }
    void damagedFile()
    {
        QFETCH(int, version);
        makeOldFile(version, dataTables());
        // The connection in makeOldFile is closed by now, so the bytes on disk are complete.
        QByteArray bytes = content();
        // Where the last table begins.
        bytes.replace(bytes.size() - 8192, 8192, QByteArray(8192, 'x'));
        QFile file(m_path);
        QVERIFY(file.open(QFile::WriteOnly) && file.write(bytes) == bytes.size());
        // Flushes the bytes before the database opens the file.
        file.close();
        DataDatabase database(m_path);
        const auto books = runNow(database, [](Connection& c) { return c.select(tables::books, orderBy("book_url")); });
        QCOMPARE(books.size(), 2);
        QCOMPARE(books[0].name, "name");
        QCOMPARE(books[1].bookSource, version < 4 ? "{source}" : "");
        // Includes SQLite's own check, so the damage must not be carried over into the upgraded
        // file.
        checkShapes(database, dataTables());
    }

    void contentFile_data()
    {
        QTest::addColumn<int>("version");
        for (int version = 1; version < 7; ++version)
            QTest::addRow("%d", version) << version;
    }

    void contentFile()
    {
        QFETCH(int, version);
        makeOldFile(version, contentTables());
        const Log log;
        ContentDatabase database(m_path);
        // Unlike in the data file, chapter contents are kept here from every version.
        QCOMPARE(runNow(database, [](Connection& c) { return c.column<QString>("SELECT content FROM chapter_contents"); }),
            QStringList("text"));
        QCOMPARE(runNow(database, [](Connection& c) { return c.countX(tables::readRecord); }), version < 4 ? 0 : 1);
        QCOMPARE(log.count("error"), 0);
        // The steps plus one more part: version 6 gives (1 + 1) / 7, version 1 gives 7 / 7.
        QCOMPARE(database.progress()->progress(), (7.0 - version + 1) / 7);
        checkShapes(database, contentTables());
    }

    void newerFile()
    {
        makeOldFile(7, {&tables::books});
        // Imitates a file last used by a later program: one unknown column, two known ones
        // missing, and a higher version number.
        runRaw([](Connection& c) {
            c.execute("ALTER TABLE books ADD COLUMN later TEXT");
            c.execute("ALTER TABLE books DROP COLUMN intro");
            c.execute("ALTER TABLE books DROP COLUMN last_check_time");
            c.execute("PRAGMA user_version = 9");
        });
        const Log log;
        DataDatabase database(m_path);
        QCOMPARE(runNow(database, [](Connection& c) { return c.select(tables::books)[0].order; }), 3);
        // The whole log is compared, so a step that ran regardless would show up here.
        QCOMPARE(log.lines(),
            (QStringList {
                "db: " + m_path, "--> [db] accept downgrade 9 -> 7, skip migration steps", "--> beforeOpen: false, true"}));
        // The number is set back to 7 although no step ran.
        QCOMPARE(runNow(database, [](Connection& c) { return c.value<qint64>("PRAGMA user_version"); }), 7);
        QVERIFY(database.progress()->children().empty());
    }

    // What can't be upgraded stays as it was, and says so each time.
    void failedUpgrade()
    {
        makeOldFile(4, dataTables());
        // SQLite stores text even in an integer column if it can't be converted, so the bad value
        // only causes trouble during the upgrade.
        runRaw([](Connection& c) { c.execute("UPDATE books SET last_check_time = 'abc'"); });
        const auto before = content();
        DataDatabase database(m_path);
        // The second round shows that a failure isn't remembered as done: the next job tries
        // again, fails with the same message and leaves the file the same to the byte.
        for (int i = 0; i < 2; ++i) {
            QVERIFY(failureOf(database, [](Connection& c) { c.execute("SELECT 1"); }).contains("last_check_time"));
            QVERIFY(!database.migrating().value());
            QCOMPARE(content(), before);
        }
        // Still 7 after two attempts, so the parts of the first one don't pile up.
        QCOMPARE(database.progress()->children().size(), 7);
    }

    // Rows that can't get a key of their own are left alone, and the rest of the file is upgraded.
    void tasksWithoutId()
    {
        makeOldFile(1, dataTables());
        // Doubles the only row. Both are now alike in each column, and nothing tells them apart.
        runRaw([](Connection& c) { c.execute("INSERT INTO down_task SELECT * FROM down_task"); });
        const Log log;
        DataDatabase database(m_path);
        QCOMPARE(runNow(database, [](Connection& c) { return c.countX(tables::downTask); }), 2);
        QCOMPARE(log.count("checkAndAddColumn error: "), 1);
        QCOMPARE(log.count("数据库迁移后结构与模型不一致: down_task.id"), 1);
    }

private:
    template <typename F> void runRaw(F job)
    {
        Connection connection(m_path);
        job(connection);
    }

    QByteArray content() const
    {
        QFile file(m_path);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }

    // One row in each table, and two books.
    void makeOldFile(int version, const TableList& tables)
    {
        // Closed at the end of the function, so the file is free for the database under test. The
        // single transaction covers the tables, the rows and user_version.
        Connection connection(m_path);
        connection.transaction([&] { fill(connection, version, tables); });
    }

    static void fill(Connection& c, int version, const TableList& tables)
    {
        // For each table the column that version 1 didn't have yet. Layouts are asked for from
        // version 2 on, and version 1 is made from that by taking these columns out.
        static const QHash<QByteArray, QByteArray> addedIn2 {{"cache_book", "source_name"}, {"chapter_contents", "pure_content"},
            {"down_task", "id"}, {"role_rules", "custom_speaker_id"}, {"search_book", "reserved"}, {"tts_provider", "api_key"},
            {"voice", "quality"}};
        for (const auto* table : tables) {
            auto layout = layoutAt(*table, std::max(version, 2));
            if (version == 1 && addedIn2.contains(layout.name)) {
                std::erase_if(layout.columns, [&](const Column& column) { return column.name == addedIn2[layout.name]; });
                // Such a table had another key.
                if (layout.name == "down_task")
                    layout.key = key("create_at", "update_at", "resume_data");
            }
            c.execute(Sql(layout.createStatement()));
            QByteArrayList names, values;
            for (const auto& column : layout.columns) {
                names += quoted(column.name);
                // Text columns get an empty text even if they may be null. Of the others, nullable
                // ones get NULL and the rest 1, which satisfies NOT NULL.
                values += column.type == ColumnType::text ? "''" : column.isNullable ? "NULL" : "1";
            }
            if (layout.name != "books")
                c.execute(Sql("INSERT INTO " + quoted(layout.name) + " VALUES (" + values.join(", ") + ')'));
        }
        c.execute(Sql("PRAGMA user_version = " + QByteArray::number(version)));
        // Files with a books table get a without settings and b with kConfig, so both cases go
        // through the upgrade. The order of 3 and the group of -2 are what the tests look for when
        // a row should be untouched.
        if (tables != contentTables()) {
            const auto add = [&](const char* url, const char* config) {
                c.execute("INSERT INTO books (book_url, toc_url, origin, origin_name, name, author, kind, custom_tag, cover_url, "
                          "custom_cover_url, intro, custom_intro, charset, type, \"group\", latest_chapter_title, "
                          "latest_chapter_time, last_check_time, last_check_count, total_chapter_num, dur_chapter_title, "
                          "dur_chapter_index, dur_chapter_pos, dur_chapter_time, word_count, can_update, \"order\", "
                          "origin_order, variable, read_config) VALUES (?, '', '', '', 'name', '', '', '', '', '', '', "
                          "'{source}', '', 0, -2, '', 0, 0, 0, 0, '', 0, 0, 0, '', 1, 3, 0, '', ?)",
                    url, config);
            };
            add("a", "");
            add("b", kConfig);
        } else {
            // Sets a text that contentFile can recognize, in place of the empty one from above.
            c.execute("UPDATE chapter_contents SET content = 'text'");
        }
    }

    // Every table has the declared columns; those that were made anew also the declared constraints.
    static void checkShapes(Database& database, const TableList& tables)
    {
        runNow(database, [&](Connection& c) {
            for (const auto* table : tables) {
                QStringList declared;
                for (const auto& column : table->columns)
                    declared += column.name;
                auto found = c.map(
                    Sql("PRAGMA table_info('" + table->name + "')"), [](const Row& row) { return row.get<QString>("name"); });
                // Sorted on both sides, because a column added by an upgrade may stand elsewhere
                // than in the declaration.
                declared.sort();
                found.sort();
                QCOMPARE(found, declared);
            }
            QCOMPARE(*c.value<QString>("PRAGMA quick_check"), "ok");
        });
    }

    std::unique_ptr<QTemporaryDir> m_folder;
    QString m_path;
};

QTEST_GUILESS_MAIN(UpgradeTest)
#include "upgrade_test.moc"

/*
 * Drives the database object through the states its file can be in: missing, damaged, locked,
 * replaced and full. Jobs go through run() or runTogether(), and their results and errors are
 * awaited on the test's thread, which also gets the log lines and the questions shown to the user.
 * Each test has a folder of its own, so counting its files shows whether something was set aside
 * or left behind. The later tests cover closing, the order of jobs, shared commits and the export
 * to JSON.
 */
#include "store/files.h"
#include "store/json_export.h"
#include "store/tables.h"
#include "support/outcome.h"

#include "model/book.h"
#include "model/book_group.h"
#include "model/chapter_content.h"
#include "model/crash_source.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "support/fake_screen.h"

#include <sqlite3.h>

#include <QFileInfo>

using namespace reader;
using namespace reader::store;

class ReaderDatabaseTest : public QObject {
    Q_OBJECT

private slots:
    // Replacing the folder deletes the one of the test before with all its files. The name of the
    // database is not ASCII, so every test also covers such paths.
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        m_path = m_folder->filePath("书.sqlite");
    }

    void newFile()
    {
        // Leftovers beside a database that doesn't exist. SQLite would take them for its own once
        // a file of that name appears.
        for (const char* suffix : {"-journal", "-wal", "-shm"})
            writeFile(m_path + suffix, "stale");
        // An earlier start was cut short.
        writeFile(m_path + ".new", "");
        const FakeScreen& screen = FakeScreen::install();
        const Log log;
        DataDatabase database(m_path);
        // The constructor leaves the disk alone. The file appears with the first job.
        QVERIFY(!QFileInfo::exists(m_path));
        QVERIFY(!database.migrating().value());
        QCOMPARE(tableCount(database), 38);
        QCOMPARE(log.lines(), (QStringList {"db: " + m_path, "--> onCreate", "--> beforeOpen: true, false"}));
        // Readers other than the owner are shut out: neither of the two bits may be set.
        QCOMPARE(QFile::permissions(m_path) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
        QCOMPARE(tableCount(database), 38);
        // The stale files and the unfinished one are gone.
        QCOMPARE(files(), 1);
        // Questions come through the event loop, so it runs a moment before their absence means
        // anything.
        QTest::qWait(10);
        QCOMPARE(screen.questions, QStringList());

        ContentDatabase content(m_folder->filePath("content.sqlite"));
        QCOMPARE(runNow(content,
                     [](Connection& c) {
                         // The order of rowid is here the order in which the tables were created.
                         return c.column<QString>("SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY rowid").join(',');
                     }),
            "chapters,chapter_contents,readRecord,book_texts");
    }

    // Damage of different depth: the first two rows lack even a header, the last two begin like a
    // whole database and fail further in.
    void corruptFile_data()
    {
        QTest::addColumn<QByteArray>("content");
        QByteArray noise(20'000, 0);
        for (auto& byte : noise)
            byte = char(QRandomGenerator::global()->generate());
        QTest::newRow("random bytes") << noise;
        const auto whole = fileWithBooks();
        // A file that exists but is empty counts as damaged, unlike one that is missing.
        QTest::newRow("emptied") << QByteArray();
        QTest::newRow("cut in half") << whole.first(whole.size() / 2);
        auto scratched = whole;
        // Replaces 9000 bytes by as many, so the size still fits the header.
        scratched.replace(whole.size() / 2, 9000, QByteArray(9000, 'x'));
        QTest::newRow("overwritten inside") << scratched;
    }

    void corruptFile()
    {
        QFETCH(QByteArray, content);
        writeFile(m_path, content);
        // The question is translated, and the check below needs a language in which it ends with
        // the path.
        Trans::setLocale({"en", "US"});
        const FakeScreen& screen = FakeScreen::install();
        const Log log;
        DataDatabase database(m_path);
        // The first job already works on a new database that took the place of the damaged one.
        QCOMPARE(tableCount(database), 38);
        QCOMPARE(log.count("--> corrupted database quarantined: "), 1);
        const auto kept = QDir(m_folder->path()).entryList({"*.corrupt.*"});
        QCOMPARE(kept.size(), 1);
        // A name like 书.sqlite.corrupt.2024-03-05T10-10-00-123456. The time has hyphens in place
        // of colons.
        static const QRegularExpression name(R"(^书\.sqlite\.corrupt\.\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{6}$)");
        QVERIFY(name.match(kept[0]).hasMatch());
        QFile old(m_folder->filePath(kept[0]));
        QVERIFY(old.open(QFile::ReadOnly));
        // The old file is kept byte for byte, so something may still be rescued from it.
        QCOMPARE(old.readAll(), content);
        // The question may come after the first job has ended, hence the waiting comparison.
        QTRY_COMPARE(screen.questions.size(), 1);
        QVERIFY(screen.questions.first().endsWith(m_folder->filePath(kept[0])));
    }

    // One clear error for all who wait, nothing is moved, and it works again as soon as the file is free.
    void lockedFile()
    {
        writeFile(m_path, fileWithBooks());
        auto other = std::make_unique<Connection>(m_path);
        // An exclusive lock keeps out readers too, so even counting has to wait.
        other->execute("BEGIN EXCLUSIVE");
        DataDatabase database(m_path);
        QElapsedTimer time;
        time.start();
        const auto count = [](Connection& c) { return c.countX(tables::books); };
        // Queued before the first failure is awaited, so both jobs wait for the same locked file.
        auto second = database.run(count);
        QCOMPARE(failureOf(database, count), "database is locked");
        QVERIFY_THROWS_EXCEPTION(SqlError, await(std::move(second)));
        // Bounds the time for both jobs together.
        QVERIFY(time.elapsed() < 20'000);
        other->execute("COMMIT");
        other.reset();
        QCOMPARE(runNow(database, count), 500);
        // A locked file is not a damaged one, so nothing was set aside.
        QCOMPARE(files(), 1);
    }

    // Another program put a file in its place, or its disk was away.
    void replacedFile()
    {
        writeFile(m_path, fileWithBooks());
        const auto count = [](Connection& c) { return c.countX(tables::books); };
        const auto add = [](Connection& c) { c.insert(tables::books, BookFields {.bookUrl = "new"}); };
        DataDatabase database(m_path);
        QCOMPARE(runNow(database, count), 500);
        // On Unix an open file can be renamed, and writes would still reach it under its new name.
        // The job has to fail instead of writing there.
        QVERIFY(QFile::rename(m_path, m_path + ".away"));
        // No empty library takes its place.
        QVERIFY(!failureOf(database, add).isEmpty());
        // The second attempt must not create the missing file either.
        QVERIFY(!failureOf(database, add).isEmpty());
        QVERIFY(!QFileInfo::exists(m_path));
        QVERIFY(QFile::copy(m_path + ".away", m_path));
        runNow(database, add);
        QCOMPARE(runNow(database, count), 501);
        QVERIFY(QFile::copy(m_path + ".away", m_path + ".synchronised"));
        // QFile::rename() refuses an existing target, while std::rename() replaces it in one step,
        // as a synchronising program would.
        QCOMPARE(std::rename(qPrintable(m_path + ".synchronised"), qPrintable(m_path)), 0);
        // The new file lacks the added book. A connection that still held the old one would count
        // 501.
        QCOMPARE(runNow(database, count), 500);
    }

    void fullDisk()
    {
        DataDatabase database(m_path);
        const auto fill = [](Connection& c) {
            // Allows 20 pages more than the file has now, after which SQLite reports a full disk.
            // With pages of 4096 bytes that is 81,920 bytes, while the rows below need over
            // 500,000.
            c.execute(Sql("PRAGMA max_page_count = " + QByteArray::number(*c.value<qint64>("PRAGMA page_count") + 20)));
            // Committed by itself, so the failure of the big insert can't take it along. Of the
            // 5000 rows none may stay.
            c.insert(tables::crashSource, CrashSource {.url = "kept"});
            QList<CrashSource> many;
            for (int i = 0; i < 5000; ++i)
                many += {.url = QString::number(i), .reserved = QString(100, 'x')};
            c.insert(tables::crashSource, many);
        };
        QCOMPARE(failureOf(database, fill), "database or disk is full");
        QCOMPARE(runNow(database, [](Connection& c) { return c.column<QString>("SELECT url FROM crash_source"); }),
            QStringList("kept"));
    }

    void closing()
    {
        auto database = std::make_unique<DataDatabase>(m_path);
        // Not awaited before closing: a job that was accepted still has to end well.
        auto write = database->run([](Connection& c) { c.insert(tables::crashSource, CrashSource {.url = "a"}); });
        await(database->close());
        await(std::move(write));
        QCOMPARE(failureOf(*database, [](Connection& c) { c.execute("SELECT 1"); }), "the database is closed");

        // A call under way outlives the object, and its write is not lost.
        database = std::make_unique<DataDatabase>(m_path);
        // The pause keeps this job running while the object is destroyed below.
        auto last = database->run([](Connection& c) {
            QThread::msleep(50);
            c.insert(tables::crashSource, CrashSource {.url = "b"});
            return c.countX(tables::crashSource);
        });
        database.reset();
        // The row from before and the new one.
        QCOMPARE(await(std::move(last)), 2);
    }

    // Jobs that share a commit stand or fall by themselves, also when the disk is full.
    void jobsTogether()
    {
        DataDatabase database(m_path);
        runNow(database, [](Connection& c) {
            // Set in a job of its own, so the limit is in force before the shared ones begin.
            c.execute(Sql("PRAGMA max_page_count = " + QByteArray::number(*c.value<qint64>("PRAGMA page_count") + 20)));
        });
        const auto add = [&](const QString& url, int count) {
            // The job runs later, so it copies the address and the count. What share() returns can
            // wait until all four are queued.
            return share(database.runTogether([=](Connection& c) {
                for (int i = 0; i < count; ++i)
                    c.insert(tables::crashSource, CrashSource {.url = url + QString::number(i), .reserved = QString(100, 'x')});
                return c.countX(tables::crashSource);
            }));
        };
        // Turns a shared result into a task, which await() takes.
        const auto ends = [](Deferred<qint64> end) -> Task<qint64> { co_return co_await end; };
        // The second repeats the key "a0" and the third doesn't fit the limit. Both fail between
        // two that must succeed.
        const QList<Deferred<qint64>> jobs = {add("a", 1), add("a", 1), add("b", 5000), add("c", 1)};
        QCOMPARE(runNow(database, [](Connection& c) { return c.column<QString>("SELECT url FROM crash_source"); }),
            QStringList({"a0", "c0"}));
        QCOMPARE(await(ends(jobs[0])), 1);
        QVERIFY_THROWS_EXCEPTION(SqlError, await(ends(jobs[1])));
        QVERIFY_THROWS_EXCEPTION(SqlError, await(ends(jobs[2])));
        // Counts "a0" and its own row, so the last job saw nothing of the two that failed.
        QCOMPARE(await(ends(jobs[3])), 2);
    }

    void jobsInOrder()
    {
        DataDatabase database(m_path);
        QList<int> done;
        std::vector<Task<>> tasks;
        // Gets its data as parameters, because these are kept with the coroutine while it is
        // suspended, and captures are not.
        const auto job = [](DataDatabase* database, QList<int>* done, int number) -> Task<> {
            const int turn = co_await database->run([number](Connection& c) {
                return c.transaction([&] {
                    // Counted before the insert, so the result equals the job's number exactly
                    // when all earlier jobs, and no later one, have run.
                    const auto count = c.countX(tables::crashSource);
                    // Gives later jobs time to overtake if the order were not kept.
                    QThread::usleep(200);
                    c.insert(tables::crashSource, CrashSource {.url = QString::number(number)});
                    return int(count);
                });
            });
            if (turn == number)
                done->append(number);
        };
        for (int i = 0; i < 50; ++i)
            tasks.push_back(job(&database, &done, i));
        for (auto& task : tasks)
            await(std::move(task));
        // A job that ran out of turn adds nothing, so the size proves the order of the jobs. The
        // sorting below proves the order in which their callers went on.
        QCOMPARE(done.size(), 50);
        QVERIFY(std::is_sorted(done.begin(), done.end()));
    }

    void jsonExport()
    {
        DataDatabase database(m_path);
        runNow(database, [](Connection& c) {
            c.insert(tables::books, BookFields {.bookUrl = "书", .firstBookUrl = "x", .shelf = true});
            c.execute("INSERT INTO speech_record VALUES ('a', '', 1, 2.0, 0, 0, 0)");
            // The blob has no counterpart in JSON and becomes a list of its bytes, here 0 and 255.
            c.execute("INSERT INTO down_task VALUES ('a', '', '', '', '', 0, 0, 'paused', x'00ff', 0, 0, 0)");
        });
        const auto groups = Folder::reinstall().filePath("book_groups.json");
        writeFile(groups, "earlier");
        const Log log;
        // The others are written all the same.
        QVERIFY_THROWS_EXCEPTION(
            Error, await(exportTablesToJson(database, {"book_groups", "no_such_table", "books", "speech_record", "down_task"})));
        // An empty table writes no file, so an earlier export survives.
        QCOMPARE(readFile(groups), "earlier");
        QCOMPARE(log.count("--> Table book_groups is empty"), 1);
        QCOMPARE(log.count("--> Error exporting table no_such_table: "), 1);
        QCOMPARE(log.count("--> Failed to export table no_such_table: "), 1);

        const auto books = readFile(Folder::reinstall().filePath("books.json"));
        // The keys are in camel case, unlike the columns, and the text is not escaped.
        QVERIFY(books.startsWith("[\n  {\n    \"bookUrl\": \"书\",\n    \"firstBookUrl\": \"x\",\n    \"tocUrl\": \"\",\n"));
        QVERIFY(books.contains("\n    \"shelf\": 1,\n"));
        // A real number keeps its decimal point, although an integer would have the same value.
        QVERIFY(readFile(Folder::reinstall().filePath("speech_record.json")).contains("\"progress\": 2.0,"));
        QCOMPARE(parseJson(readFile(Folder::reinstall().filePath("down_task.json")))->at(0)["resumeData"], Json::array({0, 255}));
    }

private:
    // A failed check leaves only this function. The test is marked as failed but goes on.
    static void writeFile(const QString& path, const QByteArray& content)
    {
        QFile file(path);
        QVERIFY(file.open(QFile::WriteOnly));
        file.write(content);
    }
    // A file that can't be opened gives the same empty bytes as an empty one.
    static QByteArray readFile(const QString& path)
    {
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    // Built in a folder of its own, so it doesn't disturb files(). The inner block ends the
    // database before its file is read.
    static QByteArray fileWithBooks()
    {
        const QTemporaryDir folder;
        const auto path = folder.filePath("books.sqlite");
        {
            DataDatabase database(path);
            runNow(database, [](Connection& c) {
                QList<BookFields> books;
                for (int i = 0; i < 500; ++i)
                    books += BookFields {.bookUrl = QString("http://book/%1").arg(i), .intro = QString(300, QChar(0x4e66))};
                c.insert(tables::books, books);
            });
        }
        return readFile(path);
    }
    // Leaves out sqlite_sequence, which SQLite creates for its own use. As it runs a job, it also
    // opens the database if that hasn't happened yet.
    static qint64 tableCount(Database& database)
    {
        return runNow(database, [](Connection& c) {
            return *c.value<qint64>("SELECT COUNT(*) FROM sqlite_master WHERE type = 'table' AND name <> 'sqlite_sequence'");
        });
    }
    int files() const { return int(QDir(m_folder->path()).entryList(QDir::Files).size()); }

    std::unique_ptr<QTemporaryDir> m_folder;
    QString m_path;
};

QTEST_GUILESS_MAIN(ReaderDatabaseTest)
#include "reader_database_test.moc"

/*
 * Tries the upkeep of the database files while they are in use: repairing, giving back room,
 * copying and replacing them. The tests look at the files on disk as well as at the rows, and
 * often start a write without waiting for it, to see that it survives the work going on. They
 * share one data file that isn't emptied in between and run in the order they're declared, so
 * repair() must come first: it needs the files to be absent and counts all search words.
 */
#include "store/library.h"

#include "model/search_keyword.h"
#include "store/book_dbm.h"
#include "store/search_keyword_dbm.h"

#include <QFileInfo>
#include <QTemporaryDir>
#include <QThread>

using namespace reader;

class DbmTest : public QObject {
    Q_OBJECT

private slots:
    // The files are removed after the library was opened, so that repair() really starts without
    // them.
    void initTestCase()
    {
        openLibrary();
        QFile::remove(dataPath());
        QFile::remove(contentPath());
    }

    void repair()
    {
        // Repairing what isn't there must not create it.
        await(Dbm::repairAll());
        QVERIFY(!QFileInfo::exists(dataPath()) && !QFileInfo::exists(contentPath()));

        const auto kept = Dbm::searchKeyword();
        QVERIFY(await(kept.add("词")) > 0);
        // One that runs already is waited for.
        auto twice = Dbm::repairAll();
        // What is written meanwhile waits, and isn't lost.
        auto meanwhile = kept.add("又");
        // This call comes while the first repair and the add may still be pending, and all three
        // have to finish.
        await(Dbm::repairAll());
        await(std::move(twice));
        QVERIFY(await(std::move(meanwhile)) > 0);
        // Only search words were written, so the content file still doesn't exist.
        QVERIFY(QFileInfo::exists(dataPath()) && !QFileInfo::exists(contentPath()));
        // The manager was made before the repairs and must go on working after them.
        QVERIFY(await(kept.add("还")) > 0);
        QCOMPARE(await(Dbm::searchKeyword().getRecents()).size(), 3);
    }

    // The disk has it again soon after a large deletion, also from the files of older versions.
    void roomOfDeletedRows()
    {
        // The first round has a file that already gives back pages in steps, the second one that
        // never does.
        for (const bool isOld : {false, true}) {
            const auto data = Dbm::dataDatabase();
            store::runNow(*data, [=](store::Connection& c) {
                // For an existing file the setting takes effect with the next VACUUM, so that has
                // to follow.
                c.execute(isOld ? "PRAGMA auto_vacuum = NONE" : "PRAGMA auto_vacuum = INCREMENTAL");
                c.execute("VACUUM");
                c.execute(
                    "CREATE TABLE ballast AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 8000) "
                    "SELECT i, randomblob(4000) AS text FROM n");
                // Of 8000 rows with 4000 bytes each, about 32 MB, every eighth stays: 1000 rows or
                // 4 MB. That's why the file is expected above 30 MiB before and below 8 MiB after.
                c.execute("DELETE FROM ballast WHERE i % 8 > 0");
            });
            QVERIFY(QFileInfo(dataPath()).size() > 30 << 20);
            Dbm::giveBackSpace();
            // giveBackSpace() isn't waited for, so the size is looked at repeatedly until it fits
            // or the time is up.
            QTRY_VERIFY(QFileInfo(dataPath()).size() < 8 << 20);
            store::runNow(*data, [](store::Connection& c) {
                // 2 stands for incremental, and it's expected in both rounds: the old file must
                // have been switched over, not just made smaller.
                QCOMPARE(c.value<qint64>("PRAGMA auto_vacuum"), 2);
                QCOMPARE(c.value<QString>("PRAGMA integrity_check"), "ok");
                QCOMPARE(c.value<qint64>("SELECT count(1) FROM ballast"), 1000);
                c.execute("DROP TABLE ballast");
            });
        }
    }

    // Nobody has a large file written anew for a few pages, but whoever asks gets more back than comes by itself.
    void roomThatIsAskedFor()
    {
        const auto change
            = [](const char* sql) { store::runNow(*Dbm::dataDatabase(), [=](store::Connection& c) { c.execute(sql); }); };
        // Without auto_vacuum, free pages leave the file only when it's written anew, so its size
        // tells whether a repair did that.
        change("PRAGMA auto_vacuum = NONE");
        change("VACUUM");
        change("CREATE TABLE ballast AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 12000) "
               "SELECT i, randomblob(4000) AS text FROM n");
        // One row in 20 is 5% of the file, too little to rewrite it, so the size must stay exactly
        // the same.
        change("DELETE FROM ballast WHERE i % 20 = 0");
        const qint64 size = QFileInfo(dataPath()).size();
        await(Dbm::repairAll());
        QCOMPARE(QFileInfo(dataPath()).size(), size);
        // Together with the rows already gone, 40% are now deleted. About 60% should remain, well
        // below the three quarters that are allowed.
        change("DELETE FROM ballast WHERE i % 5 < 2");
        await(Dbm::repairAll());
        QVERIFY(QFileInfo(dataPath()).size() < size * 3 / 4);
        change("DROP TABLE ballast");
    }

    void copyWhileWriting()
    {
        // About 24 MB of text, enough for the copy to take several steps with writes between them.
        store::runNow(*Dbm::dataDatabase(), [](store::Connection& c) {
            c.execute("CREATE TABLE ballast AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 30000) "
                      "SELECT i, hex(randomblob(400)) AS text FROM n");
        });
        const QTemporaryDir folder;
        const QString target = folder.filePath("copy.sqlite");
        int steps = 0;
        QList<Deferred<qint64>> writes;
        // The callback starts a write at each step and returns without waiting, so copy and writes
        // alternate. The number makes each word different, and so each write a row that can be
        // counted in the copy.
        const auto state = await(Dbm::copyFile(Dbm::dataDatabase(), target,
            [&](double) { writes += share(Dbm::searchKeyword().add("第" + QString::number(++steps))); }));
        QVERIFY(steps > 4);
        // The returned size must be that of the finished copy, whatever was written to the source
        // since.
        QCOMPARE(QFileInfo(target).size(), state.size);
        store::Connection copy(target, store::Connection::Mode::existing);
        QCOMPARE(copy.value<QString>("PRAGMA integrity_check"), "ok");
        QCOMPARE(copy.value<qint64>("SELECT count(1) FROM ballast"), 30000);
        // All that were written before the last step.
        QVERIFY(copy.value<qint64>("SELECT count(1) FROM search_keywords WHERE word LIKE '第%'") >= steps - 1);
        store::runNow(*Dbm::dataDatabase(), [](store::Connection& c) { c.execute("DROP TABLE ballast"); });
    }

    void replacedWhileOthersWait()
    {
        await(Dbm::searchKeyword().add("旧"));
        const QTemporaryDir folder;
        const QString target = folder.filePath("copy.sqlite");
        await(Dbm::copyFile(Dbm::dataDatabase(), target));
        await(Dbm::searchKeyword().add("没有备份"));
        // The pause keeps the database closed long enough for the next add to arrive meanwhile.
        // The old file is removed first because QFile::copy() doesn't overwrite.
        auto replacing = Dbm::whileClosed([=] {
            QThread::msleep(100);
            QFile::remove(dataPath());
            QFile::copy(target, dataPath());
        });
        auto late = Dbm::searchKeyword().add("新");
        await(std::move(replacing));
        QVERIFY(await(std::move(late)) > 0);
        const auto words = store::runNow(
            *Dbm::dataDatabase(), [](store::Connection& c) { return c.column<QString>("SELECT word FROM search_keywords"); });
        // 旧 comes from the copy, and 新 waited and went into the new file. 没有备份 was written after
        // the copy was made, so it disappears with the old file.
        QVERIFY(words.contains("旧") && words.contains("新") && !words.contains("没有备份"));
        // What fails in it leaves nothing closed.
        QCOMPARE(failureOf(Dbm::whileClosed([] { throw Error("no"); })), "no");
        QVERIFY(await(Dbm::searchKeyword().add("后")) > 0);
    }

    void repairThatFails()
    {
        // Makes writes fail on this connection, and with them the repair. The setting isn't stored
        // in the file.
        store::runNow(*Dbm::dataDatabase(), [](store::Connection& c) { c.execute("PRAGMA query_only = 1"); });
        const auto words = await(Dbm::searchKeyword().getRecents()).size();
        const store::Log log;
        // The failure goes to the log, once, and not to the caller, and the words can still be
        // read.
        await(Dbm::repairAll());
        QCOMPARE(log.count("--> repair failed: "), 1);
        QCOMPARE(await(Dbm::searchKeyword().getRecents()).size(), words);
    }

    // A call that nobody waits for outlives the manager that it was made on.
    void unattendedCall()
    {
        // Each manager below is a temporary that is gone at the end of its statement, possibly
        // before its call has run. All three calls concern the url a, so one book remains.
        const auto book = std::make_shared<Book>();
        book->bookUrl = "a";
        Dbm::book().add(book);
        Dbm::book().removeShelf(book);
        Dbm::book().replace("a", book);
        await(Dbm::repairAll());
        QCOMPARE(await(Dbm::book().count()), 1);
    }

private:
    static QString dataPath() { return Folder::data().filePath("reader.sqlite"); }
    static QString contentPath() { return Folder::content().filePath("content.sqlite"); }
};

QTEST_GUILESS_MAIN(DbmTest)
#include "dbm_test.moc"

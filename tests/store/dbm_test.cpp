#include "store/library.h"

#include "model/search_keyword.h"
#include "store/book_dbm.h"
#include "store/search_keyword_dbm.h"

#include <QElapsedTimer>
#include <QFileInfo>

using namespace reader;

class DbmTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        openLibrary();
        QFile::remove(dataPath());
        QFile::remove(contentPath());
    }

    void repair()
    {
        QElapsedTimer timer;
        timer.start();
        finish(Dbm::repairAll());
        QVERIFY(timer.elapsed() >= 990);
        QVERIFY(!QFileInfo::exists(dataPath()) && !QFileInfo::exists(contentPath()));

        const auto kept = Dbm::searchKeyword();
        QVERIFY(finish(kept.add("词")) > 0);
        QCOMPARE(Dbm::dataDatabase(), Dbm::dataDatabase());
        const auto first = Dbm::dataDatabase();
        // One that runs already is waited for.
        auto twice = Dbm::repairAll();
        finish(Dbm::repairAll());
        finish(std::move(twice));
        QVERIFY(QFileInfo::exists(dataPath()) && !QFileInfo::exists(contentPath()));

        QVERIFY(!failureOf(kept.add("词")).isEmpty());
        QVERIFY(Dbm::dataDatabase() != first);
        QCOMPARE(finish(Dbm::searchKeyword().getRecents()).size(), 1);
    }

    void repairThatFails()
    {
        store::runNow(*Dbm::dataDatabase(), [](store::Connection& c) { c.execute("PRAGMA query_only = 1"); });
        const store::Log log;
        finish(Dbm::repairAll());
        QCOMPARE(log.count("--> repair failed: "), 1);
        QCOMPARE(finish(Dbm::searchKeyword().getRecents()).size(), 1);
    }

    // A call that nobody waits for outlives the manager that it was made on.
    void unattendedCall()
    {
        const auto book = std::make_shared<Book>();
        book->bookUrl = "a";
        Dbm::book().add(book);
        Dbm::book().removeShelf(book);
        Dbm::book().replace("a", book);
        finish(Dbm::repairAll());
        QCOMPARE(finish(Dbm::book().count()), 1);
    }

private:
    static QString dataPath() { return Folder::data().filePath("reader.sqlite"); }
    static QString contentPath() { return Folder::content().filePath("content.sqlite"); }
};

QTEST_GUILESS_MAIN(DbmTest)
#include "dbm_test.moc"

/*
 * Checks coroutines that belong to a page: they run to their end while the page lives, and stop
 * quietly once it is deleted or reports that it has ended. The tests keep their log outside the
 * page, so what a task writes while it is torn down can still be read. A gate holds a task at a
 * chosen wait until the test resolves it, and the Reload test uses such gates to decide when
 * competing loads may go on.
 */
#include "base/reload.h"

#include <QScopeGuard>
#include <QTest>

using namespace reader;
using namespace std::chrono_literals;

namespace {

class Page : public QObject {
    Q_OBJECT

public:
    explicit Page(QStringList& log) : m_log(log) { }

    bool hasEnded() const { return closed; }
    bool closed = false;
    int loads = 0;
    Deferred<> gate;

    PageTask<int> number(bool waits, int value = 7)
    {
        if (waits)
            co_await sleepFor(5ms);
        if (value < 0)
            throw Error("negative");
        co_return value;
    }
    // Waits for its own kind, for a task and for the pool.
    PageTask<> work(QStringList& log, bool waits = true)
    {
        // Runs when the coroutine's frame goes, whether the body finished or was dropped at a
        // wait, so a missing entry means that the frame is still held.
        const auto left = qScopeGuard([&log] { log.append("left"); });
        try {
            log.append(QString::number(co_await number(waits)));
            co_await gate;
            log.append(co_await runOnPool([] { return QString("pool"); }));
        } catch (...) {
            log.append("caught");
        }
    }
    PageTask<> fail(QStringList& log)
    {
        try {
            co_await number(true, -1);
        } catch (const Error& error) {
            log.append(error.message());
        }
        // Nothing here catches this one, so it leaves the task and must turn up as the warning the
        // test expects.
        co_await number(false, -1);
    }
    PageTask<> load()
    {
        const int load = ++loads;
        co_await gate;
        m_log.append(QString::number(load));
    }

private:
    QStringList& m_log;
};

}

class PageTaskTest : public QObject {
    Q_OBJECT

private slots:
    void runsToItsEnd()
    {
        for (const bool waits : {true, false}) {
            QStringList log;
            Page page(log);
            page.gate.resolve();
            start(page.work(log, waits), "work");
            QTRY_COMPARE(log, QStringList({"7", "pool", "left"}));
        }
    }

    void endsQuietlyWithItsObject_data()
    {
        QTest::addColumn<bool>("isDeleted");
        QTest::addColumn<int>("after");
        QTest::addColumn<QStringList>("expected");
        // Inside the first wait, which another member does; inside the second.
        QTest::newRow("deleted, nested") << true << 0 << QStringList {"left"};
        QTest::newRow("closed, nested") << false << 0 << QStringList {"left"};
        QTest::newRow("deleted") << true << 1 << QStringList {"7", "left"};
        QTest::newRow("closed") << false << 1 << QStringList {"7", "left"};
    }
    void endsQuietlyWithItsObject()
    {
        QFETCH(bool, isDeleted);
        QFETCH(int, after);
        QFETCH(QStringList, expected);
        QStringList log;
        auto page = std::make_unique<Page>(log);
        // The copy opens the same gate as the page's own, which is out of reach once the page is
        // deleted.
        const Deferred<> gate = page->gate;
        start(page->work(log), "work");
        // With 0 this holds at once, while number still sleeps; with 1 the 7 is logged and the
        // task stands at the gate.
        QTRY_COMPARE(log.size(), after);
        if (isDeleted)
            page.reset();
        else
            page->closed = true;
        gate.resolve();
        QTRY_COMPARE(log, expected);
        // Longer than the sleep of 5 ms, so a task that wrongly went on would have logged by now.
        QTest::qWait(30);
        QCOMPARE(log, expected);
    }

    void errorsReachTheWaiterOrTheLog()
    {
        QStringList log;
        Page page(log);
        QTest::ignoreMessage(QtWarningMsg, "--> trying failed: negative");
        start(page.fail(log), "trying");
        QTRY_COMPARE(log, QStringList {"negative"});
        QTest::qWait(10);
    }

    void onlyTheNewestLoadGoesOn()
    {
        QStringList log;
        auto page = std::make_unique<Page>(log);
        Reload reload(page.get(), &Page::load, "loading", 5ms, 10s);
        // The page gets a fresh gate before the old one opens, so later loads wait for the next
        // call.
        const auto letGo = [&page] { std::exchange(page->gate, {}).resolve(); };
        reload.now();
        reload.now();
        letGo();
        QTRY_COMPARE(log, QStringList {"2"});
        // The first comes at once, the last after a quiet time.
        for (int i = 0; i < 5; ++i)
            reload.soon();
        // Loads 1 and 2 came from now, so the five calls above add only 3 and 4.
        QTRY_COMPARE(page->loads, 4);
        letGo();
        QTRY_COMPARE(log, QStringList({"2", "4"}));
        QVERIFY(!reload.isRunning());
        reload.now();
        const Deferred<> gate = page->gate;
        page.reset();
        gate.resolve();
        QTest::qWait(40);
        QCOMPARE(log.size(), 2);
    }
};

QTEST_GUILESS_MAIN(PageTaskTest)
#include "page_task_test.moc"

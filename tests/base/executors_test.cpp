/*
 * Checks when executors start an operation, replace it, drop it or put it off, and how progress
 * and network state are passed on. The operations write a line when they start and another when
 * they end, so one joined log shows both order and overlap. Most checks poll the log while the
 * event loop runs; a plain comparison right after a call shows that something happened before the
 * call returned.
 */
#include "base/connectivity_manager.h"
#include "base/executors.h"
#include "base/my_progress.h"

#include <QElapsedTimer>
#include <QTest>

using namespace reader;
using namespace std::chrono_literals;

class ExecutorsTest : public QObject {
    Q_OBJECT

    static Task<> work(QStringList& log, QString name, std::chrono::milliseconds time = 1ms)
    {
        // Written before the first wait, so the name is in the log as soon as the operation is
        // started.
        log += name;
        co_await sleepFor(time);
        // Names that begin with "bad" fail, but only after the wait, so the error travels through
        // the task and not out of the call.
        if (name.startsWith("bad"))
            throw Error(name);
        log += name + " done";
    }
    static Task<> report(Task<> task, QStringList& log)
    {
        try {
            co_await task;
        } catch (...) {
            log += currentErrorText() + " failed";
        }
    }

private slots:
    void debounceRunsTheNewestAfterAQuietTime()
    {
        QStringList log;
        {
            DebounceExecutor executor(20ms);
            for (const auto* name : {"1", "2", "3"})
                executor.run([&log, name] { return work(log, name); });
            QVERIFY(log.isEmpty());
            QTRY_COMPARE(log.join(','), "3,3 done");
            executor.run([&] { return work(log, "4"); });
            // Starts "5" before returning and discards "4", which was still waiting for its quiet
            // time.
            executor.immediate([&] { return work(log, "5"); });
            QCOMPARE(log.last(), "5");
            // Still waiting when the executor goes out of scope, so it must not run. The 40 ms
            // wait below is twice the quiet time and would let it show up.
            executor.run([&] { return work(log, "6"); });
        }
        QTRY_COMPARE(log.join(','), "3,3 done,5,5 done");
        QTest::qWait(40);
        QCOMPARE(log.last(), "5 done");
    }

    // Whoever asked for it hears how it went, and names the operation.
    void debounceTellsOfFailures()
    {
        QStringList log;
        DebounceExecutor executor(10ms);
        for (const auto* name : {"bad 1", "bad 2"})
            report(executor.run([&log, name] { return work(log, name); }), log);
        // "bad 1" was replaced before it started, so it neither runs nor reports a failure.
        QTRY_COMPARE(log.join(','), "bad 2,bad 2 failed");
        report(executor.immediate([&] { return work(log, "bad 3"); }), log);
        QTRY_COMPARE(log.last(), "bad 3 failed");
    }

    void debounceRunsAtOnceAfterTheLongestWait()
    {
        QStringList log;
        // Even a sleep of 0 ms goes through the event loop, so "done" can't appear before the test
        // lets the loop run.
        const auto run
            = [&](DebounceExecutor& executor, const char* name) { executor.run([&log, name] { return work(log, name, 0ms); }); };
        // The second argument is the longest wait. With it set, the first run starts at once
        // because none came before it; "2" then waits out the 30 ms and is replaced by "3".
        DebounceExecutor executor(30ms, 1h);
        run(executor, "1");
        QCOMPARE(log.join(','), "1");
        run(executor, "2");
        run(executor, "3");
        QCOMPARE(log.filter("done").size(), 0);
        QTRY_COMPARE(log.join(','), "1,1 done,3,3 done");
        // The quiet time of an hour can't pass here, so "4 done" shows that the run was let
        // through by the 20 ms limit.
        DebounceExecutor impatient(1h, 20ms);
        run(impatient, "4");
        QTRY_COMPARE(log.last(), "4 done");
        QTest::qWait(20);
        run(impatient, "5");
        QCOMPARE(log.last(), "5");
        QTRY_COMPARE(log.last(), "5 done");
    }

    void serialGoesOnAfterAFailure()
    {
        QStringList log;
        auto executor = std::make_unique<SerialExecutor>();
        for (const auto* name : {"1", "bad", "3"})
            report(executor->run([&log, name] { return work(log, name); }), log);
        // Operations already handed over are still run, one after the other, after their executor
        // is gone.
        executor.reset();
        QTRY_COMPARE(log.join(','), "1,1 done,bad,bad failed,3,3 done");
    }

    void singleDropsWhatComesMeanwhile()
    {
        QStringList log;
        SingleExecutor executor;
        for (const auto* name : {"bad", "dropped"})
            report(executor.run([&log, name] { return work(log, name); }), log);
        // "dropped" arrives while "bad" is running: it isn't kept for later, and its caller hears
        // of no failure.
        QTRY_COMPARE(log.join(','), "bad,bad failed");
        // Not a coroutine, so it throws before there is a task. The error must still reach the
        // caller through the returned task, and the executor must be free again for "2".
        report(executor.run([]() -> Task<> { throw Error("at once"); }), log);
        report(executor.run([&log] { return work(log, "2"); }), log);
        QTRY_COMPARE(log.join(','), "bad,bad failed,at once failed,2,2 done");
    }

    void progressIsWeighted()
    {
        MyProgress root("root");
        const auto first = root.addChild(std::make_shared<MyProgress>("first"));
        // With weights 1 and 3, finishing the first child gives 1 * 1 / (1 + 3) = 0.25 for the
        // root.
        const auto second = root.addChild(std::make_shared<MyProgress>("", 3));
        const auto deep = std::make_shared<MyProgress>();
        int changes = 0;
        root.setOnChange([&] { ++changes; });
        first->setValue(1);
        QCOMPARE(changes, 1);
        QCOMPARE(root.progress(), 0.25);
        QCOMPARE(root.percentage(), "25.0%");
        QCOMPARE(
            root.toString(), R"({"progress":0.25,"name":"root","children":[{"progress":1.0,"name":"first"},{"progress":0.0}]})");
        second->addChild(deep);
        deep->setValue(0.12345);
        // A change two levels down reaches the root's listener once.
        QCOMPARE(changes, 2);
        QCOMPARE(second->percentage(), "12.34%");
        root.setOnChange([&] { changes += 10; });
        deep->setValue(1);
        // The first listener stays in place: 2 + 1 is 3, while the second one would have made it
        // 12.
        QCOMPARE(changes, 3);
        QCOMPARE(MyProgress().percentage(), "0.0%");
    }

    void progressRisesByItself()
    {
        auto step = std::make_shared<MyProgress>();
        step->setValue(0.5);
        QList<double> values;
        step->setOnChange([&] {
            values += step->value();
            // Letting go of the step inside its own notice ends the rise.
            if (values.size() == 2)
                step.reset();
        });
        step->autoIncreaseTo(0.9);
        QTRY_VERIFY(!step);
        QTest::qWait(120);
        // Each step adds 0.004, a hundredth of the 0.4 between 0.5 and 0.9. A third value would
        // mean that the rise outlived the step.
        QCOMPARE(values, (QList<double> {0.504, 0.508}));
    }

    void tasksWaitUntilOnline()
    {
        auto& network = ConnectivityManager::instance();
        network.setup();
        network.update(false);
        QVERIFY(!network.isOnline());
        QStringList log;
        const auto run = [](QString name, QStringList& log) -> Task<> {
            const auto result = co_await ConnectivityManager::instance().runWhenOnline([name, &log] {
                log += name;
                if (name == "bad")
                    throw Error("no answer");
                // Only the name goes to the pool, by copy, so the log isn't touched from a pool
                // thread. The result is its length: 5 for "first", 3 for "now".
                return runOnPool([name] { return name.size(); });
            });
            log += result ? QString::number(*result) : "none";
        };
        run("first", log);
        run("bad", log);
        QTest::qWait(5);
        QVERIFY(log.isEmpty());
        QTest::ignoreMessage(QtWarningMsg, "Network: 网络任务执行失败: no answer");
        network.update(true);
        // Both start in the order they were asked for. "bad" fails without leaving the thread, so
        // its "none" comes before the 5 that has to return from the pool.
        QTRY_COMPARE(log.join(','), "first,bad,none,5");
        run("now", log);
        QCOMPARE(log.last(), "now");
        QTRY_COMPARE(log.last(), "3");
    }
};

QTEST_GUILESS_MAIN(ExecutorsTest)
#include "executors_test.moc"

/*
 * Drives a queue of keyed jobs and compares the events it sends with the exact order expected.
 * Most jobs wait on a Deferred that the test resolves by hand, so the test decides when each one
 * ends, and the callers' outcomes go into the same log as the events. That shows the order between
 * the queue's own steps and the moment a caller gets its result. The last test takes the
 * underlying priority queue by itself.
 */
#include "base/concurrent_queue.h"

#include <QTest>

using namespace reader;
using namespace std::chrono_literals;

class ConcurrentQueueTest : public QObject {
    Q_OBJECT

    // Writes each event down as its name; completed, error and next with what they carry.
    static Subscription record(ConcurrentQueue& queue, QStringList& log)
    {
        // The log is held by reference, so it has to outlive the subscription; the tests declare
        // it first.
        return queue.onEvent([&log](const QueueEvent& event) {
            QString text = toString(event.action).section(u'.', 1);
            // Given a pointer, any_cast returns null for another type instead of throwing, so an
            // event with no such value keeps its bare name.
            if (const auto* number = std::any_cast<int>(&event.value))
                text += ' ' + QString::number(*number);
            if (const auto* key = std::any_cast<QString>(&event.value))
                text += ' ' + *key;
            if (const auto* error = std::any_cast<std::exception_ptr>(&event.value)) {
                // An exception_ptr can't be read directly; it is thrown again so that
                // currentErrorText finds it as the current exception.
                try {
                    std::rethrow_exception(*error);
                } catch (...) {
                    text += ' ' + currentErrorText();
                }
            }
            log += text;
        });
    }

    // The parameter is a copy that lives in the coroutine's frame. Were the job's lambda itself
    // the coroutine, its captures would be gone once the lambda was destroyed.
    static Task<int> answer(Deferred<int> value) { co_return co_await value; }

    // Callers drop the returned task, and the line is still written once the job's result is
    // there. An empty optional stands for a job that failed, was refused or was removed.
    template <typename T> static Task<> log(Task<std::optional<T>> task, QString name, QStringList& log)
    {
        const auto result = co_await task;
        log += name + (result ? " has a result" : " has none");
    }

private slots:
    void runsAsManyAsAllowed()
    {
        ConcurrentQueue queue(0ms, 2);
        QStringList events;
        const auto recording = record(queue, events);
        const Deferred<int> values[3];
        for (int i = 0; i < 3; ++i) {
            // A lambda can't capture an array element by name. The copy shares its state with the
            // original, so resolving values[i] ends the job.
            const auto value = values[i];
            log(queue.add([value] { return answer(value); }, QString("k%1").arg(i)), QString("k%1").arg(i), events);
        }
        QCOMPARE(events.join(','), "add,active,add,active,add");
        QCOMPARE(queue.waiting().indexOf("k2"), 0);
        events.clear();
        values[1].resolve(7);
        // The freed place goes to k2 before "next k1" is sent, and the caller gets its result
        // last.
        QTRY_COMPARE(events.join(','), "completed 7,active,next k1,k1 has a result");
        events.clear();
        values[0].resolve(8);
        values[2].resolve(9);
        // k2 ends with nothing left to start, hence "idle"; "finished" follows the last "next",
        // and the queue then pauses itself.
        QTRY_COMPARE(events.join(','), "completed 8,next k0,completed 9,idle,next k2,finished,k0 has a result,k2 has a result");
        QVERIFY(queue.isPaused());
        QCOMPARE(queue.completedCount(), 3);

        // The next batch waits for its start.
        bool ran = false;
        queue.add([&] { ran = true; });
        QTest::qWait(5);
        QVERIFY(!ran);
        queue.start();
        QVERIFY(ran);
    }

    void failuresGiveNothing()
    {
        ConcurrentQueue queue(20ms, 1);
        QStringList events;
        const auto recording = record(queue, events);
        const Deferred<int> late;
        // Only the weak pointer stays with the test, so it tells when the queue has let go of the
        // job and its captures.
        auto captured = std::make_shared<int>(5);
        const std::weak_ptr<int> watched = captured;
        log(queue.add([]() -> int { throw Error("at once"); }, "a"), "a", events);
        log(queue.add(std::function([late, captured] { return answer(late); }), "b"), "b", events);
        // The first "b" is still waiting behind "a", so this one is refused on the spot. It counts
        // as added but not as completed, which gives 3 and 2 below.
        log(queue.add([] { return 1; }, "b"), "twice", events);
        captured.reset();
        QTRY_VERIFY(events.contains("b has none"));
        QCOMPARE(events.join(','),
            "add,active,add,error keyed entry already exists,twice has none,"
            "error at once,active,next a,a has none,error task timed out,idle,next b,b has none");
        QCOMPARE(queue.addedCount(), 3);
        QCOMPARE(queue.completedCount(), 2);
        // The job that took too long runs on with what it captured; its late result changes nothing.
        QVERIFY(!watched.expired());
        late.resolve(1);
        QTRY_VERIFY(watched.expired());
        QCOMPARE(events.last(), "b has none");
    }

    void manyFailAtOnce()
    {
        constexpr int count = 20'000;
        const auto handler = qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) { });
        ConcurrentQueue queue(0ms, 1, false);
        // These jobs fail without waiting for anything. If each one were started from within the
        // end of the one before, the calls would nest 20,000 deep.
        std::vector<std::function<int()>> jobs(count, []() -> int { throw Error("no network"); });
        jobs[3] = [] { return 3; };
        std::optional<std::vector<std::optional<int>>> results;
        const auto wait = [](auto task, auto& results) -> Task<> { results = co_await task; };
        wait(queue.addAll(std::move(jobs)), results);
        queue.start();
        QTRY_VERIFY_WITH_TIMEOUT(results, 30'000);
        qInstallMessageHandler(handler);
        QCOMPARE(int(results->size()), count);
        // Results stand in the order of the jobs, with an empty entry for each failure.
        QCOMPARE(results->at(3), std::optional(3));
        QCOMPARE(results->back(), std::nullopt);
    }

    void pauseClearRemove()
    {
        ConcurrentQueue queue(0ms, 4, false);
        QStringList events;
        const auto recording = record(queue, events);
        queue.start();
        QCOMPARE(events.join(','), "idle");
        events.clear();

        const Deferred<int> value;
        const auto job = [value] { return answer(value); };
        // With two places, "a" and "b" run and four jobs wait. Removing "c" and raising the limit
        // to 4 starts "d" and "e", so only "f" is left waiting. Lowering the limit to 1 stops none
        // of the four that run, and they all deliver their results later.
        queue.setConcurrency(2);
        for (const auto* key : {"a", "b", "c", "d", "e", "f"})
            log(queue.add(job, QString(key)), key, events);
        events.clear();
        QVERIFY(!queue.remove("unknown"));
        QVERIFY(queue.remove("c"));
        QCOMPARE(events.join(','), "remove,remove");
        QTRY_COMPARE(events.last(), "c has none");
        queue.setConcurrency(4);
        QCOMPARE(queue.waiting().size(), 1);
        queue.setConcurrency(1);
        queue.clear();
        QCOMPARE(queue.addedCount(), 0);
        QTRY_COMPARE(events.last(), "f has none");
        value.resolve(1);
        QTRY_COMPARE(events.filter("has a result").size(), 4);
        // They belong to a batch that is over: the next one isn't done because they are.
        QCOMPARE(queue.completedCount(), 0);
        QVERIFY(!events.contains("finished"));
    }

    void listenersMayAddAndEnd()
    {
        auto queue = std::make_unique<ConcurrentQueue>(0ms, 1);
        int runs = 0;
        // Adding from within "next" comes before "finished" and so extends the batch: runs goes
        // from 1 to 3, then nothing is added and the batch ends.
        const auto adding = queue->on(QueueEventAction::next, [&](const QueueEvent&) {
            if (runs < 3)
                queue->add([&] { ++runs; });
        });
        // A listener that throws must not keep the queue from going on to the "finished" event.
        const auto failing = queue->on(QueueEventAction::next, [](const QueueEvent&) { throw Error("listener"); });
        // Destroys the queue while it is sending this event. The subscriptions outlive it and must
        // cope with that when they are released.
        const auto ending = queue->on(QueueEventAction::finished, [&](const QueueEvent&) { queue.reset(); });
        queue->add([&] { ++runs; });
        QTRY_VERIFY(!queue);
        QCOMPARE(runs, 3);
    }

    void ordersByPriority()
    {
        PriorityQueue queue;
        QStringList order;
        const struct {
            const char* key;
            int priority;
        } entries[] = {{"0", 0}, {"5a", 5}, {"5b", 5}, {"1", 1}};
        for (const auto& [key, priority] : entries)
            queue.enqueue([&order, key = QString(key)] { order += key; }, QString(key), priority);
        // The index is the place in the order of leaving: higher priorities first, equal ones as
        // they were added. "1" comes after "5a" and "5b", so it is 2.
        QCOMPARE(queue.indexOf("1"), 2);
        QCOMPARE(queue.indexOf("2"), -1);
        while (!queue.isEmpty())
            queue.dequeue()();
        QCOMPARE(order.join(' '), "5a 5b 1 0");
        QVERIFY(!queue.dequeue());
        // A key is free again once its entry has left the queue.
        queue.enqueue([] { }, "1");
    }
};

QTEST_GUILESS_MAIN(ConcurrentQueueTest)
#include "concurrent_queue_test.moc"

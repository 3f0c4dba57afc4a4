/*
 * Checks coroutine tasks, cancellation, the event bus, enumeration names and JSON text. Tasks and
 * events need a running event loop, so the tests start coroutines without awaiting them and turn
 * the loop until the results land in local variables. For a single task, outcome does that and
 * makes one text of either the value or the error, so that both can be compared alike. The tests
 * of names and JSON call plain functions and compare at once.
 */
#include "base/cancel_token.h"
#include "base/enum_names.h"
#include "base/enums.h"
#include "base/events.h"
#include "base/json.h"
#include "base/task.h"

#include <QTest>

using namespace reader;
using namespace std::chrono_literals;

class TaskTest : public QObject {
    Q_OBJECT

    static Task<int> later(int value, std::chrono::milliseconds time)
    {
        co_await sleepFor(time);
        if (value < 0)
            throw Error("negative");
        co_return value;
    }

    // Runs the loop until the task ends, and gives what it gave or what failed.
    template <typename T> static QString outcome(Task<T> task)
    {
        QString text;
        const auto watch = [](Task<T> task, QString& text) -> Task<> {
            try {
                text = QString::number(co_await task);
            } catch (...) {
                text = currentErrorText();
            }
        };
        // The returned task is dropped: the coroutine goes on by itself and writes to text later,
        // through the reference.
        watch(std::move(task), text);
        // On failure QTRY_VERIFY does a plain return, which a function that returns a QString
        // can't have. The lambda takes that return, and the caller then compares an empty text.
        [&] { QTRY_VERIFY(!text.isEmpty()); }();
        return text;
    }

private slots:
    void manyWaitForOneLoad()
    {
        SharedLoad<int> load;
        int starts = 0;
        QList<int> results;
        const auto wait = [](SharedLoad<int>& load, int& starts, QList<int>& results) -> Task<> {
            // What is loaded is the number of the start, so three waiters that get 1 have shared
            // one load.
            results.append(co_await load.run([&starts] { return later(++starts, 5ms); }));
        };
        for (int i = 0; i < 3; ++i)
            wait(load, starts, results);
        QTRY_COMPARE(results, (QList<int> {1, 1, 1}));
        // The load has ended and its result isn't kept, so this starts a second one and gets 2.
        wait(load, starts, results);
        QTRY_COMPARE(results.size(), 4);
        QCOMPARE(results.last(), 2);
    }

    void failuresReachTheWaiter()
    {
        QCOMPARE(outcome(later(-1, 1ms)), "negative");
        QCOMPARE(outcome(withTimeout(later(7, 1ms), 5s)), "7");
        QCOMPARE(outcome(withTimeout(later(7, 5s), 1ms, "too slow")), "too slow");
        const auto onPool = []() -> Task<int> { co_return co_await runOnPool([]() -> int { throw Error("on the pool"); }); };
        QCOMPARE(outcome(onPool()), "on the pool");
    }

    // Whoever is asked something may take their time.
    void limitsWaitForAnswers()
    {
        auto question = std::make_unique<ThinkingTime>();
        // The question is open for 600 ms, which don't count: of its 500 ms the task uses about
        // 10.
        QTimer::singleShot(600ms, [&] { question.reset(); });
        QCOMPARE(outcome(withTimeout(later(7, 610ms), 500ms)), "7");
        question = std::make_unique<ThinkingTime>();
        QTimer::singleShot(1ms, [&] { question.reset(); });
        QCOMPARE(outcome(withTimeout(later(7, 5s), 50ms)), "timed out");
    }

    void cancellation()
    {
        const CancelToken token;
        int calls = 0;
        auto dropped = token.onCancel([&] { calls += 100; });
        dropped.cancel();
        const auto kept = token.onCancel([&] { ++calls; });
        token.cancel();
        token.cancel();
        QCOMPARE(calls, 1);
        // The token is already cancelled, so the call comes at once, within onCancel.
        const auto late = token.onCancel([&] { ++calls; });
        QCOMPARE(calls, 2);
        QVERIFY_THROWS_EXCEPTION(CancelledError, token.throwIfCancelled());
    }

    void eventsComeLaterAndInOrder()
    {
        QStringList seen;
        auto& bus = Event::bus();
        auto first = bus.on<ReadEvent>([&](const ReadEvent& event) { seen += "1" + event.boolUrl; });
        // Its throw for "a" must not keep "b" from the first listener.
        auto failing = bus.on<ReadEvent>([&](const ReadEvent&) { throw Error("listener"); });
        auto second = bus.on<ReadEvent>([&](const ReadEvent& event) { seen += "2" + event.boolUrl; });
        auto other = bus.on<GroupEvent>([&](const GroupEvent&) { seen += "group"; });
        bus.fire(ReadEvent {"a"});
        bus.fire(ReadEvent {"b"});
        // Both events are fired but not yet delivered. Who leaves now gets neither, and who joins
        // now gets neither.
        second.cancel();
        auto late = bus.on<ReadEvent>([&](const ReadEvent&) { seen += "late"; });
        QVERIFY(seen.isEmpty());
        QTest::qWait(5);
        QCOMPARE(seen, (QStringList {"1a", "1b"}));
        QCOMPARE(toString(ReadEvent {"u", {"x", "y"}, 1, {}}), "ReadEvent{boolUrl: u, chapterUrls: [x, y], read: 1, gain: null}");
        QCOMPARE(toString(TtsEvent {}), "TtsEvent{url: , progress: -1.0}");
    }

    void enumerationsByName()
    {
        QCOMPARE(enumName(PksAlgorithm::candyPop), "candyPop");
        QCOMPARE(enumFromName<FlipMode>(u"scroll"), FlipMode::scroll);
        QVERIFY(!enumFromName<FlipMode>(u"curl"));
        QCOMPARE(enumValues<PksAlgorithm>().size(), 22);
        QCOMPARE(enumName(FlipMode(99)), "");
    }

    void json()
    {
        // 9007199254740993 is 2^53 + 1, which a double can't hold, so whole numbers must stay
        // integers. The order of the keys and the ".0" stay too, and half a surrogate pair becomes
        // U+FFFD.
        const auto json = parseJson(u"{\"b\":2.0,\"a\":9007199254740993,\"c\":\"\\ud83d\\ude00\\ud83d\"}");
        QVERIFY(json);
        QCOMPARE(toText(*json), u"{\"b\":2.0,\"a\":9007199254740993,\"c\":\"\U0001F600\uFFFD\"}");
        const QString lone = QString("[\"") + QChar(0xDC00) + "\"]";
        QCOMPARE(toText(*parseJson(lone)), u"[\"\uFFFD\"]");
        QVERIFY(!parseJson(u"{a:1}"));
        QVERIFY(!parseJson(u""));
        // Deep nesting must end in a refusal, not in an exhausted stack.
        QVERIFY(!parseJson(QByteArray(100'000, '[')));
        // Of a key that comes again the last value counts, in the first place. Many keys take no longer each than few.
        QByteArray many("{");
        for (int i = 0; i < 300'000; ++i)
            many += "\"k" + QByteArray::number(i) + "\":[" + QByteArray::number(i) + "],";
        // k200000 and k0 come twice, so 300000 keys remain; k0 is still the first and now holds 3.
        const auto object = parseJson(many + "\"k200000\":{\"a\":1,\"a\":2},\"k0\":3}");
        QCOMPARE(object->size(), 300'000u);
        QCOMPARE(object->begin().value(), 3);
        QCOMPARE(toText(std::next(object->begin(), 200'000).value()), u"{\"a\":2}");
        // As in JavaScript, large numbers get an exponent from 1e21 on, and minus zero loses its
        // sign.
        const struct {
            double number;
            const char* text;
        } numbers[] = {{1700000000000, "1700000000000"}, {0.1, "0.1"}, {1e21, "1e+21"}, {1.5e-7, "1.5e-7"}, {-0.0, "0"},
            {123456789012345680000.0, "123456789012345680000"}};
        for (const auto& [number, text] : numbers)
            QCOMPARE(scriptNumber(number), text);
    }
};

QTEST_GUILESS_MAIN(TaskTest)
#include "task_test.moc"

// Rules and pages that would keep a thread for hours, or fill the memory.
#include "base/task.h"
#include "rules/analyze_rule.h"
#include "rules/rule_limits.h"
#include "rules/source_pool.h"
#include "script/js_engine.h"
#include "support/work_timer.h"

#include <QTest>

using namespace reader;
using namespace std::chrono_literals;

// RuleLimits bounds what rules may do while it is in scope, and PageShare lets large pages wait
// for each other. The slots check that endless work ends in an Error or in good time, and that
// ordinary work still gets through.
class RuleLimitsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { JsEngine::loadPresetJs(); }

    void hostileRules_data()
    {
        QTest::addColumn<QString>("page");
        QTest::addColumn<QString>("rule");
        const QString many = "<div><i>a</i></div>" + QString("<div>b</div>").repeated(20'000);
        // The divs are never closed, so each of the 1000 holds all the letters: collecting the
        // text of each would make 500 million characters.
        const QString nested = QString("<div>").repeated(1000) + QString(500'000, 'x');
        const QString json = QString("[").repeated(200) + "[1,2,3]" + QString(",4]").repeated(200);
        const QString text = "<p>" + QString(5'000'000, 'x') + "</p><q>" + QString(5'000'000, 'y') + "</q>";
        QTest::newRow("nested conditions") << nested << "@CSS:div:has(div:has(div:has(div:has(div:has(div:has(a))))))@text";
        QTest::newRow("siblings") << many << "@CSS:div:has(~ div:has(~ div:has(~ a)))@text";
        QTest::newRow("steps") << nested << "tag.div@tag.div@tag.div@tag.div@text";
        QTest::newRow("text within text") << nested << "tag.div@text";
        QTest::newRow("everything in everything") << json << "$..*..*..*..*";
        QTest::newRow("script for each item") << many << "tag.div@js:for(;;);";
        QTest::newRow("values in a script") << "<i>a</i>" << "@js:" + QString("+'{{@@tag.i@text}}'").repeated(20'000);
        QTest::newRow("translated") << text << "//p[translate(., //q, 'z')]";
        QTest::newRow("searched") << text << "//p[contains(., concat(substring(., 2500000), 'z'))]";
        // Five million letters, each replaced by 500, would make a text of 2.5 billion.
        QTest::newRow("replaced") << text << "tag.p@text##x##" + QString(500, 'z');
        QTest::newRow("attributes") << many << "@CSS:" + QString("[class*=b]").repeated(50'000) + "@text";
        const QString list = "[" + QString("1,").repeated(500'000) + "1]";
        const QString lists = "{\"a\":" + list + ",\"b\":" + list + ",\"c\":" + list + "}";
        QTest::newRow("compared lists") << lists << "$.c[?($.a==$.b)]";
        // Each piece alone is a list of 500,001 items; 2000 of them joined would be about a
        // billion.
        QTest::newRow("many pieces") << lists << QString("$.a[*]&&").repeated(2000) + "$.b[*]";
        QTest::newRow("letters of a rule") << many << QString("{{").repeated(100'000) + QString("}}").repeated(100'000);
        QTest::newRow("compared") << many.repeated(10) << "//div[//div = //i]";
        QTest::newRow("joined") << many.repeated(10) << "//div | //i | //text()";
    }
    void hostileRules()
    {
        QFETCH(QString, page);
        QFETCH(QString, rule);
        AnalyzeRule rules;
        rules.setContent(page);
        // Made after the page is set, and in force until the slot returns, so the 300 ms are there
        // for the rule.
        const RuleLimits limits(300ms);
        const WorkTimer timer;
        try {
            rules.getString(rule);
        } catch (const Error& error) {
            // A rule may also finish in time. If it is stopped, the message must be that of the
            // limits and not of some other failure.
            QVERIFY(error.message().startsWith("the rules "));
        }
        QVERIFY2(timer.elapsed() < 5000, qPrintable(QString::number(timer.elapsed())));
    }

    // Items that hold no JSON are tried as literals.
    void scriptsForItems()
    {
        AnalyzeRule rules;
        // Twenty strings that each hold an endless loop, and a number to close the list without a
        // comma: 21 items.
        rules.setContent("[" + QString("\"(() => { for (;;); })()\",").repeated(20) + "1]");
        const RuleValue::List items = rules.getElements("$[*]");
        QCOMPARE(items.size(), 21);
        const RuleLimits limits(300ms);
        const auto readAll = [&] {
            for (const RuleValue& item : items)
                rules.getString("$.name", item);
        };
        QVERIFY_THROWS_EXCEPTION(Error, readAll());
    }

    void longLists()
    {
        AnalyzeRule rules;
        rules.setContent(QString(20'000'000, 'x'));
        const RuleLimits limits;
        // One match per letter would be a list of 20 million. The next rule takes 100 letters at a
        // time and gets its 200,000 matches under the same limits, so a refused list doesn't spoil
        // what follows.
        QVERIFY_THROWS_EXCEPTION(Error, rules.getElements(":."));
        QCOMPARE(rules.getElements(":x{1,100}").size(), 200'000);
    }

    void largePagesTakeTurns()
    {
        const qsizetype large = 20 << 20;
        const CancelToken cancel;
        auto first = std::make_unique<PageShare>(large, CancelToken());
        auto second = std::make_unique<PageShare>(large, cancel);
        auto third = std::make_unique<PageShare>(2 * large, CancelToken());
        // The order of construction is the order of waiting. The small page begins at once
        // although three are waiting, while the fourth, only 1 MB, stays behind the third.
        const PageShare fourth(1 << 20, CancelToken()), small(1000, CancelToken());
        QVERIFY(first->begun().isDone() && small.begun().isDone());
        // Large ones aren't passed for ever by those that would fit.
        QVERIFY(!second->begun().isDone() && !third->begun().isDone() && !fourth.begun().isDone());
        // A cancelled wait counts as begun, so whoever waits wakes up. Its end doesn't let the
        // third in, as the first still holds its share.
        cancel.cancel();
        QTRY_VERIFY(second->begun().isDone());
        second.reset();
        QVERIFY(!third->begun().isDone());
        first.reset();
        // Larger than all may be together: alone.
        QVERIFY(third->begun().isDone() && !fourth.begun().isDone());
        third.reset();
        QVERIFY(fourth.begun().isDone());
    }
};

QTEST_GUILESS_MAIN(RuleLimitsTest)
#include "rule_limits_test.moc"

/*
 * Checks RuleAnalyzer alone, without pages or scripts: cutting a rule at separators outside
 * brackets, stepping over a balanced block of code, and putting a callback's results in place of
 * embedded expressions. Each slot ending in _data builds the table for the slot of the same name,
 * which runs once per row. An analyzer carries its position from one call to the next, so leading
 * signs are trimmed before the rule is split, and checks that start afresh build their own
 * analyzer.
 */
#include "rules/rule_analyzer.h"

#include "base/task.h"

#include <QTest>

using namespace reader;

class RuleAnalyzerTest : public QObject {
    Q_OBJECT

private slots:
    void splits_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QStringList>("pieces");
        QTest::addColumn<QString>("separator");
        const auto row = [](const char* rule, QStringList pieces, const char* separator) {
            QTest::newRow(rule) << QString::fromUtf8(rule) << pieces << QString::fromUtf8(separator);
        };
        row("", {""}, "");
        row("class.a", {"class.a"}, "");
        row("a[x&&y]&&b", {"a[x&&y]", "b"}, "&&");
        row("a&&b[1]&&c[2]", {"a", "b[1]", "c[2]"}, "&&");
        row("a&&b&&c", {"a", "b", "c"}, "&&");
        // The first separator outside brackets decides for the whole rule, and others stay inside
        // the pieces: a||b&&c is cut at || only, so b&&c comes back whole.
        row("a||b&&c", {"a", "b&&c"}, "||");
        row("a&&b||c", {"a", "b||c"}, "&&");
        row("a&&", {"a", ""}, "&&");
        row("x(a||b)[c||d]%%e%%f(%%)", {"x(a||b)[c||d]", "e", "f(%%)"}, "%%");
        row("a[b(]&&c", {"a[b(]", "c"}, "&&");
        // A quoted ] doesn't close the bracket, so the first && still lies within it.
        row("a['x]&&y']&&b", {"a['x]&&y']", "b"}, "&&");
        row("a&&b[x&&y]z&&c[&&]d&&e", {"a", "b[x&&y]z", "c[&&]d", "e"}, "&&");
        row("(a&&b)", {"(a&&b)"}, "");
        row("a[@b", {"a[@b"}, "");
    }

    void splits()
    {
        QFETCH(QString, rule);
        RuleAnalyzer analyzer(rule);
        QTEST(analyzer.splitRule({"&&", "||", "%%"}), "pieces");
        QTEST(analyzer.separator(), "separator");
    }

    void splitsSteps()
    {
        RuleAnalyzer analyzer("@@class.a[@x]@text");
        analyzer.trim();
        QCOMPARE(analyzer.splitRule({"@"}), QStringList({"class.a[@x]", "text"}));
        QCOMPARE(analyzer.separator(), "@");
    }

    void refusesUnbalancedGroups()
    {
        const auto messageOf = [](const QString& rule) {
            try {
                RuleAnalyzer(rule).splitRule({"&&", "||", "%%"});
                return QString("none");
            } catch (const Error& error) {
                return error.message();
            }
        };
        // Outside square brackets quotes don't hide a round one. The message begins with what lies
        // before the unbalanced piece: nothing here, a[1]&& in the next rule.
        QCOMPARE(messageOf("a'('&&b"), "后未平衡");
        QCOMPARE(messageOf("a[1]&&b(&&c"), "a[1]&&后未平衡");
        // With no separator there is nothing to cut, so the open bracket goes unnoticed.
        QCOMPARE(messageOf("a(b"), "none");
    }

    void balancesCode()
    {
        // The } between [ and ] doesn't count. The block is six characters long, and the position
        // ends up behind its last brace, before x.
        RuleAnalyzer code("{a[}]}x", true);
        QVERIFY(code.chompCodeBalanced('{', '}'));
        QCOMPARE(code.position(), 6);
        // The backslash escapes the second quote, so the string never ends and swallows the
        // closing brace.
        QVERIFY(!RuleAnalyzer("{'\\'}", true).chompCodeBalanced('{', '}'));
        QVERIFY(RuleAnalyzer("{'['}", true).chompCodeBalanced('{', '}'));
    }

    void fillsInExpressions_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("inner");
        // Where nothing was replaced, innerRule gives an empty string, but innerRuleWithEnd, which
        // looks for {{ and }}, gives the text back unchanged.
        QTest::addColumn<QString>("withEnd");
        QTest::newRow("none") << "x" << "" << "x";
        QTest::newRow("expression") << "x{$.a}y{$.b}" << "x<$.a>y<$.b>" << "x{$.a}y{$.b}";
        QTest::newRow("unbalanced") << "x{$.a" << "" << "x{$.a";
        QTest::newRow("empty value") << "x{$.none}y" << "" << "x{$.none}y";
        // After an empty value the search goes on three characters further.
        QTest::newRow("behind an empty value") << "{$.none}-{$.a}-{$.b}" << "{$.none}-{$.a}-<$.b>" << "{$.none}-{$.a}-{$.b}";
        QTest::newRow("script") << "p{{1+1}}q{{x" << "" << "p<1+1>q{{x";
        QTest::newRow("first end closes") << "{{a}}}" << "" << "<a>}";
    }

    void fillsInExpressions()
    {
        QFETCH(QString, text);
        const auto evaluate = [](const QString& inner) { return inner == "$.none" ? QString() : '<' + inner + '>'; };
        QTEST(RuleAnalyzer(text, true).innerRule(evaluate), "inner");
        QTEST(RuleAnalyzer(text).innerRuleWithEnd(evaluate), "withEnd");
    }
};

QTEST_GUILESS_MAIN(RuleAnalyzerTest)
#include "rule_analyzer_test.moc"

/*
 * Checks reading from JSON on two levels, against one fixed book. The first test runs bare paths
 * through JsonPath, where a bad path throws. The others go through AnalyzeByJSonPath, which adds
 * short paths without $, templates in braces and the operators ||, && and %%, and which turns many
 * bad paths into empty results. Its getString, getStringList, getList and getObject shape the same
 * matches differently.
 */
#include "rules/analyze_by_json_path.h"
#include "rules/json_path.h"

#include "base/task.h"

#include <QTest>

using namespace reader;

namespace {

// The id is larger than 2^53, so a detour through double would change its digits, and 1.0 must not
// shrink to 1. The key none holds null, which differs from a missing key, and the text a&&b
// contains an operator that must not split a rule.
const QString kBook = R"({"id":1234567890123456789,"price":1.0,"free":false,"none":null,"name":"N","tags":["x","y"],
"a":{"k":1,"x":{"k":2}},"list":[{"n":1,"t":"p"},{"n":2,"t":"q","v":true},{"n":3,"t":"a&&b"}],"k":3,"empty":"","data-id":7,
"gaps":[{"n":1,"v":"a"},{"n":null,"v":"b"},{"n":3,"v":null}]})";

}

class JsonRulesTest : public QObject {
    Q_OBJECT

private slots:
    void selects_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("matches");
        const auto row = [](const char* path, const char* matches) { QTest::newRow(path) << path << matches; };
        row("$.name", "[\"N\"]");
        row("$['name']", "[\"N\"]");
        row("$[\"a\"].x['k']", "[2]");
        row("$.data-id", "[7]");
        row("$.missing", "[]");
        // A null is a match of its own, while the missing key above gives no match.
        row("$.none", "[null]");
        row("$.name.length", "[]");
        row("$.tags[*]", "[\"x\",\"y\"]");
        row("$.tags.*", "[\"x\",\"y\"]");
        row("$.tags[-1]", "[\"y\"]");
        row("$.tags[5]", "[]");
        row("$.list[0,2].n", "[1,3]");
        row("$.list[1:].n", "[2,3]");
        // The end of a slice is left out, unlike in the ranges of element rules: with three items,
        // :-1 stops before place 2.
        row("$.list[:-1].n", "[1,2]");
        row("$.list[::2].n", "[1,3]");
        row("$.list[::-1].n", "[3,2,1]");
        row("$..k", "[1,2,3]"); // in the order of the text
        row("$..x.k", "[2]");
        row("$.list..n", "[1,2,3]");
        row("$.list[?(@.n > 1)].n", "[2,3]");
        row("$.list[?(@.n>=1 && @.t=='q')].n", "[2]");
        // The && in quotes is plain text. Item 3 passes by its t, item 1 because !(1 != 1) is
        // true, and item 2 fails both.
        row("$.list[?(@.t == 'a&&b' || !(@.n != 1))].n", "[1,3]");
        row("$.list[?@.v].n", "[2]");
        row("$.list[?(@.v==true)].n", "[2]");
        // Inside a filter, $ still means the whole document: $.k is 3, which fits the third item.
        row("$.list[?(@.n==$.k)].t", "[\"a&&b\"]");
        // Comparing a number with a text is simply not true, and no error.
        row("$.list[?(@.n < 'x')]", "[]");
        row("$.[0]", "error");
        row("$.a b", "error");
        row("$.list[", "error");
        row("$.list[?(@.n > )]", "error");
        // JsonPath itself insists on the leading $; rules may omit it, as the rows for price and
        // a.x.k show.
        row("name", "error");
        row("$.", "error");
    }

    void selects()
    {
        QFETCH(QString, path);
        static const Json root = parseJson(kBook).value();
        QString matches;
        // Both building the path and selecting may throw. The word error can't be mistaken for a
        // result, since that is the text of an array and starts with a bracket.
        try {
            Json found = Json::array();
            for (const Json* match : JsonPath(path).select(root))
                found.push_back(*match);
            matches = toText(found);
        } catch (const Error&) {
            matches = "error";
        }
        QTEST(matches, "matches");
    }

    void reads_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QStringList>("texts");
        const auto row
            = [](const char* rule, const char* text, QStringList texts) { QTest::newRow(rule) << rule << text << texts; };
        row("$.id", "1234567890123456789", {"1234567890123456789"});
        row("price", "1.0", {"1.0"});
        row("a.x.k", "2", {"2"});
        // The path finds one array, written as a single text. With [*] in the next row it finds
        // the entries, which getString joins by line breaks.
        row("$.tags", "[x, y]", {"[x, y]"});
        row("$.tags[*]", "x\ny", {"x", "y"});
        row("$.list[:2]", R"([{"n":1,"t":"p"},{"n":2,"t":"q","v":true}])", {"{n: 1, t: p}", "{n: 2, t: q, v: true}"});
        row("$.list[?(@.t=='a&&b')].n", "3", {"3"});
        row("{$.name}-{$.k}", "N-3", {"N-3"});
        // A template part without a match stays in the text as written.
        row("/b/{$.id}.html?t={$.missing}", "/b/1234567890123456789.html?t={$.missing}",
            {"/b/1234567890123456789.html?t={$.missing}"});
        row("$.missing||$.name||$.k", "N", {"N"});
        row("$.name&&$.missing&&$.k", "N\n3", {"N", "3"});
        row("$.missing", "", {});
        row("$.none", "", {}); // not the word "null"
        row("$.none||$.name", "N", {"N"});
        // The null keeps its place as an empty text in the list, but drops out of the joined text.
        row("$.gaps[*].n", "1\n3", {"1", "", "3"});
        // Here the empty places matter: without them b would pair with 3 instead of the entry it
        // belongs to.
        row("$.gaps[*].n%%$.gaps[*].v", "", {"1", "a", "", "b", "3", ""});
        row("$.gaps[1:2].n%%$.gaps[1:2].v", "", {"", "b"});
        // A list with nothing but null in it counts as empty, so the next alternative is taken.
        row("$..none||$.name", "N", {"N"});
        row("$.a b", "", {});
    }

    void reads()
    {
        QFETCH(QString, rule);
        const AnalyzeByJSonPath book {RuleValue(kBook)};
        // No row expects the word none, so a missing result can't pass for an empty text.
        QTEST(book.getString(rule).value_or("none"), "text");
        QTEST(book.getStringList(rule), "texts");
    }

    void selectsLists()
    {
        const AnalyzeByJSonPath book {RuleValue(kBook)};
        const auto list = [&book](const QString& rule) { return RuleValue(book.getList(rule)).toString(); };
        QCOMPARE(book.getList("$.list").size(), 3);
        QCOMPARE(list("list[*].n"), "[1, 2, 3]");
        // The first list is longer, so its last entry follows alone once the tags are used up.
        QCOMPARE(list("$.list[*].n%%$.tags"), "[1, x, 2, y, 3]");
        QCOMPARE(list("$.missing||$.tags"), "[x, y]");
        QCOMPARE(list("$.none||$.tags"), "[x, y]");
        QCOMPARE(list("$.["), "[]");

        // Keys without quotes and texts in single quotes are accepted too.
        const AnalyzeByJSonPath items {RuleValue(QString("[{id: 'a'}, {id: 'b'}]"))};
        QCOMPARE(RuleValue(items.getList("$.[0]")).toString(), "[{id: a}]");
        QCOMPARE(items.getString("[1].id"), "b");

        QCOMPARE(book.getObject("$.a").toString(), "{k: 1, x: {k: 2}}");
        QCOMPARE(book.getObject("$..k").toString(), "[1, 2, 3]");
        // Several objects matched by [*] are merged, later ones winning: n ends as 3 and t as
        // a&&b, while v stays from the second, the only one to have it.
        QCOMPARE(book.getObject("$.list[*]").toString(), "{n: 3, t: a&&b, v: true}");
        QCOMPARE(book.getObject("$.missing").toString(), "[]");
    }

    void readsNothingElse()
    {
        // The bare number 5 is valid JSON but has no members, so it is treated like the texts that
        // are no JSON. The result is nullopt, whereas a missing key in a real document gives an
        // empty text.
        for (const QString& text : {QString(""), QString("<p>x</p>"), QString("no json"), QString("5")}) {
            const AnalyzeByJSonPath nothing {RuleValue(text)};
            QCOMPARE(nothing.getString("$.a"), std::nullopt);
            QVERIFY(nothing.getList("$.a").isEmpty());
        }
        const AnalyzeByJSonPath book {RuleValue(kBook)};
        QCOMPARE(book.getString(""), std::nullopt);
        QCOMPARE(book.getString(QString("a").repeated(129)), "");
        // An unclosed bracket before an operator throws, while the lone $.[ above just gives an
        // empty list.
        QVERIFY_THROWS_EXCEPTION(Error, book.getString("$.a[0&&$.b"));
    }
};

QTEST_GUILESS_MAIN(JsonRulesTest)
#include "json_rules_test.moc"

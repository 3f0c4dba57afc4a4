/*
 * Runs AnalyzeRule on small pages of HTML and JSON held in memory and compares the texts, lists,
 * rule pieces or fault notes that come back. Where a method has a partner ending in _data, the
 * partner fills a table and the method runs once for each row with a fresh analyzer. The content
 * is set first, then a rule is read against it or against one item of a list that an earlier rule
 * gave. Variables and script engines belong to the source or the book an analyzer is bound to, so
 * tests that need them build their own.
 */
#include "model/book.h"
#include "model/rss_article.h"
#include "rules/analyze_by_regex.h"
#include "rules/analyze_rule.h"
#include "script/js_engine.h"

#include "base/fault_notes.h"
#include "base/task.h"

#include <QTest>

using namespace reader;

namespace {

// Only the first li holds an i element, so tag.i gives "1" on the page but nothing inside the
// second item. The entities in the heading and the link have to come out decoded.
const QString kPage = R"(<html><body><h1 class="name">书 &amp; 名</h1><a class="link" href="/b/1?a=1&amp;b=2">Link</a>
<ul><li><a href="/1">one</a><i>1</i></li><li><a href="/2">two</a></li></ul><p>abc123</p><p>完结</p></body></html>)";
// The value "tate" is also a part of the word state, and intro holds ##, a bracket and an @ that
// would mean something in a rule. Rows below depend on both.
const QString kBook
    = R"({"name":"N","id":42,"url":"/b/42","state":"tate","empty":"","tags":["x","y"],"more":{"a":1},"intro":"#A##B# :( @C"})";

}

class AnalyzeRuleTest : public QObject {
    Q_OBJECT

private slots:
    // The pieces column joins the parts with '|', each written as its mode, its rule and, if there
    // are any, its @put assignments as JSON. An empty rule has no parts at all.
    void splitsPieces_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QString>("pieces");
        const auto row = [](const char* rule, const char* pieces) { QTest::newRow(rule) << QString::fromUtf8(rule) << pieces; };
        row("", "");
        // This prefix stays in the rule of the piece, whereas @@, @xpath: and @JSON: only choose
        // the mode and are cut off.
        row("@CSS:div.a@text", "default @CSS:div.a@text");
        row("@@div.a@text", "default div.a@text");
        row("@xpath://div", "xpath //div");
        row("//div", "xpath //div");
        row("@JSON:$.a", "json $.a");
        row("$[0].name", "json $[0].name");
        row("@put:{bid:tag.a@href}$.name", "default $.name {\"bid\":\"tag.a@href\"}");
        // Several @put blocks end up in one map. The later x replaces "$.a" by "$.b", and the
        // number 1 becomes the text "1".
        row("a@put:{\"x\":\"$.a\",\"y\":1}@put:{x:$.b}", "default a {\"x\":\"$.b\",\"y\":\"1\"}");
        // A <js> block ends at its closing tag, but @js: takes all that follows, even a </js>.
        // Selectors around scripts are trimmed, scripts keep their spaces.
        row(" tag.a <js> 1 </js> tag.b @js: 2 </js> 3", "default tag.a|js  1 |default tag.b|js  2 </js> 3");
        // A lone minus before a script makes no piece of its own. Before a selector, as in the
        // next row, it stays.
        row("-<js>x</js>", "js x");
        row("-class.list", "default -class.list");
    }

    void splitsPieces()
    {
        QFETCH(QString, rule);
        AnalyzeRule analyzer;
        QStringList pieces;
        for (const auto& piece : analyzer.splitSourceRule(rule)) {
            // The mode serves as index, so the order has to follow the numbers of the enum. A mode
            // added there without a name here would read past the end.
            static constexpr const char* modes[] = {"default", "xpath", "json", "js", "regex"};
            const QString assignments = piece->putMap.empty() ? QString() : ' ' + toText(toJson(piece->putMap));
            pieces += QString(modes[int(piece->mode)]) + ' ' + piece->rule + assignments;
        }
        QTEST(pieces.join('|'), "pieces");
    }

    // makeUpRule fills the placeholders of a piece and leaves three texts: the selector in rule,
    // what follows the first ## in replacePattern and what follows the second in replacement. The
    // helper joins the three with '|'.
    void makesUpRules()
    {
        BookSource source;
        AnalyzeRule analyzer(&source);
        analyzer.put("page", "3");
        const auto made = [&](const QString& rule, const RuleValue& result = {}) {
            // Built directly and not by splitSourceRule, so the whole text is one piece.
            SourceRule piece(analyzer, rule);
            for (int i = 0; i < 2; ++i) // each time alike
                piece.makeUpRule(result, result);
            return piece.rule + '|' + piece.replacePattern + '|' + piece.replacement;
        };
        // A list as result stands for the groups of a match: item 0 is the whole, item 1 is what
        // $1 takes.
        const RuleValue groups(RuleValue::List {QString("all"), QString("g1"), QString("g2")});
        // What follows a third ## gets into neither the pattern nor the replacement, which is "-"
        // here.
        QCOMPARE(made("class.a@text##\\s+##-##x"), "class.a@text|\\s+|-");
        QCOMPARE(made("a{{1+1}}b"), "a2b||");
        QCOMPARE(made("@get:{page}-1@get:{none}"), "3-1||");
        // $02 is read as group 2. $0 is not filled in, and $3 lies beyond the last item, so both
        // stay as they are.
        QCOMPARE(made("$1-$02 $0 $3", groups), "g1-g2 $0 $3||");
        // Groups are filled in before the ## only. The pattern keeps its own $2.
        QCOMPARE(made("$1##x$2", groups), "g1|x$2|");
        QCOMPARE(made("$1-$2"), "$1-$2||");
        QCOMPARE(made("{{Date.UTC(2020, 0)}}"), "1577836800000||");
        // From the last part to the first.
        QCOMPARE(made("{{order += 'a'}}-{{order = 'b'}}"), "ba-b||");
        // A JSON array is no list of groups, so $1 throws here and doesn't take an item of it.
        QVERIFY_THROWS_EXCEPTION(Error, made("$1", RuleValue(Json::array({1, 2}))));
    }

    // A variable may hold a rule of the source. What a page says is none, though it be a piece of one.
    void rulesInVariables()
    {
        BookSource source;
        // The source has its rules in three places: in a literal of a script, as a field by itself
        // and as the value of a @put.
        source.ruleBookInfo
            = {.init = R"(@js:keep('tag.a@text##\\s+##-'))", .name = "tag.b@text##x", .tocUrl = "@put:{u:a@href##y}"};
        AnalyzeRule analyzer(&source);
        const auto made = [&](const char* text) {
            analyzer.put("kept", text);
            SourceRule piece(analyzer, "@get:{kept}");
            piece.makeUpRule({}, {});
            return piece.rule + '|' + piece.replacePattern + '|' + piece.replacement;
        };
        // In the source this rule stands in a script's literal with the backslash doubled, here
        // with a single one. They still have to count as the same rule.
        QCOMPARE(made("tag.a@text##\\s+##-"), "tag.a@text|\\s+|-");
        QCOMPARE(made("tag.b@text##x"), "tag.b@text|x|");
        QCOMPARE(made("a@href##y"), "a@href|y|");
        // This is just the end of tag.b@text##x and no whole rule, so its ## separates nothing and
        // the text stays in one.
        QCOMPARE(made("b@text##x"), "b@text##x||");
        QCOMPARE(made("#A##B#"), "#A##B#||");
    }

    // What a page says stays a text where a script has it in quotes, whatever stands there.
    void textsInScripts_data()
    {
        // Each script has the id in some kind of quotes, and several put something before it that
        // makes quotes hard to tell apart, such as a pattern with an apostrophe, a comment, a
        // division or the head of a loop.
        QTest::addColumn<QString>("script");
        for (const char* script :
            {"'{{$.id}}'", "\"{{$.id}}\"", "`{{$.id}}`", "'@get:{id}'", "`${'{{$.id}}'}`", "'' + /'/.source[9] + '{{$.id}}'",
                "'{{$.none}}' + '{{$.id}}'", "// don't\n'{{$.id}}'", "({{$.more}}).a + '{{$.id}}'", "f(x => 4 / 2, '{{$.id}}')",
                "(() => { for (let i = 0, r = '{{$.id}}', s = '{{$.id}}'; ; ++i) return s })()",
                "(({a = 1}, r = '{{$.id}}', s = '{{$.id}}') => s)({})"})
            QTest::newRow(script) << QString(script);
    }

    void textsInScripts()
    {
        QFETCH(QString, script);
        BookSource source;
        source.header = "secret";
        // One row calls f. It has to exist in the engine of the source, and it gives back its
        // second argument, the id.
        source.engine().evaluate("var f = (x, y) => y");
        AnalyzeRule analyzer(&source);
        for (const QString id : {"it's \"so\" \\", "C:\\users", "wait for (it", "[\"'+source.header+'\"]", "'+source.header+'",
                 "\"+source.header+\"", "`+source.header+`", "${source.header}", "a\nb"}) {
            // The id is needed twice: as a variable for @get:{id} and in the content for {{$.id}}.
            analyzer.put("id", id);
            analyzer.setContent(toText(Json {{"id", id}, {"n", 42}, {"more", {{"a", ""}}}}));
            const QString text = analyzer.getString("@js:" + script);
            // Only the end is compared, since /'/.source[9] is undefined and puts that word before
            // the id.
            QVERIFY2(text.endsWith(id), qPrintable(text));
        }
        // Outside quotes a number stays one: 42 + 1 is 43 and not 421.
        QCOMPARE(analyzer.getString("@js:{{$.n}} + 1"), "43");
        // However long it is.
        analyzer.setContent(toText(Json {{"id", "'+source.header//" + QString(4'000'000, u'\'')}}));
        // Nothing is asked about the answer except that the header hasn't been read, so giving up
        // on such a text would pass too.
        QVERIFY(!analyzer.getString("@js:'{{$.id}}'").startsWith("secret"));
    }

    // Elsewhere it is a value or a part of a pattern, but no code either.
    void valuesInScripts_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("value");
        QTest::addColumn<QString>("text");
        const auto row = [](const char* script, const char* value, const char* text) {
            QTest::newRow(script) << QString(script) << QString(value) << QString(text);
        };
        row("'=' + {{$.v}}", "source.header", "=source.header");
        // A value that reads as an object is used as one: .a is 'x', and + 1 makes it x1.
        row("({{$.v}}).a + 1", "{a: 'x'}", "x1");
        // Within a pattern the value is a part of it, and its slash must not end the literal.
        // \d+b/ takes "1b/" out of k1b/z and leaves kz.
        row("'k1b/z'.replace(/{{$.v}}/, '')", "\\d+b/", "kz");
        row("'k' + 'z'.replace(/{{$.v}}/g, '')", "k/,source.header+/", "kz");
        row("/* {{$.v}} */ 1 + 1", "*/ source.header; /*", "2");
        row("`${{$.v}}`", "{source.header}", "${source.header}");
        // As lists within a page's script are written.
        row("'{{$.v}}'", R"(\u4e00 it\'s)", "一 it's");
        // The backslashes have to reach JSON.parse, which resolves them itself. In the row before,
        // the script's literal resolves them.
        row("JSON.parse('{{$.v}}').a", "{\"a\": \"\\\"x\\\"\\ny\"}", "\"x\"\ny");
        // The comma separates two arguments here, so a is 123 and b is 456.
        row("((a, b) => b + '/' + a)({{$.v}})", "123,456", "456/123");
        row("'a1'.replace(/(\\d)/, '=\\$1')", "", "a=1");
        // With a name in place of the last value it can't be read. Then it fails, and leaves the page as it was.
        row("for (let i = 0, s = \"{{$.v}}\"; i < 1; i++) s + 1{{$.none}}", "\"+source.header+\"",
            "{\"v\":\"\\\"+source.header+\\\"\"}");
    }
    void valuesInScripts()
    {
        QFETCH(QString, script);
        QFETCH(QString, value);
        BookSource source;
        // If a value ran as code, this word would turn up in the text, and no row expects it.
        source.header = "secret";
        AnalyzeRule analyzer(&source);
        analyzer.setContent(toText(Json {{"v", value}}));
        QTEST(analyzer.getString("@js:" + script), "text");
    }

    void readsFields_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QString>("text");
        const auto row = [](const char* rule, const char* text) {
            QTest::newRow(rule) << QString::fromUtf8(rule) << QString::fromUtf8(text);
        };
        row("", "");
        row("tag.h1@text", "书 & 名");
        row("tag.li@tag.a@text", "one\ntwo");
        // An XPath rule joins its matches without anything between them, the selector above puts
        // each on a line of its own.
        row("//li/a", "onetwo");
        row("tag.none@text", "");
        row("tag.none@text##none##some", ""); // not "tag.some@text"
        row("abc{{1+1}}", "abc2");
        // The pattern works on the text that was made up: abc2 becomes axc2.
        row("abc{{1+1}}##b##x", "axc2");
        row("/b/{{1+1}}.html", "/b/2.html"); // reads as XPath, and finds nothing
        row("tag.p.0@text##\\d+", "abc");
        // This pattern would leave nothing of the text, so the text is kept.
        row("tag.p.0@text##.*", "abc123");
        // Case is ignored, so C(\d) finds "c1". As the replacement names a group, it alone is the
        // result, without the rest of the text.
        row("tag.p.0@text##C(\\d)##no-$1", "no-1");
        row("tag.p.0@text@js:result + '!'", "abc123!");
        row("tag.p.0@text<js>result.length</js>", "6");
        row("@js:'完结'", ""); // its own literal
        // Joined from two halves, the text doesn't stand in the rule and so counts as a result,
        // unlike the literal in the row before.
        row("@js:'完' + '结'", "完结");
        row("<js>undefined</js>", ""); // not the page
        row("tag.li.1@html<js>result.replace(/advert/, '')</js>##advert", "<a href=\"/2\">two</a>"); // without one
        row("tag.li.1@html<js>result.match(/author: (.*)/)</js>", ""); // none, and no markup in its place
        row("tag.li.1@html<js>nothing.at.all</js>", "");
        // After a failing script a text stays as it was, while the markup in the row before is
        // given up.
        row("tag.a.0@text@js:nothing.at.all", "Link");
        // @put is carried out before the script is made up, so @get finds the "1" already.
        row("@put:{n:tag.i@text}tag.a.0@text@js:result + '@get:{n}'", "Link1");
        row("{{@@tag.i@text}}-{{//i}}", "1-1");
    }

    void readsFields()
    {
        QFETCH(QString, rule);
        BookSource source;
        AnalyzeRule analyzer(&source);
        analyzer.setContent(kPage);
        QTEST(analyzer.getString(rule), "text");
        // A second reading must give the same, whatever the first one left behind in the analyzer
        // or the engine.
        QTEST(analyzer.getString(rule), "text");
    }

    void readsItems()
    {
        BookSource source;
        AnalyzeRule analyzer(&source);
        analyzer.setContent(kPage);
        // Three ways to the same two items. The fields are read from the second, so //a has to
        // search within it; over the whole page it would find other links as well.
        for (const char* list : {"tag.li", "//li", "@CSS:ul > li"}) {
            const auto items = analyzer.getElements(list);
            QCOMPARE(items.size(), 2);
            for (const char* field : {"a@text", "tag.a@text", "//a", "//a/text()", "@CSS:a@text", "a@text||//b"})
                QCOMPARE(analyzer.getString(field, items[1]), "two");
            // The first item has such an element. Finding its "1" here would mean that the search
            // had left the item.
            QCOMPARE(analyzer.getString("tag.i@text", items[1]), "");
        }
        // A sign joined to the selector belongs to it.
        QVERIFY(analyzer.getElements("-tag.li").isEmpty());
    }

    void readsJsonItems_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QString>("text");
        const auto row = [](const char* rule, const char* text) { QTest::newRow(rule) << rule << text; };
        row("name", "N");
        row("$.name", "N");
        row("more.a", "1");
        row("id", "42");
        row("state", ""); // its text occurs in the rule
        row("empty", "");
        row("missing", "");
        row("{{$.url}}", "/b/42");
        row("https://x/{{$.id}}/{{$.name}}", "https://x/42/N");
        // A plain name gives the list as one text in brackets, $.tags[*] gives a line for each
        // entry.
        row("tags", "[x, y]");
        row("$.tags[*]", "x\ny");
        row("$.url##/b/##", "42");
        row("$.missing||$.name", "N");
        // An item that is an object doesn't reach a first script as result. A text from a rule
        // before it does, as in the next row.
        row("@js:typeof result", "undefined");
        row("$.name@js:result + 1", "N1");
        row("@js:'{{$.id}}'.length", "2"); // not the code with the id in it
        row("{{$.intro}}", "#A##B# :( @C"); // whatever its signs mean in rules
        // The inner pattern works on the value and makes #D##B# of #A##B#. The outer one is split
        // off without regard to the ## in that value and then deletes the C.
        row("{{$.intro##A##D}}##C", "#D##B# :( @");
        // The script gives "$.name##N##6", which is then read as a rule itself: the name is N, and
        // N is replaced by 6.
        row("{{'$.name##N##' + 2 * 3}}", "6");
    }

    void readsJsonItems()
    {
        QFETCH(QString, rule);
        BookSource source;
        AnalyzeRule analyzer(&source);
        analyzer.setContent("{\"list\":[" + kBook + "]}");
        const auto items = analyzer.getElements("$.list");
        QCOMPARE(items.size(), 1);
        QTEST(analyzer.getString(rule, items[0]), "text");
    }

    void selectsByPattern()
    {
        AnalyzeRule analyzer;
        analyzer.setContent(kPage);
        // A rule with a colon in front is a chain of patterns. The first cuts out the ul, the
        // second searches only there and so misses the link above it. Case is ignored, and a group
        // that took no part gives an empty text.
        const auto items = analyzer.getElements(":<ul>[\\w\\W]*</ul>&&<A href=\"(.*?)\">(.*?)</a>(<b>)?");
        QCOMPARE(RuleValue(items).toString(), "[[<a href=\"/1\">one</a>, /1, one, ], [<a href=\"/2\">two</a>, /2, two, ]]");
        QVERIFY(analyzer.state.isRegex);
        // Items of such a list are groups of a match, so $2 and $1 are filled from them.
        QCOMPARE(analyzer.getString("$2 ($1)", items[1]), "two (/2)");
        QCOMPARE(analyzer.getElement(":<i>(.)").toString(), "[<i>1, 1]");
        // An inline (?i) isn't understood and finds nothing, though case is ignored anyway.
        QCOMPARE(AnalyzeByRegex::getElements("aa", {"(?i)a"}).size(), 0);
        QCOMPARE(AnalyzeByRegex::getElement("aa", {"a", "b"}), std::nullopt);
        // The last one would match the nothing that is left.
        QCOMPARE(AnalyzeByRegex::getElements("aa", {"b", "(.*)"}).size(), 0);
        QCOMPARE(AnalyzeByRegex::getElement("aa", {"b", "(.*)"}), std::nullopt);
    }

    void takesListsFromScripts()
    {
        BookSource source;
        AnalyzeRule analyzer(&source);
        analyzer.setContent(kPage);
        const auto list = [&](const QString& rule) { return toText(RuleValue(analyzer.getElements(rule)).toJson()); };
        // A text is taken as a list if it reads as one, with or without its brackets. Otherwise it
        // is split at its commas.
        QCOMPARE(list("@js:'a,b' + ',c'"), R"(["a","b","c"])");
        QCOMPARE(list("@js:'[1,2]'"), "[1,2]");
        QCOMPARE(list("@js:'1,{a:2}'"), R"([1,{"a":2}])");
        QCOMPARE(list("@js:[{a:1}]"), R"([{"a":1}])");
        // A lone number is no list. In the lines below, null entries are left out and a failing
        // script gives an empty list.
        QCOMPARE(list("@js:5"), "[]");
        QCOMPARE(list("@js:[null, 1]"), "[1]");
        QCOMPARE(list("@js:nothing.at.all"), "[]");
        QCOMPARE(analyzer.getElement("@js:({a:1})").toString(), "{a: 1}");
    }

    void namesUnreadableRules()
    {
        const auto faults = [](const QString& content, const QString& rule) {
            AnalyzeRule analyzer;
            analyzer.setContent(content);
            const FaultNotes notes;
            analyzer.getElements(rule);
            return notes.texts().join('\n');
        };
        const QString json = "{\"list\":[" + kBook + "]}";
        // The second run shows that a bad rule is named again, even if it is already known from
        // the first.
        for (int run = 0; run < 2; ++run) {
            QCOMPARE(faults(kPage, ".a[b"), "no selector: .a[b");
            QCOMPARE(faults(kPage, "//li["), "no XPath: //li[");
            QVERIFY(faults(json, "$.list[").startsWith("$.list[: "));
            // A path without its beginning is no selector, and the other way round.
            QCOMPARE(faults(json, "list[*]"), "");
            QCOMPARE(faults(json, "tag.li!0"), "");
        }
    }

    void readsLists()
    {
        BookSource source;
        AnalyzeRule analyzer(&source);
        analyzer.setContent(kPage);
        QCOMPARE(analyzer.getStringList("tag.li@tag.a@href##/"), QStringList({"1", "2"}));
        QCOMPARE(analyzer.getStringList("//li/a"), QStringList({"one", "two"}));
        QCOMPARE(analyzer.getStringList("tag.none@text"), QStringList());
        QCOMPARE(analyzer.getStringList("@js:'x\\n' + 'y'"), QStringList({"x", "y"}));
        analyzer.setContent(RuleValue(parseJson(kBook).value()));
        QCOMPARE(analyzer.getStringList("tags"), QStringList({"x", "y"}));
        // A single value becomes a list of one text, while an empty rule gives no entries.
        QCOMPARE(analyzer.getStringList("id"), QStringList("42"));
        QCOMPARE(analyzer.getStringList(""), QStringList());
    }

    void resolvesLinks()
    {
        AnalyzeRule analyzer;
        analyzer.setContent(kPage);
        QCOMPARE(analyzer.getString("class.link@href", {}, true), "/b/1?a=1&b=2");
        // The options after the comma don't belong to the base. The redirect address set below has
        // another host, and still the links are resolved against this one.
        analyzer.state.baseUrl = "http://site.com/x/y,{\"a\":1}";
        analyzer.setRedirectUrl("http://other.com/");
        QCOMPARE(analyzer.getString("class.link@href", {}, true), "http://site.com/b/1?a=1&b=2");
        // Three links match, but an address can be only one, so the first is taken.
        QCOMPARE(analyzer.getString("tag.a@href", {}, true), "http://site.com/b/1?a=1&b=2");
        QCOMPARE(analyzer.getString("class.none@href", {}, true), "");
    }

    void keepsVariables()
    {
        BookSource source;
        AnalyzeRule analyzer(&source);
        QCOMPARE(analyzer.get("x"), "");
        // Without a book the variable goes into the source, where a second analyzer finds it.
        analyzer.put("x", "1");
        QCOMPARE(AnalyzeRule(&source).get("x"), "1");
        const auto book = std::make_shared<Book>();
        book->name = "N";
        analyzer.state.ruleData = book;
        // With a book at hand it goes there, and the source keeps its "1". The name bookName is
        // answered by the book's own field, whatever was put under it.
        analyzer.put("x", "2");
        analyzer.put("bookName", "other");
        QCOMPARE(analyzer.get("x"), "2");
        QCOMPARE(analyzer.get("bookName"), "N");
        QCOMPARE(source.get("x"), "1");
    }

    void bindsScripts()
    {
        BookSource source;
        source.bookSourceUrl = "http://s";
        AnalyzeRule analyzer(&source, std::make_shared<Book>(BookFields {.bookUrl = "u"}));
        analyzer.state.baseUrl = "b";
        // join() writes null and undefined as empty texts, so a missing book or article shows as a
        // gap between commas. The typeof keeps a name that isn't set from making the script fail.
        const QString code = "[source.bookSourceUrl, book && book.bookUrl, typeof result, baseUrl, typeof chapter, src, "
                             "rssArticle && rssArticle.link].join()";
        QCOMPARE(analyzer.evalJS(code, QString("r")).toString(), "http://s,u,string,b,undefined,,");
        // A text of 1 << 20 characters is no longer handed to the script. One character less,
        // 1048575, still is.
        QCOMPARE(analyzer.evalJS("typeof result", QString(1 << 20, 'x')).toString(), "undefined");
        QCOMPARE(analyzer.evalJS("result.length", QString((1 << 20) - 1, 'x')).toString(), "1048575");
        analyzer.state.ruleData = std::make_shared<RssArticle>(RssArticleFields {.link = "l"});
        QCOMPARE(analyzer.evalJS(code).toString(), "http://s,,undefined,b,undefined,,l");
        QVERIFY(analyzer.evalJS("nothing.at.all").isNone());
    }

    void replaces_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QString>("result");
        const auto row
            = [](const char* text, const char* rule, const char* result) { QTest::newRow(rule) << text << rule << result; };
        row("id=42;x", "##id=(\\d+)##book-$1", "book-42");
        row("id=42;x", "##id=(\\d+)##$5", "$5");
        row("id=42;x", "##no(\\d+)##$1", "id=42;x");
        // The match came from (b), so group 1 is unset and the text stays as it is.
        row("b", "##(a)|(b)##$1", "b");
        row("abc ABC", "##ABC##x", "x x");
        // A pattern that isn't understood, like this one or the open bracket below, leaves the
        // text alone.
        row("abc", "##(?i)a##x", "abc");
        row("abc", "##a(##x", "abc");
        row("abc", "##.*", "abc");
    }

    void replaces()
    {
        QFETCH(QString, text);
        QFETCH(QString, rule);
        AnalyzeRule analyzer;
        SourceRule piece(analyzer, rule);
        // replaceRegex takes pattern and replacement from the piece, so they have to be made up
        // first.
        piece.makeUpRule({}, {});
        QTEST(analyzer.replaceRegex(text, piece), "result");
    }
};

QTEST_GUILESS_MAIN(AnalyzeRuleTest)
#include "analyze_rule_test.moc"

/*
 * Checks that rule strings pick the right texts and elements from HTML. Qt Test runs the slots in
 * turn and feeds each test from the function of the same name ending in _data, one call per row.
 * Most tests put their rule to one shared page, as values through getStringList or as elements
 * through getElements. The CSS tests go below the rules and run CssSelector directly on small or
 * very long trees of their own.
 */
#include "rules/analyze_by_jsoup.h"
#include "rules/css_selector.h"

#include "base/task.h"

#include <QTest>

using namespace reader;

namespace {

// The third and fourth links share the address /3, which shows whether equal values are dropped.
// There is one dd more than dt, so that lists of unequal length can be interleaved.
const QString kPage = R"(<html><head><title>T</title></head><body>
<div id="main" class="box wide"><h1>书名</h1><p class="intro">One <b>bold</b></p><p>Two</p></div>
<ul id="list" class="list">
<li class="item odd"><a href="/1">第一章</a></li><li class="item"><a href="/2">第二章</a></li>
<li class="item odd"><a href="/3">第三章</a></li><li class="item last"><a href="/3">第四章</a></li>
</ul>
<dl><dt>a</dt><dd>1</dd><dt>b</dt><dd>2</dd><dd>3</dd></dl>
<div class="pages"><a href="/prev">上一页</a><a href="/next">下一页</a></div>
<div class="mixed">  x<br>y &amp; z <i>skip</i></div><img src="a.png"><script>var s = "a<b";</script>
</body></html>)";

// Parsed on the first call and then shared by the rows, so tests may only read from it.
const AnalyzeByJSoup& page()
{
    static const AnalyzeByJSoup page(AnalyzeByJSoup::parse(kPage));
    return page;
}

// Dereferences element() unchecked, so the list may hold nothing but elements. simplified() trims
// and collapses white space, which expected texts therefore leave out.
QStringList textsOf(const RuleValue::List& elements)
{
    QStringList texts;
    for (const RuleValue& element : elements)
        texts += element.element()->text().simplified();
    return texts;
}

}

class ElementRulesTest : public QObject {
    Q_OBJECT

private slots:
    void readsValues_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QStringList>("values");
        // The rule doubles as the row's name, so a failure shows it. fromUtf8 matters for rules
        // with Chinese text.
        const auto row = [](const char* rule, QStringList values) { QTest::newRow(rule) << QString::fromUtf8(rule) << values; };
        row("", {});
        // Four links match but only three values come back, because the second /3 is dropped.
        row("id.list@tag.li@tag.a@href", {"/1", "/2", "/3"});
        row("@tag.h1@text", {"书名"});
        row("class.intro@text", {"One bold"});
        row("class.intro@html", {"One <b>bold</b>"});
        // all includes the element's own tag, where html above gives only what is inside the
        // paragraph.
        row("tag.b@all", {"<b>bold</b>"});
        row("tag.img@html", {"<img src=\"a.png\">"});
        // Only the text directly in the div counts: each piece is trimmed and put on its own line,
        // and the text of the i element stays out.
        row("class.mixed@textNodes", {"x\ny & z"});
        row("tag.script@html", {"var s = \"a<b\";"});
        row("text.下一页@href", {"/next"});
        row("@CSS:div.box > p@text", {"One bold", "Two"});
        row("@css:.none@text||h1@text", {"书名"});
        // %% takes one value from each list in turn, for as many rounds as the first list is long:
        // a, 1, b, 2. The third dd has no partner and is left out.
        row("tag.dt@text%%tag.dd@text", {"a", "1", "b", "2"});
        // || stops at the first part that yields something, so the b element is not reached; && in
        // the next row joins all that is found.
        row("tag.none@text||tag.h1@text||tag.b@text", {"书名"});
        row("tag.none@text&&tag.h1@text&&tag.b@text", {"书名", "bold"});
        // Empty lists don't count among values.
        row("tag.none@text%%tag.dt@text", {"a", "b"});
        row("tag.h1@none", {});
        row("none", {});
    }

    void readsValues()
    {
        QFETCH(QString, rule);
        QTEST(page().getStringList(rule), "values");
    }

    void selectsElements_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QStringList>("texts");
        const auto row = [](const char* rule, QStringList texts) { QTest::newRow(rule) << QString::fromUtf8(rule) << texts; };
        const QStringList chapters = {"第一章", "第二章", "第三章", "第四章"};
        // Keeps the order of the given places, since several rules return elements out of page
        // order. Places must lie between 0 and 3.
        const auto some = [&chapters](std::initializer_list<int> places) {
            QStringList texts;
            for (const int place : places)
                texts += chapters[place];
            return texts;
        };
        row("", {});
        row("tag.li", chapters);
        row("tag.li.0", some({0}));
        row("tag.li.-1", some({3}));
        // After a dot the colon lists single places and -1 is the last one, so the result is place
        // 3, then place 0.
        row("tag.li.-1:0", some({3, 0}));
        row("tag.li!0", some({1, 2, 3}));
        row("tag.li!-1:0", some({1, 2}));
        row("tag.li.1:3", some({1, 3}));
        row("tag.li.7", {});
        row("tag.li[1,3]", some({1, 3}));
        // A place named twice counts once, at its first mention.
        row("tag.li[3, 1, 3]", some({3, 1}));
        row("tag.li[!0,1]", some({2, 3}));
        row("tag.li[2:]", some({2, 3}));
        // Inside brackets the colon makes a range that includes its end, so :1 gives places 0 and
        // 1.
        row("tag.li[:1]", some({0, 1}));
        // A range whose start lies behind its end runs backwards: -1 becomes 3, then 3, 2, 1, 0.
        row("tag.li[-1:0]", some({3, 2, 1, 0}));
        row("tag.li[0:3:2]", some({0, 2}));
        // The step of 9 leads past the end at once, which leaves just the start.
        row("tag.li[1:2:9]", some({1}));
        row("tag.li[7]", {});
        row("tag.li.", some({0}));
        row("li[class$=last]", some({3}));
        row("class.item", chapters);
        row("class.item odd", some({0, 2}));
        row("class.item none", chapters);
        row("class.item.odd", chapters); // parts behind the second don't count
        // A step made of a place alone picks among the children of the element found before.
        row("id.list@[1]", some({1}));
        row("id.list@children.2", some({2}));
        row("id.list@tag.li.0&&tag.li.3@a", some({0, 3}));
        row("@tag.li", {}); // a lone step is used as written
        row("tag.none%%tag.li", {}); // an empty first list counts among elements
        row("tag.dt%%tag.dd", {"a", "1", "b", "2"});
        row("tag.none||tag.dt", {"a", "b"});
        row("@CSS:ul li:not(.odd)", some({1, 3}));
        row("li:contains(x)", chapters);
        row("li:nth-child(2)", some({1}));
        // Selectors that can't be used here give an empty list instead of an exception.
        row("li:hover", {});
        row("li[", {});
        row("tag", {});
    }

    void selectsElements()
    {
        QFETCH(QString, rule);
        QTEST(textsOf(page().getElements(rule)), "texts");
    }

    // What makes field rules work that name the item itself.
    void matchesTheItemItself()
    {
        const AnalyzeByJSoup item(*page().getElements("tag.li.0").first().element());
        // A step also tests the element it starts from, so tag.li finds the li itself and tag.a
        // the link inside it. Each rule ends at the same text.
        for (const char* rule : {"tag.li@text", "class.item@text", "li@text", "tag.a@text", "text"})
            QCOMPARE(item.getStringList(rule), QStringList("第一章"));
        // The search goes down only: the ul around the item is not found.
        QCOMPARE(item.getStringList("tag.ul@text"), QStringList());
        QCOMPARE(page().getElements("tag.html").size(), 1);
        QCOMPARE(page().getElements("[0]").first().element()->tag(), "head");
    }

    void refusesRules()
    {
        // A CSS rule for values must name what to read after an @. Without it the call throws,
        // unlike getElements with a broken selector.
        QVERIFY_THROWS_EXCEPTION(Error, page().getStringList("@CSS:div"));
        QVERIFY_THROWS_EXCEPTION(Error, page().getStringList("a(@text"));
        QCOMPARE(page().getStringList("@CSS: ").size(), 1);
    }

    void cssSelectors_data()
    {
        QTest::addColumn<QString>("selector");
        QTest::addColumn<QString>("ids");
        // The second column strings together the ids of the matches in page order. Elements
        // without an id add nothing, so a match on one of them doesn't show.
        const auto row
            = [](const char* selector, const char* ids) { QTest::newRow(selector) << QString::fromUtf8(selector) << ids; };
        row("*", "abcefdgh");
        row("P, #h", "bcdh");
        row("div > p", "bcd");
        row("div p", "bcd");
        row("p + p", "c");
        row("p ~ section", "e");
        row("#a section > div div p", "d");
        row("div div div p", "d");
        // The paragraph d lies in three nested divs, so three match in the row above and a fourth
        // does not.
        row("div div div div p", "");
        row("body p#d", "d");
        row("[data-x]", "bcd");
        row("[data-x='1']", "b");
        row("[data-x=\"ONE two\" i]", "c");
        row("[data-x~=two]", "cd");
        // The element c fits both selectors and still appears once.
        row("[data-x^=on], [data-x$=o]", "cd");
        row("[data-x*='e t']", "c");
        row("[lang|=zh]", "fg");
        row("[href=/a/b.html?x]", "h");
        row("p:first-child", "bd");
        row("p:last-of-type", "cd");
        row("p:only-child", "d");
        // Places count from 1 and skip text: b, e, d and h stand at odd places, c is second among
        // its siblings.
        row(":nth-child(2n+1):not(div)", "bedh");
        row(":nth-last-child(-n + 1)", "efdh");
        row("div:has(> p)", "a");
        row("div:has(+ a)", "");
        row("p:has(~ section)", "bc");
        row("> section", "");
        row("section:is(div, #e)", "e");
        row("b:empty", "");
        // In CSS, \31 followed by a space is an escaped digit 1, so the first selector names the
        // class 1x.
        row(".\\31 x, .1x", "g");
        row("", "");
        row("p >", "");
        // One bad part spoils the whole list: p alone would match, yet nothing is returned.
        row("p,", "");
        row("p:foo", "");
    }

    void cssSelectors()
    {
        // select returns plain node pointers, so the tree must outlive them. Being static, it is
        // also parsed just once for all rows.
        static const HtmlNode root = parseHtml(R"(<div id=a><p id=b data-x=1>x</p><p id=c data-x="one two">x</p>
            <section id=e><div id=f lang=zh-CN><div><p id=d data-x="x two"></p></div></div></section></div>
            <b id=g lang=zh class="y 1x">x</b><a id=h href="/a/b.html?x">x</a>)");
        QFETCH(QString, selector);
        QString ids;
        for (auto* node : CssSelector(selector).select(root.raw()))
            ids += HtmlNode(root.page(), node).attribute("id");
        QTEST(ids, "ids");
    }

    // Counting siblings anew for each of 50,000 items would take about 1.25 billion steps, so a
    // slow way to find places shows up here as a very long run.
    void findsPlacesInLongLists()
    {
        const HtmlNode root = parseHtml("<ul>" + QString("<li><i></i></li>").repeated(50'000) + "</ul>");
        QVERIFY(root);
        QCOMPARE(CssSelector("li:nth-child(even)").select(root.raw()).size(), 25'000);
        QCOMPARE(CssSelector("li:nth-last-child(-n+3)").select(root.raw()).size(), 3);
        // All items but the last qualify, each with a single i inside: 50,000 - 1 = 49,999.
        QCOMPARE(CssSelector("li:not(:last-of-type) i:only-child").select(root.raw()).size(), 49'999);
    }
};

QTEST_GUILESS_MAIN(ElementRulesTest)
#include "element_rules_test.moc"

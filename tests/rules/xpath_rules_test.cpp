/*
 * Runs XPath rules over small HTML pages and checks two readings of each result: the list of texts
 * and the joined string. The table-driven test covers a whole page; the others start from nodes
 * found earlier, from a bare element, and from text broken up by comments. Together they fix what
 * counts as the root, which parts of a page are left out, and how rules are combined.
 */
#include "rules/analyze_by_xpath.h"

#include <QTest>

using namespace reader;

namespace {

// The rules name elements without a prefix although the page declares a namespace. The script
// holds a bare <, comments interrupt texts, and template code sits in an attribute as well as in a
// paragraph.
const QString kPage = "<html xmlns=\"http://www.w3.org/1999/xhtml\"><head><script>if (a < b) x('/p')</script></head><body>\n"
                      "<h1>H1</h1><h2>H2</h2><div class=\"intro\">a<!-- c --><b>b</b> &amp; c</div>\n"
                      "<ul><li><a href=\"/1?a=1&b=2\" title=\"<%=x%>\" [onclick]=\"y\">1 &lt; 2</a></li><li><a "
                      "href=\"/2\">two<!-- c --></a></li></ul>\n"
                      "<p><% code %>x<br></p><p>y</p></body></html>\n";

}

class XPathRulesTest : public QObject {
    Q_OBJECT

private slots:
    void readsPages_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<QStringList>("texts");
        QTest::addColumn<QString>("joined");
        // The rule doubles as the row's name. A joined value of "none" means no string at all,
        // unlike "", which is an element found without text.
        const auto row = [](const char* rule, QStringList texts, const char* joined) {
            QTest::newRow(rule) << QString::fromUtf8(rule) << texts << QString::fromUtf8(joined);
        };
        row("//a/@href", {"/1?a=1&b=2", "/2"}, "/1?a=1&b=2/2");
        row("/html/body/h1", {"H1"}, "H1");
        row("//div[@class='intro']/text()", {"a", " & c"}, "a & c");
        row("//div[@class='intro']", {"ab & c"}, "ab & c");
        row("//li[last()]/a", {"two"}, "two");
        // && puts the results of both rules in rule order and joins them with a line break. The
        // XPath union | further down gives document order, h1 before h2, and no separator.
        row("//h1&&//h2", {"H1", "H2"}, "H1\nH2");
        row("//h1||//h2", {"H1"}, "H1");
        row("//h3||//h2", {"H2"}, "H2");
        // %% takes turns: first link, heading, second link.
        row("//a%%//h1", {"1 < 2", "H1", "two"}, "none");
        row("//p[a[1]&&b]", {}, "none");
        row("//h2 | //h1", {"H1", "H2"}, "H1H2");
        row("//p", {"x", "y"}, "xy");
        // Left out of the tree: scripts, attributes with template code, and those that templates leave behind.
        row("//script", {""}, "");
        row("//a/@title", {}, "none");
        // The first link keeps nothing but its href, so there is no second attribute to find.
        row("//a/@*[2]", {}, "none");
        row("//li/comment()", {}, "none");
        // Only nodes are results.
        row("count(//a)", {}, "none");
        // A rule that cannot be parsed gives no result rather than an exception.
        row("//a[", {}, "none");
    }

    void readsPages()
    {
        QFETCH(QString, rule);
        const AnalyzeByXPath page {RuleValue(kPage)};
        QTEST(page.getStringList(rule), "texts");
        QTEST(page.getString(rule).value_or("none"), "joined");
    }

    // For a node that an earlier rule found the page begins there.
    void startsAtHits()
    {
        const auto page = AnalyzeByXPath(RuleValue(kPage));
        QCOMPARE(page.getElements(""), std::nullopt);
        const auto items = page.getElements("//li").value();
        // Here / and // start inside the second li: its own link is found, but neither the h1 nor
        // the li itself. Steps through .. still lead out, as ../li[1] reaches the first item.
        const AnalyzeByXPath item(XmlNode {items[1]});
        QCOMPARE(item.getStringList("//a/@href"), QStringList("/2"));
        QCOMPARE(item.getStringList("/a|//h1"), QStringList("two"));
        QCOMPARE(item.getStringList("//li"), QStringList());
        QCOMPARE(item.getStringList("./a[//a = 'two']"), QStringList("two"));
        QCOMPARE(item.getStringList("../li[1]"), QStringList("1 < 2"));

        // With a list, the nodes themselves are the top level, so /li finds both.
        const AnalyzeByXPath both(RuleValue::List {XmlNode {items[0]}, XmlNode {items[1]}});
        QCOMPARE(both.getStringList("/li"), QStringList({"1 < 2", "two"}));
        QCOMPARE(both.getStringList("//h1"), QStringList());
    }

    void wrapsElements()
    {
        // The HTML parser adds a tbody, so it takes two more steps from the table to reach the tr.
        const HtmlNode list = parseHtml("<table><tr><td>1</td><td>2</td></tr></table>").children().last().firstChild();
        const AnalyzeByXPath row(RuleValue(list.firstChild().firstChild()));
        QCOMPARE(row.getStringList("//tr/td[2]"), QStringList("2"));
        // A bare element is given an html and body of its own, directly below which it stands; its
        // former table is not carried along.
        QCOMPARE(row.getStringList("/html/body/tr/td"), QStringList({"1", "2"}));
        QCOMPARE(row.getStringList("//table"), QStringList());
    }

    // A comment leaves no trace beside elements.
    void joinsTextAroundComments()
    {
        // The pieces between the comments become one text of 100'000 characters. The b element
        // starts a second text, and the comment at the end adds no empty third one.
        const AnalyzeByXPath page {RuleValue("<p><i></i>" + QString("a<!---->").repeated(100'000) + "<b></b>x<!-- y --></p>")};
        const QStringList texts = page.getStringList("//p/text()");
        QCOMPARE(texts.size(), 2);
        QCOMPARE(texts[0].size(), 100'000);
        QCOMPARE(texts[1], "x");
    }
};

QTEST_GUILESS_MAIN(XPathRulesTest)
#include "xpath_rules_test.moc"

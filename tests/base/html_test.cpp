/*
 * Feeds HTML to the parser and checks the tree it builds, the text written back from it and the
 * answers libxml2 gives to XPath on it. Broken markup must be repaired the way browsers do it,
 * while pages that nest too deeply or multiply their elements are refused with an empty node.
 * Character references are also tested by themselves, both ways. The last test shares parsed pages
 * between threads, since nodes may be used and freed away from the thread that made them.
 */
#include "base/html.h"

#include <QTest>
#include <QThreadPool>

#include <libxml/xpath.h>

using namespace reader;

class HtmlTest : public QObject {
    Q_OBJECT

private slots:
    void parsesAndWrites_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("body");
        // The second column is what the body holds after parsing, not the whole page.
        QTest::newRow("plain") << "a < b & c > d" << "a &lt; b &amp; c &gt; d";
        // A no-break space is written as a reference because it looks like a plain space; the
        // other characters are written as themselves.
        QTest::newRow("references") << "&nbsp;&lt;&hellip;&#20070;" << QString::fromUtf8("&nbsp;&lt;…书");
        QTest::newRow("unclosed") << "<p>a<p>b<br>c" << "<p>a</p><p>b<br>c</p>";
        QTest::newRow("attributes") << "<A HREF='/x?a=1&b=2' Title='\"<'>t</A>"
                                    << "<a href=\"/x?a=1&amp;b=2\" title=\"&quot;&lt;\">t</a>";
        // The content of script and style is raw text: escaping it when writing would change the
        // code, and "&amp;" in it is not a reference.
        QTest::newRow("raw text") << "<div><script>if (a<b && c) x='&amp;'</script><style>a>b{}</style></div>"
                                  << "<div><script>if (a<b && c) x='&amp;'</script><style>a>b{}</style></div>";
        QTest::newRow("comment") << "<i>a<!-- & -->b</i>" << "<i>a<!-- & -->b</i>";
        QTest::newRow("template") << "y<template><b>x</b></template>" << "y<template><b>x</b></template>";
        QTest::newRow("unknown tags") << "<o:P>x</o:P><FOO>y</FOO>" << "<o:p>x</o:p><foo>y</foo>";
        // Inside svg, names such as viewBox and foreignObject keep their capitals, and an element
        // closed with "/>" is written with an end tag.
        QTest::newRow("svg")
            << "<svg xmlns:xlink='x' viewBox='0 0 1 1'><image xlink:href='a.png'/><foreignObject><p>x</p></foreignObject></svg>"
            << "<svg xmlns:xlink=\"x\" viewBox=\"0 0 1 1\"><image xlink:href=\"a.png\"></image>"
               "<foreignObject><p>x</p></foreignObject></svg>";
        QTest::newRow("stray end tag") << "<i>a</b>b</i>" << "<i>ab</i>";
        QTest::newRow("cdata") << "<svg><text>a<![CDATA[<b>]]>c</text></svg>" << "<svg><text>a&lt;b&gt;c</text></svg>";
        // Text may not stand directly in a table, so "a" and "b" are moved in front of it, and the
        // missing tbody is added.
        QTest::newRow("foster") << "<table>a<tr>b<td>c</table>" << "ab<table><tbody><tr><td>c</td></tr></tbody></table>";
    }
    void parsesAndWrites()
    {
        QFETCH(QString, text);
        QFETCH(QString, body);
        const auto html = parseHtml(text);
        QCOMPARE(html.tag(), "html");
        // The parser adds head and body even where the text has neither, so the body can be taken
        // as the last child.
        QCOMPARE(html.children().size(), 2);
        QCOMPARE(html.firstChild().tag(), "head");
        const auto written = html.children().last();
        QCOMPARE(written.innerHtml(), body);
        QCOMPARE(written.outerHtml(), "<body>" + body + "</body>");
        // Neighbouring texts must be merged into one node. In "stray end tag", "a" and "b" lie on
        // either side of an ignored tag and still form "ab".
        for (auto node = html; node; node = node.next(html))
            QVERIFY(!node.isText() || !node.nextSibling().isText());
    }

    void readsTextsAndNeighbours()
    {
        const auto html = parseHtml(
            u"<body xmlns='x'>\n<div id=a class='b c'> one <b>two</b><!--no-->&nbsp;<script>3</script></div><i>4</i>"_qs);
        const auto body = html.children().last();
        // children() lists elements only: the line break before the div is skipped.
        const auto div = body.children().first();
        // Script content counts as text here, a comment doesn't.
        QCOMPARE(div.text(), u" one two\u00A03"_qs);
        QCOMPARE(div.attribute("class"), "b c");
        QVERIFY(!div.hasAttribute("title"));
        QCOMPARE(div.nextSibling().previousElement(), div);
        QCOMPARE(div.parent(), body);
        QVERIFY(!html.parent());

        QStringList order;
        // The argument bounds the walk: it goes through the div in document order and ends there,
        // without reaching the "4" after it.
        for (auto node = div.next(div); node; node = node.next(div))
            order += node.isElement() ? node.tag() : node.isComment() ? u"-"_qs : node.text();
        QCOMPARE(order, (QStringList {" one ", "b", "two", "-", u"\u00A0"_qs, "script", "3"}));

        QCOMPARE(parseHtml(u"<!DOCTYPE html><html lang=zh><body class=a>x"_qs).outerHtml(),
            u"<html lang=\"zh\"><head></head><body class=\"a\">x</body></html>"_qs);

        // An empty node answers each of these questions with something empty, so a chain of calls
        // needs no check after every step.
        const HtmlNode none;
        QVERIFY(!none.parent() && !none.firstChild() && !none.next(none) && none.children().isEmpty());
        QVERIFY(none.text().isEmpty() && none.outerHtml().isEmpty() && !none.hasAttribute("id"));
    }

    void answersXPath()
    {
        // In XPath 1.0 a name without a prefix matches only elements in no namespace. If the xmlns
        // given here took effect in the tree, "//li" would find nothing.
        const auto html
            = parseHtml(u"<html xmlns='http://www.w3.org/1999/xhtml'><ul><li><a href=1>x</a><li><a href=2>y</a></ul>"_qs);
        const auto count = [&](const char* expression) {
            // The context only borrows the document, so html has to live longer. The result is
            // declared after the context and therefore freed before it.
            const std::unique_ptr<xmlXPathContext, void (*)(xmlXPathContext*)> context(
                xmlXPathNewContext(html.page().get()), xmlXPathFreeContext);
            const std::unique_ptr<xmlXPathObject, void (*)(xmlXPathObject*)> result(
                xmlXPathEvalExpression(reinterpret_cast<const xmlChar*>(expression), context.get()), xmlXPathFreeObject);
            return result && result->nodesetval ? result->nodesetval->nodeNr : 0;
        };
        QCOMPARE(count("//li"), 2);
        QCOMPARE(count("//li[2]/a/@href[.='2']"), 1);
        // A union holds each node once: the first link matches both sides, yet the count is 2.
        QCOMPARE(count("//li/a[text()='x'] | //a"), 2);
    }

    // A deeply nested page is refused at once; tags whose end is left out are no nesting.
    void limitsDepth_data()
    {
        QTest::addColumn<QString>("unit");
        QTest::addColumn<int>("count");
        QTest::addColumn<bool>("parsed");
        QTest::newRow("nested blocks") << "<div>" << 100'000 << false;
        QTest::newRow("nested inline") << "<x-y a='>'>" << 100'000 << false;
        QTest::newRow("alternating list items") << "<li><dd>" << 100'000 << false;
        // Each unit ends one level deeper: "</div>" closes the paragraph together with the first
        // div, "</span>" closes nothing, and the last div stays open.
        QTest::newRow("stray end tags") << "<div></span><p></div>x<div>" << 100'000 << false;
        QTest::newRow("below the limit") << "<div>" << 4'900 << true;
        QTest::newRow("paragraphs") << "<p>a <br> b" << 20'000 << true;
        QTest::newRow("paragraphs with open tags") << "<p><font color=red>a<span>b" << 20'000 << true;
        QTest::newRow("list") << "<li><a href=x><img src=y><b>a</b>" << 20'000 << true;
        QTest::newRow("rows") << "<tr><td>a<td><a href=x>b" << 20'000 << true;
        // Tags within a script or a comment are mere text and must not count towards the depth.
        QTest::newRow("scripts") << "<script>'<div><div>'</script><!--<div>-->" << 20'000 << true;
        QTest::newRow("formatting across blocks") << "<font><div>x</font></div>" << 20'000 << true;
        // Every paragraph repeats all open formatting tags, so the tree would have a hundred million elements.
        QTest::newRow("multiplied formatting") << "<p>x" << 100'000 << false;
    }
    void limitsDepth()
    {
        QFETCH(QString, unit);
        QFETCH(int, count);
        QFETCH(bool, parsed);
        // Row tags outside a table are ignored by the parser, so the rows would not be tested
        // without it.
        QString start = unit.startsWith("<tr>") ? "<table>" : "<ul>";
        if (qstrcmp(QTest::currentDataTag(), "multiplied formatting") == 0) {
            // Each later "<p>" closes the one before it, but the formatting tags stay on the
            // parser's list and are opened anew in the next paragraph. The attributes differ
            // because HTML keeps at most three identical entries on that list.
            start += u"<p>"_qs;
            for (int i = 0; i < 1000; ++i)
                start += u"<b a=%1>"_qs.arg(i);
        }
        QCOMPARE(bool(parseHtml(start + unit.repeated(count))), parsed);
    }

    void decodesReferences_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("decoded");
        QTest::newRow("none") << "a < b" << "a < b";
        // References are decoded once: "&amp;amp;" becomes "&amp;" and not "&".
        QTest::newRow("named") << "&lt;b&gt; &amp;amp; &hellip;&nbsp;&CounterClockwiseContourIntegral;"
                               << QString::fromUtf8("<b> &amp; …\u00A0\u2233");
        QTest::newRow("two characters") << "&NotEqualTilde;" << QString::fromUtf8("\u2242\u0338");
        // HTML reads the number 0x80 as the euro sign, as in Windows-1252, and replaces 0 by
        // U+FFFD.
        QTest::newRow("numbered") << "&#20070;&#x4E66;&#X1F4D6;&#x80;&#0;" << QString::fromUtf8("书书📖€\uFFFD");
        QTest::newRow("unknown") << "&foo; & &; &#; AT&T" << "&foo; & &; &#; AT&T";
        QTest::newRow("without semicolon") << "1&lt 2&nbsp" << QString::fromUtf8("1< 2\u00A0");
        // "&copy" and "&sect" are known without a semicolon, but before "=" or a letter they are
        // left alone, or query parameters would be destroyed.
        QTest::newRow("address") << "/x?a=1&copy=2&section=3&amp;b=4" << "/x?a=1&copy=2&section=3&b=4";
        QTest::newRow("kept characters") << "\"'\r\n\t%1>&quot;" << "\"'\r\n\t%1>\"";
    }
    void decodesReferences()
    {
        QFETCH(QString, text);
        QFETCH(QString, decoded);
        QCOMPARE(unescapeHtml(text), decoded);
        // Escaping has to protect each "&", or a text that already looks like a reference would
        // come back decoded.
        QCOMPARE(unescapeHtml(escapeHtml(text, true)), text);
    }

    // Pages are parsed on pool threads, handed on and freed on any.
    void worksOnManyThreads()
    {
        QThreadPool pool;
        std::atomic<int> good = 0;
        for (int i = 0; i < 200; ++i)
            pool.start([&good, i, shared = parseHtml(u"<p>a"_qs)] {
                // arg replaces each "%1" in the repeated text, so job 12 expects "12" a hundred
                // times.
                const auto page = parseHtml(u"<b>%1</b>"_qs.repeated(100).arg(i));
                good += page.text() == QString::number(i).repeated(100) && shared.text() == u"a";
            });
        pool.waitForDone();
        QCOMPARE(good.load(), 200);
    }
};

QTEST_APPLESS_MAIN(HtmlTest)
#include "html_test.moc"

#include "base/html.h"

#include <QTest>

using namespace reader;

class HtmlTest : public QObject {
    Q_OBJECT

private slots:
    void parsesAndWrites_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("body");
        QTest::newRow("plain") << "a < b & c > d" << "a &lt; b &amp; c &gt; d";
        QTest::newRow("references") << "&nbsp;&lt;&hellip;&#20070;" << QString::fromUtf8("&nbsp;&lt;…书");
        QTest::newRow("unclosed") << "<p>a<p>b<br>c" << "<p>a</p><p>b<br>c</p>";
        QTest::newRow("attributes") << "<A HREF='/x?a=1&b=2' Title='\"<'>t</A>"
                                    << "<a href=\"/x?a=1&amp;b=2\" title=\"&quot;&lt;\">t</a>";
        QTest::newRow("raw text") << "<div><script>if (a<b && c) x='&amp;'</script><style>a>b{}</style></div>"
                                  << "<div><script>if (a<b && c) x='&amp;'</script><style>a>b{}</style></div>";
        QTest::newRow("comment") << "<i>a<!-- & -->b</i>" << "<i>a<!-- & -->b</i>";
        QTest::newRow("template") << "y<template><b>x</b></template>" << "y<template><b>x</b></template>";
        QTest::newRow("unknown tags") << "<o:P>x</o:P><FOO>y</FOO>" << "<o:p>x</o:p><foo>y</foo>";
        QTest::newRow("svg") << "<svg viewBox='0 0 1 1'><image xlink:href='a.png'/><foreignObject><p>x</p></foreignObject></svg>"
                             << "<svg viewBox=\"0 0 1 1\"><image xlink:href=\"a.png\"></image>"
                                "<foreignObject><p>x</p></foreignObject></svg>";
        QTest::newRow("stray end tag") << "<i>a</b>b</i>" << "<i>ab</i>";
        QTest::newRow("cdata") << "<svg><text>a<![CDATA[<b>]]>c</text></svg>" << "<svg><text>a&lt;b&gt;c</text></svg>";
        QTest::newRow("foster") << "<table>a<tr>b<td>c</table>" << "ab<table><tbody><tr><td>c</td></tr></tbody></table>";
    }
    void parsesAndWrites()
    {
        QFETCH(QString, text);
        QFETCH(QString, body);
        const auto html = parseHtml(text);
        QCOMPARE(html.tag(), "html");
        QCOMPARE(html.children().size(), 2);
        QCOMPARE(html.firstChild().tag(), "head");
        const auto written = html.children().last();
        QCOMPARE(written.innerHtml(), body);
        QCOMPARE(written.outerHtml(), "<body>" + body + "</body>");
        for (auto node = html; node; node = node.next(html))
            QVERIFY(!node.isText() || !node.nextSibling().isText());
    }
};

QTEST_APPLESS_MAIN(HtmlTest)
#include "html_test.moc"

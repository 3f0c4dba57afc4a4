/*
 * Runs RSS sources against a local test site that gives prepared answers. A test first sets up the
 * answers, then fills in the rules of a source, and awaits a call of RssSourceAnalyze. Sources
 * with an article rule have their pages read by rules and scripts; those without one have them
 * read as RSS or Atom feeds. The site is shared by the tests, so its record of requests grows from
 * one to the next.
 */
#include "rules/rss_source_analyze.h"
#include "script/js_engine.h"
#include "support/outcome.h"
#include "support/test_site.h"

#include <QTest>

using namespace reader;
using Answer = TestSite::Answer;

class RssTest : public QObject {
    Q_OBJECT

    TestSite m_site;

    // Makes a new source on each call, so rules set by one test don't reach another. Relative
    // addresses of its categories start from /feed/.
    RssSourcePtr source() const
    {
        const auto source = std::make_shared<RssSource>();
        source->sourceUrl = m_site.url("/feed/");
        return source;
    }

private slots:
    // Qt Test calls this once before the other slots, so the preset scripts are loaded ahead of
    // the first rule that needs them.
    void initTestCase() { JsEngine::loadPresetJs(); }

    void categories_data()
    {
        QTest::addColumn<QString>("sortUrl");
        QTest::addColumn<QString>("expected");
        // Line breaks and && both separate categories, and spaces around names and addresses go.
        // The line without :: is dropped. 1 resolves to /feed/1 and /2 to the site's root, while
        // the address with braces stays as it is.
        QTest::newRow("lines") << "a::1\nnone\n\nb :: /2&&c::{{x}}" << "a=/feed/1 b=/2 c={{x}}";
        QTest::newRow("none") << "" << "=/feed/";
        // The script's result is read like a written list. The variable lib comes from the
        // source's jsLib, so the text is 7::1.
        QTest::newRow("script") << "<js>lib + '::1'</js>" << "7=/feed/1";
        // A script that fails leaves the source's own address without a name, the same as an empty
        // sortUrl.
        QTest::newRow("broken script") << "@js:x.y" << "=/feed/";
    }
    void categories()
    {
        QFETCH(QString, sortUrl);
        QFETCH(QString, expected);
        const auto source = this->source();
        source->jsLib = "@js:var lib = 7;";
        source->sortUrl = sortUrl;
        QStringList sorts;
        // The test site's address is cut out, so the expected texts don't depend on where it runs.
        for (const auto& [name, url] : await(RssSourceAnalyze::getSortUrls(source)))
            sorts += name + '=' + QString(url).remove(m_site.url());
        QCOMPARE(sorts.join(' '), expected);
    }

    void articlesByRules()
    {
        // The second item's title is a mere space, so that item is dropped and two of three
        // remain.
        m_site.on("/sort",
            Answer("<ul><li><a href='/1'>A</a><img src='1.png'><li><a href='/2'> </a><li><a href='/3'>C</a></ul>"
                   "<a class=next href='?p=2'>"));
        m_site.on("/1", Answer("<article>words</article>"));
        const auto source = this->source();
        // The leading minus reverses the list, so C comes before A.
        source->ruleArticles = "-li";
        source->ruleTitle = "a@text";
        source->ruleLink = "a@href";
        source->ruleImage = "img@src";
        source->ruleNextPage = ".next@href";
        RssPage page = await(RssSourceAnalyze::getArticles("s", m_site.url("/sort"), source, 1));
        QCOMPARE(page.articles.size(), 2);
        QCOMPARE(page.articles[0]->title, "C");
        QCOMPARE(page.articles[1]->link, m_site.url("/1"));
        QCOMPARE(page.articles[1]->image, m_site.url("/1.png"));
        QCOMPARE(page.articles[1]->sort, "s");
        // The link ?p=2 is resolved against the page it stands on, not against the source's
        // address.
        QCOMPARE(page.next, m_site.url("/sort?p=2"));
        // Fetches the article's own link, /1, and applies the given rule to that page.
        QCOMPARE(await(RssSourceAnalyze::getContent(page.articles[1], "article@text", source)), "words");

        // The word page is no selector here: it gives the address of the current page as the next
        // one, with its Chinese letters unchanged.
        source->ruleNextPage = "page";
        const QString chinese = m_site.url(QString::fromUtf8("/sort?tag=科技"));
        page = await(RssSourceAnalyze::getArticles("s", chinese, source, 1));
        QCOMPARE(page.next, chinese);
        QCOMPARE(page.articles.size(), 2);

        // Scripts make articles of what is no address.
        source->ruleArticles = "<js>['x', result]</js>";
        source->ruleTitle = "@js:'t' + result";
        page = await(RssSourceAnalyze::getArticles("s", "none", source, 1));
        QCOMPARE(page.articles.size(), 2);
        // The second article is the result handed to the list script. Its title is t followed by
        // that result, which is a dash here.
        QCOMPARE(page.articles[1]->title, "t-");
    }

    void standardFeeds()
    {
        // The text claims gb2312 but the header says utf-8, and the header must win for the titles
        // to be readable. The first item offers several pictures and dates to choose from; the
        // second hides its picture in the description.
        m_site.on("/rss",
            Answer(R"(<?xml version="1.0" encoding="gb2312"?>
            <rss><channel><title>x</title>
            <item><title> 一&nbsp;二 </title><link>http://a/1</link><media:thumbnail url="t"/><enclosure type="audio/x" url="no"/>
              <enclosure type="image/png" url="e"/><pubDate>p</pubDate><time>t </time></item>
            <item><title>2</title><description><![CDATA[ <p><IMG alt="" src = " i.png?a=1&amp;b=2 "></p> ]]></description><pubDate>p</pubDate></item>
            </channel></rss>)",
                "text/xml; charset=utf-8"));
        m_site.on("/none", Answer("<html><br></html>"));
        const auto source = this->source();
        const RssPage page = await(RssSourceAnalyze::getArticles("s", m_site.url("/rss"), source, 1));
        QCOMPARE(page.articles.size(), 2);
        // The no-break space inside the title stays, while the plain spaces around it are trimmed.
        QCOMPARE(page.articles[0]->title, QString::fromUtf8("一\u00A0二"));
        // The image enclosure replaces the thumbnail t, and the audio enclosure is passed over.
        QCOMPARE(page.articles[0]->image, "e");
        // The later time element replaces pubDate, and its text keeps the trailing space.
        QCOMPARE(page.articles[0]->pubDate, "t ");
        // Taken from the first picture in the description, with any case of the tag name, spaces
        // trimmed and &amp; decoded.
        QCOMPARE(page.articles[1]->image, "i.png?a=1&b=2");
        QCOMPARE(page.articles[1]->pubDate, "p");
        QVERIFY(!page.next);
        // Without an article rule the page has to be a feed, so plain HTML throws instead of
        // giving an empty list.
        QVERIFY_THROWS_EXCEPTION(Error, await(RssSourceAnalyze::getArticles("s", m_site.url("/none"), source, 1)));

        m_site.on("/podcast",
            Answer("<rss><channel><item><title>1</title><description>About it</description>"
                   "<enclosure url='http://a/1.mp3?x=1&amp;y=2' type='audio/mpeg'/></item></channel></rss>"));
        const RssArticlePtr episode
            = await(RssSourceAnalyze::getArticles("s", m_site.url("/podcast"), source, 1)).articles.value(0);
        // A player for the audio enclosure is put ahead of the description. The address is decoded
        // from the feed and must be escaped again inside the attribute.
        QVERIFY(episode->content.contains("<audio controls autoplay src=\"http://a/1.mp3?x=1&amp;y=2\">"));
        QVERIFY(episode->content.endsWith("About it"));
    }

    // The page's own scripts don't run.
    void lazyPictures()
    {
        // These pictures already have a real address and must come back unchanged.
        const QString shown = "<img src='2.png' data-original='/x.png'><img src=3.png data-src='/x.png'>";
        // The new src goes in front because HTML keeps the first of two equal attributes: the
        // placeholder data:, behind it then has no effect. The &amp; is copied still escaped.
        QCOMPARE(RssParserDefault::showLazyPictures("<img data-src=/1.png?a&amp;b><img src='data:,' data-src='/1.png'>" + shown),
            "<img src=\"/1.png?a&amp;b\" data-src=/1.png?a&amp;b><img src=\"/1.png\" src='data:,' data-src='/1.png'>" + shown);
    }

    // Sites put them together from texts of all kinds.
    void carelessFeeds_data()
    {
        QTest::addColumn<QByteArray>("items");
        QTest::addColumn<QString>("expected");
        // Wraps the items in a feed. The expected text is title, space and link, so it ends in a
        // space where an article has no link.
        const auto row = [](const char* name, const QByteArray& items, const QString& expected) {
            QTest::newRow(name) << "<rss><channel>" + items + "</channel></rss>" << expected;
        };
        row("lone &", "<item><title>A & B</title><link>/?a=1&b=2&copy=3</link></item>", "A & B /?a=1&b=2&copy=3");
        // Known names are decoded in any case of letters. Unknown ones and numbers of control
        // characters stay as written.
        row("unknown names", "<item><title>&copy; &foo; &#8; &#x4e00; &LT;b></title></item>", "© &foo; &#8; 一 <b> ");
        // Inside CDATA the &amp; is literal, behind it the same entity is decoded.
        row("literal", "<item><title><![CDATA[a & b &amp; c]]>&amp;d</title></item>", "a & b &amp; c&d ");
        row("lone <", "<item><title>a < b</title></item>", "a < b ");
        // A fault ends the reading but keeps the articles completed before it.
        row("fault in a later article", "<item><title>a</title></item><item><title>b<br></title></item>", "a ");
        row("control characters", "<item><title>a\x08<![CDATA[b\x0b]]></title></item>", "ab ");
        // The guid stands in for an empty link, unless isPermaLink is false as in the next row.
        row("address as id", "<item><title>a</title><link/><guid>http://a/1</guid></item>", "a http://a/1");
        row("id only", "<item><title>a</title><guid isPermaLink='false'>http://a/1</guid></item>", "a ");
        // A reader that calls itself for each nested element would run out of stack at this depth.
        constexpr int deep = 300'000;
        row("deep", "<item><title>a</title>" + QByteArray("<x>").repeated(deep) + QByteArray("</x>").repeated(deep) + "</item>",
            "a ");
        row("more behind it", "<item><title>a</title></item></channel></rss><script>x</script><br><rss><channel>", "a ");
    }
    void carelessFeeds()
    {
        QFETCH(QByteArray, items);
        m_site.on("/careless", Answer(items, "text/xml; charset=utf-8"));
        const auto articles = await(RssSourceAnalyze::getArticles("s", m_site.url("/careless"), source(), 1)).articles;
        // Must come before the access below, which needs an article at place 0. Each row is made
        // to leave exactly one.
        QCOMPARE(articles.size(), 1);
        QTEST(articles[0]->title + ' ' + articles[0]->link, "expected");
    }

    void atom()
    {
        // The first entry has a link to itself, which is skipped in favour of the one without rel,
        // since Atom reads a missing rel as alternate. Its title is escaped HTML that comes out as
        // bare text, while its content keeps the tags.
        m_site.on("/atom",
            Answer("<feed><title>x</title><link href='/'/>"
                   "<entry><title type='html'>&lt;b>一&lt;/b></title><link rel='self' href='/no'/><link "
                   "href='/1'/><updated>u</updated>"
                   "<summary>s</summary><content type='html'>&lt;img src=&quot;i.png&quot;&gt;&lt;p&gt;c</content></entry>"
                   "<entry><title>二</title><link rel='alternate' href='/2'/>"
                   "<content type='xhtml'><div><p>a</p><p>b</p></div></content></entry></feed>",
                "application/atom+xml; charset=utf-8"));
        const auto articles = await(RssSourceAnalyze::getArticles("s", m_site.url("/atom"), source(), 1)).articles;
        QStringList texts;
        for (const auto& article : articles)
            texts += QStringList {article->title, article->link, article->pubDate, article->description, article->image,
                article->content}
                         .join('|');
        // Links stay relative as the feed gives them, and the picture is taken from the content.
        // The second entry ends in four empty fields: date, description, image and content.
        QCOMPARE(texts, QStringList({"一|/1|u|s|i.png|<img src=\"i.png\"><p>c", "二|/2||||"}));
    }

    void headersByScript()
    {
        m_site.on("/rss", Answer("<rss/>", "text/xml"));
        const auto source = this->source();
        // The sum in the script shows that it is really run: unevaluated text could not give r1.
        source->header = "@js:JSON.stringify({Referer: 'r' + 1})";
        await(RssSourceAnalyze::getArticles("s", m_site.url("/rss"), source, 1));
        // An earlier test asks for the same path, so only the last request belongs to this one.
        // The name is looked up in lower case here, but as written in the source below.
        QCOMPARE(m_site.requests("/rss").last().headers["referer"], "r1");
        QCOMPARE(await(RssSourceAnalyze::getHeaders(source))["Referer"], "r1");
    }

    void singleAddress()
    {
        const auto source = this->source();
        // With no categories the source's own address is the single one.
        QCOMPARE(await(RssSourceAnalyze::getSingleUrl(source)), source->sourceUrl);
        source->sortUrl = "a:: b ::c";
        // Takes the trimmed part between the first and the second ::, and does not resolve it
        // against the source.
        QCOMPARE(await(RssSourceAnalyze::getSingleUrl(source)), "b");
        source->sortUrl = "<js>'x' + 1</js>";
        QCOMPARE(await(RssSourceAnalyze::getSingleUrl(source)), "x1");
        // The script itself is no address.
        source->sortUrl = "@js:x.y";
        // Unlike getSortUrls, a failing script gives no address here rather than the source's own.
        QVERIFY(!await(RssSourceAnalyze::getSingleUrl(source)));
    }
};

QTEST_GUILESS_MAIN(RssTest)
#include "rss_test.moc"

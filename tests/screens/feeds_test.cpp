// The feeds as their reader uses them: the list that two pages show, and a feed down to an article.
#include "screens/rss/rss_sort_logic.h"
#include "screens/rss/rss_source_service.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"
#include "support/actions.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/test_site.h"
#include "ui/navigation/navigator.h"

#include <QApplication>
#include <QTest>

using namespace reader;
using Answer = TestSite::Answer;

namespace {

// The address is the name, too, so namesOf() tells which feeds are listed. singleUrl is off, which
// makes it a feed with articles; feedMadeByHand() switches it on.
RssSourceFields feedAt(const QString& url, const QString& group = {})
{
    RssSourceFields feed;
    feed.sourceUrl = url;
    feed.sourceName = url;
    feed.sourceGroup = group;
    feed.singleUrl = false;
    return feed;
}

// In the order of the list, which the comparisons therefore check as well.
QStringList namesOf(const RssSourceList& list)
{
    QStringList names;
    for (const RssSourcePtr& feed : list.records())
        names.append(feed->sourceName);
    return names;
}

QStringList titlesOf(RssArticleLogic& category)
{
    QStringList titles;
    for (const ArticleFace& article : category.articles()->records())
        titles.append(article.title);
    return titles;
}

// All pages, as somebody who scrolls to the end sees them.
void readToTheEnd(RssArticleLogic& category)
{
    // Starts over from the first page. The loop then asks for more every 5 ms, even while a page
    // is on its way, and the wait lets the answers in. It ends with the last page or a failure; it
    // has no time limit of its own.
    category.pages()->refresh();
    while (!category.pages()->isFinished() && category.pages()->failure().isEmpty()) {
        category.pages()->loadMore();
        QTest::qWait(5);
    }
}

// Nothing is escaped here: callers pass text that is already valid in XML, such as &lt; for a
// bracket that belongs to the content.
QByteArray item(const QByteArray& title, const QByteArray& link, const QByteArray& rest = {})
{
    return "<item><title>" + title + "</title><link>" + link + "</link>" + rest + "</item>";
}
Answer rss(const QByteArray& items) { return {"<rss><channel>" + items + "</channel></rss>", "text/xml; charset=utf-8"}; }

}

// Runs feeds against a local TestSite, from the list in RssSourceService down to the page of an
// article. A feed is either stored and opened through the service, or handed to the sort page
// directly by open(); its articles are then read with readToTheEnd(). The service is shared and
// the stored feeds stay after a test, so later tests look for their own feed instead of counting,
// and list() has to undo its search. cleanup() closes down to the root page, which remains for the
// whole run.
class FeedsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        startProgram();
        m_screen = &FakeScreen::install();
        Navigator::shared().open("/");
    }
    void cleanup()
    {
        Navigator::shared().closeUntil([](const Route& route) { return route.name() == u"/"; });
        m_screen->questions.clear();
        m_screen->toasts.clear();
    }

    void list()
    {
        await(Dbm::rssSource().upsertAll({feedAt("a", "x"), feedAt("b", "x"), feedAt("c")}));
        Navigator::shared().open("/mine/rssSource");
        auto& service = RssSourceService::shared();
        QTRY_COMPARE(service.list()->count(), 3);
        // The feed without a group adds an empty one, after the named group.
        QCOMPARE(service.groups(), QStringList({"x", ""}));
        service.toggle("b", false);
        // A feed switched off leaves enabled() only; list() still has all three further down.
        QTRY_COMPARE(namesOf(*service.enabled()), QStringList({"a", "c"}));
        // A list with the empty name picks the feeds without a group, whereas an empty list lifts
        // the limit.
        service.scope()->setGroups({""});
        QTRY_COMPARE(namesOf(*service.list()), QStringList {"c"});
        service.scope()->setGroups({});

        const auto pin = [&] {
            run(service.actions("a"), "common_pin");
            // Waits for the menu to offer the opposite, which shows that the stored change has
            // come back to the service.
            return QTest::qWaitFor([&] { return offers(service.actions("a"), "common_unpin"); }, 30'000);
        };
        QTRY_COMPARE(service.list()->count(), 3);
        QVERIFY(pin());
        QCOMPARE(await(Dbm::rssSource().gets()).first()->customOrder, 9);

        // What a search hides is neither exported nor deleted.
        service.editor()->setActive(true);
        service.list()->select({"a", "b"});
        m_screen->answer = 0;
        run(service.editor()->actions(), "common_delete");
        // Declined: the question counts both selected feeds, and all three are still stored below.
        QVERIFY(m_screen->questions.last().endsWith(Trans::tr("common_deleteMany", {{"m", "2"}})));
        service.scope()->search("b");
        QTRY_COMPARE(service.list()->count(), 1);
        m_screen->target = FsEntities::documentsPath() + "/feeds.json";
        run(service.editor()->actions(), "common_export");
        QTRY_COMPARE(m_screen->toasts.size(), 1);
        QFile saved(m_screen->target);
        QVERIFY(saved.open(QIODevice::ReadOnly));
        // Two feeds are selected, but only "b" passes the search, so the file holds one.
        QCOMPARE(int(parseJson(saved.readAll())->size()), 1);
        QCOMPARE(await(Dbm::rssSource().count()), 3);
        run(service.editor()->actions(), "common_delete");
        // Only "b" goes. "a" was selected as well, but is hidden; the last line of the test finds
        // it again.
        QTRY_COMPARE(await(Dbm::rssSource().count()), 2);
        QTRY_COMPARE(service.list()->selectedCount(), 0);

        // The page leaves only the keyword behind.
        Navigator::shared().close();
        QVERIFY(!service.editor()->isActive());
        QCOMPARE(service.scope()->keyword(), "b");
        // The keyword lives in the shared service and outlasts the page. Left in place, it would
        // hide the feeds of the later tests, which wait for them in list().
        service.scope()->search({});
        QTRY_COMPARE(namesOf(*service.enabled()), QStringList({"a", "c"}));
    }

    void plainFeed()
    {
        TestSite site;
        // The cases in one feed: an encoded # in a link, markup and a relative image in a
        // description, a date in words, the same article twice, and an article without a link
        // whose text is in the feed.
        site.on("/rss",
            rss(item("一", "/1?q=C%23", "<description><![CDATA[<p>说&nbsp;明</p><img src=\"/i.png\">]]></description>")
                + item("二", "/2", "<pubDate>昨天</pubDate>") + item("二", "/2")
                + item("无", "", "<content:encoded>&lt;b>文&lt;/b>&lt;script>x&lt;/script></content:encoded>")));
        // Typed without "http://".
        auto feed = feedAt(site.url("/rss").sliced(7));
        feed.header = R"({"Referer": "r", "Cookie": "c"})";
        // front() refers to an object that belongs to the page, so it stays valid after the
        // temporary Categories is gone.
        auto& category = open(feed).front();
        readToTheEnd(category);
        QCOMPARE(titlesOf(category), QStringList({"一", "二", "无"}));
        // A plain feed has one page: asking for more must not fetch it again.
        QCOMPARE(site.count("/rss"), 1);
        const auto& articles = category.articles()->records();
        QCOMPARE(articles[0].summary, "说 明");
        QCOMPARE(articles[0].image, site.url("/i.png"));
        // The image lies on the feed's own host, so the cookie goes with it. feedWithRules() has
        // the opposite case.
        QCOMPARE(articles[0].imageHeaders.value("Cookie").toString(), "c");
        // Without a description the date stands in as the summary, just as it was written.
        QCOMPARE(articles[1].summary, "昨天");

        category.open(articles[0].key);
        QTRY_VERIFY(Navigator::shared().current().startsWith("/web"));
        const Route* page = Navigator::shared().page();
        // %23 has to stay encoded. As a # it would begin the fragment, and the server would never
        // see it.
        QCOMPARE(page->parameter("url"), site.url("/1?q=C%23"));
        QVERIFY(!page->argument().toMap().contains("data"));
        Navigator::shared().close();

        // Without a link there is no address to open, so the text from the feed is handed over as
        // a document.
        category.open(articles[2].key);
        QTRY_VERIFY(Navigator::shared().current().startsWith("/web"));
        const QVariantMap shown = Navigator::shared().page()->argument().toMap();
        const QString html = shown.value("data").toString();
        // The policy has to stand first, since one given in a meta element doesn't govern what
        // comes before it. The formatting of the text is kept.
        QVERIFY(html.startsWith("<meta http-equiv=\"Content-Security-Policy\" content=\"script-src 'none'\">"));
        QVERIFY(html.contains("form-action 'none'"));
        QVERIFY(html.contains("<b>文</b>"));
        QCOMPARE(shown.value("headers").toMap().value("Referer").toString(), "r");
    }

    // Made from name and address, it counts as a page until it answers.
    void feedMadeByHand()
    {
        TestSite site;
        site.on("/rss", rss(item("一", "/1")));
        site.on("/page", Answer("<title>x</title>"));
        auto feed = feedAt(site.url("/rss")), page = feedAt(site.url("/page"));
        // Both claim to be single pages. What the address answers decides: HTML opens as a page,
        // RSS leads to the list of articles.
        feed.singleUrl = page.singleUrl = true;
        await(Dbm::rssSource().upsertAll({feed, page}));
        auto& service = RssSourceService::shared();
        QTRY_VERIFY(service.list()->rowOf(feed.sourceUrl) >= 0 && service.list()->rowOf(page.sourceUrl) >= 0);
        service.open(page.sourceUrl);
        QTRY_VERIFY(Navigator::shared().current().startsWith("/web"));
        Navigator::shared().close();
        service.open(feed.sourceUrl);
        QTRY_VERIFY(Navigator::shared().current().startsWith("/rssSort"));
        // What was found out isn't written back; the stored feed still says that it is a page.
        QVERIFY(await(Dbm::rssSource().getAllOf({feed.sourceUrl})).first().singleUrl);
    }

    // Its pages are copies of it, which ask, too.
    void feedAtHome()
    {
        TestSite site;
        // Now the test's own server needs the user's consent. The guard resets this static switch
        // even when a failed check returns early, or the later tests would be asked, too.
        SourceHosts::s_reachAll = false;
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        site.on("/home", rss(item("一", "/1")));
        const auto feed = feedAt(site.url("/home"));
        await(Dbm::rssSource().upsertAll({feed}));
        auto& service = RssSourceService::shared();
        QTRY_VERIFY(service.list()->rowOf(feed.sourceUrl) >= 0);
        m_screen->answer = 1;
        service.open(feed.sourceUrl);
        QTRY_VERIFY(Navigator::shared().current().startsWith("/rssSort"));
        auto* page = Logic::find<RssSortLogic>();
        QTRY_COMPARE(page->categories().size(), 1);
        auto& category = *qobject_cast<RssArticleLogic*>(page->categories().first());
        readToTheEnd(category);
        QCOMPARE(titlesOf(category), QStringList {"一"});
        // Opening, the category and its refresh together ask once: the consent holds for the
        // copies, too. take() also empties the list.
        QCOMPARE(m_screen->take(m_screen->questions).size(), 1);
    }

    void feedWithRules()
    {
        TestSite site;
        // A page of the feed with a link to the one after it. Where that link is missing, as in
        // "<p>", the feed ends.
        const auto list = [](const QByteArray& items, const QByteArray& next) {
            return Answer("<ul>" + items + "</ul><a class=next href='" + next + "'>");
        };
        site.on("/a", list("<li><a href=/1>1</a><img src=http://elsewhere.example/i.png>", "/a2"));
        // Scripts in a page's own links learn nothing of the feed.
        site.on("/a2", list("<li><a href=/2>2</a>", "/a3?{{typeof source}}"));
        QByteArray learnt;
        site.on("/a3", [&](const TestSite::Request& request) {
            learnt = request.query;
            return Answer("<p>");
        });
        site.on("/b", [](const TestSite::Request& request) {
            // Skips the five characters of "page=". Pages 1 and 2 have one article each and the
            // third has none, which ends the category.
            const int page = request.query.mid(5).toInt();
            return Answer(
                page > 2 ? "<p>" : "<li><a href=/b" + QByteArray::number(page) + ">b" + QByteArray::number(page) + "</a>");
        });
        auto feed = feedAt(site.url());
        // Three categories, one on each line, all with the same name, which must not merge them.
        // The second puts the page number in by a template and the third by a script, and both
        // have to ask for the same addresses.
        feed.sortUrl = "同::/a\n同::/b?page={{page}}\n同::/b,{\"js\": \"result + '?page=' + page\"}";
        feed.ruleArticles = "li";
        feed.ruleTitle = "a@text";
        feed.ruleLink = "a@href";
        feed.ruleImage = "img@src";
        feed.ruleNextPage = ".next@href";
        feed.ruleContent = "article@text";
        feed.header = R"({"Referer": "r", "Cookie": "c"})";
        const auto categories = open(feed);
        QCOMPARE(categories.size(), 3);
        for (int i = 0; i < 3; ++i)
            readToTheEnd(categories[i]);
        QCOMPARE(titlesOf(categories[0]), QStringList({"1", "2"}));
        // typeof gives "undefined" for a name that doesn't exist. Seeing it in the request means
        // that the script did run, but without a source within reach.
        QVERIFY2(learnt.contains("undefined"), learnt);
        QCOMPARE(titlesOf(categories[1]), QStringList({"b1", "b2"}));
        QCOMPARE(titlesOf(categories[2]), titlesOf(categories[1]));
        // Strangers aren't told who the user is.
        const QVariantMap sent = categories[0].articles()->records()[0].imageHeaders;
        // The image is on another host than the feed: it gets the Referer, but not the Cookie.
        QVERIFY(sent.contains("Referer") && !sent.contains("Cookie"));

        // Who leaves while its text is fetched isn't called back.
        site.on("/2", Answer("<article>二</article>").after(std::chrono::milliseconds(100)));
        categories[0].open(categories[0].articles()->records()[1].key);
        // The request has to be under way before the page is closed; otherwise there would be no
        // late answer to ignore.
        QTRY_COMPARE(site.count("/2"), 1);
        Navigator::shared().close();
        // Longer than the 100 ms of the answer, so it has arrived by now. No article may have been
        // opened for it.
        QTest::qWait(200);
        QCOMPARE(Navigator::shared().current(), "/");
    }

    void articleWithRules()
    {
        TestSite site;
        site.on("/", "<li><a href=/2>2</a>");
        site.on("/2", "<article>二</article>");
        auto feed = feedAt(site.url("/"));
        feed.ruleArticles = "li";
        feed.ruleTitle = "a@text";
        feed.ruleLink = "a@href";
        feed.ruleContent = "article@text";
        auto& category = open(feed).front();
        readToTheEnd(category);
        category.open(category.articles()->records()[0].key);
        QTRY_VERIFY(Navigator::shared().current().startsWith("/web"));
        // The rule for the content applies when the article is opened: its page is fetched, and
        // the extracted text is passed on as data.
        QVERIFY(Navigator::shared().page()->argument().toMap().value("data").toString().contains("二"));
    }

    // Only what the newest refresh brings is listed; a page that doesn't come isn't the last.
    void refreshing()
    {
        TestSite site;
        site.on("/rss", rss(item("旧", "/1")).after(std::chrono::milliseconds(200)));
        auto& category = open(feedAt(site.url("/rss"))).front();
        category.pages()->refresh();
        // The first request must have reached the server before the answer is replaced, or both
        // refreshes would get the new one.
        QTRY_COMPARE(site.count("/rss"), 1);
        site.on("/rss", rss(item("新", "/2")));
        category.pages()->refresh();
        QTRY_COMPARE(titlesOf(category), QStringList {"新"});
        // By now the first answer, held back for 200 ms, has come too late and must not have added
        // "旧" or replaced "新".
        QTest::qWait(300);
        QCOMPARE(titlesOf(category), QStringList {"新"});

        site.on("/rss", "<html><br>");
        category.pages()->refresh();
        // An answer that isn't a feed counts as a failure and not as an empty last page, which is
        // what makes retry() possible.
        QTRY_VERIFY(!category.pages()->failure().isEmpty());
        site.on("/rss", rss(item("再", "/3")));
        category.pages()->retry();
        QTRY_COMPARE(titlesOf(category), QStringList {"再"});
    }

private:
    // Its categories.
    class Categories {
    public:
        explicit Categories(QList<QObject*> categories) : m_categories(std::move(categories)) { }
        qsizetype size() const { return m_categories.size(); }
        // The cast isn't checked, so the page may hold only objects of this type. An index outside
        // the list is a mistake of the test.
        RssArticleLogic& operator[](int i) const { return *qobject_cast<RssArticleLogic*>(m_categories.at(i)); }
        RssArticleLogic& front() const { return (*this)[0]; }

    private:
        // Not owned: the page's objects outlive this wrapper, and copying it is harmless.
        QList<QObject*> m_categories;
    };
    // Hands the feed to the page without storing it, so a test can use it without touching the
    // list.
    static Categories open(const RssSourceFields& feed)
    {
        Navigator::shared().open("/rssSort", QVariant::fromValue(std::make_shared<RssSource>(feed)));
        auto* page = Logic::find<RssSortLogic>();
        if (!QTest::qWaitFor([&] { return !page->categories().isEmpty(); }, 30'000))
            qFatal("the feed has no categories");
        return Categories(page->categories());
    }

    // Installed once for the run. cleanup() empties its questions and toasts, but answer and
    // target carry over, so a test that depends on an answer sets it first.
    FakeScreen* m_screen = nullptr;
};

// The name is set before the application and the test exist, so whatever asks for it later finds
// it in place.
int main(int argc, char** argv)
{
    QCoreApplication::setApplicationName("reader");
    QApplication application(argc, argv);
    FeedsTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "feeds_test.moc"

// Web pages in the program, from sites that behave and sites made to do harm.
#include "books/book_on_read.h"
#include "books/book_services.h"
#include "net/cookie_jar.h"
#include "net/own_ports.h"
#include "rules/source_hosts.h"
#include "screens/rss/rss_article_logic.h"
#include "screens/search/search_logic.h"
#include "screens/web_window.h"
#include "server/server.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/engine_dbm.h"
#include "store/favorite_dbm.h"
#include "store/history_dbm.h"
#include "support/account_service.h"
#include "support/web_test_main.h"
#include "ui/dialogs/app_dialog.h"
#include "ui/view_window.h"
#include "ui/web/browser.h"
#include "ui/web/open_link.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QTcpServer>

using namespace reader;

namespace {

// Instead of the desktop's other programs.
class Programs : public QObject {
    Q_OBJECT

public:
    // Both changes hold for the whole process, so the object must live for as long as the test
    // clicks on links.
    Programs()
    {
        // Qt calls the handler by its name, which is why open() has to be invokable.
        QDesktopServices::setUrlHandler("x-test", this, "open");
        // Without the desktop's helper nobody knows who opens what.
        qputenv("PATH", "");
    }
    ~Programs() override
    {
        // Qt keeps only a pointer to the handler, which must not outlast the object.
        QDesktopServices::unsetUrlHandler("x-test");
        qputenv("PATH", m_path);
    }
    Q_INVOKABLE void open(const QUrl& url) { opened.append(url.toString()); }
    QStringList opened;

private:
    // Members are initialised before the constructor's body runs, so this still gets the path that
    // the body then empties.
    const QByteArray m_path = qgetenv("PATH");
};

}

// Loads pages from a local test site into the program's browser and checks what the user sees,
// what the site was asked for and what reached the cookie jar or the database. Answers stay
// registered from test to test, and a test that reuses a path such as /advert or /text sets it
// anew. Scripts report through the page's title. Where something must not happen, a fixed wait
// comes before the check, since a check made at once would pass before the page had tried.
class WebTest : public QObject, private WebWindow {
    Q_OBJECT

    // One that searches this site.
    void addEngine()
    {
        // The choice outlasts a single test, so the second caller finds the engine already there.
        if (!PrefsOther::defaultEngine().isEmpty())
            return;
        const Site engine = Site::unique("engine", m_site.url("/search?q={query}"));
        // The engine is stored before the preference names its id, so the preference doesn't point
        // to an engine that isn't there.
        await(Dbm::engine().add(engine));
        PrefsOther::defaultEngine.set(engine.id);
    }
    // Importing a book goes on after the dialog has closed, so callers repeat this with
    // QTRY_VERIFY.
    static bool hasBook(const QString& name)
    {
        const QList<BookPtr> books = await(Dbm::book().gets());
        return std::ranges::any_of(books, [&](const BookPtr& book) { return book->name == name; });
    }

private slots:
    void initTestCase()
    {
        m_site.on("/", page("首页", "<a href='/next'>next</a>"));
        m_site.on("/next", page("第二页"));
        // Puts the query into the title just as it arrived, which makes its encoding visible to
        // the tests.
        m_site.on("/search", [](const TestSite::Request& request) { return page("found " + request.query); });
        // Scripts can't read an HttpOnly cookie, so it can reach the jar only from the engine's
        // own store. The lifetime that /in asks for comes to some 28 years.
        m_site.on("/login", TestSite::Answer::redirect("/in").with("Set-Cookie", "session=abc; Path=/; HttpOnly"));
        m_site.on("/in", page("in", {}, "document.cookie = 'far=1; max-age=900000000'"));
    }
    void cleanup() { closeAll(); }

    void browsing()
    {
        auto* logic = open({{"url", m_site.url("/").mid(7)}, {"title", "书"}});
        QVERIFY(logic);
        // Without a scheme it is a secure one, which this site doesn't speak.
        QTRY_VERIFY(logic->page()->url().startsWith("https://127.0.0.1"));

        load(logic, "/");
        QCOMPARE(logic->text(), "127.0.0.1  首页");
        QCOMPARE(m_site.requests("/").last().headers.value("accept-language"), "zh-CN,zh;q=0.9,en;q=0.8");
        // Without focus the field shows host and title, with focus the full address to edit.
        logic->setFocused(true);
        QCOMPARE(logic->text(), m_site.url("/"));

        // A load that ends while the user types leaves the text alone.
        logic->onChanged("http://a");
        QVERIFY(logic->hasNewAddress());
        logic->page()->reload();
        // One request from the load above and one from the reload. The first attempt was made with
        // https and doesn't count as a request.
        QTRY_COMPARE(m_site.count("/"), 2);
        QTest::qWait(200);
        QCOMPARE(logic->text(), "http://a");
        // The star is for the page in view.
        logic->toggleFav();
        QTRY_VERIFY(await(Dbm::favorite().has(m_site.url("/"))));
        logic->setFocused(false);
        QCOMPARE(logic->text(), "127.0.0.1  首页");

        load(logic, "/next");
        logic->goBack();
        QTRY_COMPARE(logic->page()->title(), "首页");
        QTRY_VERIFY(logic->canGoForward());
        // The mark has to follow the page: this one was starred before the visit to /next, and
        // going back must find that out again.
        QTRY_VERIFY(logic->property("favourite").toBool());

        const QList<Site> visits = await(Dbm::history().gets({}));
        QVERIFY(std::ranges::any_of(visits, [&](const Site& site) { return site.name == "第二页"; }));
    }

    void words_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("title");
        // Unless the number sign and the ampersand are encoded, the first would cut off the rest
        // of the address and the second would begin another parameter.
        QTest::newRow("encoded") << "C# & Co" << "found q=C%23%20%26%20Co";
        QTest::newRow("a colon") << "Re:abc" << "found q=Re%3Aabc";
        // A bare host name that is typed gets searched for, while one that is passed to open() as
        // the url, as in browsing(), is taken for an address.
        QTest::newRow("no scheme") << "example.com" << "found q=example.com";
        QTest::newRow("an address") << m_site.url("/next") << "第二页";
    }
    void words()
    {
        QFETCH(QString, text);
        QFETCH(QString, title);
        addEngine();
        auto* logic = open({});
        logic->loadUrl(text);
        QTRY_COMPARE(logic->page()->title(), title);
    }

    // Whoever has no book sources finds novels this way, and reads them through the button.
    void fromTheSearchPage()
    {
        addEngine();
        Navigator::shared().open("/search");
        auto* search = dynamic_cast<SearchLogic*>(Navigator::shared().top()->logic());
        // The engines are loaded after the page has opened, and the index below is only right once
        // they are there.
        QTRY_VERIFY(search->web()->engines().contains("engine"));
        search->setKeyword("夜行记");
        search->web()->open(int(search->web()->engines().indexOf("engine")), search->keyword());
        QVERIFY(Navigator::shared().top()->logic()->property("transcode").toBool());
    }

    void signingIn()
    {
        // A different path from the one that set the cookies. They have or get the path "/", so
        // they must be sent here too.
        const QString api = m_site.url("/api");
        auto* logic = open({{"url", m_site.url("/login")}});
        QTRY_COMPARE(logic->page()->title(), "in");
        using Pair = std::pair<QString, QString>;
        // Exactly one: a count of two would mean that the cookie was stored twice.
        QTRY_VERIFY(std::ranges::count(CookieStore::cookiesFor(api), Pair("session", "abc")) == 1);
        logic->close();
        // What is to last for decades has no date.
        QTRY_VERIFY(std::ranges::count(CookieStore::cookiesFor(api), Pair("far", "1")) == 1);
        // A session cookie is one without an expiry date, so this covers both the plain cookie and
        // the one with the long lifetime.
        for (const QNetworkCookie& cookie : CookieStore::cookieJar()->cookiesForUrl(QUrl(api)))
            QVERIFY(cookie.isSessionCookie());
    }

    // The engine has lost a cookie that the jar still has: the site doesn't take the user for somebody new.
    void staysSignedIn()
    {
        // Collects all values under the name, so an old and a new cookie side by side show up as
        // two entries.
        const auto kept = [this] {
            QStringList values;
            for (const auto& [name, value] : CookieStore::cookiesFor(m_site.url("/")))
                if (name == u"member")
                    values += value;
            return values;
        };
        // Only a visitor without the cookie is given a new one. If the jar's cookie came too late,
        // the title would be "who" and "nobody" would get into the jar.
        m_site.on("/members", [](const TestSite::Request& request) {
            const bool isKnown = request.headers.value("cookie").contains("member=");
            const TestSite::Answer answer = page(isKnown ? "welcome" : "who");
            return isKnown ? answer : TestSite::Answer(answer).with("Set-Cookie", "member=nobody; Path=/");
        });
        // A lifetime of zero tells the browser to delete the cookie.
        m_site.on("/out", TestSite::Answer(page("out")).with("Set-Cookie", "member=; Path=/; Max-Age=0"));
        QNetworkCookie cookie("member", "li");
        cookie.setPath("/");
        // Goes into the jar only. The engine has to get it from there before it sends its first
        // request.
        CookieStore::addCookies(m_site.url("/"), {cookie});
        auto* logic = open({{"url", m_site.url("/members")}});
        QTRY_COMPARE(logic->page()->title(), "welcome");
        closeAll();
        // Time for cookies that the engine hands over late. Without it the check could pass before
        // "nobody" had arrived.
        QTest::qWait(1200);
        QCOMPARE(kept(), QStringList("li"));

        // Who signs out there is signed out here, too.
        load(open({{"url", m_site.url("/members")}}), "/out");
        closeAll();
        QTRY_COMPARE(kept(), QStringList());
    }

    // A captcha, solved in a page that was opened from a book.
    void visitsForSources()
    {
        BookSource source;
        source.bookSourceUrl = m_site.url();
        // Looks among the cookies that count for this source, which can differ from the general
        // ones for the same address.
        const auto had = [&](const BaseSource& visitor, const QString& name) {
            const auto cookies = CookieStore::cookiesFor(m_site.url("/"), SourceHosts(&visitor).cookies());
            return std::ranges::count(cookies, name, &std::pair<QString, QString>::first) == 1;
        };
        m_site.on(
            "/captcha", page("captcha", {}, "document.cookie = 'cleared=1; path=/'; document.cookie = 'account=li; path=/'"));
        // The general jar knows the account beforehand, and the page sets it once more with the
        // same value. Only "cleared" is new, so only that may become the source's.
        QNetworkCookie cookie("account", "li");
        cookie.setPath("/");
        CookieStore::addCookies(m_site.url("/"), {cookie});
        auto* logic = open({{"url", m_site.url("/captcha")}}, visitFor(&source));
        QTRY_COMPARE(logic->page()->title(), "captcha");
        closeAll();
        // Waiting for the new cookie first gives the next check its meaning: by then the visit has
        // been evaluated.
        QTRY_VERIFY(had(source, "cleared"));
        QVERIFY(!had(source, "account"));

        // What the page of a feed's article sets is the feed's only at home. Otherwise it learns no more than that no machine
        // asks.
        RssSource feed;
        // The same page setup is visited twice. At home the feed gets both cookies, whereas away,
        // with the feed at another site, it gets only the clearance and not the cookie called
        // "away".
        for (const QByteArray name : {"home", "away"}) {
            feed.sourceUrl = name == "home" ? m_site.url() : u"https://feed.example"_qs;
            m_site.on('/' + name,
                page(name, {}, "document.cookie = 'cf_clearance=1; path=/'; document.cookie = '" + name + "=1; path=/'"));
            logic = open({{"url", m_site.url('/' + name)}}, visitFor(&feed));
            QTRY_COMPARE(logic->page()->title(), name);
            closeAll();
            QTRY_VERIFY(had(feed, "cf_clearance"));
            // "home" is there or comes soon, but for "away" the check would be true at once, so a
            // late cookie needs time to show itself.
            QTest::qWait(1200);
            QTRY_COMPARE(had(feed, name), name == "home");
        }

        // The dialog comes before the login page and has to be agreed to. After that the account,
        // which the plain visit above didn't bring, belongs to the source.
        start(openLogin(source.copyWith(), m_site.url("/next"), {}), "signing in");
        QTRY_VERIFY(hasDialog());
        Navigator::shared().top()->close(true);
        QTRY_VERIFY(!hasDialog());
        closeAll();
        QTRY_VERIFY(had(source, "account"));
    }

    // Another site's page leads back to the source's own, which knew the browser before.
    void signingInElsewhere()
    {
        // The same server under its other name. To the browser these are two hosts with separate
        // cookies.
        const QByteArray other = "http://localhost:" + QByteArray::number(QUrl(m_site.url()).port());
        m_site.on("/passport", TestSite::Answer::redirect(m_site.url("/back").toLatin1()));
        m_site.on("/back", TestSite::Answer(page("back")).with("Set-Cookie", "known=member; Path=/"));
        QNetworkCookie cookie("known", "guest");
        cookie.setPath("/");
        // Set beforehand, so that the login changes the value of a known cookie instead of adding
        // a new one.
        CookieStore::addCookies(m_site.url("/"), {cookie});
        BookSource source;
        // The fragment gives this source a different key from the one in visitsForSources(),
        // though both lie at the same site.
        source.bookSourceUrl = m_site.url("#elsewhere");
        start(openLogin(source.copyWith(), other + "/passport", {}), "signing in");
        // One question for each host on the way: first for the login page elsewhere, then for the
        // source's own site that it redirects to.
        for (const QString site : {"localhost", "127.0.0.1"}) {
            QTRY_VERIFY(ViewWindow::find(window().contentItem(), "text", Trans::tr("source_otherLogin_title", {{"site", site}})));
            Navigator::shared().top()->close(true);
        }
        QTRY_COMPARE(m_site.count("/back"), 1);
        closeAll();
        const std::pair<QString, QString> member("known", "member");
        // The new value has replaced "guest" and stands there once.
        QTRY_VERIFY(std::ranges::count(CookieStore::cookiesFor(m_site.url("/"), SourceHosts(&source).cookies()), member) == 1);
    }

    void callback()
    {
        // Nothing in this test listens at the target. The page must recognise the address while it
        // is being redirected, and close with the whole of it, including the code.
        m_site.on("/sso", TestSite::Answer::redirect("http://127.0.0.1:9/done?code=7"));
        const auto result = Navigator::shared().open("/web", {},
            {{"url", m_site.url("/sso?redirect_uri=http%3A%2F%2F127.0.0.1%3A9%2Fdone")},
                {"callback", "http://127.0.0.1:9/done"}});
        // withTimeout() is given a task here, so the deferred result is wrapped in one. After 30
        // seconds without a callback the test fails instead of hanging.
        const auto wait = [](Deferred<QVariant> result) -> Task<QVariant> { co_return co_await result; };
        QCOMPARE(await(withTimeout(wait(result), std::chrono::seconds(30))).toString(), "http://127.0.0.1:9/done?code=7");
    }

    void signIn()
    {
        // Has to live until the sign-in is over, since it plays the service that the program talks
        // to.
        const AccountService service;
        await(withTimeout(CasdoorService::instance().signIn(), std::chrono::seconds(30)));
        QCOMPARE(CasdoorService::nickname(), "小李");
    }

    void article()
    {
        // The policy in the text forbids scripts. If it were lost on the way, the title would
        // change to "ran".
        const QByteArray html = "<meta http-equiv='Content-Security-Policy' content=\"script-src 'none'\"><title>文章</title>"
                                "<a href='/next'>x</a><script>document.title = 'ran'</script>";
        auto* logic = open({}, {{"data", QString::fromUtf8(html)}, {"baseUrl", m_site.url("/a/b")}});
        QTRY_COMPARE(logic->page()->title(), "文章");
        // The text counts as lying at its base address, which is what its relative links are
        // resolved against.
        QCOMPARE(logic->page()->url(), m_site.url("/a/b"));
        cleanup();

        // More than the engine can take.
        logic = open({}, {{"data", QString(300000, u'文')}, {"baseUrl", m_site.url("/next")}});
        // Three bytes a character and three signs for each byte once percent-encoded make 2.7
        // million, more than the two megabytes that Qt WebEngine takes as a text. The page at the
        // base address is loaded in its place.
        QTRY_COMPARE(logic->page()->title(), "第二页");
    }

    // An article of a feed counts as a page of the site that it names: it may embed others' players, and nothing of that site.
    void framesInArticles()
    {
        const QByteArray other = "http://localhost:" + QByteArray::number(QUrl(m_site.url()).port());
        // Two ways to the site's own page, one relative in a frame and one as an object. The third
        // frame lies on another host and may load.
        m_site.on("/feed",
            TestSite::Answer("<rss><channel><item><title>影</title><content:encoded><![CDATA[<iframe src='/buy'></iframe>"
                             "<object data='"
                    + m_site.url("/buy").toLatin1() + "'></object><iframe src='" + other
                    + "/player'></iframe>]]></content:encoded></item></channel></rss>",
                "text/xml"));
        m_site.on("/buy", page("buy"));
        // The request for /playing proves that the player ran. Then it tries to lead its own frame
        // to the page that the article may not embed.
        m_site.on("/player", page("player", {}, "fetch('/playing'); location = '" + m_site.url("/buy").toLatin1() + "'"));
        RssSourceFields feed;
        feed.sourceUrl = m_site.url("/feed");
        RssArticleLogic articles(std::make_shared<RssSource>(feed), {{}, m_site.url("/feed")});
        articles.pages()->refresh();
        QTRY_COMPARE(articles.articles()->count(), 1);
        articles.open(articles.articles()->records()[0].key);
        QTRY_COMPARE(m_site.count("/playing"), 1);
        // The player's change of address follows its request, so it needs a moment before the
        // count means anything.
        QTest::qWait(500);
        QCOMPARE(m_site.count("/buy"), 0);
        QVERIFY(articles.property("opening").toString().isEmpty());
    }

    // Each of these would end the program.
    void onlyTheWeb()
    {
        // Schemes don't depend on case, so a comparison with small letters alone would let the
        // second one through.
        for (const QString address : {"chrome://gpucrash", "Chrome://Kill", "javascript:document.title='ran'", "about:crash"}) {
            auto* logic = open({{"url", address}, {"title", "stays"}});
            QTest::qWait(500);
            // The title that was passed in is still there because no page has come to replace it.
            QCOMPARE(logic->page()->title(), "stays");
            cleanup();
        }
        // Here the address comes as the base of a text, which takes another way in than the url.
        // Nothing is compared: the test goes on only if the program does.
        open({}, {{"data", "<title>x</title>"}, {"baseUrl", "chrome://gpucrash"}});
        QTest::qWait(500);
    }

    // A page may call itself what it likes, but not as if it lay elsewhere; nor may one that it has made itself.
    void titlesAndAddresses()
    {
        // Contains a separator and a foreign address, so that the title alone looks like what a
        // field might show. The real host must still stand in front of it.
        const QString title = "安全 | www.bank.test/login";
        m_site.on("/titled", page(title.toUtf8()));
        auto* logic = open({{"url", m_site.url("/titled")}});
        QTRY_COMPARE(logic->text(), "127.0.0.1  " + title);
        m_site.on("/made",
            page("made", {}, "location = URL.createObjectURL(new Blob(['<title>bank.test</title>'], {type: 'text/html'}))"));
        logic->loadUrl(m_site.url("/made"));
        QTRY_VERIFY(logic->text().endsWith("  bank.test"));
        // Such a page has no host of its own to show, so the full address appears, beginning with
        // the site that made it.
        QVERIFY2(logic->text().startsWith("blob:" + m_site.url()), qPrintable(logic->text()));
    }

    // One that never answers lends its name to no page, nor does one as whose page a feed's text counts. What was typed stays.
    void sitesThatArentInView()
    {
        QTcpServer silent;
        // The system accepts the connection, but nobody reads from it or answers, so the load
        // stays open.
        QVERIFY(silent.listen(QHostAddress::LocalHost));
        const QString bank = "http://localhost:" + QString::number(silent.serverPort()) + "/login";
        auto* logic = open({{"url", m_site.url("/next")}});
        QTRY_COMPARE(logic->text(), "127.0.0.1  第二页");
        logic->page()->openWindow(bank, true);
        // The request is on its way now, and the field must still name the page that can be seen.
        QTRY_VERIFY(silent.hasPendingConnections());
        QTest::qWait(300);
        QCOMPARE(logic->text(), "127.0.0.1  第二页");
        // This time the user asked for the address. It stays in the field although the page in
        // view is still the old one.
        logic->loadUrl(bank);
        QTest::qWait(300);
        logic->goBrowse();
        QTest::qWait(300);
        QCOMPARE(logic->text(), bank);
        logic->page()->openWindow(m_site.url("/"), true);
        QTRY_COMPARE(logic->text(), "127.0.0.1  首页");
        cleanup();

        // For a text from a feed the field shows this word where a host would stand, since the
        // text didn't come from the address that it claims.
        const QString article = Trans::tr("import_type_rssSource") + "  文章";
        const QString html = "<meta http-equiv='Content-Security-Policy' content=\"script-src 'none'\"><title>文章</title>"
                             "<base target=_blank><a href='"
            + m_site.url("/next") + "' style='position:fixed;inset:0'>x</a>";
        logic = open({}, {{"data", html}, {"baseUrl", bank}, {"home", bank}});
        QTRY_COMPARE(logic->text(), article);
        click(logic, "文章");
        QTRY_COMPARE(logic->text(), "127.0.0.1  第二页");
        logic->goBack();
        // Going back must restore the article's label too, not the host of its base address.
        QTRY_COMPARE(logic->text(), article);
    }

    void neverFiles()
    {
        // The path once plain, once behind another scheme and once in capitals.
        for (const QString address : {"file:///etc/passwd", "view-source:file:///etc/passwd", "FILE:///etc/passwd"}) {
            auto* logic = open({{"url", address}});
            QTest::qWait(500);
            // A file that has no title is shown under its name, so "passwd" in the title would
            // mean that it was opened.
            QVERIFY2(!logic->page()->title().contains("passwd"), qPrintable(logic->page()->title()));
            cleanup();
        }
        // The text claims to lie among the files and then tries to move to one. The timer lets it
        // set its title first, and the wait below gives the attempt time to succeed.
        auto* logic = open({},
            {{"data", "<title>stays</title><script>setTimeout(() => location = 'file:///etc/hostname')</script>"},
                {"baseUrl", "file:///etc/"}});
        QTRY_COMPARE(logic->page()->title(), "stays");
        QTest::qWait(300);
        QCOMPARE(logic->page()->title(), "stays");
        // The user may.
        logic->loadUrl("file:///etc/hostname");
        QTRY_COMPARE(logic->page()->title(), "hostname");
    }

    // Each script writes into the title how its attempt ended. The page begins with another title,
    // so an attempt that never ended would fail as well.
    void hostile_data()
    {
        QTest::addColumn<QByteArray>("script");
        QTest::addColumn<QString>("title");
        const auto row = [](const char* name, const QByteArray& script, const char* title) {
            QTest::newRow(name) << script << QString::fromUtf8(title);
        };
        row("files", "fetch('file:///etc/passwd').then(() => document.title = 'read', () => document.title = 'refused')",
            "refused");
        // Without a click a window is refused, and open() returns null, which the title shows as a
        // word.
        row("windows", "document.title = String(window.open('/next'))", "null");
        row("notifications", "Notification.requestPermission().then(answer => document.title = answer)", "denied");
        row("clipboard", "navigator.clipboard.readText().then(text => document.title = text, () => document.title = 'refused')",
            "refused");
        row("the screen",
            "navigator.mediaDevices.getDisplayMedia({video: true}).then(() => document.title = 'seen', () => document.title = "
            "'refused')",
            "refused");
        // typeof gives "undefined" for a name that doesn't exist instead of an error, so two
        // missing names make this doubled word.
        row("objects of the program", "document.title = typeof qt + typeof parseStory", "undefinedundefined");
        // The title is set half a second after the attempt, which only works if the page is still
        // there.
        row("other programs", "setTimeout(() => document.title = 'stays', 500); location = 'mailto:a@b.c'", "stays");
    }
    void hostile()
    {
        QFETCH(QByteArray, script);
        QFETCH(QString, title);
        // Gives the clipboard row something to find.
        QGuiApplication::clipboard()->setText("secret");
        m_site.on("/hostile", page("begins", {}, script));
        // transcode is what the tests with novels set to have a page read, so these scripts run
        // under the same conditions.
        auto* logic = open({{"url", m_site.url("/hostile")}, {"transcode", "true"}});
        QTRY_COMPARE(logic->page()->title(), title);
        QVERIFY(!hasDialog());
    }

    // After a click one comes up if the user agrees, and none for a frame.
    void programs()
    {
        const Programs programs;
        m_site.on("/frame", page("frame", "<a href='x-test:frame' style='position:fixed;inset:0'>frame</a>"));
        m_site.on("/links",
            page("links",
                "<div style='position:fixed;inset:0' onclick=\"for (let n = 0; n < 3; n++) setTimeout(() => location = 'x-test:' "
                "+ n, n * 100)\">x</div>"
                "<iframe src='/frame' style='position:fixed;top:300px;height:200px'></iframe>"));
        auto* logic = open({{"url", m_site.url("/links")}});
        click(logic, "links");
        QTRY_VERIFY(hasDialog());
        // The question alone must not start the program. The list fills only after the answer.
        QVERIFY(programs.opened.isEmpty());
        Navigator::shared().close(true);
        QTRY_COMPARE(programs.opened, QStringList {"x-test:0"});
        QTest::qWait(500);
        // The frame reaches from 300 to 500, so this point hits the link inside it.
        QTest::mouseClick(&window(), Qt::LeftButton, {}, {100, 400});
        QTest::qWait(600);
        // Still the one entry from before: neither the later attempts nor the frame has added any.
        QCOMPARE(programs.opened, QStringList {"x-test:0"});
    }

    // A link that wants a window of its own gets this one, also while adverts keep the page loading.
    void newWindows()
    {
        // The picture would need 100 seconds, so the page counts as loading during the whole test.
        m_site.on("/endless", TestSite::Answer("x").after(std::chrono::seconds(100)));
        m_site.on("/blank",
            page("blank", "<base target=_blank><a href='/next' style='position:fixed;inset:0'>x</a><img src=/endless>"));
        auto* logic = open({{"url", m_site.url("/blank")}});
        click(logic, "blank");
        QTRY_COMPARE(logic->page()->title(), "第二页");
        logic->goBack();
        // The new address has gone into this window's history, so one step back leads to the page
        // with the link.
        QTRY_COMPARE(logic->page()->title(), "blank");
        // The mouse's own button leaves the first page.
        QTest::mouseClick(&window(), Qt::BackButton, {}, {100, 100});
        QTRY_COMPARE(Navigator::shared().routes().size(), 1);
    }

    // The link that was clicked has the window, whatever else its site opens with it. Forms bring what they send.
    void oneClick_data()
    {
        // The links are left open. oneClick() adds a paragraph that fills the window and then
        // closes the tag, so a click at any point hits the link.
        QTest::addColumn<QByteArray>("link");
        const auto row = [](const char* name, const QByteArray& link) { QTest::newRow(name) << link; };
        row("an advert beside it", "<a href=/next target=_blank onclick=\"window.open('/advert')\">");
        row("an advert before it", "<a href=/next onmousedown=\"window.open('/advert')\">");
        // The script opens the link's address itself and then sends its own page to the advert.
        // Returning false keeps the browser from following the link as well.
        row("an advert in its place", "<a href=/next onclick=\"window.open(href); location = '/advert'; return false\">");
        row("an advert in its page's place", "<a href=/next target=_blank onclick=\"setTimeout(() => location = '/advert')\">");
        row("a button with an advert", "<a onclick=\"window.open('/advert'); location = '/next'\">");
        // Following the link only loads the page again, so the window that the script opened is
        // the one that the user wanted.
        row("a link to its own page", "<a href='?' onclick=\"window.open('/next')\">");
        row("an address with small letters", "<a href='/next?q=%e5%b1%b1' target=_blank>");
        // The address already holds escapes, some in small letters. A comparison of the clicked
        // link with the requested window has to see through differences in how it is written.
        row("an address with odd signs", "<a href='/next?q=a|b{c}%20d%2Fe&amp;u=山' target=_blank>");
        row("a form that a script sends",
            "<form method=post target=_blank action=/sent><input type=hidden name=q value=1></form><a "
            "onclick='document.forms[0].submit()'>");
    }
    void oneClick()
    {
        QFETCH(QByteArray, link);
        m_site.on("/advert", page("advert"));
        // Only a request whose body is "q=1" gets the expected title. A window opened with the
        // address alone would say "nothing".
        m_site.on("/sent", [](const TestSite::Request& request) { return page(request.body == "q=1" ? "第二页" : "nothing"); });
        m_site.on("/click", page("click", link + "<p style='position:fixed;inset:0'>x</p></a>"));
        auto* logic = open({{"url", m_site.url("/click")}});
        click(logic, "click");
        QTRY_COMPARE(logic->page()->title(), "第二页");
    }

    // What was clicked before says nothing about a window that a frame asks for.
    void clicksInFrames()
    {
        m_site.on("/frame", page("frame", "<a href=/next target=_blank style='position:fixed;inset:0'>x</a>"));
        // The link fills the upper half and loads its target into the frame in the lower half,
        // without leaving the outer page.
        m_site.on("/frames",
            page("frames",
                "<a href=/frame target=inner style='position:fixed;inset:0 0 50% 0'>x</a>"
                "<iframe name=inner style='position:fixed;top:300px;height:200px'></iframe>"));
        auto* logic = open({{"url", m_site.url("/frames")}});
        click(logic, "frames");
        QTRY_COMPARE(m_site.count("/frame"), 1);
        // The frame's page has been requested but not necessarily drawn. The second click needs
        // its link in place.
        QTest::qWait(500);
        QTest::mouseClick(&window(), Qt::LeftButton, {}, {100, 400});
        QTRY_COMPARE(logic->page()->title(), "第二页");
    }

    // Nor does a link that left the page as it was, such as a download.
    void middleClick()
    {
        // With status 204 a browser stays on the page that it has, so the first click leaves no
        // new page behind.
        m_site.on("/none", TestSite::Answer::error(204, "No Content"));
        m_site.on("/two",
            page("two",
                "<a href=/none style='position:fixed;inset:0 0 50% 0'>x</a><a href=/next style='position:fixed;inset:50% 0 0 "
                "0'>x</a>"));
        auto* logic = open({{"url", m_site.url("/two")}});
        click(logic, "two");
        QTRY_COMPARE(m_site.count("/none"), 1);
        QTest::qWait(500);
        // A hundred pixels above the lower edge lies the second link. The first click, on the
        // other one, must not be taken for the reason of this window.
        QTest::mouseClick(&window(), Qt::MiddleButton, {}, {100, window().height() - 100});
        QTRY_COMPARE(logic->page()->title(), "第二页");
    }

    void deadPages()
    {
        auto* logic = open({{"url", m_site.url("/next")}});
        QTRY_COMPARE(logic->page()->title(), "第二页");
        // Unlike the addresses in onlyTheWeb(), this one is typed by the user and goes through. It
        // ends the process that draws the page, and "gone" records that.
        logic->loadUrl("chrome://kill");
        QTRY_VERIFY(logic->page()->property("gone").toBool());
        // Loading anything else must start a new process and take the mark back.
        logic->loadUrl(m_site.url("/"));
        QTRY_COMPARE(logic->page()->title(), "首页");
        QVERIFY(!logic->page()->property("gone").toBool());
    }

    void wholeScreen()
    {
        // Browsers grant the whole screen only after something that the user did, so the request
        // sits in the click.
        m_site.on("/film", page("film", "<div style='position:fixed;inset:0' onclick='this.requestFullscreen()'>x</div>"));
        auto* logic = open({{"url", m_site.url("/film")}});
        click(logic, "film");
        QTRY_COMPARE(window().visibility(), QWindow::FullScreen);
        QTRY_VERIFY(logic->isFullScreen());
        // This Escape ends the full screen only. The window has to return to its former state
        // together with the page.
        QTest::keyClick(&window(), Qt::Key_Escape);
        QTRY_VERIFY(!logic->isFullScreen());
        QTRY_COMPARE(window().visibility(), QWindow::Windowed);
    }

    // Only the user's scrolling hides the bar, and with it the way out.
    void scrolling()
    {
        // The page scrolls by itself after 300 milliseconds and reports its position 300 later, so
        // at the title "500" it has moved without the user, and the bar must still be there.
        m_site.on("/scroll",
            page("scroll", {},
                "onmouseup = () => scrollBy(0, 100);"
                "setTimeout(() => { scrollTo(0, 500); setTimeout(() => document.title = scrollY, 300) }, 300)"));
        auto* logic = open({{"url", m_site.url("/scroll")}});
        QTRY_COMPARE(logic->page()->title(), "500");
        QVERIFY(logic->property("bar").toBool());
        wheel(-120);
        QTRY_VERIFY(!logic->property("bar").toBool());
        wheel(120);
        QTRY_VERIFY(logic->property("bar").toBool());
        // Nor does a page hide it behind a click.
        QTest::qWait(1100);
        QTest::mouseClick(&window(), Qt::LeftButton, {}, {100, 100});
        QTest::qWait(500);
        QVERIFY(logic->property("bar").toBool());
        // A key that scrolls counts as the user's doing, just like the wheel.
        QTest::keyClick(&window(), Qt::Key_PageDown);
        QTRY_VERIFY(!logic->property("bar").toBool());
    }

    void downloads()
    {
        m_site.on("/book.txt", TestSite::Answer("text", "text/plain"));
        m_site.on("/links", page("links", {}, "location = '/book.txt'"));
        auto* logic = open({{"url", m_site.url("/links")}});
        QTRY_VERIFY(hasDialog());
        // The ending of the address is enough to ask, so the site isn't bothered before the user
        // has decided.
        QCOMPARE(m_site.count("/book.txt"), 0);
        // Then it is shown as a page.
        Navigator::shared().close(false);
        QTRY_VERIFY(logic->page()->url().endsWith("/book.txt"));
        // One request in all: the refused download didn't fetch the file as well.
        QTRY_COMPARE(m_site.count("/book.txt"), 1);
    }

    // Many sites don't name a file in its address.
    void attachments()
    {
        // The text is served only to visitors with the page's cookie, others get "no", so the
        // download has to carry the cookies of the page. The name is captured by value, because
        // the handler is kept after this call.
        const auto attach = [this](const QByteArray& name) {
            m_site.on("/get", [name](const TestSite::Request& request) {
                return TestSite::Answer(request.headers.value("cookie").contains("member=1") ? "第一章 灯\n天色暗了下来。" : "no",
                    "application/octet-stream")
                    .with("Content-Disposition", "attachment; filename=\"" + name + "\"");
            });
        };
        attach("lamp.txt");
        m_site.on("/files", page("files", {}, "document.cookie = 'member=1'; location = '/get?id=7'"));
        open({{"url", m_site.url("/files")}});
        QTRY_VERIFY(hasDialog());
        Navigator::shared().close(true);
        QTRY_VERIFY(hasBook("lamp"));
        // Checks the stored file and not just the entry, since a book could also have been made
        // from the refusal.
        QFile file(Folder::book().filePath("lamp.txt"));
        QVERIFY(file.open(QIODevice::ReadOnly) && file.readAll().startsWith("第一章"));
        cleanup();

        // 山海, as older sites write it.
        attach("\xC9\xBD\xBA\xA3.txt");
        m_site.on("/older", page("older", {}, "document.cookie = 'member=1'; location = '/get?id=8'"));
        open({{"url", m_site.url("/older")}});
        QTRY_VERIFY(hasDialog());
        Navigator::shared().close(true);
        QTRY_VERIFY(hasBook("山海"));
        cleanup();

        attach("lamp.exe");
        open({{"url", m_site.url("/files")}});
        const auto* content = window().contentItem();
        // The kind of file is judged by its name. One that can't be used gets a message instead of
        // a question.
        const QString told = Trans::tr("web_download_unsupported", {{"m", "lamp.exe"}});
        QTRY_VERIFY(ViewWindow::find(const_cast<QQuickItem*>(content), "text", told));
        QVERIFY(!hasDialog());
    }

    // No server has it, and the page forgets it at once.
    void textsOfPages()
    {
        // The text exists only in the page's memory, and its address is withdrawn right after the
        // click. The program must have got hold of it by the time the user answers.
        m_site.on("/made",
            page("made", {},
                "const a = document.createElement('a'); a.download = '夜行.txt';"
                "a.href = URL.createObjectURL(new Blob(['第一章 灯\\n天色暗了下来。'])); a.click(); "
                "URL.revokeObjectURL(a.href)"));
        open({{"url", m_site.url("/made")}});
        QTRY_VERIFY(hasDialog());
        Navigator::shared().close(true);
        QTRY_VERIFY(hasBook("夜行"));
    }

    // A list that a page has made asks like any other before it replaces the user's own.
    void listsOfPages()
    {
        BookSourceFields own;
        // The same address as in the page's list, so the import would replace this source. The
        // names tell the two apart.
        own.bookSourceUrl = "https://a.example";
        own.bookSourceName = "mine";
        await(Dbm::bookSource().upsertAll({own}));
        m_site.on("/list",
            page("list", {},
                "const a = document.createElement('a'); a.download = 'list.json'; a.href = URL.createObjectURL(new Blob(["
                "JSON.stringify([{bookSourceUrl: 'https://a.example', bookSourceName: 'their'}])])); a.click()"));
        open({{"url", m_site.url("/list")}});
        QTRY_VERIFY(hasDialog());
        // The next one may lie where it lay.
        const QPointer<Route> offer(Navigator::shared().top());
        Navigator::shared().close(true);
        // The first dialog offers the file, and the second asks what to do with the source that
        // exists already. Comparing with the first one avoids taking it for the second while it
        // closes.
        QTRY_VERIFY(hasDialog() && Navigator::shared().top() != offer);
        Navigator::shared().close(0);
        // A replacement made in spite of the answer would be written by now.
        QTest::qWait(100);
        QCOMPARE(await(Dbm::bookSource().get("https://a.example"))->bookSourceName, "mine");
    }

    // What calls itself a text may be a page all the same.
    void pagesForTexts()
    {
        // The address ends like a text, but the answer is a page.
        m_site.on("/novel.txt", page("为会员准备", "<h1>请登录</h1>"));
        m_site.on("/text", page("text", {}, "location = '/novel.txt'"));
        open({{"url", m_site.url("/text")}});
        QTRY_VERIFY(hasDialog());
        // Counted before the answer, because books of earlier tests are still in the store.
        const qsizetype before = await(Dbm::book().gets()).size();
        Navigator::shared().close(true);
        const auto title = [] {
            // On the way there the top route may be something other than a web page. Then the
            // title counts as empty and the wait goes on.
            const auto* logic = dynamic_cast<WebviewLogic*>(Navigator::shared().top()->logic());
            return logic ? logic->page()->title() : QString();
        };
        QTRY_COMPARE(title(), "为会员准备");
        QCOMPARE(await(Dbm::book().gets()).size(), before);
    }

    // Whatever a page does, it can be left.
    void leaving_data()
    {
        // The answers range from a script that doesn't give way, through a page that objects to
        // being left, to loads that don't come to an end.
        QTest::addColumn<TestSite::Answer>("answer");
        QTest::newRow("busy") << page("busy", {}, "document.title = 'on'; for (;;);");
        QTest::newRow("holding on") << page(
            "on", {}, "onbeforeunload = event => { event.preventDefault(); return event.returnValue = 'x' }");
        QTest::newRow("endless") << page("on", QByteArray(1000, 'x')).with(TestSite::Ending::endless);
        // The redirect leads to itself, so no page ever arrives.
        QTest::newRow("in circles") << TestSite::Answer::redirect("/leave");
    }
    void leaving()
    {
        QFETCH(TestSite::Answer, answer);
        m_site.on("/leave", answer);
        auto* logic = open({{"url", m_site.url("/leave")}});
        QTRY_VERIFY(m_site.count("/leave") > 0);
        // Time for the script to start, so that the page is closed in the middle of what it does.
        QTest::qWait(300);
        logic->close();
        // Compared at once and not with a retry: the route must go without waiting for the page to
        // agree.
        QCOMPARE(Navigator::shared().routes().size(), 1);
        // Clears the counts, or the next row would see the requests of this one and not wait for
        // its own.
        m_site.forget();
    }

    void advert()
    {
        // Leaves for the target without a click, as an advert's page may after a moment.
        m_site.on("/advert", page("advert", {}, "setTimeout(() => location = '/next', 300)"));
        PrefsOther::advertPage.set(m_site.url("/advert"));
        open({{"url", m_site.url("/advert")}, {"title", "x"}});
        // A page of its own.
        QTRY_COMPARE(Navigator::shared().current(), RouteName::make("/web", {{"url", m_site.url("/next")}}));
        // The base route and the target. The advert's own route has given way, so going back
        // doesn't lead to it.
        QCOMPARE(Navigator::shared().routes().size(), 2);
        const qint64 sinceClick = QDateTime::currentMSecsSinceEpoch() - PrefsOther::lastAdClick();
        // The stored time lies an hour in the past, not at the present moment: 3,600,000
        // milliseconds, with 100 seconds to spare for a slow run.
        QVERIFY(sinceClick >= 3'600'000 && sinceClick < 3'700'000);
        // The preference outlasts the test, and later pages must not be taken for the advert.
        PrefsOther::advertPage.set({});
    }

    // Its adverts keep the page loading.
    void aNovel()
    {
        m_site.on("/endless", TestSite::Answer("x").after(std::chrono::seconds(100)));
        QByteArray list;
        // Twelve chapters with enough text to be recognised, each with links to the list and to
        // the next one. The picture in them doesn't arrive during the test.
        for (int i = 1; i <= 12; ++i) {
            const QByteArray number = QByteArray::number(i);
            list += "<li><a href='/book/" + number + ".html'>第" + number + "章 山路</a></li>";
            m_site.on("/book/" + number + ".html",
                page("第" + number + "章 山路_剑来",
                    "<h1>第" + number + "章 山路</h1><div id=content>"
                        + QByteArray("<p>天色暗了下来，山路上只剩下他一个人，雨越下越大，没有人知道那封信。</p>").repeated(20)
                        + "</div><img src=/endless><a href='/book/'>目录</a> <a href='/book/" + QByteArray::number(i + 1)
                        + ".html'>下一章</a>"));
        }
        m_site.on("/book/", page("剑来最新章节_剑来全文阅读", "<h1>剑来</h1><ul>" + list + "</ul>"));
        auto* logic = open({{"url", m_site.url("/book/3.html")}, {"transcode", "true"}});
        QTRY_VERIFY(logic->isBook());
        logic->read();
        // A second press while the first is still at work must not open a second reader, which the
        // count of routes below would show.
        logic->read();
        QTRY_VERIFY(Navigator::shared().current().startsWith("/read3rd"));
        const auto book = Navigator::shared().page()->argument().value<BookPtr>();
        QCOMPARE(book->name, "剑来");
        // The reading began at chapter 3, but the book must belong to the page with the list.
        QCOMPARE(book->bookUrl, m_site.url("/book/"));
        // The base route, the web page and the reader.
        QCOMPARE(Navigator::shared().routes().size(), 3);
        // Some sites know a visitor by name and cookie.
        const auto nameAt = [this](const QByteArray& path) { return m_site.requests(path).last().headers.value("user-agent"); };
        // The browser asked for the picture, while the list was fetched for the book. Both have to
        // give the same name for a site that compares it.
        QCOMPARE(nameAt("/book/"), nameAt("/endless"));
    }

    // The novel of the page before isn't the one in view.
    void noNovelAfterOne()
    {
        m_site.on("/novel",
            page("山路", "<h1>山路</h1><ul>" + QByteArray("<li><a href=/1.html>第1章 雨</a></li>").repeated(20) + "</ul>"));
        // A page made of frames has no body with text, so there is nothing in it to make a book
        // of, although the button may still be there from the page before.
        m_site.on("/frames", "<title>frames</title><frameset cols=100%><frame src=/next></frameset>");
        auto* logic = open({{"url", m_site.url("/novel")}, {"transcode", "true"}});
        QTRY_VERIFY(logic->isBook());
        logic->loadUrl(m_site.url("/frames"));
        QTRY_COMPARE(logic->page()->title(), "frames");
        QTRY_COMPARE(logic->page()->property("progress"), 1);
        // Must come before the call that causes the warning. Qt Test also fails if the warning
        // doesn't come.
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("making a book of a page"));
        logic->read();
        QTRY_VERIFY(!logic->isReading());
    }

    // The user opens the rest of a list, and nothing else has it.
    void anOpenedList()
    {
        // Shows chapters 31 to 40 at first. A click anywhere fills the list with all 40, which
        // only the page in view then holds.
        m_site.on("/opened/",
            page("夜行记", "<h1>夜行记</h1><ul id=list></ul><a href='javascript:add(1, 40)'>展开</a>",
                "const add = (from, to) => { for (let i = from; i <= to; ++i) list.innerHTML += `<li><a "
                "href=${i}.html>第${i}章`; };"
                "add(31, 40); onclick = () => { list.innerHTML = ''; add(1, 40); document.title = 'all' }"));
        auto* logic = open({{"url", m_site.url("/opened/")}, {"transcode", "true"}});
        QTRY_VERIFY(logic->isBook());
        click(logic, "夜行记", {200, 300});
        QTRY_COMPARE(logic->page()->title(), "all");
        logic->read();
        QTRY_VERIFY(Navigator::shared().current().startsWith("/read3rd"));
        const auto book = Navigator::shared().page()->argument().value<BookPtr>();
        // 40 and not 10: the chapters come from the page as the user left it. Fetching the address
        // again would give the short list.
        QCOMPARE(await(BookOnRead::api_getChapters(book)).size(), 40);
    }

    void inDialogs()
    {
        DialogOptions options;
        options.id = "news";
        options.messageType = 2;
        options.message = "<title>公告</title><h1>新版本</h1>";
        // Shares the result so that the test can go on, work the dialog and look at the answer
        // afterwards.
        const Deferred<bool> answer = share<bool>(showAppDialog(options));
        QTRY_VERIFY(hasDialog());
        auto* logic = dynamic_cast<AppDialogLogic*>(Navigator::shared().top()->logic());
        QTRY_COMPARE(logic->page()->title(), "公告");
        logic->confirm();
        // confirm() sets off the closing, and the result may only be read once it is done.
        QTRY_VERIFY(answer.isDone());
        QVERIFY(answer.operator co_await().await_resume());
    }

    void hiddenPages()
    {
        // The text comes late, between questions, and only with the jar's cookie.
        static std::atomic<qint64> sentAt = 0;
        m_site.on("/text", [](const TestSite::Request& request) {
            sentAt = QDateTime::currentMSecsSinceEpoch();
            return TestSite::Answer(request.headers.value("cookie").contains("key=1") ? "第一章的正文" : "no");
        });
        // Neither the alert nor the new window may hold the script up. The text follows 700
        // milliseconds later and needs the cookie that is put into the jar below.
        m_site.on("/late",
            page("第一章", "<div id=text></div>",
                "alert(1); open('/next'); setTimeout(async () => text.textContent = await (await fetch('/text')).text(), 700)"));
        CookieStore::addCookies(m_site.url("/"), {QNetworkCookie("key", "1")});
        // Earlier tests asked for /next too, and the count below has to begin at zero.
        m_site.forget();
        // Tells when a story is complete enough. The reading goes on until it agrees or gives up.
        const auto hasText = [](const Story& story) { return story.textContent.contains("正文"); };
        const Story story = await(BookServices::readInBrowser(m_site.url("/late"), hasText, {{}, {"127.0.0.1"}}));
        QVERIFY(story.textContent.contains("第一章的正文"));
        QCOMPARE(m_site.count("/next"), 0);
        // Measured from the moment the text was served, so the time that the page needed to start
        // doesn't count.
        QVERIFY(QDateTime::currentMSecsSinceEpoch() - sentAt < 4000);

        // As fast as if somebody saw it being drawn.
        m_site.on("/drawn",
            page("第二章", "<div id=text></div>",
                "let n = 0; const draw = () => n++ < 10 ? setTimeout(() => requestAnimationFrame(draw), 50) : text.textContent = "
                "'第二章的正文'; draw()"));
        // Frame callbacks come only to a page that is being drawn. Ten rounds of 50 milliseconds
        // and a frame each take half a second and more, and would stand still in a page that is
        // merely hidden.
        QVERIFY(hasText(await(BookServices::readInBrowser(m_site.url("/drawn"), hasText, {}))));

        // Not before the whole of it is there.
        m_site.on("/advert.js", TestSite::Answer("0").after(std::chrono::milliseconds(800)));
        // The script in the middle halts the parser for 800 milliseconds. The first half already
        // satisfies hasText, so it alone must not be taken for the whole.
        m_site.on("/halves", page("第三章", "<div id=text>第三章的正文<script src=/advert.js></script>，后半</div>"));
        QVERIFY(await(BookServices::readInBrowser(m_site.url("/halves"), hasText, {})).textContent.contains("后半"));

        // Only what somebody would see.
        m_site.on("/hide.css", TestSite::Answer(".x{display:none}", "text/css"));
        // The last paragraph is hidden by a style sheet and not by its own markup, so only a
        // reader that heeds the computed style leaves it out.
        m_site.on("/seen",
            page("第四章",
                "<link rel=stylesheet href=/hide.css><div id=text>" + QByteArray("<p>第四章的正文，雨还在下。</p>").repeated(9)
                    + "<p class=x>看见这句话的是盗版。</p></div>"));
        QVERIFY(!await(BookServices::readInBrowser(m_site.url("/seen"), hasText, {})).textContent.contains("盗版"));

        // A server may send it on to another host, a script may not.
        const QString other = "http://localhost:" + QString::number(QUrl(m_site.url()).port());
        m_site.on("/moved", TestSite::Answer::redirect(other.toUtf8() + "/late"));
        // Accepts whatever has an address, since these two cases are about where the page lies and
        // not about its text.
        const auto any = [](const Story& story) { return !story.href.isEmpty(); };
        QVERIFY(await(BookServices::readInBrowser(m_site.url("/moved"), any, {})).href.startsWith(other));
        m_site.on("/moving", page("第二章", "text", "location = '" + other.toUtf8() + "/next'"));
        // The story itself doesn't matter here. What counts is that the other host saw no request
        // for /next.
        await(BookServices::readInBrowser(m_site.url("/moving"), any, {}));
        QCOMPARE(m_site.count("/next"), 0);

        // A page that isn't there.
        QCOMPARE(await(BookServices::readInBrowser(m_site.url("/none"), hasText, {})).href, QString());

        // Nothing of it gets at the program's own server.
        TestSite own;
        own.on("/", page("第一章", "第一章的正文"));
        const quint16 port = quint16(QUrl(own.url()).port());
        // Makes the second site's port count as one of the program's own, so everything sent there
        // must be stopped.
        ownPorts::add(port);
        const QByteArray address = "localhost:" + QByteArray::number(port);
        m_site.on("/away", TestSite::Answer::redirect("http://" + address));
        // Four ways to the port: a frame that is redirected, a request, a socket and a worker. The
        // worker runs apart from the page, so a block that holds only in the page would miss it.
        m_site.on("/thief",
            page("第一章", "第一章的正文<iframe src=/away></iframe>",
                "fetch('http://" + address + "', {mode: 'no-cors'}); new WebSocket('ws://" + address
                    + "'); new Worker(URL.createObjectURL(new Blob([\"fetch('http://" + address + "', {mode: 'no-cors'})\"])))"));
        // The page with the attempts is still read as usual.
        QVERIFY(hasText(await(BookServices::readInBrowser(m_site.url("/thief"), hasText, {}))));
        // Once asked for directly and once by way of a redirect from a permitted site.
        for (const QString& url : {own.url("/"), m_site.url("/away")})
            QVERIFY(!hasText(await(BookServices::readInBrowser(url, hasText, {}))));
        ownPorts::remove(port);
        // No request arrived by any of these ways.
        QCOMPARE(own.count(), 0);
    }

    // What the local server sends to browsers on other devices. Each of its views goes when the next one comes.
    void servedPage()
    {
        await(Dbm::group().add(u"甲"_qs));
        await(Server::shared().start());
        auto* logic = open({{"url", "http://127.0.0.1:10101/"}});
        QTRY_COMPARE(logic->page()->url(), "http://127.0.0.1:10101/");
        // The address is known before the page is complete, so the script has to wait for the
        // whole load.
        QTRY_COMPARE(logic->page()->property("progress").toDouble(), 1.0);
        run(R"((async () => {
            const pause = () => new Promise(resolve => setTimeout(resolve, 50));
            while (!document.querySelector('.tabs mdui-tab'))
                await pause();
            // The chosen group stays marked.
            const chosen = () => [...document.querySelectorAll('.chips mdui-chip')].map(chip => Number(chip.selected)).join('');
            while (!document.querySelectorAll('.chips mdui-chip')[2])
                await pause();
            const groups = [chosen()];
            document.querySelectorAll('.chips mdui-chip')[1].click();
            await pause();
            groups.push(chosen());
            for (const tab of document.querySelectorAll('.tabs mdui-tab')) {
                tab.click();
                await pause();
            }
            document.title = 'views: ' + groups + ' ' + [...document.querySelectorAll('main > :not(div), body > mdui-dialog')].map(view => view.localName);
        })())");
        QTRY_VERIFY(logic->page()->title().startsWith("views: "));
        // One digit for each of three chips, 1 where it is chosen: at first "100", and "010" after
        // the click on the second. After going through all tabs only the view of the last one may
        // be left, so a single name follows.
        QCOMPARE(logic->page()->title(), "views: 100,010 reader-sources");
        await(Server::shared().stop());
    }

    // A book that was picked before another group came into view stays.
    void servedPageDeletesWhatItShows()
    {
        const qint64 group = await(Dbm::group().add(u"乙"_qs));
        const auto book = [](const QString& url, qint64 group) {
            return std::make_shared<Book>(BookFields {.bookUrl = url, .name = url, .group = group, .shelf = true});
        };
        // "hidden" is in no group of its own, so it drops out of view when the new group is
        // chosen.
        await(Dbm::book().upsertAll({book("shown", group), book("hidden", 0)}));
        await(Server::shared().start());
        auto* logic = open({{"url", "http://127.0.0.1:10101/"}});
        QTRY_COMPARE(logic->page()->url(), "http://127.0.0.1:10101/");
        QTRY_COMPARE(logic->page()->property("progress").toDouble(), 1.0);
        // Picks one book, changes to the group that doesn't contain it, then picks and deletes the
        // other. The title reports how many bars were there after the change and how many books
        // the bar counted before the deletion.
        run(R"((async () => {
            const until = async find => {
                for (;;) {
                    const found = find();
                    if (found)
                        return found;
                    await new Promise(resolve => setTimeout(resolve, 20));
                }
            };
            const all = (selector, text) => [...document.querySelectorAll(selector)].filter(each => each.textContent.includes(text));
            (await until(() => all('.book', 'hidden')[0])).click();
            (await until(() => all('.chips mdui-chip', '乙')[0])).click();
            await until(() => !all('.book', 'hidden')[0]);
            const before = document.querySelectorAll('.picked').length;
            all('.book', 'shown')[0].click();
            const bar = await until(() => document.querySelector('.picked'));
            const count = bar.querySelector('span').textContent.match(/[0-9]+/)[0];
            bar.querySelector('mdui-button[icon=delete]').click();
            const dialog = await until(() => document.querySelector('body > mdui-dialog[open]'));
            [...dialog.querySelectorAll('mdui-button')].at(-1).click();
            await until(() => !all('.book', 'shown')[0]);
            document.title = 'picked: ' + before + ' ' + count;
        })())");
        // No bar after the change of group, then one book picked. A 2 would mean that the book out
        // of sight was still picked and would be deleted too.
        QTRY_COMPARE(logic->page()->title(), "picked: 0 1");
        QVERIFY(await(Dbm::book().get("hidden"))->shelf);
        // The deleted book is gone from the store, not merely off the shelf.
        QVERIFY(!await(Dbm::book().get("shown")));
        await(Server::shared().stop());
    }

    // The last one: offscreen, pages hear no made-up wheel after it.
    void markedByFinger()
    {
        m_site.on("/words",
            page("words", "<p style='font-size:60px; margin-bottom:4000px'>Lighthouse</p>",
                "document.onselectionchange = () => { document.title = getSelection() }"));
        auto* logic = open({{"url", m_site.url("/words")}});
        QTRY_COMPARE(logic->page()->title(), "words");
        QTest::qWait(300);
        const QPoint word(100, 100);
        QPointingDevice* finger = QTest::createTouchDevice();
        QTest::touchEvent(&window(), finger).press(0, word);
        // The finger stays down until the word is marked, which makes the touch a long press. The
        // menu is expected only after the release.
        QTRY_COMPARE(logic->page()->title(), "Lighthouse");
        QTest::touchEvent(&window(), finger).release(0, word);
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Popover);

        // Who leaves the menu and reads on isn't asked again.
        Navigator::shared().back();
        const QPoint below(100, 500);
        QTest::touchEvent(&window(), finger).press(0, below);
        // Six steps of 10 pixels, about a frame apart, make a drag that the page takes for
        // scrolling and not for a tap.
        for (int way = 10; way <= 60; way += 10) {
            QTest::qWait(16);
            QTest::touchEvent(&window(), finger).move(0, below - QPoint(0, way));
        }
        QTest::touchEvent(&window(), finger).release(0, below - QPoint(0, 60));
        // Shows that the drag arrived. Otherwise the missing menu below would prove nothing.
        QTRY_VERIFY(logic->page()->input()->hasScrolled());
        QTest::qWait(500);
        QVERIFY(Navigator::shared().top()->kind() != Route::Popover);
    }

private:
    // Starts a load and waits until it is over. A finished page already has a progress of 1, so
    // the count of requests has to rise as well, or the state of the old page would pass for the
    // new one.
    void load(WebviewLogic* logic, const QString& path)
    {
        const int before = m_site.count(path.toLatin1());
        logic->loadUrl(m_site.url(path));
        QTRY_VERIFY(m_site.count(path.toLatin1()) > before && logic->page()->property("progress").toDouble() == 1);
        QTRY_COMPARE(logic->page()->url(), m_site.url(path));
        QTest::qWait(100);
    }

    void wheel(int angle)
    {
        // An angle of 120 is one notch of a usual mouse wheel. Negative values scroll down.
        QWheelEvent event({100, 100}, window().mapToGlobal(QPointF(100, 100)), {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&window(), &event);
    }
};

int main(int argc, char** argv) { return runWebTest<WebTest>(argc, argv); }

#include "web_test.moc"

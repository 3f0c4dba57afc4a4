/*
 * Takes book sources through their whole course, from search or explore over details and table of
 * contents to the chapters' text, against a TestSite whose answers are set by path. A search makes
 * the book, its details fill in where the contents are, and the addresses of the chapters tell
 * where a text must end. The site and the log are new for each run of a slot, but nothing here
 * clears cookies, rights or stored sources in between. Further slots check who may use a login,
 * how failures and cancellations mark a source, what scripts can call, and how oversized pages
 * end.
 */
#include "base/charset.h"
#include "model/ana_cache.h"
#include "model/book_names.h"
#include "model/book_source_explore.h"
#include "model/source_ext.h"
#include "net/cookie_store.h"
#include "rules/analyze_rule.h"
#include "rules/analyze_url.h"
#include "rules/source_analyze.h"
#include "rules/source_js_engine.h"
#include "rules/source_rights.h"
#include "script/js_engine.h"
#include "settings/box.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "source_dir.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"
#include "support/fake_screen.h"
#include "support/outcome.h"
#include "support/test_site.h"
#include "support/work_timer.h"

#include <QFile>
#include <QTest>

using namespace reader;
using namespace std::chrono_literals;
using Answer = TestSite::Answer;

// Lets an Answer be a column of test data, as the tables for pagers and script files need.
Q_DECLARE_METATYPE(Answer)

class SourceAnalyzeTest : public QObject {
    Q_OBJECT

    std::unique_ptr<TestSite> m_site;
    // Filled by the log callbacks that source() and jsonSite() install. These hold a pointer to
    // the test object, so a source must not log after it is gone.
    QStringList m_log;

    // A source for a site with a GBK search by POST, a table of contents and chapters over several pages.
    BookSourcePtr source()
    {
        const auto source = std::make_shared<BookSource>();
        source->bookSourceUrl = m_site->url();
        source->bookSourceName = QString::fromUtf8("测试");
        // The options follow the address behind a comma. The key is written in the charset named
        // there: 书 on page 2 is sent as q=%CA%E9&p=2.
        source->searchUrl = R"(/search,{"method":"POST","body":"q={{key}}&p={{page}}","charset":"gbk"})";
        // One entry per line, name and address parted by two colons. Only b has an address, so
        // exploring asks for /sort/1.
        source->exploreUrl = "a::\nb::/sort/{{page}}\nc::";
        source->ruleSearch = {.author = ".author@text",
            .bookList = ".item",
            .bookUrl = "a@href",
            .coverUrl = "img@src",
            .lastChapter = ".last@text",
            .name = "a@text",
            .wordCount = ".words@text"};
        source->ruleExplore = source->ruleSearch;
        source->ruleBookInfo = {.author = ".writer@text", .intro = ".intro@html", .name = "h1@text", .tocUrl = ".toc@href"};
        source->ruleToc = {.chapterList = "li", .chapterName = "a@text", .chapterUrl = "a@href", .nextTocUrl = ".next@href"};
        source->ruleContent = {.content = "#text@text", .nextContentUrl = ".next@href"};
        // A positive start, so that a mark left by a failing step shows as a negative number.
        source->weight = 1;
        source->log = [this](AnaLogLevel, const QString& message, const auto&) { m_log += message; };
        return source;
    }

    static QStringList titles(const QList<ChapterPtr>& chapters)
    {
        QStringList titles;
        for (const ChapterPtr& chapter : chapters)
            titles += chapter->title;
        return titles;
    }
    // A chapter that comes from no table of contents, for slots that only load a text. It has no
    // title, and its address carries no options.
    ChapterPtr chapter(const QString& path) const
    {
        const auto chapter = std::make_shared<Chapter>();
        chapter->url = m_site->url(path);
        chapter->bookUrl = m_site->url("/book/1");
        return chapter;
    }

private slots:
    void initTestCase()
    {
        JsEngine::loadPresetJs();
        await(CookieStore::setup());
    }
    // Runs before each slot and before each row of a table, so counts of requests start at zero,
    // and answers that one row replaced are back for the next.
    void init()
    {
        m_log.clear();
        m_site = std::make_unique<TestSite>();
        // The labels before author and word count belong to the page and must not reach the book:
        // it gets 张三 and 12. Only the second item has an image, and it has neither author nor word
        // count.
        const QByteArray list
            = "<div class=item><a href='/book/1'>书</a><i class=author>作 者：张三</i><i class=words>字数: 12</i></div>"
              "<div class=item><a href='/book/2'>二</a><img src='/2.jpg'></div>";
        m_site->on("/", Answer("home"));
        // Answers in GBK and says so in its header, while /sort/1 sends the same list in UTF-8;
        // both must read alike.
        m_site->on("/search", [list](const auto&) {
            return Answer(charset::encode(QString::fromUtf8(list), "gbk"), "text/html; charset=\"GBK\"");
        });
        m_site->on("/sort/1", Answer(list));
        m_site->on(
            "/book/1", Answer("<h1>书名</h1><b class=writer>李四</b><p class=intro>一<br/>二</p><a class=toc href='/toc/1'>"));
        // Only the first link is a chapter: the second leads to the book's own page, and the third
        // has a blank title. The pager's address is relative to this page, so it means /toc/2?p=2.
        m_site->on("/toc/1",
            Answer("<li><a href='/c/1'>第一章</a><li><a href='/book/1'>书</a><li><a href='/c/9'> </a></li>"
                   "<a class=next href='2?p=2#top'>下一页</a>"));
        // Its pager leads back to the first page, which has been read already; that must end the
        // list instead of going round.
        m_site->on(
            "/toc/2", Answer("<li><a href='/c/2'>第二章</a><li><a href='/c/3'>第三章</a></li><a class=next href='1'>下一页</a>"));
        // The pager stands above and below the text, once with a full path and once relative. Both
        // mean the same page, whose text may be added only once.
        m_site->on(
            "/c/1", Answer("<a class=next href='/c/1_2'>下一页</a><div id=text>甲</div><a class=next href='1_2'>下一页</a>"));
        m_site->on("/c/1_2", Answer("<div id=text>乙</div><a class=next href='1_3'>下一页</a>"));
        // Here the link leads to the next chapter, as on sites where one button serves for both.
        // Only the list of chapter addresses can tell the two apart.
        m_site->on("/c/1_3", Answer("<div id=text>戊</div><a class=next href='/c/2'>下一章</a>"));
        m_site->on("/c/2", Answer("<div id=text>丙</div>"));
        m_site->on("/c/3", Answer("<div id=text>丁</div>"));
    }
    void cleanup() { m_site.reset(); }

    void fromSearchToChapter()
    {
        const BookSourcePtr source = this->source();
        // What a login of an earlier run left counts from the program's first request on.
        Box::open(".ana_cache", FsEntities::documentsPath()).write("__loginHeader_" + source->key(), Json(R"({"Token":"t1"})"));
        const auto books = await(SourceAnalyze::ana_searchBooks(source, QString::fromUtf8("书"), 2));
        QCOMPARE(m_site->requests("/search").value(0).body, "q=%CA%E9&p=2");
        QCOMPARE(m_site->requests("/search").value(0).headers.value("token"), "t1");
        QCOMPARE(books.size(), 2);
        const BookPtr book = books.first();
        QCOMPARE(book->name, QString::fromUtf8("书"));
        QCOMPARE(book->author, QString::fromUtf8("张三"));
        QCOMPARE(book->wordCount, "12");
        QCOMPARE(book->bookUrl, m_site->url("/book/1"));
        QCOMPARE(book->coverUrl, "");
        // The page gives only a path; the book must hold the full address, since it is used later
        // without the page at hand.
        QCOMPARE(books[1]->coverUrl, m_site->url("/2.jpg"));
        QCOMPARE(book->source, source);

        // The reader's own name stays; the site's finds it elsewhere.
        BookNames::rename(*book, u"我的书"_qs);
        QCOMPARE(BookNames::toSearch(*book), u"书"_qs);
        BookNames::takeFromSite(*book, u"旧书"_qs);
        // Each rule finds what the ones before it have set.
        source->ruleBookInfo.kind = "@js:book.author + book.tocUrl.length";
        const auto page = await(SourceAnalyze::ana_getBookInfo(source, book));
        QVERIFY(page);
        // The reader's name comes first and the title from the details next, followed by the two
        // names that the book had before.
        QCOMPARE(BookNames::all(*book).join(' '), u"我的书 书名 书 旧书"_qs);
        QCOMPARE(book->author, QString::fromUtf8("李四"));
        // When this rule runs, the details have already replaced the author, but tocUrl isn't set
        // yet, so its length is 0.
        QCOMPARE(book->kind, QString::fromUtf8("李四0"));
        QCOMPARE(book->tocUrl, m_site->url("/toc/1"));

        QList<qsizetype> sizes;
        // The page that the details came from is handed on, for books that have their chapters
        // there. Here tocUrl names another page, which is fetched.
        const auto chapters = await(SourceAnalyze::ana_getChapters(
            source, book, page, {}, false, [&](const QList<ChapterPtr>& chapters) { sizes += chapters.size(); }));
        QCOMPARE(titles(chapters),
            QStringList({QString::fromUtf8("第一章"), QString::fromUtf8("第二章"), QString::fromUtf8("第三章")}));
        // The callback gets the list as far as it is known, not just the new page's part: one
        // chapter after the first page, three after the second.
        QCOMPARE(sizes, QList<qsizetype>({1, 3}));
        QCOMPARE(m_site->count("/toc/1"), 1);
        // The query of the relative link is sent, and the fragment #top stays behind.
        QCOMPARE(m_site->requests("/toc/2").value(0).query, "p=2");

        QStringList urls;
        for (const ChapterPtr& chapter : chapters)
            urls += chapter->url;
        // The next chapter's text isn't this one's.
        QCOMPARE(await(SourceAnalyze::ana_getChapterContent(source, chapters[0], urls)), QString::fromUtf8("甲乙戊"));
        QCOMPARE(source->weight, 1);
        QVERIFY(m_log.contains(QString::fromUtf8("章节内容[成功]: [测试|我的书|第一章], 共3字")));
    }

    void pagersOfContents_data()
    {
        QTest::addColumn<QStringList>("pages");
        QTest::addColumn<QString>("found");
        QTest::addColumn<int>("requests");
        // Each page is its chapters, and where its pager leads.
        const QStringList three {"1,2>/t/2 /t/2", "3>/t/3 /t/3", "4"};
        // Two chapters, then two links to the same second page; a repeated link costs no second
        // request. Page 2 is /t/2, and so on.
        QTest::newRow("above and below") << three << "1 2 3 4" << 3;
        // The same page with options and without them counts as one, so three pages take three
        // requests.
        QTest::newRow("with options") << QStringList {"1>/t/2,{\"webView\":true} 2", "2>3", "3"} << "1 2 3" << 3;
        QTest::newRow("back and on") << QStringList {"1>2", "2>1 3", "3>2"} << "1 2 3" << 3;
        // The first page links to all pages, itself included. The second repeats chapter 1, which
        // is listed once, and all four pages are read.
        QTest::newRow("a list") << QStringList {"1>1 2 3 4 2", "1", "2", "3"} << "1 2 3" << 4;
        // A single page that brings nothing new doesn't end the search: the third repeats chapter
        // 1, yet its pager leads on to chapter 3.
        QTest::newRow("a page twice") << QStringList {"1>2", "2>3", "1>4", "3"} << "1 2 3" << 4;
        // Two pages in a row without a new chapter do end it. The third and fourth only repeat
        // chapter 2, so the fifth is never asked for and its chapter 3 is not found.
        QTest::newRow("without end") << QStringList {"1>2", "2>3", "2>4", "2>5", "3"} << "1 2" << 4;
    }
    void pagersOfContents()
    {
        QFETCH(QStringList, pages);
        QFETCH(QString, found);
        QFETCH(int, requests);
        const BookSourcePtr source = this->source();
        // The links lie in the text, where an attribute could not hold options.
        source->ruleToc.nextTocUrl = "i@text";
        for (qsizetype i = 0; i < pages.size(); ++i) {
            // A short answer to a redirected request would be asked for again.
            QString page(100, ' ');
            // Titles stand before the >, parted by commas, and links behind it, parted by spaces.
            // The options in a link therefore must not contain a space.
            for (const QString& title : pages[i].section('>', 0, 0).split(','))
                page += u"<li><a href='/c/%1'>%1</a></li>"_qs.arg(title);
            for (const QString& link : pages[i].section('>', 1).split(' ', Qt::SkipEmptyParts))
                page += "<i>" + link + "</i>";
            m_site->on("/t/" + QByteArray::number(i + 1), Answer(page.toUtf8()));
        }
        // Its own links name the page that it leads to.
        m_site->on("/toc", Answer::redirect("/t/1"));
        const auto book = std::make_shared<Book>();
        book->bookUrl = m_site->url("/book/1");
        book->tocUrl = "/toc";
        const auto chapters = await(SourceAnalyze::ana_getChapters(source, book, std::nullopt));
        QCOMPARE(titles(chapters).join(' '), found);
        // The redirected request for /toc is taken off, so that only the pages themselves count.
        QCOMPARE(m_site->count() - 1, requests);
    }

    void pagersOfChapters_data()
    {
        QTest::addColumn<QString>("next");
        QTest::addColumn<Answer>("second");
        QTest::addColumn<QString>("text");
        const Answer more("<div id=text>two</div>");
        QTest::newRow("another page") << "/more" << more << "onetwo";
        // The link has options that the list of chapters doesn't have for this address, and still
        // it must be known as the next chapter.
        QTest::newRow("the next chapter") << "/c/2,{\"webView\":true}" << more << "one";
        // The link looks like a further page, and only the answer's final address shows that it is
        // the next chapter. Its text must then be dropped after loading.
        QTest::newRow("the next chapter after all") << "/more" << Answer::redirect("/c/2") << "one";
        QTest::newRow("the same page") << "/more" << Answer::redirect("/c/one") << "one";
        // Not found means that the chapter ends here, so the text so far is kept. A busy server,
        // as in the next row but one, says nothing about the end, and the text is given up.
        QTest::newRow("no page") << "/more" << Answer::error(404, "Not Found") << "one";
        // Half a chapter is none.
        QTest::newRow("a page that doesn't come") << "/more" << Answer::error(503, "Busy") << "";
        // A script tag in a further page stays part of the text: /ad.js isn't loaded as if it held
        // the chapter.
        QTest::newRow("a short page with an advert")
            << "/more" << Answer("<div id=text>two&lt;script src=\"/ad.js\">&lt;/script></div>")
            << "onetwo<script src=\"/ad.js\"></script>";
        QTest::newRow("a link that leads nowhere") << "javascript:;" << more << "one";
        QTest::newRow("an empty page") << "about:blank" << more << "one";
        // The address is that of the page just read, but method and body differ, so it is another
        // page and must be asked for.
        QTest::newRow("another form") << "/c/one,{\"method\":\"POST\",\"body\":\"p=2\"}" << more << "oneposted";
    }
    void pagersOfChapters()
    {
        QFETCH(QString, next);
        QFETCH(Answer, second);
        QFETCH(QString, text);
        const BookSourcePtr source = this->source();
        source->ruleContent.nextContentUrl = "i@text";
        const QByteArray first = "<div id=text>one</div><i>" + next.toUtf8() + "</i>";
        m_site->on("/c/one", [first](const TestSite::Request& request) {
            return Answer(request.method == "POST" ? "<div id=text>posted</div>" : first);
        });
        // The first page is known by two addresses, the chapter's and the one it was redirected
        // to. A pager that leads back to either must not add the text again.
        m_site->on("/c/1", Answer::redirect("/c/one"));
        m_site->on("/more", second);
        const QStringList chapters {m_site->url("/c/1,{\"webView\":true}"), m_site->url("/c/2")};
        QCOMPARE(await(SourceAnalyze::ana_getChapterContent(source, chapter("/c/1"), chapters)), text);
    }

    // A rule may have its links signed by a script, with what the source knows and what its other scripts have defined.
    void chaptersWithScripts()
    {
        const BookSourcePtr source = this->source();
        source->sourceJsEngine = JsEngine::withPresets();
        // Defined in the engine that belongs to the source, so that rules and address options run
        // later can call it.
        source->sourceJsEngine->evaluate("var sign = (text) => text + 1");
        source->bookSourceComment = "key";
        // The expression $ matches the end of the link, so the replacement appends options to it.
        // Their script runs when the chapter is loaded: /s/1 becomes /s/1?k=key1, as sign adds 1
        // to the comment.
        source->ruleToc.chapterUrl = R"~(a@href##$##,{"js":"result + '?k=' + sign(source.bookSourceComment)"})~";
        m_site->on("/signed", Answer("<li><a href='/s/1'>一</a></li><li><a href='/s/2'>二</a></li>"));
        m_site->on("/s/1", [](const auto& request) { return Answer("<div id=text>" + request.query + "</div>"); });
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = m_site->url("/book/1"), .tocUrl = "/signed"});
        const auto chapters = await(SourceAnalyze::ana_getChapters(source, book, std::nullopt));
        QCOMPARE(chapters.size(), 2);
        QCOMPARE(await(SourceAnalyze::ana_getChapterContent(source, chapters[0], {})), "k=key1");
    }

    // What the browser was given goes to a source where the user has signed in for it, and to nobody who takes its place.
    void loginsOfTheBrowser()
    {
        m_site->on("/members", [](const auto& request) { return Answer(request.headers.value("cookie")); });
        // Stored as the browser's own cookie, not through a source, so no source has a claim to it
        // yet.
        CookieStore::addCookies(m_site->url("/"), {QNetworkCookie("member", "1")});
        // Asks the site, which sends back the cookies it got. A new BookSource is made from the
        // fields each time, so rights must follow from what the source says and not from the
        // object.
        const auto isMember = [this](const BookSourceFields& fields) {
            BookSource source(fields);
            return await(AnalyzeUrl(m_site->url("/members"), {.source = &source}).getStrResponse())
                .body.value_or("")
                .contains("member=1");
        };
        BookSourceFields source;
        source.bookSourceUrl = m_site->url();
        source.loginUrl = m_site->url("/login");
        source.enabledCookieJar = true;
        QVERIFY(!isMember(source));
        // It may be no site of the source's, whatever the source says.
        FakeScreen& screen = FakeScreen::install();
        const auto signIn
            = [&source] { return await(SourceRights::signIn(std::make_shared<BookSource>(source), source.loginUrl)); };
        QVERIFY(!signIn() && !isMember(source));
        screen.answer = 1;
        QVERIFY(signIn() && isMember(source) && signIn());
        // The first call asked and was refused, the second asked and was granted, and the third
        // needed no question.
        QCOMPARE(screen.questions.size(), 2);

        // What lists and tests change isn't a rule, and the library keeps it as it is.
        source.weight = 5;
        source.customOrder = 3;
        source.bookSourceGroup = "group";
        await(Dbm::bookSource().add(source));
        QVERIFY(isMember(*await(Dbm::bookSource().get(source.bookSourceUrl))));
        // Nor does a book that brings its source along.
        QVERIFY(isMember(*BookSource::fromString(toText(source.toJson()))));

        // By hand, and then by somebody's list.
        BookSourceFields edited = source;
        edited.searchUrl = "/search?q={{key}}";
        edited.bookSourceUrl = m_site->url("/new");
        // Moves the rights from the old form of the source to the edited one. The old form loses
        // them, so that one login never serves two sources.
        SourceRights::carryOver(source.toJson(), edited.toJson());
        QVERIFY(isMember(edited));
        QVERIFY(!isMember(source));
        BookSourceFields imported = edited;
        imported.ruleSearch.bookList = "@js:send(result)";
        QVERIFY(!isMember(imported));
        // The imported list has no rights of its own, so carrying over from it gives nothing, even
        // to a source that once had them.
        SourceRights::carryOver(imported.toJson(), source.toJson());
        QVERIFY(!isMember(source));

        // A captcha, solved for a source that shares nothing.
        const QString id = SourceRights::idOf(source.toJson());
        // One visit to the site: values holds the cookies that were there before, then the page
        // sets one, and the result is what the source may send afterwards.
        const auto visit = [&](const char* name, const char* value, const QSet<QByteArray>& values) {
            std::optional before(values);
            SourceRights::addCookies(id, m_site->url("/"), {QNetworkCookie(name, value)}, before);
            // The temporary source lives until the end of the whole expression, so the pointer
            // holds while cookies() is called.
            return CookieStore::cookiesFor(m_site->url("/"), SourceHosts(std::make_unique<BookSource>(source).get()).cookies());
        };
        using Cookies = std::vector<std::pair<QString, QString>>;
        QCOMPARE(visit("member", "1", {"member=1"}), Cookies());
        // Renewed with each page.
        QCOMPARE(visit("member", "2", {"member=1"}), Cookies());
        // This cookie wasn't there before the visit, so it belongs to the captcha and goes to the
        // source. member was, and stays the user's own even with a new value.
        QCOMPARE(visit("cleared", "1", {"member=1"}), (Cookies {{"cleared", "1"}}));
        // Already granted by the visit before, so a new value is taken over although the cookie
        // was there at the start.
        QCOMPARE(visit("cleared", "2", {"member=1", "cleared=1"}), (Cookies {{"cleared", "2"}}));
        // By each page of one visit.
        std::optional before(QSet<QByteArray> {"cleared=2"});
        for (const char* value : {"3", "4"})
            SourceRights::addCookies(id, m_site->url("/"), {QNetworkCookie("cleared", value)}, before);
        QCOMPARE(visit("member", "3", {"member=1"}), (Cookies {{"cleared", "4"}}));
        // This name is taken even if it was there before with the same value, so the source now
        // has two cookies.
        QCOMPARE(visit("cf_clearance", "1", {"cf_clearance=1"}).size(), 2u);
        QVERIFY(CookieStore::cookiesFor(m_site->url("/"), SourceHosts(std::make_unique<BookSource>(imported).get()).cookies())
                .empty());
    }

    // Another site's only where the user says so, once.
    void loginsOfOtherSites()
    {
        Trans::setLocale({"zh", "CN"});
        FakeScreen& screen = FakeScreen::install();
        const auto source = std::make_shared<BookSource>(BookSourceFields {.bookSourceUrl = "https://www.novels.test"});
        const auto signIn = [&](const QString& page) { return await(SourceRights::signIn(source, page)); };
        const auto sites = [&] { return SourceRights(SourceRights::idOf(source->toJson())).sites; };
        // The screen still gives its first answer, a refusal, so nothing may be kept from this
        // call.
        QVERIFY(!signIn("http://www.bank.test/help"));
        QCOMPARE(sites(), QStringList());
        const QString question = screen.take(screen.questions).value(0);
        QVERIFY2(question.contains(" bank.test") && question.contains(" novels.test"), qPrintable(question));
        // A different host of the source's own site, so no question is asked.
        QVERIFY(signIn("https://m.novels.test/login"));
        QVERIFY(screen.questions.isEmpty());
        screen.answer = 1;
        // The consent is for the site and not for one host or page, so the second address needs no
        // new question and is not listed twice.
        QVERIFY(signIn("http://www.bank.test/help") && signIn("http://bank.test/"));
        QCOMPARE(sites(), QStringList("bank.test"));
        QCOMPARE(screen.take(screen.questions).size(), 1);

        // Its address is a name.
        const auto named = std::make_shared<BookSource>(BookSourceFields {.bookSourceUrl = "番茄小说"});
        // A source whose address is only a name has no site of its own, so each login page is
        // foreign to it and the question has to name both.
        QVERIFY(await(SourceRights::signIn(named, "https://fiction.test/login")));
        const QString other = screen.take(screen.questions).value(0);
        QVERIFY2(other.contains("番茄小说") && other.contains(" fiction.test"), qPrintable(other));
    }

    // The rights hang on them: an update that brings a field keeps them, until the source uses it.
    void idsOfSources()
    {
        Json source = BookSourceFields {.bookSourceUrl = "https://a.example"}.toJson();
        const RssSourceFields feed {.sourceUrl = "https://a.example"};
        // Written out in full because kept rights are found by these ids: if they came out
        // differently, users would lose their logins without notice.
        const QString id = "0e75686da2ab6d6a9dbc4bb6b0c04565aed56536f05c070810ea094de2532df5";
        QCOMPARE(SourceRights::idOf(source), id);
        QCOMPARE(SourceRights::idOf(feed.toJson()), "aa316b3b67c8c959b9f1f0e6404c9173da0753b7da883cbb615d84cdb787114f");
        // Fields that are there but say nothing must count like missing ones, at the top, within
        // ruleToc, and in a group of rules that is new altogether.
        source["jsLib"] = source["ruleToc"]["formatJs"] = "";
        source["eventListener"] = false;
        source["ruleLater"] = Json {{"list", ""}};
        QCOMPARE(SourceRights::idOf(source), id);
        // An address without a scheme is the same source as the one with http, so both give one
        // id.
        QCOMPARE(SourceRights::idOf(RssSourceFields {.sourceUrl = "a.example/rss"}.toJson()),
            SourceRights::idOf(RssSourceFields {.sourceUrl = "http://a.example/rss"}.toJson()));
        source["ruleToc"]["formatJs"] = "a";
        QVERIFY(SourceRights::idOf(source) != id);
    }

    // Neither do those that take a source's address find what sites have set for it, nor its mark, which shared lists tell.
    void sessionsOfSources()
    {
        m_site->on("/session", Answer("").with("Set-Cookie", "session=1; Path=/"));
        const auto cookiesOf = [this](const BaseSource& source) {
            return CookieStore::cookiesFor(m_site->url("/"), SourceHosts(&source).cookies());
        };
        BookSourceFields fields;
        fields.bookSourceUrl = m_site->url("/named");
        fields.enabledCookieJar = true;
        BookSource source(fields);
        // The answer sets a cookie, which is kept for this source alone; the checks below look for
        // it through others.
        await(AnalyzeUrl(m_site->url("/session"), {.source = &source}).getStrResponse());
        QCOMPARE(cookiesOf(source).size(), 1u);

        RssSourceFields feed;
        feed.sourceUrl = fields.bookSourceUrl;
        // The same address in another kind of source isn't enough to find the session.
        QVERIFY(cookiesOf(RssSource(feed)).empty());
        BookSourceFields marked;
        marked.bookSourceUrl = SourceRights::idOf(fields.toJson());
        QVERIFY(cookiesOf(BookSource(marked)).empty());

        // What the user changes keeps them, and the old rules don't.
        BookSourceFields edited = fields;
        edited.searchUrl = "/search";
        // As with logins, the session moves to the edited form, and the form before it is left
        // without.
        SourceRights::carryOver(fields.toJson(), edited.toJson());
        QCOMPARE(cookiesOf(BookSource(edited)).size(), 1u);
        QVERIFY(cookiesOf(source).empty());
    }

    // From the time when such rights belonged to a source's address.
    void formerLogins()
    {
        BookSourceFields source;
        source.bookSourceUrl = "https://former.example";
        await(Dbm::bookSource().add(source));
        RssSourceFields feed;
        feed.sourceUrl = "https://feed.example";
        await(Dbm::rssSource().add(feed));
        for (const QString& url : {source.bookSourceUrl, feed.sourceUrl})
            AnaCache::instance().set("__loginSites_" + url, "site.example other.example");
        // Gets no arguments, so it has to find the sources by itself: both must be in the library,
        // and the old entries in the cache, before it runs. The sites are kept there parted by
        // blanks.
        await(SourceRights::keepFormer());
        for (const Json& json : {source.toJson(), feed.toJson()})
            QCOMPARE(SourceRights(SourceRights::idOf(json)).sites, QStringList({"site.example", "other.example"}));
    }

    // Rules may take the text out of its paragraphs.
    void textsOfSeveralPages_data()
    {
        QTest::addColumn<QString>("first");
        QTest::addColumn<QString>("text");
        // The first page ends with a full stop, so the second begins a new paragraph. A closing
        // quotation mark behind the sentence does the same, whereas a comma or a plain letter
        // means that the sentence runs on and the pages are joined directly.
        QTest::newRow("between paragraphs") << u"他走了。"_qs << u"他走了。\n乙"_qs;
        QTest::newRow("behind somebody's words") << u"“走！”"_qs << u"“走！”\n乙"_qs;
        QTest::newRow("within a sentence") << u"他走了，"_qs << u"他走了，乙"_qs;
        QTest::newRow("within a word") << u"他走"_qs << u"他走乙"_qs;
    }
    void textsOfSeveralPages()
    {
        QFETCH(QString, first);
        m_site->on("/c/1", Answer((u"<div id=text>"_qs + first + u"</div><a class=next href='1_2'>"_qs).toUtf8()));
        m_site->on("/c/1_2", Answer("<div id=text>乙</div>"));
        QTEST(await(SourceAnalyze::ana_getChapterContent(source(), chapter("/c/1"), {})), "text");
    }

    // An interface that answers JSON, knows its visitor by a cookie, and moves its books about.
    void jsonSite()
    {
        m_site->on("/api/find", [](const TestSite::Request& request) {
            // The id is above 2 to the power of 53, so a number kept as a double would lose its
            // last digits and the book's address would be wrong. It has to pass through the rules
            // as it is written.
            const QByteArray book = R"({"id":1234567890123456789,"title":"A &amp; B","writer":{"name":"张三"},"tags":["x","y"]})";
            return Answer(R"({"code":0,"list":[)" + book + "]}", "application/json").with("Set-Cookie", "visitor=7; Path=/");
        });
        m_site->on("/api/book/1234567890123456789", Answer::redirect("/api/v2/book"));
        // Answers with the details only if the cookie set by the search comes back; otherwise the
        // book would get an empty object.
        m_site->on("/api/v2/book", [](const TestSite::Request& request) {
            const bool known = request.headers.value("cookie").contains("visitor=7");
            return Answer(known ? R"({"data":{"intro":"一<br>二","toc":"/api/toc?book=5","words":"字数：99"}})" : "{}");
        });
        // Only the first page names a next one. Its 0 on the second isn't a page number but the
        // end of the list.
        m_site->on("/api/toc", [](const TestSite::Request& request) {
            return Answer(request.query == "book=5&page=1" ? R"({"rows":[{"n":"第一章","c":11},{"n":"第二章","c":12}],"next":2})"
                                                           : R"({"rows":[{"n":"第三章","c":13}],"next":0})");
        });
        m_site->on("/api/text", [](const TestSite::Request& request) {
            return Answer(R"({"text":"<p>)" + request.body + R"(</p><p>广告 end</p>"})");
        });

        QFile file(READER_SOURCE_DIR "/tests/rules/json_source.json");
        QVERIFY(file.open(QFile::ReadOnly));
        // The file names its site by a placeholder, as the address of the test site is known only
        // at run time.
        const auto source = BookSource::fromString(QString::fromUtf8(file.readAll()).replace("SITE", m_site->url()));
        source->log = [this](AnaLogLevel, const QString& message, const auto&) { m_log += message; };
        const auto books = await(SourceAnalyze::ana_searchBooks(source, QString::fromUtf8("书")));
        QCOMPARE(books.size(), 1);
        const BookPtr book = books.first();
        QCOMPARE(book->name, "A & B");
        QCOMPARE(book->author, QString::fromUtf8("张三"));
        QCOMPARE(book->bookUrl, m_site->url("/api/book/1234567890123456789"));

        const auto page = await(SourceAnalyze::ana_getBookInfo(source, book));
        QCOMPARE(book->intro, QString::fromUtf8("一\n二"));
        QCOMPARE(book->wordCount, "99");
        QCOMPARE(book->tocUrl, m_site->url("/api/toc?book=5&page=1"));
        const auto chapters = await(SourceAnalyze::ana_getChapters(source, book, page));
        QCOMPARE(titles(chapters),
            QStringList({QString::fromUtf8("第一章"), QString::fromUtf8("第二章"), QString::fromUtf8("第三章")}));
        // The site sends back the body of the request, so this shows that the chapter's own number
        // 12 was posted. The paragraph with the advert has been taken out by the source's rules.
        QCOMPARE(await(SourceAnalyze::ana_getChapterContent(source, chapters[1], {})), "c=12");
    }

    void chaptersAtTheSameTime()
    {
        const BookSourcePtr source = this->source();
        // The script adds the last character of the page's address. Loads that share one engine
        // would show it if one saw the baseUrl of another.
        source->ruleContent.content = "#text@text@js:result + baseUrl.slice(-1)";
        source->sourceJsEngine = std::make_shared<JsEngine>();
        source->sourceJsEngine->setup();
        SourceJsEngine::setupChannels(source);
        m_site->on("/c/3", Answer("<div id=text>丁</div>").after(30ms));
        QList<Deferred<QString>> loads;
        // All four loads are made before the first is awaited. As /c/3 answers 30 ms late, the
        // texts don't come in the order in which they were asked for.
        for (const char* path : {"/c/3", "/c/2", "/c/3", "/c/2"})
            loads += share(SourceAnalyze::ana_getChapterContent(source, chapter(path), {}));
        const auto text = [](Deferred<QString> load) -> Task<QString> { co_return co_await load; };
        for (int i = 0; i < 4; ++i)
            QCOMPARE(await(text(loads[i])), QString::fromUtf8(i % 2 ? "丙2" : "丁3"));
    }

    // A list read by a regular expression; the chapters' text isn't.
    void regularExpressionLists()
    {
        const BookSourcePtr source = this->source();
        // The colon in front makes the list a regular expression, and $1 and $2 are the groups of
        // each match. The pager's rule stays a selector and works on the same page; the link to
        // the book and the blank title drop out as before.
        source->ruleToc
            = {.chapterList = ":<a href='(.*?)'>(.*?)</a>", .chapterName = "$2", .chapterUrl = "$1", .nextTocUrl = ".next@href"};
        const auto book = std::make_shared<Book>();
        book->bookUrl = m_site->url("/book/1");
        book->tocUrl = "/toc/1";
        const auto chapters = await(SourceAnalyze::ana_getChapters(source, book, std::nullopt));
        QCOMPARE(titles(chapters),
            QStringList({QString::fromUtf8("第一章"), QString::fromUtf8("第二章"), QString::fromUtf8("第三章")}));
        QCOMPARE(await(SourceAnalyze::ana_getChapterContent(source, chapters[1], {})), QString::fromUtf8("丙"));
    }

    void failuresAreMarked()
    {
        const BookSourcePtr source = this->source();
        QList<qint64> stored;
        source->updateWeight = [&](const BookSourceFields& source) { stored += source.weight; };
        source->searchUrl = "/missing";
        QVERIFY(await(SourceAnalyze::ana_searchBooks(source, "x")).isEmpty());
        QCOMPARE(await(SourceAnalyze::ana_getChapterContent(source, chapter("/missing"), {})), "");
        const auto book = std::make_shared<Book>();
        book->bookUrl = m_site->url("/missing");
        QVERIFY(!await(SourceAnalyze::ana_getBookInfo(source, book)));
        // The table of contents fails, and the book's own page has the chapters.
        book->tocUrl = "/missing";
        // The chapters are found after all in the page handed over, but the failed table of
        // contents still leaves its mark.
        QCOMPARE(await(SourceAnalyze::ana_getChapters(source, book, SourcePage {"<li><a href=1>一</a>"})).size(), 1);
        // Each step sets a number of its own instead of counting down: -5 for the search, -2 for a
        // text, -4 for the details, -3 for the table of contents.
        QCOMPARE(stored, QList<qint64>({-5, -2, -4, -3}));

        // Without explore addresses there is nothing to fall back on when the search fails, so the
        // whole run does. A pinned weight stays even then.
        source->exploreUrl.clear();
        source->weight = kPinnedWeight;
        QVERIFY(!await(SourceAnalyze::ana_debugSource(source, "x")));
        QCOMPARE(source->weight, kPinnedWeight);

        // An unbalanced rule ends the run, and the log says where.
        source->ruleSearch.bookList = "a[b&&c";
        source->searchUrl = "/search";
        // A page that can't be had gives an empty list, but a rule that can't be read is an error
        // of the source and reaches the caller.
        QVERIFY_THROWS_EXCEPTION(Error, await(SourceAnalyze::ana_searchBooks(source, "x")));
        QVERIFY(m_log.last().startsWith(QString::fromUtf8("搜索书籍[失败]: [测试], ")));
    }

    void textsOfAMegabyte()
    {
        const BookSourcePtr source = this->source();
        const QByteArray text(1 << 20, 'x');
        m_site->on("/search",
            Answer("<b class=item><img src=" + text + "><a href=/book/9>" + text + "</a><i class=author>" + text
                + "</i><i class=last>" + text + "</i></b>"));
        m_site->on(
            "/book/9", Answer("<h1>" + text + "</h1><p class=intro>" + text + "</p><li><a href=/c/1>" + text + "</a></li>"));
        const BookPtr book = await(SourceAnalyze::ana_searchBooks(source, "x")).value(0);
        QCOMPARE(book->coverUrl, "");
        // Each of the three texts came as 1,048,576 letters. Taking the longest shows that none is
        // above 1000.
        QCOMPARE(std::max({book->name.size(), book->author.size(), book->latestChapterTitle.size()}), 1000);
        const auto chapters
            = await(SourceAnalyze::ana_getChapters(source, book, await(SourceAnalyze::ana_getBookInfo(source, book))));
        QCOMPARE(chapters.value(0)->title.size(), 1000);
        // The details bring the long title once more, so the bound must hold there too, not only
        // for the search.
        QCOMPARE(book->name.size(), 1000);
        QCOMPARE(book->intro.size(), 20'000);
    }

    void speedTest()
    {
        const BookSourcePtr source = this->source();
        m_site->on("/", Answer::error(503, "Busy").after(30ms));
        // An error answer is still an answer: the site is reached, and the time until it came is
        // kept.
        QVERIFY(await(SourceAnalyze::ana_testSpeed(source)));
        QVERIFY(source->respondTime >= 30 && source->respondTime < 5000);
        m_site->on("/", Answer("x").with(TestSite::Ending::drop));
        // A dropped connection counts as unreachable. Besides the weight, this sets the time that
        // later keeps the source out of searches.
        QVERIFY(!await(SourceAnalyze::ana_testSpeed(source)));
        QCOMPARE(source->respondTime, kUnreachableTime);
        QCOMPARE(source->weight, -6);
        // An unreachable site is not searched.
        QVERIFY(await(SourceAnalyze::ana_searchBooks(source, "x")).isEmpty());
        QCOMPARE(m_site->count("/search"), 0);
    }

    void cancellationsLeaveNoMark_data()
    {
        // Each row slows down one page that the debugging run asks for, so the cancellation meets
        // it in a different step.
        QTest::addColumn<QByteArray>("slow");
        QTest::newRow("speed test") << QByteArray("/");
        QTest::newRow("search") << QByteArray("/search");
        QTest::newRow("details") << QByteArray("/book/1");
        QTest::newRow("content") << QByteArray("/c/3");
    }
    void cancellationsLeaveNoMark()
    {
        QFETCH(QByteArray, slow);
        const BookSourcePtr source = this->source();
        // Values that a finished step would overwrite, so any mark left by the cancelled run
        // shows.
        source->weight = -2;
        source->respondTime = 77;
        source->cancelToken = CancelToken();
        // Ten seconds against a cancellation after 0.4, so the run is surely waiting for this page
        // when it is stopped.
        m_site->on(slow, Answer("x").after(10s));
        QTimer::singleShot(400, this, [source] { source->cancelToken->cancel(); });
        QVERIFY_THROWS_EXCEPTION(CancelledError, await(SourceAnalyze::ana_debugSource(source, "x")));
        QCOMPARE(source->weight, -2);
        QCOMPARE(source->respondTime, 77);
        // So does a run that begins after it.
        QVERIFY_THROWS_EXCEPTION(CancelledError, await(SourceAnalyze::ana_searchBooks(source, "x")));
        QCOMPARE(source->weight, -2);
    }

    void debugging()
    {
        const BookSourcePtr source = this->source();
        QVERIFY(await(SourceAnalyze::ana_debugSource(source, "x")));
        QCOMPARE(source->weight, 1);
        QCOMPARE(m_site->count("/c/1_2"), 0);
        QVERIFY(m_log.last().startsWith(QString::fromUtf8("调试书源[结束]")) && m_log.last().endsWith(QString::fromUtf8("成功")));

        // The home page has no items, so the run goes on with the explore addresses. The count of
        // 1 also shows that the run before, whose search found a book, didn't ask for them.
        source->searchUrl = "/";
        QVERIFY(await(SourceAnalyze::ana_debugSource(source, "x")));
        QCOMPARE(m_site->count("/sort/1"), 1);
        QVERIFY(await(SourceAnalyze::ana_debugExplore(source)));

        m_site->on("/sort/1", Answer("nothing"));
        QVERIFY(!await(SourceAnalyze::ana_debugSource(source, "x")));
        // Exploring was the last step tried, so its mark is the one that stays: -1.
        QCOMPARE(source->weight, -1);

        source->searchUrl = "/search";
        source->bookSourceType = 1;
        // An answer that never ends; the run must succeed all the same and not wait for the whole
        // of it.
        m_site->on("/c/1", Answer(QByteArray(1000, 'x')).with(TestSite::Ending::endless));
        QVERIFY(await(SourceAnalyze::ana_debugSource(source, "x")));
    }

    void textInAScriptFile()
    {
        // The page holds no words, only the tag of a script file, so the file's content is taken
        // as the text. The site sends back the referer, which must be the chapter's page.
        m_site->on("/c/2", Answer("<div id=text>&lt;script src=\"/text.js\">&lt;/script></div>"));
        m_site->on("/text.js", [](const auto& request) { return Answer("from " + request.headers.value("referer")); });
        QCOMPARE(await(SourceAnalyze::ana_getChapterContent(source(), chapter("/c/2"), {})), "from " + m_site->url("/c/2"));
        // An advert's isn't the text.
        const BookSourcePtr source = this->source();
        source->ruleContent.content = "#text@html";
        // Three hundred characters of words before the tag: the page has a text of its own, which
        // must stay as it is.
        const QByteArray page = QByteArray("words ").repeated(50) + "<script src=\"/text.js\"></script>";
        m_site->on("/c/2", Answer("<div id=text>" + page + "</div>"));
        QCOMPARE(await(SourceAnalyze::ana_getChapterContent(source, chapter("/c/2"), {})), page);
    }

    // A last chapter has little to say, and adverts name files like those that hold a text.
    void shortChapterWithAnAdvert_data()
    {
        QTest::addColumn<Answer>("file");
        QTest::addColumn<bool>("isText");
        QTest::newRow("code") << Answer("!function(e,t){var n=e.createElement('i');t.push(n)}(document,window.ads||[]);")
                              << false;
        QTest::newRow("a call") << Answer("document.writeln(\"<a href='//ad.com'>下载客户端，免费看全本小说</a>\");") << false;
        QTest::newRow("nothing") << Answer("") << false;
        QTest::newRow("gone") << Answer::error(404, "Not Found") << false;
        // Thirty paragraphs of prose, with entities and line breaks but no code, are what marks a
        // file as the text.
        QTest::newRow("the text") << Answer(u"&nbsp;&nbsp;他走到门口（很慢），回头看了看。<br/>"_qs.repeated(30).toUtf8())
                                  << true;
    }
    void shortChapterWithAnAdvert()
    {
        QFETCH(Answer, file);
        QFETCH(bool, isText);
        const BookSourcePtr source = this->source();
        source->ruleContent.content = "#text@html";
        m_site->on("/c/2", Answer("<div id=text>全书完，谢谢大家。<script src=\"/x.js\"></script></div>"));
        m_site->on("/x.js", file);
        const QString text = await(SourceAnalyze::ana_getChapterContent(source, chapter("/c/2"), {}));
        // The file's text takes the place of the page's words and isn't added to them, so just one
        // of the two may be found.
        QCOMPARE(text.startsWith(u"全书完，谢谢大家。"_qs), !isText);
        QCOMPARE(text.contains(u"回头看了看"_qs), isText);
    }

    void scriptsCallTheProgram()
    {
        const BookSourcePtr source = this->source();
        source->sourceJsEngine = std::make_shared<JsEngine>();
        source->sourceJsEngine->setup();
        // Comes after the engine is set up, and gives the scripts in it their way to call the
        // program for this source.
        SourceJsEngine::setupChannels(source);
        source->ruleContent.content
            = "@js:java.put('k', 'v'); JSON.stringify([java.get('k'), java.get('n'), java.put('x'),"
              "java.getString('#text@text'), java.getString(1), java.getStringList('#text@text'),"
              "java.getElement('#text').length, java.md5Encode16('a'), java.t2s('書'), java.ajax('x'),"
              "java.timeFormat('2024/1/5 3:04'), java.timeFormatUTC('2024-01-05T03:04:05Z', 'yyyy-MM-dd HH:mm:ss'),"
              "java.timeFormat('2024/1/5', \"EEE D 'Day'\")])";
        const QString text = await(SourceAnalyze::ana_getChapterContent(source, chapter("/c/2"), {}));
        const auto values = parseJson(text);
        // The checks below go by position, so a call that left out its value would shift the rest;
        // hence the size is checked first.
        QVERIFY2(values && values->size() == 13, qPrintable(text));
        QCOMPARE(values->at(0), "v");
        // A variable that was never put comes back as null.
        QVERIFY(values->at(1).is_null());
        QCOMPARE(values->at(2), "");
        QCOMPARE(values->at(3), "丙");
        QCOMPARE(values->at(4), "");
        QCOMPARE(values->at(5), Json({"丙"}));
        QCOMPARE(values->at(7), "0cc175b9c0f1b6a831c399e269772661");
        QCOMPARE(values->at(8), "書");
        QVERIFY(values->at(9).is_null());
        // The text is read with one-digit month, day and hour, and written with two, in the format
        // used if none is given.
        QCOMPARE(values->at(10), "2024/01/05 03:04");
        QCOMPARE(values->at(11), "2024-01-05 03:04:05");
        // The fifth of January 2024 was a Friday. Letters within single quotes are copied and not
        // read as a pattern.
        QCOMPARE(values->at(12), "Fri 5 Day");
        // Variables come back to the source; the engine serves on.
        QCOMPARE(source->getVariable("k"), "v");
    }

    void badPages_data()
    {
        QTest::addColumn<QByteArray>("page");
        QTest::addColumn<bool>("endless");
        QTest::newRow("endless") << QByteArray(100'000, 'x') << true;
        // 20,480 paragraphs of 1007 bytes, about 20.6 million in all.
        QTest::newRow("20 MB") << "<html>" + ("<p>" + QByteArray(1000, 'x') + "</p>").repeated(20 << 10) << false;
        QByteArray deep;
        // A hundred thousand tags that are never closed, each within the one before; code that
        // calls itself once per level could run out of stack here.
        for (int i = 0; i < 100'000; ++i)
            deep += "<b>";
        QTest::newRow("nested") << deep << false;
        QTest::newRow("empty") << QByteArray() << false;
    }
    void badPages()
    {
        QFETCH(QByteArray, page);
        QFETCH(bool, endless);
        m_site->on("/search", Answer(page).with(endless ? TestSite::Ending::endless : TestSite::Ending::complete));
        const WorkTimer timer;
        // None of these pages has an item, so the outcome is an empty list and no exception, even
        // where the answer never ends.
        QVERIFY(await(SourceAnalyze::ana_searchBooks(source(), "x")).isEmpty());
        QVERIFY(timer.elapsed() < 20'000);
    }
};

QTEST_GUILESS_MAIN(SourceAnalyzeTest)
#include "source_analyze_test.moc"

/*
 * Checks how a novel is read from web pages, with small sites set up for each test. An address
 * goes through Readability::parseStory, which gives a Story; BookOnWeb::fromStory makes a book of
 * it, BookOnWeb::loadFromWeb hands over the chapters, and ChapterOnWeb::loadContentFromWeb fills
 * in the text of one. Some tests go through BookOnRead instead, where what was read is also kept.
 * The slots share the preset scripts and the library that initTestCase prepares, so it has to run
 * before them. A slot ending in _data supplies the rows for the slot of the same name without that
 * ending.
 */
#include "base/regex.h"
#include "books/book_on_read.h"
#include "books/book_on_web.h"
#include "books/book_services.h"
#include "books/further_sites.h"
#include "books/import/book_name_extractor_v2.h"
#include "books/plain_site.h"
#include "books/readability.h"
#include "books/story_ext.h"
#include "script/js_engine.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "store/library.h"

#include <QScopeGuard>
#include <QTest>

using namespace reader;
using MakeSite = std::function<NovelSitePtr()>;

namespace {

// Keeps the order of the chapters, so comparing two such lists also finds chapters that are
// doubled, missing or out of place.
QStringList titlesOf(const QList<ChapterPtr>& chapters)
{
    QStringList titles;
    for (const ChapterPtr& chapter : chapters)
        titles += chapter->title;
    return titles;
}

// Sites break and indent the same text differently. Both sides of a comparison go through this, so
// only the characters that can be seen count.
QString withoutBlanks(const QString& text) { return Regex(u"\\s+"_qs).replace(text, QString()); }

// The address is given twice to parseStory: as the page to read and as the page one comes from.
// particularSite() shows where the two differ.
BookPtr bookOf(const QString& url)
{
    return await(BookOnWeb::fromStory(await(Readability::parseStory(url, url, Readability::hasText)), url));
}

// The callback replaces the whole list instead of adding to it. If chapters are handed over more
// than once, the last list is the one that stays.
BookPtr openBook(const QString& url)
{
    const BookPtr book = bookOf(url);
    await(BookOnWeb::loadFromWeb(book, [book](const QList<ChapterPtr>& chapters) { book->chapters = chapters; }));
    return book;
}

}

class BookOnWebTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Both are needed once for the whole run: the preset scripts before pages are parsed, the
        // library before a test stores or looks up a book.
        JsEngine::loadPresetJs();
        openLibrary();
    }

    void novels_data()
    {
        QTest::addColumn<MakeSite>("make");
        // A row holds the function that makes a site, not the site itself. novels() calls it, so a
        // site exists only while its own row runs.
        const auto add = [](const char* name, const MakeSite& make) { QTest::newRow(name) << make; };
        add("newest on top, GBK", &newestOnTop);
        add("many pages", &manyPages);
        add("tables, traditional", &tables);
        add("backwards", &backwards);
        add("English", &english);
        add("for telephones", &forTelephones);
        add("archive", &archive);
        add("bare", &bare);
        add("only a menu", &onlyMenu);
        add("numbered pages", &numberedPager);
        add("the newest only", &newestOnly);
        // The lambda copies the description, because the row is run after novels_data() has
        // returned and its locals are gone.
        const auto plain
            = [](const char* name, const Plain& how) { QTest::newRow(name) << MakeSite([how] { return plainSite(how); }); };
        // The four paths are, in order, the contents, its further pages, a chapter and the further
        // page of a chapter, as the rows below spell them out. %1 takes the number. Here the
        // contents lie at the root, so no folder tells the book from the site.
        plain("one novel only", {"/", "/list_%1.html", "/%1.html", "/%1_2.html"});
        plain("its name leads back",
            {.contents = "/novel/",
                .furtherContents = "/novel/list%1.html",
                .chapter = "/novel/c%1.html",
                .furtherPage = "/novel/c%1-2.html",
                .back = "山海夜话"});
        plain("all are pages",
            {.contents = "/toc",
                .furtherContents = "/toc/%1",
                .chapter = "/chapter/%1",
                .furtherPage = "/chapter/%1/2",
                .next = "下一页"});
        // The title names a chapter between the name of the book and that of the site. The book
        // must still be called what novel() says, without the chapter.
        plain("its title names the newest",
            {.contents = "/book/1/",
                .furtherContents = "/book/1/index_%1.html",
                .chapter = "/book/1/%1.html",
                .furtherPage = "/book/1/%1_2.html",
                .title = "山海夜话最新章节_第24章_书屋"});
        plain("bare numbers",
            {.contents = "/index.html",
                .furtherContents = "/list%1.html",
                .chapter = "/c%1.html",
                .furtherPage = "/c%1_2.html",
                .hasNumbers = true});
    }
    void novels()
    {
        QFETCH(MakeSite, make);
        const NovelSitePtr site = make();
        const BookPtr book = openBook(site->url(site->opened));
        QCOMPARE(book->name, site->novel().name);
        // The whole list is compared in order, so a site that lists its newest chapters first must
        // still come out in reading order.
        QCOMPARE(titlesOf(book->chapters), site->novel().titles);
        // The same book from each chapter.
        QCOMPARE(bookOf(book->chapters[1]->url)->bookUrl, book->bookUrl);
        // One may also start at other lists of the site. Each must lead to the complete book and
        // not just to the chapters it shows itself.
        for (const QString& list : site->lists)
            QCOMPARE(titlesOf(openBook(site->url(list))->chapters), site->novel().titles);
        // Loads chapters 0, 3, 6 and so on. The index also picks the expected text from
        // Novel::text, so a chapter that got its neighbour's text fails here.
        for (qsizetype i = 0; i < book->chapters.size(); i += 3) {
            const ChapterPtr chapter = book->chapters[i];
            await(ChapterOnWeb::loadContentFromWeb(chapter, book));
            const QString text = Novel::text(i).join(QString());
            // A site may set speech in corner brackets where the expected text has curly quotes.
            // They are made alike on the side that was read, before the two are compared.
            QCOMPARE(withoutBlanks(*chapter->content).replace("「", "“").replace("」", "”"), withoutBlanks(text));
        }
    }

    void names_data()
    {
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("address");
        QTest::addColumn<QString>("name");
        QTest::newRow("quoted") << u"最新《斗破苍穹》全文"_qs << QString() << u"斗破苍穹"_qs;
        QTest::newRow("in brackets") << u"【夜行记】在线阅读"_qs << QString() << u"夜行记"_qs;
        // With no brackets around it, the name is what stands before the words for "newest
        // chapters"; those words and the name of the site are dropped.
        QTest::newRow("long run") << u"我在精神病院学斩神最新章节_书屋"_qs << QString() << u"我在精神病院学斩神"_qs;
        // The name begins with a word that is elsewhere mere decoration, and it has to stay. The
        // run of Chinese characters ends at the Latin F, so the F is not part of the result.
        QTest::newRow("begins with such a word") << u"全部成为F最新章节"_qs << QString() << u"全部成为"_qs;
        QTest::newRow("separator") << u"The Salt Road - Chapter 1"_qs << QString() << u"The Salt Road"_qs;
        // The title offers no name here, so the one in the path of the address is taken. The next
        // row has none in either place and gives an empty string.
        QTest::newRow("in the address") << u"Read"_qs << u"https://a.b/book/夜行记/1"_qs << u"夜行记"_qs;
        QTest::newRow("none") << u"Read"_qs << u"https://a.b/1"_qs << QString();
        // Cut after 20 characters: "A Very Long Name Of" has 19 and the blank behind it is the
        // twentieth. The blank is not trimmed afterwards.
        QTest::newRow("too long") << u"《A Very Long Name Of A Book (Volume 2)!》"_qs << QString() << u"A Very Long Name Of "_qs;
    }
    void names()
    {
        QFETCH(QString, title);
        QFETCH(QString, address);
        QTEST(BookNameExtractorV2::extract(title, address), "name");
    }

    void pagesWithoutBook()
    {
        TestSite site;
        const QByteArray text = "<div id=content>" + QByteArray("It rained, and nobody came.<br>").repeated(20) + "</div>";
        // Sets up the page and waits for it to be parsed, but returns the making of the book as a
        // task. The caller can then either await the book or ask failureOf why there is none.
        const auto open = [&](const QByteArray& path, const QByteArray& html) {
            site.on(path, Answer(html));
            const QString url = site.url(path);
            return BookOnWeb::fromStory(await(Readability::parseStory(url, url, Readability::hasText)), url);
        };
        // Text alone, without links to a contents page or to other chapters, makes no book. Only
        // the start of the message is compared, so more may follow the address.
        QVERIFY(failureOf(open("/news", text)).startsWith(u"无效的网页: "_qs + site.url("/news")));
        // The page looks like a chapter, but its link to the contents leads to /gone/, where this
        // site has nothing. The message therefore blames the contents and not the page.
        const QByteArray chapter = "<h1>第五章</h1>" + text + "<a href=/gone/>目录</a><a href=/1/6.html>下一章</a>";
        QCOMPARE(failureOf(open("/1/5.html", chapter)), u"无效的目录"_qs);
        // The site may have its contents again tomorrow.
        const BookPtr named = await(open("/1/7.html",
            "<meta property='og:novel:book_name' content='夜行记'><meta property='og:novel:read_url' content='/1/'>" + chapter));
        QCOMPARE(named->name, u"夜行记"_qs);
        // Nothing is set up under /1/ either, yet the page itself names the book and its contents,
        // and that is enough. The relative address it gives comes out as a full one.
        QCOMPARE(named->tocUrl, site.url("/1/"));
        // There is no heading and no meta element, only a title and a list, so the name has to
        // come from the title.
        const BookPtr untitled
            = await(open("/2/", "<title>斗破苍穹</title><ul><li><a href=1>第一章 a</a><li><a href=2>第二章 b</a></ul>"));
        QCOMPARE(untitled->name, u"斗破苍穹"_qs);
    }

    // Half a text would be kept as the whole one.
    void brokenChapters_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QString>("text");
        // A page that does not exist ends the chapter: what was read before it counts as the whole
        // text, and nothing fails.
        QTest::newRow("the second page is missing") << 404 << u"First."_qs;
        QTest::newRow("the second page fails") << 503 << QString();
        // The status is 200, but the page asks for verification instead of giving text. It has to
        // count as a failure just like the 503 above, so a good status alone is not enough.
        QTest::newRow("the second page wants to know who comes") << 200 << QString();
    }
    void brokenChapters()
    {
        QFETCH(int, status);
        TestSite site;
        // The two links differ by one character. "Next page" goes on with this chapter and must be
        // followed, while "next chapter" belongs to other text.
        site.on("/1/5.html", Answer("<div id=content>First.</div><a href=5_2.html>下一页</a><a href=6.html>下一章</a>"));
        site.on("/1/5_2.html",
            status == 200 ? Answer("<title>安全验证</title><p>访问过于频繁，请完成验证后继续。</p>")
                          : Answer::error(status, "no"));
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = site.url("/1/")});
        const auto chapter = std::make_shared<Chapter>(ChapterFields {.url = site.url("/1/5.html"), .bookUrl = book->bookUrl});
        const QString failure = failureOf(ChapterOnWeb::loadContentFromWeb(chapter, book));
        // After a failure the content may be unset or empty. Both count as no text, and what
        // matters is that "First." is not left behind as if it were all.
        QTEST(chapter->content.value_or(QString()), "text");
        QCOMPARE(failure.isEmpty(), status == 404);
    }

    // Only what has such characters.
    void raisedAndLowered()
    {
        TestSite site;
        // The digits and the minus have raised or lowered forms, also through the nested i
        // element. "st" and "[1]" stay as they are, and the 1 is not raised by itself between
        // plain brackets. The tag in capitals must be read like the others.
        site.on("/1/5.html",
            Answer("<div id=content>H<sub>2</sub>O, 10<sup><i>&minus;3</i></sup>, the 1<SUP>st</SUP> of May.<sup>[1]</sup></div>"
                   "<a href=6.html>下一章</a>"));
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = site.url("/1/")});
        const auto chapter = std::make_shared<Chapter>(ChapterFields {.url = site.url("/1/5.html"), .bookUrl = book->bookUrl});
        await(ChapterOnWeb::loadContentFromWeb(chapter, book));
        QCOMPARE(*chapter->content, u"H₂O, 10⁻³, the 1st of May.[1]"_qs);
    }

    // What is kept is never asked for again.
    void nothingFound_data()
    {
        QTest::addColumn<QByteArray>("html");
        QTest::newRow("empty") << QByteArray("<h1>第5章</h1><div id=content></div>");
        QTest::newRow("only an advert") << QByteArray("<h1>第5章</h1><div id=content>天才一秒记住本站地址：www.a.com</div>");
        QTest::newRow("a question") << QByteArray("<h1>第5章</h1><div id=content>请输入验证码继续阅读</div>");
        // Unlike the rows above, this page has neither a heading nor a place for the text. It is
        // what a site may show in place of the chapter.
        QTest::newRow("another page") << QByteArray("<title>Just a moment...</title><p>Verifying you are human.</p>");
    }
    void nothingFound()
    {
        QFETCH(QByteArray, html);
        TestSite site;
        // The usual links are added to every row, so the page looks like a chapter by its buttons
        // and only the text is lacking.
        const QByteArray buttons = "<a href=4.html>上一章</a><a href=./>目录</a><a href=6.html>下一章</a>";
        site.on("/1/5.html", Answer(html + buttons));
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = site.url("/1/")});
        const auto chapter = std::make_shared<Chapter>(ChapterFields {.url = site.url("/1/5.html"), .bookUrl = book->bookUrl});
        // The first call must report the chapter as missing instead of storing an empty text or
        // the site's notice as its content.
        QCOMPARE(await(BookOnRead::api_cacheChapter(book, chapter)), BookOnRead::Cached::missing);
        await(BookOnRead::api_getChapterContent(book, chapter));
        QCOMPARE(chapter->showContent(), QString());
        // Setting the same path again replaces the answer. If the useless page had been kept, the
        // new text would not be fetched and the checks below would fail.
        site.on("/1/5.html", Answer("<h1>第5章</h1><div id=content>灯亮了。</div>" + buttons));
        QCOMPARE(await(BookOnRead::api_cacheChapter(book, chapter)), BookOnRead::Cached::now);
        QCOMPARE(await(BookOnRead::api_getChapterContent(book, chapter))->showContent(), u"灯亮了。"_qs);
    }

    // The rest of a list comes with a click. Later the site tells only what is new.
    void openedLists()
    {
        TestSite site;
        // Makes a contents page with chapters from..to. Its last link runs a script, so there is
        // no address behind it that could be read for the rest.
        const auto list = [](int from, int to) {
            QByteArray html = "<title>夜行记</title><h1>夜行记</h1><ul>";
            for (int i = from; i <= to; ++i)
                html += QString(u"<li><a href=/1/%1.html>第%1章</a>"_qs.arg(i)).toUtf8();
            return Answer(html + "</ul><a href='javascript:all()'>点击展开全部章节</a>");
        };
        site.on("/1/", list(1, 40));
        const QString url = site.url("/1/");
        const Story shown = await(Readability::parseStory(url, url, Readability::hasChapters));
        // From now on the site shows only chapters 31 to 40. The first thirty can then come only
        // from the story that was read before.
        site.on("/1/", list(31, 40));
        const BookPtr book = await(BookOnWeb::fromStory(shown, url));
        // The new list is gathered apart and assigned after the load, so book->chapters still
        // holds the earlier one while loadFromWeb works.
        const auto load = [book] {
            QList<ChapterPtr> found;
            await(BookOnWeb::loadFromWeb(book, [&](const QList<ChapterPtr>& chapters) { found = chapters; }));
            book->chapters = found;
            return titlesOf(found);
        };
        QCOMPARE(load(), numbered(40, u"第%1章"_qs));
        // Chapters 33 to 40 are known already and 41 and 42 are new: 40 and 2 make 42, with none
        // doubled.
        site.on("/1/", list(33, 42));
        QCOMPARE(load(), numbered(42, u"第%1章"_qs));
        // A list that is shorter than what is known takes nothing away, so all 42 stay.
        site.on("/1/", list(1, 20));
        QCOMPARE(load(), numbered(42, u"第%1章"_qs));
    }

    // It gives them to those who come from the book, and a sheet hides what its chapters say of the site.
    void particularSite()
    {
        TestSite site;
        const QString url = site.url("/1/");
        QByteArray list = "<title>夜行记</title><h1>夜行记</h1><ul>";
        for (int i = 1; i <= 3; ++i) {
            const QByteArray number = QByteArray::number(i);
            list += "<li><a href=" + number + ".html>第" + number + "章 灯</a>";
            // The handler copies the number and the address, since it answers requests after this
            // turn of the loop is over.
            site.on("/1/" + number + ".html", [=](const TestSite::Request& request) {
                // A chapter is given only if the request names the contents page as the one it
                // comes from. This is why parseStory below gets that address as its second
                // argument.
                if (request.headers.value("referer") != url.toUtf8())
                    return Answer::error(403, "Forbidden");
                return Answer("<link rel=stylesheet href='/s.css?a=1&amp;b=2'><h1>第" + number + "章 灯</h1><div id=content><p>第"
                    + number
                    + "盏灯亮了，山路上没有人，只有风从谷口吹过来，一阵紧似一阵。</p><p class=x7>快来看看。</p></div><a "
                      "href=./>目录</a><a href=9.html>下一章</a>");
            });
        }
        site.on("/1/", Answer(list + "</ul>"));
        // The sheet hides the paragraph of class x7, so that sentence must be absent from the
        // text. In the link to the sheet, the ampersand is written as an entity.
        site.on("/s.css", Answer("p{margin:0} .x7{display:none}", "text/css"));

        const QString opened = site.url("/1/2.html");
        const BookPtr book
            = await(BookOnWeb::fromStory(await(Readability::parseStory(opened, url, Readability::hasText)), opened));
        QCOMPARE(book->bookUrl, url);
        await(BookOnRead::api_getChapters(book));
        // One reads on at the chapter from whose page the book was made.
        QCOMPARE(book->durChapterIndex, 1);
        // The index counts from 0 and the lamps from 1. as_const keeps the loop from detaching the
        // shared list.
        for (const ChapterPtr& chapter : std::as_const(book->chapters))
            QCOMPARE(await(BookOnRead::api_getChapterContent(book, chapter))->showContent(),
                u"第%1盏灯亮了，山路上没有人，只有风从谷口吹过来，一阵紧似一阵。"_qs.arg(chapter->index + 1));
        // All the chapters name the same sheet, which is fetched once and then used again.
        QCOMPARE(site.count("/s.css"), 1);

        // The book must be stored before knownPlace is asked. One made anew from the third chapter
        // then gets place 2, counted from 0, while the stored book itself gets none.
        await(Dbm::book().record(book));
        const BookPtr again
            = await(BookOnWeb::fromStory(await(Readability::parseStory(site.url("/1/3.html"), url, Readability::hasText)), url));
        QCOMPARE(await(BookOnWeb::knownPlace(again)), std::optional<qint64>(2));
        QCOMPARE(await(BookOnWeb::knownPlace(book)), std::nullopt);
    }

    void endlessPages()
    {
        TestSite site;
        // Each has another one behind it, with the same chapters or the same text.
        site.on("/book/1", [](const TestSite::Request& request) {
            // mid(5) skips "page=", so "page=3" leads on to 4. The first request has no query,
            // which reads as 0 and leads to 1. Each address is new, so remembering the visited
            // ones would not end the chain.
            const QByteArray next = QByteArray::number(request.query.mid(5).toInt() + 1);
            return Answer("<ul><li><a href=/book/1/1>第1章 a</a><li><a href=/book/1/2>第2章 b</a></ul><a href='?page=" + next
                + "'>下一页</a>");
        });
        site.on("/book/1/1", [](const TestSite::Request& request) {
            const QByteArray next = QByteArray::number(request.query.mid(5).toInt() + 1);
            return Answer("<div id=content>Once.</div><a href='?page=" + next + "'>下一页</a><a href=2>下一章</a>");
        });
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = site.url("/book/1"), .tocUrl = site.url("/book/1")});
        await(BookOnWeb::loadFromWeb(book, [book](const QList<ChapterPtr>& chapters) { book->chapters = chapters; }));
        QCOMPARE(book->chapters.size(), 2);
        await(ChapterOnWeb::loadContentFromWeb(book->chapters[0], book));
        QCOMPARE(book->chapters[0]->content, u"Once."_qs);
        // Counts the requests for contents and text together. Both have to stop soon after a page
        // brings nothing new.
        QVERIFY(site.count() < 6);
        book->cancelToken = CancelToken();
        // The token is cancelled before the load begins, and the load must then report a failure
        // instead of ending quietly.
        book->cancelToken->cancel();
        QVERIFY(!failureOf(BookOnWeb::loadFromWeb(book, [](const auto&) { })).isEmpty());
    }

    // What was read stays; the rest comes once the site is back.
    void siteStops()
    {
        const NovelSitePtr site = newestOnTop();
        const BookPtr book = openBook(site->url(site->opened));
        // Each call makes a Chapter of its own from the fields, so the text is asked for through
        // BookOnRead and not taken from an object used before.
        const auto text = [&](qsizetype i) {
            const auto chapter = std::make_shared<Chapter>(ChapterFields(*book->chapters[i]));
            return await(BookOnRead::api_getChapterContent(book, chapter))->showContent();
        };
        const QString first = text(0);
        // Without this, two empty texts would be equal below and the check would prove nothing.
        QVERIFY(first.size() > 200);
        const QByteArray path = "/book/12/101.html";
        // The page is fetched from the site's description before the path is overwritten, so that
        // it can be put back later.
        const Answer second = site->page(path);
        site->site().on("/book/12/100.html", Answer().with(TestSite::Ending::drop));
        site->site().on(path, Answer().with(TestSite::Ending::drop));
        QCOMPARE(text(0), first);
        QCOMPARE(text(1), QString());
        // The failed attempt must not have been kept as an empty chapter, or the text would not
        // appear now that the page is back.
        site->site().on(path, second);
        QVERIFY(text(1).size() > 200);
    }

    // A browser reads only what a script writes.
    void scriptedPages()
    {
        TestSite site;
        site.on("/1/5",
            Answer("<div id=content>正在加载，请稍候</div><a href=4>上一章</a><a href=6>下一章</a><script src=a.js></script>"));
        // Lets in browsers only.
        site.on("/1/7", Answer::error(403, "Forbidden"));
        site.on("/1/6", Answer("<div id=content>By itself.</div><a href=5>上一章</a>"));
        QStringList shown;
        QSet<QString> signedIn;
        // Puts a fake browser in place of the service and keeps the real one. The fake notes which
        // addresses it is asked for and offers its story only if the caller's own test finds it
        // good enough.
        const auto browser = std::exchange(
            BookServices::readInBrowser, [&](QString url, Readability::Enough enough, SourceCookies cookies) -> Task<Story> {
                shown += url;
                signedIn += cookies.sharedSites;
                Story story {.href = url, .isContent = true, .textContent = "From a script."};
                co_return enough(story) ? story : Story();
            });
        // A failing QCOMPARE returns at once. The guard puts the service back on that way out too,
        // before the locals the fake refers to are gone.
        const auto restore = qScopeGuard([&] { BookServices::readInBrowser = browser; });
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = site.url("/1/")});
        QStringList texts;
        for (const QString& path : {"/1/5", "/1/6", "/1/7"}) {
            const auto chapter = std::make_shared<Chapter>(ChapterFields {.url = site.url(path), .bookUrl = book->bookUrl});
            await(ChapterOnWeb::loadContentFromWeb(chapter, book));
            texts += *chapter->content;
        }
        QCOMPARE(texts, (QStringList {"From a script.", "By itself.", "From a script."}));
        // The browser is asked for the page that waits for its script and for the refused one, but
        // not for /1/6, whose text is already there.
        QCOMPARE(shown, (QStringList {site.url("/1/5"), site.url("/1/7")}));
        // The cookies are shared for the host alone, without the port. It is a set, so the two
        // calls leave one entry.
        QCOMPARE(signedIn, QSet<QString> {"127.0.0.1"});
    }

    void hugePages_data()
    {
        QTest::addColumn<QByteArray>("html");
        QTest::addColumn<QByteArray>("type");
        // 100,000 links are more than the 30,000 chapters that hugePages() allows, so the reader
        // has to stop by itself.
        QByteArray links;
        for (int i = 0; i < 100'000; ++i)
            links += "<li><a href=" + QByteArray::number(i) + ">第" + QByteArray::number(i) + "章</a>";
        QTest::newRow("links") << links << QByteArray("text/html");
        QTest::newRow("unclosed") << QByteArray(links).replace("</a>", "").left(200000) << QByteArray("text/html");
        QTest::newRow("title") << "<title>" + QByteArray(1 << 20, 'a') + "</title><a href=1>第1章</a>" << QByteArray("text/html");
        // Opens 200,000 elements inside each other and closes none. Code that calls itself once
        // for each level could run out of stack here.
        QTest::newRow("depth") << QByteArray("<div><b>").repeated(100'000) + "<a href=1>第1章</a>" << QByteArray("text/html");
        const QByteArray novel
            = "<div id=content>" + QByteArray("<p>天色暗了下来。“你到底是谁？”她往后退了一步。</p>").repeated(20'000);
        QTest::newRow("text") << novel << QByteArray("text/html");
        QTest::newRow("film") << QByteArray(1 << 20, '\0') << QByteArray("video/mp4");
    }
    void hugePages()
    {
        QFETCH(QByteArray, html);
        QFETCH(QByteArray, type);
        TestSite site;
        site.on("/1/", Answer(html, type));
        const Story story = await(Readability::parseStory(site.url("/1/"), site.url("/1/"), Readability::hasChapters));
        QVERIFY(story.chapters.size() <= 30'000);
        QVERIFY(story.title.size() <= 300);
        // Only the row "text" begins with this element, so only there may the page pass for a
        // chapter. Long lists, a long title or a film must not.
        QCOMPARE(Readability::hasText(story), html.startsWith("<div id=content>"));
        // The next page is read all the same.
        site.on("/2/", Answer("<ul><li><a href=1>第1章</a><li><a href=2>第2章</a></ul>"));
        QCOMPARE(await(Readability::parseStory(site.url("/2/"), site.url("/2/"), Readability::hasChapters)).chapters.size(), 2);
    }
};

// Runs without a graphical application, so no display is needed. The class with Q_OBJECT lives in
// this source file, so its generated code has to be included after it.
QTEST_GUILESS_MAIN(BookOnWebTest)
#include "book_on_web_test.moc"

/*
 * Checks how searching, exploring, reading and debugging a book source behave against a small
 * local site, and what they leave in the library. Each test starts from an empty library and a new
 * site, and source() puts one source in both memory and store. From then on the two can differ:
 * tests alter the object in memory, run a call on it, and compare the weight in the store, the
 * crash list and the site's request counts. Work that goes on after a call has returned is awaited
 * by polling.
 */
#include "base/screen.h"
#include "model/source_ext.h"
#include "rules/source_analyze.h"
#include "rules/source_http.h"
#include "script/js_engine.h"
#include "settings/device_info_ext.h"
#include "settings/prefs_network.h"
#include "store/book_source_dbm.h"
#include "store/crash_source_dbm.h"
#include "store/library.h"
#include "support/test_site.h"

#include <QTest>

using namespace reader;
using namespace std::chrono_literals;
using Answer = TestSite::Answer;

class SourceHttpTest : public QObject {
    Q_OBJECT

    std::unique_ptr<TestSite> m_site;

    // The rules fit the markup that init() serves, and search and exploring share one page. The
    // store gets a copy of the fields, so a later change to the returned object reaches stored()
    // only if the tested code writes it.
    BookSourcePtr source(qint64 weight)
    {
        const auto source = std::make_shared<BookSource>();
        source->bookSourceUrl = m_site->url();
        source->searchUrl = "/search";
        source->exploreUrl = "all::/search";
        source->weight = weight;
        source->ruleSearch = {.bookList = ".item", .bookUrl = "a@href", .name = "a@text"};
        source->ruleExplore = source->ruleSearch;
        source->ruleToc = {.chapterList = "li", .chapterName = "a@text", .chapterUrl = "a@href"};
        source->ruleContent.content = "p@text";
        await(Dbm::bookSource().upsertAll({*source}));
        return source;
    }
    BookSourcePtr stored() { return await(Dbm::bookSource().get(m_site->url())); }
    static qsizetype crashed() { return await(Dbm::crashSource().gets()).size(); }

private slots:
    void initTestCase()
    {
        openLibrary();
        JsEngine::loadPresetJs();
    }
    void init()
    {
        emptyLibrary();
        // A new site per test starts its request counts at zero, on which the exact counts below
        // rely.
        m_site = std::make_unique<TestSite>();
        m_site->on("/", Answer("home"));
        m_site->on("/search", Answer("<b class=item><a href=/1>A</a></b><b class=item><a href=/2>B</a></b>"));
        m_site->on("/1", Answer("<li><a href=/c/1>1</a></li><li><a href=/c/2>2</a></li>"));
        // Of the two chapters in the list, the second is the one given a page here.
        m_site->on("/c/2", Answer("<p>words</p>"));
    }
    void cleanup() { m_site.reset(); }

    void keepsHits()
    {
        // The local variable hides the method of the same name, hence this->.
        const BookSourcePtr source = this->source(1);
        const auto hits = await(SourceHttp::search(source, "x"));
        QCOMPARE(hits.size(), 2);
        QCOMPARE(hits[1].bookUrl, m_site->url("/2"));
        QCOMPARE(hits[1].keyword, "x");
        QVERIFY(hits[1].time > 0);
        // The script engine is gone from the source once the search is over.
        QVERIFY(!source->sourceJsEngine);
        QCOMPARE(crashed(), 0);

        // The same word again is answered from the kept hits, so the site still counts one
        // request. The hits nevertheless carry the source's present weight and response time, 2
        // and 77, not those of the first search.
        source->weight = 2;
        source->respondTime = 77;
        const auto again = await(SourceHttp::search(source, "x"));
        QCOMPARE(again.size(), 2);
        QCOMPARE(again[0].sourceWeight, 2);
        QCOMPARE(again[0].respondTime, 77);
        QCOMPARE(m_site->count("/search"), 1);
        await(SourceHttp::search(source, "y"));
        QCOMPARE(m_site->count("/search"), 2);
    }

    void withoutSearchAddress()
    {
        // Without a search address an untested source, weight 0, drops to -5, while a pinned one
        // keeps its weight. The address is cleared in memory alone, which shows that the search
        // goes by the object it is given.
        for (const qint64 weight : {qint64(0), kPinnedWeight}) {
            const BookSourcePtr source = this->source(weight);
            source->searchUrl.clear();
            QVERIFY(await(SourceHttp::search(source, "x")).isEmpty());
            QCOMPARE(stored()->weight, weight ? kPinnedWeight : -5);
        }
        QCOMPARE(m_site->count(), 0);
    }

    // The test goes on when the search is over, with the engine that the search had.
    void testsNewSources()
    {
        const BookSourcePtr source = this->source(0);
        // This rule is a script, so reading the chapter needs an engine. The page comes 50 ms
        // late, which leaves time to see the books arrive while the weight is still 0 and the
        // source has already let go of its engine.
        source->ruleContent.content = "@js:java.getWebViewUA()";
        m_site->on("/c/2", Answer("<p>words</p>").after(50ms));
        const auto books = await(SourceHttp::discoveryBooks(source, std::make_shared<DiscoveryChild>("all", "/search"), 1));
        QCOMPARE(books.size(), 2);
        QCOMPARE(source->weight, 0);
        QVERIFY(!source->sourceJsEngine);
        // The result is written after the books were returned, so this polls while the event loop
        // runs.
        QTRY_COMPARE(stored()->weight, 1);
        QVERIFY(books[0]->chapters.isEmpty());

        // Weight 0 makes the source count as untested again. With no rule for the table of
        // contents the trial ends at -3 instead of 1.
        source->weight = 0;
        source->ruleToc = {};
        await(SourceHttp::search(source, "x"));
        QTRY_COMPARE(stored()->weight, -3);
    }

    // A book on the shelf reads with the source as it was when the book was added.
    void oldCopiesOfASource()
    {
        const BookSourcePtr copy = this->source(0)->copyWith();
        const auto chapter = std::make_shared<Chapter>(ChapterFields {.url = m_site->url("/c/2"), .bookUrl = m_site->url("/1")});
        // Puts the copy back to an untested state, stores a newer version with the given weight,
        // reads a chapter through the copy and returns the stored weight. A listed -5 rises to 1,
        // and a pinned weight stays.
        const auto read = [&](qint64 listed) {
            copy->weight = 0;
            copy->updateWeight = {};
            BookSourceFields source = *copy;
            source.weight = listed;
            source.respondTime = 77;
            await(Dbm::bookSource().upsertAll({source}));
            await(SourceHttp::getChapterContent(copy, chapter, std::make_shared<Book>()));
            return stored()->weight;
        };
        QCOMPARE(read(-5), 1);
        QCOMPARE(read(kPinnedWeight), kPinnedWeight);
        // The copy never had the 77, so the read changed the weight in the store without writing
        // the whole old copy over it.
        QCOMPARE(stored()->respondTime, 77);
    }

    void failuresAndCancellations()
    {
        const BookSourcePtr source = this->source(1);
        source->cancelToken = CancelToken();
        m_site->on("/search", Answer("x").after(10s));
        // Fires while the ten-second answer is still pending. Cancelling counts neither against
        // the weight nor as a crash.
        QTimer::singleShot(300, this, [source] { source->cancelToken->cancel(); });
        QVERIFY_THROWS_EXCEPTION(CancelledError, await(SourceHttp::search(source, "x")));
        QCOMPARE(source->weight, 1);
        QCOMPARE(crashed(), 0);

        // A broken rule leaves the source among those that the next start names.
        source->cancelToken.reset();
        // The bracket is never closed, so the selector cannot be parsed and the search throws.
        source->ruleSearch.bookList = "a[b&&c";
        m_site->on("/search", Answer("x"));
        QVERIFY_THROWS_EXCEPTION(Error, await(SourceHttp::search(source, "x")));
        QCOMPARE(crashed(), 1);
    }

    void debugging()
    {
        const BookSourcePtr source = this->source(0);
        const auto logger = Logger::create("debug");
        // Declared before the subscription and therefore destroyed after it, as the listener
        // writes to it by reference.
        QStringList lines;
        const Subscription subscription = logger->listen([&](const LogRecord& record) { lines += record.message; });
        QVERIFY(await(SourceHttp::debugSource(source, "x", logger)));
        QVERIFY(await(SourceHttp::debugDiscovery(source)));
        QCOMPARE(stored()->weight, 1);
        // The closing message may come after the awaited call. With no lines yet, value(-1) yields
        // an empty string, and the polling goes on.
        QTRY_VERIFY(lines.value(lines.size() - 1).startsWith(QString::fromUtf8("调试发现[结束]")));
        QVERIFY(await(SourceHttp::testSpeed(source)));
    }

    void scriptsReachTheProgram()
    {
        struct Toasts : Screen {
            QStringList shown;
            void toast(const QString& message, ToastKind, std::chrono::milliseconds time) override
            {
                shown += message + ' ' + QString::number(time.count());
            }
        };
        auto screen = std::make_unique<Toasts>();
        // Moving the pointer does not move the object, so this reference holds until another
        // screen is set at the end of the test.
        const QStringList& shown = screen->shown;
        Screen::setShared(std::move(screen));
        const QString id = await(DeviceInfoExt::getDeviceId());
        const BookSourcePtr source = this->source(1);
        await(SourceHttp::initJsEngine(source));
        // Handles pending events after each script, so that calls posted to the event loop have
        // arrived before the checks.
        const auto run = [&](const QString& code) {
            const Json value = source->sourceJsEngine->evaluate(code);
            QCoreApplication::processEvents();
            return value;
        };
        QCOMPARE(textOf(run("java.deviceID() + java.androidId()")), id + id);
        // Three calls leave two entries: the empty message is not shown. The plain toast passes a
        // time of 0, the long one 10000 ms.
        run("java.toast(''); java.toast('a'); java.longToast('b')");
        QCOMPARE(shown, QStringList({"a 0", "b 10000"}));
        PrefsNetwork::disableToast.set(true);
        run("java.toast('a')");
        QCOMPARE(shown.size(), 2);
        // The preference and the shared screen outlive this test, so both are set back.
        PrefsNetwork::disableToast.set(false);
        Screen::setShared(std::make_unique<Screen>());
    }
};

QTEST_GUILESS_MAIN(SourceHttpTest)
#include "source_http_test.moc"

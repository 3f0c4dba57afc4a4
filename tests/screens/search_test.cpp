// From a keyword to a book on the shelf, over small book sites: the pages as the user meets them.
#include "rules/source_hosts.h"
#include "screens/book/book_info_logic.h"
#include "screens/change/change_cover_logic.h"
#include "screens/change/change_source_logic.h"
#include "screens/change/more_book_logic.h"
#include "screens/discovery/discovery_logic.h"
#include "screens/discovery/discovery_sources.h"
#include "screens/home/home_logic.h"
#include "screens/search/more_result_logic.h"
#include "screens/search/result_logic.h"
#include "screens/search/search_logic.h"
#include "settings/prefs_network.h"
#include "settings/prefs_other.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "store/search_keyword_dbm.h"
#include "support/actions.h"
#include "support/book_site.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/sample_library.h"
#include "ui/navigation/navigator.h"
#include "ui/window/app_screen.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QTest>

using namespace reader;

namespace {

// What views complain about.
QStringList warnings;
// The handler that collectWarnings took the place of. It is null until initTestCase() has
// installed the new one.
QtMessageHandler printMessage = nullptr;

// Keeps the warnings that name a place in a QML file and passes each message on, so the log stays
// complete. cleanup() compares the list with an empty one, so a view with a broken binding fails
// the test that showed it.
void collectWarnings(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    // Output of console.log and console.info arrives as debug and info and doesn't count. The QML
    // engine puts file and line before its warnings, hence ".qml:".
    if (type != QtInfoMsg && type != QtDebugMsg && message.contains(QLatin1String(".qml:")))
        warnings.append(message);
    printMessage(type, context, message);
}

// Goes to a page and returns its logic. The pointer is followed at once, so this suits pages whose
// logic exists as soon as the navigator's open() returns.
template <typename L> L& open(const QString& route, const QVariant& argument = {}, const RouteParameters& parameters = {})
{
    Navigator::shared().open(route, argument, parameters);
    return *Logic::find<L>();
}

// Joins title and number of each tab, as in "精确 3", so that one comparison covers texts, order and
// counts.
QStringList titles(const SearchRun& run)
{
    QStringList titles;
    for (const QVariant& tab : run.tabs())
        titles.append(tab.toMap()["title"].toString() + ' ' + tab.toMap()["count"].toString());
    return titles;
}

}

// One window and three sites serve all tests, and QtTest runs them in the order of declaration.
// Preferences and database records outlive a test, so those that disable a source for searching
// enable it again: later ones count on three answers.
class SearchTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Has to come before the next line, which deletes this folder with all its contents. If
        // the path isn't the tests' own home, the run stops here.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        // Records of an earlier run would spoil the counts, for instance of the recent keywords.
        // The program starts after this, so it finds nothing old.
        QDir(FsEntities::documentsPath()).removeRecursively();
        startProgram();
        // The first start forgets how well the sources work.
        PrefsSystem::lastVersion.set(QStringLiteral("4.0.0"));
        PrefsSystem::lastBuildNumber.set(QStringLiteral("999"));
        // The expected tab titles are Chinese, so the language mustn't depend on the machine.
        PrefsSystem::locale.set({QStringLiteral("zh"), QStringLiteral("CN")});
        for (const char* name : {"晨光书库", "Gutenberg Reading Room", "夜读"})
            m_sites.push_back(std::make_unique<BookSite>(QString::fromUtf8(name)));
        await(addSources());
        // After the test framework's own, which keeps messages to itself.
        printMessage = qInstallMessageHandler(collectWarnings);
        // The window comes after the message handler, so warnings from loading the first page are
        // collected too and show up in the cleanup of the first test.
        m_app = std::make_unique<ReaderApp>();
        m_app->window().show();
        QVERIFY(QTest::qWaitForWindowExposed(&m_app->window()));
    }
    // Runs after each test, also after a failed one, and takes the navigator back to the home
    // page.
    void cleanup()
    {
        Navigator::shared().closeUntil([](const Route& route) { return route.name() == u"/"; });
        // Gives closing pages time to go, so that a late warning still counts for the test that
        // caused it.
        QTest::qWait(300);
        // The exchange empties the list even if the comparison fails, so one test's warnings don't
        // fail the next as well.
        QCOMPARE(std::exchange(warnings, {}), QStringList());
    }
    // The window goes while the sites that its pages may still ask are alive.
    void cleanupTestCase() { m_app.reset(); }

    void libraryWhileTyping()
    {
        await(fillSampleLibrary(12));
        await(Dbm::searchKeyword().add("百年孤独"));
        await(Dbm::searchKeyword().add("The Left Hand of Darkness"));
        auto& search = open<SearchLogic>("/search");
        QTRY_VERIFY(search.hasSources());
        QTRY_COMPARE(search.property("recents").toStringList().size(), 2);
        picture("search");
        // Typing alone filters the stored books. Asking the sources takes search(), as in the next
        // test.
        search.setKeyword("的");
        QTRY_COMPARE(search.books()->count(), 4);
        picture("search_typing");
        // Also books that were only looked at, unless the user wants the shelf alone.
        await(Dbm::book().upsertAll({std::make_shared<Book>(BookFields {.bookUrl = "x", .name = "别的"})}));
        search.setKeyword("别的");
        QTRY_COMPARE(search.books()->count(), 1);
        // The added book is stored without the shelf flag, so this switch takes the count from 1
        // to 0 and back.
        search.setOnlyShelf(true);
        QTRY_COMPARE(search.books()->count(), 0);
        search.setOnlyShelf(false);
        search.forgetAll();
        // forgetAll() asks first. Closing the dialog with true is the user's yes, and the keywords
        // go after that.
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Dialog);
        Navigator::shared().close(true);
        QTRY_COMPARE(search.property("recents").toStringList().size(), 0);
    }

    // Follows one book through the pages: hits, the sources of a hit, the book, the shelf, another
    // source, another cover. Each step works on the page that the step before has opened, so their
    // order matters.
    void fromKeywordToShelf()
    {
        auto& search = open<SearchLogic>("/search");
        // The blanks are cut off before the keyword is used: both the result page's tag and the
        // stored keyword are the bare "三体".
        search.search("  三体 ");
        auto& result = *Logic::find<ResultLogic>("三体");
        QTRY_VERIFY(result.run()->isFinished());
        // Each of the three sites gives one exact hit and two that are less alike: 3 and 6.
        // Without one site it is 2 and 4, as checked further down.
        QTRY_COMPARE(titles(*result.run()), QStringList({"精确 3", "<70% 6"}));
        QTRY_COMPARE(await(Dbm::searchKeyword().getRecents()).value(0).word, "三体");
        picture("result");
        result.setGrid(false);
        result.run()->setTab(1);
        picture("result_list");
        // In this tab a row gathers the hits of one book from the three sites, so a press opens
        // their list. In the exact tab below, a press leads to the book itself.
        result.press(0);
        auto& more = *Logic::find<MoreResultLogic>();
        QCOMPARE(more.hits()->count(), 3);
        picture("result_more");
        // Its hits go from both pages.
        run(more.actions()->of(QVariant::fromValue(more.hits()->books().first())), "search_disableSource");
        QTRY_COMPARE(more.hits()->count(), 2);
        more.close();
        QTRY_COMPARE(titles(*result.run()), QStringList({"精确 2", "<70% 4"}));
        // The second argument is the wanted state and not a flip, so the two sources that are
        // still enabled stay so. Changing the source below needs all three.
        for (const auto& site : m_sites)
            await(Dbm::bookSource().toggle(site->site().url(), true));

        result.run()->setTab(0);
        result.press(0);
        auto& info = *Logic::find<BookInfoLogic>();
        // The chapters arrive after the page has opened, so their number is waited for.
        QTRY_COMPARE(info.toc()->rowCount(), 120);
        picture("book");
        QVERIFY(!info.isOnShelf());
        info.toggleShelf();
        QTRY_VERIFY(info.isOnShelf());
        QVERIFY(await(Dbm::book().get(info.tag()))->shelf);
        picture("book_shelf");

        // Another source takes the book's place on the shelf.
        const QString old = info.tag();
        // The tag is the address under which the book is stored, and it changes with the source.
        // The old one is kept to look up what became of the former record.
        info.changeSource();
        QTRY_VERIFY(Logic::find<ChangeSourceLogic>());
        auto& change = *Logic::find<ChangeSourceLogic>();
        QTRY_COMPARE(change.run()->hits()->count(), 3);
        QCOMPARE(change.run()->hits()->books()[0]->sourceWeight, 9);
        picture("change");
        // Looks for the first hit from a source other than the book's own, since pressing is
        // expected to change the tag. With one of the three in use, this ends at 0 or 1.
        int other = 0;
        while (change.isUsed(QVariant::fromValue(change.run()->hits()->books()[other])))
            ++other;
        change.press(other);
        QTRY_VERIFY(info.tag() != old);
        QTRY_COMPARE(info.toc()->rowCount(), 120);
        QVERIFY(info.isOnShelf());
        QVERIFY(await(Dbm::book().get(info.tag()))->shelf);
        // The old record may be gone or may stay as a book that was looked at, but the shelf
        // mustn't show the book twice.
        const BookPtr left = await(Dbm::book().get(old));
        QVERIFY(!left || !left->shelf);

        run(info.actions(), "book_cover");
        QTRY_VERIFY(Logic::find<ChangeCoverLogic>());
        auto& covers = *Logic::find<ChangeCoverLogic>();
        QTRY_COMPARE(covers.covers()->count(), 3);
        picture("covers");
        // Read before the page closes, as the list belongs to that page.
        const QString cover = covers.coverOf(QVariant::fromValue(covers.covers()->books()[1]));
        // The cover goes back as the result of the page, and the book's page stores it as the
        // user's own cover.
        covers.close(cover);
        QTRY_COMPARE(info.book().value<BookPtr>()->customCoverUrl, cover);
    }

    // A search in many sources asks nothing, but says why they are silent.
    void sourcesAtHome()
    {
        // With this off, all three sources are barred: the run finishes without an answer, and the
        // message names 3 of 3.
        SourceHosts::s_reachAll = false;
        // A failed check returns from the test early. The guard sets the flag back in that case
        // too, or the later searches would stay silent.
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        open<SearchLogic>("/search").search("活着");
        const SearchRun& run = *Logic::find<ResultLogic>("活着")->run();
        QTRY_VERIFY(run.isFinished());
        QVERIFY(run.isUnanswered());
        QCOMPARE(run.silence(), Trans::tr("search_barred", {{"n", "3"}, {"m", "3"}}));
        picture("result_barred");
    }

    // The page offers to import some, and goes on with them.
    void sourcesThatComeIn()
    {
        QStringList urls;
        for (const auto& site : m_sites)
            urls.append(site->site().url());
        // With no source enabled, the run finishes at once and reports that it has none.
        await(Dbm::bookSource().toggleMulti(urls, false));
        open<SearchLogic>("/search").search("三体");
        auto& result = *Logic::find<ResultLogic>("三体");
        QTRY_VERIFY(result.run()->isFinished());
        QVERIFY(!result.run()->hasSources());
        await(Dbm::bookSource().toggleMulti(urls, true));
        // Nobody has searched again: the same run has noticed the change in the database and gone
        // on by itself.
        QTRY_COMPARE(titles(*result.run()), QStringList({"精确 3", "<70% 6"}));
    }

    // A hit of a book that the user has already.
    void hitsOfTheShelf()
    {
        // Opens the result page by its route, with the keyword as a parameter and without the
        // search page.
        auto& result = open<ResultLogic>("/result", {}, {{"keyword", "沙丘"}});
        QTRY_COMPARE(result.run()->hits()->count(), 3);
        const BookPtr hit = result.run()->hits()->books().first();
        // Starts from the hit's own fields, so the record has the same address, and then sets what
        // belongs to the user: cover, group and reading position.
        BookFields mine = *hit;
        mine.customCoverUrl = "assets/image/cover.png";
        mine.group = 2;
        mine.durChapterIndex = 7;
        mine.durChapterTime = 1;
        mine.shelf = true;
        await(Dbm::book().upsertAll({std::make_shared<Book>(mine)}));
        // Reads the record anew at each call, so a QTRY check sees what was written in the
        // meantime.
        const auto stored = [&]() -> BookFields { return *await(Dbm::book().get(hit->bookUrl)); };
        run(result.actions()->of(QVariant::fromValue(hit)), "book_addToShelf");
        // The chapter count shows that the action has fetched the contents and written the book.
        // Without this wait, the next action could start before that.
        QTRY_COMPARE(stored().totalChapterNum, 120);
        run(result.actions()->of(QVariant::fromValue(hit)), "book_readNow");
        QTRY_COMPARE(Navigator::shared().current(), "/read3rd");
        // The reader gets its book as the argument of the page, apart from the stored record. Both
        // must have kept the user's fields, which a hit fresh from a site would overwrite.
        const auto opened = Navigator::shared().page()->argument().value<BookPtr>();
        for (const BookFields& book : {stored(), BookFields(*opened)}) {
            QVERIFY(book.shelf);
            QCOMPARE(book.group, 2);
            QCOMPARE(book.durChapterIndex, 7);
            QCOMPARE(book.customCoverUrl, mine.customCoverUrl);
        }
    }

    // The search rests while the user reads, and hits stay while their source does.
    void searchBehindAHit()
    {
        // A screen on which reading lasts until the test resolves "left", so the test decides when
        // the user comes back from the book.
        struct Reading : FakeScreen {
            Deferred<> left;
            Task<> gotoRead(QVariant) override { co_await left; }
        };
        auto reading = std::make_unique<Reading>();
        // The pointer is given away in the next line. The reference still reaches the fake, which
        // lives until putBack replaces it.
        const Reading& screen = *reading;
        Screen::setShared(std::move(reading));
        // Declared before the searcher, so it runs after the searcher is destroyed, and also when
        // a check fails.
        const auto putBack = qScopeGuard([] { Screen::setShared(std::make_unique<AppScreen>()); });
        // One source at a time and a pause after one hit: the search stops with exactly one book,
        // while two sources are still to be asked.
        PrefsNetwork::concurrency.set(1);
        PrefsNetwork::pauseCount.set(1);
        Searcher searcher;
        searcher.start(u"白鲸"_qs);
        QTRY_COMPARE(searcher.exactBooks().size(), 1);
        // Zero means no pause by count. Otherwise the resumed search could stop again before it
        // has all three hits.
        PrefsNetwork::pauseCount.set(0);
        searcher.resume();
        const BookPtr hit = searcher.exactBooks().first();
        const HitActions hitActions(searcher);
        const Actions actions = hitActions.of(QVariant::fromValue(hit));
        run(actions, "book_readNow");
        // Opening the book has paused the search at once. Resolving "left" ends the reading, and
        // the two other hits come in without another resume().
        QVERIFY(searcher.isPaused());
        screen.left.resolve();
        QTRY_COMPARE(searcher.exactBooks().size(), 3);
        PrefsNetwork::concurrency.set(8);

        // SQLite now refuses writes, so the source can't be disabled. The user gets an error, and
        // the three hits stay, as the source does.
        await(Dbm::dataDatabase()->execute("PRAGMA query_only = ON"));
        run(actions, "search_disableSource");
        QTRY_COMPARE(screen.toasts, QStringList("! search_disableSource"));
        await(Dbm::dataDatabase()->execute("PRAGMA query_only = OFF"));
        QCOMPARE(searcher.exactBooks().size(), 3);
        // The same action with a writable database: the source is disabled, and its one hit goes.
        run(actions, "search_disableSource");
        QTRY_COMPARE(searcher.exactBooks().size(), 2);
        QVERIFY(!await(Dbm::bookSource().get(hit->origin))->enabled);
        await(Dbm::bookSource().toggle(hit->origin, true));
    }

    // By keyboard and mouse alone.
    void byHand()
    {
        QQuickView& window = m_app->window();
        // The mouse positions below fit this size, and picture() may have left the window larger.
        window.resize(375, 667);
        open<SearchLogic>("/search");
        settle();
        // Nothing was clicked before, so the page has to give its input field the focus by itself.
        for (const QChar letter : u"Dune"_qs)
            QTest::keyClick(&window, letter.toLatin1());
        QCOMPARE(Logic::find<SearchLogic>()->keyword(), "Dune");
        QTest::keyClick(&window, Qt::Key_Return);
        auto* result = Logic::find<ResultLogic>("Dune");
        QVERIFY(result);
        QTRY_COMPARE(result->run()->hits()->count(), 3);
        settle();
        // The first row's menu, by its button and by a right click, which doesn't open the book as well.
        for (const auto& [button, place] : {std::pair(Qt::LeftButton, QPoint(345, 170)), {Qt::RightButton, QPoint(200, 170)}}) {
            // Both points lie in the first row. At a width of 375, x = 345 meets the button at its
            // end and x = 200 the row itself.
            QTest::mouseClick(&window, button, {}, place);
            QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Popover);
            settle();
            // Escape closes the menu alone: the page below has to be on top again, and no book may
            // have opened.
            QTest::keyClick(&window, Qt::Key_Escape);
            QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Page);
            settle();
            QVERIFY(!Logic::find<BookInfoLogic>());
        }
        // The first press of Down selects the first row, and Return opens it as a click would.
        QTest::keyClick(&window, Qt::Key_Down);
        QTest::keyClick(&window, Qt::Key_Return);
        QTRY_VERIFY(Logic::find<BookInfoLogic>());
        QTRY_COMPARE(Logic::find<BookInfoLogic>()->toc()->rowCount(), 120);
        settle();
        QTest::keyClick(&window, Qt::Key_Escape);
        QTRY_VERIFY(!Logic::find<BookInfoLogic>());
    }

    void discovering()
    {
        auto& discovery = open<DiscoveryLogic>("/discovery");
        QTRY_COMPARE(discovery.children().size(), 2);
        auto& books = *qobject_cast<ChildBooksLogic*>(discovery.children().first());
        // At least 12, because the view may have asked for another page by now.
        QTRY_VERIFY(books.books()->count() >= 12);
        picture("discovery");
        // The waiting lets answers come in. A page can take longer than 50 ms, so loadMore() is
        // also called while one is still loading, and the 36 books at the end show that none came
        // twice.
        while (!books.pages()->isFinished()) {
            books.pages()->loadMore();
            QTest::qWait(50);
        }
        QCOMPARE(books.books()->count(), 36);

        // The user's choice of source and category holds.
        discovery.setTab(1);
        const QString other = m_sites[2]->site().url();
        // The preference holds the address of the source. The page follows it without being told
        // and shows the source's name.
        PrefsOther::discovery.set(other);
        QTRY_COMPARE(discovery.source(), m_sites[2]->source().bookSourceName);
        discovery.chooseSource();
        QTRY_VERIFY(Logic::find<DiscoverySources>());
        QTRY_COMPARE(Logic::find<DiscoverySources>()->sources()->count(), 3);
        picture("discovery_sources");
        Logic::find<DiscoverySources>()->close();
        // The chosen source no longer offers categories, so the page has to turn to another one.
        await(Dbm::bookSource().toggleExplore(other, false));
        QTRY_VERIFY(discovery.source() != m_sites[2]->source().bookSourceName);
    }

    // It isn't the last one.
    void aPageOfACategoryThatDoesNotCome()
    {
        // A copy of the first source with its address turned to a site whose answers this test
        // sets one by one.
        TestSite site;
        const auto source = std::make_shared<BookSource>(m_sites[0]->source());
        source->bookSourceUrl = site.url();
        ChildBooksLogic books(source, std::make_shared<DiscoveryChild>("新书", "/new?page={{page}}"));
        // Sets the answer for the next request, asks for a page and returns the query that the
        // site received, with " failed" if the page reports a failure.
        const auto ask = [&](const TestSite::Answer& answer) {
            site.on("/new", answer);
            books.pages()->retry();
            // Relies on isLoading() being true as soon as retry() returns, or the wait would end
            // before the request.
            if (!QTest::qWaitFor([&] { return !books.pages()->isLoading(); }, 30'000))
                return QString("nothing");
            return QString::fromUtf8(site.requests("/new").last().query) + (books.pages()->failure().isEmpty() ? "" : " failed");
        };
        QCOMPARE(ask("<div class=item><a href=/1>一</a></div>"), "page=1");
        // A failed page isn't counted: the next attempt asks for page 2 again and not for page 3.
        // The two pages that came bring one book each.
        QCOMPARE(ask(TestSite::Answer::error(503, "Busy")), "page=2 failed");
        QCOMPARE(ask("<div class=item><a href=/2>二</a></div>"), "page=2");
        QCOMPARE(books.books()->count(), 2);
    }

private:
    // Until what was opened last stands.
    static void settle() { QTRY_COMPARE(Navigator::shared().top()->shown(), 1.0); }
    Task<> addSources()
    {
        QList<BookSourceFields> sources;
        for (const auto& site : m_sites)
            sources.append(site->source());
        co_await Dbm::bookSource().upsertAll(sources);
    }
    // For developers to look at: in the build folder, under tests/pictures.
    void picture(const QString& name)
    {
        // Needs a number other than 0, such as READER_PICTURES=1. A word such as "yes" reads as 0
        // and takes no pictures.
        if (!qEnvironmentVariableIntValue("READER_PICTURES"))
            return;
        QQuickView& window = m_app->window();
        const QDir folder(QCoreApplication::applicationDirPath() + "/pictures");
        folder.mkpath(".");
        // Four pictures for each name. The file name has the width but not the height, so two
        // sizes of equal width would overwrite each other.
        for (const QSize size : {QSize(375, 667), QSize(1024, 768)}) {
            window.resize(size);
            for (const ThemeMode mode : {ThemeMode::light, ThemeMode::dark}) {
                PrefsSystem::themeMode.set(mode);
                // The new size and colours need some frames before the window is worth grabbing.
                QTest::qWait(350);
                window.grabWindow().save(
                    folder.filePath(QStringLiteral("%1-%2-%3.png").arg(name).arg(size.width()).arg(int(mode))));
            }
        }
    }

    // Held by pointer, so a site keeps its place in memory while the vector grows.
    std::vector<std::unique_ptr<BookSite>> m_sites;
    std::unique_ptr<ReaderApp> m_app;
};

int main(int argc, char** argv)
{
    // Read when Qt Quick sets up its first window, so it comes before everything else. Drawing
    // then needs no graphics card.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    SearchTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "search_test.moc"

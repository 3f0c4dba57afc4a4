/*
 * Tests how Searcher asks several sources for a keyword and gathers their hits. addSource puts a
 * page on the test site and a source with rules for it into the library. The page is the same
 * whatever the keyword is, so telling good hits from others is up to the searcher. A search goes
 * on after start() returns, which is why the tests wait for its state with the QTRY macros. init()
 * empties the library and replaces the site before each test, so sources have to be added within
 * the test that needs them.
 */
#include "books/searcher.h"
#include "books/simple_open_cc.h"
#include "rules/source_hosts.h"
#include "script/js_engine.h"
#include "settings/prefs_network.h"
#include "store/book_source_dbm.h"
#include "store/library.h"
#include "support/fake_screen.h"
#include "support/test_site.h"

#include <QTest>

using namespace reader;
using Answer = TestSite::Answer;

class SearcherTest : public QObject {
    Q_OBJECT

    std::unique_ptr<TestSite> m_site;

    // A source whose page lists these books, as "name/author".
    void addSource(int number, const QStringList& books, std::chrono::milliseconds delay = {})
    {
        QByteArray page;
        for (const QString& book : books) {
            // The slash between name and author is encoded too. All sources share one site, so the
            // same book has the same address in each of them.
            const QByteArray link = "/b/" + book.toUtf8().toPercentEncoding();
            page += "<li><a href='" + link + "'>" + book.section('/', 0, 0).toUtf8() + "</a><i>" + book.section('/', 1).toUtf8()
                + "</i></li>";
        }
        Answer answer(page);
        answer.delay = delay;
        // The page is at /1, while the source itself goes by the address /s1.
        m_site->on("/" + QByteArray::number(number), answer);
        BookSourceFields source;
        source.bookSourceUrl = m_site->url("/s" + QString::number(number));
        source.bookSourceName = "s" + QString::number(number);
        source.searchUrl = m_site->url("/" + QString::number(number));
        source.weight = 9;
        // sourcesThatDoNotAnswer picks its row by this number.
        source.respondTime = number;
        source.ruleSearch.bookList = "tag.li";
        source.ruleSearch.name = "tag.a@text";
        source.ruleSearch.author = "tag.i@text";
        source.ruleSearch.bookUrl = "tag.a@href";
        await(Dbm::bookSource().add(source));
    }

private slots:
    void initTestCase()
    {
        openLibrary();
        JsEngine::loadPresetJs();
        FakeScreen::install();
    }
    void init()
    {
        emptyLibrary();
        m_site = std::make_unique<TestSite>();
        // A paused search doesn't complete, and pausesWhenThereIsEnough leaves its limit behind.
        PrefsNetwork::pauseCount.set(0);
    }

    void namesInTheOtherScript()
    {
        // The keyword is in traditional characters, the book in simplified ones. It has to count
        // as an exact hit all the same.
        await(SimpleOpenCC::init());
        addSource(1, {"红楼梦/曹雪芹"});
        Searcher searcher;
        searcher.start("紅樓夢");
        QTRY_VERIFY(!searcher.isPreparing() && searcher.isCompleted());
        QCOMPARE(searcher.exactBooks().size(), 1);
    }

    void hitsMergeAndSort()
    {
        addSource(1, {"红楼梦/曹雪芹", "红楼梦 续/某", "西游记/吴承恩"});
        addSource(2, {"红楼梦/曹雪芹", "红楼/某"});
        addSource(3, {"别的/红楼梦"});
        Searcher searcher;
        int ticks = 0;
        connect(&searcher, &Searcher::updated, [&](int tick) { ticks = tick; });
        // The spaces have to go before names are compared, or 红楼梦 wouldn't be exact.
        searcher.start(" 红楼梦 ");
        QTRY_VERIFY(!searcher.isPreparing() && searcher.isCompleted());
        QVERIFY(ticks > 0);
        // Six hits make five books, since 红楼梦 by 曹雪芹 comes from two sources.
        QCOMPARE(searcher.books().size(), 5);
        QCOMPARE(searcher.exactBooks().size(), 1);
        // 别的 is here because its author is called 红楼梦.
        QCOMPARE(searcher.authorResults().size(), 1);
        QStringList groups;
        for (const auto& group : searcher.results())
            groups += group->name + ' ' + QString::number(group->score);
        QCOMPARE(groups.first(), u"红楼梦 100"_qs);
        QVERIFY(groups.indexOf(u"红楼 60"_qs) > 0);
        QCOMPARE(Searcher::resultsCount(searcher.results()), 5);
        // 红楼梦 with its 100 is out of this range, the other four are in.
        QCOMPARE(searcher.rangeResults({0, 70}).size(), 4);

        // Again, from the cache: nobody is asked.
        const auto asked = m_site->requests().size();
        // Written without the spaces, this has to lead to the same cached hits.
        searcher.start(u"红楼梦"_qs);
        QTRY_VERIFY(!searcher.isPreparing());
        QTRY_COMPARE(searcher.books().size(), 5);
        QVERIFY(searcher.pending().isEmpty());
        QCOMPARE(m_site->requests().size(), asked);
    }

    void pausesWhenThereIsEnough()
    {
        // Different authors keep the six from merging into one book.
        for (int i = 1; i <= 6; ++i)
            addSource(i, {u"书"_qs + "/" + QString::number(i)});
        // With one source at a time, the search can stop at two hits while others are still to be
        // asked.
        PrefsNetwork::concurrency.set(1);
        PrefsNetwork::pauseCount.set(2);
        Searcher searcher;
        searcher.start(u"书"_qs);
        QTRY_VERIFY(searcher.exactBooks().size() >= 2 && searcher.isPaused());
        // A search that only seemed to pause would have time to finish here.
        QTest::qWait(300);
        QVERIFY(!searcher.isCompleted());
        const auto before = searcher.exactBooks().size();
        searcher.resume();
        // Two more than before are needed for the next pause. Of six sources some are then still
        // left, so it is a pause and not the end.
        QTRY_VERIFY(searcher.exactBooks().size() >= before + 2 && searcher.isPaused());
        // init() puts back only pauseCount, so this is raised again here for the tests that
        // follow.
        PrefsNetwork::concurrency.set(8);
    }

    // What a run before still finds doesn't count in the next one, nor do its jobs.
    void lateHitsOfAnEarlierRun()
    {
        addSource(1, {"红楼梦/曹雪芹"}, std::chrono::milliseconds(400));
        addSource(2, {"西游记/吴承恩"}, std::chrono::milliseconds(400));
        Searcher searcher;
        searcher.start(u"红楼梦"_qs);
        QTRY_VERIFY(!searcher.isPreparing());
        // The answers to the first search take 400 ms, so they are still on their way when the
        // second one starts.
        searcher.start(u"西游记"_qs);
        QTRY_VERIFY(!searcher.isPreparing() && searcher.isCompleted());
        // Both pages list their book whatever was asked, but only 西游记 is exact for the second
        // keyword.
        QCOMPARE(searcher.books().size(), 2);
        QCOMPARE(searcher.exactBooks().size(), 1);
        QCOMPARE(searcher.progress(), 1.0);
        auto other = std::make_unique<Searcher>();
        other->start("b");
        QTRY_VERIFY(!other->isPreparing());
        // It goes while its requests are out. The 500 ms outlast the delay of 400, so the answers
        // arrive when there is no searcher to take them.
        other.reset();
        QTest::qWait(500);
    }

    // One damaged row, a site that is gone, and a user who asks anew at once.
    void sourcesThatDoNotAnswer()
    {
        for (int i = 1; i <= 3; ++i)
            addSource(i, {u"书"_qs + "/" + QString::number(i)});
        // Written past the fields, since add() would store a proper rule.
        await(Dbm::dataDatabase()->execute({"UPDATE book_sources SET rule_search = 'no JSON' WHERE respond_time = 1"}));
        m_site->on("/2", Answer::error(503, "Busy"));
        Searcher searcher;
        searcher.start(u"书"_qs);
        searcher.reload();
        QTRY_VERIFY(!searcher.isPreparing() && searcher.isCompleted());
        // The damaged row isn't counted at all. Of the other two, the second fails with 503 and
        // the third gives the one book.
        QCOMPARE(searcher.totalCount(), 2);
        QCOMPARE(searcher.exactBooks().size(), 1);
        QCOMPARE(searcher.unansweredCount(), 1);
    }

    void asksSourcesAsTheyAreNow()
    {
        addSource(1, {"书/甲"});
        addSource(2, {"书/乙"});
        Searcher searcher;
        searcher.start(u"书"_qs);
        QTRY_COMPARE(searcher.books().size(), 2);
        await(Dbm::bookSource().remove(m_site->url("/s2")));
        const auto old = await(Dbm::bookSource().get(m_site->url("/s1")));
        BookSourceFields edited = *old;
        // A name put together by script shows that the edited rule was run, not the hits kept from
        // the first search.
        edited.ruleSearch.name = "@js:'新的'+'名字'";
        await(Dbm::bookSource().update(edited, *old));
        // The keyword is the same, yet the sources have to be read and asked again: one is gone,
        // the other has changed.
        searcher.reload();
        QTRY_VERIFY(!searcher.isPreparing() && searcher.isCompleted());
        QCOMPARE(searcher.books().size(), 1);
        QCOMPARE(searcher.books().first()->name, "新的名字");
    }

    // They aren't by the same one.
    // Only a search in one source has it ask.
    void sourceAtHome()
    {
        FakeScreen& screen = FakeScreen::install();
        SourceHosts::s_reachAll = false;
        const auto found = [](const QString& keyword) {
            Searcher searcher;
            searcher.start(keyword);
            // QTRY_VERIFY returns without a value when it fails, which a lambda that returns a
            // size can't do. So it has a lambda of its own.
            [&] { QTRY_VERIFY(!searcher.isPreparing() && searcher.isCompleted()); }();
            return searcher.books().size();
        };
        addSource(1, {"书/甲"});
        addSource(2, {"书/乙"});
        // With two sources neither is reached, and no question comes up.
        QCOMPARE(found(u"书"_qs), 0);
        QVERIFY(screen.questions.isEmpty());

        await(Dbm::bookSource().remove(m_site->url("/s2")));
        // The one source that is left leads to a single question, and this answer lets it be
        // searched.
        screen.answer = 1;
        QCOMPARE(found(u"书"_qs), 1);
        QCOMPARE(screen.questions.size(), 1);
        // The flag is static and init() doesn't touch it, so it is put back for the tests that
        // follow.
        SourceHosts::s_reachAll = true;
    }

    void booksWithoutAuthor()
    {
        // Nothing after the slash makes the author empty. That must not count as a match by
        // author.
        addSource(1, {u"书/"_qs, u"别的/"_qs});
        Searcher searcher;
        searcher.start(u"书"_qs, {}, QString());
        QTRY_COMPARE(searcher.books().size(), 2);
        QVERIFY(searcher.authorResults().isEmpty());
    }

    void nothingToSearch()
    {
        Searcher searcher;
        searcher.start("a");
        QTRY_VERIFY(!searcher.isPreparing());
        QVERIFY(searcher.isCompleted() && !searcher.isLoading());
        // There are no sources, so nothing can be divided by their number, and progress still has
        // to be a plain 0.
        QCOMPARE(searcher.progress(), 0.0);
    }
};

QTEST_GUILESS_MAIN(SearcherTest)
#include "searcher_test.moc"

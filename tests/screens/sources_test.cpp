// The book sources as their pages use them: a mass test while the user goes on working, and what becomes of the list.
#include "books/import/source_edits.h"
#include "screens/source/choose_source_logic.h"
#include "screens/source/merge_source_logic.h"
#include "screens/source/source_service.h"
#include "settings/prefs_network.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "support/actions.h"
#include "support/book_site.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "ui/navigation/navigator.h"

#include <QApplication>
#include <QSemaphore>
#include <QSignalSpy>
#include <QTest>

using namespace reader;

namespace {

// The name falls back to the URL, so a list sorted or compared by name still tells the sources
// apart. The rules are the least a search needs: a list, a link and a name. The URL isn't checked:
// duplicates() passes some without a host.
BookSourceFields sourceAt(const QString& url, const QString& name = {})
{
    BookSourceFields source;
    source.bookSourceUrl = url;
    source.bookSourceName = name.isEmpty() ? url : name;
    source.searchUrl = "/search?q={{key}}";
    source.ruleSearch = {.bookList = ".item", .bookUrl = "a@href", .name = "a@text"};
    return source;
}

// Reads a source back from the database, so that tests check what was saved and not what a page
// holds. A missing source comes back with the URL "gone", so a deleted one can be compared like
// the others instead of dereferencing an empty result.
BookSourceFields stored(const QString& url)
{
    const auto source = await(Dbm::bookSource().get(url));
    return source ? BookSourceFields(*source) : BookSourceFields {.bookSourceUrl = "gone"};
}

// A job for SourceRun that succeeds at once, or as soon as the given Deferred is resolved. It is
// taken by value because the coroutine outlives the call: the copy lives in its frame, and
// resolving the test's own Deferred wakes it.
Task<bool> isTrueAfter(std::optional<Deferred<>> wait)
{
    if (wait)
        co_await *wait;
    co_return true;
}

// Keeps the order of the list, so a comparison with it checks the sorting as well as the content.
QStringList namesOf(const SourceList& list)
{
    QStringList names;
    for (const SourceFace& source : list.records())
        names.append(source.name);
    return names;
}

}

// The tests drive one SourceService, one database and one Navigator, all shared by the process.
// Each test stores its sources, opens the page with load(), starts work with begin() or an action,
// and then reads the result from the database with stored() or from the questions and toasts of
// the fake screen. cleanup() empties all this between tests, but not the preferences: a test that
// changes the concurrency puts it back to 8 itself.
class SourcesTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // This must come before the next line, which deletes the whole folder. A failed QVERIFY
        // leaves the function, so the files of a real user are not touched when the program points
        // elsewhere.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        QDir(FsEntities::documentsPath()).removeRecursively();
        startProgram();
        Trans::setLocale({QStringLiteral("en"), QStringLiteral("US")});
        m_screen = &FakeScreen::install();
        Navigator::shared().open(QStringLiteral("/"));
    }
    // The order matters. Running tests are stopped first, as they would go on writing to the
    // sources being deleted. The search is emptied before the list is awaited, because a filter
    // left over could make it look empty. Questions and toasts go last, since the steps before may
    // still add some.
    void cleanup()
    {
        SourceService::shared().check()->terminate();
        SourceService::shared().speedTest()->stop();
        // The route "/" opened in initTestCase() stays at the bottom for the next test.
        Navigator::shared().closeUntil([](const Route& route) { return route.name() == u"/"; });
        QStringList urls;
        for (const BookSourcePtr& source : await(Dbm::bookSource().gets()))
            urls.append(source->bookSourceUrl);
        await(Dbm::bookSource().removeIds(urls));
        SourceService::shared().scope()->search({});
        QTRY_COMPARE(SourceService::shared().list()->count(), 0);
        m_screen->questions.clear();
        m_screen->toasts.clear();
    }

    // Seven sources are tested at once while the user pins, edits, deletes and moves four of them.
    // Results that arrive for a source the user has changed must not overwrite his change. The
    // other three have one outcome each: works answers, dead can't be reached, and broken has a
    // faulty rule.
    void massTest()
    {
        const BookSite good("Good");
        BookSourceFields works = good.source();
        // Both start away from what a successful test leaves, weight 1 and exploring enabled, so
        // the checks below prove that the test wrote them.
        works.weight = 0;
        works.enabledExplore = false;
        // None is answered before the user has done his work.
        QSemaphore work;
        // Atomic, as the handler counts here apart from the test's own flow.
        std::atomic<int> asked = 0;
        TestSite slow;
        slow.on("/search", [&](const TestSite::Request&) {
            // The fourth request waits for the semaphore, and each answer comes 700 ms late. The
            // limit of 30 s ends the wait even if the test fails before it releases the semaphore.
            if (++asked == 4)
                work.tryAcquire(1, 30'000);
            return TestSite::Answer::error(404, "Not Found").after(std::chrono::milliseconds(700));
        });
        BookSourceFields broken = works;
        broken.bookSourceUrl += "/broken";
        // The bracket is never closed. The site itself answers, so this failure comes from the
        // rule and not from the network, and is weighed differently from dead.
        broken.ruleSearch.bookList = ".item[1&&a";
        const auto pinned = sourceAt(slow.url("/pinned")), edited = sourceAt(slow.url("/edited")),
                   deleted = sourceAt(slow.url("/deleted")), moved = sourceAt(slow.url("/moved"));
        const auto dead = sourceAt("http://127.0.0.1:1");
        await(Dbm::bookSource().upsertAll({pinned, edited, deleted, moved, works, dead, broken}));

        auto& service = load(7);
        service.editor()->setActive(true);
        // The slow ones come first, and are under way together.
        service.list()->select({pinned.bookSourceUrl, edited.bookSourceUrl, deleted.bookSourceUrl, moved.bookSourceUrl,
            works.bookSourceUrl, dead.bookSourceUrl, broken.bookSourceUrl});
        begin(0, 0);
        // The user's work begins only when all four requests have arrived. Earlier, a source could
        // be changed before its own test began, and the test would then see the new state.
        QTRY_COMPARE(slow.count("/search"), 4);
        run(service.actions(pinned.bookSourceUrl), "common_pin");
        run(service.actions(deleted.bookSourceUrl), "common_delete");
        BookSourceFields edit = edited;
        edit.ruleSearch.name = "b@text";
        // The update takes the new fields and the ones they were based on. The changed rule is
        // what marks this source as edited by the user.
        await(Dbm::bookSource().update(edit, edited));
        await(Dbm::bookSource().moveTo({moved.bookSourceUrl}, "kept"));
        work.release();
        // Without its page it goes on.
        Navigator::shared().close();

        QTRY_VERIFY(!m_screen->questions.isEmpty());
        // The whole list is compared, so exactly one question is asked at the end, with these
        // numbers in it.
        QCOMPARE(m_screen->questions,
            QStringList {Trans::tr("source_debugging_result",
                {{"m", "5"}, {"o1", "1"}, {"o2", "2"}, {"o3", "0"}, {"p1", "3"}, {"p2", "1"}, {"p3", "0"}, {"q1", "2"},
                    {"q2", "1"}})});
        QVERIFY(!service.check()->isOpen());
        QCOMPARE(stored(works.bookSourceUrl).weight, 1);
        QVERIFY(stored(works.bookSourceUrl).enabledExplore);
        QVERIFY(stored(works.bookSourceUrl).enabled);
        // Both failing sources begin at weight 0 and are disabled, as begin() gave 0 for the
        // failed ones. The unreachable one falls to -6, the one with the faulty rule only to -4.
        QCOMPARE(stored(dead.bookSourceUrl).weight, -6);
        QVERIFY(!stored(dead.bookSourceUrl).enabled);
        QCOMPARE(stored(broken.bookSourceUrl).weight, -4);
        QVERIFY(!stored(broken.bookSourceUrl).enabled);
        QCOMPARE(stored(pinned.bookSourceUrl).weight, 9);
        // Its request was answered with 404 like the others, yet the pinned source stays enabled
        // with its new weight.
        QVERIFY(stored(pinned.bookSourceUrl).enabled);
        QCOMPARE(stored(edited.bookSourceUrl).ruleSearch.name, "b@text");
        // The failure belongs to the rules as they were before the edit, so neither weight nor
        // enabled changes.
        QCOMPARE(stored(edited.bookSourceUrl).weight, 0);
        QVERIFY(stored(edited.bookSourceUrl).enabled);
        QCOMPARE(stored(deleted.bookSourceUrl).bookSourceUrl, "gone");
        QCOMPARE(stored(moved.bookSourceUrl).bookSourceGroup, "kept");
        // A move to another group changes nothing that was tested, so the failure still counts and
        // the source is disabled, while its new group is kept.
        QVERIFY(!stored(moved.bookSourceUrl).enabled);
    }

    // Nothing is asked, but the user learns why they weren't tested.
    void sourcesAtHome()
    {
        const BookSite first("A"), second("B");
        SourceHosts::s_reachAll = false;
        // The switch is static and the other tests need local addresses. The guard turns it on
        // again even when a failed check leaves the function early.
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        await(Dbm::bookSource().upsertAll({first.source(), second.source()}));
        auto& service = load(2);
        service.editor()->setActive(true);
        service.list()->selectAll();
        begin(0, 0);
        QTRY_VERIFY(!m_screen->questions.isEmpty());
        QCOMPARE(m_screen->questions, QStringList(Trans::tr("search_barred", {{"n", "2"}, {"m", "2"}})));
        // Being barred isn't a failure of the source, so it is not disabled, although begin()
        // asked for that with its first 0.
        QVERIFY(stored(first.source().bookSourceUrl).enabled);
    }

    // One action, source_detect, does three things depending on the state: it asks and begins when
    // no test is open, pauses a running one, and resumes a paused one. Here four sources run one
    // at a time. The first two fail and are deleted, the third hangs, and ending the test must
    // leave the last two as they were.
    void pausedAndEnded()
    {
        PrefsNetwork::concurrency.set(1);
        // The first is answered once the test is paused, the third never.
        QSemaphore pause;
        std::atomic<int> asked = 0;
        TestSite slow;
        slow.on("/search", [&](const TestSite::Request&) {
            if (++asked == 1)
                pause.tryAcquire(1, 30'000);
            // With a concurrency of 1 the counter names the current request when the answer is
            // built: 1 and 2 are answered at once, 3 after 100 s, which is far longer than the
            // test runs.
            return TestSite::Answer::error(404, "Not Found").after(std::chrono::seconds(asked < 3 ? 0 : 100));
        });
        QList<BookSourceFields> sources;
        for (int i = 0; i < 4; ++i)
            sources.append(sourceAt(slow.url("/" + QString::number(i))));
        await(Dbm::bookSource().upsertAll(sources));
        auto& service = load(4);
        SourceCheck& check = *service.check();
        service.editor()->setActive(true);
        service.list()->selectAll();
        begin(1, 0);
        QTRY_COMPARE(slow.count("/search"), 1);
        run(service.editor()->actions(), "source_detect");
        // A paused test is still open, with its statistic kept, but not running.
        QVERIFY(check.isOpen() && !check.isRunning());
        pause.release();
        // The request already under way when the test was paused is finished and counted. Only the
        // start of the next one is held back, which the wait and the unchanged count of 1 then
        // show.
        QTRY_COMPARE(check.statistic().done, 1);
        QTest::qWait(300);
        QCOMPARE(slow.count("/search"), 1);
        // It goes on with what it has: nothing is asked, and nothing tested anew.
        run(service.editor()->actions(), "source_detect");
        QVERIFY(check.isRunning());
        QCOMPARE(Navigator::shared().top()->name(), "/source");
        // The failed answer was 1, so failing sources are deleted as they end: the first one and
        // the second. The total stays 4, as deleting by the test doesn't shrink it.
        QTRY_COMPARE(check.statistic().deleted, 2);
        QCOMPARE(check.statistic().total, 4);
        run(service.editor()->actions(), "source_terminate");
        QVERIFY(!check.isOpen());
        // Gives the third request time to do harm. Ending the test must not count it as failed, so
        // two of four sources remain, with weight 0 and enabled, and no closing question is asked.
        QTest::qWait(300);
        QCOMPARE(await(Dbm::bookSource().count()), 2);
        QCOMPARE(m_screen->questions, QStringList());
        for (const BookSourcePtr& source : await(Dbm::bookSource().gets()))
            QVERIFY(source->weight == 0 && source->enabled);
        // The deleted ones are no longer selected, and the list has followed.
        QCOMPARE(service.list()->selectedCount(), 2);
        QTRY_COMPARE(service.list()->count(), 2);
        PrefsNetwork::concurrency.set(8);
    }

    // Whoever had the failed ones deleted is asked anew about those that join the test.
    void joiningATest_data()
    {
        QTest::addColumn<bool>("isPaused");
        QTest::newRow("paused") << true;
        QTest::newRow("running") << false;
    }
    // The answer about failed sources holds for those it was given for. The first two are begun
    // with 1 and deleted when they fail; the third joins with 0 and is only disabled, both when a
    // paused test is continued and when a running one is added to.
    void joiningATest()
    {
        QFETCH(bool, isPaused);
        PrefsNetwork::concurrency.set(1);
        TestSite site;
        site.on("/search", TestSite::Answer::error(404, "Not Found").after(std::chrono::milliseconds(50)));
        const auto first = sourceAt(site.url("/1")), second = sourceAt(site.url("/2")), later = sourceAt(site.url("/3"));
        await(Dbm::bookSource().upsertAll({first, second, later}));
        auto& service = load(3);
        SourceCheck& check = *service.check();
        service.editor()->setActive(true);
        service.list()->select({first.bookSourceUrl, second.bookSourceUrl});
        begin(1, 0);
        if (isPaused) {
            run(service.editor()->actions(), "source_detect");
            // The pause lets the first source finish, so it is deleted and two of three are left.
            QTRY_COMPARE(await(Dbm::bookSource().count()), 2);
            // The second is already in the test and keeps its first answer; only the later one is
            // new. Because the selection has a new one, source_detect asks again instead of just
            // resuming.
            service.list()->select({second.bookSourceUrl, later.bookSourceUrl});
            begin(0, 0);
        } else {
            // add() waits for the dialog, so it is started without being awaited here. Closing the
            // dialog with two zeros gives it the answer.
            start(check.add({later.bookSourceUrl}), "joining a test");
            QCOMPARE(Navigator::shared().top()->kind(), Route::Dialog);
            Navigator::shared().close(QVariantList {0, 0});
        }
        // The joined source counts on top of the two, even if the first is already done and
        // deleted.
        QTRY_COMPARE(check.statistic().total, 3);
        QTRY_COMPARE(m_screen->questions.size(), 1);
        QCOMPARE(stored(second.bookSourceUrl).bookSourceUrl, "gone");
        QVERIFY(!stored(later.bookSourceUrl).enabled);
        PrefsNetwork::concurrency.set(8);
    }

    // A slow one goes on beside the others, and counts when it ends.
    void slowSourcesHoldNoPlace()
    {
        PrefsNetwork::concurrency.set(1);
        const Deferred<> slow;
        QStringList begun;
        // The last argument is how long a job may hold its place. With a concurrency of 1, "slow"
        // gives up its place after 100 ms and "a" and "b" run beside it, so two are done while it
        // is still waiting.
        SourceRun run(
            [&](const QString& url, const CancelToken&) -> Task<bool> {
                begun.append(url);
                return url == "slow" ? isTrueAfter(slow) : isTrueAfter(std::nullopt);
            },
            std::chrono::milliseconds(100));
        const QSignalSpy finished(&run, &SourceRun::finished);
        run.add({"slow", "a", "b"});
        QTRY_COMPARE(run.done(), 2);
        QCOMPARE(begun, QStringList({"slow", "a", "b"}));
        // The run isn't finished while a job that lost its place is still open; it ends only once
        // that one is done too, with 3 in all.
        QCOMPARE(finished.size(), 0);
        slow.resolve();
        QTRY_COMPARE(finished.size(), 1);
        QCOMPARE(run.done(), 3);
        PrefsNetwork::concurrency.set(8);
    }

    // None of these jobs heeds its token.
    void runsChangeUnderWay()
    {
        PrefsNetwork::concurrency.set(2);
        QHash<QString, Deferred<>> ends;
        QMap<QString, CancelToken> tokens;
        SourceRun run([&](const QString& url, const CancelToken& cancel) {
            tokens.insert(url, cancel);
            // The access by key creates the Deferred on first use, and a second job for the same
            // URL shares it.
            return isTrueAfter(ends[url]);
        });
        const QSignalSpy finished(&run, &SourceRun::finished);
        // The keys of a QMap are sorted, so the text tells which jobs have begun, but not in which
        // order.
        const auto begun = [&] { return tokens.keys().join(QString()); };

        // Twice the same is one.
        QCOMPARE(run.add({"a", "b", "c", "d", "e", "f", "a"}).size(), 6);
        QTRY_COMPARE(begun(), "ab");
        PrefsNetwork::concurrency.set(3);
        // A higher limit takes effect in a run already under way: the third job starts though none
        // has ended.
        QTRY_COMPARE(begun(), "abc");
        run.pause();
        // "a" is running and has its token cancelled, "d" still waits and will never begin. The
        // total falls from 6 to 4, leaving b, c, e and f.
        run.withdraw({"a", "d"});
        QVERIFY(tokens["a"].isCancelled());
        ends["b"].resolve();
        QTRY_COMPARE(run.done(), 1);
        QCOMPARE(run.total(), 4);
        QTest::qWait(20);
        // Two places are free now, from "a" and "b", yet nothing begins during the pause.
        QCOMPARE(begun(), "abc");
        run.resume();
        // On resuming, "c" still holds one of three places, so "e" and "f" both start. "a" holds
        // none, even though its job has never returned.
        QTRY_COMPARE(begun(), "abcef");
        QCOMPARE(finished.size(), 0);
        run.withdraw({"c", "e", "f"});
        // Withdrawing the last open jobs ends the run within the call, hence no waiting here. Only
        // "b", which is done, remains in the total.
        QCOMPARE(finished.size(), 1);
        QCOMPARE(run.total(), 1);

        // One that was withdrawn may come again, and what is left of its first time changes nothing.
        QCOMPARE(run.newOf({"a"}), QStringList("a"));
        // Kept before add(), because the new job overwrites the entry under the same key. A
        // different token proves that a second job has begun.
        const CancelToken first = tokens["a"];
        run.add({"a"});
        QTRY_VERIFY(!(tokens["a"] == first));
        // This ends both jobs of "a", the withdrawn one and the new one. Only one may count: done
        // is 2, for "b" and "a", and finished comes once more.
        ends["a"].resolve();
        QTRY_COMPARE(finished.size(), 2);
        QCOMPARE(run.done(), 2);
        run.add({"g"});
        QTRY_VERIFY(tokens.contains("g"));
        run.stop();
        QVERIFY(tokens["g"].isCancelled());
        QTest::qWait(20);
        // stop() cancels the job and gives no finished signal, unlike withdrawing the last one.
        QCOMPARE(finished.size(), 2);
        PrefsNetwork::concurrency.set(8);
    }

    // Measures only the time to answer. The weight stays 0 and, unlike in the mass test, a source
    // that can't be reached isn't punished: it just gets 300000 as its time.
    void speedTest()
    {
        TestSite site;
        site.on("/", TestSite::Answer("words").after(std::chrono::milliseconds(40)));
        await(Dbm::bookSource().upsertAll({sourceAt(site.url()), sourceAt("http://127.0.0.1:1")}));
        auto& service = load(2);
        service.editor()->setActive(true);
        service.list()->selectAll();
        run(service.editor()->actions(), "source_inspect");
        QTRY_VERIFY(!service.speedTest()->isRunning());
        const auto answered = stored(site.url());
        // The site waits 40 ms, so a smaller time would mean that the answer wasn't awaited. The
        // upper bound is generous for slow machines.
        QVERIFY2(answered.respondTime >= 40 && answered.respondTime < 5000, qPrintable(QString::number(answered.respondTime)));
        QCOMPARE(answered.weight, 0);
        QCOMPARE(stored("http://127.0.0.1:1").respondTime, 300000);
        QCOMPARE(m_screen->toasts, QStringList({Trans::tr("source_startMeasure"), Trans::tr("source_measured")}));
    }

    // What a search hides stays selected, but is neither tested nor exported nor deleted.
    void selectionSparesHiddenSources()
    {
        auto a = sourceAt("https://a.example", "a"), b = sourceAt("https://b.example", "b");
        // The weight puts "a" before "b" in the list.
        a.weight = 1;
        a.ruleToc.chapterList = "li";
        await(Dbm::bookSource().upsertAll({a, b}));
        auto& service = load(2);
        QCOMPARE(namesOf(*service.list()), QStringList({"a", "b"}));
        service.editor()->setActive(true);
        service.list()->selectAll();
        service.scope()->search("a.example");
        QTRY_COMPARE(service.list()->count(), 1);

        begin(0, 0);
        QCOMPARE(service.check()->statistic().total, 1);
        service.check()->terminate();
        m_screen->toasts.clear();

        const QString file = FsEntities::documentsPath() + "/sources.json";
        m_screen->target = file;
        run(service.editor()->actions(), "common_export");
        QTRY_VERIFY(QFile::exists(file));
        QTRY_COMPARE(m_screen->toasts.size(), 1);
        // The question carries the number of exported sources, which is 1 although two are
        // selected.
        QVERIFY2(m_screen->questions.value(0).contains("(1)-"), qPrintable(m_screen->questions.value(0)));
        QFile saved(file);
        QVERIFY(saved.open(QIODevice::ReadOnly));
        const auto list = parseJson(saved.readAll());
        QCOMPARE(int(list->size()), 1);
        QCOMPARE(BookSourceFields::fromJson(list->at(0)).ruleToc.chapterList, "li");

        // A login goes along only if its owner says so.
        BookSourceFields source = BookSourceFields::fromJson(list->at(0));
        source.header = R"({"Cookie":"id=1"})";
        await(Dbm::bookSource().upsertAll({source}));
        // The answers are 2, which empties the cookie but keeps its key, 1, which exports it as it
        // is, and 0, which cancels. After 0 nothing is written, so the loop ends before reading
        // the file.
        for (const auto& [answer, header] : {std::pair(2, R"({"Cookie":""})"), {1, R"({"Cookie":"id=1"})"}, {0, ""}}) {
            // The old file and toast would otherwise satisfy the checks below before the new
            // export has ended.
            QFile::remove(file);
            m_screen->toasts.clear();
            m_screen->questions.clear();
            m_screen->answer = answer;
            run(service.editor()->actions(), "common_export");
            QTRY_VERIFY(m_screen->questions.value(0).endsWith(": Cookie"));
            if (answer == 0)
                break;
            QTRY_COMPARE(m_screen->toasts.size(), 1);
            QFile shared(file);
            QVERIFY(shared.open(QIODevice::ReadOnly));
            QCOMPARE(BookSourceFields::fromJson(parseJson(shared.readAll())->at(0)).header, header);
        }
        m_screen->answer = 1;
        run(service.editor()->actions(), "common_delete");
        QTRY_COMPARE(await(Dbm::bookSource().count()), 1);
        // Only visible sources are counted as selected, so this is 0 with "b" hidden. Once the
        // search is emptied, "b" shows up with its selection intact.
        QTRY_COMPARE(service.list()->selectedCount(), 0);
        service.scope()->search({});
        QTRY_COMPARE(service.list()->selectedKeys(), QStringList {"https://b.example"});
    }

    // The filter follows its groups, and the list shows it at once.
    void groupFilter()
    {
        auto a = sourceAt("https://a.example"), b = sourceAt("https://b.example"), c = sourceAt("https://c.example");
        a.bookSourceGroup = b.bookSourceGroup = "old";
        await(Dbm::bookSource().upsertAll({a, b, c}));
        auto& service = load(3);
        service.scope()->setGroups({"old"});
        QTRY_COMPARE(service.list()->count(), 2);
        // Long enough for the next change to load the list at once, before the filter has the new name.
        QTest::qWait(2100);
        await(SourceEdits::renameGroup("old", "new"));
        // A fixed wait, because the count was already 2 before the renaming: QTRY_COMPARE would
        // pass at once, without seeing a list that was briefly emptied.
        QTest::qWait(300);
        QCOMPARE(service.list()->count(), 2);
        // Without its last source it is gone.
        await(Dbm::bookSource().moveTo({a.bookSourceUrl, b.bookSourceUrl}, "other"));
        // All three are shown, since a filter on a group that no longer exists is dropped rather
        // than left to match nothing.
        QTRY_COMPARE(service.list()->count(), 3);
        QCOMPARE(service.scope()->groups(), QStringList());
    }

    // Sources are grouped by host, whatever their scheme or path: three for one.example, two for
    // two.example. three.example has no double and isn't listed, so 7 of 8 are shown. What is
    // selected stays, the rest is deleted on confirm().
    void duplicates()
    {
        const auto add = [](const QString& url, qint64 weight, qint64 time, bool enabled) {
            BookSourceFields source = sourceAt(url);
            source.weight = weight;
            source.respondTime = time;
            source.enabled = enabled;
            return source;
        };
        await(Dbm::bookSource().upsertAll({
            add("https://one.example/long", 9, 0, true),
            add("http://one.example", 2, 300000, false),
            add("https://one.example/fast", 1, 200, true),
            add("https://two.example/1", 2, 0, false),
            add("https://two.example", 1, 300000, false),
            add("alone.example", 1, 1, false),
            add("no address", 1, 2, false),
            add("https://three.example", 1, 1, true),
        }));
        Navigator::shared().open("/source/merge");
        auto& merge = *Logic::find<MergeSourceLogic>();
        QTRY_COMPARE(merge.list()->count(), 7);
        const auto kept = [&] {
            QStringList urls = merge.list()->selectedKeys();
            // Skips the two without a host, which come first and are selected under each rule.
            return urls.mid(2).join(' ');
        };
        // Two without a host are different sites: they stay whatever the rule.
        QCOMPARE(merge.list()->selectedKeys().first(2), QStringList({"alone.example", "no address"}));
        // The rule at the start keeps the highest weight: 9 of 9, 2 and 1, and 2 of 2 and 1.
        QCOMPARE(kept(), "https://one.example/long https://two.example/1");
        run(merge.rules(), "source_merge_fastest");
        // A time of 0 means not measured and doesn't win against 200, but it does against the
        // 300000 of a failed test.
        QCOMPARE(kept(), "https://one.example/fast https://two.example/1");
        run(merge.rules(), "source_merge_shortest");
        QCOMPARE(kept(), "http://one.example https://two.example");
        run(merge.rules(), "source_merge_enabled");
        // This rule may keep several of one site or none: both enabled ones of one.example stay,
        // and two.example has none enabled.
        QCOMPARE(kept(), "https://one.example/long https://one.example/fast");
        m_screen->answer = 0;
        merge.confirm();
        // The refusal has no visible effect to wait for, so a short wait gives a wrong deletion
        // the time to happen.
        QTest::qWait(50);
        QCOMPARE(await(Dbm::bookSource().count()), 8);
        m_screen->answer = 1;
        merge.confirm();
        // Four of the seven listed were selected, so three are deleted and 8 becomes 5. The fifth
        // is three.example, which was never listed.
        QTRY_COMPARE(merge.list()->count(), 4);
        QCOMPARE(await(Dbm::bookSource().count()), 5);
    }

    void searchScope()
    {
        await(Dbm::bookSource().upsertAll(
            {sourceAt("https://a.example"), sourceAt("https://b.example"), sourceAt("https://c.example")}));
        PrefsOther::selectedSources.set({"https://c.example", "https://b.example"});
        const auto open = [] {
            Navigator::shared().open("/source/choose");
            return Logic::find<ChooseSourceLogic>();
        };
        auto* choose = open();
        // The chosen ones come first, in the order in which they were chosen, then the rest.
        QTRY_COMPARE(namesOf(*choose->list()), QStringList({"https://c.example", "https://b.example", "https://a.example"}));
        choose->setOnlySelected(true);
        QTRY_COMPARE(choose->list()->count(), 2);
        choose->list()->toggle(0);
        // With only the selected shown, unselecting the first row removes it from the list at
        // once.
        QCOMPARE(namesOf(*choose->list()), QStringList {"https://b.example"});
        choose->close();
        // Closing without confirm() drops the change, so both are still there when the page is
        // opened again.
        QCOMPARE(PrefsOther::selectedSources().size(), 2);

        choose = open();
        choose->search("a.ex");
        QTRY_COMPARE(choose->list()->count(), 1);
        choose->list()->toggle(0);
        choose->confirm();
        // Those hidden by the search are kept, and the new one is added at the end.
        QCOMPARE(PrefsOther::selectedSources(), QStringList({"https://c.example", "https://b.example", "https://a.example"}));
    }

private:
    // Opens the page and waits until it shows the given number of sources, which must be those
    // just stored.
    static SourceService& load(int count)
    {
        Navigator::shared().open("/source");
        SourceService& service = SourceService::shared();
        // QTRY_COMPARE returns without a value when it fails, which a function returning a
        // reference can't do, so it sits in a lambda. The failure is recorded, but the calling
        // test goes on.
        [&] { QTRY_COMPARE(service.list()->count(), count); }();
        return service;
    }
    // Of the selected ones, with the places of the answers about failed and slow ones.
    static void begin(int failed, int slow)
    {
        run(SourceService::shared().editor()->actions(), "source_detect");
        QCOMPARE(Navigator::shared().top()->kind(), Route::Dialog);
        Navigator::shared().close(QVariantList {failed, slow});
        QTRY_VERIFY(SourceService::shared().check()->isRunning());
    }

    // Set once in initTestCase(). cleanup() empties its questions and toasts but leaves its answer
    // and target, so a test that depends on them sets them first.
    FakeScreen* m_screen = nullptr;
};

int main(int argc, char** argv)
{
    const QApplication application(argc, argv);
    SourcesTest test;
    // The exit code is the number of failed tests, so 0 means that all passed.
    return QTest::qExec(&test, argc, argv);
}

#include "sources_test.moc"

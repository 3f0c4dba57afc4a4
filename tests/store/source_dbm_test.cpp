/*
 * Checks how the tables of book sources and RSS sources are filtered, sorted, grouped and written
 * to. One library is opened for the whole run and emptied before each test function or data row,
 * so each starts without rows and stores its own. Lists are compared as addresses joined by
 * spaces, which makes their order part of the check. Writes are also judged by the events they
 * fire: take() hands over what was recorded since the last call, so the recorder is created after
 * any rows whose events don't matter.
 */
#include "store/library.h"

#include "store/book_source_dbm.h"
#include "store/discovery_dbm.h"
#include "store/rss_source_dbm.h"

using namespace reader;

namespace {

// exploreUrl stays empty although enabledExplore is on, so a test that needs a source with a
// discovery address has to set one itself.
BookSourceFields bookSource(const QString& url, const QString& group = {}, qint64 weight = 0)
{
    BookSourceFields source;
    source.bookSourceUrl = url;
    source.bookSourceName = "名" + url;
    source.bookSourceGroup = group;
    source.weight = weight;
    source.searchUrl = "/search";
    source.enabledExplore = true;
    return source;
}

QString urlsOf(const QList<BookSourcePtr>& sources)
{
    QStringList urls;
    for (const auto& source : sources)
        urls += source->bookSourceUrl;
    return urls.join(' ');
}

QString urlsOf(const QList<RssSourcePtr>& sources)
{
    QStringList urls;
    for (const auto& source : sources)
        urls += source->sourceUrl;
    return urls.join(' ');
}

}

class SourceDbmTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    void init() { emptyLibrary(); }

    void bookSourceLists()
    {
        auto slow = bookSource("slow", "甲", 2);
        slow.respondTime = 900;
        auto fast = bookSource("fast", "甲", 2);
        fast.respondTime = 100;
        auto off = bookSource("off", "甲", 9);
        off.enabled = false;
        auto mute = bookSource("mute", "乙", 1);
        mute.searchUrl.clear();
        mute.exploreUrl = "/list";
        auto audio = bookSource("audio", "甲,乙", -3);
        audio.bookSourceType = 1;
        audio.enabledExplore = false;
        // slow is stored ahead of fast, so where fast comes first below, that is due to
        // respondTime and not to the order of storing.
        await(Dbm::bookSource().upsertAll({audio, mute, off, slow, fast}));
        const auto manager = Dbm::bookSource();

        // Highest weight first: 9, 2, 2, 1, -3. Between the two of weight 2 the shorter
        // respondTime wins, 100 before 900.
        QCOMPARE(urlsOf(await(manager.gets())), "off fast slow mute audio");
        // An empty entry adds no condition, and a sort entry takes the place of the default order.
        QCOMPARE(urlsOf(await(manager.gets({"", "sort desc:\"book_source_url\""}))), "slow off mute fast audio");
        // Ascending weight gives 1, 2, 2. respondTime no longer settles the tie, as slow now
        // precedes fast.
        QCOMPARE(urlsOf(await(manager.gets({"sort:weight", "book_source_type == 0", "enabled = 1"}))), "mute slow fast");
        // A group has to equal the whole text, so audio in "甲,乙" isn't found by "乙".
        QCOMPARE(urlsOf(await(manager.gets({}, {"乙"}))), "mute");
        // The search key does match a part of the group, which fits mute and audio, but their
        // weights of 1 and -3 fail the condition.
        QCOMPARE(urlsOf(await(manager.gets({"weight > 1"}, {}, "乙"))), "");
        QCOMPARE(urlsOf(await(manager.gets({}, {}, "名A"))), "audio");

        // Active sources are enabled and have a search address, which rules out off and mute.
        // Empty lists of groups and types don't restrict anything.
        QCOMPARE(urlsOf(await(manager.getActives({}, {}))), "fast slow audio");
        QCOMPARE(urlsOf(await(manager.getActives({"甲", "乙"}, {0, 1}))), "fast slow");
        QCOMPARE(await(manager.activeCount({1})), 1);
        // Either the group or the address is enough: mute fits by both, fast by its address. off
        // fits as well, but is disabled.
        QCOMPARE(urlsOf(await(manager.getByGroupsAndUrls({"乙"}, {"mute", "fast", "off"}, {}))), "fast mute");
        QCOMPARE(urlsOf(await(manager.getByGroupsAndUrls({}, {"fast", "audio"}, {1}))), "audio");
        QCOMPARE(await(manager.countByGroupsAndUrls({"甲"}, {}, {})), 2);
        // With neither groups nor addresses nothing is chosen, unlike getActives, where empty
        // lists let every active source through.
        QCOMPARE(await(manager.countByGroupsAndUrls({}, {}, {})), 0);
        QCOMPARE(urlsOf(await(manager.getByUrls({"off", "slow"}))), "slow");

        QCOMPARE(await(manager.getGroups()).size(), 3);
        QCOMPARE(await(manager.getGroups("甲")), (QStringList {"甲,乙", "甲"}));
        // Only active sources count: off is missing from the total of "甲", and "乙" has no entry
        // because mute has no search address.
        QCOMPARE(await(manager.getGroupsWithCount()), (BookSourceDbm::GroupCounts {{"甲", 2}, {"甲,乙", 1}}));

        // Sources without a discovery address are listed, but not counted.
        QCOMPARE(urlsOf(await(manager.getDiscoveries(false, {}, {}, 0))), "fast slow mute");
        // audio has enabledExplore off, and passing true lets it in all the same. The key ignores
        // case.
        QCOMPARE(urlsOf(await(manager.getDiscoveries(true, "甲,乙", "AUD", 1))), "audio");
        QCOMPARE(await(manager.getDiscoveryGroupsWithCount(false, "mu", 0)), (BookSourceDbm::GroupCounts {{"乙", 1}}));
        // However good the others are.
        QCOMPARE(urlsOf(await(manager.getTopTenDiscovery())), "mute");
        QCOMPARE(await(manager.discoveriesCount()), 1);
        QCOMPARE(await(Dbm::discovery().gets()).size(), 0);
    }

    void bookSourceAddresses()
    {
        const auto manager = Dbm::bookSource();
        // The trailing slash is dropped both when storing and when looking up, so two spellings
        // lead to one row. Apart from that the address has to match whole: a.c doesn't find a.cn.
        QVERIFY(await(manager.add(bookSource("http://a.cn/"))) > 0);
        QCOMPARE(await(manager.get("http://a.cn"))->bookSourceUrl, "http://a.cn");
        QCOMPARE(await(manager.get("http://a.cn/"))->bookSourceUrl, "http://a.cn");
        QVERIFY(!await(manager.get("http://a.c")));

        FiredEvents events;
        // The address is taken, so add fails and fires nothing. upsertAll replaces the row
        // instead, which leaves "新" as the only group.
        QVERIFY(!failureOf(manager.add(bookSource("http://a.cn"))).isEmpty());
        QCOMPARE(events.take(), QStringList());
        await(manager.upsertAll({bookSource("http://a.cn/", "新")}));
        QCOMPARE(await(manager.getGroups()), QStringList {"新"});
        QCOMPARE(events.take(), QStringList("SourceEvent{updateExplore: true}"));
        // The new source comes first, the one it replaces second. Here the address changes, and a
        // ShelfEvent follows the SourceEvent.
        await(manager.update(bookSource("http://b.cn/"), bookSource("http://a.cn")));
        QCOMPARE(urlsOf(await(manager.gets())), "http://b.cn");
        QCOMPARE(events.take(), QStringList({"SourceEvent{updateExplore: true}", "ShelfEvent{bookUrls: []}"}));
    }

    void bookSourceWrites_data()
    {
        using Write = std::function<Task<qint64>(BookSourceDbm)>;
        QTest::addColumn<Write>("write");
        QTest::addColumn<int>("count");
        QTest::addColumn<QString>("condition");
        QTest::addColumn<bool>("updateExplore");
        // The condition is SQL that has to hold for each row left after the write, touched or not.
        // For toggle it demands enabled = 0 for a and 1 for b and c, so a write that reaches too
        // far fails too.
        const auto add = [](const char* name, Write write, int count, const char* condition, bool updateExplore) {
            QTest::newRow(name) << write << count << condition << updateExplore;
        };
        add("remove", [](auto m) { return m.remove("a"); }, 1, "book_source_url <> 'a'", true);
        // x isn't stored, so the count is 2 and not 3.
        add("removeIds", [](auto m) { return m.removeIds({"a", "b", "x"}); }, 2, "book_source_url = 'c'", true);
        add("toggle", [](auto m) { return m.toggle("a", false); }, 1, "enabled = (book_source_url <> 'a')", true);
        add(
            "toggleMulti", [](auto m) { return m.toggleMulti({"a", "b"}, false); }, 2, "enabled = (book_source_url = 'c')",
            false);
        add(
            "toggleExplore", [](auto m) { return m.toggleExplore("a", false); }, 1, "enabled_explore = (book_source_url <> 'a')",
            true);
        add(
            "toggleMultiExplore", [](auto m) { return m.toggleMultiExplore({"a"}, false); }, 1,
            "enabled_explore = (book_source_url <> 'a')", false);
        add(
            "moveTo", [](auto m) { return m.moveTo({"a", "c"}, "新"); }, 2,
            "book_source_group = CASE book_source_url WHEN 'b' THEN '甲,乙' ELSE '新' END", false);
        // Only a has exactly "甲" as its group. b keeps "甲,乙", since names inside a longer text
        // aren't replaced.
        add(
            "renameGroup", [](auto m) { return m.renameGroup("甲", "新"); }, 1,
            "book_source_group = CASE book_source_url WHEN 'a' THEN '新' WHEN 'b' THEN '甲,乙' ELSE '乙' END", false);
        // The sources themselves stay: a and c end up with an empty group.
        add(
            "removeGroups", [](auto m) { return m.removeGroups({"甲", "乙"}); }, 2,
            "book_source_group = CASE book_source_url WHEN 'b' THEN '甲,乙' ELSE '' END", false);
        add(
            "updateWeight", [](auto m) { return m.updateWeight("a", 7, std::nullopt); }, 1,
            "respond_time = 0 AND weight = iif(book_source_url = 'a', 7, 3)", false);
        add("resetAllWeight", [](auto m) { return m.resetAllWeight(); }, 3, "weight = 0 AND respond_time = 0", false);
    }

    void bookSourceWrites()
    {
        // QFETCH needs the very type the column was declared with. It is spelled out because the
        // alias Write is local to the data function.
        QFETCH(std::function<Task<qint64>(BookSourceDbm)>, write);
        QFETCH(int, count);
        QFETCH(QString, condition);
        QFETCH(bool, updateExplore);
        await(Dbm::bookSource().upsertAll({bookSource("a", "甲", 3), bookSource("b", "甲,乙", 3), bookSource("c", "乙", 3)}));
        FiredEvents events;
        QCOMPARE(await(write(Dbm::bookSource())), count);
        QCOMPARE(events.take(), QStringList {toString(SourceEvent {updateExplore})});
        // Holds for every source that is left.
        QVERIFY(await(Dbm::bookSource().count()) > 0);
        // With no rows left both counts would be 0 and any condition would pass, hence the check
        // before this one.
        QCOMPARE(await(Dbm::bookSource().gets({condition})).size(), await(Dbm::bookSource().count()));
    }

    void rssSources()
    {
        const auto source = [](const QString& url, const QString& group) {
            RssSourceFields source;
            source.sourceUrl = url;
            source.sourceName = "名" + url;
            source.sourceGroup = group;
            return source;
        };
        const auto manager = Dbm::rssSource();
        FiredEvents events;
        // Unlike the addresses of book sources, these keep their trailing slash, which is why
        // remove("b") further down hits no row.
        QVERIFY(await(manager.add(source("b/", "甲"))) > 0);
        await(manager.upsertAll({source("a", "乙"), source("c", "甲,乙")}));
        QCOMPARE(urlsOf(await(manager.gets())), "b/ a c");
        QCOMPARE(urlsOf(await(manager.gets({"sort desc:source_url"}, {"甲", "乙"}))), "b/ a");
        QCOMPARE(urlsOf(await(manager.gets({"enabled = 1"}, {}, "甲"))), "b/ c");
        QCOMPARE(await(manager.getGroups("名A")), QStringList {"乙"});

        QCOMPARE(await(manager.remove("b")), 0);
        await(manager.update(source("d", "丁"), source("b/", "甲")));
        QCOMPARE(await(manager.toggle("d", false)), 1);
        QCOMPARE(await(manager.toggleMulti({"a", "c"}, false)), 2);
        QCOMPARE(await(manager.gets({"enabled = 0"})).size(), 3);
        // a joins d in "丁", so the rename and the clearing after it reach 2 rows each, while c in
        // "甲,乙" is left alone.
        QCOMPARE(await(manager.moveTo({"a"}, "丁")), 1);
        QCOMPARE(await(manager.renameGroup("丁", "戊")), 2);
        QCOMPARE(await(manager.removeGroups({"戊"})), 2);
        QCOMPARE(await(manager.getGroups()), (QStringList {"甲,乙", ""}));
        QCOMPARE(await(manager.removeIds({"a", "d"})), 2);
        QCOMPARE(await(manager.count()), 1);
        // Ten writes, ten events: upsertAll counts once for its two sources, and the remove that
        // hit nothing counts too.
        QCOMPARE(events.take(), QStringList(10, "RssSourceEvent{}"));
    }
};

QTEST_GUILESS_MAIN(SourceDbmTest)
#include "source_dbm_test.moc"

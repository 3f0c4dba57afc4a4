/*
 * Tests what is kept around searching: the cached hits, the words searched for, and the sources
 * that crashed. Each test starts with an emptied library and writes through the managers of Dbm,
 * whose results are the numbers of rows touched. Several checks build on what earlier lines left
 * in the tables, so their order matters.
 */
#include "store/library.h"

#include "settings/prefs_network.h"
#include "store/crash_source_dbm.h"
#include "store/search_book_dbm.h"
#include "store/search_keyword_dbm.h"

using namespace reader;

class SearchDbmTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    void init() { emptyLibrary(); }

    void hits()
    {
        const auto hit = [](const QString& origin, const QString& keyword, const QString& url, qint64 time = 0) {
            SearchBook hit;
            hit.origin = origin;
            hit.keyword = keyword;
            hit.bookUrl = url;
            hit.time = time;
            return hit;
        };
        await(Dbm::searchBook().addAll({hit("一", "书", "1"), hit("二", "书", "2"), hit("一", "人", "3")}));
        QCOMPARE(await(Dbm::searchBook().gets("一", "书")).size(), 1);
        QCOMPARE(await(Dbm::searchBook().getsByKeyword("书")).size(), 2);
        // Many sites list a book twice.
        await(Dbm::searchBook().addAll({hit("三", "书", "4"), hit("三", "书", "4"), hit("三", "书", "5")}));
        // Address 4 is given twice and stored once, without a failure; with 5 that makes two.
        QCOMPARE(await(Dbm::searchBook().gets("三", "书")).size(), 2);
        // The hits 1, 2, 4 and 5. The one for 人 is left for deleteAll.
        QCOMPARE(await(Dbm::searchBook().deleteKeyword("书")), 4);
        QCOMPARE(await(Dbm::searchBook().deleteAll()), 1);

        PrefsNetwork::searchCacheDay.set(1);
        // With one day to keep, the limit is 86,400,000 ms ago. "old" is 1 ms beyond it; "fresh"
        // has a minute left, so a slow run doesn't make it expire.
        const auto yesterday = QDateTime::currentMSecsSinceEpoch() - 86'400'000;
        await(Dbm::searchBook().addAll({hit("一", "书", "old", yesterday - 1), hit("一", "书", "fresh", yesterday + 60'000)}));
        QCOMPARE(await(Dbm::searchBook().deleteExpired()), 1);
        QCOMPARE(await(Dbm::searchBook().gets("一", "书")).constFirst().bookUrl, "fresh");
    }

    void keywords()
    {
        FiredEvents events;
        // A web address isn't kept as a search word, even with spaces before it and a capital
        // letter. Nothing is stored and no event fired.
        QCOMPARE(await(Dbm::searchKeyword().add("  Http://a.cn")), 0);
        QCOMPARE(events.take(), QStringList());

        for (int i = 0; i < 25; ++i)
            QVERIFY(await(Dbm::searchKeyword().add(QString::number(i))) > 0);
        // The recent words are sorted by time. The pause gives the next one a later millisecond
        // than "24" has.
        QTest::qSleep(2);
        // Trimmed, this is the "3" from the loop, so its row is used again and its usage becomes
        // 2.
        QCOMPARE(await(Dbm::searchKeyword().add(" 3\t")), 1);
        // The 25 words of the loop have events 0 to 24; number 25 belongs to the repeated one.
        QCOMPARE(events.take().value(25), "DataChangeEvent{entityTypes: [search_keyword]}");

        const auto recents = await(Dbm::searchKeyword().getRecents());
        // 25 words are stored, but the list ends at 20, and that of the hot ones at 5.
        QCOMPARE(recents.size(), 20);
        QCOMPARE(recents.constFirst().word, "3");
        const auto hots = await(Dbm::searchKeyword().getHots());
        QCOMPARE(hots.size(), 5);
        QCOMPARE(hots.constFirst().usage, 2);

        QCOMPARE(await(Dbm::searchKeyword().remove("3")), 1);
        QCOMPARE(await(Dbm::searchKeyword().removeAll()), 24);
        QCOMPARE(events.take().size(), 2);
    }

    void crashedSources()
    {
        QVERIFY(await(Dbm::crashSource().add("a")) > 0);
        // A source that is known already is passed over with 0, not refused with a failure.
        QCOMPARE(await(Dbm::crashSource().add("a")), 0);
        QCOMPARE(await(Dbm::crashSource().gets()).size(), 1);
        QCOMPARE(await(Dbm::crashSource().delete_("a")), 1);
        QCOMPARE(await(Dbm::crashSource().deleteAll()), 0);
    }
};

QTEST_GUILESS_MAIN(SearchDbmTest)
#include "search_dbm_test.moc"

/*
 * Tests what belongs to the shelf: groups and their link to books, bookmarks, caching jobs,
 * listening records and dialog records. Books point to a group by its number and carry its name as
 * a tag, so several checks change groups and then read the books. Each test starts with an emptied
 * library, and the events are compared as a whole list, which also shows that refused writes fire
 * none.
 */
#include "store/library.h"

#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/cache_book_dbm.h"
#include "store/dialog_record_dbm.h"
#include "store/notice_record_dbm.h"
#include "store/speech_record_dbm.h"

using namespace reader;

namespace {

// Shows number and name together, in the order given, since a group may keep one while the other
// changes.
QString namesOf(const BookGroupDbm::Groups& groups)
{
    QStringList names;
    for (const auto& group : groups)
        names += QStringLiteral("%1:%2").arg(group->groupId).arg(group->groupName);
    return names.join(' ');
}

// The names of the presets depend on the language, so the expected text is taken from the same
// translations.
QString preset(int id, const char* name) { return QStringLiteral("%1:%2").arg(id).arg(Trans::tr(name)); }

// Ten chapters in all: a job is complete when its cachedChapterNum gets to 10.
CacheBookPtr job(const QString& url, qint64 updateAt)
{
    return std::make_shared<CacheBook>(CacheBookFields {.bookUrl = url, .totalChapterNum = 10, .updateAt = updateAt});
}

}

class ShelfDbmTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    void init() { emptyLibrary(); }

    // Out of a backup, in which others have their numbers.
    void restoredGroups()
    {
        const auto manager = Dbm::group();
        const auto group = [](qint64 id, const char* name) {
            return std::make_shared<BookGroup>(BookGroupFields {.groupId = id, .groupName = name});
        };
        // The backup below gives the number of 历 to 科 and that of 科 to 玄. Taken over without care,
        // book a would end up in 科 and book b in 玄.
        const auto first = await(manager.add("历")), second = await(manager.add("科"));
        await(Dbm::book().upsertAll({std::make_shared<Book>(BookFields {.bookUrl = "a", .group = first}),
            std::make_shared<Book>(BookFields {.bookUrl = "b", .group = second})}));
        // The last one has the number that a group here gets meanwhile.
        for (int i = 0; i < 2; ++i)
            await(manager.restoreAll({group(first, "科"), group(second, "玄"), group(second + 1, "武")}));
        // Follows the number stored in the book to its group, so it sees whether the two still fit
        // together.
        const auto groupOf
            = [&](const char* url) { return await(manager.getById(await(Dbm::book().get(url))->group))->groupName; };
        QCOMPARE(groupOf("a"), "历");
        QCOMPARE(groupOf("b"), "科");
        // 历, 科, 玄 and 武. 科 is on both sides and becomes one group, and restoring a second time
        // adds nothing.
        QCOMPARE(await(manager.gets()).size(), 4);
        // The number in the backup wins: 科 moves to it, and 历, which had it, gets another.
        QCOMPARE(await(manager.getById(first))->groupName, "科");

        await(manager.rename(first, "幻"));
        // Renaming reaches the tag in the books as well. Book b is in this group since the
        // restore.
        QCOMPARE(await(Dbm::book().get("b"))->customTag, "幻");
    }

    void groups()
    {
        const auto manager = Dbm::group();
        // Without books or groups, "all" is the one preset that is listed.
        QCOMPARE(namesOf(await(manager.gets({}, true))), preset(-1, "group_all"));
        FiredEvents events;
        const auto low = await(manager.add("低"));
        const auto high = await(manager.add("高"));
        const auto hidden = await(manager.add("隐", false));
        QVERIFY(!failureOf(manager.add("低")).isEmpty());
        const auto group = await(manager.getById(high));
        await(manager.arrange({high, low}));
        QCOMPARE(await(manager.changeCover(group, "封面")), 1);
        // changeCover leaves the group passed in and the stored one with the same cover.
        QCOMPARE(await(manager.getById(high))->cover, group->cover);
        // Three adds, arrange and changeCover. The add of a name that is taken fires nothing.
        QCOMPARE(events.take(), QStringList(5, toString(GroupEvent {})));

        const auto finished = std::make_shared<Book>(BookFields {.bookUrl = "a", .group = low, .canUpdate = 0});
        const auto other = std::make_shared<Book>(BookFields {.bookUrl = "b", .group = high});
        await(Dbm::book().upsertAll({finished, other}));
        const auto stored = QStringLiteral("%1:高 %2:低").arg(high).arg(low);
        QCOMPARE(namesOf(await(manager.gets(true))), stored);
        // With presets, the stored groups stand between "all" and the other two, in the order that
        // arrange gave them.
        QCOMPARE(namesOf(await(manager.gets(true, true))),
            preset(-1, "group_all") + ' ' + stored + ' ' + preset(0, "group_ungrouped") + ' ' + preset(-2, "group_read"));
        QCOMPARE(namesOf(await(manager.gets(false))), QStringLiteral("%1:隐").arg(hidden));

        QCOMPARE(await(manager.removeById(low)), 1);
        // removeById leaves the number in the book, though the group is gone. removeGroups below
        // sets it to 0 instead.
        QCOMPARE(await(Dbm::book().get("a"))->group, low);
        QCOMPARE(await(manager.removeGroups({high, hidden, 999})), 2);
        QCOMPARE(await(Dbm::book().get("b"))->group, 0);
        // The group comes back under its old number, since the object still holds it.
        await(manager.restoreAll({group}));
        QCOMPARE(namesOf(await(manager.gets())), QStringLiteral("%1:高").arg(high));
        group->groupName = "新";
        // The number is the same, so the row is renamed and no second group appears.
        await(manager.upsertAll({group}));
        QCOMPARE(namesOf(await(manager.gets())), QStringLiteral("%1:新").arg(high));
    }

    void bookmarks()
    {
        const auto manager = Dbm::bookmark();
        Bookmark mark;
        mark.bookUrl = "a";
        mark.chapterIndex = 3;
        mark.chapterPos = 40;
        // Differs by one position in the same chapter, which is enough for a bookmark of its own.
        // The very same place is refused below.
        Bookmark later = mark;
        later.chapterPos = 41;
        FiredEvents events;
        QVERIFY(await(manager.add(mark)) > 0 && await(manager.add(later)) > 0);
        QVERIFY(!failureOf(manager.add(mark)).isEmpty());
        QVERIFY(await(manager.has(mark)));
        QVERIFY(!await(manager.has2("a", 3, 42)) && !await(manager.has2("b", 3, 40)));
        // Two bookmarks, but the book is named once.
        QCOMPARE(await(manager.getBookUrls()), QStringList {"a"});
        QCOMPARE(await(manager.remove(mark)), 1);
        QCOMPARE(await(manager.gets("a")), QList {later});
        QCOMPARE(await(manager.removeAll("a")), 1);
        // Two adds, remove and removeAll; the refused add isn't among them.
        QCOMPARE(events.take(), QStringList(4, toString(BookmarkEvent {})));
    }

    void cachingJobs()
    {
        const auto manager = Dbm::cacheBook();
        const auto running = job("a", 0);
        FiredEvents events;
        QVERIFY(await(manager.add(running)) > 0);
        running->cachedChapterNum = 9;
        QCOMPARE(await(manager.update(running)), 1);
        // update writes the time into the job passed in, too. With 9 of 10 chapters the job isn't
        // complete, so completeAt stays 0.
        QVERIFY(running->updateAt > 0 && running->completeAt == 0);
        running->cachedChapterNum = 10;
        await(manager.update(running));
        const auto stored = await(manager.gets()).first();
        // The tenth chapter completes the job, and both times are taken from the same moment.
        QCOMPARE(stored->completeAt, stored->updateAt);
        QVERIFY(stored->completeAt > 0);
        QCOMPARE(events.take(), QStringList(3, toString(CacheBookEvent {})));

        await(manager.remove("a"));
        for (const auto& [url, time] : {std::pair("b", 1000), std::pair("c", 2000), std::pair("d", 3000)})
            await(manager.add(job(url, time)));
        const auto time = [](qint64 time) { return QDateTime::fromMSecsSinceEpoch(time); };
        // The start belongs to the range and the end doesn't: of 1000, 2000 and 3000, only 2000
        // goes.
        const auto removed = await(manager.removeRange(time(2000), time(3000)));
        QCOMPARE(removed.size(), 1);
        QCOMPARE(removed.first()->bookUrl, "c");
        QCOMPARE(await(manager.getBookUrls()), (QStringList {"b", "d"}));
        // Without bounds all jobs go. The removed ones are handed back, here b and d.
        QCOMPARE(await(manager.removeRange()).size(), 2);
        await(manager.add(job("e", 0)));
        QCOMPARE(await(manager.removeAll()), 1);
        QCOMPARE(await(manager.count()), 0);
    }

    void listening()
    {
        const auto manager = Dbm::speechRecord();
        FiredEvents events;
        await(manager.record("a", "书", 1, 5000, 0.5));
        const auto first = *await(manager.get("a"));
        // The time listened is over when it is recorded, so the start is set back by it: 5000 ms
        // before the end.
        QCOMPARE(first.lastRead - first.firstRead, 5000);
        // A second record goes into the same row. Name and start stay as they were, the durations
        // add up to 5000 + 1000 = 6000, and chapter and progress are replaced.
        await(manager.record("a", "改名", 2, 1000, 0.25));
        const auto second = *await(manager.get("a"));
        QCOMPARE(second.bookName, "书");
        QCOMPARE(second.firstRead, first.firstRead);
        // Both records may fall into the same millisecond, hence not simply greater.
        QVERIFY(second.lastRead >= first.lastRead);
        QCOMPARE(second.duration, 6000);
        QCOMPARE(second.chapterIdx, 2);
        QCOMPARE(second.progress, 0.25);
        QCOMPARE(await(manager.getBookUrls()), QStringList {"a"});
        QCOMPARE(await(manager.remove("a")), 1);
        QVERIFY(!await(manager.get("a")));
        QCOMPARE(events.take(), QStringList(3, toString(DataChangeEvent {{"speech_record"}})));
    }

    void dialogs()
    {
        DialogRecord record {.id = "通知", .displayTimes = 1};
        // Nothing is stored under this id yet, so update adds the row. The second call replaces
        // it, and the count shown is then 2.
        await(Dbm::dialogRecord().update(record));
        record.displayTimes = 2;
        await(Dbm::dialogRecord().update(record));
        await(Dbm::dialogRecord().update({.id = "其他"}));
        // Reads through the other manager what dialogRecord wrote: both work on the same rows. The
        // unknown id is left out of the result.
        const auto found = await(Dbm::noticeRecord().getByIds({"通知", "没有"}));
        QCOMPARE(found.size(), 1);
        QCOMPARE(found.first().displayTimes, 2);
        QCOMPARE(await(Dbm::dialogRecord().getByIds({"通知", "其他"})).size(), 2);
        QCOMPARE(await(Dbm::dialogRecord().getByIds({})).size(), 0);
    }
};

QTEST_GUILESS_MAIN(ShelfDbmTest)
#include "shelf_dbm_test.moc"

/*
 * Tests the stores of web sites in their several roles, as search engines, favorites and history,
 * and those of interceptors, downloads and WebDAV accounts. Addresses are brought into one form
 * when stored, so that differently written ones meet in the same row; many checks turn on this.
 * Lists follow the time of the last change, which is why the tests set times themselves or write
 * rows directly. The events are compared at the end of most tests, counting the writes that went
 * through.
 */
#include "store/library.h"

#include "model/engine_ext.h"
#include "store/down_task_dbm.h"
#include "store/engine_dbm.h"
#include "store/favorite_dbm.h"
#include "store/history_dbm.h"
#include "store/interceptor_dbm.h"
#include "store/tables.h"
#include "store/web_dav_item_dbm.h"

using namespace reader;

namespace {

QString namesOf(const QList<Site>& sites)
{
    QStringList names;
    for (const auto& site : sites)
        names += site.name;
    return names.join(' ');
}

// Sets the time by hand, because the lists are sorted by it and visits made in quick succession
// might share one.
Site visit(const QString& name, const QString& url, const QDateTime& time)
{
    auto site = Site::repeatable(name, url);
    site.updateAt = time;
    return site;
}

// Writes past the managers: the times stay as given, and no manager fires an event for it.
void store_(const store::Table<Site>& table, const QList<Site>& sites)
{
    store::runNow(*Dbm::dataDatabase(), [&](store::Connection& c) { c.insert(table, sites); });
}

QString siteEvent(SiteType type) { return toString(SiteEvent {type}); }

}

class SiteDbmTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    void init() { emptyLibrary(); }

    void engines()
    {
        // Whoever asks first finds the presets.
        await(Dbm::repairAll());
        QCOMPARE(namesOf(await(Dbm::engine().gets())), "百度 神马 360 搜狗");
        const auto manager = Dbm::engine();
        // Delivers what is still waiting from the presets being stored, before FiredEvents begins
        // to count.
        QCoreApplication::processEvents();
        FiredEvents events;

        Site own;
        own.name = "我的";
        // Stored in readable form: %E4%B9%A6 becomes 书, while the place for the query stays as it
        // is.
        own.url = "https://own.cn/%E4%B9%A6?q={query}";
        own.top = true;
        QVERIFY(await(manager.add(own)) > 0);
        QVERIFY(!failureOf(manager.add(own)).isEmpty());
        auto stored = await(manager.gets()).first();
        QCOMPARE(stored.url, "https://own.cn/书?q={query}");
        QCOMPARE(await(manager.getDefault(stored.id)).name, "我的");
        // An id that no engine has leads to 百度, not to a failure.
        QCOMPARE(await(manager.getDefault("")).name, "百度");
        stored.name = "改名";
        QCOMPARE(await(manager.update(stored)), 1);
        QCOMPARE(namesOf(await(manager.gets())), "改名 百度 神马 360 搜狗");
        QCOMPARE(await(manager.remove(stored.id)), 1);
        await(manager.add(own));
        await(manager.reset());
        // The own engine added just before is gone, and the four presets are back.
        QCOMPARE(await(manager.count()), 4);
        // add, update, remove, add and reset. The second add of the same address failed and
        // doesn't count.
        QCOMPARE(events.take(), QStringList(5, siteEvent(SiteType::engine)));

        emptyLibrary();
        // With no engine stored, the default comes from the program itself, and asking for it
        // stores nothing.
        QCOMPARE(await(Dbm::engine().getDefault("")).id, EngineExt::baidu().id);
        QCOMPARE(await(Dbm::engine().count()), 0);
    }

    void favorites()
    {
        const auto manager = Dbm::favorite();
        // Gives each site a clear distance in time, so the order doesn't depend on how fast the
        // test runs.
        const auto ago = [](int seconds) { return QDateTime::currentDateTime().addSecs(-seconds); };
        FiredEvents events;
        QVERIFY(await(manager.add(visit("甲", "http://a.cn/x%20y/", ago(30)))) > 0);
        // The same address as above, once %20 is read as a space and the slash at the end is
        // dropped. has goes by the same form.
        QVERIFY(!failureOf(manager.add(visit("又", "http://a.cn/x y", ago(30)))).isEmpty());
        QVERIFY(await(manager.has("http://a.cn/x%20y")) && !await(manager.has("http://a.cn")));
        await(manager.add(visit("乙", "http://b.cn", ago(20))));
        await(manager.add(visit("丙", "http://c.cn", ago(10))));
        auto sites = await(manager.gets());
        QCOMPARE(namesOf(sites), "丙 乙 甲");
        sites[1].top = true;
        QCOMPARE(await(manager.update(sites[1])), 1);
        QCOMPARE(await(manager.update(sites[2])), 1);
        // 乙 leads because it is marked as top. 甲 was the oldest, but update gives it the present
        // time, which puts it before 丙.
        QCOMPARE(namesOf(await(manager.gets())), "乙 甲 丙");
        QCOMPARE(await(manager.getById(sites[0].id))->name, "丙");
        QCOMPARE(await(manager.removeUrl("http://a.cn/x%20y/")), 1);
        QCOMPARE(await(manager.remove(sites[0].id)), 1);
        QCOMPARE(await(manager.removeIds({sites[1].id, "none"})), 1);
        QCOMPARE(await(manager.count()), 0);
        // Three adds that went through, two updates and three removals.
        QCOMPARE(events.take(), QStringList(8, siteEvent(SiteType::favorite)));

        // An edited one leaves its address to others, and takes nobody's.
        await(manager.add(Site::unique("甲", "http://a.cn")));
        auto edited = await(manager.gets()).first();
        edited.url = "http://b.cn";
        QCOMPARE(await(manager.update(edited)), 1);
        QVERIFY(await(manager.add(Site::unique("新", "http://a.cn"))) > 0);
        QCOMPARE(await(manager.count()), 2);
        // The slash makes no difference: this address now belongs to 新, so the update is refused
        // and the old address stays.
        edited.url = "http://a.cn/";
        QVERIFY(!failureOf(manager.update(edited)).isEmpty());
        QVERIFY(await(manager.has("http://b.cn")));
    }

    void visits()
    {
        const auto manager = Dbm::history();
        const auto midnight = QDate::currentDate().startOfDay();
        // One second before midnight, so yesterday, with the same address as the visits of today.
        // It must neither be found by todayOf nor be changed by them.
        store_(store::tables::histories, {visit("昨天", "http://a.cn", midnight.addSecs(-1))});
        FiredEvents events;
        await(manager.add(Site::repeatable("首次", "http://a.cn/")));
        const auto first = *await(manager.todayOf("http://a.cn"));
        // Moves the first visit back to midnight, the very beginning of today. It still counts as
        // today's, and the new time given by the second visit can be told from it.
        store::runNow(*Dbm::dataDatabase(),
            [&](store::Connection& c) { c.execute("UPDATE histories SET update_at = ? WHERE id = ?", midnight, first.id); });
        // The second visit of a day goes into the row of the first, which keeps its name. So there
        // are two rows in all, one for each day.
        QCOMPARE(await(manager.add(Site::repeatable("再次", "http://a.cn"))), 1);
        QCOMPARE(namesOf(await(manager.gets({}))), "首次 昨天");
        QVERIFY(await(manager.todayOf("http://a.cn"))->updateAt >= first.updateAt);
        QVERIFY(!await(manager.todayOf("http://b.cn")));
        await(manager.add(Site::repeatable("搜索", "http://b.cn/s?q=C%23")));
        // The address is kept as it was visited too. Decoded, %23 would be a # and cut the search
        // short at "C".
        QCOMPARE(await(manager.todayOf("http://b.cn/s?q=C%23"))->reserved, "http://b.cn/s?q=C%23");
        QCOMPARE(events.take(), QStringList(3, siteEvent(SiteType::history)));
    }

    void historyLists()
    {
        const auto manager = Dbm::history();
        const auto time = [](int day) { return QDate(2024, 3, day).startOfDay(); };
        store_(store::tables::histories,
            {visit("Abc", "http://1", time(1)), visit("abcd", "http://2", time(2)), visit("丙", "http://xABCx", time(3)),
                visit("丁", "http://4", time(4)), visit("戊", "http://5", time(5))});
        // A site's name has to match as a whole, its address in part, both without regard to case.
        // So "Abc" is found and "abcd" isn't, while 丙 is found by its address.
        QCOMPARE(namesOf(await(manager.gets({.name = "abc"}))), "丙 Abc");
        // Newest first, in pages of two: 戊 丁, then 丙 abcd. Pages count from 1.
        QCOMPARE(namesOf(await(manager.gets({.page = 2, .size = 2}))), "丙 abcd");
        // A page without a size means nothing, so all are listed.
        QCOMPARE(namesOf(await(manager.gets({.page = 2}))), "戊 丁 丙 abcd Abc");
        // Days 2 and 3. The end isn't part of the range, so day 4 stays.
        QCOMPARE(await(manager.removeRange(time(2), time(4))), 2);
        // Open at the start: whatever is before day 4, which is day 1 alone by now.
        QCOMPARE(await(manager.removeRange({}, time(4))), 1);
        auto site = await(manager.gets({})).last();
        QCOMPARE(await(manager.update(site)), 1);
        // 丁 was the older of the two left. The update gives it the present time and brings it to
        // the front.
        QCOMPARE(namesOf(await(manager.gets({}))), "丁 戊");
        QCOMPARE(await(manager.remove(site.id)), 1);
        QCOMPARE(await(manager.removeRange()), 1);
        QCOMPARE(await(manager.count()), 0);
        await(manager.add(site));
        QCOMPARE(await(manager.removeAll()), 1);
    }

    void interceptors()
    {
        const auto manager = Dbm::interceptor();
        QVERIFY(await(manager.add({"ads", 1})) > 0);
        QVERIFY(!failureOf(manager.add({"ads", 0})).isEmpty());
        // The second argument is the name the rule had so far. After this "ads" is gone, so the
        // next update finds no row and gives 0.
        QCOMPARE(await(manager.update({"films", 0}, "ads")), 1);
        QCOMPARE(await(manager.update({"ads", 1}, "ads")), 0);
        await(manager.add({"ads", 1}));
        // "ads" has been added again, so "films" can't take that name; both rules stay.
        QVERIFY(!failureOf(manager.update({"ads", 0}, "films")).isEmpty());
        QCOMPARE(await(manager.gets()).size(), 2);
        QCOMPARE(await(manager.remove("films")), 1);
    }

    void downloads()
    {
        const auto manager = Dbm::downTask();
        const auto task = DownTask::fromUrl("https://a.cn/%E4%B9%A6.txt?sign=a%2Bb");
        const auto gone = DownTask::fromUrl("https://a.cn/gone.txt");
        task->resumeData = "状态";
        task->updateAt = 1;
        FiredEvents events;
        QVERIFY(await(manager.add(task)) > 0 && await(manager.add(gone)) > 0);
        QVERIFY(!failureOf(manager.add(task)).isEmpty());
        // Reads anew at each call, so the checks see the row and not an object changed in memory.
        const auto stored = [&] { return await(manager.gets()).first(); };
        QCOMPARE(stored()->url, task->url);
        const auto readable = DownTask::fromUrl("https://a.cn/%E4%B9%A6%20%E4%B8%80.txt/");
        await(manager.add(readable));
        QCOMPARE(await(manager.gets()).last()->url, "https://a.cn/书 一.txt");
        await(manager.removeIds({readable->id}));
        // add doesn't store the resumeData that the task carries. The update below does.
        QVERIFY(!stored()->resumeData);

        const auto changed = task->copyWith("新.txt");
        changed->status = DownStatus::running;
        changed->completedUnitCount = 7;
        QCOMPARE(await(manager.update(changed)), 1);
        // update leaves the file name alone, although the copy has a new one; status and progress
        // are taken over.
        QCOMPARE(stored()->fileName, task->fileName);
        QCOMPARE(stored()->status, DownStatus::running);
        QCOMPARE(stored()->completedUnitCount, 7);
        QCOMPARE(stored()->resumeData, "状态");
        // The row gets the present time, while the object passed in keeps its 1. That differs from
        // the caching jobs, where the object is updated as well.
        QVERIFY(stored()->updateAt > 1 && changed->updateAt == 1);
        // Missing resumeData is written as well, and clears what was stored before.
        changed->resumeData.reset();
        await(manager.update(changed));
        QVERIFY(!stored()->resumeData);

        // Puts a file where the download would be. Removing the task deletes it, and the other
        // task, which has no file, doesn't get in the way.
        QVERIFY(QFile(task->filePath()).open(QFile::WriteOnly));
        QCOMPARE(await(manager.removeIds({})), 0);
        QCOMPARE(await(manager.removeIds({task->id, gone->id})), 2);
        QVERIFY(!QFile::exists(task->filePath()));
        QCOMPARE(await(manager.count()), 0);
        // Three adds, two updates and three calls of removeIds. The one with an empty list fires
        // too, the refused add doesn't.
        QCOMPARE(events.take(), QStringList(8, toString(DownTaskEvent {})));
    }

    void accounts()
    {
        const auto manager = Dbm::webdavItem();
        WebDavItem item;
        item.url = "https://dav.cn";
        item.password = "密";
        FiredEvents events;
        // Unlike favorites, accounts may be alike: the same item added twice gives two rows with
        // rising numbers.
        const auto first = await(manager.add(item));
        item.id = await(manager.add(item));
        QVERIFY(first > 0 && item.id > first);
        item.enable = 0;
        QCOMPARE(await(manager.update(item)), 1);
        const auto items = await(manager.gets());
        QCOMPARE(items.size(), 2);
        QVERIFY(items[0].enable == 1 && items[1].enable == 0);
        QCOMPARE(items[1].password, "密");
        QCOMPARE(await(manager.remove(first)), 1);
        QCOMPARE(await(manager.remove(first)), 0);
        // Two adds, one update and two removals. The second removal found no row and fires all the
        // same.
        QCOMPARE(events.take(), QStringList(5, toString(DataChangeEvent {{"webdav_item"}})));
    }
};

QTEST_GUILESS_MAIN(SiteDbmTest)
#include "site_dbm_test.moc"

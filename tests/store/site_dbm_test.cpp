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

Site visit(const QString& name, const QString& url, const QDateTime& time)
{
    auto site = Site::repeatable(name, url);
    site.updateAt = time;
    return site;
}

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
        finish(Dbm::repairAll());
        QCOMPARE(namesOf(finish(Dbm::engine().gets())), "百度 神马 360 搜狗");
        const auto manager = Dbm::engine();
        QCoreApplication::processEvents();
        FiredEvents events;

        Site own;
        own.name = "我的";
        own.url = "https://own.cn/%E4%B9%A6?q={query}";
        own.top = true;
        QVERIFY(finish(manager.add(own)) > 0);
        QVERIFY(!failureOf(manager.add(own)).isEmpty());
        auto stored = finish(manager.gets()).first();
        QCOMPARE(stored.url, "https://own.cn/书?q={query}");
        QCOMPARE(finish(manager.getDefault(stored.id)).name, "我的");
        QCOMPARE(finish(manager.getDefault("")).name, "百度");
        stored.name = "改名";
        QCOMPARE(finish(manager.update(stored)), 1);
        QCOMPARE(namesOf(finish(manager.gets())), "改名 百度 神马 360 搜狗");
        QCOMPARE(finish(manager.remove(stored.id)), 1);
        finish(manager.add(own));
        finish(manager.reset());
        QCOMPARE(finish(manager.count()), 4);
        QCOMPARE(events.take(), QStringList(5, siteEvent(SiteType::engine)));

        emptyLibrary();
        QCOMPARE(finish(Dbm::engine().getDefault("")).id, EngineExt::baidu().id);
        QCOMPARE(finish(Dbm::engine().count()), 0);
    }

    void favorites()
    {
        const auto manager = Dbm::favorite();
        const auto ago = [](int seconds) { return QDateTime::currentDateTime().addSecs(-seconds); };
        FiredEvents events;
        QVERIFY(finish(manager.add(visit("甲", "http://a.cn/x%20y/", ago(30)))) > 0);
        QVERIFY(!failureOf(manager.add(visit("又", "http://a.cn/x y", ago(30)))).isEmpty());
        QVERIFY(finish(manager.has("http://a.cn/x%20y")) && !finish(manager.has("http://a.cn")));
        finish(manager.add(visit("乙", "http://b.cn", ago(20))));
        finish(manager.add(visit("丙", "http://c.cn", ago(10))));
        auto sites = finish(manager.gets());
        QCOMPARE(namesOf(sites), "丙 乙 甲");
        sites[1].top = true;
        QCOMPARE(finish(manager.update(sites[1])), 1);
        QCOMPARE(finish(manager.update(sites[2])), 1);
        QCOMPARE(namesOf(finish(manager.gets())), "乙 甲 丙");
        QCOMPARE(finish(manager.getById(sites[0].id))->name, "丙");
        QCOMPARE(finish(manager.removeUrl("http://a.cn/x%20y/")), 1);
        QCOMPARE(finish(manager.remove(sites[0].id)), 1);
        QCOMPARE(finish(manager.removeIds({sites[1].id, "none"})), 1);
        QCOMPARE(finish(manager.count()), 0);
        QCOMPARE(events.take(), QStringList(8, siteEvent(SiteType::favorite)));

        // An edited one leaves its address to others, and takes nobody's.
        finish(manager.add(Site::unique("甲", "http://a.cn")));
        auto edited = finish(manager.gets()).first();
        edited.url = "http://b.cn";
        QCOMPARE(finish(manager.update(edited)), 1);
        QVERIFY(finish(manager.add(Site::unique("新", "http://a.cn"))) > 0);
        QCOMPARE(finish(manager.count()), 2);
        edited.url = "http://a.cn/";
        QVERIFY(!failureOf(manager.update(edited)).isEmpty());
        QVERIFY(finish(manager.has("http://b.cn")));
    }

    void visits()
    {
        const auto manager = Dbm::history();
        const auto midnight = QDate::currentDate().startOfDay();
        store_(store::tables::histories, {visit("昨天", "http://a.cn", midnight.addSecs(-1))});
        FiredEvents events;
        finish(manager.add(Site::repeatable("首次", "http://a.cn/")));
        const auto first = *finish(manager.todayOf("http://a.cn"));
        store::runNow(*Dbm::dataDatabase(),
            [&](store::Connection& c) { c.execute("UPDATE histories SET update_at = ? WHERE id = ?", midnight, first.id); });
        QCOMPARE(finish(manager.add(Site::repeatable("再次", "http://a.cn"))), 1);
        QCOMPARE(namesOf(finish(manager.gets({}))), "首次 昨天");
        QVERIFY(finish(manager.todayOf("http://a.cn"))->updateAt >= first.updateAt);
        QVERIFY(!finish(manager.todayOf("http://b.cn")));
        finish(manager.add(Site::repeatable("搜索", "http://b.cn/s?q=C%23")));
        QCOMPARE(finish(manager.todayOf("http://b.cn/s?q=C%23"))->reserved, "http://b.cn/s?q=C%23");
        QCOMPARE(events.take(), QStringList(3, siteEvent(SiteType::history)));
    }

    void historyLists()
    {
        const auto manager = Dbm::history();
        const auto time = [](int day) { return QDate(2024, 3, day).startOfDay(); };
        store_(store::tables::histories,
            {visit("Abc", "http://1", time(1)), visit("abcd", "http://2", time(2)), visit("丙", "http://xABCx", time(3)),
                visit("丁", "http://4", time(4)), visit("戊", "http://5", time(5))});
        QCOMPARE(namesOf(finish(manager.gets({.name = "abc"}))), "丙 Abc");
        QCOMPARE(namesOf(finish(manager.gets({.page = 2, .size = 2}))), "丙 abcd");
        QCOMPARE(namesOf(finish(manager.gets({.page = 2}))), "戊 丁 丙 abcd Abc");
        QCOMPARE(finish(manager.removeRange(time(2), time(4))), 2);
        QCOMPARE(finish(manager.removeRange({}, time(4))), 1);
        auto site = finish(manager.gets({})).last();
        QCOMPARE(finish(manager.update(site)), 1);
        QCOMPARE(namesOf(finish(manager.gets({}))), "丁 戊");
        QCOMPARE(finish(manager.remove(site.id)), 1);
        QCOMPARE(finish(manager.removeRange()), 1);
        QCOMPARE(finish(manager.count()), 0);
        finish(manager.add(site));
        QCOMPARE(finish(manager.removeAll()), 1);
    }

    void interceptors()
    {
        const auto manager = Dbm::interceptor();
        QVERIFY(finish(manager.add({"ads", 1})) > 0);
        QVERIFY(!failureOf(manager.add({"ads", 0})).isEmpty());
        QCOMPARE(finish(manager.update({"films", 0}, "ads")), 1);
        QCOMPARE(finish(manager.update({"ads", 1}, "ads")), 0);
        finish(manager.add({"ads", 1}));
        QVERIFY(!failureOf(manager.update({"ads", 0}, "films")).isEmpty());
        QCOMPARE(finish(manager.gets()).size(), 2);
        QCOMPARE(finish(manager.remove("films")), 1);
    }

    void downloads()
    {
        const auto manager = Dbm::downTask();
        const auto task = DownTask::fromUrl("https://a.cn/%E4%B9%A6.txt?sign=a%2Bb");
        const auto gone = DownTask::fromUrl("https://a.cn/gone.txt");
        task->resumeData = "状态";
        task->updateAt = 1;
        FiredEvents events;
        QVERIFY(finish(manager.add(task)) > 0 && finish(manager.add(gone)) > 0);
        QVERIFY(!failureOf(manager.add(task)).isEmpty());
        const auto stored = [&] { return finish(manager.gets()).first(); };
        QCOMPARE(stored()->url, task->url);
        const auto readable = DownTask::fromUrl("https://a.cn/%E4%B9%A6%20%E4%B8%80.txt/");
        finish(manager.add(readable));
        QCOMPARE(finish(manager.gets()).last()->url, "https://a.cn/书 一.txt");
        finish(manager.removeIds({readable->id}));
        QVERIFY(!stored()->resumeData);

        const auto changed = task->copyWith("新.txt");
        changed->status = DownStatus::running;
        changed->completedUnitCount = 7;
        QCOMPARE(finish(manager.update(changed)), 1);
        QCOMPARE(stored()->fileName, task->fileName);
        QCOMPARE(stored()->status, DownStatus::running);
        QCOMPARE(stored()->completedUnitCount, 7);
        QCOMPARE(stored()->resumeData, "状态");
        QVERIFY(stored()->updateAt > 1 && changed->updateAt == 1);
        changed->resumeData.reset();
        finish(manager.update(changed));
        QVERIFY(!stored()->resumeData);

        QVERIFY(QFile(task->filePath()).open(QFile::WriteOnly));
        QCOMPARE(finish(manager.removeIds({})), 0);
        QCOMPARE(finish(manager.removeIds({task->id, gone->id})), 2);
        QVERIFY(!QFile::exists(task->filePath()));
        QCOMPARE(finish(manager.count()), 0);
        QCOMPARE(events.take(), QStringList(8, toString(DownTaskEvent {})));
    }

    void accounts()
    {
        const auto manager = Dbm::webdavItem();
        WebDavItem item;
        item.url = "https://dav.cn";
        item.password = "密";
        FiredEvents events;
        const auto first = finish(manager.add(item));
        item.id = finish(manager.add(item));
        QVERIFY(first > 0 && item.id > first);
        item.enable = 0;
        QCOMPARE(finish(manager.update(item)), 1);
        const auto items = finish(manager.gets());
        QCOMPARE(items.size(), 2);
        QVERIFY(items[0].enable == 1 && items[1].enable == 0);
        QCOMPARE(items[1].password, "密");
        QCOMPARE(finish(manager.remove(first)), 1);
        QCOMPARE(finish(manager.remove(first)), 0);
        QCOMPARE(events.take(), QStringList(5, toString(DataChangeEvent {{"webdav_item"}})));
    }
};

QTEST_GUILESS_MAIN(SiteDbmTest)
#include "site_dbm_test.moc"

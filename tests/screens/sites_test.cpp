// Search engines, favourites, visited pages and rules for links, as their pages keep them.
#include "screens/sites/engine_logic.h"
#include "screens/sites/favorite_logic.h"
#include "screens/sites/history_logic.h"
#include "screens/sites/interceptor_logic.h"
#include "screens/sites/site_edit_logic.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/history_dbm.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/sample_sites.h"
#include "ui/navigation/navigator.h"

#include <QApplication>
#include <QTest>

using namespace reader;

// Keeps the pages for search engines, favourites, visits and link rules to what a user expects of
// them. Each test opens a page through the Navigator, calls its logic as the buttons would and
// waits until the list has followed the store. Where a link is opened, the "url" parameter of the
// page now on top tells what was passed on. One fake screen serves the whole run, gathering
// messages and answering questions, and cleanup empties its messages because the tests read them
// from the first one on. The tests also share the store, so their order counts.
class SitesTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Checked before the program starts and writes its files, for a failed QVERIFY returns at
        // once.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        startProgram();
        Trans::setLocale({"en", "US"});
        m_screen = &FakeScreen::install();
        // The fake screen hands this answer to whoever asks, so no step waits for a user.
        m_screen->answer = 1;
        Navigator::shared().open("/");
    }
    void cleanup()
    {
        // Stops at the start page, which initTestCase opened once for all tests.
        Navigator::shared().closeUntil([](const Route& route) { return route.name() == u"/"; });
        m_screen->toasts.clear();
    }

    void engines()
    {
        // An id that no engine has. Opening the page must replace it with the first engine of the
        // list.
        PrefsOther::defaultEngine.set("gone");
        auto& page = open<EngineLogic>("/mine/engine");
        QTRY_COMPARE(page.engines()->count(), 4);
        // A copy, as the list is changed below and the record may be gone from it.
        const Site first = page.engines()->records()[0];
        QCOMPARE(PrefsOther::defaultEngine(), first.id);

        page.add();
        auto* dialog = Logic::find<SiteEditLogic>();
        // One case for each answer: nothing typed, no dot in the host, no place for the search
        // words, and an address that has it all. An empty answer means that there is no problem.
        QCOMPARE(dialog->problemOf(""), Trans::tr("form_urlIsRequired"));
        QCOMPARE(dialog->problemOf("nodot"), Trans::tr("form_invalidUrl"));
        QVERIFY(dialog->problemOf("a.b").contains("{query}"));
        QCOMPARE(dialog->problemOf("a.b/{query}"), "");
        // What was typed stays when there is one already.
        dialog->setSite({Site {.name = "又", .url = first.url}});
        dialog->commit();
        QTRY_VERIFY(m_screen->toasts.value(0).startsWith("! " + Trans::tr("common_saveFailure") + '\n'));
        QVERIFY(Logic::find<SiteEditLogic>());
        dialog->setSite({Site {.name = "新", .url = "https://new.example/{query}"}});
        dialog->commit();
        QTRY_COMPARE(page.engines()->count(), 5);
        QTRY_VERIFY(!Logic::find<SiteEditLogic>());

        // The removed engine is the default one, so the preference has to move to another. The
        // count goes from 5 back to 4.
        page.remove(first.id);
        QTRY_COMPARE(page.engines()->count(), 4);
        QTRY_VERIFY(PrefsOther::defaultEngine() != first.id);
        page.reset();
        QTRY_COMPARE(page.engines()->records().last().name, "搜狗");
    }

    void favorites()
    {
        await(fillSampleSites());
        auto& page = open<FavoriteLogic>("/mine/favorite");
        QTRY_COMPARE(page.sites()->count(), 6);
        const Site last = page.sites()->records().last();
        // The last favourite is put on top, which shows as its id in the first row.
        page.toggleTop(last.id);
        QTRY_COMPARE(page.sites()->records().first().id, last.id);
        page.open(last.id);
        // This favourite opens at the start page of its site: https and the host are kept, the
        // rest of the stored address is dropped.
        QCOMPARE(Navigator::shared().page()->parameter("url"), "https://" + QUrl(last.url).host());
        Navigator::shared().close();

        // An address typed by the user is passed on as it was typed, with its path and without a
        // scheme added.
        const Site typed = Site::unique("小说", "www.books.example/list");
        await(Dbm::favorite().add(typed));
        QTRY_COMPARE(page.sites()->count(), 7);
        page.open(typed.id);
        QCOMPARE(Navigator::shared().page()->parameter("url"), "www.books.example/list");
    }

    void visits()
    {
        // %23 is an encoded #. Were it decoded on the way, the # would begin a fragment and the
        // search for "C#" would become one for "C".
        await(Dbm::history().add(Site::repeatable("搜索", "https://s.example/?q=C%23")));
        auto& page = open<HistoryLogic>("/mine/history");
        // Visits come 20 at a time, and loadMore brings the next 20. This test adds only one
        // itself; the others must be in the store before it runs.
        QTRY_COMPARE(page.sites()->count(), 20);
        page.loadMore();
        QTRY_COMPARE(page.sites()->count(), 40);
        const Site newest = page.sites()->records().first();
        QCOMPARE(newest.name, "搜索");
        page.open(newest.id);
        QCOMPARE(Navigator::shared().page()->parameter("url"), "https://s.example/?q=C%23");
        Navigator::shared().close();

        // The star is a role of the model and not read from the record, so its number is looked up
        // by name. Row 0 is the newest visit.
        const auto isStarred = [&] {
            const auto index = page.sites()->index(0);
            return index.data(page.sites()->roleNames().key("starred")).toBool();
        };
        page.toggleFavorite(newest.id);
        QTRY_VERIFY(isStarred());
        page.toggleFavorite(newest.id);
        QTRY_VERIFY(!isStarred());
        // Quicker than it is stored.
        for (int i = 0; i < 3; ++i)
            page.toggleFavorite(newest.id);
        // Lets late writes arrive first. A QTRY macro could be content with a state in between.
        QTest::qWait(100);
        QVERIFY(isStarred());
        QCOMPARE(m_screen->toasts, QStringList());

        page.remove(newest.id);
        QTRY_VERIFY(page.sites()->records().first().id != newest.id);
        // Still 40: the next older visit has moved up into the gap.
        QCOMPARE(page.sites()->count(), 40);
        // The key of the newest day comes from the page's own list of periods. Once that day is
        // cleared, the first visit left must lie before midnight of today.
        page.clearDay(page.property("periods").toList().first().toMap().value("key").toString());
        const QDateTime today = QDate::currentDate().startOfDay();
        QTRY_VERIFY(page.sites()->records().first().updateAt < today);
        page.clear(2);
        QTRY_COMPARE(page.sites()->count(), 0);
    }

    void linkRules()
    {
        auto& page = open<InterceptorLogic>("/mine/interceptor");
        QTRY_COMPARE(page.rules()->count(), 2);
        page.toggle("ads.example");
        QTRY_COMPARE(page.rules()->records()[page.rules()->rowOf("ads.example")].enabled, 1);
        page.edit("ads.example");
        auto* dialog = Logic::find<InterceptorEditLogic>();
        // This pattern can't be saved, so the rule stays as it is and the same dialog takes
        // another try.
        dialog->setPattern("site1.example/book/");
        dialog->commit();
        QTRY_VERIFY(m_screen->toasts.value(0).startsWith("! " + Trans::tr("common_saveFailure") + '\n'));
        dialog->setPattern("films.example");
        dialog->commit();
        QTRY_VERIFY(page.rules()->rowOf("films.example") >= 0);
        // Still 2: the edit has changed the rule in its place and not added a second one.
        QCOMPARE(page.rules()->count(), 2);
        page.remove("films.example");
        QTRY_COMPARE(page.rules()->count(), 1);
    }

private:
    // L must be the logic that belongs to the route, since the result of the search is used
    // without a check.
    template <typename L> static L& open(const QString& route)
    {
        Navigator::shared().open(route);
        return *Logic::find<L>();
    }

    // Set in initTestCase and used by all tests; the pointer is only borrowed here.
    FakeScreen* m_screen = nullptr;
};

int main(int argc, char** argv)
{
    QCoreApplication::setApplicationName("reader");
    QApplication application(argc, argv);
    SitesTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "sites_test.moc"

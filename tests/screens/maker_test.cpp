// What the maker's server sends: lists that may hold anything, dialogs that come once, and adverts that keep their distance.
#include "model/taobaoke_goods.h"
#include "screens/maker/about_logic.h"
#include "screens/maker/change_log_logic.h"
#include "screens/maker/feedback_logic.h"
#include "screens/maker/licences_logic.h"
#include "screens/maker/notice_logic.h"
#include "screens/shelf/shelf_notice.h"
#include "settings/prefs_adverts.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "store/dialog_record_dbm.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/test_site.h"
#include "ui/adverts/advert_helper.h"
#include "ui/books/book_extra.h"
#include "ui/dialogs/app_dialog.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/qml_navigator.h"

#include <QApplication>
#include <QClipboard>
#include <QTest>

using namespace reader;

namespace {

// The id serves as the message too; all else keeps its default, and each test sets what it is
// about.
DialogOptions dialog(const QString& id)
{
    DialogOptions options;
    options.id = id;
    options.message = id;
    return options;
}

// Null when no dialog is open, so the tests also use it to ask whether there is one.
AppDialogLogic* shown() { return Logic::find<AppDialogLogic>(); }

// Without a row, value(0) gives a default record and not an error, so the tests can keep asking
// for displayTimes before the first record is written.
DialogRecord recordOf(const QString& id) { return await(Dbm::dialogRecord().getByIds({id})).value(0); }

// Stands in for the advert library: the setup succeeds at once, and each splash leaves its slot in
// a list and ends. What AdvertHelper holds back therefore never shows up in splashes.
struct FakeSdk : AdvertSdk {
    Task<bool> setup(QString, bool) override { co_return true; }
    Task<> showSplash(QString slot) override
    {
        splashes.append(slot);
        co_return;
    }
    Task<> showInterstitial(QString) override { co_return; }
    Task<> askForId() override { co_return; }

    QStringList splashes;
};

}

class MakerTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        QDir(FsEntities::documentsPath()).removeRecursively();
        startProgram();
        // countdowns() compares English labels such as "Confirm(1S)", so the language mustn't
        // depend on the machine.
        Trans::setLocale({QStringLiteral("en"), QStringLiteral("US")});
        m_screen = &FakeScreen::install();
        Navigator::shared().open(QStringLiteral("/mine/language"));
        NetLink::host.set(m_site.url());
    }
    void cleanup()
    {
        // The language page, opened in initTestCase, is the floor: all that a test has put above
        // it goes.
        Navigator::shared().closeUntil([](const Route& route) { return route.name() == u"/mine/language"; });
        // The tests compare whole lists of toasts, so none may be left over.
        m_screen->toasts.clear();
    }

    void lists_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<int>("count");
        QTest::newRow("list") << QByteArray(R"([{"version": "2.0", "intro": "new"}, {"version": "1.0", "date": "2020"}])") << 2;
        QTest::newRow("page") << QByteArray("<html>not found</html>") << 0;
        QTest::newRow("cut off") << QByteArray("[{\"version\": \"2.0") << 0;
        // A single entry of the wrong type voids the whole list: the count is 0, though the first
        // entry is sound.
        QTest::newRow("number for a text") << QByteArray(R"([{"version": "2.0"}, {"version": 1}])") << 0;
        QTest::newRow("nothing") << QByteArray() << 0;
    }
    void lists()
    {
        QFETCH(QByteArray, body);
        // The good list comes as text/plain too, so it must be read whatever type the server
        // names.
        m_site.on("/json/versions.json", TestSite::Answer(body, "text/plain"));
        Navigator::shared().open(QStringLiteral("/mine/changeLog"));
        auto* logic = Logic::find<ChangeLogLogic>();
        // No rows is also the state before the answer arrives, so waiting for the count would
        // prove nothing in the rows that expect 0. The end of the loading is awaited instead.
        QTRY_VERIFY(!logic->reload()->isPending());
        QTEST(logic->logs()->rowCount(), "count");
        // A failure is reported exactly when no row was read, so an empty page can't pass for a
        // success.
        QCOMPARE(logic->reload()->failure().isEmpty(), logic->logs()->rowCount() > 0);
    }

    void feedback()
    {
        // Two kinds of channel: the first, with click 1, has its link copied; the second has no
        // click and its link is launched.
        m_site.on("/json/support.json",
            R"([{"id": 1, "name": "Group", "click": 1, "link": "12345"}, {"id": 2, "name": "Chat", "link": "nobody:42"}])");
        Navigator::shared().open(QStringLiteral("/mine/feedback"));
        auto* logic = Logic::find<FeedbackLogic>();
        QTRY_COMPARE(logic->channels()->rowCount(), 2);
        logic->use(0);
        QCOMPARE(QGuiApplication::clipboard()->text(), "12345");
        // Drops what the copying may have said, so that the comparison below sees the launch
        // alone.
        m_screen->toasts.clear();
        // Without the desktop's helper the user is asked first.
        m_screen->answer = 1;
        logic->use(1);
        // The question is answered with yes, but nothing can open the scheme "nobody", so the user
        // is told which link failed.
        QTRY_COMPARE(m_screen->toasts, QStringList {"! " + Trans::tr("common_couldNotLaunch") + ": nobody:42"});
        m_screen->answer.reset();
        // What was there stays.
        m_site.on("/json/support.json", "<html>");
        logic->reload()->now();
        QTRY_VERIFY(!logic->reload()->failure().isEmpty());
        QCOMPARE(logic->channels()->rowCount(), 2);
    }

    // Its pages don't exist, and its lists would load for ever.
    void noHostIsSet()
    {
        // The fallback value means that no host is set. It is put back at the end, because the
        // later tests load from m_site.
        NetLink::host.set(NetLink::host.fallback());
        const QStringList told {Trans::tr("common_noMaker")};
        const QString page = Navigator::shared().current();
        QmlNavigator().open(QStringLiteral("/mine/feedback"));
        // Takes the toasts and empties the list in one step, so each of the three ways in must
        // give the message by itself.
        QCOMPARE(std::exchange(m_screen->toasts, {}), told);
        AboutLogic::open(QStringLiteral("mine_about_privacy"));
        QCOMPARE(std::exchange(m_screen->toasts, {}), told);
        await(TaobaokeGoodsExt::openLink(TaobaokeGoodsPresets::goods_1()));
        QCOMPARE(std::exchange(m_screen->toasts, {}), told);
        QCOMPARE(Navigator::shared().current(), page);
        // Opened through the Navigator itself, the page does appear; then its loading must end
        // with the same message and not stay pending.
        Navigator::shared().open(QStringLiteral("/mine/changeLog"));
        QTRY_COMPARE(Logic::find<ChangeLogLogic>()->reload()->failure(), told.first());
        NetLink::host.set(m_site.url());
    }

    void licences()
    {
        Navigator::shared().open(QStringLiteral("/mine/licences"));
        auto* logic = Logic::find<LicencesLogic>();
        QTRY_VERIFY(logic->licences()->count() > 0);
        QStringList names;
        for (int row = 0; row < logic->licences()->count(); ++row) {
            // The role's number is found from its name, so the test doesn't depend on the order of
            // the roles.
            names += logic->licences()->index(row).data(logic->licences()->roleNames().key("name")).toString();
            // A licence without text fails the test, and the message names it.
            QVERIFY2(!logic->paragraphs(row).first().isEmpty(), qPrintable(names.last()));
        }
        // Of each kind one: linked, bundled, and compiled with the program.
        for (const char* name : {"libqt6core6", "lit 3", "QuickJS"})
            QVERIFY2(!names.filter(QString::fromLatin1(name)).isEmpty(), name);
    }

    void notices()
    {
        m_site.on("/json/notices.json", R"([{"id": "n1", "title": "Hello", "condition": 0, "quantity": 1}])");
        // This answer isn't JSON: a broken list of dialogs mustn't keep the notices from showing.
        m_site.on("/json/dialogs.json", "gone");
        Navigator::shared().open(QStringLiteral("/mine/notice"));
        const NoticeLogic& page = *Logic::find<NoticeLogic>();
        QTRY_COMPARE(page.notices().size(), 1);
        // One is pressed while they load again.
        Logic::find<NoticeLogic>()->reload()->now();
        page.openNotice(0);
        ShelfNotice notice;
        // The quantity is 1. The first load offers "Hello", closing it is noted as one display,
        // and the second load finds the quantity used up and gives an empty text.
        await(notice.load());
        QCOMPARE(notice.text(), "Hello");
        notice.close();
        QTRY_COMPARE(recordOf("n1").displayTimes, 1);
        await(notice.load());
        QCOMPARE(notice.text(), "");
    }

    void dialogsComeOnce()
    {
        // Shared, so that the test can ask whether it has ended and still await its result later.
        const auto first = share<bool>(showAppDialog(dialog("a"), DialogCheck::due));
        // In the same turn.
        const auto second = share<bool>(showAppDialog(dialog("a"), DialogCheck::due));
        QTRY_VERIFY(shown());
        QVERIFY(second.isDone());
        // It counts from the beginning, and once.
        QTRY_COMPARE(recordOf("a").displayTimes, 1);
        shown()->confirm();
        // Confirming doesn't finish the task on the spot; its result follows in a later turn of
        // the event loop.
        QVERIFY(!first.isDone());
        QTRY_VERIFY(first.isDone());
        // await() is given a task, so a small coroutine awaits the shared one. It comes in as a
        // parameter, which gives the coroutine its own copy for as long as it runs.
        QVERIFY(await([](auto first) -> Task<bool> { co_return bool(co_await first); }(first)));
        QCOMPARE(recordOf("a").displayTimes, 1);
        QVERIFY(!await(showAppDialog(dialog("a"), DialogCheck::due)));
        QVERIFY(!shown());
        // Without the check the dialog appears although its record says that it has been seen.
        start(showAppDialog(dialog("a"), DialogCheck::none), "forced");
        QVERIFY(shown());
    }

    void countdowns()
    {
        DialogOptions options = dialog("c");
        // The button stays locked for one second and shows the time left; then the label loses its
        // count.
        options.confirmButtonSkip = 1;
        start(showAppDialog(options), "counting");
        QCOMPARE(shown()->confirmText(), "Confirm(1S)");
        QVERIFY(!shown()->canConfirm());
        QTRY_VERIFY(shown()->canConfirm());
        QCOMPARE(shown()->confirmText(), "Confirm");
        shown()->close();

        options = dialog("p");
        // Without a time to skip, a full-screen dialog offers "Close". The one after it has skip =
        // 1, counts down from "Skip(1S)" and closes by itself.
        options.fullscreen = true;
        start(showAppDialog(options), "a promotion");
        // Nothing else would end it.
        QCOMPARE(shown()->skipText(), "Close");
        shown()->close();
        options.id = "q";
        options.type = 1;
        options.skip = 1;
        start(showAppDialog(options), "a promotion");
        QCOMPARE(shown()->skipText(), "Skip(1S)");
        QTRY_VERIFY(!shown());
    }

    void updates()
    {
        QCoreApplication::setApplicationVersion("1.2.0");
        DialogOptions options = dialog("u");
        options.type = 2;
        // The version that is running already is no update, so nothing is shown and the result is
        // false. 1.3.0 is newer and is offered with a way to decline.
        options.latestVersion = "1.2.0";
        QVERIFY(!await(showAppDialog(options)));
        options.latestVersion = "1.3.0";
        start(showAppDialog(options), "an update");
        QVERIFY(shown());
        QVERIFY(!shown()->cancelText().isEmpty());
        shown()->close();
        options.id = "f";
        // 1.2.0, the running version, is below 1.2.1, so the update is compulsory and the cancel
        // button has no text.
        options.forceUpdateVersion = "1.2.1";
        start(showAppDialog(options), "an update");
        QCOMPARE(shown()->cancelText(), "");
    }

    void adverts()
    {
        AdvertHelper& helper = AdvertHelper::shared();
        auto* sdk = new FakeSdk;
        // The helper owns the fake from here on; the raw pointer just reads the list and is valid
        // until the reset at the end of the test.
        helper.sdk.reset(sdk);
        await(helper.registerSdk());
        await(Dbm::book().add(std::make_shared<Book>(BookFields {.bookUrl = "a.txt", .origin = "a.txt"})));
        await(helper.showSplashAd());
        // No app id and no slot are set yet, so nothing reaches the library.
        QCOMPARE(sdk->splashes, QStringList());

        PrefsAdverts::appId.set("app");
        PrefsAdverts::coldSplash.set("cold");
        // Five hours ago, 18,000,000 ms: with everything set up, a click that recent still holds
        // the splash back. The 0 set further down means that there was no click and lets it
        // through.
        PrefsOther::lastAdClick.set(QDateTime::currentMSecsSinceEpoch() - 5 * 3'600'000);
        await(helper.registerSdk());
        await(helper.showSplashAd());
        QCOMPARE(sdk->splashes, QStringList());
        PrefsOther::lastAdClick.set(0);
        start(helper.showSplashAd(), "a splash");
        start(helper.showSplashAd(), "another one");
        QTRY_COMPARE(sdk->splashes.size(), 1);
        // The size is 1 as soon as the first splash is noted; the pause gives the second call time
        // to show up if it weren't held back.
        QTest::qWait(50);
        QCOMPARE(sdk->splashes, QStringList("cold"));

        start(helper.showSponsorAd(TaobaokeGoodsPresets::goods_1().toAdBook()), "a sponsor");
        QVERIFY(shown());
        QVERIFY(shown()->advert().isValid());
        // Closing with true counts as a click on the advert, and its time is noted; it was 0
        // before, so any value above that is new.
        shown()->close(true);
        QTRY_VERIFY(PrefsOther::lastAdClick() > 0);
        // The helper is shared and outlives this test, so the fake is taken out again.
        helper.sdk.reset();
    }

private:
    // Serves through all the tests, for its address is the host set in initTestCase.
    TestSite m_site;
    FakeScreen* m_screen = nullptr;
};

// The test object is made after the application, and m_site comes to life with it, so the site
// never exists without an application.
int main(int argc, char** argv)
{
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    MakerTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "maker_test.moc"

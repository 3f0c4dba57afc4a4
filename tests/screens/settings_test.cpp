// The user's own tab, the entries behind it and the settings, in a window.
#include "screens/mine/entries_logic.h"
#include "screens/mine/my_logic.h"
#include "screens/settings/app_icon_logic.h"
#include "screens/settings/language_logic.h"
#include "screens/settings/read_setting_logic.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_theme.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/read_record_dbm.h"
#include "store/replace_rule_dbm.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/settle.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"
#include "ui/window/hot_key_recorder.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QDir>
#include <QQuickItem>
#include <QTest>

using namespace reader;

namespace {

// Below the item, in whatever depth, also what can't be seen.
QList<QQuickItem*> rowsOf(const QQuickItem* root, const char* type)
{
    // An item comes before its children, and siblings keep the order of childItems(). The tests
    // rely on this when they take the first, the last or the third match.
    QList<QQuickItem*> rows;
    for (QQuickItem* child : root->childItems()) {
        // The class name of a QML type carries a generated ending, as in PrefSwitch_QMLTYPE_7, so
        // only the beginning is compared. A type whose longer name starts alike would match too.
        if (QByteArray(child->metaObject()->className()).startsWith(type))
            rows.append(child);
        rows.append(rowsOf(child, type));
    }
    return rows;
}

}

class SettingsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The tests clear preferences, change records and delete themes, so they may run only in a
        // home of their own.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        startProgram();
        m_app = std::make_unique<ReaderApp>();
        m_app->window().resize(375, 667);
        m_app->window().show();
        QVERIFY(QTest::qWaitForWindowExposed(&m_app->window()));
    }
    // Pages go first and preferences last, so that no open page reacts to the clearing and the
    // next test starts from the defaults. Database records stay: a test that counts them has to
    // remove them itself.
    void cleanup()
    {
        // The condition holds for no route, so nothing stops the closing early.
        Navigator::shared().closeUntil([](const Route&) { return false; });
        settle(m_app->window());
        Prefs::box().clear();
    }
    void cleanupTestCase() { m_app.reset(); }

    // Each row names a preference and texts that exist, stores what is chosen, and shows what is stored.
    void everyRow_data()
    {
        // The count is the sum of switches, steppers and choices on the page. It catches rows that
        // weren't built, which the loops alone would pass over, and has to change when a setting
        // is added or removed.
        QTest::addColumn<QString>("route");
        QTest::addColumn<int>("count");
        QTest::newRow("reading") << "/mine/read_setting" << 37;
        QTest::newRow("system") << "/mine/system_setting" << 12;
        QTest::newRow("search") << "/mine/search_setting" << 4;
    }
    void everyRow()
    {
        QFETCH(QString, route);
        const QQuickItem* page = open(route);
        // Compares what the row shows with what was chosen. A title with an underscore is a key
        // without a translation, such as "mine_signIn". A failure in here leaves only the lambda,
        // but the test still counts as failed.
        const auto check = [](const QQuickItem* row, const QVariant& value) {
            QVERIFY2(row->property("value") == value, qPrintable(row->property("pref").toString()));
            const QString title = row->property("title").toString();
            QVERIFY2(!title.isEmpty() && !title.contains(u'_'), qPrintable(title));
        };
        int count = 0;
        for (QQuickItem* row : rowsOf(page, "PrefSwitch")) {
            // Two taps, so that both states are seen and the switch ends as it began, whatever its
            // default is.
            const bool before = row->property("value").toBool();
            QMetaObject::invokeMethod(row, "tap");
            check(row, !before);
            QMetaObject::invokeMethod(row, "tap");
            check(row, before);
            ++count;
        }
        for (QQuickItem* row : rowsOf(page, "PrefStepper")) {
            // Both ends of the range have to be stored as they are. The signal is sent directly,
            // as if the user had stepped there.
            for (const char* limit : {"min", "max"}) {
                const int number = row->property(limit).toInt();
                QMetaObject::invokeMethod(row, "changed", Q_ARG(int, number));
                check(row, number);
            }
            ++count;
        }
        for (QQuickItem* row : rowsOf(page, "PrefChoice")) {
            // A list written in QML arrives as a JavaScript array inside a QJSValue, one from C++
            // as a string list. Each needs its own conversion.
            const QStringList items = row->property("items").value<QJSValue>().isArray()
                ? row->property("items").value<QJSValue>().toVariant().toStringList()
                : row->property("items").toStringList();
            QVERIFY(items.size() > 4);
            for (const QString& item : items) {
                QMetaObject::invokeMethod(row, "selected", Q_ARG(QVariant, item));
                check(row, item);
                // The text shown for the choice has to be translated as well, so each item is
                // checked and not just the one selected at first.
                const QString text = row->property("valueText").toString();
                QVERIFY2(!text.isEmpty() && !text.contains(u'_'), qPrintable(text));
            }
            ++count;
        }
        QTEST(count, "count");
    }

    // The row that had the focus has it again, wherever it is by now.
    void menusLeaveThePageWhereItIs()
    {
        const QQuickItem* page = open("/mine/system_setting");
        QQuickItem* last = rowsOf(page, "PrefSwitch").last();
        // The last switch lies below the visible part, so the focus makes the page scroll down to
        // it.
        last->forceActiveFocus(Qt::TabFocusReason);
        QQuickItem* list = nullptr;
        // Climbs from the switch to the nearest parent that has a contentY, which is the view that
        // scrolls.
        for (QQuickItem* item = last; item && !list; item = item->parentItem())
            list = item->property("contentY").isValid() ? item : nullptr;
        QVERIFY(list && list->property("contentY").toDouble() > 0);
        // Back to the top, so the focused row is out of sight. If the returning focus scrolled to
        // it again, contentY would be above 0 at the end.
        list->setProperty("contentY", 0);
        QMetaObject::invokeMethod(rowsOf(page, "PrefChoice").first(), "clicked");
        settle(m_app->window());
        // The menu has to take the focus first. Otherwise its return after Escape would prove
        // nothing.
        QVERIFY(!last->hasActiveFocus());
        QTest::keyClick(&m_app->window(), Qt::Key_Escape);
        QTRY_VERIFY(last->hasActiveFocus());
        QCOMPARE(list->property("contentY").toDouble(), 0);
    }

    void bossKey()
    {
        auto* recorder = open("/mine/system_setting")->findChild<HotKeyRecorder*>();
        HotKey key = recorder->hotKey().value<HotKey>();
        QCOMPARE(key, PrefsSystem::bossKey());
        // Only the modifiers change. The Q expected below is still the key that was set by
        // default.
        key.modifiers = {HotKeyModifier::alt, HotKeyModifier::control};
        // Stands for the user pressing the keys. The preference is stored within this call, so no
        // waiting follows.
        emit recorder->recorded(QVariant::fromValue(key));
        QCOMPARE(PrefsSystem::bossKey(), key);
        QCOMPARE(recorder->caps(), QStringList({"Alt", "Ctrl", "Q"}));
    }

    void onlyPagesThatExistAreOffered()
    {
        // Hidden links are found too, so this works both ways: a link with a page must show, and
        // one without must not.
        for (const QQuickItem* entry : rowsOf(open("/mine/entries", {{"index", "1"}}), "EntryLink"))
            QCOMPARE(entry->isVisible(), routes::exists(entry->property("route").toString()));

        // Back from the rules, their new number is there.
        const auto count = [] { return Logic::find<EntriesLogic>()->counts()->property("numbers").toMap()["/mine/replaceRule"]; };
        QTRY_COMPARE(count(), 0);
        Navigator::shared().open("/mine/replaceRule");
        // The rule is added while the rules' page covers the entries. The number stays 0 until
        // that page closes, because coming back is what makes the entries count again.
        await(Dbm::replaceRule().upsertAll({ReplaceRule {.name = "advert", .pattern = "advert"}}));
        QCOMPARE(count(), 0);
        Navigator::shared().close();
        QTRY_COMPARE(count(), 1);
    }

    // The groups above it get their places late.
    void calledGroupIsAtTheTop()
    {
        // The parameter counts from 1 and the list from 0, so index 3 calls the group at [2].
        const QQuickItem* page = open("/mine/entries", {{"index", "3"}});
        const QQuickItem* resources = rowsOf(page, "EntryGroup")[2];
        // Measured anew at each call, because the group moves while those above it grow.
        const auto place = [&] { return resources->mapToItem(page, {0, 0}).y(); };
        // Below the bar.
        QTRY_VERIFY2(place() >= 48 && place() < 72, qPrintable(QString::number(place())));
    }

    // Hours aren't gathered into days: 6005 minutes are 100 * 60 + 5 and read "100h5min".
    void readingTime_data()
    {
        QTest::addColumn<int>("minutes");
        QTest::addColumn<QString>("text");
        QTest::newRow("none") << 0 << "0min";
        QTest::newRow("59:59") << 59 << "59min";
        QTest::newRow("an hour") << 60 << "1h0min";
        QTest::newRow("days") << 6005 << "100h5min";
    }
    void readingTime()
    {
        QFETCH(int, minutes);
        PrefsSystem::locale.set({"en", "US"});
        // Rows of the table share one database, and cleanup() doesn't empty it, so the record of
        // the row before has to go.
        for (const ReadRecord& record : await(Dbm::readRecord().getAll()))
            await(Dbm::readRecord().remove(record.bookUrl));
        // Zero stands for no record at all. The others get 59 seconds on top, which must not round
        // up: 59 minutes and 59 seconds still read "59min".
        if (minutes > 0)
            await(Dbm::readRecord().add({.bookUrl = "a", .startTime = 1, .endTime = 2, .duration = minutes * 60'000LL + 59'000}));
        open("/mine");
        QFETCH(QString, text);
        QTRY_COMPARE(Logic::find<MyLogic>()->property("duration"), text);
    }

    void advertsRestAfterAClick()
    {
        open("/mine");
        const MyLogic& mine = *Logic::find<MyLogic>();
        QCOMPARE(mine.nickname(), Trans::tr("mine_signIn"));
        // Without a click there are adverts. Otherwise the zeros below would say nothing about the
        // rest.
        QVERIFY(!mine.adverts().isEmpty());
        // The page is closed and opened again after the change, so that a new logic reads the time
        // of the last click.
        const auto reopened = [this](qint64 lastClick) {
            PrefsOther::lastAdClick.set(lastClick);
            Navigator::shared().close();
            open("/mine");
            return Logic::find<MyLogic>()->adverts().size();
        };
        const qint64 now = QDateTime::currentMSecsSinceEpoch();
        constexpr qint64 hour = 3'600'000;
        // Seven hours after a click there are still none, and after nine they are back, so the
        // rest ends somewhere between the two.
        QCOMPARE(reopened(now - 7 * hour), 0);
        // A clock that was set back.
        QCOMPARE(reopened(now + hour), 0);
        QVERIFY(reopened(now - 9 * hour) > 0);
    }

    void languages()
    {
        open("/mine/language");
        // The choice is stored as language and country in one word, and texts change at once,
        // without a restart.
        LanguageLogic::setCurrent(2);
        QCOMPARE(Prefs::box().read<QString>("locale"), "zh_HK");
        QCOMPARE(Trans::tr("mine_main_language"), u"語言"_qs);
        LanguageLogic::setCurrent(0);
        QCOMPARE(LanguageLogic::current(), 0);
    }

    void presets()
    {
        open("/mine/read_setting");
        ReadSettingLogic::setPreset(2);
        QCOMPARE(ReadSettingLogic::preset(), 2);
        // One colour that differs is enough for -1, so the preset is found by comparing the
        // colours and isn't a remembered number.
        PrefsReadTheme::darkForegroundColor.set(Color::fromArgb(0xFF123456));
        QCOMPARE(ReadSettingLogic::preset(), -1);
    }

    // One press would delete all themes that the user made.
    void themesAreResetAfterAQuestion()
    {
        FakeScreen& screen = FakeScreen::install();
        // An empty file is enough to stand for a theme of the user's, since the test asks just
        // whether it still exists. It is closed before the reset, because Windows doesn't delete
        // open files.
        QFile own = Folder::theme().file("own.json");
        QVERIFY(own.open(QFile::WriteOnly));
        own.close();
        screen.answer = 0;
        ReadSettingLogic::resetReader3nd();
        QTRY_COMPARE(screen.questions.size(), 1);
        // A wrong deletion would come after the answer, so it gets a moment to happen before the
        // file is looked for.
        QTest::qWait(50);
        QVERIFY(own.exists());
        screen.answer = 1;
        ReadSettingLogic::resetReader3nd();
        // The message comes when the reset is done, so after it the file can be checked without
        // further waiting.
        QTRY_COMPARE(screen.toasts, QStringList {Trans::tr("pref_read_2nd_resetToast")});
        QVERIFY(!own.exists());

        // Desktops refuse every icon.
        screen.toasts.clear();
        open("/mine/app_icon");
        // The refusal leaves the preference empty, so the settings don't name an icon that isn't
        // in use.
        Logic::find<AppIconLogic>()->setIconName("icon_03");
        QCOMPARE(screen.toasts, QStringList {"! " + Trans::tr("common_unsupported")});
        QCOMPARE(PrefsSystem::iconName(), QString());
    }

private:
    // Opens a route and waits until its views are loaded and at rest. It returns the root of the
    // window and not the page, so searches below it cover all that the window holds.
    const QQuickItem* open(const QString& route, const RouteParameters& parameters = {})
    {
        Navigator::shared().open(route, {}, parameters);
        const QQuickItem* root = m_app->window().rootObject();
        const auto isLoading = [root] {
            // The value of Loader.Loading. Loaders that can't be seen count too.
            constexpr int loading = 2;
            return std::ranges::any_of(rowsOf(root, "QQuickLoader"),
                [](const QQuickItem* loader) { return loader->property("status").toInt() == loading; });
        };
        // On failure QTRY_VERIFY returns without a value, which a function with a result doesn't
        // allow. The lambda gives it a void function to leave.
        [&] { QTRY_VERIFY(!isLoading()); }();
        settle(m_app->window());
        return root;
    }

    std::unique_ptr<ReaderApp> m_app;
};

int main(int argc, char** argv)
{
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    SettingsTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "settings_test.moc"

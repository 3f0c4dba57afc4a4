/*
 * Runs the whole application in a test home and drives it through its window, the shared Navigator
 * and the preferences. initTestCase() listens for route and theme events before it makes the
 * ReaderApp, so m_routes also holds what starting up sends. The application, preferences and
 * routes are shared by all test methods, which Qt Test runs in the order they stand in. What one
 * leaves open or set is therefore there for the next, and lastTasks(), which closes the window for
 * good, has to stay at the end.
 */
#include "base/events.h"
#include "base/global.h"
#include "base/screen.h"
#include "books/progressing_service.h"
#include "settings/folder.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "support/outcome.h"
#include "ui/forms/form_logic.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/route_event.h"
#include "ui/window/last_tasks.h"
#include "ui/window/my_window.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QCoroTask>
#include <QQuickItem>
#include <QScreen>
#include <QTest>

using namespace reader;

class ReaderAppTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Comes first because the preferences are emptied a few lines below: with any other home
        // the run ends here, before the user's own are touched.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        FsEntities::initDirs();
        await(Prefs::setup());
        Prefs::box().clear();
        m_routeEvents = Event::bus().on<RouteEvent>(
            [this](const RouteEvent& event) { m_routes.append(event.previous + QStringLiteral(" > ") + event.routing.current); });
        m_themeEvents = Event::bus().on<ThemeEvent>([this](const ThemeEvent&) { ++m_themes; });
        m_app = std::make_unique<ReaderApp>();
    }
    void cleanupTestCase() { m_app.reset(); }

    // A dialog leaves no trace among the events, since it does not change the address. The page is
    // opened twice and closed twice, yet it is entered once and left once. The first entry, with
    // nothing before the arrow, comes from the start of the program.
    void routeEvents()
    {
        Navigator& navigator = Navigator::shared();
        navigator.show(Route::Dialog, {});
        navigator.close();
        navigator.open(QStringLiteral("/book"), {}, {{QStringLiteral("hasExtra"), QStringLiteral("true")}});
        navigator.open(QStringLiteral("/book"), {}, {{QStringLiteral("hasExtra"), QStringLiteral("true")}});
        navigator.close();
        navigator.close();
        QTRY_COMPARE(m_routes, (QStringList {" > /", "/ > /book?hasExtra=true", "/book?hasExtra=true > /"}));
    }

    // At most one event in half a second, and only while the program follows the desktop.
    void brightnessOfTheDesktop()
    {
        // Counts only the events that follow the given number of changes; the short wait lets them
        // arrive.
        const auto eventsAfter = [this](int changes) {
            m_themes = 0;
            for (int i = 0; i < changes; ++i)
                m_app->didChangePlatformBrightness();
            QTest::qWait(50);
            return m_themes;
        };
        // Lets theme events from the start pass before anything is counted.
        QTest::qWait(50);
        QElapsedTimer time;
        time.start();
        QCOMPARE(eventsAfter(3), 1);
        m_themes = 0;
        // Reports a change at every poll until one gets through. The clock started before the
        // first event, so at least about half a second must have gone by; 450 leaves some room for
        // the timers.
        QTRY_VERIFY((m_app->didChangePlatformBrightness(), m_themes > 0));
        QVERIFY(time.elapsed() >= 450);
        // Longer than the pause between two events. Otherwise the zero that follows could come
        // from that pause and not from the paused state.
        QTest::qWait(550);
        m_app->didChangeAppLifecycleState(AppLifecycleState::paused);
        QCOMPARE(eventsAfter(1), 0);
        m_app->didChangeAppLifecycleState(AppLifecycleState::resumed);
        QCOMPARE(Global::shared().state, AppLifecycleState::resumed);
        PrefsSystem::themeMode.set(ThemeMode::dark);
        // Setting the preference may send an event of its own, which must not be counted below.
        QTest::qWait(50);
        QCOMPARE(eventsAfter(1), 0);
        // Strips of it show while the window grows.
        QVERIFY(m_app->window().color().lightness() < 50);
    }

    // Texts on the screen follow, and the window's title.
    void language()
    {
        // Looks through all items below the root for one with exactly this text.
        const auto shows = [this](const QString& text) {
            const auto items = m_app->window().rootObject()->findChildren<QQuickItem*>();
            return std::any_of(items.begin(), items.end(), [&](auto* item) { return item->property("text") == text; });
        };
        // Fetched before the language changes, since afterwards the same key gives the English
        // text.
        const QString chinese = Trans::tr(QStringLiteral("error_pageIsLost"));
        QVERIFY(shows(chinese));
        PrefsSystem::locale.set({QStringLiteral("en"), QStringLiteral("US")});
        QTRY_VERIFY(!shows(chinese));
        QVERIFY(shows(Trans::tr(QStringLiteral("error_pageIsLost"))));
        QCOMPARE(m_app->window().title(), QStringLiteral("Reader"));
        // Back to the default, so that the later tests run in the language they started with.
        PrefsSystem::locale.set(PrefsSystem::locale.fallback());
    }

    // No key gets past it. What is asked meanwhile lies above it, and afterwards the focus is where it was.
    void busy()
    {
        QQuickView& window = m_app->window();
        window.show();
        window.resize(800, 600);
        window.requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        Navigator& navigator = Navigator::shared();
        navigator.open(QStringLiteral("/book"));
        // Done once the dialog is closed, so it tells below whether a key reached the dialog. With
        // it there are three routes: the first page, the book and the dialog.
        const Deferred<QVariant> typed = navigator.show(Route::Dialog, {"Ui/InputDialog.qml", {{"text", "a"}}});
        QTest::qWait(300);
        const auto focus = [&] { return window.activeFocusItem(); };
        const QQuickItem* field = focus();

        const CancelToken cancel;
        auto busy = Screen::shared().busy(QStringLiteral("importing"), cancel);
        // Only a picture to look at; nothing is compared with it.
        window.grabWindow().save(QCoreApplication::applicationDirPath() + QStringLiteral("/busy.png"));
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Tab, Qt::Key_Space, Qt::Key_Backtab, Qt::Key_B})
            QTest::keyClick(&window, key);
        // One of the keys has pressed the busy screen's cancel. Had Return reached the dialog
        // beneath, `typed` would be done.
        QVERIFY(cancel.isCancelled());
        QVERIFY(!typed.isDone());
        // Somebody may take the focus.
        const_cast<QQuickItem*>(field)->forceActiveFocus();
        // Even with the focus forced into the field, "b" must not be typed nor Escape close the
        // dialog.
        QTest::keyClick(&window, Qt::Key_B);
        QTest::keyClick(&window, Qt::Key_Escape);
        QCOMPARE(field->property("text"), QVariant("a"));
        QCOMPARE(navigator.routes().size(), 3);

        const Deferred<bool> answer = share(Screen::shared().confirm({}, QStringLiteral("Sure?")));
        QTest::qWait(300);
        // The question lies above the busy screen, so it does get this Escape. The next one, after
        // it has gone, must again have no effect.
        QTest::keyClick(&window, Qt::Key_Escape);
        QTRY_VERIFY(answer.isDone());
        QTest::qWait(300);
        QTest::keyClick(&window, Qt::Key_Escape);
        QCOMPARE(navigator.routes().size(), 3);

        // Cancelling alone did not end the busy state; letting go of this handle does.
        busy.reset();
        QTRY_COMPARE(focus(), field);
        // Reaches the dialog now, which shows that the keys are free again.
        QTest::keyClick(&window, Qt::Key_Escape);
        QTRY_VERIFY(typed.isDone());
        navigator.close();
    }

    // Without a book nothing opens. With one, the second call finds the page already there and
    // does not stack another.
    void twoFingers()
    {
        QString book;
        m_app->speechBookUrl = [&] { return book; };
        m_app->toSpeech();
        QCOMPARE(Navigator::shared().current(), QStringLiteral("/"));
        book = QStringLiteral("https://a.b/1");
        m_app->toSpeech();
        m_app->toSpeech();
        QCOMPARE(Navigator::shared().routes().size(), 2);
        QCOMPARE(Navigator::shared().current(), QStringLiteral("/speech"));
    }

    void sizeOfTheWindow()
    {
        QQuickView& window = m_app->window();
        // Wider than any usual screen, so the width has to be cut to what the screen offers.
        PrefsSystem::windowSize.set({9000, 700});
        MyWindow::setupWindow(window);
        QCOMPARE(window.width(), window.screen()->availableSize().width());
        window.show();
        window.resize(500, 690);
        QTRY_COMPARE(PrefsSystem::windowSize(), QSizeF(500, 690));
        QCOMPARE(window.minimumSize(), QSize(375, 667));
        // The next start would show a window of the screen's size, but not maximised.
        window.showMaximized();
        QTRY_VERIFY(window.width() > 500);
        // Time for a late write of the size; checked at once, the comparison could pass too early.
        QTest::qWait(400);
        QCOMPARE(PrefsSystem::windowSize(), QSizeF(500, 690));
        window.showNormal();
    }

    // With unsaved changes in a form, closing the window is refused at first, and a dialog asks
    // instead.
    void closingOverChanges()
    {
        struct Form : FormLogic {
            Task<bool> save() override { co_return true; }
        };
        auto form = std::make_unique<Form>();
        // Marks the form as changed; this is what makes the window ask.
        form->touch();
        Overlay overlay {"Ui/FormPage.qml"};
        overlay.logic = std::move(form);
        Navigator::shared().show(Route::Page, std::move(overlay));
        m_app->window().close();
        QVERIFY(m_app->window().isVisible());
        QCOMPARE(Navigator::shared().top()->kind(), Route::Dialog);
        // Cancelled, it stays.
        Navigator::shared().close(1);
        // The answer is dealt with after the dialog has closed, so the window gets time to vanish
        // if it wrongly would.
        QTest::qWait(50);
        QVERIFY(m_app->window().isVisible());
        Navigator::shared().close();
    }

    // Where nothing could bring back a hidden window, the boss key minimises it. A changed key takes the place of the old.
    void bossKey()
    {
        QQuickView& window = m_app->window();
        const auto isMinimised = [&] { return window.windowStates().testFlag(Qt::WindowMinimized); };
        // Must be called after each change of the preference for the new key to count. With the
        // default, Ctrl+Q minimises and Q alone does not.
        MyWindow::setupHotKeys();
        QTest::keyClick(&window, Qt::Key_Q);
        QVERIFY(!isMinimised());
        QTest::keyClick(&window, Qt::Key_Q, Qt::ControlModifier);
        QVERIFY(isMinimised());
        MyWindow::show();
        QVERIFY(!isMinimised());

        PrefsSystem::bossKey.set({QStringLiteral("bossKey"), 'h', std::nullopt, {HotKeyModifier::alt, HotKeyModifier::shift}});
        MyWindow::setupHotKeys();
        // The old combination has to be dead before the new one is tried.
        QTest::keyClick(&window, Qt::Key_Q, Qt::ControlModifier);
        QVERIFY(!isMinimised());
        QTest::keyClick(&window, Qt::Key_H, Qt::AltModifier | Qt::ShiftModifier);
        QVERIFY(isMinimised());
        MyWindow::show();

        // Holds until setupHotKeys() is called again, as happens next.
        MyWindow::pauseHotKeys();
        QTest::keyClick(&window, Qt::Key_H, Qt::AltModifier | Qt::ShiftModifier);
        QVERIFY(!isMinimised());

        using enum HotKeyModifier;
        PrefsSystem::bossKey.set({QStringLiteral("bossKey"), 'h', std::nullopt, {capsLock, control}});
        MyWindow::setupHotKeys();
        QTest::keyClick(&window, Qt::Key_H, Qt::ControlModifier);
        QVERIFY(!isMinimised());
        // Qt has no keyboard modifier for Caps Lock, so the H event cannot carry it; it has to be
        // noticed from its own key press.
        QTest::keyPress(&window, Qt::Key_CapsLock);
        QTest::keyClick(&window, Qt::Key_H, Qt::ControlModifier);
        QVERIFY(isMinimised());
        MyWindow::show();

        // Stored by another version: it would take capitals from the user.
        PrefsSystem::bossKey.set({QStringLiteral("bossKey"), 'h', std::nullopt, {shift}});
        // Shift with a letter is just a capital, so such a combination is not taken up.
        MyWindow::setupHotKeys();
        QTest::keyClick(&window, Qt::Key_H, Qt::ShiftModifier);
        QVERIFY(!isMinimised());
    }

    // On every page but the reader, and always in view.
    void badgeOfWhatRuns()
    {
        m_app->window().show();
        m_app->window().resize(800, 600);
        auto* badge = m_app->window().rootObject()->findChild<QQuickItem*>(QStringLiteral("badge"));
        QVERIFY(!badge->isVisible());
        ProgressingService::instance().updateItem({.id = "a", .progress = 0.4, .running = true});
        QTRY_VERIFY(badge->isVisible());
        // Before it has been dragged it sits 300 pixels above the lower edge.
        QCOMPARE(badge->y(), 600 - 300);
        const QPoint centre = badge->mapToScene({18, 18}).toPoint();
        QTest::mousePress(&m_app->window(), Qt::LeftButton, {}, centre);
        // Ends 1000 pixels to the right and 400 further down, well outside the window. The badge
        // stops at 800 - 56 = 744 and 600 - 100 = 500.
        for (int i = 1; i <= 10; ++i)
            QTest::mouseMove(&m_app->window(), centre + QPoint(100, 40) * i);
        QTest::mouseRelease(&m_app->window(), Qt::LeftButton, {}, centre + QPoint(1000, 400));
        QCOMPARE(badge->position(), QPointF(800 - 56, 600 - 100));
        // The old position would lie outside the smaller window, so the badge has to move along,
        // to 319 and 300.
        m_app->window().resize(375, 400);
        QTRY_COMPARE(badge->position(), QPointF(375 - 56, 400 - 100));
        m_app->window().grabWindow().save(QCoreApplication::applicationDirPath() + QStringLiteral("/badge.png"));
        Navigator::shared().open(QStringLiteral("/read3rd"));
        QTRY_VERIFY(!badge->isVisible());
        Navigator::shared().close();
        QTRY_VERIFY(badge->isVisible());
        // The same id without `running` ends the task, and with nothing else running the badge
        // goes at once.
        ProgressingService::instance().updateItem({.id = "a"});
        QVERIFY(!badge->isVisible());
    }

    // However long they take, up to a second; one that fails holds up nothing.
    void lastTasks()
    {
        QStringList done;
        // Takes its text by value, because it is still needed after the coroutine has slept.
        const auto note = [&done](QString task) -> Task<> {
            co_await sleepFor(std::chrono::milliseconds(100));
            done.append(task);
        };
        // The co_return that is never reached makes this a coroutine, so the error ends up in its
        // task and is not thrown at whoever calls it.
        LastTasks::add(QStringLiteral("failing"), []() -> Task<> {
            throw Error(QStringLiteral("no"));
            co_return;
        });
        LastTasks::add(QStringLiteral("first"), [&] { return note("first"); });
        LastTasks::add(QStringLiteral("endless"), [] { return sleepFor(std::chrono::hours(1)); });
        // Otherwise Qt itself would end the event loop when the window closes, and the test would
        // not show that the program waits for its tasks and then quits.
        QGuiApplication::setQuitOnLastWindowClosed(false);
        QElapsedTimer time;
        time.start();
        // Closes only once the event loop runs, as a request to quit before exec() would be lost.
        QTimer::singleShot(0, &m_app->window(), &QWindow::close);
        QCoreApplication::exec();
        // "first" was given its 100 milliseconds although the task before it failed and the one
        // after it would take an hour.
        QCOMPARE(done, QStringList("first"));
        QVERIFY(time.elapsed() < 30'000);
    }

private:
    std::unique_ptr<ReaderApp> m_app;
    Subscription m_routeEvents;
    Subscription m_themeEvents;
    QStringList m_routes;
    int m_themes = 0;
};

int main(int argc, char** argv)
{
    // Has to be set before the first Quick window is made. Drawing in software needs no graphics
    // card, also for the grabbed pictures.
    qputenv("QT_QUICK_BACKEND", "software");
    QApplication application(argc, argv);
    ReaderAppTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "reader_app_test.moc"

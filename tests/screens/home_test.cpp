// The home screen with the shelf in a window, by mouse and keyboard.
#include "screens/group/group_logic.h"
#include "screens/home/home_logic.h"
#include "screens/shelf/shelf_logic.h"
#include "screens/source/source_crash_logic.h"

#include "settings/prefs_other.h"
#include "store/book_group_dbm.h"
#include "store/book_source_dbm.h"
#include "store/crash_source_dbm.h"
#include "support/actions.h"
#include "support/program.h"
#include "support/sample_library.h"
#include "support/settle.h"
#include "ui/navigation/navigator.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QDragEnterEvent>
#include <QMimeData>
#include <QQuickItem>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using namespace reader;

namespace {

// The labels in the order of the tabs, as translation keys, so the comparisons don't depend on the
// language.
QStringList tabs(const HomeLogic& home)
{
    QStringList tabs;
    for (const QVariant& tab : home.tabs())
        tabs.append(tab.toMap().value("label").toString());
    return tabs;
}

// The book that the reader was opened with; empty when it wasn't.
QString readBook()
{
    // Asks for the page and not for the top route, so the reader is found even with a dialog above
    // it. A route under /read3rd must carry a BookPtr as its argument, since it is dereferenced
    // unchecked.
    const Route* page = Navigator::shared().page();
    return page->name().startsWith("/read3rd") ? page->argument().value<BookPtr>()->bookUrl : QString();
}

}

// The tests share one window, one library and one set of preferences, and run in the order in
// which they are declared. A test that changes the group or the tabs puts them back, and those
// that count all 40 books stand before the one that takes two away.
class HomeTest : public QObject {
    Q_OBJECT

private slots:
    // The order matters: the library, the last book and the crashed sources must be stored before
    // ReaderApp is made, because the first test checks what the start makes of them.
    void initTestCase()
    {
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        // Clears what an earlier run left behind. The check above must come first, for this
        // deletes the whole documents folder.
        QDir(FsEntities::documentsPath()).removeRecursively();
        startProgram();
        await(fillSampleLibrary(40));

        // The program ended while a book was read.
        PrefsOther::bootReadLast.set(true);
        PrefsOther::lastRead.set(sampleBook(7)->bookUrl);
        // Two sources were searched, and one of them is switched off.
        for (const QString url : {"http://a.cn", "http://b.cn", "http://c.cn"}) {
            BookSourceFields source;
            source.bookSourceUrl = url;
            source.bookSourceName = "站 " + url;
            source.bookSourceGroup = "玄幻";
            // Gives a and c switched on and b switched off, while a and b are noted as crashed. So
            // a is the one source that is both noted and still in use.
            source.enabled = url != "http://b.cn";
            await(Dbm::bookSource().add(source));
            if (url != "http://c.cn")
                await(Dbm::crashSource().add(url));
        }
        m_app = std::make_unique<ReaderApp>();
        m_app->window().resize(1024, 768);
        m_app->window().show();
        QVERIFY(QTest::qWaitForWindowExposed(&m_app->window()));
    }
    void cleanupTestCase() { m_app.reset(); }
    void cleanup()
    {
        // No route meets the condition, so the closing isn't stopped early by a dialog, a sheet or
        // a page that a test left open.
        Navigator::shared().closeUntil([](const Route&) { return false; });
        settle(m_app->window());
    }

    // The first: it needs the fresh start.
    void lastBookIsReopened()
    {
        QTRY_COMPARE(readBook(), sampleBook(7)->bookUrl);
        QTRY_VERIFY(Logic::find<SourceCrashLogic>());
        auto& crash = *Logic::find<SourceCrashLogic>();
        // The notice about the sources lies above the reader: the page is still the book, but the
        // top route is the notice.
        QCOMPARE(Navigator::shared().top()->logic(), &crash);
        // Of the two noted sources b is already off and not worth asking about, which leaves a.
        QCOMPARE(crash.list()->count(), 1);
        settle(m_app->window());
        // Saves a picture of the notice when the environment names a folder; otherwise nothing is
        // written.
        if (const QString folder = qEnvironmentVariable("READER_PICTURES"); !folder.isEmpty())
            m_app->window().grabWindow().save(folder + QStringLiteral("/crash.png"));
        crash.disableAll();
        QTRY_VERIFY(!crash.list()->records().first().enabled);
        // Switching the sources off doesn't wipe the notes about them; that takes forget().
        QCOMPARE(await(Dbm::crashSource().gets()).size(), 2);
        crash.forget();
        QCOMPARE(await(Dbm::crashSource().gets()).size(), 0);
        // One of the two comes back: a has just been switched off, while c was never noted and
        // stays on.
        QCOMPARE(await(Dbm::bookSource().getByUrls({"http://a.cn", "http://c.cn"})).size(), 1);
    }

    void tabsFollowPreferences()
    {
        auto& home = *Logic::find<HomeLogic>();
        QCOMPARE(tabs(home), QStringList({"home_shelf", "home_discovery", "home_feed", "home_mine"}));
        // Puts the discovery tab in view, so that hiding it below takes away the very tab that is
        // shown. The index must then fall back to 0 and not point at whatever has moved into its
        // place.
        home.setTab(1);
        PrefsOther::discover.set(false);
        PrefsOther::feed.set(false);
        QCOMPARE(tabs(home), QStringList({"home_shelf", "home_mine"}));
        // The one in view is gone.
        QCOMPARE(home.tab(), 0);
        PrefsOther::discover.set(true);
        PrefsOther::feed.set(true);

        // While the preference is off, a request to open the drawer is ignored.
        home.setDrawerOpen(true);
        QVERIFY(!home.isDrawerOpen());
        PrefsOther::drawer.set(true);
        home.setDrawerOpen(true);
        QVERIFY(home.isDrawerOpen());
        settle(m_app->window());
        // From the shelf, the entry of tab 0, Down leads to the next one and Return chooses it,
        // which both closes the drawer and sets tab 1.
        press(Qt::Key_Down);
        press(Qt::Key_Return);
        QVERIFY(!home.isDrawerOpen());
        QCOMPARE(home.tab(), 1);
        home.setDrawerOpen(true);
        press(Qt::Key_Escape);
        QVERIFY(!home.isDrawerOpen());
        // Later tests expect the shelf in view and no drawer, so both are put back.
        PrefsOther::drawer.set(false);
        home.setTab(0);
    }

    void keyboard_data()
    {
        // The same keys must lead to the same book in both layouts, so keyboard() runs once for
        // each row.
        QTest::addColumn<bool>("grid");
        QTest::newRow("list") << false;
        QTest::newRow("grid") << true;
    }
    void keyboard()
    {
        QFETCH(bool, grid);
        PrefsOther::shelfGrid.set(grid);
        ShelfLogic& shelf = readyShelf();
        press(Qt::Key_Down);
        // Home makes the starting point certain, wherever Down has led. Right then goes from index
        // 0 to index 1, in the list as in the grid, and Return opens that book.
        press(Qt::Key_Home);
        press(Qt::Key_Right);
        press(Qt::Key_Return);
        QTRY_COMPARE(readBook(), shelf.books()->books().at(1)->bookUrl);
        Navigator::shared().close();
        // The reader must be gone from the window before the next keys are sent, or they wouldn't
        // reach the shelf.
        settle(m_app->window());

        // What was typed is searched; Escape ends it.
        QTest::keyClick(&m_app->window(), Qt::Key_F, Qt::ControlModifier);
        press(Qt::Key_D);
        press(Qt::Key_U);
        press(Qt::Key_N);
        // The letters arrive one by one as "dun", which three of the 40 sample books match.
        QTRY_COMPARE(shelf.books()->count(), 3);
        press(Qt::Key_Escape);
        QTRY_COMPARE(shelf.books()->count(), 40);
    }

    void managing()
    {
        PrefsOther::shelfGrid.set(true);
        ShelfLogic& shelf = readyShelf();
        shelf.editor()->setActive(true);
        settle(m_app->window());
        // Clicks at x = 150 and x = 150 + 2 * 116 = 382, the first and third book of the top row.
        // The points hold for the grid in a window 1024 wide.
        for (int i : {0, 2})
            QTest::mouseClick(&m_app->window(), Qt::LeftButton, {}, QPoint(150 + i * 116, 180));
        QCOMPARE(shelf.books()->selectedCount(), 2);
        // While editing, a click selects and must not open the book.
        QCOMPARE(readBook(), QString());
        // Taken before the books leave the shelf, since afterwards another book stands at index 2.
        const QString url = shelf.books()->books().at(2)->bookUrl;
        run(shelf.editor()->actions(), "shelf_shiftOut");
        QCOMPARE(Navigator::shared().top()->kind(), Route::Dialog);
        // Closing the dialog with true is the consent; the two books then leave, 40 - 2 = 38. The
        // later tests live with 38, as readyShelf() asks for more than 30.
        Navigator::shared().close(true);
        QTRY_COMPARE(shelf.books()->count(), 38);
        QVERIFY(!await(Dbm::book().get(url))->shelf);
        press(Qt::Key_Escape);
        QVERIFY(!shelf.editor()->isActive());
    }

    void groupsAreChosenByKeyboard()
    {
        ShelfLogic& shelf = readyShelf();
        shelf.chooseGroup();
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Sheet);
        settle(m_app->window());
        // Tab begins inside the sheet.
        press(Qt::Key_Tab);
        press(Qt::Key_Right);
        press(Qt::Key_Return);
        QTRY_COMPARE(shelf.group(), 1);
        QCOMPARE(Navigator::shared().top()->kind(), Route::Page);
        // Back to the whole shelf; in the smaller group readyShelf() would wait in vain for its 30
        // books.
        shelf.showGroup(0);
    }

    // The shelf may change while one types.
    void aGroupIsRenamed()
    {
        readyShelf().chooseGroup();
        auto& groups = *Logic::find<GroupLogic>();
        // The list is filled after the sheet opens, and the record at index 1 is needed below.
        QTRY_VERIFY(groups.groups()->count() > 2);
        settle(m_app->window());
        const BookGroupPtr group = groups.groups()->records().at(1);
        // With the flag set the row takes the typing. Ctrl+A then selects the old name, so that
        // the first letter replaces it.
        group->flag = true;
        settle(m_app->window());
        QTest::keyClick(&m_app->window(), Qt::Key_A, Qt::ControlModifier);
        press(Qt::Key_N);
        // Announces a change of the shelf between the two letters and leaves time for it to
        // arrive. If the refresh replaced the row being edited, the "n" would be lost and the name
        // wouldn't become "no".
        Event::bus().fire(ShelfEvent {});
        QTest::qWait(400);
        press(Qt::Key_O);
        press(Qt::Key_Return);
        QTRY_COMPARE(await(Dbm::group().getById(group->groupId))->groupName, QStringLiteral("no"));
        QTRY_COMPARE(groups.groups()->records().at(1)->groupName, QStringLiteral("no"));
    }

    void pulledDownItUpdates()
    {
        ShelfLogic& shelf = readyShelf();
        // No site answers: a few books are enough.
        shelf.showGroup(1);
        QTRY_VERIFY(shelf.books()->count() < 10);
        // Must exist before the first pull, so that a start of the updater can't be missed.
        const QSignalSpy updated(shelf.updater(), &ShelfUpdater::runningChanged);
        // Drags in steps of 10 pixels with a pause before each, as a hand would, and not in one
        // leap. pull(60) sends seven moves, from 0 to 60, and stays too short to update; pull(300)
        // is far enough.
        const auto pull = [this](int distance) {
            constexpr QPoint start(500, 150);
            QTest::mousePress(&m_app->window(), Qt::LeftButton, {}, start);
            for (int y = 0; y <= distance; y += 10)
                QTest::mouseMove(&m_app->window(), start + QPoint(0, y), 10);
            QTest::mouseRelease(&m_app->window(), Qt::LeftButton, {}, start + QPoint(0, distance));
            settle(m_app->window());
        };
        pull(60);
        QCOMPARE(updated.count(), 0);
        pull(300);
        QVERIFY(updated.count() > 0);
        // Waits until the updater has ended, so it doesn't run on into the next tests.
        QTRY_VERIFY(!shelf.updater()->isRunning());
        shelf.showGroup(0);
    }

    void rightClickOpensThePanel()
    {
        readyShelf();
        // The same spot as the first click in managing(), thus on the first book.
        QTest::mouseClick(&m_app->window(), Qt::RightButton, {}, QPoint(150, 180));
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Sheet);
    }

    // Over whatever page is open.
    void droppedFilesAreImported()
    {
        const QTemporaryDir folder;
        QFile file(folder.filePath(QStringLiteral("小镇.txt")));
        QVERIFY(file.open(QIODevice::WriteOnly));
        // Eight chapters, each with a numbered heading and 400 characters of text, so the file
        // reads like a real book.
        for (int i = 1; i < 9; ++i)
            file.write(QStringLiteral("第%1章 清晨\n%2\n").arg(i).arg(QString(400, u'雨')).toUtf8());
        file.close();
        Navigator::shared().open(QStringLiteral("/mine/about"));
        settle(m_app->window());

        QMimeData data;
        data.setUrls({QUrl::fromLocalFile(file.fileName())});
        constexpr QPoint place(300, 300);
        // The events are sent straight to the window, without a drag by the system. The first must
        // be accepted, as Qt delivers no drop to a window that refused the drag.
        QDragEnterEvent enter(place, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&m_app->window(), &enter);
        QVERIFY(enter.isAccepted());
        QDropEvent drop(place, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&m_app->window(), &drop);
        // The book is looked up by the file's name without its ending. The result is null until
        // the import is through, hence the repeated check.
        const auto imported = [] { return await(Dbm::book().getBy(QStringLiteral("小镇"))); };
        QTRY_VERIFY(imported());
        QVERIFY(imported()->shelf);
    }

private:
    ShelfLogic& readyShelf()
    {
        // The macro leaves its function with a bare return, which a function returning a reference
        // can't contain, so it sits in a lambda of its own. The wait covers both the making of the
        // logic and the loading of its books.
        [] { QTRY_VERIFY(Logic::find<ShelfLogic>() && Logic::find<ShelfLogic>()->books()->count() > 30); }();
        settle(m_app->window());
        return *Logic::find<ShelfLogic>();
    }
    void press(Qt::Key key) { QTest::keyClick(&m_app->window(), key); }

    std::unique_ptr<ReaderApp> m_app;
};

// Written out because the settings must come before the application: the software backend lets Qt
// Quick draw without a graphics card, and the name has to stand before anything asks for it.
int main(int argc, char** argv)
{
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    HomeTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "home_test.moc"

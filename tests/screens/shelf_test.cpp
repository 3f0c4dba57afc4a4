// The bookshelf and its groups over a small library, as their pages use them.
#include "base/reload.h"
#include "screens/group/group_logic.h"
#include "screens/shelf/shelf_logic.h"

#include "base/screen.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/book_source_dbm.h"
#include "store/chapter_dbm.h"
#include "store/connection.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "support/book_site.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "ui/books/book_panel.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"
#include "ui/window/app_screen.h"

#include <QAbstractItemModelTester>
#include <QApplication>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QTest>

using namespace reader;

namespace {

// Checks the bookshelf, its groups and its updater against a library that is stored once and then
// shared. The tests open a page through the Navigator, call the logic found there and wait with
// the QTRY macros, because lists follow the store only after a while. What a test writes stays for
// those after it: cleanup closes pages and resets three preferences, but not the stored books and
// groups. So the order of the tests counts: the hidden group Secret, for example, is opened by one
// test and deleted by a later one.
QStringList names(const BookList& list)
{
    QStringList names;
    for (const BookPtr& book : list.books())
        names.append(book->name);
    return names;
}

// Makes one book per letter, with the letter as both address and name. Two calls share no Book
// objects, so a list that recognises "d" in both must go by its fields and not by the pointer.
QList<BookPtr> booksNamed(const QString& letters)
{
    QList<BookPtr> books;
    for (const QChar letter : letters)
        books.append(std::make_shared<Book>(BookFields {.bookUrl = letter, .name = letter}));
    return books;
}

}

// Qt Test runs the private slots in the order they are declared. It calls cleanup after each row
// of a slot with data, so each row starts with the preferences reset.
class ShelfTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // A failed QVERIFY returns from the function, so the next line can't delete a folder
        // outside the test home. Keep the two in this order.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        // Emptied before the program starts, so that nothing from an earlier run adds to the
        // counts and names compared below.
        QDir(FsEntities::documentsPath()).removeRecursively();
        startProgram();
        // The tests compare English words such as "Ungrouped" and the updater's message, so the
        // language can't be left to the machine.
        Trans::setLocale({QStringLiteral("en"), QStringLiteral("US")});
        await(fill());

        // The group list gets a route of its own here; groupsAreArranged and libraryInUse open it
        // by this name.
        routes::add<GroupLogic>(QStringLiteral("/groups"), QString());
        Navigator::shared().open(QStringLiteral("/"));
    }
    void cleanup()
    {
        // The condition accepts no route, so closing doesn't stop early at a page that a test has
        // left open.
        Navigator::shared().closeUntil([](const Route&) { return false; });
        PrefsSystem::hideReadInNormalGroup.set(false);
        PrefsOther::collation.set(std::nullopt);
        // Back to "nothing chosen". aHiddenGroupIsOpened relies on this value: it expects to find
        // -1 still there after a hidden group was opened.
        PrefsOther::shelfGroup.set(-1);
    }

    // Views keep their place only when the list says exactly what has changed.
    void listAdapts_data()
    {
        // Each letter is a book, and the rows differ in which steps lead from one list to the
        // other. In "gone and new", a and c leave, b and d stay in their order, and x and y come
        // in after each of them.
        QTest::addColumn<QString>("before");
        QTest::addColumn<QString>("after");
        QTest::newRow("same") << "abc" << "abc";
        QTest::newRow("read last") << "abcd" << "cabd";
        QTest::newRow("gone and new") << "abcd" << "bxdy";
        QTest::newRow("turned round") << "abcdef" << "fedcba";
        QTest::newRow("emptied") << "abc" << "";
        QTest::newRow("filled") << "" << "abc";
        QTest::newRow("all others") << "abc" << "xyz";
    }
    void listAdapts()
    {
        QFETCH(QString, before);
        QFETCH(QString, after);
        BookList list;
        // The tester listens to the model's signals and fails the test when they contradict its
        // rows. It must exist before the first setBooks, or the change from empty to the first
        // list would go unchecked.
        const QAbstractItemModelTester tester(&list, QAbstractItemModelTester::FailureReportingMode::QtTest);
        list.setBooks(booksNamed(before));
        list.setBooks(booksNamed(after));
        QCOMPARE(names(list).join(QString()), after);
    }
    void selectionOutlivesReloads()
    {
        BookList list;
        list.setBooks(booksNamed(QStringLiteral("abcd")));
        // Rows 1 and 3 are b and d. The next list, "dac", has no b, so one selected book is left,
        // and it is d although it has moved from row 3 to row 0.
        list.toggle(1);
        list.toggle(3);
        list.setBooks(booksNamed(QStringLiteral("dac")));
        QCOMPARE(list.selectedCount(), 1);
        QCOMPARE(list.selected().first()->name, QStringLiteral("d"));
    }

    void groups_data()
    {
        // The expected names follow from fill(). "pinned" has an order of 1, then the times 3, 2
        // and 1 give new, old, read. "Finished" lists "read" even with hidesRead on, so the
        // preference doesn't empty that group. The two books of Secret turn up in none of the
        // rows.
        QTest::addColumn<QString>("group");
        QTest::addColumn<bool>("hidesRead");
        QTest::addColumn<QString>("books");
        // Pinned ones first, then the one read last.
        QTest::newRow("all") << "All" << false << "pinned,new,old,read";
        QTest::newRow("one") << "Novels" << false << "old,read";
        QTest::newRow("without the read ones") << "Novels" << true << "old";
        QTest::newRow("ungrouped") << "Ungrouped" << false << "pinned,new";
        QTest::newRow("finished") << "Finished" << true << "read";
    }
    void groups()
    {
        QFETCH(QString, group);
        QFETCH(bool, hidesRead);
        QFETCH(QString, books);
        // Set before the shelf is opened, so that its first load already goes by it.
        PrefsSystem::hideReadInNormalGroup.set(hidesRead);
        ShelfLogic& shelf = openShelf();
        QCOMPARE(shelf.groups(), QStringList({"All", "Novels", "Ungrouped", "Finished"}));
        // showGroup takes a place in groups(), not the id of a group, hence the search by name.
        shelf.showGroup(int(shelf.groups().indexOf(group)));
        QTRY_COMPARE(names(*shelf.books()), books.split(','));
    }
    void aGoneGroupGivesWayToAll()
    {
        // An id that belongs to none of the groups. The shelf falls back to place 0, "All", with
        // the four books outside Secret.
        PrefsOther::shelfGroup.set(4711);
        ShelfLogic& shelf = openShelf();
        QCOMPARE(shelf.group(), 0);
        QCOMPARE(shelf.books()->count(), 4);
    }
    // With its read books, which no other group shows.
    void aHiddenGroupIsOpened()
    {
        PrefsSystem::hideReadInNormalGroup.set(true);
        // With this on, the choice of a visible group is written to shelfGroup, which is checked
        // at the end. cleanup doesn't reset it, so the test switches it off itself.
        PrefsOther::defaultLastGroup.set(true);
        ShelfLogic& shelf = openShelf();
        // Picks a group as a user does: opens the sheet, switches it to the hidden or the visible
        // groups, waits until the name is listed and closes the sheet with that group as its
        // result. The id is returned to compare it with the stored preference.
        const auto choose = [&](const QString& name, bool hidden) {
            shelf.chooseGroup();
            auto& sheet = *Logic::find<GroupLogic>();
            sheet.setHidden(hidden);
            const auto isNamed = [&](const BookGroupPtr& group) { return group->groupName == name; };
            // On failure QTRY_VERIFY leaves with a plain return, which won't compile in a lambda
            // that returns an id. The inner lambda returns nothing, so it can hold the check.
            [&] { QTRY_VERIFY(std::ranges::any_of(sheet.groups()->records(), isNamed)); }();
            const BookGroupPtr group = *std::ranges::find_if(sheet.groups()->records(), isNamed);
            sheet.close(QVariant::fromValue(group));
            return group->groupId;
        };
        choose(QStringLiteral("Secret"), true);
        QTRY_COMPARE(names(*shelf.books()), QStringList({"hidden new", "hidden read"}));
        // While it is open, the hidden group is listed among the shelf's groups; once Novels is
        // chosen it is gone from them again.
        QCOMPARE(shelf.groups().value(shelf.group()), QStringLiteral("Secret"));
        QCOMPARE(PrefsOther::shelfGroup(), -1);
        // One that can be seen opens again with the next start.
        const qint64 novels = choose(QStringLiteral("Novels"), false);
        // Novels holds old and read, but finished books are hidden by the preference set above, so
        // one is left.
        QTRY_COMPARE(names(*shelf.books()), QStringList("old"));
        QVERIFY(!shelf.groups().contains(QStringLiteral("Secret")));
        QCOMPARE(PrefsOther::shelfGroup(), novels);
        PrefsOther::defaultLastGroup.set(false);
    }
    void searchAndFilter()
    {
        ShelfLogic& shelf = openShelf();
        // Place 1 is Novels, which holds neither of the books found below. They can be found only
        // if the search looks beyond the open group.
        shelf.showGroup(1);
        // Over the whole shelf.
        shelf.setKeyword(QStringLiteral("ne"));
        QTRY_COMPARE(names(*shelf.books()), QStringList({"pinned", "new"}));
        shelf.setKeyword({});
        shelf.showGroup(0);
        // tap() takes the row of the filter and then the choice in that row. Of the four books,
        // new has 101 chapters and old has 200, so both pass; read with 10 and pinned with 0
        // don't.
        constexpr int chapters = 1;
        constexpr int over100 = 4;
        shelf.filter()->tap(chapters, over100);
        QTRY_COMPARE(names(*shelf.books()), QStringList({"new", "old"}));
        shelf.filter()->clear();
        // They have a time of reading from when they were put on the shelf.
        constexpr int readTimes = 2;
        constexpr int never = 0;
        // fill() gives a chapter title to "old" alone, and "old" alone is missing from the result,
        // though new and read carry reading times of 3 and 1.
        shelf.filter()->tap(readTimes, never);
        QTRY_COMPARE(names(*shelf.books()), QStringList({"pinned", "new", "read"}));
        shelf.filter()->clear();
        QTRY_COMPARE(shelf.books()->count(), 4);
    }
    void changesShowOnlyInSight()
    {
        ShelfLogic& shelf = openShelf();
        // Out of sight the shelf leaves its list as it is, and it catches up as soon as it is
        // shown again. The last book is the one to pin, since its jump to the first place can't be
        // missed.
        shelf.setInSight(false);
        const BookPtr book = shelf.books()->books().last();
        await(Dbm::book().togglePin(book));
        // A fixed wait, because the check is that nothing happens. A QTRY macro would pass at
        // once, before a reload had its chance.
        QTest::qWait(400);
        QCOMPARE(shelf.books()->books().last()->name, book->name);
        shelf.setInSight(true);
        QTRY_COMPARE(shelf.books()->books().first()->name, book->name);
        // Takes the pin off again, so that the tests after this one find the library as fill()
        // made it.
        await(Dbm::book().togglePin(shelf.books()->books().first()));
    }

    void updates()
    {
        // Writes the messages to a list outside itself, for the screen is handed over to Screen
        // and the test keeps no pointer to it.
        struct Listener : Screen {
            void toast(const QString& message, ToastKind, std::chrono::milliseconds) override { messages->append(message); }
            QStringList* messages;
        };
        QStringList messages;
        auto screen = std::make_unique<Listener>();
        screen->messages = &messages;
        Screen::setShared(std::move(screen));
        // Declared after messages and so run before that list is destroyed: the Listener is
        // replaced while its pointer still holds. It also runs when a check fails and returns
        // early.
        const auto restore = qScopeGuard([] { Screen::setShared(std::make_unique<Screen>()); });

        const auto book = [](const char* origin, int canUpdate) {
            return std::make_shared<Book>(BookFields {.bookUrl = origin, .origin = origin, .canUpdate = canUpdate});
        };
        ShelfUpdater updater;
        const QSignalSpy spy(&updater, &ShelfUpdater::runningChanged);
        // Local and finished ones never have news; those who wait hear it at once.
        updater.update({book("a.txt", 1), book("http://127.0.0.1:1/a", 0)}, QStringLiteral("group"));
        QVERIFY(!updater.isRunning());
        QCOMPARE(spy.count(), 1);
        // Nothing is expected to listen at this port of the own machine, so the check of the book
        // fails without a network.
        const BookPtr known = book("http://127.0.0.1:1/b", 1);
        // With a chapter in the store, the empty chapters further down mean that the updater has
        // let go of them, not that there were none.
        await(Dbm::chapter().upsertAll({std::make_shared<Chapter>(ChapterFields {.url = "1", .bookUrl = known->bookUrl})}));
        await(Dbm::book().upsertAll({known}));
        updater.update({known}, QStringLiteral("group"));
        QVERIFY(updater.isRunning());
        QVERIFY(known->chaptersLoading);
        QTRY_VERIFY(!updater.isRunning());
        QVERIFY(!known->chaptersLoading);
        // The chapters of a whole shelf would fill the memory.
        QVERIFY(known->chapters.isEmpty());
        // A failed book is no reason for a message of its own: the job counts it, and its text
        // names the number, here 1.
        QCOMPARE(messages, QStringList());
        // Its site is gone: it wasn't checked just now.
        QCOMPARE(known->lastCheckTime, 0);
        QVERIFY(updater.job()->isShown());
        QVERIFY(updater.job()->text().contains(u'1'));
        updater.job()->close();
        QVERIFY(!updater.job()->isShown());
        // Deleted while it waited for its turn: nobody misses it.
        updater.update({book("http://127.0.0.1:1/deleted", 1)});
        QTRY_VERIFY(!updater.isRunning());
        QVERIFY(!updater.job()->isShown());
        // A new Book object with the same address and for the same group as before. It is turned
        // away with a message, and no run starts.
        updater.update({book("http://127.0.0.1:1/b", 1)}, QStringLiteral("group"));
        QVERIFY(!updater.isRunning());
        QCOMPARE(messages, QStringList("You've just updated. Please try again later"));
    }

    // Nobody is asked while many books are updated, but the reason is told. A book's own menu asks.
    void booksFromHome()
    {
        const BookSite site("A");
        // Set back to true by the guard, as the other tests reach their local sites without being
        // asked.
        SourceHosts::s_reachAll = false;
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        const QString origin = site.source().bookSourceUrl;
        const auto book
            = std::make_shared<Book>(BookFields {.bookUrl = origin + "/book?n=a", .origin = origin, .name = "a", .canUpdate = 1});
        await(Dbm::bookSource().upsertAll({site.source()}));
        await(Dbm::book().upsertAll({book}));
        ShelfUpdater updater;
        updater.update({book});
        QTRY_VERIFY(!updater.isRunning());
        // The job's text is put together from two parts: how many books failed, and how many of
        // them were barred.
        QCOMPARE(
            updater.job()->text(), Trans::tr("shelf_updateFailed", {{"m", "1"}}) + Trans::tr("shelf_updateBarred", {{"n", "1"}}));

        // Installed after the run above, so that the one question counted below can come only from
        // the book's menu.
        const FakeScreen& screen = FakeScreen::install();
        const auto end = qScopeGuard([] { Screen::setShared(std::make_unique<Screen>()); });
        for (const Action& action : BookPanel::actions(book)) {
            // Labels are keys for the translation and not the words shown, so the entry is found
            // in every language.
            if (action.label == u"shelf_update")
                action.act();
        }
        QTRY_COMPARE(screen.questions.size(), 1);
    }

    // One that refused several times in a row.
    void sitesThatRest()
    {
        const FakeScreen& screen = FakeScreen::install();
        const auto end = qScopeGuard([] { Screen::setShared(std::make_unique<Screen>()); });
        QList<BookPtr> books;
        // Books 0 to 4 belong to a site that refuses each connection. Books 5 to 7 have a
        // lastCheckTime of just now, so they need no check.
        for (int i = 0; i < 8; ++i) {
            const QString url = (i < 5 ? "http://127.0.0.1:1/" : "https://known.example/") + QString::number(i);
            books += std::make_shared<Book>(BookFields {.bookUrl = url, .origin = url, .canUpdate = 1});
            if (i >= 5)
                books.last()->lastCheckTime = QDateTime::currentMSecsSinceEpoch();
        }
        await(Dbm::book().upsertAll(books));
        ShelfUpdater updater;
        const LongJob& job = *updater.job();
        updater.update(books);
        // The others go on.
        QTRY_COMPARE(job.progress(), 3.0 / 8);
        // Time enough for the waiting books to be given up wrongly; the run must still be going
        // afterwards.
        QTest::qWait(200);
        QVERIFY(updater.isRunning());
        updater.job()->close();
        // Closing the job ends the run without waiting for the site's rest to pass. The limit lies
        // below the five seconds that QTRY macros allow by default.
        QTRY_VERIFY_WITH_TIMEOUT(!updater.isRunning(), 4000);
        // A run that was closed reports no failures, though five books were left unfinished.
        QCOMPARE(job.text(), QString());
        updater.update(books.mid(5));
        QTRY_VERIFY(!updater.isRunning());
        QCOMPARE(job.progress(), 1);
        QCOMPARE(screen.toasts, QStringList());
    }

    void groupsAreArranged()
    {
        Navigator::shared().open(QStringLiteral("/groups"));
        auto& logic = *Logic::find<GroupLogic>();
        // Reads the names afresh on each call, as QTRY_COMPARE repeats it until the list has
        // caught up with the store.
        const auto shown = [&] {
            QStringList names;
            for (const BookGroupPtr& group : logic.groups()->records())
                names.append(group->groupName);
            return names;
        };
        QTRY_COMPARE(shown(), QStringList({"All", "Novels", "Ungrouped", "Finished"}));
        logic.add(QStringLiteral("Poems"));
        QTRY_COMPARE(shown(), QStringList({"All", "Novels", "Poems", "Ungrouped", "Finished"}));
        // Rows count the fixed groups too: 0 is All, 1 Novels, 2 Poems. This puts Poems before
        // Novels; the next move would put it before All and is ignored.
        logic.move(2, 1);
        // Not beyond the user's own.
        logic.move(1, 0);
        // Without the wait, the comparison could pass on the result of the first move, before a
        // wrong second one arrived.
        QTest::qWait(100);
        QTRY_COMPARE(shown(), QStringList({"All", "Poems", "Novels", "Ungrouped", "Finished"}));
        // A taken name changes nothing.
        const FakeScreen& screen = FakeScreen::install();
        const auto end = qScopeGuard([] { Screen::setShared(std::make_unique<Screen>()); });
        // Row 1 is Poems by now, and it asks for the name of its neighbour.
        logic.rename(QVariant::fromValue(logic.groups()->records()[1]), QStringLiteral("Novels"));
        QTRY_COMPARE(screen.toasts, QStringList("! " + Trans::tr("group_menu_renameFail")));
        QTRY_COMPARE(shown(), QStringList({"All", "Poems", "Novels", "Ungrouped", "Finished"}));
        logic.setHidden(true);
        QTRY_COMPARE(shown(), QStringList({"Secret"}));
        // Deleted in the store and not through the page, so the list must notice the change by
        // itself.
        await(Dbm::group().removeGroups({logic.groups()->records().first()->groupId}));
        QTRY_COMPARE(shown(), QStringList());
    }

    // One message for each, and the book stays as it is stored.
    void failedActionsAreSaid()
    {
        // The connection is shared by the whole program. Were query_only left on, the tests that
        // follow could store nothing, so it is switched off even when a check fails.
        const auto end = qScopeGuard([] {
            Screen::setShared(std::make_unique<Screen>());
            await(Dbm::dataDatabase()->execute("PRAGMA query_only = OFF"));
        });
        const FakeScreen& screen = FakeScreen::install();
        const BookPtr book = await(Dbm::book().get(QStringLiteral("old")));
        // SQLite now refuses each write on this connection but still reads, so the actions fail at
        // the very moment they store.
        await(Dbm::dataDatabase()->execute("PRAGMA query_only = ON"));
        for (const Action& action : BookPanel::actions(book)) {
            if (QStringList {"common_pin", "book_markFinished", "shelf_shiftOut"}.contains(action.label))
                action.run();
        }
        QTRY_COMPARE(screen.toasts, QStringList({"! common_pin", "! book_markFinished", "! shelf_shiftOut"}));
        // The object in memory must not run ahead of the store: after the failed writes it is
        // still on the shelf and still open to updates.
        QVERIFY(book->shelf);
        QCOMPARE(book->canUpdate, 1);
    }

    // A page that can't load says why, and the next try may go well.
    void libraryInUse_data()
    {
        QTest::addColumn<QString>("route");
        QTest::newRow("shelf") << "/shelf";
        QTest::newRow("groups") << "/groups";
    }
    void libraryInUse()
    {
        QFETCH(QString, route);
        // It knows the words.
        Screen::setShared(std::make_unique<AppScreen>());
        const auto end = qScopeGuard([] { Screen::setShared(std::make_unique<Screen>()); });
        await(Dbm::repairAll());
        // A second connection plays another program that has the library open. Its exclusive
        // transaction keeps the page from loading until COMMIT.
        store::Connection other(Folder::data().filePath(QStringLiteral("reader.sqlite")));
        other.execute("BEGIN EXCLUSIVE");
        Navigator::shared().open(route);
        // Fetched as a property of the base type, so that the same lines serve the shelf and the
        // group list.
        auto& load = *Logic::find<Logic>()->property("reload").value<Reload*>();
        QTRY_COMPARE(load.failure(), Trans::tr("error_libraryInUse"));
        other.execute("COMMIT");
        load.now();
        // Compared without waiting: now() must clear the old failure as it starts, not only once
        // the load has succeeded.
        QCOMPARE(load.failure(), QString());
        QTRY_VERIFY(!load.isPending() && !load.isRunning());
    }

private:
    // Groups come first, because the books need their ids. The second argument makes Secret a
    // hidden group. Most expectations in this class are worked out from the numbers here, so a
    // change to one of them reaches many tests.
    static Task<> fill()
    {
        const qint64 novels = co_await Dbm::group().add(QStringLiteral("Novels"));
        const qint64 secret = co_await Dbm::group().add(QStringLiteral("Secret"), false);
        const auto book = [](const char* name, qint64 time, qint64 group, qint64 chapters) {
            return std::make_shared<Book>(BookFields {.bookUrl = name,
                .name = name,
                .group = group,
                .totalChapterNum = chapters,
                .durChapterTime = time,
                .shelf = true});
        };
        // The times set the order on the shelf, latest first. 101 chapters lie just above the
        // filter's bound of 100, and a group of 0 means none.
        const QList<BookPtr> books {book("old", 2, novels, 200), book("new", 3, 0, 101), book("read", 1, novels, 10),
            book("pinned", 0, 0, 0), book("hidden new", 9, secret, 0), book("hidden read", 8, secret, 0)};
        // No updates to come is what makes "read" and "hidden read" finished books.
        books[2]->canUpdate = books[5]->canUpdate = 0;
        books[3]->order = 1;
        books[0]->durChapterTitle = QStringLiteral("1");
        co_await Dbm::book().upsertAll(books);
    }
    // With its books.
    static ShelfLogic& openShelf()
    {
        Navigator::shared().open(QStringLiteral("/shelf"));
        auto* shelf = Logic::find<ShelfLogic>();
        // The wait stands in a lambda without a result, since this function returns a reference
        // and the macro's plain return wouldn't compile. Callers can then read the books straight
        // away.
        [&] { QTRY_VERIFY(!shelf->isLoading()); }();
        return *shelf;
    }
};

int main(int argc, char** argv)
{
    // Set before the application exists, so that whatever asks for the name while starting up
    // already finds it.
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    ShelfTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "shelf_test.moc"

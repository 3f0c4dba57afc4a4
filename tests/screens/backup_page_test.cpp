// The pages of backups and of the storage.
#include "screens/backup/backup_logic.h"
#include "screens/backup/storage_logic.h"
#include "screens/backup/web_dav_edit_logic.h"

#include "books/backup/web_dav_sync.h"
#include "net/cookie_jar.h"
#include "net/cookie_store.h"
#include "settings/num_ext.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "store/web_dav_item_dbm.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/test_site.h"
#include "support/web_dav_disk.h"
#include "ui/navigation/navigator.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QNetworkCookie>
#include <QQuickItem>
#include <QTest>

using namespace reader;

// Drives the backup and storage pages through their logic objects: it opens a route, calls what a
// tap would call, then checks the database, the disk and what FakeScreen recorded. Slots run in
// the order they are declared, with init() before a test and cleanup() after it. The accounts
// table isn't emptied in between: accounts() removes its own row, but namesWhatKeepsFromADisk()
// leaves one behind, so transferDialog() counts from what it finds. The work behind a call is
// asynchronous, hence the waiting QTRY checks before the plain ones.
class BackupPageTest : public QObject {
    Q_OBJECT

    FakeScreen* m_screen = nullptr;

    // The found logic is dereferenced without a check, so the route must have created its L by the
    // time open() returns.
    template <typename L> static L& openPage(const char* route)
    {
        Navigator::shared().open(QString::fromLatin1(route));
        return *Logic::find<L>();
    }

    // Searches the item and its visual children, depth first. An item without a text property
    // yields an empty string and doesn't match. Only the end is compared, so "1 / 4" is also found
    // behind other words; an empty text would match the first item.
    static bool shows(const QQuickItem* item, const QString& text)
    {
        return item->property("text").toString().endsWith(text)
            || std::ranges::any_of(item->childItems(), [&](const QQuickItem* child) { return shows(child, text); });
    }

private slots:
    void initTestCase()
    {
        // Must stay first: later tests delete cookies, fonts and library files under these paths.
        // When it fails, QtTest runs none of the test functions.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        startProgram();
        await(CookieStore::setup());
        Navigator::shared().open(QStringLiteral("/"));
    }
    void init()
    {
        m_screen = &FakeScreen::install();
        // 1 agrees to a question and 0 declines it. Agreeing is the starting point for a test;
        // those that check a refusal set 0 themselves.
        m_screen->answer = 1;
    }
    // Closes one level only. A test that opens a dialog over its page must see it closed before it
    // returns, or the page is left open for the next one.
    void cleanup() { Navigator::shared().close(); }

    void accounts()
    {
        auto& logic = openPage<BackupLogic>("/mine/backup");
        const auto names = [&] {
            QStringList names;
            for (const WebDavItem& account : await(Dbm::webdavItem().gets()))
                names += account.name + ' ' + account.url + ' ' + account.password;
            return names;
        };
        // Fills the form that is on top, so edit() has to come first. It changes a copy of the
        // form's account, which keeps the fields not named here as they were.
        const auto type = [&](const QString& url, const QString& password) {
            auto* form = dynamic_cast<WebDavEditLogic*>(Navigator::shared().top()->logic());
            EditedAccount account = form->account();
            account.name = "disk";
            account.url = url;
            account.password = password;
            form->setAccount(account);
            form->commit();
        };
        logic.edit();
        type(" ", "secret");
        // A blank address counts as none. The form stays open after the refusal: the next type()
        // works on it without another edit().
        QTRY_COMPARE(m_screen->toasts, QStringList("! " + Trans::tr("form_urlIsRequired")));
        type(" http://a ", "secret");
        QTRY_COMPARE(logic.accounts()->count(), 1);
        // The spaces around the address are gone from what was stored.
        QCOMPARE(names(), QStringList("disk http://a secret"));

        // What runs speaks to the new server too.
        const qint64 id = await(Dbm::webdavItem().gets()).first().id;
        const auto disk = NetSynchro::of(await(Dbm::webdavItem().gets()).first());
        logic.edit(id);
        type("http://b", "other");
        // Still one row: edit() with an id changes that account, where edit() without one made a
        // new account.
        QTRY_COMPARE(names(), QStringList("disk http://b other"));
        QTRY_COMPARE(disk->account().url, "http://b");
        logic.remove(id);
        QTRY_COMPARE(logic.accounts()->count(), 0);
    }

    void namesWhatKeepsFromADisk()
    {
        TestSite site;
        // The server refuses whatever it is asked, so the dialog can't learn a size. It has to
        // name the login as the problem and leave the remote size empty.
        site.onOthers([](const auto&) { return TestSite::Answer::error(401, "Unauthorized"); });
        await(Dbm::webdavItem().add({.url = site.url(), .name = "locked"}));
        auto& logic = openPage<BackupLogic>("/mine/backup");
        QTRY_COMPARE(logic.accounts()->count(), 1);
        logic.showActions(await(Dbm::webdavItem().gets()).first().id);
        auto* choice = logic.findChild<DocChoice*>();
        QTRY_COMPARE(choice->property("problem").toString(), Trans::tr("backup_netdisk_login"));
        QCOMPARE(choice->remoteSize(), "");
        // Closes the dialog; the page under it is left to cleanup().
        Navigator::shared().close();
    }

    // Works on the choice alone, without a page. At the start content isn't ticked: 1000 + 10 + 10
    // = 1020. With everything ticked its 5000 come on top, 6020.
    void ticks()
    {
        DocChoice choice(DocItem::presets());
        choice.setLocalFiles({{"data/reader.sqlite", 1000}, {"PrefsBox.gs", 10}, {"PrefsBox.bak", 10}, {"content/x", 5000}});
        QCOMPARE(choice.localSize(), IntExt::byteDescription(1020));
        choice.setAll(true);
        QCOMPARE(choice.localSize(), IntExt::byteDescription(6020));
        choice.setAll(false);
        choice.tick("data", false);
        // Both setAll(false) and unticking it by name leave data ticked: in these presets it can't
        // be switched off.
        QCOMPARE(DocItem::checkedPaths(choice.items()), QStringList("data"));
    }

    // One book was read long ago, the other one cached for reading offline.
    void clearingSaysWhatGoes()
    {
        constexpr qint64 longAgo = 1'700'000'000'000;
        // Both books get the same age and the same kind of text, so that keep() below is the only
        // thing that tells them apart.
        for (const char* url : {"https://a.cn/read", "https://a.cn/kept"}) {
            await(Dbm::book().upsertAll(
                {std::make_shared<Book>(BookFields {.bookUrl = url, .durChapterTime = longAgo, .shelf = true})}));
            await(Dbm::chapter().upsertAll({std::make_shared<Chapter>(ChapterFields {.url = "2", .bookUrl = url})}));
            await(Dbm::content().upsert({.url = "1", .bookUrl = url, .content = "text"}));
        }
        await(Dbm::content().keep(u"https://a.cn/kept"_qs));
        // There is no WHERE: this sets back the time of every stored text, the kept one too. Its
        // age alone would let it go as well.
        await(Dbm::contentDatabase()->execute({"UPDATE book_texts SET stored_at = ?", longAgo}));
        const auto texts = [] { return await(Dbm::content().getBookUrls()).join(' '); };

        auto& logic = openPage<StorageLogic>("/mine/storage");
        QTRY_VERIFY(!logic.isLoading());
        m_screen->answer = 0;
        logic.clearCache();
        QTRY_VERIFY(!logic.isLoading());
        // Declined. The question already says that texts of books would go, and both are still
        // there afterwards.
        QCOMPARE(m_screen->questions, QStringList("mine_storage_clearFiles\nbackup_clean_books"));
        QCOMPARE(texts(), "https://a.cn/kept https://a.cn/read");
        m_screen->answer = 1;
        logic.clearCache();
        // The compare below doesn't wait by itself, so the clearing has to be over here.
        QTRY_VERIFY(!logic.isLoading());
        QCOMPARE(texts(), "https://a.cn/kept");
        logic.clearCache();
        // With only the kept text left, the question has to say that there is nothing to clear.
        QTRY_COMPARE(m_screen->questions.last(), "mine_storage_clearFiles\nbackup_clean_nothing");
        QTRY_VERIFY(!logic.isLoading());
    }

    void damagedLibrary()
    {
        const QString path = "data/reader.sqlite.corrupt.2026-01-01T00-00-00-000000";
        // A damaged library is set aside together with its journal, so both names have to be
        // recognised.
        for (const char* journal : {"", "-journal"}) {
            QFile file(LibraryFiles::placeOf(path + journal));
            // The file is closed when the loop turn ends, so its four bytes are on disk before the
            // page measures them.
            QVERIFY(file.open(QIODevice::WriteOnly) && file.write("rows") == 4);
            // Neither in a backup nor on a net disk.
            QVERIFY(!LibraryFiles::isPart(path + journal));
        }
        auto& logic = openPage<StorageLogic>("/mine/storage");
        QTRY_VERIFY(!logic.isLoading());
        // Two files of four bytes each.
        QCOMPARE(logic.damaged(), "8B");
        m_screen->answer = 0;
        logic.clearCache();
        QTRY_VERIFY(!logic.isLoading());
        // Clearing the cache leaves damaged libraries alone and says so. They go through
        // removeDamaged() only, which asks its own question.
        QVERIFY(m_screen->questions.last().endsWith("backup_clean_kept"));
        logic.removeDamaged();
        QTRY_VERIFY(!logic.isLoading());
        QCOMPARE(m_screen->questions.last(), "mine_storage_damagedTips");
        QCOMPARE(logic.damaged(), "8B");
        m_screen->answer = 1;
        logic.removeDamaged();
        QTRY_VERIFY(!logic.isLoading());
        // Empty, not "0B", once nothing is left. This covers the journal too, which the check of
        // the path below doesn't.
        QCOMPARE(logic.damaged(), "");
        QVERIFY(!QFileInfo::exists(LibraryFiles::placeOf(path)));
    }

    void deletesWhatIsTicked()
    {
        CookieStore::addCookies("https://a.cn", {QNetworkCookie("login", "1")});
        QFile font(Folder::font().filePath("a.ttf"));
        QVERIFY(font.open(QIODevice::WriteOnly) && font.write("font") == 4);
        font.close();
        auto& logic = openPage<StorageLogic>("/mine/storage");
        QTRY_VERIFY(!logic.isLoading());
        logic.manage();
        // The dialog's result 0 is what carries out the deletion, unlike FakeScreen's answer 0,
        // which declines. Nothing is ticked this first time, so the font must survive it.
        Navigator::shared().close(QVariant(0));
        QVERIFY(font.exists());
        logic.manage();
        auto* choice = logic.findChild<DocChoice*>();
        choice->tick("font", true);
        choice->tick(".cookies", true);
        // Ticking data doesn't take PrefsBox.gs along, which the last line checks.
        choice->tick("data", true);
        Navigator::shared().close(QVariant(0));
        QTRY_VERIFY(!font.exists());
        QTRY_VERIFY(CookieStore::cookiesFor("https://a.cn").empty());
        QTRY_VERIFY(!logic.isLoading());
        // The jar doesn't write them again.
        CookieStore::cookieJar()->flush();
        // A fixed wait, because the file is already absent: a QTRY check would pass at once and
        // miss a jar that writes a moment later.
        QTest::qWait(600);
        QVERIFY(!QFileInfo::exists(FsEntities::rootPath() + "/.cookies/cookies.txt"));
        QVERIFY(QFileInfo::exists(FsEntities::rootPath() + "/PrefsBox.gs"));
    }

    // What it says stays true, and it goes with the transfer.
    void transferDialog()
    {
        // What the dialog says is read from the items in the window, so this test needs a real
        // one.
        ReaderApp app;
        app.window().show();
        const WebDavDisk disk;
        // Slows the transfer down, so that the steps stay on screen long enough for the polling
        // below to see them.
        WebDavSync::s_pause = std::chrono::milliseconds(200);
        // The colon, the space and the letter outside ASCII have to survive the login.
        await(Dbm::webdavItem().add({.url = disk.url(), .username = "me", .password = "pass: wörd"}));
        auto& logic = openPage<BackupLogic>("/mine/backup");
        const QList<WebDavItem> accounts = await(Dbm::webdavItem().gets());
        // A reference into the list above, which therefore has to outlive it. last() counts on the
        // newest account coming last, as earlier tests may have left others.
        const WebDavItem& account = accounts.last();
        QTRY_COMPARE(logic.accounts()->count(), accounts.size());
        // Started but not awaited: the upload has to be under way while the dialog opens.
        start(NetSynchro::of(account)->upload(false, {}), QStringLiteral("an upload"));
        logic.showActions(account.id);
        const auto* dialog = Navigator::shared().top();
        QCOMPARE(dialog->kind(), Route::Dialog);
        // The order matters, as the first step is gone once the third is shown. The same dialog
        // must still be open after both.
        for (const char* step : {"1 / 4", "3 / 4"})
            QTRY_VERIFY(shows(app.window().contentItem(), step));
        QVERIFY(dialog->isOpen());
        // Nobody closes the dialog here; the end of the transfer does. The navigator is asked
        // again because the old route may no longer exist.
        QTRY_VERIFY(Navigator::shared().top()->kind() == Route::Page);
    }
};

// Supplies main(). The moc file has to follow, since a class with Q_OBJECT is declared in this
// source file.
QTEST_MAIN(BackupPageTest)
#include "backup_page_test.moc"

/*
 * Runs the home page: its tabs and drawer, and the work that begins with the program. onInit()
 * opens the main database and reads the crash records early; onReady() then follows the
 * preferences and starts the remaining jobs side by side. Within resume() the order is fixed: the
 * last book, the crash warning, then the maker's dialogs. The current tab is kept as a route in
 * m_page, because its index shifts when preferences show or hide other tabs.
 */
#include "screens/home/home_logic.h"

#include "books/backup/sync_service.h"
#include "books/book_utils.h"
#include "books/file_care.h"
#include "books/import/file_import.h"
#include "screens/maker/maker_list.h"
#include "screens/shelf/shelf_logic.h"
#include "screens/source/source_crash_logic.h"
#include "script/js_engine.h"
#include "settings/prefs_other.h"
#include "speech/tts_service.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/crash_source_dbm.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "ui/adverts/advert_helper.h"
#include "ui/dialogs/app_dialog.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"

#include <QUrl>

#include <algorithm>

namespace reader {

namespace {

// isShown is a function rather than a value, so the preference is read anew each time the tabs are
// asked for.
struct Tab {
    QString route;
    const char* label;
    const char* symbol;
    bool (*isShown)();
};

// The order here is the order on screen. The first tab must always be shown, since it is where the
// page starts and where it falls back to.
const Tab allTabs[] {
    {"/shelf", "home_shelf", "shelves", [] { return true; }},
    {"/discovery", "home_discovery", "explore", [] { return PrefsOther::discover(); }},
    {"/feed", "home_feed", "rss_feed", [] { return PrefsOther::feed(); }},
    {"/mine", "home_mine", "person", [] { return true; }},
};

// The indexes that tab() and setTab() exchange count in this list, not in allTabs.
std::vector<Tab> shownTabs()
{
    std::vector<Tab> tabs;
    std::ranges::copy_if(allTabs, std::back_inserter(tabs), [](const Tab& tab) { return tab.isShown(); });
    return tabs;
}

// Loading its scripts takes longer than a frame.
Task<> setupScripts()
{
    // The engine becomes the shared one only after setup() has returned, so nobody gets it half
    // loaded.
    JsEngine::setShared(co_await runOnPool([] {
        auto engine = std::make_shared<JsEngine>();
        engine->setup({.withChardet = true, .withStory = true});
        return engine;
    }));
}

// Checks and upgrades the file early; nobody waits for it.
Task<> openDatabase(std::shared_ptr<store::Database> database)
{
    // Every SQLite file has this table, even a new one, so the query works before any other table
    // exists. Its result isn't needed.
    co_await database->execute("SELECT 1 as count FROM sqlite_master");
}

// Books can be read without it, but not for long.
Task<> openContent()
{
    try {
        co_await openDatabase(Dbm::contentDatabase());
    } catch (...) {
        Screen::shared().toast(Screen::shared().reasonOf(std::current_exception()), ToastKind::error);
        // The user has the message by now, but the task must still fail for whoever started it.
        throw;
    }
}

Task<> setupAdverts()
{
    // The splash advert has to wait until the registration is done.
    co_await AdvertHelper::shared().registerSdk();
    co_await AdvertHelper::shared().showSplashAd();
}

Task<> lookAfterFiles()
{
    co_await versionCheck();
    co_await cleanUpExpiredCacheFiles();
}

// The book that was open when the program ended. Gives when its page is there.
Task<> reopenBook(QString bookUrl)
{
    const BookPtr book = co_await Dbm::book().get(bookUrl);
    // The book may have been deleted since. No page would open then, and waiting for one would
    // hold up the rest of resume().
    if (!book)
        co_return;
    const Deferred<> opened;
    const auto open = [opened] { opened.resolve(); };
    // Connected before gotoRead(), or a page that opens at once would be missed and the wait below
    // would never end. The connection goes after its first signal.
    QObject::connect(&Navigator::shared(), &Navigator::opened, &Navigator::shared(), open, Qt::SingleShotConnection);
    GetNavigationExt::gotoRead(book);
    co_await opened;
}

// What may have ended the last program.
Task<> warnOfCrashes(Deferred<QList<CrashSource>> crashed)
{
    QStringList urls;
    for (const CrashSource& source : co_await crashed)
        urls.append(source.url);
    if (urls.isEmpty())
        co_return;
    QList<SourceFace> sources = co_await Dbm::bookSource().getFaces({QStringLiteral("enabled = 1")});
    // Only sources that are still enabled are named; one that has been disabled or deleted since
    // the crash drops out.
    sources.removeIf([&](const SourceFace& source) { return !urls.contains(source.url); });
    co_await showSourceCrashDialog(sources);
}

// What the maker has to say, one after the other.
Task<> showMakerDialogs()
{
    if (!NetLink::areSet())
        co_return;
    // The list is loaded and checked once, before the first dialog. Each dialog is awaited, so two
    // are never open together from here.
    for (const DialogOptions& dialog : co_await verifyDialogOptions(co_await loadMakerList<DialogOptions>(NetLink::dialogs)))
        co_await showAppDialog(dialog);
}

// What the last program left open comes first.
Task<> resume(QString bookUrl, Deferred<QList<CrashSource>> crashed)
{
    // Each step waits for the one before it, so the crash warning comes up over the reopened book
    // and not under it.
    if (!bookUrl.isEmpty())
        co_await reopenBook(bookUrl);
    co_await warnOfCrashes(crashed);
    // The first frame goes before the network.
    co_await sleepFor(std::chrono::seconds(1));
    co_await showMakerDialogs();
}

}

QStringList HomeLogic::pages() const
{
    QStringList pages;
    // Includes the tabs that are switched off, so this list stays the same while tabs() follows
    // the preferences.
    for (const Tab& tab : allTabs)
        pages.append(tab.route);
    return pages;
}

QVariantList HomeLogic::tabs() const
{
    QVariantList tabs;
    for (const Tab& tab : shownTabs())
        tabs.append(QVariantMap {{"label", tab.label}, {"symbol", tab.symbol}});
    return tabs;
}

int HomeLogic::tab() const
{
    const auto tabs = shownTabs();
    // If the page's tab is hidden, the search ends at the end of the list and gives the number of
    // shown tabs. followPrefs() uses that to notice it.
    return int(std::ranges::find(tabs, m_page, &Tab::route) - tabs.begin());
}

void HomeLogic::setTab(int tab)
{
    // at() throws for an index beyond the shown tabs; a negative one turns into a huge number and
    // throws too.
    const QString page = shownTabs().at(std::size_t(tab)).route;
    if (page == m_page)
        return;
    m_page = page;
    emit tabChanged();
}

bool HomeLogic::hasDrawer() const { return PrefsOther::drawer(); }

void HomeLogic::setDrawerOpen(bool open)
{
    // Without a drawer only opening is refused. Closing must still work, as followPrefs() closes
    // it after the preference has been switched off.
    if (open == m_drawerOpen || (open && !hasDrawer()))
        return;
    m_drawerOpen = open;
    emit drawerOpenChanged();
}

void HomeLogic::showShelf()
{
    // Closes what lies over the home page first. Either of the two pages below may not exist,
    // hence the checks.
    Navigator::shared().closeUntil([](const Route& route) { return RouteName::path(route.name()) == u"/"; });
    if (auto* home = Logic::find<HomeLogic>())
        home->setTab(0);
    if (auto* shelf = Logic::find<ShelfLogic>())
        shelf->showAll();
}

void HomeLogic::importFiles(const QList<QUrl>& files)
{
    QStringList paths;
    for (const QUrl& file : files) {
        // Other kinds of URLs have no path in the file system and are left out. If nothing
        // remains, no import starts.
        if (file.isLocalFile())
            paths.append(file.toLocalFile());
    }
    // The paths are a parameter and not a capture: a coroutine keeps its parameters, while
    // captures would be gone with the temporary lambda at its first suspension.
    if (!paths.isEmpty())
        start([](QStringList paths) -> Task<> { co_await FileImport::dealFiles(paths); }(paths), "importing dropped files");
}

void HomeLogic::onInit()
{
    // Set before anything asks for tab(), which looks this route up.
    m_page = allTabs[0].route;
    // While the window comes up: the shelf waits for it.
    start(openDatabase(Dbm::dataDatabase()), "opening the database");
    // Reads the table before a search writes there.
    m_crashed = share<QList<CrashSource>>(Dbm::crashSource().gets());
}

void HomeLogic::onReady()
{
    followPrefs();
    setup();
}

void HomeLogic::setup()
{
    SyncService::shared();
    // The jobs are started one by one without awaiting, so a slow one doesn't hold up the next.
    start(setupScripts(), "setting up the shared script engine");
    start(openContent(), "opening the content database");
    start(lookAfterFiles(), "looking after the files");
    start(setupAdverts(), "setting up adverts");
    // An empty address skips the book, but the crash warning and the dialogs still follow.
    start(resume(PrefsOther::bootReadLast() ? PrefsOther::lastRead() : QString(), m_crashed), "resuming");
    start(TtsService::shared().resumeLast(), "resuming the voice");
}

bool HomeLogic::onBack()
{
    // Read before closing, which clears it. The result is true only if there was an open drawer to
    // close.
    const bool wasOpen = m_drawerOpen;
    setDrawerOpen(false);
    return wasOpen;
}

void HomeLogic::followPrefs()
{
    // The page is corrected before the signals, so that listeners read a valid tab(). With all
    // four tabs and the feed in view, switching off the feed gives index 3 of 3 tabs, and the
    // shelf takes over. Switching off discovery keeps the feed, but its index goes from 2 to 1, so
    // tabChanged() is needed even then.
    const auto changed = [this] {
        if (!hasDrawer())
            setDrawerOpen(false);
        // The tab in view may have gone.
        if (std::size_t(tab()) == shownTabs().size())
            m_page = allTabs[0].route;
        emit tabsChanged();
        emit tabChanged();
    };
    keep(PrefsOther::discover.onChange(changed));
    keep(PrefsOther::feed.onChange(changed));
    keep(PrefsOther::drawer.onChange(changed));
}

}

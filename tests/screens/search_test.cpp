// From a keyword to a book on the shelf, over small book sites: the pages as the user meets them.
#include "screens/book/book_info_logic.h"
#include "screens/change/change_cover_logic.h"
#include "screens/change/change_source_logic.h"
#include "screens/change/more_book_logic.h"
#include "screens/discovery/discovery_logic.h"
#include "screens/home/home_logic.h"
#include "screens/search/more_result_logic.h"
#include "screens/search/result_logic.h"
#include "screens/search/search_logic.h"
#include "script/js_engine.h"
#include "settings/folder.h"
#include "settings/prefs_other.h"
#include "settings/prefs_system.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/search_keyword_dbm.h"
#include "support/book_site.h"
#include "support/outcome.h"
#include "ui/navigator.h"
#include "ui/reader_app.h"

#include <QApplication>
#include <QTest>

using namespace reader;

namespace {

// What views complain about.
QStringList warnings;
QtMessageHandler printMessage = nullptr;

void collectWarnings(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    if (type != QtInfoMsg && type != QtDebugMsg && message.contains(QLatin1String(".qml:")))
        warnings.append(message);
    printMessage(type, context, message);
}

template <typename L> L& open(const QString& route, const QVariant& argument = {}, const RouteParameters& parameters = {})
{
    Navigator::shared().open(route, argument, parameters);
    return *Logic::find<L>();
}

QStringList titles(const SearchRun& run)
{
    QStringList titles;
    for (const QVariant& tab : run.tabs())
        titles.append(tab.toMap()["title"].toString() + ' ' + tab.toMap()["count"].toString());
    return titles;
}

}

class SearchTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        QDir(FsEntities::documentsPath()).removeRecursively();
        FsEntities::initDirs();
        await(Prefs::setup());
        PrefsSystem::locale.set({QStringLiteral("zh"), QStringLiteral("CN")});
        JsEngine::loadPresetJs();
        routes::add<HomeLogic>("/", "Screens/HomePage.qml");
        routes::add<SearchLogic>("/search", "Screens/SearchPage.qml");
        routes::add<ResultLogic>("/result", "Screens/ResultPage.qml");
        routes::add<MoreResultLogic>("/resultMore", "Screens/MoreResultPage.qml");
        routes::add<BookInfoLogic>("/book", "Screens/BookInfoPage.qml");
        routes::add<ChangeSourceLogic>("/change", "Screens/ChangeSourcePage.qml");
        routes::add<MoreBookLogic>("/changeMore", "Screens/MoreBookPage.qml");
        routes::add<ChangeCoverLogic>("/changeCover", "Screens/ChangeCoverPage.qml");
        routes::add<DiscoveryLogic>("/discovery", "Screens/DiscoveryPage.qml");
        for (const char* name : {"晨光书库", "Gutenberg Reading Room", "夜读"})
            m_sites.push_back(std::make_unique<BookSite>(QString::fromUtf8(name)));
        await(addSources());
        m_app = std::make_unique<ReaderApp>();
        m_app->window().show();
        QVERIFY(QTest::qWaitForWindowExposed(&m_app->window()));
    }
    void cleanup()
    {
        Navigator::shared().closeUntil([](const Route& route) { return route.name() == u"/"; });
        QTest::qWait(300);
        QCOMPARE(std::exchange(warnings, {}), QStringList());
    }
    void cleanupTestCase() { m_app.reset(); }

    void fromKeywordToShelf()
    {
        auto& search = open<SearchLogic>("/search");
        QTRY_VERIFY(search.hasSources());
        picture("search");
        search.search("  三体 ");
        auto& result = *Logic::find<ResultLogic>("三体");
        QTRY_VERIFY(result.run()->isFinished());
        QTRY_COMPARE(titles(*result.run()), QStringList({"精确 3", "<70% 6"}));
        picture("result");
        result.setGrid(false);
        picture("result_list");
        result.run()->setTab(1);
        picture("result_groups");
        result.run()->setTab(0);
        QCOMPARE(await(Dbm::searchKeyword().getRecents()).value(0).word, "三体");

        result.press(0);
        auto& info = *Logic::find<BookInfoLogic>();
        QTRY_COMPARE(info.toc()->rowCount(), 120);
        picture("book");
        QVERIFY(!info.isOnShelf());
        info.toggleShelf();
        QTRY_VERIFY(info.isOnShelf());
        picture("book_shelf");
    }

private:
    Task<> addSources()
    {
        QList<BookSourceFields> sources;
        for (const auto& site : m_sites)
            sources.append(site->source());
        co_await Dbm::bookSource().upsertAll(sources);
    }
    // For developers to look at: in the build folder, under tests/pictures.
    void picture(const QString& name)
    {
        if (!qEnvironmentVariableIsSet("READER_PICTURES"))
            return;
        QQuickView& window = m_app->window();
        const QDir folder(QCoreApplication::applicationDirPath() + "/pictures");
        folder.mkpath(".");
        for (const QSize size : {QSize(375, 667), QSize(1024, 768)}) {
            window.resize(size);
            for (const ThemeMode mode : {ThemeMode::light, ThemeMode::dark}) {
                PrefsSystem::themeMode.set(mode);
                QTest::qWait(350);
                window.grabWindow().save(
                    folder.filePath(QStringLiteral("%1-%2-%3.png").arg(name).arg(size.width()).arg(int(mode))));
            }
        }
    }

    std::vector<std::unique_ptr<BookSite>> m_sites;
    std::unique_ptr<ReaderApp> m_app;
};

int main(int argc, char** argv)
{
    printMessage = qInstallMessageHandler(collectWarnings);
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    SearchTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "search_test.moc"

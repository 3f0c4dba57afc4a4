// Opens every page of the program over a small library, in both schemes and at two sizes. Its pictures lie in the build
// folder, under tests/pictures.
#include "model/book.h"
#include "settings/prefs_system.h"
#include "support/program.h"
#include "support/quick_motion.h"
#include "support/sample_library.h"
#include "support/sample_sites.h"
#include "support/sample_user.h"
#include "support/settle.h"
#include "support/tiny_texts.h"
#include "support/web_test_main.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/navigator_view.h"
#include "ui/navigation/routes.h"
#include "ui/window/reader_app.h"

#include <QTest>

using namespace reader;

namespace {

// What views complain about.
QStringList warnings;
// The handler that was in place before; collectWarnings hands each message on to it, so nothing
// vanishes from the output.
QtMessageHandler printMessage = nullptr;

void collectWarnings(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    // Only messages that name a QML file are held against a page; other warnings are just printed.
    if (type != QtInfoMsg && type != QtDebugMsg && message.contains(QLatin1String(".qml:")))
        warnings.append(message);
    printMessage(type, context, message);
}

// Several pages show a book.
QVariant argumentOf(const QString& route)
{
    // Routes outside this list, the unknown one included, are opened with an invalid QVariant.
    static const QStringList ofBooks {"/book", "/change", "/read3rd", "/speech", "/mine/readBook"};
    if (!ofBooks.contains(route))
        return {};
    BookFields book;
    book.bookUrl = QStringLiteral("https://a.b/1");
    book.name = QStringLiteral("三体");
    book.author = QStringLiteral("刘慈欣");
    return QVariant::fromValue(std::make_shared<Book>(book));
}

}

// One window serves the whole walk, and the sample data is laid out once. Each row therefore has
// to close its page again, or the next would start on top of it.
class WalkTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The lines below delete the program's data folder. A failure here leaves the function
        // before that, so a real home isn't emptied.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        startProgram();
        QDir(Folder::data().directory()).removeRecursively();
        await(fillSampleLibrary(30));
        await(fillSampleReading(400));
        await(fillSampleSites());
        signInSampleUser();
        m_pictures.mkpath(QStringLiteral("."));

        // After the test framework's own, which keeps messages to itself.
        printMessage = qInstallMessageHandler(collectWarnings);
        m_app = std::make_unique<ReaderApp>();
        m_app->window().show();
        QVERIFY(QTest::qWaitForWindowExposed(&m_app->window()));
    }
    void cleanupTestCase() { m_app.reset(); }

    // The rows come from the program's own list of routes, so a new route is walked without a
    // change here.
    void pages_data()
    {
        QTest::addColumn<QString>("route");
        for (const QString& name : routes::names())
            QTest::newRow(qPrintable(name)) << name;
        QTest::newRow("an unknown name") << QStringLiteral("/there/is?no=such%20page");
    }
    void pages()
    {
        QFETCH(QString, route);
        warnings.clear();
        // The leading slash goes and the others become underscores: /mine/readBook gives
        // mine_readBook, a plain file name rather than a subfolder.
        const QString picture = m_pictures.filePath(RouteName::path(route).mid(1).replace(QLatin1Char('/'), QLatin1Char('_')));

        QQuickView& window = m_app->window();
        QStringList tiny;
        Navigator::shared().open(route, argumentOf(route));
        for (const QSize size : {QSize(375, 667), QSize(1024, 768)}) {
            window.resize(size);
            for (const ThemeMode mode : {ThemeMode::light, ThemeMode::dark}) {
                PrefsSystem::themeMode.set(mode);
                settle(window, 500);
                // Collected over two sizes and two schemes and judged only after the loops, so a
                // page with tiny texts still gets all four pictures.
                tiny += tinyTexts(*window.contentItem());
                window.grabWindow().save(QStringLiteral("%1-%2-%3.png").arg(picture).arg(size.width()).arg(enumName(mode)));
            }
        }
        Navigator::shared().close();
        // One child is the first page alone. It is waited for, as a closed page may take a while
        // to go.
        QTRY_COMPARE(window.rootObject()->findChild<NavigatorView*>()->childItems().size(), 1);
        QCOMPARE(warnings, QStringList());
        QCOMPARE(tiny, QStringList());
    }

private:
    // Declared before m_app, so it is made earlier and outlives the window.
    const QuickMotion m_motion;
    std::unique_ptr<ReaderApp> m_app;
    // applicationDirPath needs the application object, which must therefore exist before the test
    // object is made.
    const QDir m_pictures {QCoreApplication::applicationDirPath() + QStringLiteral("/pictures")};
};

int main(int argc, char** argv) { return runWebTest<WalkTest>(argc, argv); }

#include "walk_test.moc"

// Every panel over every kind of page. It leaves its pictures in the build folder: tests/pictures/panel_*.
#include "reading_screen.h"
#include "settings/folder.h"
#include "support/quick_motion.h"
#include "support/tiny_texts.h"

#include <QApplication>

using namespace reader;

namespace {

// Walks the reader's panels through two window sizes and three page colours, saves a picture of
// each combination, and fails on QML warnings or tiny texts. The setup opens one stored book, and
// the rows share that screen and reader, so a setting made by one row is still there in the next.
// A message handler gathers warnings in a shared list, which a row empties at its start and
// compares at its end. The handler installed before is kept here, so that messages still get
// printed.
QtMessageHandler printMessage = nullptr;
QStringList warnings;

// Warnings about QML files in the resources name them by their qrc: address; others don't count.
// Every message goes on to the former handler.
void collectWarnings(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    if (type == QtWarningMsg && message.contains(u"qrc:"))
        warnings.append(message);
    printMessage(type, context, message);
}

// As wide as it is high.
void savePicture(const QString& name)
{
    QImage picture(300, 300, QImage::Format_RGB32);
    picture.fill(QColor(0x88, 0xAA, 0x99));
    picture.save(Folder::image().filePath(name));
}

}

class PanelViewsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_screen = std::make_unique<ReadingScreen>();
        printMessage = qInstallMessageHandler(collectWarnings);
        m_pictures.mkpath(QStringLiteral("."));
        QDir().mkpath(Folder::image().directory());
        // QImage::save makes no folder itself, so the path above has to exist first.
        savePicture(u"纸.png"_qs);
        savePicture(u"绢.png"_qs);
        QDir().mkpath(Folder::font().directory());
        // QFile::copy doesn't overwrite: a font from an earlier run stays.
        QFile::copy(u"/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf"_qs, Folder::font().filePath(u"DejaVu.ttf"_qs));
        PrefsReadLayout::flip.set(FlipMode::direct);
        const QString text
            = u"第一章 说书人\n"_qs + u"　　夜已经很深了，雨还没有停。“先生，后来呢？”孩子们都不肯走。\n"_qs.repeated(60);
        m_reader = m_screen->open(ReadingScreen::stored(u"https://127.0.0.1:1/b"_qs, {text, text}), {{u"index"_qs, u"0"_qs}});
        // The rows need a page that is already laid out, which shows in its columns.
        QTRY_VERIFY(m_reader->curPage().columns);
    }
    void cleanupTestCase() { m_screen.reset(); }

    void views_data()
    {
        QTest::addColumn<int>("panel");
        QTest::addColumn<QString>("section");
        QTest::addColumn<QString>("attribute");
        QTest::addColumn<bool>("basic");
        using Panel = Read3rdPanel;
        // A row with a section is opened through the theme editor, and its panel number is then
        // only what the test expects to see. The others are opened by that number.
        const auto row
            = [](const char* name, int panel, const char* section = "", const char* attribute = "", bool basic = false) {
                  QTest::newRow(name) << panel << QString(section) << QString(attribute) << basic;
              };
        row("light", Panel::Light);
        row("layout", Panel::Layout);
        row("layout_basic", Panel::Layout, "", "", true);
        row("typography", Panel::BasicLayout, "", "", true);
        row("themes", Panel::ThemeList);
        row("editor", Panel::ThemeEdit);
        row("font", Panel::Font, "global", "fontFamily");
        row("image", Panel::Image, "global", "backgroundImage");
        row("color", Panel::Color, "global", "backgroundColor");
        row("flip", Panel::Flip);
        row("wake", Panel::WakeLock);
        row("tap", Panel::TapArea);
    }
    void views()
    {
        QFETCH(int, panel);
        QFETCH(QString, section);
        QFETCH(QString, attribute);
        QFETCH(bool, basic);
        warnings.clear();
        QStringList tiny;
        // Set in each row, since the former row's value would stay: false just for layout_basic
        // and typography.
        PrefsReadControl::reader3rd.set(!basic);
        QTest::qWait(200);
        for (const QSize size : {QSize(375, 667), QSize(1600, 900)}) {
            m_screen->window().resize(size);
            QTest::qWait(400);
            if (!section.isEmpty())
                m_reader->themeEditor.edit(section, attribute);
            else
                m_reader->panel.show(panel);
            for (const auto& [mode, page, text] : {std::tuple(ThemeMode::light, "#FFFFFF", "#222222"),
                     {ThemeMode::dark, "#000000", "#BBBBBB"}, {ThemeMode::light, "#FF0000", "#FFFFFF"}}) {
                PrefsSystem::themeMode.set(mode);
                // Both sections get the same colours, so that it doesn't matter which one the mode
                // uses.
                for (const QString& global : {u"global"_qs, u"darkGlobal"_qs}) {
                    m_reader->themeEditor.set(global, u"backgroundColor"_qs, QString(page));
                    m_reader->themeEditor.set(global, u"color"_qs, QString(text));
                }
                // The panel takes its colours from those of the page when they rest.
                QTest::qWait(400);
                settle(m_screen->window(), 1500);
                QCOMPARE(m_reader->panel.shownIndex(), panel);
                tiny += tinyTexts(*m_screen->window().contentItem());
                // page + 1 skips the # of the colour: the first picture of the row "light" is
                // panel_light-375-FFFFFF.png.
                const QString file = u"panel_%1-%2-%3.png"_qs.arg(QTest::currentDataTag()).arg(size.width()).arg(page + 1);
                m_screen->window().grabWindow().save(m_pictures.filePath(file));
            }
            m_reader->panel.home();
            settle(m_screen->window(), 1500);
        }
        // Compared after the loops, so that a warning or a tiny text doesn't keep later pictures
        // from being saved.
        QCOMPARE(warnings, QStringList());
        QCOMPARE(tiny, QStringList());
    }

private:
    const QuickMotion m_motion;
    std::unique_ptr<ReadingScreen> m_screen;
    Reader3rdLogic* m_reader = nullptr;
    // applicationDirPath() needs the application object, so main makes that before the test.
    const QDir m_pictures {QCoreApplication::applicationDirPath() + QStringLiteral("/pictures")};
};

int main(int argc, char** argv)
{
    // Has to be set before Qt Quick makes its first window. The software backend draws without a
    // GPU.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    PanelViewsTest test;
    // The number of failures becomes the exit code: 0 when all pass.
    return QTest::qExec(&test, argc, argv);
}

#include "panel_views_test.moc"

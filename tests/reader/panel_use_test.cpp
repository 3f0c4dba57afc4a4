// The panels as a reader uses them: what one changes, one sees, and finds again.
#include "reader/theme/theme_files.h"
#include "reading_screen.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "support/fake_screen.h"
#include "ui/navigation/qml_navigator.h"
#include "ui/view_window.h"
#include "ui/window/last_tasks.h"

#include <QDir>
#include <QTemporaryDir>

using namespace reader;

namespace {

constexpr QSize kSize(800, 700);
const QString kFont = u"自己的.ttf"_qs;
const QString kPicture = u"纸.png"_qs;

// Each paragraph with a number of its own.
QString textOf(int chapter)
{
    QString text;
    // Sixty paragraphs make several pages even in a window of 800 by 700, and the speech quoted in
    // each gives the talk style something to colour.
    for (int i = 1; i <= 60; ++i)
        text += u"第%1回之%2：却说那人听了，点头不语。半晌方道：“你既来了，便是有缘；且坐下吃杯茶。”\n"_qs.arg(chapter).arg(i);
    return text;
}

void makeFiles()
{
    QDir().mkpath(Folder::font().directory());
    QDir().mkpath(Folder::image().directory());
    // QFile::copy doesn't overwrite: a font left from an earlier run stays as it is. The source
    // must be installed, or the cases with kFont have no font to show.
    QFile::copy(u"/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf"_qs, Folder::font().filePath(kFont));
    QImage picture(64, 64, QImage::Format_RGB32);
    picture.fill(QColor(0x99, 0xBB, 0xAA));
    picture.save(Folder::image().filePath(kPicture));
}

}

// One reader stays open through all cases, on a book with two chapters. cleanup() closes the
// panels and restores the default theme but not the page, so a case that turns pages goes back to
// the first one itself.
class PanelUseTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_screen = std::make_unique<ReadingScreen>(kSize);
        makeFiles();
        // The preferences are set before the book is opened, so the first layout already follows
        // them. The talk row of preview() needs the highlighting to be on.
        PrefsReadLayout::flip.set(FlipMode::direct);
        PrefsReadLayout::highlightTalk.set(true);
        PrefsReadControl::reader3rd.set(true);
        PrefsSystem::themeMode.set(ThemeMode::light);
        m_reader = m_screen->open(
            ReadingScreen::stored(u"https://127.0.0.1:1/b"_qs, {textOf(1), textOf(2)}), {{u"index"_qs, u"0"_qs}});
        QTRY_VERIFY(m_reader->curPage().columns);
        QTRY_COMPARE(m_reader->theme.current()->id(), u"default"_qs);
    }
    void cleanupTestCase() { m_screen.reset(); }
    void cleanup()
    {
        m_reader->panel.home();
        // The change isn't immediate, and the reset below takes whichever theme is current.
        // Without the wait between them, the theme of the case just run could be reset instead of
        // the default one.
        m_reader->theme.changeTheme(u"default"_qs);
        QTRY_COMPARE(m_reader->theme.current()->id(), u"default"_qs);
        m_reader->theme.resetTheme(m_reader->theme.current());
        m_reader->panel.show(Read3rdPanel::Menu);
        m_reader->panel.home();
        rest();
    }

    // The text behind the open panel stands as it does when the panel is closed.
    void preview_data()
    {
        QTest::addColumn<QString>("section");
        QTest::addColumn<QString>("key");
        QTest::addColumn<QVariant>("value");
        const auto row = [](const char* section, const char* key, const QVariant& value) {
            QTest::addRow("%s %s", section, key) << QString(section) << QString(key) << value;
        };
        row("global", "columns", 2.0);
        row("global", "paddingLeft", 90.0);
        row("global", "paddingTop", 70.0);
        row("global", "lineSpacing", 30.0);
        row("global", "letterSpacing", 4.0);
        row("global", "fontFamily", kFont);
        row("global", "backgroundImage", kPicture);
        row("global", "backgroundColor", QColor(Qt::red));
        row("status", "paddingTop", 40.0);
        row("title", "textAlign", "left");
        row("title", "fontSize", 60.0);
        row("title", "marginBottom", 80.0);
        row("content", "fontSize", 33.0);
        row("content", "fontWeight", 9.0);
        row("content", "textAlign", "right");
        row("content", "textDecorationLine", "underline");
        row("content", "textIndent", 5.0);
        row("content", "marginTop", 20.0);
        row("talk", "color", QColor(Qt::blue));
        row("firstContent", "backgroundImage", kPicture);
    }
    // Grabs the page three times. The second grab must differ from the first, or a change without
    // effect would pass; the third must equal the second pixel by pixel, so what shows behind the
    // panel is the final page.
    void preview()
    {
        QFETCH(QString, section);
        QFETCH(QString, key);
        QFETCH(QVariant, value);
        const QImage before = pageAbovePanels();
        m_reader->panel.show(Read3rdPanel::ThemeEdit);
        if (key == u"fontFamily") {
            // choose() takes only a value, so edit() first says which attribute it is for. The
            // value may arrive later, hence the wait.
            m_reader->themeEditor.edit(section, key);
            m_reader->themeEditor.choose(value.toString());
            QTRY_COMPARE(m_reader->themeEditor.value(), value);
        } else {
            // A fixed number of columns shows only while the automatic choice is off.
            if (key == u"columns")
                m_reader->themeEditor.set(section, u"autoColumn"_qs, false);
            m_reader->themeEditor.set(section, key, value);
        }
        rest();
        const QImage open = pageAbovePanels();
        QVERIFY(open != before);
        m_reader->panel.home();
        rest();
        const QImage closed = pageAbovePanels();
        if (open != closed) {
            open.save(QCoreApplication::applicationDirPath() + "/open.png");
            closed.save(QCoreApplication::applicationDirPath() + "/closed.png");
        }
        QVERIFY(open == closed);
    }

    // In the middle of a chapter, however much changes and by whichever way the panel closes.
    void placeStays_data()
    {
        QTest::addColumn<QString>("button");
        QTest::addColumn<int>("times");
        QTest::addColumn<int>("size");
        // The default size is 20 and each press changes it by 1: 20 + 12 is 32 here, and 20 - 8 is
        // 12 in the next row.
        QTest::newRow("larger") << "A+" << 12 << 32;
        QTest::newRow("smaller") << "A-" << 8 << 12;
    }
    void placeStays()
    {
        QFETCH(QString, button);
        QFETCH(int, times);
        for (int page = 1; page <= 2; ++page) {
            m_screen->type(Qt::Key_Right);
            QTRY_COMPARE(m_reader->curPage().pageIdx, page);
            rest();
        }
        // The offset of the first character in view. It must not be 0, as the start of the text is
        // on the first page in any layout and would prove nothing.
        const qint64 first = m_reader->curPage().start;
        QVERIFY(first > 0);
        // The menu lies under the layout panel, so back() would lead to it. The click on the page
        // further down must close both at once.
        m_reader->panel.show(Read3rdPanel::Menu);
        m_reader->panel.show(Read3rdPanel::Layout);
        rest();
        for (int i = 0; i < times; ++i)
            press("text", button);
        QTEST(int(m_reader->theme.current()->number(u"content"_qs, "fontSize", 0)), "size");
        m_screen->click({400, 200});
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::None);
        rest();
        QVERIFY(m_reader->curPage().start <= first && first < m_reader->curPage().end);
        // Puts the reader back to the chapter's start for the cases that follow; setTiles() then
        // makes the pages in view follow the new place.
        m_reader->place.set(m_reader->curPage().chUrl, 0);
        m_reader->content.setTiles();
    }

    // A tile chooses its theme; in the edit mode it moves to the other group.
    void themes()
    {
        m_reader->panel.show(Read3rdPanel::ThemeList);
        rest();
        pressTile("eye");
        QTRY_COMPARE(m_reader->theme.current()->id(), u"eye"_qs);
        QCOMPARE(PrefsReadLayout::theme(), u"eye"_qs);
        press("label", Trans::tr("common_edit"));
        // In the edit mode the same press no longer chooses the theme but turns its pin: off here
        // and on again below, so it ends as it was.
        pressTile("eye");
        QVERIFY(!m_reader->theme.current()->isPinned());
        pressTile("eye");
        QVERIFY(m_reader->theme.current()->isPinned());
        // Also where none is pinned.
        for (const bool isExclusive : {true, false}) {
            press("text", Trans::tr("theme_more_exclusive"));
            QCOMPARE(m_reader->theme.isExclusive(), isExclusive);
            for (const ReaderThemePtr& theme : m_reader->theme.themes())
                m_reader->theme.togglePinTheme(theme);
            rest();
        }
        // The mode ends with the panels.
        m_reader->panel.home();
        QVERIFY(!m_reader->themeEditor.property("editsList").toBool());
    }

    // The field has the keyboard while one types, and the pages get it back.
    void renaming()
    {
        m_reader->panel.show(Read3rdPanel::ThemeList);
        m_reader->theme.addTheme();
        rest();
        QVERIFY(m_reader->themeEditor.name().endsWith(u"_copy"));
        // The letters go to the window one by one, and so to whichever item has the focus. This
        // fails if the click on the name doesn't give it to the field.
        const auto rename = [&](const char* name) {
            press("text", m_reader->themeEditor.name());
            for (const char* letter = name; *letter; ++letter)
                QTest::keyClick(&m_screen->window(), *letter);
            m_screen->type(Qt::Key_Return);
        };
        rename("night train");
        QCOMPARE(m_reader->themeEditor.name(), u"night train"_qs);
        press("text", m_reader->themeEditor.name());
        // The name is selected as a whole when editing starts: typing replaced it above, and here
        // one Delete empties the field. An empty name isn't taken, so the old one must stay.
        m_screen->type(Qt::Key_Delete);
        m_screen->type(Qt::Key_Return);
        QCOMPARE(m_reader->themeEditor.name(), u"night train"_qs);
        m_screen->type(Qt::Key_Escape);
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::None);
        m_screen->type(Qt::Key_Right);
        QTRY_COMPARE(m_reader->curPage().pageIdx, 1);
        rest();
        m_screen->type(Qt::Key_Left);
        QTRY_COMPARE(m_reader->curPage().pageIdx, 0);
        m_reader->theme.removeTheme(m_reader->theme.themes().last());
    }

    void layoutView()
    {
        m_reader->panel.show(Read3rdPanel::BasicLayout);
        rest();
        press("text", Trans::tr("pref_read_layout_compact"));
        QCOMPARE(m_reader->panel.panel(), Read3rdPanel::BasicLayout);
        const QQuickItem* heading = find("text", Trans::tr("pref_read_layout_spacing"));
        QVERIFY(heading);
        // A press beside the controls closes the view, while the press on a button above left it
        // open. The point lies 60 to the right of the heading's end, at half its height.
        m_screen->click(heading->mapToScene({heading->width() + 60, heading->height() / 2}).toPoint());
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::None);
    }

    void whatFloatsOverThePageMakesRoomForPanels()
    {
        const QmlNavigator navigator;
        m_reader->panel.home();
        QVERIFY(navigator.isBare());
        m_reader->panel.show(Read3rdPanel::Menu);
        // The menu alone still counts as bare; the layout panel over it does not.
        QVERIFY(navigator.isBare());
        m_reader->panel.show(Read3rdPanel::Layout);
        QVERIFY(!navigator.isBare());
        m_reader->panel.home();
        QVERIFY(navigator.isBare());
    }

    void volumeKeys()
    {
        const qint64 page = m_reader->curPage().pageIdx;
        PrefsReadControl::volumeTurn.set(true);
        m_screen->type(Qt::Key_VolumeDown);
        QTRY_COMPARE(m_reader->curPage().pageIdx, page + 1);
        rest();
        m_screen->type(Qt::Key_VolumeUp);
        QTRY_COMPARE(m_reader->curPage().pageIdx, page);
        rest();
        PrefsReadControl::volumeTurn.set(false);
        // Switched off, the key must do nothing. There is no change to wait for, so a turn gets
        // its time in rest() before the page is compared once.
        m_screen->type(Qt::Key_VolumeDown);
        rest();
        QCOMPARE(m_reader->curPage().pageIdx, page);
    }

    // With its own font and picture, in a folder that has neither.
    void sharedTheme()
    {
        m_reader->themeEditor.edit(u"global"_qs, u"fontFamily"_qs);
        m_reader->themeEditor.choose(kFont);
        QTRY_COMPARE(m_reader->themeEditor.value(), kFont);
        m_reader->themeEditor.set(u"global"_qs, u"backgroundImage"_qs, kPicture);
        m_reader->themeEditor.set(u"content"_qs, u"fontSize"_qs, 27.0);
        m_reader->panel.home();
        rest();
        // This is what the imported theme must match at the end. The strip with the clock is left
        // out, as the time may differ between two grabs.
        const QImage own = pageWithoutClock();

        const QTemporaryDir folder;
        FakeScreen& screen = FakeScreen::install();
        screen.target = folder.filePath(u"mine.theme"_qs);
        await(Read3rdTheme::shareTheme(m_reader->theme.current()));
        // The current theme gives up the font and the picture before the folders are deleted, and
        // flush() has waiting theme files written first, so that none appears afterwards.
        m_reader->theme.resetTheme(m_reader->theme.current());
        await(ThemeFiles::shared().flush());
        // With the folders gone, the font and the picture can only come from the shared file.
        // Later cases set kPicture again, so they rely on the import bringing it back under its
        // name.
        for (const Folder& each : {Folder::theme(), Folder::font(), Folder::image()})
            QVERIFY(QDir(each.directory()).removeRecursively());
        const qsizetype known = m_reader->theme.themes().size();
        await(FileImport::dealFiles({screen.target}, false, false));
        QTRY_COMPARE(m_reader->theme.themes().size(), known + 1);
        rest();
        // An import adds the theme without choosing it. If the page were equal already, the last
        // check would prove nothing.
        QVERIFY(pageWithoutClock() != own);
        m_reader->theme.changeTheme(m_reader->theme.themes().last());
        rest();
        QVERIFY(pageWithoutClock() == own);
    }

    // The window is closed while a new theme is edited.
    void lastTheme()
    {
        m_reader->theme.addTheme();
        await(LastTasks::run());
        QCOMPARE(PrefsReadLayout::theme(), m_reader->theme.themes().last()->id());
        m_reader->theme.removeTheme(m_reader->theme.themes().last());
    }

    // A file may say anything; the panels put it right.
    void wildTheme()
    {
        QFile file(Folder::theme().filePath(u"wild.json"_qs));
        QVERIFY(file.open(QIODevice::WriteOnly));
        // Numbers far beyond any page, a word and a number for colours, a path that leads out of
        // the folder and a font that isn't there. The theme must still load, and its layout must
        // come to an end.
        file.write(R"({"id": "wild", "name": "wild",
            "global": {"attributes": {"columns": 1e6, "autoColumn": false, "paddingLeft": 1e300, "paddingTop": 1e300,
                "color": "no colour", "backgroundColor": 7, "backgroundImage": "../../x.png", "fontFamily": "no.ttf"}},
            "status": {"attributes": {"paddingTop": 1e9}},
            "content": {"attributes": {"fontSize": 1e300, "letterSpacing": 1e300, "textAlign": "start"}}})");
        file.close();
        await(m_reader->theme.loadThemes());
        m_reader->theme.changeTheme(u"wild"_qs);
        QTRY_COMPARE(m_reader->theme.current()->id(), u"wild"_qs);
        rest();
        m_reader->panel.show(Read3rdPanel::Layout);
        rest();
        press("text", "A-");
        // One step below 400: that is what the button takes the size of 1e300 for.
        QCOMPARE(m_reader->theme.current()->number(u"content"_qs, "fontSize"), 399);
        press("text", Trans::tr("theme_common_edit"));
        rest();
        const QQuickItem* row = find("title", Trans::tr("theme_attr_paddingLeft"));
        QVERIFY(row);
        // The button for less is hit by its place, 84 from the row's right edge. 999 is one step
        // below 1000, which the padding of 1e300 counts as.
        m_screen->click(row->mapToScene({row->width() - 84, row->height() / 2}).toPoint());
        QCOMPARE(m_reader->theme.current()->number(u"global"_qs, "paddingLeft"), 999);
        press("text", Trans::tr("theme_edit_compact"));
        QCOMPARE(m_reader->theme.current()->number(u"global"_qs, "paddingLeft"), 12);
        FakeScreen::install().answer = 1;
        press("text", Trans::tr("theme_edit_delete"));
        QTRY_COMPARE(m_reader->theme.current()->id(), u"default"_qs);
    }

    // Its name stays the same, and the pages show the new one.
    void replacedPicture()
    {
        m_reader->themeEditor.set(u"global"_qs, u"backgroundImage"_qs, kPicture);
        m_reader->panel.home();
        rest();
        const QTemporaryDir folder;
        QImage picture(64, 64, QImage::Format_RGB32);
        picture.fill(Qt::blue);
        QVERIFY(picture.save(folder.filePath(kPicture)));
        // As a net disk does.
        const QString own = Folder::image().filePath(kPicture);
        // Removed first because QFile::copy doesn't overwrite. The theme still names the same file
        // afterwards, so it is the event below that tells of the new picture.
        QVERIFY(QFile::remove(own) && QFile::copy(folder.filePath(kPicture), own));
        Event::bus().fire(FileEvent {own, ImportType::image});
        rest();
        // So near the left edge there is background and no text. The blue also differs from the
        // colour that makeFiles() gave the picture.
        QCOMPARE(m_screen->window().grabWindow().pixelColor(3, 300), QColor(Qt::blue));
    }

    // The light text of the night isn't laid on them.
    void picturesOfTheDay()
    {
        m_reader->themeEditor.set(u"global"_qs, u"backgroundImage"_qs, kPicture);
        m_reader->themeEditor.set(u"firstContent"_qs, u"backgroundImage"_qs, kPicture);
        // Asks the frame which picture belongs to a page and compares file names, so nothing has
        // to be grabbed. Where there is no picture, the name is empty.
        const auto pictures = [&] {
            const auto pictureOf
                = [&](qint64 page) { return QFileInfo(m_reader->frame.decorationOf(false, page).image).fileName(); };
            return QStringList {pictureOf(0), pictureOf(1)};
        };
        QCOMPARE(pictures(), QStringList({kPicture, kPicture}));
        m_reader->theme.changeThemeMode(ThemeMode::dark);
        QTRY_VERIFY(m_reader->theme.isDark());
        QCOMPARE(pictures(), QStringList({QString(), QString()}));
        // In the dark this one setting serves both pages, while the two made for the light stay
        // unused.
        m_reader->themeEditor.set(u"darkGlobal"_qs, u"backgroundImage"_qs, kPicture);
        QCOMPARE(pictures(), QStringList({kPicture, kPicture}));
        m_reader->theme.changeThemeMode(ThemeMode::light);
        QTRY_VERIFY(!m_reader->theme.isDark());
    }

private:
    QQuickItem* find(const char* property, const QVariant& value)
    {
        return findShown(m_screen->contentItem(), [&](const QQuickItem* item) { return item->property(property) == value; });
    }
    // Hidden panels may have the same.
    static QQuickItem* findShown(QQuickItem* root, const std::function<bool(const QQuickItem*)>& isIt)
    {
        // A hidden item takes its whole subtree out of the search. The rest is searched depth
        // first, an item before its children, so the outermost match on a branch is the one found.
        if (!root->isVisible())
            return nullptr;
        if (isIt(root))
            return root;
        for (QQuickItem* child : root->childItems()) {
            if (QQuickItem* found = findShown(child, isIt))
                return found;
        }
        return nullptr;
    }
    void press(const QQuickItem* item)
    {
        // QVERIFY returns only from this helper: the case is marked as failed but runs on.
        QVERIFY(item);
        m_screen->click(ViewWindow::centre(item));
        settle(m_screen->window());
    }
    void press(const char* property, const QVariant& value)
    {
        const QQuickItem* item = find(property, value);
        if (!item)
            qWarning() << "no" << value;
        press(item);
    }
    // A tile is known by the id in its look map. Items without one give an empty map and don't
    // match.
    void pressTile(const QString& theme)
    {
        press(findShown(m_screen->contentItem(),
            [&](const QQuickItem* item) { return item->property("look").toMap().value(u"id"_qs) == theme; }));
    }
    // Timers of some 300 ms follow a change.
    void rest()
    {
        // Longer than those timers, so what they set off has begun before the window is left to
        // settle.
        QTest::qWait(400);
        settle(m_screen->window());
    }
    QImage pageWithoutClock() { return m_screen->window().grabWindow().copy(0, 0, kSize.width(), kSize.height() - 40); }
    // int(0.4 * 700) - 12 leaves the top 268 rows, which are compared while a panel is open below
    // them.
    QImage pageAbovePanels() { return m_screen->window().grabWindow().copy(0, 0, kSize.width(), int(0.4 * kSize.height()) - 12); }

    std::unique_ptr<ReadingScreen> m_screen;
    // Not owned here. It stays valid from case to case because none of them leaves the reader.
    Reader3rdLogic* m_reader = nullptr;
};

QTEST_MAIN(PanelUseTest)
#include "panel_use_test.moc"

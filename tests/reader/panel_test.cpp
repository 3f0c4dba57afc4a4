/*
 * Checks the history of the reader's panels, the choice of a way of turning, the countdown of the
 * wake lock and the menu's slider, without a reading screen. Each case makes a Reader3rdLogic of
 * its own, acts directly on its parts and reads the result at once, so nothing has to be waited
 * for. What the cases share is the preferences, which are loaded before the first of them and
 * aren't put back, so slider() sets the one it depends on.
 */
#include "reader/reader3rd_logic.h"
#include "settings/folder.h"
#include "settings/prefs_read_control.h"
#include "support/outcome.h"

#include <QTest>

using namespace reader;

class PanelTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        FsEntities::initDirs();
        await(Prefs::setup());
    }

    // The open panel again, and back, lead to the one before; a panel that is passed on the way forgets those after it.
    void history_data()
    {
        QTest::addColumn<QList<int>>("shown");
        QTest::addColumn<int>("now");
        QTest::addColumn<int>("after");
        using Panels = QList<int>;
        constexpr int none = Read3rdPanel::None, menu = Read3rdPanel::Menu, toc = Read3rdPanel::Toc;
        QTest::newRow("one") << Panels {menu} << menu << none;
        QTest::newRow("one over the other") << Panels {menu, toc} << toc << menu;
        // Showing the panel that is open closes it, which brings the menu back; back() then closes
        // that too.
        QTest::newRow("the open one") << Panels {menu, toc, toc} << menu << none;
        // Returning to the menu drops the contents from the history, so back() doesn't lead to
        // them.
        QTest::newRow("an earlier one") << Panels {menu, toc, menu} << menu << none;
        QTest::newRow("closed between") << Panels {menu, none, toc} << toc << none;
        QTest::newRow("nothing open") << Panels {none} << none << none;
    }
    void history()
    {
        QFETCH(QList<int>, shown);
        Reader3rdLogic reader;
        for (const int panel : shown)
            reader.panel.show(panel);
        QTEST(reader.panel.shownIndex(), "now");
        reader.panel.back();
        QTEST(reader.panel.shownIndex(), "after");
    }

    // Books of pictures or sound can't be drawn by every way of turning.
    void flipModes()
    {
        Reader3rdLogic reader;
        reader.panel.changeFlip(FlipMode::scroll);
        QCOMPARE(reader.flip.way().mode, FlipMode::scroll);
        reader.book()->type = 2;
        // The same request gave scroll above; with type 2 it ends in cover, while pan below is
        // taken as asked.
        reader.panel.changeFlip(FlipMode::scroll, false);
        QCOMPARE(reader.flip.way().mode, FlipMode::cover);
        reader.panel.changeFlip(FlipMode::pan);
        QCOMPARE(reader.flip.way().mode, FlipMode::pan);
    }

    // From the last use of the reader on; once it has run out, nothing starts it again.
    void wakeLock()
    {
        Reader3rdLogic reader;
        Read3rdWake& wake = reader.wake;
        // Only the events that reach the followed object count, so a plain QObject will do.
        // sendEvent() delivers at once, and the seconds can be read right after it.
        QObject window;
        wake.follow(&window);
        const auto use = [&] {
            QEvent press(QEvent::Wheel);
            QCoreApplication::sendEvent(&window, &press);
        };
        // Only whole minutes count: 1.9 becomes 1, which is stored as 60 seconds.
        wake.changeMinutes(1.9);
        QCOMPARE(PrefsReadControl::wakelockTime(), 60);
        QCOMPARE(wake.brief(), "01:00");
        wake.tick();
        QCOMPARE(wake.brief(), "00:59");
        use();
        QCOMPARE(wake.seconds(), 60);
        // Ten ticks more than there are seconds: the countdown must stop at 0 and not reach -10.
        for (int i = 0; i < 70; ++i)
            wake.tick();
        QCOMPARE(wake.seconds(), 0);
        use();
        QCOMPARE(wake.seconds(), 0);
        QVERIFY(wake.detail().contains("read_wakelock_timingEnd"));
        // A negative time isn't counted down: -1 minute gives -60 seconds, and a tick leaves it
        // there.
        wake.changeMinutes(-1);
        wake.tick();
        QCOMPARE(wake.seconds(), -60);
    }

    // What the menu's slider shows for the page in view, and for where it is dragged.
    void slider_data()
    {
        QTest::addColumn<bool>("pages");
        QTest::addColumn<int>("chapter");
        QTest::addColumn<int>("value");
        QTest::addColumn<double>("dragged");
        QTest::addColumn<QString>("title");
        QTest::addColumn<bool>("hasPrev");
        QTest::addColumn<bool>("hasNext");
        // The slider counts from 1, so page index 2 shows as 3, and a dragged 7.9 is cut to 7. By
        // chapters, index 1 shows as 2. The covers lie outside the list, at -1 and 3, and are held
        // to its ends, 1 and 3.
        QTest::newRow("pages") << true << 1 << 3 << 7.9 << "7/8" << true << true;
        QTest::newRow("chapters") << false << 1 << 2 << 3.5 << "third" << true << true;
        QTest::newRow("front cover") << false << -1 << 1 << 1.0 << "first" << false << true;
        QTest::newRow("back cover") << false << 3 << 3 << 1.0 << "first" << true << false;
    }
    void slider()
    {
        QFETCH(bool, pages);
        QFETCH(int, chapter);
        QFETCH(double, dragged);
        PrefsReadControl::slidePage.set(pages);
        Reader3rdLogic reader;
        for (const char* title : {"first", "second", "third"}) {
            reader.book()->chapters.append(std::make_shared<Chapter>(ChapterFields {.url = title, .title = title}));
            reader.book()->totalChapterNum++;
        }
        ReaderPageData page;
        page.chIdx = chapter;
        page.chTotal = 3;
        page.pageIdx = 2;
        page.pageTotal = 8;
        reader.content.setCurPage(page);
        QTEST(reader.slider.value(), "value");
        QTEST(reader.slider.hasPrevChapter(), "hasPrev");
        QTEST(reader.slider.hasNextChapter(), "hasNext");
        reader.slider.drag(dragged);
        QTEST(reader.slider.title(), "title");
    }
};

QTEST_MAIN(PanelTest)
#include "panel_test.moc"

// Turns the pages of a novel as a reader does, in every way of turning, and looks at the words that are in view.
#include "books/simple_open_cc.h"
#include "reader/flip/wheel_turns.h"
#include "reader/pages/column_painter.h"
#include "reader/reading_screen.h"
#include "screens/book/book_info_logic.h"
#include "settings/prefs_read_layout.h"
#include "settings/trans.h"
#include "ui/view_window.h"

#include <QApplication>
#include <QClipboard>
#include <QSignalSpy>

#include <cmath>

using namespace reader;

namespace {

// The points in the tests are counted for this size: x 750 lies near the right edge, y 580 near
// the lower one.
constexpr QSize kSize(800, 600);

// Chapters long enough for some pages, each paragraph with a number of its own.
QString novel()
{
    QString text;
    for (int chapter = 1; chapter <= 4; ++chapter) {
        // The number in the heading starts at 1, while open() and chIdx count from 0, so chapter 1
        // there begins with 第2章.
        text += u"第%1章 风起\n"_qs.arg(chapter);
        for (int i = 1; i <= 30; ++i)
            text += u"　　第%1回之%2：却说那人听了，点头不语。半晌方道：“你既来了，便是有缘；且坐下吃杯茶，慢慢的说与我听。”\n"_qs
                        .arg(chapter)
                        .arg(i);
    }
    return text;
}

}

// One window and one imported novel serve all tests. Each test gets to its pages through open(),
// which also sets m_logic, and cleanup() closes the reader again. Preferences are not reset
// between tests, so a test has to set those that it depends on, above all the mode and direction
// of turning.
class TurningTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The tests import a book and change its place, so they run only in the home made for
        // tests. Qt Test skips the test functions when initTestCase() fails.
        QVERIFY(FsEntities::documentsPath().contains(u"/tests/home/"));
        m_screen = std::make_unique<ReadingScreen>(kSize);
        // Clicks and pictures need a window that is really shown.
        QVERIFY(QTest::qWaitForWindowExposed(&m_screen->window()));
        m_book = ReadingScreen::importText(u"风起"_qs, novel());
        QVERIFY(m_book);
    }
    // Lets the window go while the application is still running.
    void cleanupTestCase() { m_screen.reset(); }
    // Some tests resize the window and may stop before they set it back.
    void init() { m_screen->window().resize(kSize); }
    void cleanup()
    {
        // Runs after failed tests too. Some tests have left the reader already, and then there is
        // no logic to be found.
        if (Logic::find<Reader3rdLogic>())
            m_screen->leave();
    }

    void everyWayTurnsOnePage_data()
    {
        QTest::addColumn<FlipMode>("mode");
        QTest::addColumn<bool>("vertical");
        // Goes through the enum itself, so a new mode is tested without a new row.
        for (const FlipMode mode : enumValues<FlipMode>())
            QTest::addRow("%s", qPrintable(enumName(mode))) << mode << false;
        QTest::newRow("erase, vertical") << FlipMode::erase << true;
        QTest::newRow("cover, vertical") << FlipMode::cover << true;
    }
    // Turns one page on and back by drag, wheel, key and click. Pages are compared by number and
    // by their first words, so a turn that only counts but shows the old page fails as well.
    void everyWayTurnsOnePage()
    {
        QFETCH(FlipMode, mode);
        QFETCH(bool, vertical);
        PrefsReadLayout::flip.set(mode);
        PrefsReadLayout::flipVertical.set(vertical);
        open(1, 0);
        // Asked of the controller and not taken from the row, so the drag follows the direction
        // that is in force for this mode.
        const bool isUpright = m_logic->flip.isVertical();
        const QPoint near(150, 120), far = isUpright ? QPoint(150, 480) : QPoint(650, 120);

        // Each pair holds a way to go on and its way back: a drag of 500 to the left or 360
        // upwards, one wheel notch, an arrow key, a click near the side.
        const QList<std::pair<std::function<void()>, std::function<void()>>> hands {
            {[&] { m_screen->drag(far, near); }, [&] { m_screen->drag(near, far); }},
            {[&] { m_screen->turnWheel(-120); }, [&] { m_screen->turnWheel(120); }},
            {[&] { m_screen->type(Qt::Key_Right); }, [&] { m_screen->type(Qt::Key_Left); }},
            {[&] { m_screen->click({750, 300}); }, [&] { m_screen->click({50, 300}); }},
        };
        for (const auto& [forwards, backwards] : hands) {
            // The loop binds by reference, so forwards is the very element of hands and its
            // address tells which pair it is: the drag or the wheel. With a copy the addresses
            // would never match.
            const bool isFree = mode == FlipMode::scroll && (&forwards == &hands[0].first || &forwards == &hands[1].first);
            const QString before = words();
            const double place = m_logic->flip.position().page();
            forwards();
            if (isFree) {
                // Scrolling goes as far as the hand, and rests between two pages.
                QTRY_VERIFY(m_logic->flip.position().page() > place);
                QTRY_VERIFY(!m_logic->flip.isTurning());
                // The next pair has to start from a whole page again.
                m_logic->flip.position().jumpTo(place);
                continue;
            }
            QTRY_COMPARE(m_logic->flip.position().page(), place + 1);
            // The number can change before the movement is over. Words are compared, and the next
            // turn begun, only when the page rests and its neighbours are laid out.
            settle();
            const QString after = words();
            QVERIFY(after != before);
            backwards();
            QTRY_COMPARE(m_logic->flip.position().page(), place);
            settle();
            QCOMPARE(words(), before);
        }
    }

    // The wheel stops anywhere. Keys go on at the line that was cut, and show whole ones at the top.
    void keysShowWholeLines_data()
    {
        QTest::addColumn<int>("wheel");
        // Different angles, so that the edges of the view cut the lines at different heights.
        for (const int wheel : {7, 40, 260, 520})
            QTest::addRow("%d", wheel) << wheel;
    }
    void keysShowWholeLines()
    {
        QFETCH(int, wheel);
        PrefsReadLayout::flip.set(FlipMode::scroll);
        open(1, 0);
        // Goes one page on first, so that there are lines above for the way back.
        m_screen->type(Qt::Key_Right);
        settle();
        m_screen->turnWheel(-wheel);
        settle();
        // Places in the text: where the first whole line begins, and where the last one ends.
        const auto [first, last] = wholeLines();
        m_screen->type(Qt::Key_Right);
        settle();
        const auto [next, end] = wholeLines();
        // The line cut at the bottom comes whole at the top. Equality rules out both a skipped
        // line and one that was already read in full.
        QCOMPARE(next, last);
        m_screen->type(Qt::Key_Left);
        settle();
        const auto [again, lastAgain] = wholeLines();
        // Going back need not end at the same line, because the top has to be a whole one again.
        // It may start a little later than before, but must reach at least as far, so that nothing
        // between the two views is missed.
        QVERIFY(again >= first && again < last);
        QVERIFY(lastAgain >= last);
    }

    // Letters stay as dark as they are, and what is drawn again later looks no different.
    void eyeProtectionTakesOnlyBlueAway()
    {
        PrefsReadLayout::flip.set(FlipMode::direct);
        open(1, 0);
        const auto page = [&] {
            settle();
            return m_screen->window().grabWindow().copy(m_logic->frame.textArea().toAlignedRect());
        };
        const QImage usual = page();
        PrefsSystem::eyeProtectionMode.set(true);
        const QImage gentle = page();
        // Turns away and back, so that the page is drawn again while the mode is on.
        m_screen->type(Qt::Key_Right);
        settle();
        m_screen->type(Qt::Key_Left);
        const QImage again = page();
        // Switched off before the comparisons, since a failing one returns at once and would leave
        // it on for the tests that follow.
        PrefsSystem::eyeProtectionMode.set(false);
        int different = 0;
        for (int y = 0; y < usual.height(); ++y) {
            for (int x = 0; x < usual.width(); ++x) {
                const QRgb before = usual.pixel(x, y), after = gentle.pixel(x, y);
                // Red and green must be equal, and blue be four fifths of what it was, give or
                // take 1 for rounding: 255 becomes 204, and black stays 0.
                different += qRed(after) != qRed(before) || qGreen(after) != qGreen(before)
                    || std::abs(qBlue(after) - 0.8 * qBlue(before)) > 1;
            }
        }
        QCOMPARE(different, 0);
        QCOMPARE(again, gentle);
    }

    // Two that move at once can't be read.
    void oneColumnMoves()
    {
        PrefsReadLayout::flip.set(FlipMode::cover);
        // Wide enough for two columns, which the other tests at 800 don't get.
        m_screen->window().resize(1500, 600);
        open(1, 0);
        // Before the page is laid out there are no columns, which counts as 0 and lets QTRY wait.
        const auto columns = [this] { return m_logic->curPage().columns ? m_logic->curPage().columns->size() : 0; };
        QTRY_COMPARE(columns(), 2);
        PrefsReadLayout::flip.set(FlipMode::scroll);
        QTRY_COMPARE(columns(), 1);
        // The one column isn't stretched over the 1500 of the window.
        QVERIFY(m_logic->curPage().columnSize.width() <= 1200);
        PrefsReadLayout::flip.set(FlipMode::cover);
        QTRY_COMPARE(columns(), 2);
        for (const FlipMode mode : {FlipMode::scroll, FlipMode::erase}) {
            // Turning by itself has a mode of its own. flip stays at cover, so it must be the open
            // AutoMini panel that brings the page to one column, and home() that brings back two.
            PrefsReadLayout::flipAutoMode.set(mode);
            m_logic->panel.show(Read3rdPanel::AutoMini);
            QTRY_COMPARE(columns(), 1);
            m_logic->panel.home();
            QTRY_COMPARE(columns(), 2);
        }
    }

    void aLongDragTurnsOnePage()
    {
        PrefsReadLayout::flipVertical.set(false);
        for (const FlipMode mode : {FlipMode::cover, FlipMode::simulation}) {
            PrefsReadLayout::flip.set(mode);
            open(1, 0);
            const double place = m_logic->flip.position().page();
            // The hand goes 2280 to the left, nearly three times the width of 800, and still turns
            // one page. The way back is 830, just over one width.
            m_screen->drag({780, 300}, {-1500, 300});
            settle();
            QCOMPARE(m_logic->flip.position().page(), place + 1);
            m_screen->drag({20, 300}, {850, 300});
            settle();
            QCOMPARE(m_logic->flip.position().page(), place);
            // The next mode starts with a newly opened reader.
            m_screen->leave();
        }
    }

    void aSwipeTurnsOnePage()
    {
        PrefsReadLayout::flipVertical.set(false);
        PrefsReadLayout::flip.set(FlipMode::cover);
        open(1, 0);
        double place = m_logic->flip.position().page();
        // The longer side of a step decides, and its sign gives the direction: {2, -37} goes on
        // although x points back. Up and down count too, though flipVertical is off.
        for (const auto& [step, pages] :
            QList<std::pair<QPoint, int>> {{{2, -37}, 1}, {{-41, 3}, 1}, {{0, 52}, -1}, {{31, 0}, -1}}) {
            m_screen->swipe(step);
            settle();
            // Added up instead of read anew, so a page too many in one swipe would also be seen in
            // the next.
            place += pages;
            QCOMPARE(m_logic->flip.position().page(), place);
        }
    }

    // Each turn comes with the time since the one before, in milliseconds.
    void notches_data()
    {
        using Turns = QList<std::pair<int, int>>;
        QTest::addColumn<Turns>("turns");
        QTest::addColumn<int>("pages");
        // Qt gives 120 for one notch of a common wheel. Two of them count as two pages even 40 ms
        // apart.
        QTest::newRow("two notches, fast") << Turns {{500, -120}, {40, -120}} << 2;
        // Three notches in two events make two pages, not three.
        QTest::newRow("two at once") << Turns {{500, -240}, {40, -120}} << 2;
        QTest::newRow("there and back") << Turns {{500, -120}, {40, 120}} << 0;
        // 16 * 15 = 240, which is two notches, sent in eighths by a finer wheel.
        QTest::newRow("divided notches") << Turns(16, {20, -15}) << 2;
        // 16 * 31 = 496 would be more than four notches, but an even run of such events is one
        // movement of the fingers and turns one page.
        QTest::newRow("a swipe") << Turns(16, {20, -31}) << 1;
        // Gaps of 100 ms don't end a swipe, while the 300 ms in the next row begin a new one.
        QTest::newRow("a slow swipe") << Turns(40, {100, -7}) << 1;
        QTest::newRow("two swipes") << Turns(8, {20, -31}) + Turns {{300, -31}} + Turns(8, {20, -31}) << 2;
        // 3 * 7 = 21 is too little to turn anything.
        QTest::newRow("a touch") << Turns(3, {20, -7}) << 0;
    }
    void notches()
    {
        using Turns = QList<std::pair<int, int>>;
        QFETCH(Turns, turns);
        QFETCH(int, pages);
        WheelTurns wheel;
        int turned = 0;
        quint64 time = 10'000;
        for (const auto& [wait, angle] : turns) {
            // Has no pixel delta and no scroll phase, so only the angle and the time are left to
            // tell a wheel from a swipe.
            QWheelEvent event({}, {}, {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
            event.setTimestamp(time += wait);
            // Each event is shown to see() before take() is asked how many pages it turns; wheel
            // keeps what it learned from one event to the next.
            wheel.see(event);
            // Turns on and back are summed with their signs; a negative angle goes on and gives a
            // positive count.
            turned += wheel.take(event);
        }
        QCOMPARE(turned, pages);
    }

    // Where a book was opened, its contents mark the chapter in which it was left.
    void theDetailsFollow()
    {
        PrefsReadLayout::flip.set(FlipMode::cover);
        open(0, 0);
        m_screen->leave();
        Navigator::shared().open(u"/book"_qs, QVariant::fromValue(m_book));
        // The contents belong to the details page that was just opened, so this reference holds
        // only while that page stays open under the reader.
        TocLogic& toc = *Logic::find<BookInfoLogic>(m_book->bookUrl)->toc();
        const auto marked = [&] {
            // Searches from the last row up and ends at -1 when no row is marked, which QTRY then
            // waits out.
            int row = toc.rowCount() - 1;
            while (row >= 0 && !toc.data(toc.index(row), toc.roleNames().key("current")).toBool())
                --row;
            return row;
        };
        QTRY_COMPARE(marked(), 0);
        open(2, 0);
        m_screen->leave();
        // It is still the same list, so the mark has to move from row 0 to row 2 without the page
        // being opened again.
        QTRY_COMPARE(marked(), 2);
        m_screen->leave();
    }

    // The sheet bends as soon as it is taken, and stays there while the hand does.
    void curlsAtOnce()
    {
        PrefsReadLayout::flip.set(FlipMode::simulation);
        open(1, 0);
        // The picture is compared bit by bit later on, so anything still moving gets time to come
        // to rest.
        QTest::qWait(300);
        const QImage flat = m_screen->window().grabWindow();
        // Takes the sheet near its lower right corner. The button stays down until the end, so
        // bent shows the page while it is held.
        QTest::mousePress(&m_screen->window(), Qt::LeftButton, {}, {780, 580});
        for (const int x : {760, 700, 640})
            QTest::mouseMove(&m_screen->window(), {x, 560});
        const QImage bent = m_screen->window().grabWindow();
        QVERIFY(bent != flat);
        // Away from the corner it is as it was.
        const QRect far(0, 0, 300, 300);
        QCOMPARE(bent.copy(far), flat.copy(far));
        // Without this the button would still be down in the next test.
        m_screen->release({640, 560});
    }

    void turnsOverChapters()
    {
        PrefsReadLayout::flip.set(FlipMode::cover);
        PrefsReadLayout::flipVertical.set(false);
        // Progress 1 is the last page of a chapter, so the next turn crosses into another one.
        open(0, 1);
        const qint64 last = m_logic->curPage().pageTotal - 1;
        QCOMPARE(m_logic->curPage().pageIdx, last);
        const QString before = words();
        // Two turns must give two signals. A third would mean that crossing into a chapter was
        // reported twice.
        const QSignalSpy turns(&m_logic->flip, &FlipController::pageChanged);
        m_screen->type(Qt::Key_Right);
        QTRY_COMPARE(m_logic->curPage().chIdx, 1);
        settle();
        QVERIFY(words().startsWith(u"第2章"));
        m_screen->type(Qt::Key_Left);
        QTRY_COMPARE(m_logic->curPage().chIdx, 0);
        settle();
        QCOMPARE(turns.count(), 2);
        QCOMPARE(words(), before);

        // Chapters are passed by their first pages, up to the covers and no further.
        for (int chapter = 1; chapter <= 4; ++chapter) {
            std::optional<ReaderPageData> turned;
            // Looks at the next page in the moment when the movement begins. It has to be laid out
            // by then, or the turn would show an empty sheet.
            const auto watching = connect(&m_logic->flip, &FlipController::scrollingChanged, this, [&](bool isMoving) {
                if (isMoving)
                    turned = m_logic->flip.tileAt(1);
            });
            m_screen->type(Qt::Key_End);
            QTRY_COMPARE(m_logic->curPage().chIdx, chapter);
            // The lambda refers to turned, which ends with this round, so the connection has to go
            // first.
            disconnect(watching);
            QVERIFY(turned && turned->isNormal());
            settle();
            // Chapters have the indices 0 to 3. Index 4 is the back cover, which has no heading to
            // compare.
            if (chapter < 4)
                QTRY_VERIFY(words().startsWith(u"第%1章"_qs.arg(chapter + 1)));
        }
        QCOMPARE(m_logic->curPage().fabric, BookFabric::backCover);
        QVERIFY(!m_logic->flip.canNext());
        m_screen->type(Qt::Key_Left);
        QTRY_COMPARE(m_logic->curPage().chIdx, 3);
        settle();
        // Going back from the cover leads to the end of the last chapter, not to its beginning.
        QCOMPARE(m_logic->curPage().pageIdx, m_logic->curPage().pageTotal - 1);
    }

    // Other sizes show the same words, however often they change, and the book would open at them.
    void keepsItsPlaceInEverySize()
    {
        open(2, 0.5);
        // A place in the text, which means the same in every size, unlike the number of a page.
        const qint64 start = m_logic->curPage().start;
        const QString before = words();
        for (const QSize size : {QSize(1400, 700), QSize(380, 640), QSize(200, 100), QSize(1000, 900), kSize}) {
            m_screen->window().resize(size);
            QTRY_VERIFY(m_logic->flip.size() == QSizeF(size));
            // The page of the size before is a normal one too, so without a pause the checks below
            // could be met by the old layout.
            QTest::qWait(260);
            QTRY_VERIFY(m_logic->curPage().isNormal() && m_logic->curPage().columnSize.width() <= size.width());
            // Pages break elsewhere in each size, so the old start need not begin a page, but it
            // has to be on the one in view.
            QVERIFY2(
                m_logic->curPage().start <= start && start < m_logic->curPage().end, qPrintable(m_logic->curPage().toString()));
            // The book keeps its place as a page number, which has to be stored anew whenever the
            // pages are laid out differently.
            QTRY_COMPARE(await(Dbm::book().get(m_logic->bookUrl()))->durChapterPos, m_logic->curPage().pageIdx);
        }
        // The last size is the first one again. If each change moved the place to the start of its
        // page, the words would have drifted by now.
        QCOMPARE(words(), before);
    }

    // What is changed in a theme shows at once, as the pages will be when they are laid out anew.
    void changesShowAtOnce()
    {
        PrefsReadLayout::flip.set(FlipMode::cover);
        PrefsReadControl::reader3rd.set(true);
        open(1, 0);
        QTRY_COMPARE(m_logic->theme.current()->id(), u"default"_qs);
        settle();
        // Gives the window a moment to draw, then takes only the area of the text.
        const auto text = [this] {
            QTest::qWait(50);
            return m_screen->window().grabWindow().copy(m_logic->frame.textArea().toAlignedRect());
        };
        const QImage old = text();
        // The changes add up, as none is taken back. They cover sizes, margins and spacing, each
        // of which moves the text.
        for (const auto& [section, key, value] : {std::tuple("content", "fontSize", 31), {"global", "paddingLeft", 60},
                 {"content", "letterSpacing", 3}, {"title", "marginBottom", 80}}) {
            m_logic->themeEditor.set(section, key, value);
            // Taken before the pages are laid out anew; this is the picture that the real layout
            // has to match.
            const QImage shown = text();
            QVERIFY(m_logic->theme.takeRepaginateDue());
            m_logic->content.rePaginate();
            // The pages of the chapter are gone until the new layout is there.
            QTRY_VERIFY(!m_logic->content.pagesOf(*m_logic->content.curChapter()).isEmpty());
            settle();
            QVERIFY(shown != old);
            // Equal in each pixel, so nothing may jump when the new pages take the place of the
            // quick ones.
            QCOMPARE(shown, text());
        }
        // The preference outlives this test, and the others don't expect a theme.
        PrefsReadControl::reader3rd.set(false);
    }

    void opensWhereItWasLeft()
    {
        open(2, 0.3);
        // One turn more, so that the stored place is where the reader went and not the one that
        // open() asked for.
        m_screen->type(Qt::Key_Right);
        settle();
        const QString before = words();
        QVERIFY(!before.isEmpty());
        m_screen->leave();
        // While the old logic exists, the book could be shown from memory instead of from what was
        // stored.
        QTRY_VERIFY(!Logic::find<Reader3rdLogic>());
        // Read from the database and opened without index or progress, so only the stored place
        // can lead back to these words.
        m_logic = m_screen->open(await(Dbm::book().gets()).first());
        QTRY_VERIFY(m_logic->curPage().isNormal() && m_logic->curPage().columns);
        QCOMPARE(words(), before);

        // In another window, they are on the page that opens.
        const qint64 start = m_logic->curPage().start;
        m_screen->leave();
        m_screen->window().resize(500, 400);
        m_logic = m_screen->open(await(Dbm::book().gets()).first());
        QTRY_VERIFY(m_logic->curPage().isNormal() && m_logic->curPage().columns);
        // In 500 by 400 the pages break elsewhere, so the old start only has to lie on the page
        // that opens.
        QVERIFY(m_logic->curPage().start <= start && start < m_logic->curPage().end);
    }

    // Between two, its letters are blurred.
    void scrolledTextRestsOnWholePixels()
    {
        PrefsReadLayout::flip.set(FlipMode::scroll);
        open(1, 0.4);
        FlipController& flip = m_logic->flip;
        flip.dragStart({10, 300});
        // Moves by 99.6, not a whole number of pixels, and lets go with some speed, so rounding
        // has to happen when the page comes to rest.
        flip.dragUpdate({10, 200.4});
        flip.dragEnd({0, -333});
        QTRY_VERIFY(!flip.isMoving());
        // At a page's edge the position would be whole anyway and prove nothing.
        QVERIFY(flip.offset() > 0);
        const double y = flip.slotAt(0).view()->y();
        QCOMPARE(y, std::round(y));
    }

    // A found word is marked on both lines that it stands on, in whichever writing it was looked for.
    void marksWordsThatWrap()
    {
        PrefsReadLayout::flip.set(FlipMode::cover);
        open(1, 0.4);
        // Copied, because the lines are still needed after the page has been drawn again with its
        // marks.
        const ReaderLine line = m_logic->curPage().columns->first()[1], next = m_logic->curPage().columns->first()[2];
        // Only lines of one paragraph can share a word that wraps.
        QVERIFY(!next.opensParagraph);
        const auto picture = [&](qint64 place) {
            QTest::qWait(50);
            return m_screen->window().grabWindow().copy(rectOf(place).toAlignedRect());
        };
        // The end of a range is exclusive: end - 1 is the last character of this line, and end the
        // first of the next.
        const qint64 end = line.range.end;
        const QImage last = picture(end - 1), first = picture(end);
        const QString word = line.text.last(10) + next.text.first(10);
        await(SimpleOpenCC::init());
        const QString traditional = SimpleOpenCC::simplifiedToTraditional(word);
        // If both writings were equal, the second round would only repeat the first.
        QVERIFY(traditional != word);
        for (const QString& keyword : {word, traditional}) {
            m_logic->setFtsKeyword(keyword);
            QVERIFY(picture(end - 1) != last);
            QVERIFY(picture(end) != first);
            // Takes the marks away, so the next keyword starts from a page without any.
            m_logic->setFtsKeyword({});
            QCOMPARE(picture(end), first);
        }
    }

    void longPressBesideTheText()
    {
        PrefsReadLayout::flip.set(FlipMode::cover);
        open(1, 0.4);
        const TextColumn& lines = m_logic->curPage().columns->first();
        // Only the last line of a paragraph carries the line break, and it is likely to leave room
        // on its right.
        const auto line = std::ranges::find_if(lines, [](const ReaderLine& each) { return each.text.endsWith('\n'); });
        QVERIFY(line != lines.end());
        // The text includes its line break, so the last letter is two before the end: with 5
        // characters it has the offset 3.
        const qint64 last = line->range.start + line->text.size() - 2;
        const QPoint beside = rectOf(last).center().toPoint() + QPoint(100, 0);
        QTest::mousePress(&m_screen->window(), Qt::LeftButton, {}, beside);
        // The button is still down; the selection comes from holding alone, and takes the nearest
        // letter of the line.
        QTRY_COMPARE(m_logic->selection.text(), line->text.trimmed().last(1));
        m_screen->release(beside);
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Popover);
        Navigator::shared().close();
        // The free function has to be named with its namespace, since the member settle() hides
        // it.
        reader::settle(m_screen->window());
    }

    void longPressSelects()
    {
        PrefsReadLayout::flip.set(FlipMode::cover);
        PrefsReadLayout::flipVertical.set(false);
        open(1, 0.4);
        // The beginning of the third line, and on to its fifth character.
        const QPoint from(20, 120), to(110, 120);
        QTest::mousePress(&m_screen->window(), Qt::LeftButton, {}, from);
        QTRY_VERIFY(m_logic->selection.exists());
        const QString word = m_logic->selection.text();
        // Moving with the button held extends the selection; its beginning stays where the press
        // was.
        QTest::mouseMove(&m_screen->window(), to);
        QTRY_VERIFY(m_logic->selection.text().size() > word.size());
        QVERIFY(m_logic->selection.text().startsWith(word));
        QVERIFY(m_logic->content.getCurData()->columns->first()[2].text.startsWith(m_logic->selection.text()));
        // The same movement would turn the page if nothing were selected, so the page must not
        // have moved at all.
        QCOMPARE(m_logic->flip.offset(), 0);
        m_screen->release(to);
        // The menu comes only after the button is let go.
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Popover);
        Navigator::shared().close();
        reader::settle(m_screen->window());
        // Closing the menu must not drop the selection, or there would be nothing to copy.
        QTest::keyClick(&m_screen->window(), Qt::Key_C, Qt::ControlModifier);
        QCOMPARE(QGuiApplication::clipboard()->text(), m_logic->selection.text());
        // A right click is for what lies below it.
        const int before = m_logic->selection.to();
        QTest::mouseClick(&m_screen->window(), Qt::RightButton, {}, {110, 300});
        // The click at y 300 lies below the old selection, so a new one must begin after the old
        // end.
        QVERIFY(m_logic->selection.from() > before);
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Popover);
        Navigator::shared().close();
        reader::settle(m_screen->window());
        // Around a whole page there is no room for the menu.
        m_logic->selection.selectPage();
        const auto copies = [&](const std::function<void()>& copy) {
            // Emptied first, so that text from an earlier copy can't pass for this one.
            QGuiApplication::clipboard()->clear();
            QTest::mouseClick(&m_screen->window(), Qt::RightButton, {}, to);
            QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Popover);
            reader::settle(m_screen->window());
            copy();
            QTRY_COMPARE(QGuiApplication::clipboard()->text(), m_logic->selection.text());
            // Copying closes the menu, whether it was done by the button or by the keys.
            QTRY_VERIFY(Navigator::shared().top()->kind() != Route::Popover);
            reader::settle(m_screen->window());
        };
        copies([&] {
            m_screen->click(ViewWindow::centre(ViewWindow::find(m_screen->contentItem(), "text", Trans::tr("common_copy"))));
        });
        // The shortcut has to work while the menu is open, too.
        copies([&] { QTest::keyClick(&m_screen->window(), Qt::Key_C, Qt::ControlModifier); });
        // A turn lets go of it.
        m_screen->type(Qt::Key_Right);
        settle();
        QVERIFY(!m_logic->selection.exists());

        PrefsReadLayout::disableMenu.set(true);
        QTest::mousePress(&m_screen->window(), Qt::LeftButton, {}, from);
        // That nothing is selected can't be waited for, so time is simply allowed to pass with the
        // button down.
        QTest::qWait(600);
        QVERIFY(!m_logic->selection.exists());
        m_screen->release(from);
        PrefsReadLayout::disableMenu.set(false);
    }

private:
    // Opens the novel at a chapter, counted from 0, and at a part of it from 0 to 1. Returns when
    // the page is laid out, has slid in and has its neighbours, so tests can turn or take pictures
    // at once.
    void open(qint64 chapter, double progress)
    {
        m_logic = m_screen->open(m_book, {{u"index"_qs, QString::number(chapter)}, {u"progress"_qs, QString::number(progress)}});
        // A page can be normal and still have no columns; words() and rectOf() need them.
        QTRY_VERIFY(m_logic->curPage().isNormal() && m_logic->curPage().columns);
        // It has slid into its place.
        QTRY_COMPARE(Navigator::shared().top()->shown(), 1);
        settle();
    }
    // The turn is over, and the pages around are there.
    void settle()
    {
        QTRY_VERIFY(!m_logic->flip.isTurning());
        const auto isReady = [this] {
            // A tile can be missing while its chapter is still being laid out, so each is tested
            // before it is used.
            const auto before = m_logic->flip.tileAt(-1), after = m_logic->flip.tileAt(1);
            return before && after && before->isNormal() && after->isNormal();
        };
        QTRY_VERIFY(isReady());
    }
    // Given the style, size and scrolling of the page in view, so its rectangles fit what is
    // drawn. It knows only the first column.
    ColumnPainter painterOf(const ReaderPageData& page) const
    {
        return {page.columns->first(), m_logic->theme.pageStyle(), page.columnSize, m_logic->flip.scrolls()};
    }
    // Where a character of the page in view stands in the window.
    QRectF rectOf(qint64 place) const
    {
        const ReaderPageData& page = m_logic->curPage();
        // Asks for a range of one character and moves it from the column to the window. A place
        // outside the column gives no rectangle, and value(0) then an empty one.
        return painterOf(page).rectsOf({place, place + 1}).value(0).translated(m_logic->frame.textArea().topLeft());
    }
    // Of a view that scrolls: where the first line begins that is wholly in view, and where the last one ends.
    std::pair<qint64, qint64> wholeLines() const
    {
        // Stays at -1 when no line is wholly in view.
        std::pair<qint64, qint64> lines(-1, -1);
        const double height = m_logic->flip.size().height();
        // Between two pages, the lower part of one and the upper part of the next are in view.
        for (const int place : {0, 1}) {
            const auto page = m_logic->flip.tileAt(place);
            // With an offset of 0.25 and a height of 600, the first page begins at -150 and the
            // next at 450.
            const double shift = (place - m_logic->flip.offset()) * height;
            for (const ReaderLine& line : page->columns->first()) {
                const QRectF rect = painterOf(*page).rectsOf(line.range).value(0).translated(0, shift);
                // One pixel is allowed on each side, so rounding doesn't make a whole line count
                // as cut.
                if (rect.top() < -1 || rect.bottom() > height + 1)
                    continue;
                if (lines.first < 0)
                    lines.first = line.range.start;
                // The range leaves out the line break, so one is added for it. The result is where
                // the next line begins, which is what keysShowWholeLines() compares.
                lines.second = line.range.end + line.text.endsWith('\n');
            }
        }
        return lines;
    }
    // The first of the page in view.
    QString words() const
    {
        // Empty while the page has no columns, so tests call settle() before they compare words.
        const auto page = m_logic->content.getCurData();
        return page && page->columns && !page->columns->first().isEmpty() ? page->columns->first().first().text : QString();
    }

    std::unique_ptr<ReadingScreen> m_screen;
    BookPtr m_book;
    // Not owned. It is set by open() and must not be used after leave() until the next open().
    Reader3rdLogic* m_logic = nullptr;
};

int main(int argc, char** argv)
{
    // Has to be set before the first window is made. Drawing in software needs no graphics card,
    // and the pictures can be compared pixel by pixel.
    qputenv("QT_QUICK_BACKEND", "software");
    // Qt builds the standard paths from this name, so it is set before anything asks for them.
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    TurningTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "turning_test.moc"

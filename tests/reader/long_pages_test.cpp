// Chapters that are one long page: comics and web pages. What was in view comes next, and stays in view.
#include "reader/reading_screen.h"
#include "settings/trans.h"
#include "support/test_site.h"
#include "ui/view_window.h"

#include <QApplication>
#include <QBuffer>
#include <QImage>

using namespace reader;

namespace {

// Numbers go into the red channel as 20 * number, so 12 is the highest that fits a byte (240); a
// 13 would give 260 and be read as another picture.
constexpr int kPictures = 12;

// Each row tells where it is: the picture's number in red, the height in green.
QByteArray picture(int number)
{
    // Heights run 250, 380, 510, 640, 770 and then start over, so a window's edge falls at ever
    // different places within the pictures.
    QImage image(300, 250 + 130 * (number % 5), QImage::Format_RGB32);
    // Green stays below 255 because y never reaches the height: halfway down picture 3 the colour
    // is about (60, 127, 255), which placeAt() reads as 3.5. The full blue marks the pixel as part
    // of a picture.
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            image.setPixel(x, y, qRgb(20 * number, 255 * y / image.height(), 255));
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    // PNG keeps colours exactly. A lossy format would shift them, and with them the places read
    // from screenshots.
    image.save(&buffer, "PNG");
    return buffer.data();
}

}

// The tests share one screen and one comic, and m_logic belongs to the book opened last. Where the
// reader is gets read from the colours of a screenshot, so what is compared is what was drawn and
// not what the logic believes.
class LongPagesTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Ends the run before anything is stored if the documents directory isn't the tests' own:
        // Qt Test skips the test functions when initTestCase fails.
        QVERIFY(FsEntities::documentsPath().contains(u"/tests/home/"));
        m_screen = std::make_unique<ReadingScreen>(QSize(400, 600));
        PrefsReadLayout::flip.set(FlipMode::cover);
        // Nobody is asked about long addresses.
        const QString signature = u"?sign="_qs + u"x"_qs.repeated(5000);
        QString text;
        // The delays go from 240 ms for picture 0 down to 20 ms for picture 11, so a layout that
        // depends on the order of arrival would show it.
        for (int i = 0; i < kPictures; ++i) {
            const QByteArray path = "/" + QByteArray::number(i) + ".png";
            // Later ones are there sooner.
            m_site.on(path, TestSite::Answer(picture(i), "image/png").after(std::chrono::milliseconds(20 * (kPictures - i))));
            text += u"<img src=\"%1\">\n"_qs.arg(m_site.url(QString::fromLatin1(path)) + signature);
        }
        // This chapter has just picture 0, the lowest of them. It leaves the window's bottom
        // empty, which is why rest() treats chapter 1 differently.
        const QString one = u"<img src=\"%1/0.png\">"_qs.arg(m_site.url());
        m_comic = ReadingScreen::stored(u"https://127.0.0.1:1/comic"_qs, {text, one, text, text, text});
        m_comic->type = BookType::comic;
        await(Dbm::book().upsertAll({m_comic}));
    }
    void cleanupTestCase() { m_screen.reset(); }
    // Qt Test calls this after each test function, also after one that failed, so the next one can
    // open its own book.
    void cleanup() { m_screen->leave(); }

    void comics()
    {
        open(m_comic);
        // A place without a picture is -1, which int() leaves at -1, so this waits for the picture
        // and not only for the page.
        QTRY_COMPARE(int(top()), 0);
        while (m_logic->curPage().chIdx == 0) {
            const double before = bottom();
            m_screen->type(Qt::Key_Right);
            rest();
            // If the bottom edge was at 3.40 before the key, the top edge has to be at 3.40 after
            // it, give or take 0.05. Close to the end the step may be shorter, as the last picture
            // then stops at the window's bottom; the second condition allows for that.
            if (m_logic->curPage().chIdx == 0 && before < kPictures - 0.01)
                QVERIFY2(std::abs(top() - before) < 0.05 || bottom() > kPictures - 0.01,
                    qPrintable(u"%1 to %2, %3"_qs.arg(before).arg(top()).arg(bottom())));
        }
        // A page back is what was read last, the chapter before begins at its top.
        m_screen->type(Qt::Key_Left);
        QTRY_COMPARE(m_logic->curPage().chIdx, 0);
        rest();
        QVERIFY2(bottom() > kPictures - 0.05, qPrintable(QString::number(bottom())));
        const double end = top();
        m_screen->type(Qt::Key_Left);
        rest();
        QVERIFY2(std::abs(bottom() - end) < 0.05, qPrintable(u"%1 to %2"_qs.arg(end).arg(bottom())));
        // Both ways lead to the chapter before, but to different places: toPrevChapter() to its
        // top, turnChapter(true) further down.
        for (const bool isByPage : {false, true}) {
            m_logic->action.toNextChapter();
            QTRY_COMPARE(m_logic->curPage().chIdx, 1);
            // The chapter index changes before the animation is over, so the next action has to
            // wait for the turn as well.
            QTRY_VERIFY(!m_logic->flip.isTurning());
            isByPage ? m_logic->action.turnChapter(true) : m_logic->action.toPrevChapter();
            QTRY_COMPARE(m_logic->curPage().chIdx, 0);
            rest();
            QCOMPARE(top() < 0.05, !isByPage);
        }
    }

    // It ends where the pictures do. Only another one goes on to the next chapter.
    void aSwipeStaysInTheChapter()
    {
        open(m_comic);
        // The limit of 40 ends the loop if swipes stop moving the pictures; the comparison after
        // it then decides.
        for (int i = 0; i < 40 && bottom() < kPictures - 0.05; ++i) {
            m_screen->swipe({0, -500});
            rest();
            QCOMPARE(m_logic->curPage().chIdx, 0);
        }
        m_screen->swipe({0, -500});
        QTRY_COMPARE(m_logic->curPage().chIdx, 1);
    }

    // Its picture is higher than the window by a hair.
    void aSwipeLeadsBack()
    {
        open(m_comic);
        // The comic is opened just to learn the size of the text area, which is known once a page
        // is laid out. One pixel more in height makes the page scroll.
        const QSize size = m_logic->frame.textArea().size().toSize() + QSize(0, 1);
        m_screen->leave();
        QImage image(size, QImage::Format_RGB32);
        // Plain blue reads as place 0 in every row. It shows that a picture is there, but not how
        // far it has been scrolled.
        image.fill(qRgb(0, 0, 255));
        QBuffer buffer;
        buffer.open(QIODevice::WriteOnly);
        image.save(&buffer, "PNG");
        m_site.on("/high.png", TestSite::Answer(buffer.data(), "image/png"));
        const QString text = u"<img src=\"%1/high.png\">"_qs.arg(m_site.url());
        const BookPtr comic = ReadingScreen::stored(u"https://127.0.0.1:1/high"_qs, {text, text});
        comic->type = BookType::comic;
        await(Dbm::book().upsertAll({comic}));
        m_logic = m_screen->open(comic, {{u"index"_qs, u"1"_qs}});
        QTRY_VERIFY(m_logic->curPage().imageColumns && top() >= 0);
        rest();
        // The first swipe may be spent on the one pixel there is to scroll, so up to three are
        // allowed to reach the chapter before.
        for (int i = 0; i < 3 && m_logic->curPage().chIdx == 1; ++i) {
            m_screen->swipe({0, 500});
            rest();
        }
        QCOMPARE(m_logic->curPage().chIdx, 0);
    }

    // Pressing on while pictures are coming passes none of them.
    void slowComics()
    {
        QString text;
        for (int i = 0; i < kPictures; ++i) {
            const QByteArray path = "/slow" + QByteArray::number(i) + ".png";
            m_site.on(path, TestSite::Answer(picture(i), "image/png").after(std::chrono::milliseconds(900)));
            text += u"<img src=\"%1\">\n"_qs.arg(m_site.url(QString::fromLatin1(path)));
        }
        const BookPtr comic = ReadingScreen::stored(u"https://127.0.0.1:1/slow"_qs, {text, text});
        comic->type = BookType::comic;
        await(Dbm::book().upsertAll({comic}));
        m_logic = m_screen->open(comic, {{u"index"_qs, u"0"_qs}});
        // Both edges show a picture. A gap between them isn't noticed.
        const auto isWhole = [this] { return top() >= 0 && bottom() >= 0; };
        QTRY_VERIFY(isWhole());
        // Unlike rest() this also holds while the bottom edge is empty, since -1 equals -1. The
        // keys are meant to be pressed while pictures are missing.
        const auto isResting = [this] {
            const double place = bottom();
            QTest::qWait(30);
            return bottom() == place;
        };
        double seen = 0;
        QElapsedTimer waiting;
        // At least 20 presses, and up to 200 as long as the bottom edge hasn't got beyond picture
        // 3.
        for (int i = 0; i < 20 || (seen <= 3 && i < 200); ++i) {
            QVERIFY(QTest::qWaitFor(isResting, 30'000));
            if (isWhole()) {
                // Starts anew whenever both edges are filled before a press, so it measures how
                // long the reader has been waiting at a gap.
                waiting.start();
                seen = bottom();
            }
            m_screen->type(Qt::Key_Right);
            QTest::qWait(400);
            // Who has waited for seconds may go on without them.
            if (waiting.elapsed() > 1500)
                QVERIFY(QTest::qWaitFor([&] { return isWhole() || m_logic->curPage().chIdx > 0; }, 30'000));
            if (m_logic->curPage().chIdx > 0)
                break;
            // seen is the last bottom edge that was in view before a press. With 3.40 seen, a top
            // edge of 3.45 or more means that something was passed unseen.
            if (isWhole())
                QVERIFY2(top() < seen + 0.05, qPrintable(u"%1 after %2"_qs.arg(top()).arg(seen)));
        }
        // The loop can end early by reaching the next chapter, which must not happen before
        // several pictures were seen.
        QVERIFY(seen > 3);
    }

    void comicsStayInPlace()
    {
        open(m_comic);
        for (int i = 0; i < 5; ++i) {
            m_screen->type(Qt::Key_Right);
            rest();
        }
        const double place = top();
        // Near the beginning a place that was lost would look the same as one that was kept.
        QVERIFY(place > 3);
        // Another width scales the pictures, so the offset in pixels changes while the place
        // counted in pictures must not.
        m_screen->window().resize(700, 500);
        rest();
        QVERIFY2(std::abs(top() - place) < 0.05, qPrintable(QString::number(top())));
        m_screen->leave();
        open(await(Dbm::book().get(m_comic->bookUrl)));
        QVERIFY2(std::abs(top() - place) < 0.05, qPrintable(QString::number(top())));
        // Back to the beginning there is no blank.
        while (top() > 0.01) {
            const double before = top();
            m_screen->type(Qt::Key_Left);
            rest();
            QVERIFY2(std::abs(bottom() - before) < 0.05 || top() < 0.01,
                qPrintable(u"%1 to %2, %3"_qs.arg(before).arg(top()).arg(bottom())));
        }
        // Other tests drag at fixed points that belong to a window of 400 by 600.
        m_screen->window().resize(400, 600);
    }

    // Aside to the next chapter and back, by a mark, and by the menu's slider.
    void picturesAreFoundAgain()
    {
        open(m_comic);
        const auto goOn = [this] {
            for (int i = 0; i < 3; ++i) {
                m_screen->type(Qt::Key_Right);
                rest();
            }
            return top();
        };
        const double first = goOn();
        QVERIFY(first > 1);
        // For -300 the drag runs from x = 350 to 50 and leads to chapter 1, for 300 from 50 to 350
        // and back to chapter 0.
        for (const int way : {-300, 300}) {
            m_screen->drag({200 - way / 2, 300}, {200 + way / 2, 300});
            QTRY_COMPARE(m_logic->curPage().chIdx, way < 0 ? 1 : 0);
            rest();
        }
        QVERIFY2(std::abs(top() - first) < 0.05, qPrintable(u"%1 instead of %2"_qs.arg(top()).arg(first)));

        m_logic->action.toggleBookmark();
        const double second = goOn();
        QVERIFY(second > first + 1);
        // Toggling while the first bookmark still counts as the current one would remove it
        // instead of adding a second.
        QTRY_VERIFY(!m_logic->isInBookmark());
        m_logic->action.toggleBookmark();
        const QList<Bookmark> marks = m_logic->book()->bookmarks;
        QCOMPARE(marks.size(), 2);
        m_logic->action.toBookmark(marks[0]);
        rest();
        QVERIFY2(std::abs(top() - first) < 0.05, qPrintable(u"%1 instead of %2"_qs.arg(top()).arg(first)));
        QTRY_VERIFY(m_logic->isInBookmark());
        // The first mark was found within the chapter. The second is looked for from another one,
        // so its chapter has to be loaded first.
        m_logic->action.toNextChapter();
        QTRY_COMPARE(m_logic->curPage().chIdx, 1);
        rest();
        m_logic->action.toBookmark(marks[1]);
        QTRY_COMPARE(m_logic->curPage().chIdx, 0);
        rest();
        QVERIFY2(std::abs(top() - second) < 0.05, qPrintable(u"%1 instead of %2"_qs.arg(top()).arg(second)));

        QCOMPARE(m_logic->slider.count(), kPictures);
        // The slider counts from 1 and places from 0: with the top edge at 5.4 it stands at 6, and
        // dropping it at 3 leads to place 2.
        QCOMPARE(m_logic->slider.value(), int(second) + 1);
        m_logic->slider.drag(3);
        m_logic->slider.drop(3);
        rest();
        QVERIFY2(std::abs(top() - 2) < 0.05, qPrintable(QString::number(top())));
        QCOMPARE(m_logic->slider.value(), 3);

        // The chapters behind it begin with their first pictures.
        for (int chapter = 1; chapter < 5; ++chapter) {
            m_screen->drag({350, 300}, {50, 300});
            QTRY_COMPARE(m_logic->curPage().chIdx, chapter);
            rest();
            QVERIFY2(top() < 0.05, qPrintable(u"%1 in %2"_qs.arg(top()).arg(chapter)));
        }
    }

    // Its place is many windows high, as those of the others are.
    void aPictureThatDoesNotCome()
    {
        QImage image(300, 6000, QImage::Format_RGB32);
        image.fill(qRgb(0, 0, 255));
        QBuffer buffer;
        buffer.open(QIODevice::WriteOnly);
        image.save(&buffer, "PNG");
        m_site.on("/strip.png", TestSite::Answer(buffer.data(), "image/png"));
        m_site.on("/missing.png", TestSite::Answer::error(403, "expired"));
        const QString text = u"<img src=\"%1/strip.png\"><img src=\"%1/missing.png\">"_qs.arg(m_site.url());
        const BookPtr comic = ReadingScreen::stored(u"https://127.0.0.1:1/missing"_qs, {text});
        comic->type = BookType::comic;
        await(Dbm::book().upsertAll({comic}));
        m_logic = m_screen->open(comic, {{u"index"_qs, u"0"_qs}});
        QTRY_VERIFY(top() >= 0);
        // The second picture is the missing one. Its retry button appears once the answer 403 has
        // come.
        m_logic->slider.drop(2);
        const auto retry = [this] { return ViewWindow::find(m_screen->contentItem(), "label", Trans::tr("read_retry")); };
        QTRY_VERIFY(retry());
        QTest::qWait(500);
        // Looked up again after the wait, as the layout may have changed since the button was
        // first found.
        const QQuickItem* button = retry();
        const QRectF place = button->mapRectToScene(button->boundingRect());
        QVERIFY(m_logic->frame.textArea().contains(place));
        // One turn leads past it, however high its neighbours are.
        const QQuickItem* missing = button;
        // Climbs from the button to the item that stands for the picture. Items without the
        // property give an invalid value, which counts as false.
        while (missing && !missing->property("hasFailed").toBool())
            missing = missing->parentItem();
        QVERIFY(missing && missing->height() <= m_logic->frame.textArea().height());
        m_site.on("/missing.png", TestSite::Answer(picture(3), "image/png"));
        m_screen->click(place.center().toPoint());
        // The strip and picture 3 differ in red, 0 against 60, so a 3 at the top edge proves that
        // the new answer is shown.
        QTRY_VERIFY(int(top()) == 3);
    }

    void dragsTurnAtTheEnd()
    {
        PrefsReadLayout::flipVertical.set(true);
        open(m_comic);
        for (int i = 0; i < 60 && m_logic->curPage().chIdx == 0; ++i) {
            // Taken before the drag, because the same drag turns the chapter if the end was
            // already in view.
            const bool isLast = bottom() > kPictures - 0.05;
            m_screen->drag({200, 450}, {200, 150});
            rest();
            QCOMPARE(m_logic->curPage().chIdx, isLast ? 1 : 0);
        }
        QCOMPARE(m_logic->curPage().chIdx, 1);
        PrefsReadLayout::flipVertical.set(false);
    }

    // A swipe from the edge goes back, unless it scrolls the pictures.
    void aSwipeFromTheEdge()
    {
        PrefsReadControl::edgePanBack.set(true);
        open(m_comic);
        // Starts 40 pixels above the lower edge. In chapter 0 there is more to scroll, so the
        // pictures move and the reader stays open.
        m_screen->drag({200, 560}, {200, 300});
        rest();
        QVERIFY(top() > 0.1);
        QVERIFY(Logic::find<Reader3rdLogic>());
        m_logic->action.toNextChapter();
        QTRY_COMPARE(m_logic->curPage().chIdx, 1);
        rest();
        m_screen->drag({200, 560}, {200, 300});
        // Chapter 1 has nothing to scroll, so the same drag closes the reader. m_logic must not be
        // used from here until open() sets it again.
        QTRY_VERIFY(!Logic::find<Reader3rdLogic>());
        PrefsReadControl::edgePanBack.set(false);
        open(m_comic);
    }

private:
    void open(const BookPtr& book)
    {
        // Only m_comic itself is sent to its first chapter. Any other pointer is opened without an
        // index, so that the stored place counts.
        m_logic = m_screen->open(book, book == m_comic ? RouteParameters {{u"index"_qs, u"0"_qs}} : RouteParameters());
        QTRY_VERIFY(m_logic->curPage().isNormal() && m_logic->curPage().imageColumns);
        // The page has to have come in completely, or screenshots would catch it on its way.
        QTRY_COMPARE(Navigator::shared().top()->shown(), 1);
        rest();
    }
    // Pictures that are coming, or have only just come, hold the next press up. The second chapter's doesn't fill the window.
    void rest()
    {
        // At rest means that 350 ms apart the bottom edge shows the same place, no turn is running
        // and the top edge shows a picture. An empty bottom edge is accepted in chapter 1 alone.
        const auto isSeen = [this] {
            const double place = bottom();
            QTest::qWait(350);
            reader::settle(m_screen->window());
            return !m_logic->flip.isTurning() && top() >= 0 && bottom() == place && (place >= 0 || m_logic->curPage().chIdx == 1);
        };
        QVERIFY(QTest::qWaitFor(isSeen, 30'000));
    }
    // In pictures; negative where there is none.
    double placeAt(double y) const
    {
        const QImage shot = m_screen->window().grabWindow();
        // The colour (100, 51, 255) gives 100 / 20 + 51 / 255 = 5.2, a fifth down picture 5. The
        // middle column keeps clear of the margins at the sides.
        const QColor color = shot.pixelColor(shot.width() / 2, int(y));
        return color.blue() == 255 ? color.red() / 20 + color.green() / 255.0 : -1;
    }
    double top() const { return placeAt(m_logic->frame.textArea().top() + 1); }
    // QRectF::bottom() lies one past the last row, so this reads the last row but one, as top()
    // reads the second.
    double bottom() const { return placeAt(m_logic->frame.textArea().bottom() - 2); }

    TestSite m_site;
    std::unique_ptr<ReadingScreen> m_screen;
    BookPtr m_comic;
    // Set at every opening. The pointer from before a leave() is not to be used.
    Reader3rdLogic* m_logic = nullptr;
};

int main(int argc, char** argv)
{
    // Qt Quick chooses its renderer when the first window needs one, so this has to come before
    // any window.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    LongPagesTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "long_pages_test.moc"

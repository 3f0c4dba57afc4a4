// Pages that turn by themselves: from the words in view to the words in view, and never past somebody who isn't looking.
#include "reader/reading_screen.h"
#include "settings/trans.h"
#include "ui/view_window.h"

using namespace reader;

namespace {

// Eight numbered paragraphs: enough for several pages of the small window, and short enough that
// the chapter's end is reached before the timeouts.
QString textOf(int chapter)
{
    QString text;
    for (int i = 1; i <= 8; ++i)
        text += u"第%1回之%2：却说那人听了，点头不语。半晌方道：“你既来了，便是有缘；且坐下吃杯茶，慢慢的说与我听。”\n"_qs
                    .arg(chapter)
                    .arg(i);
    return text;
}

}

class AutoReadingTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { m_screen = std::make_unique<ReadingScreen>(QSize(400, 600)); }
    void cleanupTestCase() { m_screen.reset(); }
    // The settings outlive a test, and the tests change some of them. These values are also the
    // way of turning that must be back once reading by itself has ended.
    void init()
    {
        PrefsReadLayout::flip.set(FlipMode::cover);
        PrefsReadLayout::flipReverse.set(true);
        PrefsReadLayout::flipAutoSpeed.set(9);
    }
    void cleanup() { m_screen->leave(); }

    void wordsInView_data()
    {
        QTest::addColumn<FlipMode>("mode");
        QTest::newRow("scrolling") << FlipMode::scroll;
        QTest::newRow("erasing") << FlipMode::erase;
    }
    void wordsInView()
    {
        QFETCH(FlipMode, mode);
        PrefsReadLayout::flipAutoMode.set(mode);
        open({textOf(1), textOf(2), textOf(3)});
        // Away from the first page, or a reader that wrongly starts the chapter over would go
        // unnoticed.
        m_screen->type(Qt::Key_Right);
        QTRY_COMPARE(m_reader->curPage().pageIdx, 1);
        QTest::qWait(500);
        const qint64 start = m_reader->curPage().start;
        m_reader->panel.show(Read3rdPanel::AutoMini);
        QCOMPARE(m_reader->flip.way().mode, mode);
        QTRY_VERIFY(m_reader->flip.offset() > 0);
        // The pages have another size by then.
        QTest::qWait(700);
        // It keeps moving during the wait, so the place may have advanced a little, but by less
        // than 150 characters and never backwards.
        QVERIFY2(place() >= start && place() < start + 150, qPrintable(QString::number(place())));

        // Over the chapter's end, while the last lines are still there.
        QTRY_VERIFY_WITH_TIMEOUT(m_reader->curPage().chIdx == 1, 30000);
        // Taken before Escape, since the pages are cut anew afterwards. The page shown then has to
        // hold this very character: start <= end < its end.
        const qint64 end = place();
        m_screen->type(Qt::Key_Escape);
        QVERIFY(!m_reader->flip.isAutoReading());
        // The manual way of turning as init() has set it, and not the mode used for turning by
        // itself.
        const FlipWay way {FlipMode::cover, false, true};
        QVERIFY(m_reader->flip.way() == way);
        QTest::qWait(700);
        QCOMPARE(m_reader->curPage().chIdx, 1);
        QVERIFY(m_reader->curPage().start <= end && end < m_reader->curPage().end);
    }

    // A tap lets it rest and go on; the way out is there while it rests.
    void taps()
    {
        open({textOf(1), textOf(2)});
        m_reader->panel.show(Read3rdPanel::AutoMini);
        settle(m_screen->window(), 500);
        const QPoint middle(200, 300);
        m_screen->click(middle);
        QTRY_VERIFY(!m_reader->flip.isAutoReading());
        // A fraction of a page counts as well, so the smallest movement during the rest is
        // noticed.
        const double place = m_reader->flip.position().page();
        QTest::qWait(300);
        QCOMPARE(m_reader->flip.position().page(), place);
        m_screen->click(middle);
        QTRY_VERIFY(m_reader->flip.isAutoReading());
        // The button's label contains the speed, and init() has set the fastest one.
        click(Trans::tr("read_scrollSpeed") + u": "_qs + Trans::tr("typing_speed_fastest"));
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::Auto);
        settle(m_screen->window(), 500);
        click(Trans::tr("typing_flip_erase"));
        // The new mode holds at once, without a stop in between.
        QTRY_COMPARE(m_reader->flip.way().mode, FlipMode::erase);
        QVERIFY(m_reader->flip.isAutoReading());
        m_screen->click({200, 100});
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::AutoMini);

        // Beside the wake lock it goes on; any other panel ends it, also when it rests.
        m_reader->panel.show(Read3rdPanel::WakeLock);
        QVERIFY(m_reader->flip.isAutoReading());
        // Stopped first, so that the menu meets a reader at rest. It has to end the whole mode
        // even so, and the usual way of turning returns.
        m_reader->flip.stopAutoReading();
        m_reader->panel.show(Read3rdPanel::Menu);
        QVERIFY(!m_reader->flip.isAutoReading());
        QCOMPARE(m_reader->flip.way().mode, FlipMode::cover);
        // The click on erasing has stored that choice, and init() doesn't reset it for the tests
        // that follow.
        PrefsReadLayout::flipAutoMode.set(FlipMode::scroll);
    }

    void nobodyLooks()
    {
        open({textOf(1), textOf(2)});
        m_reader->panel.show(Read3rdPanel::AutoMini);
        QTRY_VERIFY(m_reader->flip.offset() > 0);
        QTest::qWait(700);
        m_screen->window().hide();
        // Read after hiding, so what moved before that doesn't count.
        const double place = m_reader->flip.position().page();
        QTest::qWait(500);
        QCOMPARE(m_reader->flip.position().page(), place);
        m_screen->window().show();
        QTRY_VERIFY(m_reader->flip.position().page() > place);
    }

    // The site doesn't answer: the chapter isn't passed over.
    void missingChapter()
    {
        // One sentence, so that the first chapter is soon over, and then a chapter without text.
        open({u"一句话。"_qs, {}, textOf(3)});
        m_reader->panel.show(Read3rdPanel::AutoMini);
        QTRY_VERIFY_WITH_TIMEOUT(m_reader->curPage().chIdx == 1, 20000);
        QTest::qWait(1500);
        QCOMPARE(m_reader->curPage().chIdx, 1);
        // It has gone into the missing chapter and stands at its start, neither skipping it nor
        // scrolling through the empty page.
        QCOMPARE(m_reader->flip.offset(), 0);
        // Its text comes after all.
        const ChapterPtr chapter = m_reader->book()->chapters[1];
        // Both the open book and the library get the text, so a retry finds it without asking the
        // site. Turning then goes on without another tap.
        chapter->content = textOf(2);
        await(Dbm::content().upsert(ChapterContent::formChapter(*chapter)));
        m_reader->content.retry();
        QTRY_VERIFY(m_reader->curPage().chIdx == 1 && m_reader->flip.offset() > 0 && m_reader->curPage().columns);
    }

    void otherBooks()
    {
        open({textOf(1)});
        // A comic can't turn by itself, so the request is refused and the menu stays as it was.
        m_reader->book()->type = BookType::comic;
        m_reader->panel.show(Read3rdPanel::Menu);
        m_reader->panel.show(Read3rdPanel::AutoMini);
        QCOMPARE(m_reader->panel.panel(), Read3rdPanel::Menu);
    }

private:
    // Each call stores a book under a new address, so no place or text from a former test is
    // found. The address is on this machine, so asking for a missing chapter never leaves it. A
    // QTRY that fails here ends open() but not the test that called it.
    void open(const QStringList& texts)
    {
        static int count = 0;
        const BookPtr book = ReadingScreen::stored(u"https://127.0.0.1:1/auto%1"_qs.arg(++count), texts);
        m_reader = m_screen->open(book, {{u"index"_qs, u"0"_qs}});
        QTRY_VERIFY(m_reader->curPage().columns);
        QTest::qWait(400);
    }
    // Of the first character in view.
    qint64 place()
    {
        // hold() has to come first: it takes up what is in view now, and in() then gives that as a
        // position within the chapter.
        m_reader->place.hold();
        return m_reader->place.in(m_reader->curPage().chUrl);
    }
    // Finds an item by its visible text and clicks on its centre, so the label has to match in the
    // language of the test.
    void click(const QString& text)
    {
        const QQuickItem* item = ViewWindow::find(m_screen->contentItem(), "text", text);
        QVERIFY2(item, qPrintable(text));
        m_screen->click(ViewWindow::centre(item));
    }

    std::unique_ptr<ReadingScreen> m_screen;
    // Set by open() and of use only until cleanup() leaves the page.
    Reader3rdLogic* m_reader = nullptr;
};

QTEST_MAIN(AutoReadingTest)
#include "auto_reading_test.moc"

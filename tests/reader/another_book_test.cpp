// Another book takes the place of the one that is read: on a page of its own, which nobody sees come.
#include "reader/reading_screen.h"
#include "store/reader_database.h"
#include "ui/navigation/get_navigation_ext.h"

#include <QApplication>

using namespace reader;

namespace {

// Five chapters, each begun by a heading line, with sixty paragraphs so that a chapter fills more
// than one page of the window.
QString novel(const QString& name)
{
    QString text;
    for (int chapter = 1; chapter <= 5; ++chapter) {
        text += u"第%1章 风起\n"_qs.arg(chapter);
        for (int i = 1; i <= 60; ++i)
            text += u"　　%1第%2回，却说那人听了，点头不语。半晌方说，你既来了，便是有缘。\n"_qs.arg(name).arg(i);
    }
    return text;
}

// How much is written on what the window shows.
int inkOf(const QImage& picture)
{
    int ink = 0;
    for (int y = 60; y < picture.height() - 60; y += 2) {
        for (int x = 0; x < picture.width(); x += 2)
            ink += qGray(picture.pixel(x, y)) < 128;
    }
    return ink;
}

}

// One window and two stored books serve all the tests. The two pointers keep the state they had
// after the setup, so they fall behind the library once a test reads on, and some tests depend on
// that.
class AnotherBookTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_screen = std::make_unique<ReadingScreen>(QSize(700, 500));
        QVERIFY(QTest::qWaitForWindowExposed(&m_screen->window()));
        // Both books get the same text under different names, so their pages can be compared by
        // ink. Each is opened and left once, then fetched again, so that the pointers hold what
        // reading has stored.
        for (BookPtr* book : {&m_book, &m_other}) {
            *book = ReadingScreen::importText(book == &m_book ? u"甲"_qs : u"乙"_qs, novel(u"书"_qs));
            open(*book);
            m_screen->leave();
            *book = await(Dbm::book().get((*book)->bookUrl));
        }
    }
    void cleanupTestCase() { m_screen.reset(); }
    void cleanup()
    {
        // Closes pages until one is reached that can't be closed. It also serves between the
        // rounds of a test that opens the reader more than once.
        Navigator::shared().closeUntil([](const Route& route) { return !route.isClosable(); });
        settle(m_screen->window());
    }

    // What isn't a number says nothing, and then the book opens where it was left, by whomever.
    void byItsRoute()
    {
        auto& reader = open(m_book);
        reader.toChapterAtProgress(4, 0);
        QTRY_COMPARE(reader.curPage().chIdx, 4);
        m_screen->leave();
        QTRY_COMPARE(await(Dbm::book().get(m_book->bookUrl))->durChapterIndex, 4);
        // The pointer is out of date on purpose: it shows below that the place comes from the
        // library and not from the object handed over.
        QVERIFY(m_book->durChapterIndex != 4);
        // "much" is no number, "nan" is one that parses but says nothing, and 7 lies beyond the
        // end and becomes 1.0. "last" is no chapter number either, so the first two rounds have to
        // end in chapter 4.
        for (const auto& [progress, expected] :
            {std::pair(u"much"_qs, std::optional<double>()), {u"nan"_qs, {}}, {u"7"_qs, 1.0}}) {
            const auto& again = *m_screen->open(m_book, {{"index", "last"}, {"progress", progress}});
            QCOMPARE(again.place.pendingProgress, expected);
            QTRY_VERIFY(again.curPage().columns);
            if (!expected)
                QCOMPARE(again.curPage().chIdx, 4);
            m_screen->leave();
        }
        // Another program knows the chapter, and no words in it.
        const BookPtr before = await(Dbm::book().get(m_book->bookUrl));
        QVERIFY(BookProps::place(*before));
        // The library's time becomes one later than that of "before", so its chapter 1 wins over
        // the object's chapter 4. The emptied readConfig takes away the exact place, which would
        // still point into the old chapter.
        await(Dbm::book().update(before->bookUrl,
            {store::set<&BookFields::durChapterIndex>(1), store::set<&BookFields::durChapterTitle>(u"第2章 风起"_qs),
                store::set<&BookFields::durChapterTime>(before->durChapterTime + 1),
                store::set<&BookFields::readConfig>(QString())}));
        const auto& newer = *m_screen->open(before);
        QTRY_VERIFY(newer.curPage().columns);
        settle(m_screen->window());
        QCOMPARE(newer.curPage().chIdx, 1);
        m_screen->leave();
        // The reader's page without a book has to open and to close again like others.
        Navigator::shared().open(QStringLiteral("/read3rd"));
        settle(m_screen->window());
        QCOMPARE(Logic::find<Reader3rdLogic>()->bookUrl(), QString());
        Navigator::shared().back();
        QTRY_COMPARE(Navigator::shared().routes().size(), 1);
    }

    void whileTheLibraryCantBeRead()
    {
        await(Dbm::dataDatabase()->execute({"ALTER TABLE books RENAME TO away"}));
        // A failing QTRY returns from the test at once. The guard brings the table back even then,
        // or the tests after this one would have no library.
        const auto restore = qScopeGuard([] { await(Dbm::dataDatabase()->execute({"ALTER TABLE away RENAME TO books"})); });
        const auto& reader = *m_screen->open(m_book);
        QTRY_VERIFY(reader.curPage().columns);
        // Whatever goes on beside the text has begun, too.
        QTRY_VERIFY(!reader.system.timeText().isEmpty());
    }

    // Then the pages get their size before the library tells that others have read on.
    void whileTheLibraryIsBusy()
    {
        const BookPtr before = await(Dbm::book().get(m_book->bookUrl));
        await(Dbm::book().update(before->bookUrl, {store::set<&BookFields::durChapterTime>(before->durChapterTime + 1)}));
        // Not awaited: the task sleeps on the database for 600 ms, so what the reader asks of the
        // library has to queue behind it while the pages are laid out.
        start(Dbm::dataDatabase()->run([](store::Connection&) { QThread::msleep(600); }), u"keeping the library busy"_qs);
        const auto& reader = *m_screen->open(before);
        QTRY_VERIFY(reader.curPage().columns);
    }

    void withoutAnEmptyFrame()
    {
        for (const bool hasMenu : {false, true}) {
            auto& reader = open(m_book);
            if (hasMenu)
                reader.panel.show(Read3rdPanel::Menu);
            settle(m_screen->window());
            const QImage before = m_screen->window().grabWindow();
            // Makes sure that there is text to compare with, or an empty page would pass below.
            QCOMPARE_GT(inkOf(before), 500);
            QElapsedTimer time;
            time.start();
            reader.setBook(m_other);
            // The other book has a page and a logic of its own, so "reader" must not be used after
            // setBook().
            const auto& other = *Logic::find<Reader3rdLogic>();
            QCOMPARE(other.bookName(), u"乙"_qs);
            // Only frames with laid out text are counted, so the loop goes on until twenty of
            // those were seen, however long the text takes. Before 250 ms have passed an empty
            // frame is a failure; later ones are skipped.
            for (int frames = 0; frames < 20; frames += other.curPage().columns ? 1 : 0) {
                QCoreApplication::processEvents();
                const QImage picture = m_screen->window().grabWindow();
                // What takes longer is waited for in sight.
                if (time.elapsed() >= 250 && !other.curPage().columns)
                    continue;
                // Half the ink leaves room for another page of the same text, but not for a blank
                // one.
                QCOMPARE_GT(inkOf(picture), inkOf(before) / 2);
                // The menu's bar, or the page's edge.
                QCOMPARE(picture.pixel(350, 3), before.pixel(350, 3));
            }
            // QTest calls cleanup() only after the whole test, and the second round needs a fresh
            // start.
            cleanup();
        }
    }

    void fromElsewhere()
    {
        open(m_book);
        Navigator::shared().open(u"/book"_qs, QVariant::fromValue(m_other));
        settle(m_screen->window());
        GetNavigationExt::gotoRead(m_other, 3);
        // The logic is looked up again at each try, since the former reader answers until the new
        // one has taken its place.
        QTRY_COMPARE(Logic::find<Reader3rdLogic>()->bookUrl(), m_other->bookUrl);
        const auto& reader = *Logic::find<Reader3rdLogic>();
        QTRY_VERIFY(reader.curPage().columns);
        QCOMPARE(reader.curPage().chIdx, 3);
        settle(m_screen->window());
        // It has the keyboard. Its text came just now: a key before that was meant for the former one.
        QTRY_VERIFY(!reader.flip.isTurning());
        m_screen->type(Qt::Key_Right);
        QTRY_COMPARE(reader.curPage().pageIdx, 1);
        Navigator::shared().back();
        // One step back leaves a single route, so the former reader doesn't lie beneath the new
        // one.
        QTRY_COMPARE(Navigator::shared().routes().size(), 1);
    }

    void whileThePagesTurnByThemselves()
    {
        auto& reader = open(m_book);
        reader.panel.show(Read3rdPanel::AutoMini);
        QVERIFY(reader.flip.isAutoReading());
        reader.setBook(m_other);
        const auto& other = *Logic::find<Reader3rdLogic>();
        // Nobody chooses the panel again: the new reader has to go on turning by itself.
        QTRY_VERIFY(other.curPage().columns && other.flip.isMoving());
        QCOMPARE(other.panel.panel(), Read3rdPanel::AutoMini);
    }

    // What the user has arranged beside the text is no matter of the book.
    void withThePanelsAsTheyWere()
    {
        auto& reader = open(m_book);
        reader.panel.showSide(Read3rdPanel::Bookmarks);
        reader.toc.toggleOrder();
        reader.rules.toggleOrder();
        reader.themeEditor.setProperty("tab", 1);
        reader.openAt(m_other, {}, {});
        const auto& other = *Logic::find<Reader3rdLogic>();
        QCOMPARE(other.bookUrl(), m_other->bookUrl);
        QCOMPARE(other.panel.property("tab"), Read3rdPanel::Bookmarks);
        QCOMPARE(other.themeEditor.property("tab"), 1);
        QVERIFY(!other.toc.isPositive() && !other.rules.isPositive());
        // These two were never toggled. They show that each order is carried over by itself and
        // not all of them reversed.
        QVERIFY(other.bookmarks.isPositive() && other.fts.isPositive());
    }

    // Its source was changed on a page that lies over it.
    void belowOthers()
    {
        open(m_book).panel.show(Read3rdPanel::Menu);
        settle(m_screen->window());
        Navigator::shared().open(u"/book"_qs, QVariant::fromValue(m_book));
        settle(m_screen->window());
        // The page on top keeps the keyboard while the reader beneath it is replaced, so the item
        // with the focus is compared before and after.
        const QQuickItem* focus = m_screen->window().activeFocusItem();
        GetNavigationExt::updateReader(m_book->bookUrl, m_other);
        auto& reader = *Logic::find<Reader3rdLogic>();
        QCOMPARE(reader.bookUrl(), m_other->bookUrl);
        QTRY_VERIFY(reader.curPage().isNormal());
        settle(m_screen->window());
        QCOMPARE(Navigator::shared().current(), u"/book"_qs);
        QCOMPARE(m_screen->window().activeFocusItem(), focus);
        // Covered by the other page, the new reader has to know that nobody sees it, and to learn
        // otherwise once that page is closed.
        QVERIFY(!reader.flip.isInSight());
        Navigator::shared().back();
        QTRY_VERIFY(reader.flip.isInSight());
        QCOMPARE(reader.panel.panel(), Read3rdPanel::Menu);
        // The first tap closes the menu, as it would have done before.
        settle(m_screen->window());
        m_screen->click({350, 250});
        QTRY_COMPARE(reader.panel.panel(), Read3rdPanel::None);
    }

private:
    // Opens the book at its third chapter and waits for its pages. The reference holds only until
    // another reader takes the place of this one.
    Reader3rdLogic& open(const BookPtr& book)
    {
        auto& reader = *m_screen->open(book, {{"index", "2"}});
        // QTRY_VERIFY returns without a value when it fails, which only a void function allows,
        // hence the lambda. A failure is recorded, but open() goes on.
        [&] { QTRY_VERIFY(reader.curPage().columns); }();
        settle(m_screen->window());
        return reader;
    }

    std::unique_ptr<ReadingScreen> m_screen;
    BookPtr m_book;
    BookPtr m_other;
};

int main(int argc, char** argv)
{
    // Has to be set before the first window is made. The software renderer needs no graphics card,
    // so the pictures can be grabbed on any machine.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    AnotherBookTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "another_book_test.moc"

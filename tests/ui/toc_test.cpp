/*
 * Checks the logic behind a table of contents, first alone and then joined to its widget in a
 * window. Books are made with numbered chapters, and the visible rows are read back as a short
 * string of those numbers, which shows the effect of filter, order and folding at once. The window
 * tests compare scroll positions worked out from the row height. The widget there refers to a
 * logic object on the test's stack, so it is unloaded before the test returns.
 */
#include "base/event_bus.h"
#include "ui/books/toc_logic.h"
#include "view_window.h"

#include <QSignalSpy>

using namespace reader;

namespace {

// Chapters count from 0: the one at index 10 has the address "url10" and the title "Chapter 10".
// Tests use these addresses to name parents and to send events.
BookPtr bookOf(int count)
{
    auto book = std::make_shared<Book>();
    book->bookUrl = "book";
    for (int i = 0; i < count; ++i) {
        const QString number = QString::number(i);
        book->chapters.append(std::make_shared<Chapter>(ChapterFields {.url = "url" + number, .title = "Chapter " + number}));
    }
    return book;
}

// Cuts off the eight characters of "Chapter ", so "Chapter 10" gives "10". Titles that a test sets
// itself need the same beginning.
QString titles(const TocLogic& toc)
{
    QStringList titles;
    for (const ChapterPtr& chapter : toc.chapters())
        titles.append(chapter->title.mid(8));
    return titles.join(' ');
}

}

class TocTest : public QObject {
    Q_OBJECT

private slots:
    // High enough for the widgets of 300 by 700 that the tests load.
    void initTestCase() { m_window = std::make_unique<ViewWindow>(QSize(300, 800)); }
    void cleanupTestCase() { m_window.reset(); }

    void rows()
    {
        TocLogic toc;
        toc.setBook(bookOf(12));
        toc.setFilter("1");
        QCOMPARE(titles(toc), "1 10 11");
        toc.toggleOrder();
        QCOMPARE(titles(toc), "11 10 1");
        // The titles have a capital C, so nothing is found: the filter heeds case.
        toc.setFilter("chapter");
        QCOMPARE(toc.rowCount(), 0);
        // Choosing clears the filter before the owner is told.
        toc.setFilter("10");
        QString chosen;
        toc.onSelect = [&](const ChapterPtr& chapter) { chosen = chapter->url + ' ' + toc.filter(); };
        toc.toChapter(0);
        // Row 0 means the filtered list, "10" alone. The order is still reversed, so had the row
        // been looked up after clearing the filter, it would have been chapter 11.
        QCOMPARE(chosen, "url10 ");
        QCOMPARE(toc.rowCount(), 12);
    }

    // As they are shown.
    void convertedTitles()
    {
        const BookPtr book = bookOf(3);
        book->chapters[1]->title = u"Chapter 发现"_qs;
        book->chapters[1]->pureTitle = u"Chapter 發現"_qs;
        TocLogic toc;
        toc.setBook(book);
        // The filter is found in pureTitle, while titles() reads the unconverted title; that is
        // why the two scripts differ here.
        toc.setFilter(u"發現"_qs);
        QCOMPARE(titles(toc), u"发现"_qs);
    }

    // Entries below others are indented. All can be read, and folded away below theirs.
    void levels()
    {
        const BookPtr book = bookOf(5);
        // A tag holds the address of the entry above: 1 and 3 lie below 0, 2 lies below 1, and 4
        // stands alone. So 2 is at level 2.
        book->chapters[1]->tag = "url0";
        book->chapters[2]->tag = "url1";
        book->chapters[3]->tag = "url0";
        TocLogic toc;
        QString chosen;
        toc.onSelect = [&](const ChapterPtr& chapter) { chosen = chapter->url; };
        toc.setBook(book);
        QCOMPARE(toc.data(toc.index(2), toc.roleNames().key("level")), 2);
        // An entry with others below it is chosen like any chapter; it doesn't fold instead.
        toc.toChapter(1);
        QCOMPARE(chosen, "url1");

        toc.toggleFold(1);
        QCOMPARE(titles(toc), "0 1 3 4");
        // Folding 0 hides 1 and 3 with all that is below them. count() still gives the 5 chapters,
        // not the 2 rows.
        toc.toggleFold(0);
        QCOMPARE(titles(toc), "0 4");
        QCOMPARE(toc.count(), 5);
        toc.toggleOrder();
        QCOMPARE(titles(toc), "4 0");
        toc.toggleOrder();
        // What is looked for shows up.
        toc.setFilter("2");
        // Chapter 2 is folded away twice, and the search finds it without unfolding anything:
        // afterwards the rows are "0 4" again.
        QCOMPARE(titles(toc), "2");
        toc.setFilter({});
        QCOMPARE(titles(toc), "0 4");
        book->durChapterIndex = 3;
        toc.goToCurrent();
        // Only what hides the current chapter 3 is opened. Entry 1 stays folded, so 2 is still
        // missing until the next toggle.
        QCOMPARE(titles(toc), "0 1 3 4");
        toc.toggleFold(1);
        QCOMPARE(titles(toc), "0 1 2 3 4");
    }

    void marks()
    {
        const BookPtr book = bookOf(3);
        book->chapters[1]->isRead = 1;
        TocLogic toc;
        toc.setBook(book);
        // Names another book, so chapter 0 must stay unread although its address matches.
        Event::bus().fire(ReadEvent {"another", {"url0"}, 1, 1});
        // The empty third value leaves isRead as it was, 1 for chapter 1 and 0 for chapter 0; the
        // fourth sets isGain.
        Event::bus().fire(ReadEvent {"book", {"url0", "url1"}, {}, 1});
        QTRY_COMPARE(book->chapters[1]->isGain, 1);
        QCOMPARE(book->chapters[1]->isRead, 1);
        QCOMPARE(book->chapters[0]->isRead, 0);
        QCOMPARE(book->chapters[2]->isGain, 0);
    }

    // The chapter in view comes to the middle of the window and is marked, in a list of thousands too.
    void jumps()
    {
        TocLogic toc;
        const BookPtr book = bookOf(3000);
        book->durChapterIndex = 100;
        toc.setBook(book);
        QQuickItem* view = m_window->load(
            "TocWidget { required property var toc; logic: toc; width: 300; height: 700 }", {{"toc", QVariant::fromValue(&toc)}});
        QVERIFY(view);
        QQuickItem* list = ViewWindow::find(view, "count", 3000);
        QVERIFY(list);
        // A ListView may shift its origin as it estimates the height of rows it hasn't built, so
        // contentY alone doesn't tell the distance from the first row.
        const auto place = [&] { return list->property("contentY").toDouble() - list->property("originY").toDouble(); };
        // Only rows near the visible part exist as items, so the marked one can't be found while
        // the list is at its top.
        QCOMPARE(ViewWindow::count(view, "current", true), 0);
        toc.goToCurrent();
        // Rows are 44 high and 280 remains above a centred one: 100 * 44 - 280 = 4120.
        QTRY_COMPARE(place(), 4120);
        QCOMPARE(ViewWindow::count(view, "current", true), 1);
        // The list follows the reader, and stays where the user has scrolled it when nothing was read.
        book->durChapterIndex = 200;
        toc.followBook();
        QTRY_COMPARE(place(), 200 * 44 - 280);
        QCOMPARE(ViewWindow::count(view, "current", true), 1);
        toc.goToIndex(3);
        // Row 3 can't be centred, as 3 * 44 - 280 is below 0, so the list stops at its start.
        QTRY_COMPARE(place(), 0);
        toc.followBook();
        // A check that retries would pass at once. The pause gives an unwanted scroll the time to
        // show.
        QTest::qWait(50);
        QCOMPARE(place(), 0);
        book->durChapterIndex = 100;
        toc.toggleOrder();
        toc.goToCurrent();
        // In reversed order chapter 100 of 3000 is row 2999 - 100 = 2899.
        QTRY_COMPARE(place(), 2899 * 44 - 280);
        toc.goToLast();
        QTRY_COMPARE(place(), 3000 * 44 - list->height());
        // What is typed shows the hits from the first one; without it the list is where the book is.
        toc.setFilter("Chapter 2");
        QTRY_COMPARE(place(), 0);
        toc.setFilter({});
        QTRY_COMPARE(place(), 2899 * 44 - 280);
        toc.goToLast();
        QTRY_COMPARE(place(), 3000 * 44 - list->height());
        // Other chapters or marks leave the list where it is.
        toc.rebuild();
        QTest::qWait(50);
        QCOMPARE(place(), 3000 * 44 - list->height());
        // The chapters may come late.
        const BookPtr late = bookOf(0);
        late->durChapterIndex = 100;
        toc.setBook(late);
        // There is no row to go to yet. The wish has to be kept until rebuild() finds the
        // chapters, and the order is still reversed then.
        toc.goToCurrent();
        late->chapters = book->chapters;
        toc.rebuild();
        QTRY_COMPARE(place(), 2899 * 44 - 280);
        // Deletes the widget while the logic object it refers to still exists.
        m_window->load("Item {}");
    }

    // In place of a count of chapters that nobody could get.
    void chaptersThatDontCome()
    {
        TocLogic toc;
        const BookPtr book = bookOf(0);
        toc.setBook(book);
        QQuickItem* view = m_window->load(
            "TocWidget { required property var toc; logic: toc; width: 300; height: 700 }", {{"toc", QVariant::fromValue(&toc)}});
        QVERIFY(view);
        // The error item is there from the start and merely hidden, so its visibility is asked.
        // The total isn't found at all until there are chapters.
        const auto hasFailed = [&] { return ViewWindow::find(view, "text", "empty_message_error")->isVisible(); };
        QVERIFY(!ViewWindow::find(view, "text", "read_toc_chapter_total"));
        QVERIFY(!hasFailed());
        // Having no chapters isn't a failure yet; a loading that ends without any is. A new
        // attempt takes the message away again.
        book->chaptersLoading = true;
        book->chaptersLoading = false;
        QVERIFY(hasFailed());
        book->chaptersLoading = true;
        QVERIFY(!hasFailed());
        // The chapters arrive before loading is reported as over, so its end finds them and no
        // error shows.
        book->chapters = bookOf(3)->chapters;
        toc.rebuild();
        book->chaptersLoading = false;
        QVERIFY(!hasFailed());
        QVERIFY(ViewWindow::find(view, "text", "read_toc_chapter_total"));
        m_window->load("Item {}");
    }

private:
    std::unique_ptr<ViewWindow> m_window;
};

QTEST_MAIN(TocTest)
#include "toc_test.moc"

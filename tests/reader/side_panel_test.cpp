// Bookmarks and searches lead to their words, in whatever layout the pages are by then.
#include "reader/reading_screen.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "store/bookmark_dbm.h"
#include "ui/view_window.h"

#include <source_dir.h>

#include <QScopeGuard>

using namespace reader;

namespace {

// Drives a reader in its window and checks that bookmarks and search hits open the page that holds
// their words, after font, window size or text conversion have changed. One ReadingScreen serves
// the whole run; each test opens a book on it, which sets m_reader anew, and cleanup() leaves the
// reader again. Panels are worked by clicks on items that are looked up by a property and its
// value. After a change of page or layout, rest() has to come before the page's text is read.
constexpr QSize kSize(700, 500);
const QString data = READER_SOURCE_DIR "/../shared/data/";

// Puts one space for each line break, so the text keeps its length; the argument is a copy, so the
// caller's string stays as it is.
QString onOneLine(QString text) { return text.replace('\n', ' '); }

}

class SidePanelTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // A skip here skips all tests of the class, before the screen is made.
        if (!QFileInfo::exists(data))
            QSKIP("without books");
        m_screen = std::make_unique<ReadingScreen>(kSize);
    }
    void cleanupTestCase() { m_screen.reset(); }
    void init()
    {
        // bookmarks() ends with font 12 in a window of 1200 x 800, and search() with font 14, 20
        // or 26, so each test has to be brought back to these values.
        PrefsReadLayout::flip.set(FlipMode::cover);
        PrefsReadLayoutOld::fontSize.set(18);
        m_screen->window().resize(kSize);
    }
    void cleanup() { m_screen->leave(); }

    void bookmarks()
    {
        open(novel(), 5);
        QStringList marked;
        // Three pages in a row are marked, each remembered by its first 20 characters; the page
        // after a marked one must not count as marked.
        for (int i = 0; i < 3; ++i) {
            press("read_addBookmark");
            QTRY_VERIFY(m_reader->isInBookmark());
            marked.append(pageText().left(20));
            turn();
            QVERIFY(!m_reader->isInBookmark());
        }
        // Marked in font 18 at 700 x 500, the pages are looked for in font 32 at 375 x 667, then
        // in font 12 at 1200 x 800, so page numbers from the first layout lead nowhere useful.
        for (const int font : {32, 12}) {
            PrefsReadLayoutOld::fontSize.set(font);
            m_screen->window().resize(font == 32 ? QSize(375, 667) : QSize(1200, 800));
            rest();
            // The list has to keep the order in which the pages were marked, since row 0 is
            // compared with marked[0] and so on.
            for (int row = 0; row < marked.size(); ++row) {
                showTab("read_bookmarks");
                click("markId", m_reader->bookmarks.list()->index(row, 0).data(Qt::UserRole + 1));
                QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::None);
                rest();
                QVERIFY2(pageText().contains(marked[row]), qPrintable(marked[row] + " isn't in " + pageText()));
                QVERIFY(m_reader->isInBookmark());
            }
        }
        // A bookmark of this page, whatever its number was.
        const auto count = [&] { return await(Dbm::bookmark().gets(m_reader->bookUrl())).size(); };
        // The reader still stands on the page of the last bookmark clicked. One press may take
        // only one bookmark, so 3 become 2, even if several of them share this larger page.
        press("read_removeBookmark");
        QTRY_COMPARE(count(), 2);
        // The other way to delete: by id from the list, wherever the reader stands. The store and
        // the list both have to follow.
        m_reader->bookmarks.remove(m_reader->bookmarks.list()->index(0, 0).data(Qt::UserRole + 1).toString());
        QTRY_COMPARE(count(), 1);
        QCOMPARE(m_reader->bookmarks.list()->count(), 1);
        showTab("read_bookmarks");
        // The one bookmark left doesn't match this keyword; the list is filtered at once, so there
        // is no waiting.
        m_reader->bookmarks.setKeyword(u"没有"_qs);
        QCOMPARE(m_reader->bookmarks.list()->count(), 0);
    }

    // The words are found once its chapter is there.
    void bookmarkOfAnUnreadChapter()
    {
        const BookPtr book = novel();
        open(book, 0);
        // The table of contents must have been read before chapter 60 can be asked for its title.
        QTRY_VERIFY(m_reader->book()->chapters.size() > 100);
        const QString title = m_reader->book()->chapters[60]->title;
        QFile file(data + u"红楼梦.txt"_qs);
        QVERIFY(file.open(QIODevice::ReadOnly));
        const QString text = QString::fromUtf8(file.readAll());
        // The title may stand in the file more than once; the last place is taken as the chapter's
        // start.
        const qsizetype start = text.lastIndexOf(title);
        QVERIFY(start > 0);
        // Goes 3000 characters into the chapter and on to the next line break, so the words are
        // far from the page that a mere jump to the chapter would show.
        const QString words = text.mid(text.indexOf('\n', start + 3000), 200).trimmed().left(20);
        // Only the chapter and the words are filled in, no place within the chapter, so the page
        // can only be found by the words.
        Bookmark bookmark = Bookmark::empty();
        bookmark.bookUrl = book->bookUrl;
        bookmark.chapterIndex = 60;
        bookmark.chapterName = title;
        bookmark.content = words;
        await(Dbm::bookmark().add(bookmark));
        showTab("read_bookmarks");
        QTRY_VERIFY(ViewWindow::find(m_screen->contentItem(), "markId", bookmark.id()));
        click("markId", bookmark.id());
        QTRY_COMPARE(m_reader->curPage().chIdx, 60);
        QTRY_VERIFY2(pageText().contains(words), qPrintable(words + " isn't in " + pageText()));
    }

    // Pressed twice in a row, the second press takes back the first.
    void twoPresses()
    {
        open(novel(), 8);
        m_reader->action.toggleBookmark();
        QVERIFY(m_reader->isInBookmark());
        m_reader->action.toggleBookmark();
        QVERIFY(!m_reader->isInBookmark());
        // A late write to the store would show up within this time; counting at once could pass
        // too early.
        QTest::qWait(200);
        QCOMPARE(await(Dbm::bookmark().gets(m_reader->bookUrl())).size(), 0);
        m_screen->leave();

        // Also where the text hasn't come yet.
        m_reader = m_screen->open(ReadingScreen::stored(u"https://127.0.0.1:1/empty"_qs, {{}, {}}), {{u"index"_qs, u"1"_qs}});
        QTRY_VERIFY(m_reader->content.getCurData());
        for (const bool isMarked : {true, false}) {
            m_reader->action.toggleBookmark();
            QCOMPARE(m_reader->isInBookmark(), isMarked);
        }
    }

    void search()
    {
        open(ReadingScreen::import(data + "moby-dick.epub"), 3);
        showTab("read_toc_search");
        click("placeholderText", Trans::tr("common_keywordHint"));
        // The keys go to whatever has the focus, which the click gave to the search field.
        for (const char letter : std::string_view("WHALING VOY"))
            QTest::keyClick(&m_screen->window(), letter);
        QCOMPARE(m_reader->ftsKeyword(), "WHALING VOY");
        QTRY_VERIFY(m_reader->fts.list()->count() > 0);
        const int count = m_reader->fts.list()->count();
        for (int row = 0; row < count; ++row) {
            // Rows 0, 1, 2, 3 are opened in font 14, 20, 26, 14, so hits are found in a layout
            // other than the one before.
            PrefsReadLayoutOld::fontSize.set(14 + 6 * (row % 3));
            showTab("read_toc_search");
            const QVariant chapter = m_reader->fts.list()->index(row, 0).data(Qt::UserRole + 1);
            m_reader->fts.toFts(chapter.toString());
            QTRY_COMPARE(m_reader->curPage().chUrl, chapter.toString());
            rest();
            QVERIFY2(pageText().contains(u"whaling voy"_qs, Qt::CaseInsensitive), qPrintable(pageText()));
        }
        // A hit of which the chapter is gone leaves everything as it is.
        showTab("read_toc_search");
        m_reader->action.toFts({.url = u"gone"_qs}, u"whale"_qs);
        QCOMPARE(m_reader->panel.panel(), Read3rdPanel::Toc);
    }

    // Most chapters were stored before the conversion was chosen.
    void searchOfConvertedTexts()
    {
        // A failed check returns early, and init() doesn't reset the conversion, so the guard
        // keeps it from reaching the next test.
        const auto restore = qScopeGuard([] { PrefsReadControl::openCC.set(u"none"_qs); });
        open(novel(), 3);
        PrefsReadControl::openCC.set(u"s2t"_qs);
        QTRY_VERIFY(m_reader->content.curChapter()->showContent().contains(u'說'));
        // Head and foot name the chapter as it is stored.
        QCOMPARE(m_reader->curPage().chTitle, m_reader->content.curChapter()->title);
        // The keyword is in simplified characters although the pages now show traditional ones.
        m_reader->fts.searchFor(u"宝玉"_qs);
        QTRY_VERIFY(m_reader->fts.list()->count() > 50);
        QSet<QString> titles;
        for (const ChapterPtr& chapter : m_reader->book()->chapters)
            titles += chapter->showTitle();
        for (int row = 0; row < m_reader->fts.list()->count(); ++row) {
            // A hit's heading must be a title as it is shown, after conversion, not as it is
            // stored.
            const QString heading = m_reader->fts.list()->index(row, 0).data(Qt::UserRole + 2).toString();
            QVERIFY2(titles.contains(heading), qPrintable(heading));
        }
        // A percent sign is a wildcard in SQL's LIKE; here it has to count as a plain character,
        // which finds nothing.
        m_reader->fts.searchFor(u"宝%玉"_qs);
        QTRY_COMPARE(m_reader->fts.list()->count(), 0);
    }

    void selectedWords()
    {
        open(novel(), 6);
        const auto searchSelected = [this] {
            m_reader->selection.begin(m_reader->curPage().chUrl, int(m_reader->curPage().start) + 60);
            m_reader->selection.extendTo(int(m_reader->curPage().start) + 63);
            const QString selected = m_reader->selection.text();
            m_reader->selection.onMenuAction(u"read_menu_fts"_qs);
            return selected;
        };
        // Every second time it only takes the marks away.
        for (int times = 0; times < 2; ++times) {
            const QString selected = searchSelected();
            QCOMPARE(m_reader->panel.panel(), Read3rdPanel::Toc);
            QCOMPARE(m_reader->ftsKeyword(), selected);
            QTRY_VERIFY(m_reader->fts.list()->count() > 0);
            m_reader->panel.home();
            searchSelected();
            QCOMPARE(m_reader->panel.panel(), Read3rdPanel::None);
            QCOMPARE(m_reader->ftsKeyword(), QString());
        }
    }

private:
    BookPtr novel()
    {
        // Imported once for the whole run, but its bookmarks are removed at each call, as tests
        // count them from zero.
        if (!m_novel)
            m_novel = ReadingScreen::import(data + u"红楼梦.txt"_qs);
        await(Dbm::bookmark().removeAll(m_novel->bookUrl));
        return m_novel;
    }
    void open(const BookPtr& book, int chapter)
    {
        m_reader = m_screen->open(book, {{u"index"_qs, QString::number(chapter)}});
        QTRY_VERIFY(m_reader->curPage().columns);
        rest();
    }
    // Nothing moves, and everything was laid out for this window.
    void rest()
    {
        // Just after a change the old page still stands there, at rest and with columns, so the
        // check below would pass too early without this wait.
        QTest::qWait(550);
        QTRY_VERIFY(!m_reader->flip.isTurning() && m_reader->curPage().columns);
        settle(m_screen->window());
    }
    void turn()
    {
        m_screen->type(Qt::Key_Right);
        rest();
    }
    void click(const char* property, const QVariant& value)
    {
        const QQuickItem* item = ViewWindow::find(m_screen->contentItem(), property, value);
        // Returns if nothing was found, so that no null item is passed on.
        QVERIFY2(item, qPrintable(value.toString()));
        m_screen->click(ViewWindow::centre(item));
    }
    void press(const char* label)
    {
        m_reader->panel.show(Read3rdPanel::Menu);
        settle(m_screen->window());
        click("label", Trans::tr(label));
        // The menu is closed again, or it would still be open when the next key is typed.
        m_screen->type(Qt::Key_Escape);
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::None);
    }
    void showTab(const char* title)
    {
        m_reader->panel.show(Read3rdPanel::Toc);
        // The tabs must be there before one can be clicked, and the chosen tab's content before a
        // caller looks into it.
        settle(m_screen->window());
        click("modelData", Trans::tr(title));
        settle(m_screen->window());
    }
    QString pageText() const { return onOneLine(ReadingScreen::textOf(m_reader->curPage())); }

    std::unique_ptr<ReadingScreen> m_screen;
    BookPtr m_novel;
    // Not owned; null until the first open().
    Reader3rdLogic* m_reader = nullptr;
};

QTEST_MAIN(SidePanelTest)
#include "side_panel_test.moc"

// Makes books of novels on the web as a reader does: from a chapter in the browser to the reading screen, and on when the site
// is gone.
#include "books/book_on_read.h"
#include "net/cookie_store.h"
#include "reader/reading_screen.h"
#include "reader/scripted_sites.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "support/quick_motion.h"
#include "support/web_test_main.h"
#include "ui/view_window.h"
#include "ui/web/webview_logic.h"

using namespace reader;
using MakeSite = NovelSitePtr (*)();

namespace {

QString withoutBlanks(QString text) { return text.remove(QRegularExpression(u"\\s+"_qs)); }

QString textOf(int chapter) { return withoutBlanks(Novel::text(chapter).join(QString())); }

QStringList titlesOf(const Book& book)
{
    QStringList titles;
    for (const ChapterPtr& chapter : book.chapters)
        titles += chapter->title;
    return titles;
}

}

// Each case drives the window by clicks and navigation and then reads the open reader's logic
// through m_logic, which has to be looked up again whenever a reader is opened.
class WebNovelTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // QVERIFY returns from here when it fails, and QtTest then runs none of the cases, so
        // nothing is stored outside a test home.
        QVERIFY(FsEntities::documentsPath().contains(u"/tests/home/"));
        m_screen = std::make_unique<ReadingScreen>(QSize(375, 667));
        QVERIFY(QTest::qWaitForWindowExposed(&m_screen->window()));
        await(CookieStore::setup());
    }
    void cleanupTestCase() { m_screen.reset(); }
    // QtTest calls this after every row. It closes routes down to the first one that can't be
    // closed, so the next row starts from there. novels() also calls it halfway, as its way of
    // leaving the program.
    void cleanup()
    {
        Navigator::shared().closeUntil([](const Route& route) { return !route.isClosable(); });
        settle(m_screen->window());
    }

    void novels_data()
    {
        // The rows hold functions, not sites, so a site is made only when its own row runs.
        QTest::addColumn<MakeSite>("make");
        QTest::newRow("behind a check") << &behindACheck;
        QTest::newRow("one application") << &oneApplication;
        QTest::newRow("later contents") << &laterContents;
        QTest::newRow("blog") << &blog;
        QTest::newRow("riddles") << &riddles;
    }
    void novels()
    {
        QFETCH(MakeSite, make);
        const NovelSitePtr site = make();
        const Novel& novel = site->novel();
        Navigator::shared().open("/web", {}, {{"url", site->url(site->opened)}, {"transcode", "true"}});
        auto* web = dynamic_cast<WebviewLogic*>(Navigator::shared().top()->logic());
        QTRY_VERIFY(web->isBook());
        const QQuickItem* button = ViewWindow::find(m_screen->contentItem(), "text", Trans::tr("web_transcode"));
        QVERIFY(button);
        m_screen->click(ViewWindow::centre(button));
        // No wait lies between the two clicks, so the reader has to come up properly even when the
        // button is pressed twice.
        m_screen->click(ViewWindow::centre(button));

        QTRY_VERIFY(Logic::find<Reader3rdLogic>());
        m_logic = Logic::find<Reader3rdLogic>();
        QTRY_COMPARE(m_logic->book()->name, novel.name);
        // Chapters may be there while the task still adds to them. The whole list is compared
        // next, so the task must have ended too.
        QTRY_VERIFY(m_logic->hasChapters() && !m_logic->book()->chaptersTask);
        QCOMPARE(titlesOf(*m_logic->book()), novel.titles);
        // From the chapter on that was in view.
        const int opened = int(BookOnRead::placeOf(*m_logic->book(), site->url(site->opened)));
        // Place 0 fails as well: a reader that just starts at the first chapter would look the
        // same as one that kept to the chapter in view.
        QVERIFY(opened > 0);
        // If the opened chapter is 4, this reads 4 without turning, then turns twice and reads 5
        // and 6.
        for (int i = opened; i < opened + 3; ++i) {
            if (i > opened)
                m_logic->action.toNextChapter();
            QTRY_COMPARE(textInView(i), textOf(i));
        }

        // The site is gone, and the program begins anew: what was read is there, the rest comes later.
        site->site().isDown = true;
        // Taken before cleanup() closes the reader. After that m_logic isn't used until open()
        // returns a new one.
        const QString url = m_logic->bookUrl();
        cleanup();
        // Fetched from the database instead of keeping the book at hand, so that only what was
        // really stored counts.
        const BookPtr stored = await(Dbm::book().get(url));
        QVERIFY(stored);
        m_logic = m_screen->open(stored);
        QTRY_COMPARE(textInView(opened + 2), textOf(opened + 2));
        m_logic->action.toChapter(m_logic->book()->chapters[15]->url);
        QTRY_COMPARE(m_logic->curPage().state, ReaderPageState::error);
        // Only once the error has been seen, or the chapter could load at the first attempt and
        // retry() would go untested.
        site->site().isDown = false;
        m_logic->content.retry();
        QTRY_COMPARE(textInView(15), textOf(15));
    }

    // A book source's rules see only what the site sends; the page writes its text itself.
    void aSourceWhoseChaptersNeedABrowser()
    {
        const NovelSitePtr site = riddles();
        BookSourceFields source;
        source.bookSourceUrl = site->url("/");
        source.bookSourceName = u"夜书"_qs;
        source.ruleBookInfo.name = "h1 em@text";
        source.ruleToc = {.chapterList = "h2", .chapterName = "a@text", .chapterUrl = "a@href"};
        source.ruleContent.content = "#r@text";
        // The source has to be stored before the book is opened, as the book names it only by its
        // address, in origin.
        await(Dbm::bookSource().upsertAll({source}));
        const auto book = std::make_shared<Book>(
            BookFields {.bookUrl = site->url("/book/1016/"), .origin = source.bookSourceUrl, .name = site->novel().name});
        m_logic = m_screen->open(book, {{u"index"_qs, u"3"_qs}});
        QTRY_COMPARE(textInView(3), textOf(3));
    }

private:
    // Empty until the chapter is in view.
    QString textInView(int chapter) const
    {
        // After a turn the former chapter can still be in view, hence the check of chIdx. The
        // empty string differs from the expected text, so QTRY_COMPARE keeps asking until the
        // right chapter is laid out.
        const ReaderPageData& page = m_logic->curPage();
        return page.isNormal() && page.chIdx == chapter ? withoutBlanks(m_logic->content.curChapter()->showContent()) : QString();
    }

    const QuickMotion m_motion;
    std::unique_ptr<ReadingScreen> m_screen;
    // Not owned. It points to the logic of the reader opened last.
    Reader3rdLogic* m_logic = nullptr;
};

int main(int argc, char** argv) { return runWebTest<WebNovelTest>(argc, argv); }

#include "web_novel_test.moc"

// Pages that show one book above each other: what is done on one of them holds on all.
#include "books/book_on_read.h"
#include "screens/book/book_info_logic.h"
#include "screens/change/change_source_logic.h"
#include "screens/rules/toc_rule_logic.h"
#include "small_pages.h"
#include "store/book_source_dbm.h"
#include "store/txt_toc_rule_dbm.h"

#include <QApplication>

using namespace reader;

// Puts a book on the details page and in the reader above it, acts on one of them or in the
// library, and checks that the other shows the outcome. The two pages hold Book objects of their
// own, so the checks compare values, and mostly wait for them, because changes arrive a little
// later. A test makes its book, opens it with openDetails, goes on with read, which waits for the
// page, and returns with leave. Tests share one screen, one navigator and one library, so cleanup
// closes the pages after each of them.
class FollowedTest : public QObject, protected SmallPages {
    Q_OBJECT

private slots:
    void initTestCase() { begin(); }
    void cleanupTestCase() { end(); }
    void cleanup()
    {
        // Stops at the first route that can't be closed, so the screen's root stays for the next
        // test.
        Navigator::shared().closeUntil([](const Route& route) { return !route.isClosable(); });
        settle(m_screen->window());
    }

    // Details, the reader, back, and another contents rule: the words that were read last are in view again.
    void anotherContentsRule()
    {
        QString text = u"院子\n"_qs;
        for (int part = 1; part <= 6; ++part) {
            text += u"～～"_qs + u"春夏秋冬晨昏"[part - 1] + u"～～\n"_qs;
            for (int i = 0; i < 50; ++i)
                text += u"　　院子%1里有%2棵树，夜已经很深了，雨还没有停，街上一个人也没有。\n"_qs.arg(part).arg(i);
        }
        TxtTocRule rule;
        rule.name = u"院子"_qs;
        // The dot takes exactly one character, so the six heading lines match and the long lines
        // between them don't.
        rule.rule = u"^～～.～～$"_qs;
        rule.id = await(Dbm::txtTocRule().add(rule));
        BookInfoLogic& info = openDetails(ReadingScreen::importText(u"院子"_qs, text));
        read(info);
        // Goes on to a page that begins with tree 2 or 20 to 29 of part 4, well inside what is to
        // become the chapter with index 3.
        while (!firstLine().contains(u"院子4里有2"_qs))
            turn();
        const QString words = firstLine();
        m_screen->leave();

        info.changeSource();
        QTRY_VERIFY(Logic::find<TocRuleLogic>());
        Logic::find<TocRuleLogic>()->choose(rule.id);
        Navigator::shared().back();
        QTRY_COMPARE(info.chapterCount(), 6);
        QCOMPARE(bookOf(info)->durChapterIndex, 3);
        read(info);
        QCOMPARE(m_reader->curPage().chIdx, 3);
        // Other chapters break the pages elsewhere, so the words may stand anywhere on the page.
        // Twelve characters hold the part and the number of the tree, which no other line shares.
        QTRY_VERIFY2(pageText().contains(words.left(12)), qPrintable(words + u" | "_qs + pageText()));

        // From the reader, too. What one page does with its book isn't done to the other's.
        rule.rule = u"^～～[春秋]～～$"_qs;
        rule.id = await(Dbm::txtTocRule().add(rule));
        m_reader->action.changeSource();
        QTRY_VERIFY(Logic::find<TocRuleLogic>());
        Logic::find<TocRuleLogic>()->choose(rule.id);
        Navigator::shared().back();
        // Two of the six headings match now, 春 and 秋. The number of chapters isn't fixed here,
        // just that there are fewer; the details page must then come to the same number.
        QTRY_VERIFY(m_reader->book()->chapters.size() < 6);
        QTRY_COMPARE(info.chapterCount(), m_reader->book()->chapters.size());
        settle(m_screen->window());
        // Compares pointers: the equal counts above mustn't come from one object that both pages
        // hold.
        QVERIFY(m_reader->book() != bookOf(info));
    }

    // What the user has given a book goes along to another source, from whatever page.
    void anotherSource()
    {
        BookSite left(u"甲"_qs), chosen(u"乙"_qs);
        await(Dbm::bookSource().upsertAll({left.source(), chosen.source()}));
        const BookPtr book = bookAt(left);
        await(Dbm::book().changeCover(book, u"own.png"_qs));
        BookInfoLogic& info = openDetails(book);
        read(info);
        await(m_reader->action.toChapterAt(7, 0));
        QTRY_COMPARE(m_reader->curPage().chIdx, 7);
        m_reader->theme.setExclusiveTheme();
        const QString theme = m_reader->book()->theme;
        // Two empty themes would be equal as well, and the comparison with the next book would
        // prove nothing.
        QVERIFY(!theme.isEmpty());
        m_screen->leave();
        // Toggles the library's record, fetched after the reader has been left, and not the object
        // that the test began with.
        await(Dbm::book().toggleFinished(await(Dbm::book().get(book->bookUrl))));

        info.changeSource();
        QTRY_VERIFY(Logic::find<ChangeSourceLogic>());
        auto& change = *Logic::find<ChangeSourceLogic>();
        QTRY_COMPARE(change.run()->hits()->count(), 2);
        // The hits come in no fixed order. If the first is the source in use, the second is
        // pressed, otherwise the first.
        change.press(change.isUsed(QVariant::fromValue(change.run()->hits()->books()[0])) ? 1 : 0);
        QTRY_VERIFY(info.tag().startsWith(chosen.site().url()));
        // The other source's book has another address, so it is looked up by the tag that the
        // details page has now.
        const BookPtr next = await(Dbm::book().get(info.tag()));
        QCOMPARE(next->theme, theme);
        QCOMPARE(next->customCoverUrl, u"own.png"_qs);
        QCOMPARE(next->canUpdate, 0);
        QCOMPARE(next->durChapterIndex, 7);
    }

    // Its book has the same address, and its rules find another text: that is in view at once.
    void anotherSourceOfTheSameSite()
    {
        BookSite site(u"甲"_qs);
        // One answer holds both texts, so the words in view tell which source's rule has read it.
        site.site().on("/chapter", TestSite::Answer("<p>bad words</p><b>good words</b>"));
        auto good = site.source();
        // The suffix gives the second source a key of its own while it still leads to the same
        // site.
        good.bookSourceUrl += u"#2"_qs;
        good.ruleContent.content = "b@text";
        await(Dbm::bookSource().upsertAll({site.source(), good}));
        m_screen->open(bookAt(site));
        waitForPage();
        QVERIFY(pageText().contains(u"bad words"_qs));
        m_reader->action.changeSource();
        QTRY_VERIFY(Logic::find<ChangeSourceLogic>());
        // Closes the page with a result, as a choice would. The address is that of the open book;
        // the origin alone differs.
        Logic::find<ChangeSourceLogic>()->close(QVariant::fromValue(
            std::make_shared<Book>(BookFields {.bookUrl = m_reader->bookUrl(), .origin = good.bookSourceUrl})));
        QTRY_VERIFY(pageText().contains(u"good words"_qs));
        m_screen->leave();
    }

    // Both pages show the chapters that the shelf has found, and the name that the user gives the book.
    void newChaptersAndAnotherName()
    {
        BookSite site(u"甲"_qs);
        await(Dbm::bookSource().upsertAll({site.source()}));
        const BookPtr book = bookAt(site);
        BookInfoLogic& info = openDetails(book);
        QTRY_COMPARE(info.chapterCount(), 120);
        read(info);
        QTRY_COMPARE(m_reader->book()->chapters.size(), 120);
        QVERIFY(m_reader->book() != bookOf(info));

        addPrologue(site);
        // A third object beside those of the two pages. Neither page is handed it, so the new
        // chapters and the name have to reach them by way of the library.
        const BookPtr onShelf = await(Dbm::book().get(book->bookUrl));
        onShelf->lastCheckTime = 0;
        QCOMPARE(await(BookOnRead::api_upgradeChapters(onShelf)).size(), 121);
        QTRY_COMPARE(m_reader->book()->chapters.size(), 121);
        QTRY_COMPARE(info.chapterCount(), 121);
        QCOMPARE(bookOf(info)->chapters.first()->title, u"序章"_qs);

        await(Dbm::book().rename(onShelf, u"沙丘"_qs));
        QTRY_COMPARE(m_reader->bookName(), u"沙丘"_qs);
        QTRY_COMPARE(bookOf(info)->name, u"沙丘"_qs);
    }

    // The library keeps the chapters of a hit of a search, and not what else its page tells.
    void lookedAtTwice()
    {
        BookSite site(u"甲"_qs);
        await(Dbm::bookSource().upsertAll({site.source()}));
        // Holds an address, an origin and a name, so the word count can come from nowhere but the
        // book's page.
        const BookFields hit {.bookUrl = site.site().url("/book?n=Dune"), .origin = site.site().url(), .name = "Dune"};
        for (int look = 1; look <= 2; ++look) {
            const BookInfoLogic& info = openDetails(std::make_shared<Book>(hit));
            QTRY_COMPARE(bookOf(info)->wordCount, u"88.2万字"_qs);
            // The page is asked for once in each look: a count of 1 at the second would mean that
            // its details had been kept.
            QCOMPARE(site.site().count("/book"), look);
            QCOMPARE(bookOf(info)->latestChapterTime, 0);
            // Closes the details page by hand, so that the second look opens a new one, with a
            // fresh copy of the hit.
            cleanup();
        }
    }

    // The site lists them on pages that take their time, and who reads on was further than the first ones go. A prologue is new.
    void chaptersThatAreStillToCome()
    {
        for (const bool hasCovers : {true, false}) {
            PrefsReadControl::cover.set(hasCovers);
            BookSite site(u"甲"_qs);
            auto source = site.source();
            source.ruleToc.nextTocUrl = "nav a@href";
            await(Dbm::bookSource().upsertAll({source}));
            // Page 0 is the book's own and lists the prologue and chapters 1 to 5; the next ones
            // list 6 to 10, 11 to 15 and 16 to 20. The first three link to their successor.
            for (const int page : {0, 1, 2, 3}) {
                QString html = page < 3 ? u"<nav><a href='/toc%1'>下一页</a></nav>"_qs.arg(page + 1) : QString();
                html += page == 0 ? u"<li><a href='/chapter?i=0'>序章</a></li>"_qs : QString();
                for (int i = 1; i <= 5; ++i)
                    html += u"<li><a href='/chapter?i=%1'>第%1章 疯狂年代</a></li>"_qs.arg(page * 5 + i);
                const QByteArray path = page > 0 ? "/toc" + QByteArray::number(page) : QByteArray("/book");
                site.site().on(path, TestSite::Answer(html.toUtf8()).after(std::chrono::milliseconds(300)));
            }
            const BookPtr book = bookAt(site);
            // Index 12 is chapter 13 in a list without a prologue. With the prologue at 0 it is
            // 13, and it stands on the third page, which comes after two others.
            await(Dbm::book().read(book, 12, 0));
            book->durChapterTitle = u"第13章 疯狂年代"_qs;
            await(Dbm::book().upgrade(book));

            m_screen->open(book);
            waitForPage();
            // Checked at once, while later pages may still be on their way, and again below when
            // the task is done: the list that grows mustn't move the reader to another chapter.
            QCOMPARE(m_reader->curPage().chTitle, book->durChapterTitle);
            QTRY_VERIFY(!m_reader->book()->chaptersTask);
            QCOMPARE(m_reader->curPage().chTitle, book->durChapterTitle);
            QCOMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, 13);
            m_screen->leave();
        }
        // The preference outlives the test, so it is put back for whatever runs next.
        PrefsReadControl::cover.set(false);
    }

private:
    static BookPtr bookOf(const BookInfoLogic& info) { return info.book().value<BookPtr>(); }
    // The reference is good for as long as the details page stays open.
    static BookInfoLogic& openDetails(const BookPtr& book)
    {
        Navigator::shared().open(u"/book"_qs, QVariant::fromValue(book), {{"hasExtra", "true"}});
        return *Logic::find<BookInfoLogic>();
    }
    void read(const BookInfoLogic& info)
    {
        info.read();
        waitForPage();
    }
};

int main(int argc, char** argv)
{
    // Has to be set before the first window, since Qt Quick chooses its renderer then. That is why
    // main is written out here. The software renderer needs no graphics card.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    FollowedTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "followed_test.moc"

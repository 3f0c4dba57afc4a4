// Chapters that no author would write, and those that don't arrive: each gives a page, or says what can be done.
#include "books/book_services.h"
#include "reader/reading_screen.h"
#include "settings/trans.h"
#include "ui/view_window.h"

#include <QApplication>
#include <QScopeGuard>

using namespace reader;

// The cases share one window, the preferences and the static loaders in BookServices. A case that
// swaps a loader or the way of turning therefore puts it back with a scope guard, which also runs
// when a failed check returns early.
class OddChaptersTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // A failed check here returns before the screen is made, and Qt Test then runs none of the
        // cases, so no book is stored or deleted outside the test's own home.
        QVERIFY(FsEntities::documentsPath().contains(u"/tests/home/"));
        m_screen = std::make_unique<ReadingScreen>(QSize(400, 500));
    }
    void cleanupTestCase() { m_screen.reset(); }
    // Runs after each data row, failed or not. A case may have left the reader already, as
    // aListThatComesTooLate() does, so leaving twice must do no harm.
    void cleanup() { m_screen->leave(); }

    void oddTexts_data()
    {
        QTest::addColumn<QString>("text");
        QTest::newRow("one character") << u"雨"_qs;
        QTest::newRow("no blank") << u"Donaudampfschifffahrtsgesellschaft"_qs.repeated(300);
        // What looks like one sign here is several code points, with joiners, pairs of flag
        // letters and a skin tone, so a cut counted in QChars can fall inside a sign.
        QTest::newRow("emoji") << u"😀👩‍👩‍👧‍👦🇩🇪👍🏽"_qs.repeated(300);
        QTest::newRow("from the right") << u"שלום עולם. مرحبا بالعالم. "_qs.repeated(100);
        // QString keeps its length apart from its characters, so the null at the end of each round
        // is text like the rest and ends nothing.
        QTest::newRow("control characters")
            << (QString(u"正文\u0001\u0007\u000B\u200B\u202E反\uFFFC字\t\u001B[0m。\r"_qs) + QChar(0)).repeated(50);
        QTest::newRow("no glyphs") << u"\U00012000\uE000𪚥"_qs.repeated(200);
        // Each is a high surrogate without its low one, which isn't valid UTF-16 and can't be kept
        // as it is in UTF-8.
        QTest::newRow("half a pair") << QString(200, QChar(0xD83D));
    }
    void oddTexts()
    {
        QFETCH(QString, text);
        m_screen->window().resize(400, 500);
        const Reader3rdLogic* logic = m_screen->open(
            ReadingScreen::stored(u"https://127.0.0.1:1/"_qs + QTest::currentDataTag(), {text}), {{u"index"_qs, u"0"_qs}});
        QTRY_VERIFY(logic->curPage().isNormal() && logic->curPage().columns);
        // There are no pages for a moment, while they are laid out for the window's new size.
        const auto hasAllText = [logic] {
            // last() may not be called on an empty list, hence the order of the two checks. The
            // text is complete when the last page ends where the chapter's total does.
            const auto pages = logic->content.pagesOf(*logic->content.curChapter());
            return !pages.isEmpty() && logic->curPage().total == pages.last().end;
        };
        QTRY_VERIFY(hasAllText());
        // For the first size the check fails as long as the page has columns made for a height of
        // 500. Columns that fit into 100 also fit into 300, so for the second size it is the wait
        // that gives the new layout its time.
        for (const QSize size : {QSize(200, 100), QSize(900, 300)}) {
            m_screen->window().resize(size);
            QTest::qWait(300);
            QTRY_VERIFY(logic->curPage().isNormal() && logic->curPage().columnSize.height() < size.height());
            QVERIFY(!m_screen->window().grabWindow().isNull());
        }
    }

    // It asks before it lays out a text of this length.
    void aMillionCharacters()
    {
        // 10 characters 99 times and a line break are 991, and a thousand such paragraphs 991,000.
        const QString text = (u"天地玄黄，宇宙洪荒。"_qs.repeated(99) + u"\n"_qs).repeated(1000);
        const Reader3rdLogic* logic
            = m_screen->open(ReadingScreen::stored(u"https://127.0.0.1:1/long"_qs, {text}), {{u"index"_qs, u"0"_qs}});
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Dialog);
        QVERIFY(!logic->curPage().isNormal());
        // Another source, go on, leave.
        Navigator::shared().close(1);
        QTRY_VERIFY_WITH_TIMEOUT(logic->curPage().isNormal() && logic->curPage().columns, 20'000);
        // That is fewer than 991 characters to a page on average.
        QVERIFY(logic->curPage().pageTotal > 1000);
    }

    void aChapterThatIsNotThere()
    {
        const BookPtr book = ReadingScreen::stored(u"https://127.0.0.1:1/gap"_qs, {u"天地"_qs, {}, u"玄黄"_qs});
        Reader3rdLogic* logic = m_screen->open(book, {{u"index"_qs, u"1"_qs}});
        QTRY_COMPARE(logic->curPage().state, ReaderPageState::error);
        // Its neighbours are loaded meanwhile, and it stays as it is.
        QTRY_VERIFY(logic->flip.tileAt(1) && logic->flip.tileAt(1)->isNormal());
        QCOMPARE(logic->curPage().state, ReaderPageState::error);

        // Others can be reached from there.
        m_screen->type(Qt::Key_Right);
        QTRY_COMPARE(logic->curPage().chIdx, 2);
        QVERIFY(logic->curPage().isNormal());
        QTRY_VERIFY(!logic->flip.isTurning());
        // Home and End go by chapters, here from 2 back to 1.
        m_screen->type(Qt::Key_Home);
        QTRY_COMPARE(logic->curPage().chIdx, 1);
        QTRY_COMPARE(logic->curPage().state, ReaderPageState::error);

        // Trying again finds nothing new.
        const QQuickItem* retry = ViewWindow::find(m_screen->contentItem(), "label", Trans::tr("read_retry"));
        QVERIFY(retry);
        QTRY_VERIFY(!logic->flip.isTurning());
        m_screen->click(ViewWindow::centre(retry));
        // The state was error before the click as well, so without this wait the next check could
        // pass before the new attempt has begun.
        QTest::qWait(100);
        QTRY_COMPARE(logic->curPage().state, ReaderPageState::error);
        QCOMPARE(logic->curPage().chIdx, 1);

        // Once it is there, it is found when the reader comes by.
        const ChapterPtr chapter = logic->content.chapterAt(1);
        // Written past the reader, under the chapter's own URL, and awaited, so the text is in the
        // store before End and Home lead away from the chapter and back to it.
        await(Dbm::content().upsert({chapter->url, chapter->bookUrl, chapter->title, u"宇宙洪荒"_qs}));
        m_screen->type(Qt::Key_End);
        QTRY_COMPARE(logic->curPage().chIdx, 2);
        QTRY_VERIFY(!logic->flip.isTurning());
        m_screen->type(Qt::Key_Home);
        QTRY_COMPARE(logic->curPage().chIdx, 1);
        QTRY_VERIFY(logic->curPage().isNormal());
    }

    // The latest chapters stand above all others until the list is complete.
    // Only its site may be down: the book and its texts go when the user says so, and for good.
    void deletingABookWithoutAText()
    {
        const BookPtr book = ReadingScreen::stored(u"https://127.0.0.1:1/down"_qs, {u"天地"_qs, {}});
        m_screen->open(book, {{u"index"_qs, u"1"_qs}});
        const auto message
            = [this] { return ViewWindow::find(m_screen->contentItem(), "text", Trans::tr("read_contentErrorTips")); };
        // The button is sought from the message's parent on, so that another one with the same
        // label elsewhere isn't hit. The result says whether the dialog came up.
        const auto press = [&] {
            m_screen->click(ViewWindow::centre(ViewWindow::find(message()->parentItem(), "label", Trans::tr("common_delete"))));
            return QTest::qWaitFor([] { return Navigator::shared().top()->kind() == Route::Dialog; });
        };
        QTRY_VERIFY(message());
        settle(m_screen->window());
        m_screen->window().grabWindow().save(QCoreApplication::applicationDirPath() + "/no_text.png");
        QVERIFY(press());
        // The first answer is no: the reader must stay open and the book on its shelf. Then the
        // same way is taken again with a yes.
        Navigator::shared().close(false);
        settle(m_screen->window());
        QVERIFY(Logic::find<Reader3rdLogic>());
        QVERIFY(await(Dbm::book().get(book->bookUrl))->shelf);
        QVERIFY(press());
        Navigator::shared().close(true);
        QTRY_VERIFY(!Logic::find<Reader3rdLogic>());
        QTest::qWait(200);
        QVERIFY(!await(Dbm::book().get(book->bookUrl)));
        QVERIFY(await(Dbm::content().getGains(book->bookUrl)).isEmpty());
    }

    // The reader asks for index 1 and must get chapter 2, not chapter 5, which stands there in the
    // first list behind chapter 6. As given, that list has chapter 2 at index 4; in the complete
    // one it ends up at 1, and it must stay in view meanwhile.
    void aListThatIsLongInComing()
    {
        // Copies of a Deferred share one promise: the loader waits on its copy, and resolve() on
        // this one lets it go on.
        const Deferred<> complete;
        const auto load = std::exchange(BookServices::loadFromWeb, [complete](BookPtr book, OnChapters onChapters) -> Task<> {
            // The coroutine gets what it needs as parameters, which are copied into its frame.
            // Captures would stay in the lambda object, which need not live until the coroutine
            // resumes.
            return [](Deferred<> complete, QString bookUrl, OnChapters onChapters) -> Task<> {
                const auto chapters = [bookUrl](const QList<int>& numbers) {
                    QList<ChapterPtr> chapters;
                    for (const int number : numbers) {
                        const QString text = QString::number(number);
                        chapters.append(std::make_shared<Chapter>(
                            ChapterFields {.url = bookUrl + '/' + text, .title = u"第%1章"_qs.arg(text), .bookUrl = bookUrl}));
                    }
                    return chapters;
                };
                onChapters(chapters({6, 5, 4, 1, 2, 3}));
                co_await complete;
                // The full list still has the latest three at its head, and they come again in
                // their places at the end. The ones at the head must go, or chapterAt(0) would be
                // chapter 6.
                onChapters(chapters({6, 5, 4, 1, 2, 3, 4, 5, 6}));
            }(complete, book->bookUrl, onChapters);
        });
        // This lambda can be a coroutine itself, as it captures nothing. A chapter gets its text
        // at once, so the case depends on the list alone.
        const auto loadContent = std::exchange(BookServices::loadContentFromWeb, [](ChapterPtr chapter, BookPtr) -> Task<> {
            chapter->content = chapter->title + u"的正文"_qs;
            co_return;
        });
        const auto restore = qScopeGuard([&] {
            BookServices::loadFromWeb = load;
            BookServices::loadContentFromWeb = loadContent;
        });
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = u"https://127.0.0.1:1/new"_qs, .name = u"新书"_qs});
        const Reader3rdLogic* logic = m_screen->open(book, {{u"index"_qs, u"1"_qs}});
        QTRY_COMPARE(logic->curPage().chTitle, u"第2章"_qs);
        QTRY_VERIFY(logic->curPage().isNormal());
        complete.resolve();
        QTRY_COMPARE(logic->content.chapterAt(0)->title, u"第1章"_qs);
        QTRY_COMPARE(logic->curPage().chIdx, 1);
        QCOMPARE(logic->curPage().chTitle, u"第2章"_qs);
        m_screen->type(Qt::Key_End);
        QTRY_COMPARE(logic->curPage().chTitle, u"第3章"_qs);
    }

    // The next list may have the chapter elsewhere: it is found again by its title.
    void aListThatComesTooLate()
    {
        // An hour is longer than the case runs, so no list is handed over and the reader has only
        // what the book itself says.
        const auto load = std::exchange(
            BookServices::loadFromWeb, [](BookPtr, OnChapters) -> Task<> { co_await sleepFor(std::chrono::hours(1)); });
        const auto restore = qScopeGuard([&] { BookServices::loadFromWeb = load; });
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = u"https://127.0.0.1:1/late list"_qs, .name = u"旧书"_qs});
        book->totalChapterNum = 9;
        book->durChapterIndex = 2;
        book->durChapterTitle = u"第3章"_qs;
        await(Dbm::book().add(book));
        // Leaves first and then reads the book from the store, so the place compared is the one
        // that was written, not the one in memory.
        const auto left = [&] {
            m_screen->leave();
            const BookPtr stored = await(Dbm::book().get(book->bookUrl));
            return std::pair(stored->durChapterIndex, stored->durChapterTitle);
        };
        m_screen->open(book);
        QTRY_COMPARE(Logic::find<Reader3rdLogic>()->curPage().chIdx, 2);
        QCOMPARE(left(), std::pair(qint64(2), u"第3章"_qs));
        m_screen->open(book);
        QTRY_COMPARE(Logic::find<Reader3rdLogic>()->curPage().chIdx, 2);
        m_screen->type(Qt::Key_End);
        QTRY_COMPARE(Logic::find<Reader3rdLogic>()->curPage().chIdx, 3);
        // Nobody has read anything there.
        QCOMPARE(left(), std::pair(qint64(2), u"第3章"_qs));
    }

    // The others go on as if it weren't there.
    void aChapterThatNeverArrives()
    {
        const auto load = std::exchange(
            BookServices::loadContentFromWeb, [](ChapterPtr, BookPtr) -> Task<> { co_await sleepFor(std::chrono::hours(1)); });
        const auto restore = qScopeGuard([&] { BookServices::loadContentFromWeb = load; });
        const BookPtr book = ReadingScreen::stored(u"https://127.0.0.1:1/slow"_qs, {u"天地"_qs, {}, u"玄黄"_qs});
        // A web page is a book of its own.
        book->origin.clear();
        m_screen->window().resize(400, 500);
        const Reader3rdLogic* logic = m_screen->open(book, {{u"index"_qs, u"0"_qs}});
        QTRY_VERIFY(logic->curPage().isNormal() && logic->curPage().columns);
        // Widening lays the pages out anew while chapter 1 is still on its way. A column of more
        // than 800 can only belong to the new size, as the window was 400 wide before.
        m_screen->window().resize(900, 500);
        QTRY_VERIFY(logic->curPage().columnSize.width() > 800);

        for (const int chapter : {1, 2}) {
            QTest::qWait(350);
            m_screen->type(Qt::Key_End);
            QTRY_COMPARE(logic->curPage().chIdx, chapter);
            // Chapter 1 is passed while it is still loading; chapter 2 shows its stored text.
            QTRY_COMPARE(logic->curPage().state, chapter == 1 ? ReaderPageState::loading : ReaderPageState::normal);
        }
    }

    // Whoever turns on too early isn't led past a chapter that he hasn't seen, and can still go on without it.
    void aSlowChapterIsNotPassed_data()
    {
        QTest::addColumn<FlipMode>("mode");
        QTest::newRow("cover") << FlipMode::cover;
        QTest::newRow("scroll") << FlipMode::scroll;
    }
    void aSlowChapterIsNotPassed()
    {
        QFETCH(FlipMode, mode);
        const FlipMode before = PrefsReadLayout::flip();
        PrefsReadLayout::flip.set(mode);
        const auto restoreFlip = qScopeGuard([=] { PrefsReadLayout::flip.set(before); });
        // One promise serves chapters 1 and 3, the two without a text.
        const Deferred<> arrives;
        const auto load = std::exchange(BookServices::loadContentFromWeb, [arrives](ChapterPtr chapter, BookPtr) -> Task<> {
            return [](ChapterPtr chapter, Deferred<> arrives) -> Task<> {
                co_await arrives;
                chapter->content = u"宇宙"_qs;
            }(chapter, arrives);
        });
        const auto restore = qScopeGuard([&] { BookServices::loadContentFromWeb = load; });
        const BookPtr book = ReadingScreen::stored(
            u"https://127.0.0.1:1/late"_qs + QTest::currentDataTag(), {u"天地"_qs, {}, u"玄黄"_qs, {}, u"洪荒"_qs});
        book->origin.clear();
        m_screen->window().resize(400, 500);
        const Reader3rdLogic* logic = m_screen->open(book, {{u"index"_qs, u"0"_qs}});
        QTRY_VERIFY(logic->curPage().isNormal() && logic->curPage().columns);
        const auto press = [&](Qt::Key key) {
            m_screen->type(key);
            QTest::qWait(400);
        };
        // The first press leads from chapter 0, which is a single page, to 1. The other three come
        // too early and must not lead past it.
        for (int i = 0; i < 4; ++i)
            press(Qt::Key_Right);
        QTRY_COMPARE(logic->curPage().chIdx, 1);
        QCOMPARE(logic->curPage().state, ReaderPageState::loading);
        press(Qt::Key_Left);
        QTRY_COMPARE(logic->curPage().chIdx, 0);
        press(Qt::Key_Right);
        QTRY_COMPARE(logic->curPage().chIdx, 1);
        // The waiting ends by itself while the chapter is still loading, and from then on Right
        // goes past it to 2.
        QVERIFY(logic->flip.isAwaited(1));
        QTRY_VERIFY(!logic->flip.isAwaited(1));
        press(Qt::Key_Right);
        QTRY_COMPARE(logic->curPage().chIdx, 2);
        // From behind, too.
        press(Qt::Key_Left);
        // The press before led from 2 to 1; this second one is held back there, as it was from the
        // front.
        press(Qt::Key_Left);
        QTRY_COMPARE(logic->curPage().chIdx, 1);
        arrives.resolve();
        QTRY_VERIFY(logic->curPage().isNormal());
        // The press was meant for the page before.
        m_screen->type(Qt::Key_Left);
        // A turn that must not happen can't be waited for, so it gets 400 ms to show itself and
        // the chapter is then compared once.
        QTest::qWait(400);
        QCOMPARE(logic->curPage().chIdx, 1);
        press(Qt::Key_Left);
        QTRY_COMPARE(logic->curPage().chIdx, 0);
    }

    // A page's number names other words when the layout has changed while the book was closed.
    void theSameWordsInAnotherLayout()
    {
        QString text;
        for (int i = 0; i < 2000; ++i)
            text += u"第%1句。"_qs.arg(i);
        m_screen->window().resize(400, 500);
        const QString url = u"https://127.0.0.1:1/long"_qs;
        const Reader3rdLogic* logic = m_screen->open(ReadingScreen::stored(url, {text}), {{u"index"_qs, u"0"_qs}});
        QTRY_VERIFY(logic->curPage().columns);
        for (int page = 1; page < 6; ++page) {
            QTest::qWait(350);
            m_screen->type(Qt::Key_Right);
            QTRY_COMPARE(logic->curPage().pageIdx, page);
        }
        // This is an offset into the text, which doesn't depend on the layout as the page's number
        // does.
        const qint64 start = logic->curPage().start;
        m_screen->leave();
        m_screen->open(ReadingScreen::stored(u"https://127.0.0.1:1/other"_qs, {text}), {{u"index"_qs, u"0"_qs}});
        m_screen->leave();

        // Larger letters put fewer words on a page, so the words that began page 5 must be found
        // on a later one.
        PrefsReadLayoutOld::fontSize.set(30);
        const auto restore = qScopeGuard([] { PrefsReadLayoutOld::fontSize.set(18); });
        // Read back from the store and opened without an index, so the saved place decides the
        // page.
        logic = m_screen->open(await(Dbm::book().get(url)));
        QTRY_VERIFY(logic->curPage().columns);
        QVERIFY(logic->curPage().pageIdx > 5);
        // A page holds the characters from start up to, but not including, end. The old start need
        // only lie within it, not begin it.
        QVERIFY(logic->curPage().start <= start && start < logic->curPage().end);
    }

private:
    std::unique_ptr<ReadingScreen> m_screen;
};

int main(int argc, char** argv)
{
    // Must be set before Qt Quick makes its first window. The software renderer draws without a
    // graphics card.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    OddChaptersTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "odd_chapters_test.moc"

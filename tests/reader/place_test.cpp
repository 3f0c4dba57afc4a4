// What was in view stays in view, whatever happens meanwhile: loads, other windows and fonts, jumps, and the end at any
// moment.
#include "books/backup/restore_event.h"
#include "books/book_on_read.h"
#include "books/book_services.h"
#include "books/same_chapter.h"
#include "books/toc_load.h"
#include "model/book_props.h"
#include "reader/reading_screen.h"
#include "settings/prefs_other.h"
#include "store/reader_database.h"
#include "store/replace_rule_dbm.h"
#include "support/quick_motion.h"

#include <QApplication>
#include <QRandomGenerator>
#include <QScopeGuard>

using namespace reader;
using namespace std::chrono_literals;

namespace {

constexpr QSize kSize(700, 500);

// Each paragraph with a number of its own.
QString textOf(int chapter)
{
    QString text;
    for (int i = 1; i <= 40; ++i)
        text += u"第%1回之%2：却说那人听了，点头不语。半晌方道：“你既来了，便是有缘；且坐下吃杯茶，慢慢的说与我听。”\n"_qs
                    .arg(chapter)
                    .arg(i);
    return text;
}

// A site whose table of contents and texts come when the test wants.
struct Site {
    QList<QList<int>> lists;
    std::chrono::milliseconds listDelay = 0ms;
    std::chrono::milliseconds textDelay = 0ms;
    // A chapter that it doesn't have, and one that takes long.
    int missing = 0;
    int slow = 0;
    // Before each chapter's number in its address.
    QString path = u"/"_qs;
    // So many chapters have come in front: each has the address that the next one had.
    int added = 0;
};
Site site;

QList<ChapterPtr> chaptersOf(const QString& bookUrl, const QList<int>& numbers)
{
    QList<ChapterPtr> chapters;
    for (const int number : numbers) {
        chapters.append(
            std::make_shared<Chapter>(ChapterFields {.url = bookUrl + site.path + QString::number(number + site.added),
                .title = u"第%1章"_qs.arg(number),
                .bookUrl = bookUrl}));
    }
    return chapters;
}

Task<> loadList(BookPtr book, OnChapters onChapters)
{
    for (const QList<int>& list : std::as_const(site.lists)) {
        co_await sleepFor(site.listDelay);
        book->chapters = chaptersOf(book->bookUrl, list);
        onChapters(book->chapters);
    }
}

Task<> loadText(ChapterPtr chapter, BookPtr)
{
    const int number = chapter->url.section('/', -1).toInt() - site.added;
    co_await sleepFor(number == site.slow ? 700ms : site.textDelay);
    if (number != site.missing)
        chapter->content = textOf(number);
}

}

class PlaceTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        QVERIFY(FsEntities::documentsPath().contains(u"/tests/home/"));
        BookServices::loadFromWeb = loadList;
        BookServices::loadContentFromWeb = loadText;
        m_screen = std::make_unique<ReadingScreen>(kSize);
        QVERIFY(QTest::qWaitForWindowExposed(&m_screen->window()));
    }
    void cleanupTestCase() { m_screen.reset(); }
    void init()
    {
        site = {{{1, 2, 3, 4, 5, 6, 7, 8}}};
        PrefsReadLayout::flip.set(FlipMode::cover);
        PrefsReadLayoutOld::fontSize.set(18);
        m_screen->window().resize(kSize);
    }
    void cleanup()
    {
        if (Logic::find<Reader3rdLogic>())
            m_screen->leave();
    }

    // "Read now" comes before the table of contents does.
    void beforeTheChaptersAreThere()
    {
        site.listDelay = 300ms;
        m_logic = m_screen->open(newBook());
        QTRY_COMPARE(m_logic->curPage().fabric, BookFabric::cover);
        QTRY_VERIFY(m_logic->flip.tileAt(1) && m_logic->flip.tileAt(1)->isNormal());
        m_screen->type(Qt::Key_Right);
        QTRY_COMPARE(m_logic->curPage().chTitle, u"第1章"_qs);
    }

    // The newest chapters stand before the others until the list is whole, and the first ones come last.
    void repeatsGo()
    {
        site.lists = {{7, 8, 9, 2, 3, 4}, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}};
        site.listDelay = 700ms;
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        QCOMPARE(m_logic->curPage().chTitle, u"第3章"_qs);
        const QString before = words();
        QTRY_COMPARE(m_logic->book()->chapters.size(), 10);
        settle();
        QCOMPARE(words(), before);
        QCOMPARE(m_logic->book()->durChapterIndex, 2);
        m_screen->type(Qt::Key_End);
        QTRY_COMPARE(m_logic->curPage().chTitle, u"第4章"_qs);
    }

    // The chapters get other numbers in the middle of a turn.
    void repeatsGoDuringATurn()
    {
        site.lists = {{7, 8, 9, 2, 3, 4}, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}};
        site.listDelay = 1500ms;
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        QCOMPARE(m_logic->curPage().chTitle, u"第3章"_qs);
        m_screen->drag({100, 300}, {600, 300}, 60, false);
        QTRY_COMPARE(m_logic->book()->chapters.size(), 10);
        m_screen->release({600, 300});
        settle();
        QCOMPARE(m_logic->curPage().chTitle, u"第2章"_qs);
    }

    // The next chapter comes when the list has another one at its number, and before the reader hears of that. The chapter in
    // view is asked for at its new address, and is there by then or not.
    void anotherListDuringALoad_data()
    {
        QTest::addColumn<std::chrono::milliseconds>("delay");
        QTest::newRow("there") << 0ms;
        QTest::newRow("on its way") << 1000ms;
    }
    void anotherListDuringALoad()
    {
        QFETCH(std::chrono::milliseconds, delay);
        site.slow = 4;
        open(newBook(), {{u"index"_qs, u"2"_qs}, {u"progress"_qs, u"0.99"_qs}}, false);
        const QString before = words();
        const BookPtr book = m_logic->book();
        QTRY_VERIFY(book->chapters[3]->contentTask);
        site.textDelay = delay;
        const QList<ChapterPtr> chapters = chaptersOf(book->bookUrl + u"/new"_qs, {0, 1, 2, 3, 4, 5, 6, 7, 8});
        const QList<ChapterPtr> former = std::exchange(book->chapters, chapters);
        QVERIFY(newPlaces(former, chapters).move(*book));
        QTRY_VERIFY(former[3]->content);
        QTest::qWait(300);
        Event::bus().fire(TocEvent {book->bookUrl});
        settle();
        QCOMPARE(words(), before);
    }

    // The reader turns a page or jumps, and the list gets another chapter in front and new addresses before the reader hears of
    // it.
    void turnsBeforeTheNewList_data()
    {
        QTest::addColumn<bool>("jumps");
        QTest::newRow("page") << false;
        QTest::newRow("jump") << true;
    }
    void turnsBeforeTheNewList()
    {
        QFETCH(bool, jumps);
        site.slow = jumps ? 7 : 0;
        open(newBook(), {{u"index"_qs, u"2"_qs}, {u"progress"_qs, u"0.99"_qs}});
        const BookPtr book = m_logic->book();
        if (jumps) {
            m_logic->action.toChapter(book->chapters[6]->url);
            QTRY_VERIFY(book->chapters[6]->contentTask);
        } else {
            m_screen->drag({600, 300}, {100, 300}, 60, false);
        }
        const QList<ChapterPtr> chapters = chaptersOf(book->bookUrl + u"/new"_qs, {0, 1, 2, 3, 4, 5, 6, 7, 8});
        const QList<ChapterPtr> former = std::exchange(book->chapters, chapters);
        QVERIFY(newPlaces(former, chapters).move(*book));
        if (!jumps)
            m_screen->release({100, 300});
        const QString title = jumps ? u"第7章"_qs : u"第4章"_qs;
        QTRY_COMPARE(m_logic->curPage().chTitle, title);
        settle();
        QCOMPARE(m_logic->curPage().chTitle, title);
        QVERIFY(m_logic->curPage().isNormal());
    }

    // A chapter is on its way, or its page turns in, when the list gets another one in front, and new addresses.
    void anotherListDuringAJump()
    {
        for (const auto& [progress, isThere] : {std::pair(-1., false), {0., false}, {0.9, false}, {0.9, true}}) {
            site = {.lists = {{1, 2, 3, 4, 5, 6, 7, 8}}, .slow = 7};
            const BookPtr book = newBook();
            open(book, {{u"index"_qs, u"1"_qs}});
            if (isThere)
                await(BookOnRead::api_getChapterContent(m_logic->book(), m_logic->book()->chapters[6]));
            if (progress < 0)
                m_logic->action.toChapter(m_logic->book()->chapters[6]->url);
            else
                start(m_logic->action.toChapterAtProgress(6, progress), u"turning"_qs);
            site.lists = {{0, 1, 2, 3, 4, 5, 6, 7, 8}};
            site.path = u"/new/"_qs;
            updateList();
            QTRY_COMPARE(m_logic->curPage().chTitle, u"第7章"_qs);
            QTRY_VERIFY(m_logic->curPage().isNormal());
            QCOMPARE(m_logic->curPage().pageIdx > 0, progress > 0);
            settle();
            QCOMPARE(m_logic->curPage().chTitle, u"第7章"_qs);
            m_screen->leave();
        }
    }

    // The site has numbered its chapters anew, and a text is on its way to an address that was the chapter's until then.
    void anotherChaptersText()
    {
        const BookPtr book = newBook();
        open(book, {{u"index"_qs, u"1"_qs}});
        site.lists = {{0, 1, 2, 3, 4, 5, 6, 7, 8}};
        site.added = 1;
        site.slow = 6;
        m_logic->action.toChapter(m_logic->book()->chapters[6]->url);
        QTRY_VERIFY(m_logic->book()->chapters[6]->contentTask);
        updateList();
        QTRY_COMPARE(m_logic->curPage().chTitle, u"第7章"_qs);
        QTRY_VERIFY(m_logic->curPage().isNormal());
        settle();
        const QString text = m_logic->content.textOf(*m_logic->content.curChapter());
        QVERIFY2(text.contains(u"第7回"_qs), qPrintable(text.left(60)));
    }

    // The words stay selected when their chapter gets another address: the one before has it now.
    void selectedWords()
    {
        open(newBook(), {{u"index"_qs, u"2"_qs}, {u"progress"_qs, u"0.3"_qs}});
        m_logic->selection.selectPage();
        const QString words = m_logic->selection.text();
        QVERIFY(words.contains(u"第3回"_qs));
        site.lists = {{0, 1, 2, 3, 4, 5, 6, 7, 8}};
        site.added = 1;
        updateList();
        QTRY_COMPARE(m_logic->curPage().chIdx, 3);
        QCOMPARE(m_logic->selection.text(), words);
        QCOMPARE(m_logic->selection.chapter(), m_logic->curPage().chUrl);
    }

    // Found before the chapters got other addresses.
    void searchHits()
    {
        open(newBook(), {{u"index"_qs, u"3"_qs}});
        m_logic->fts.searchFor(u"第3回之9："_qs);
        const RecordModel& hits = *m_logic->fts.list();
        QTRY_COMPARE(hits.count(), 1);
        site.lists = {{0, 1, 2, 3, 4, 5, 6, 7, 8}};
        site.added = 1;
        updateList();
        QTRY_COMPARE(m_logic->curPage().chIdx, 4);
        settle();
        m_logic->fts.toFts(hits.index(0, 0).data(Qt::UserRole + 1).toString());
        QTRY_COMPARE(m_logic->curPage().chTitle, u"第3章"_qs);
        settle();
        QVERIFY(ReadingScreen::textOf(m_logic->curPage()).contains(u"第3回之9："_qs));
    }

    // The list gets new addresses before the chapter to which the reader has jumped is noted.
    void anotherListRightAfterAJump()
    {
        PrefsReadLayout::flip.set(FlipMode::scroll);
        open(newBook(), {{u"index"_qs, u"6"_qs}});
        const BookPtr book = m_logic->book();
        bool isThere = false;
        connect(&m_logic->flip, &FlipController::pageChanged, this, [&] {
            if (book->durChapterIndex != 1 || std::exchange(isThere, true))
                return;
            const QList<ChapterPtr> chapters = chaptersOf(book->bookUrl + u"/new"_qs, {1, 2, 3, 4, 5, 6, 7, 8});
            const QList<ChapterPtr> former = std::exchange(book->chapters, chapters);
            QVERIFY(newPlaces(former, chapters).move(*book));
        });
        await(m_logic->action.toChapterAt(1, 0));
        QTRY_VERIFY(isThere);
        settle();
        QCOMPARE(m_logic->curPage().chTitle, u"第2章"_qs);
    }

    void deletedAsItOpens()
    {
        const QString url = ReadingScreen::stored(u"https://127.0.0.1:1/deleted"_qs, QStringList(3, textOf(1)))->bookUrl;
        open(await(Dbm::book().get(url)), {{u"index"_qs, u"1"_qs}}, false);
        await(Dbm::book().deleteAll({url}));
        QTest::qWait(600);
        QVERIFY(!await(Dbm::book().get(url)));
    }

    // Where the list ended, its next chapter appears.
    void behindTheLastChapter()
    {
        site.lists = {{7, 8, 1, 2, 3}, {1, 2, 3, 4, 5, 6, 7, 8}};
        site.listDelay = 1500ms;
        open(newBook(), {{u"index"_qs, u"2"_qs}}, false);
        m_screen->type(Qt::Key_End);
        QTRY_COMPARE(m_logic->curPage().fabric, BookFabric::backCover);
        QTRY_COMPARE(m_logic->curPage().chTitle, u"第4章"_qs);
    }

    // Else its place would be written over the restored one when the program ends.
    void leftBeforeARestore()
    {
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        Event::bus().fire(RestoreEvent {});
        QTRY_VERIFY(!Logic::find<Reader3rdLogic>());
    }

    // The library comes from a net disk while the book is open: it was read on another device meanwhile.
    void readElsewhere_data()
    {
        QTest::addColumn<QString>("then");
        QTest::addColumn<qint64>("readAt");
        QTest::addColumn<int>("chapter");
        QTest::newRow("later there") << "" << qint64(2000) << 5;
        QTest::newRow("later there, and laid out anew") << "resize" << qint64(2000) << 5;
        QTest::newRow("later there, and the site gives other addresses") << "addresses" << qint64(2000) << 5;
        QTest::newRow("later there, but turned here since") << "turn" << qint64(2000) << 2;
        QTest::newRow("later here") << "" << qint64(500) << 2;
    }
    void readElsewhere()
    {
        QFETCH(QString, then);
        QFETCH(qint64, readAt);
        QFETCH(int, chapter);
        const BookPtr book = newBook();
        await(Dbm::book().add(book));
        // The reader stores its place before the text is there, too.
        site.textDelay = 700ms;
        const auto change = [&](qint64 time, int index) {
            await(Dbm::dataDatabase()->execute(
                {"UPDATE books SET dur_chapter_time = ?, dur_chapter_index = ?, dur_chapter_title = ?, dur_chapter_pos = 0, "
                 "read_config = '' WHERE book_url = ?",
                    time, index, u"第%1章"_qs.arg(index + 1), book->bookUrl}));
        };
        change(1000, 2);
        open(await(Dbm::book().get(book->bookUrl)), {});
        // It notes a little later that the book is open. Until then it would take what comes for its own.
        QTRY_VERIFY(m_logic->book()->durChapterTime > 1000);
        change(readAt, 5);
        if (then == "resize")
            m_screen->window().resize(400, 400);
        if (then == "addresses") {
            site.path = u"/new/"_qs;
            updateList();
            QTRY_VERIFY(m_logic->curPage().chUrl.contains(site.path));
        }
        if (then == "turn")
            m_screen->type(Qt::Key_Right);
        settle();
        m_screen->leave();
        QTRY_COMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, chapter);
    }

    // Its disk comes back later, and finds nothing else in its place.
    void leftWhileTheLibraryIsAway()
    {
        const BookPtr book = newBook();
        const QString url = book->bookUrl, root = FsEntities::rootPath();
        open(book, {{u"index"_qs, u"2"_qs}});
        m_screen->leave();
        open(await(Dbm::book().get(url)), {});
        QCOMPARE(m_logic->curPage().pageIdx, 0);
        QVERIFY(QDir().rename(root, root + ".away"));
        m_screen->type(Qt::Key_Right);
        QTRY_COMPARE(m_logic->curPage().pageIdx, 1);
        m_screen->leave();
        QTest::qWait(500);
        QVERIFY(QDir().rename(root + ".away", root));
        QTRY_COMPARE_WITH_TIMEOUT(await(Dbm::book().get(url))->durChapterPos, 1, 20'000);
    }

    void chosenWhileOthersLoad()
    {
        site.textDelay = 300ms;
        open(newBook(), {{u"index"_qs, u"0"_qs}}, false);
        const auto urlOf = [this](int chapter) { return m_logic->book()->chapters[chapter]->url; };
        m_logic->action.toChapter(urlOf(5));
        QTRY_VERIFY(m_logic->curPage().chIdx == 5 && m_logic->curPage().isNormal());
        settle();
        // The chapter in view, from its beginning.
        m_screen->type(Qt::Key_Right);
        settle();
        QCOMPARE(m_logic->curPage().pageIdx, 1);
        m_logic->action.toChapter(urlOf(5));
        QTRY_COMPARE(m_logic->curPage().pageIdx, 0);
    }

    // Taken in the middle of a jump and put back, the page has its own neighbour again.
    void caughtDuringAJump()
    {
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        auto slow = std::make_unique<QuickMotion>(0.05);
        m_screen->type(Qt::Key_End);
        QTRY_VERIFY(m_logic->flip.offset() > 0.1);
        QCOMPARE(m_logic->flip.tileAt(1)->chIdx, 2);
        m_screen->drag({300, 300}, {330, 300}, 20, false);
        slow.reset();
        const QPoint back(330 + int(m_logic->flip.offset() * kSize.width()), 300);
        QTest::mouseMove(&m_screen->window(), back);
        QTest::qWait(150);
        m_screen->release(back);
        settle();
        QCOMPARE(m_logic->curPage().chIdx, 1);
        QCOMPARE(m_logic->flip.tileAt(1)->chIdx, 1);
    }

    // However often the layout changes meanwhile, the words behind those in view come next.
    void laidOutAnewDuringATurn()
    {
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        PrefsReadLayoutOld::fontSize.set(20);
        settle();
        const qint64 end = m_logic->curPage().end;
        m_screen->drag({600, 300}, {400, 300}, 60, false);
        for (const int size : {12, 14, 11}) {
            PrefsReadLayoutOld::fontSize.set(size);
            QTest::qWait(250);
        }
        m_screen->drag({400, 300}, {100, 300}, 60);
        settle();
        QVERIFY2(m_logic->curPage().start <= end + 1, qPrintable(m_logic->curPage().toString()));
    }

    void laidOutAnewDuringAJump()
    {
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        start(m_logic->action.toChapterAt(5, 0), u"jumping"_qs);
        m_logic->flip.delayTurns();
        QTRY_COMPARE(m_logic->curPage().chIdx, 5);
    }

    // The jump comes from outside, into a chapter that is being laid out just then.
    void laidOutAnewBeforeAJump()
    {
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        await(BookOnRead::api_getChapterContent(m_logic->book(), m_logic->book()->chapters[6]));
        for (int turns = 1; turns < 7; ++turns) {
            start(m_logic->action.toChapterAtProgress(6, 0.5), u"turning"_qs);
            for (int i = 0; i < turns; ++i)
                QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 1);
            m_logic->content.rePaginate();
            QTRY_COMPARE(m_logic->curPage().chIdx, 6);
            await(m_logic->action.toChapterAt(1, 0));
            QTRY_COMPARE(m_logic->curPage().chIdx, 1);
            m_logic->content.rePaginate();
        }
    }

    // Who turns a page in the moment in which it is laid out anew has read the one before.
    void laidOutAnewBeforeATurn()
    {
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        const qint64 end = m_logic->curPage().end;
        bool isPressed = false;
        const auto press = [&] {
            if (m_logic->curPage().end > end + 1 && !std::exchange(isPressed, true))
                m_screen->type(Qt::Key_Right);
        };
        const auto connection = connect(&m_logic->content, &Read3rdContent::pageChanged, this, press, Qt::QueuedConnection);
        PrefsReadLayoutOld::fontSize.set(12);
        QTRY_VERIFY(isPressed);
        disconnect(connection);
        settle();
        QVERIFY2(m_logic->curPage().start <= end + 1, qPrintable(m_logic->curPage().toString()));
        m_screen->type(Qt::Key_Right);
        QTRY_COMPARE(m_logic->curPage().pageIdx, 1);
    }

    // The line at the top begins elsewhere in each window, but the place in it is the same.
    void scrolledPages()
    {
        PrefsReadLayout::flip.set(FlipMode::scroll);
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        const auto place = [this] {
            m_logic->place.hold();
            return m_logic->place.in(m_logic->curPage().chUrl);
        };
        const auto isInParagraph = [&](const ReaderLine& line) { return line.range.start == place() && !line.opensParagraph; };
        do {
            m_screen->turnWheel(-20);
        } while (std::ranges::none_of(m_logic->curPage().columns->first(), isInParagraph));
        const int before = place();
        // The next place would be saved at once.
        QTest::qWait(2000);
        for (const QSize size : {QSize(430, 400), QSize(900, 600), QSize(350, 500), kSize}) {
            m_screen->window().resize(size);
            settle();
            QCOMPARE(place(), before);
        }
        const QString url = m_logic->bookUrl();
        m_screen->leave();
        m_screen->window().resize(530, 450);
        open(await(Dbm::book().get(url)), {});
        QCOMPARE(place(), before);
    }

    // Its last page never rested at the top.
    void scrolledPastAChaptersEnd()
    {
        PrefsReadLayout::flip.set(FlipMode::scroll);
        open(newBook(), {{u"index"_qs, u"0"_qs}});
        const ChapterPtr chapter = m_logic->book()->chapters.first();
        await(m_logic->action.toChapterAt(0, m_logic->curPage().pageTotal - 2));
        settle();
        QCOMPARE(chapter->isRead, 0);
        m_logic->flip.dragStart({350, 450});
        m_logic->flip.dragUpdate({350, 50});
        m_logic->flip.dragEnd({0, -3000});
        QTRY_VERIFY(m_logic->curPage().chIdx == 1 && !m_logic->flip.isMoving());
        QTRY_COMPARE(chapter->isRead, 1);
    }

    // Before the last movement was stored.
    void anotherBookRightAfterScrolling()
    {
        PrefsReadLayout::flip.set(FlipMode::scroll);
        const BookPtr other = newBook();
        open(newBook(), {{u"index"_qs, u"1"_qs}});
        const QString url = m_logic->bookUrl();
        // The first movement is stored at once.
        m_logic->flip.setOffset(0.2);
        m_logic->flip.setOffset(0.5);
        m_logic->place.hold();
        const int place = m_logic->place.in(m_logic->curPage().chUrl);
        QCOMPARE_GT(place, 0);
        QCOMPARE(PrefsOther::lastRead(), url);
        m_logic->setBook(other);
        m_logic = Logic::find<Reader3rdLogic>();
        // Its cover stands whole, and the next start opens it.
        QTRY_COMPARE(m_logic->curPage().fabric, BookFabric::cover);
        QCOMPARE(m_logic->flip.offset(), 0.0);
        QTRY_COMPARE(PrefsOther::lastRead(), other->bookUrl);
        QTRY_COMPARE(BookProps::place(*await(Dbm::book().get(url))).value_or(BookProps::Place()).start, place);
    }

    // On the page of the open book's details, while its site is slow.
    void chosenBesideTheReader()
    {
        open(newBook(), {{u"index"_qs, u"0"_qs}});
        site.textDelay = 3s;
        m_logic->toChapterAtProgress(6, 0);
        QTRY_COMPARE_WITH_TIMEOUT(m_logic->curPage().chIdx, 6, 2000);
        QCOMPARE(m_logic->curPage().state, ReaderPageState::loading);
    }

    // What was wanted there isn't wanted in the next one.
    void aPlaceInAMissingChapter()
    {
        site.textDelay = 500ms;
        site.missing = 2;
        m_logic = m_screen->open(newBook(), {{u"index"_qs, u"1"_qs}, {u"progress"_qs, u"0.9"_qs}});
        QTRY_COMPARE(m_logic->curPage().state, ReaderPageState::error);
        m_logic->action.toChapter(m_logic->book()->chapters[6]->url);
        QTRY_VERIFY(m_logic->curPage().chIdx == 6 && m_logic->curPage().isNormal());
        QCOMPARE(m_logic->curPage().pageIdx, 0);
    }

    // A chapter of the former book comes when the reader has gone on to another one.
    void anotherBookWhileAChapterLoads()
    {
        site.textDelay = 300ms;
        open(newBook(), {{u"index"_qs, u"0"_qs}});
        Bookmark bookmark;
        bookmark.chapterIndex = 5;
        const QList<std::function<void()>> ways {[&] { m_logic->toChapterAtProgress(5, 0.5); },
            [&] { m_logic->toChapterAtProgress(5, 0); }, [&] { m_logic->action.toBookmark(bookmark); }};
        for (const auto& go : ways) {
            go();
            m_logic->openAt(newBook(), 2, {});
            m_logic = Logic::find<Reader3rdLogic>();
            QTRY_VERIFY(m_logic->curPage().chIdx == 2 && m_logic->curPage().isNormal());
            settle();
            QCOMPARE(m_logic->curPage().chIdx, 2);
        }
    }

    void theShelfChangesElsewhere()
    {
        const BookPtr book = newBook();
        open(book, {{u"index"_qs, u"1"_qs}});
        QVERIFY(!m_logic->isInShelf());
        await(Dbm::book().add(await(Dbm::book().get(book->bookUrl))));
        QTRY_VERIFY(m_logic->isInShelf());
        // It finds a new chapter.
        site.lists = {{1, 2, 3, 4, 5, 6, 7, 8, 9}};
        updateList();
        QTRY_COMPARE(m_logic->book()->chapters.size(), 9);
        QCOMPARE(m_logic->curPage().chTitle, u"第2章"_qs);
    }

    void titlesOfAStoredList()
    {
        PrefsReadControl::openCC.set(u"s2t"_qs);
        const auto restore = qScopeGuard([] { PrefsReadControl::openCC.set(u"none"_qs); });
        const BookPtr book = ReadingScreen::stored(u"https://127.0.0.1:1/titles"_qs, QStringList(9, u"风"_qs));
        open(book, {{u"index"_qs, u"1"_qs}});
        const auto isPure = [](const ChapterPtr& chapter) { return chapter->pureTitle.has_value(); };
        QTRY_VERIFY(std::ranges::all_of(m_logic->book()->chapters, isPure));
    }

    // Few words look the same in both scripts.
    void convertedTexts()
    {
        const auto restore = qScopeGuard([] { PrefsReadControl::openCC.set(u"none"_qs); });
        QString text;
        for (int i = 0; i < 60; ++i)
            text += u"%1说：这个时候，从来没有人听见过那样的声音，他们说话时总会点头。\n"_qs.arg(i)
                + (i == 45 ? u"%1山水天地人心日月大小上下左右\n"_qs.arg(i) : QString());
        open(ReadingScreen::stored(u"https://127.0.0.1:1/converted"_qs, QStringList(3, text)), {{u"index"_qs, u"1"_qs}});
        m_screen->type(Qt::Key_Right);
        settle();
        const qint64 place = m_logic->curPage().start;
        // Its number belongs to another layout.
        m_logic->action.toggleBookmark();
        QTRY_VERIFY(m_logic->isInBookmark());
        Bookmark bookmark = m_logic->book()->bookmarks.first();
        bookmark.chapterPos = 0;
        const auto compare = [&] {
            settle();
            QCOMPARE(m_logic->curPage().start, place);
            QCOMPARE(m_logic->bookmarks.pageOf(bookmark, m_logic->content.pagesOf(*m_logic->content.curChapter())),
                m_logic->curPage().pageIdx);
        };
        for (const QString& mode : {u"s2t"_qs, u"none"_qs}) {
            PrefsReadControl::openCC.set(mode);
            QTRY_VERIFY(m_logic->content.curChapter()->showContent().contains(u'說') == (mode == u"s2t"));
            compare();
        }
        // A rule changes some of the marked words.
        ReplaceRule rule;
        rule.pattern = u"，"_qs;
        rule.replacement = u"、"_qs;
        rule.id = await(Dbm::replaceRule().add(rule));
        const auto remove = qScopeGuard([&] { await(Dbm::replaceRule().remove(rule.id)); });
        QTRY_VERIFY(m_logic->content.curChapter()->showContent().contains(u'、'));
        compare();
    }

    void leavingAtAnyMoment()
    {
        const BookPtr book = newBook();
        for (int moment = 0; moment < 150; moment += 6) {
            m_screen->open(book, {{u"index"_qs, QString::number(moment % 8)}});
            QTest::qWait(moment);
            Navigator::shared().close();
            QTest::qWait(moment % 4 == 0 ? 400 : 0);
        }
    }

    // Turns, resizes, other fonts and ways of turning, and ends without a goodbye.
    void aRestlessReader()
    {
        open(newBook(), {{u"index"_qs, u"2"_qs}});
        QRandomGenerator random(7);
        for (int step = 0; step < 40; ++step) {
            const QString chapter = m_logic->curPage().chUrl;
            m_logic->place.hold();
            const int place = m_logic->place.in(chapter);
            switch (random.bounded(6)) {
            case 0:
                m_screen->window().resize(250 + random.bounded(900), 250 + random.bounded(500));
                break;
            case 1:
                PrefsReadLayoutOld::fontSize.set(12 + random.bounded(24));
                break;
            case 2:
                PrefsReadLayout::flip.set(FlipMode(random.bounded(7)));
                break;
            case 3: {
                // As it is stored now: nothing more is written when the program is killed.
                const BookPtr row = await(Dbm::book().get(m_logic->bookUrl()));
                m_screen->leave();
                m_screen->window().resize(250 + random.bounded(900), 250 + random.bounded(500));
                await(Dbm::book().upsertAll({row}));
                m_logic = m_screen->open(row);
                break;
            }
            default: {
                // The next words follow what was in view, also when the window has just grown.
                if (random.bounded(2))
                    m_screen->window().resize(m_screen->window().size() + QSize(100, 60));
                const qint64 end = m_logic->curPage().end;
                m_screen->type(Qt::Key_Right);
                settle();
                if (!m_logic->flip.scrolls() && m_logic->curPage().chUrl == chapter)
                    QVERIFY2(m_logic->curPage().start <= end + 1, qPrintable(m_logic->curPage().toString()));
                continue;
            }
            }
            settle();
            const ReaderPageData& page = m_logic->curPage();
            QVERIFY2(page.chUrl == chapter && page.start <= place && place < std::max(page.end, page.start + 1),
                qPrintable(QString::number(place) + ' ' + page.toString()));
        }
    }

private:
    // Of which nothing is stored.
    static BookPtr newBook()
    {
        static int count = 0;
        BookFields fields;
        fields.bookUrl = u"https://127.0.0.1:1/%1"_qs.arg(++count);
        fields.name = u"书"_qs;
        return std::make_shared<Book>(fields);
    }
    // Somebody else looks at the site: the reader hears of it when the list is stored.
    void updateList()
    {
        const BookPtr copy = await(Dbm::book().get(m_logic->bookUrl()));
        copy->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(copy));
    }
    void open(const BookPtr& book, const RouteParameters& parameters, bool settles = true)
    {
        m_logic = m_screen->open(book, parameters);
        QTRY_VERIFY(m_logic->curPage().isNormal() && m_logic->curPage().columns);
        if (settles)
            settle();
    }
    // Nothing moves, and everything was laid out for this window.
    void settle()
    {
        QTest::qWait(550);
        const auto isReady = [this] {
            const auto before = m_logic->flip.tileAt(-1), after = m_logic->flip.tileAt(1);
            return !m_logic->flip.isTurning() && m_logic->curPage().isNormal() && before && after && before->isNormal()
                && after->isNormal();
        };
        QTRY_VERIFY(isReady());
    }
    QString words() const { return m_logic->curPage().columns->first().first().text; }

    std::unique_ptr<ReadingScreen> m_screen;
    Reader3rdLogic* m_logic = nullptr;
};

int main(int argc, char** argv)
{
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    PlaceTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "place_test.moc"

// The pages that list what was read, cached and downloaded.
#include "screens/mine/cache_book_logic.h"
#include "screens/mine/download_logic.h"
#include "screens/mine/read_history_logic.h"

#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/cache_book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/down_task_dbm.h"
#include "support/actions.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "ui/navigation/navigator.h"

#include <QApplication>
#include <QTest>

using namespace reader;

namespace {

// Looks the logic up right after opening, without waiting, so the route must have made its L by
// the time open() returns; the result of find() is dereferenced unchecked.
template <typename L> L& openPage(const char* route)
{
    Navigator::shared().open(QString::fromLatin1(route));
    return *Logic::find<L>();
}

// Reads the row from the database anew, so an assertion sees what was stored and not an object
// that the page still holds. The url must exist, because callers dereference the result.
BookPtr storedBook(const char* url) { return await(Dbm::book().get(QString::fromLatin1(url))); }

// Folds each period into "title:row", so that one comparison covers the order, the headings and
// the row at which each period begins.
QStringList titles(const QVariantList& periods)
{
    QStringList titles;
    for (const QVariant& period : periods)
        titles += period.toMap()["title"].toString() + ':' + period.toMap()["row"].toString();
    return titles;
}

}

class FootprintsTest : public QObject {
    Q_OBJECT

    FakeScreen* m_screen = nullptr;

private slots:
    void initTestCase()
    {
        // Comes before anything is started or written: outside the tests' own home the run ends
        // here and real data stays untouched.
        QVERIFY(FsEntities::documentsPath().contains("/tests/home/"));
        startProgram();
        Navigator::shared().open(QStringLiteral("/"));
    }
    void init()
    {
        m_screen = &FakeScreen::install();
        // Questions put to the user get the answer 1 unless a test swaps it for a while, as
        // cachedBooks does.
        m_screen->answer = 1;
    }
    void cleanup() { Navigator::shared().close(); }

    void readingHistory()
    {
        await(Dbm::group().add("Group"));
        const BookGroupPtr group = await(Dbm::group().gets()).last();
        const auto add = [](const char* url, qint64 readAt, bool shelf) {
            BookFields book {.bookUrl = QString::fromLatin1(url), .name = QString::fromLatin1(url), .durChapterTime = readAt};
            book.shelf = shelf;
            return std::make_shared<Book>(book);
        };
        // Read times 1000, 2000 and 0: the page must list "new" before "old" and leave out
        // "unread", which was never opened.
        await(Dbm::book().upsertAll({add("old", 1000, true), add("new", 2000, false), add("unread", 0, false)}));
        PrefsOther::addToGroup.set(true);
        PrefsOther::shelfGroup.set(group->groupId);

        auto& logic = openPage<ReadHistoryLogic>("/mine/read_history");
        QTRY_COMPARE(logic.books()->count(), 2);
        QCOMPARE(logic.books()->books()[0]->bookUrl, "new");

        // Of a mixed selection, what stands on the shelf stays where it is.
        logic.editor()->setActive(true);
        logic.editor()->toggleAll();
        run(logic.editor()->actions(), "shelf_shiftIn");
        QTRY_VERIFY(storedBook("new")->shelf);
        // Just the book that was moved in gets the preferred group. "old" was stored with neither
        // group nor creation time, so the zeros below show that it wasn't written again.
        QCOMPARE(storedBook("new")->group, group->groupId);
        QCOMPARE(storedBook("old")->group, 0);
        QCOMPARE(storedBook("old")->createTime, 0);
        // The database is ahead of the page, so wait until the listed copy has caught up as well
        // before the next selection is made.
        QTRY_VERIFY(logic.books()->books()[0]->shelf);

        logic.editor()->toggleAll();
        // Both books are on the shelf by now, so the deletion is refused with a tip. The selection
        // outlives the refusal, and the shelf_shiftOut that follows works on it without another
        // toggleAll().
        run(logic.editor()->actions(), "common_delete");
        QTRY_COMPARE(m_screen->toasts, QStringList(Trans::tr("book_keepTips")));
        run(logic.editor()->actions(), "shelf_shiftOut");
        QTRY_VERIFY(!storedBook("old")->shelf);
        QTRY_COMPARE(logic.books()->books().value(0)->shelf, false);
        logic.editor()->toggleAll();
        run(logic.editor()->actions(), "common_delete");
        QTRY_COMPARE(logic.books()->count(), 0);
    }

    void cachedBooks()
    {
        const QDateTime now = QDateTime::currentDateTime();
        // Makes the books "1", "2" and "3", aged 400, 0 and 400 days; the static counter keeps its
        // value from one turn to the next. 400 days exceed even a leap year, so the old ones never
        // fall into the current year.
        for (const int days : {400, 0, 400}) {
            static int number = 0;
            await(Dbm::cacheBook().add(std::make_shared<CacheBook>(CacheBookFields {.bookUrl = QString::number(++number),
                .totalChapterNum = 1,
                .updateAt = now.addDays(-days).toMSecsSinceEpoch()})));
        }
        await(Dbm::content().upsert({.url = "chapter", .bookUrl = "2", .content = "text"}));
        Event::bus().fire(ShelfEvent {});
        auto& logic = openPage<CacheBookLogic>("/mine/cacheBook");
        QTRY_COMPARE(logic.jobs()->count(), 3);
        // Its texts may be the last ones.
        QTRY_COMPARE(CacheBookService::shared().getCacheBook("2")->cachedChapterNum, 1);
        // With the answer 0 the reset is declined and the text of book "2" must survive. The
        // former answer is kept and put back afterwards, since the removals below need it.
        const auto answer = std::exchange(m_screen->answer, 0);
        logic.reset("2");
        QVERIFY(await(Dbm::content().get("chapter", "2")));
        m_screen->answer = answer;
        const QString year = QString::number(now.addDays(-400).date().year());
        // The number is the row of a period's first job. Today holds one job at row 0, so the old
        // year begins at row 1; once book "3" joins today, it begins at row 2.
        QCOMPARE(titles(logic.periods()), QStringList({now.toString(u"yyyy-MM-dd") + ":0", year + ":1"}));
        // What runs again belongs to today.
        auto& service = CacheBookService::shared();
        const CacheBookPtr resumed = service.getCacheBook("3");
        resumed->updateAt = now.toMSecsSinceEpoch();
        // Nothing is written to the database here: the changed object and the signal must be
        // enough to regroup the page, and at once, as the comparison doesn't wait.
        emit service.progressed("3");
        QCOMPARE(titles(logic.periods()), QStringList({now.toString(u"yyyy-MM-dd") + ":0", year + ":2"}));
        await(service.remove("3"));
        // With "3" removed, the second period holds nothing but book "1", so clearing it leaves
        // today's book "2".
        logic.clearDay(logic.periods()[1].toMap()["key"].toString());
        QTRY_COMPARE(logic.jobs()->count(), 1);
        logic.remove("2");
        QTRY_COMPARE(logic.jobs()->count(), 0);
        QCOMPARE(await(Dbm::cacheBook().count()), 0);
    }

    // The filter outlasts the page, and clearing heeds it.
    void downloads()
    {
        // One task for each status, so a tab that filters by one status shows one of the three.
        // The addresses point at the local machine.
        for (const DownStatus status : {DownStatus::complete, DownStatus::failed, DownStatus::running}) {
            const auto task = DownTask::fromUrl("http://127.0.0.1:1/" + QString::number(int(status)));
            task->status = status;
            await(Dbm::downTask().add(task));
        }
        auto* logic = &openPage<DownloadLogic>("/mine/download");
        QTRY_COMPARE(logic->tasks()->count(), 3);
        logic->changeTab(3);
        QCOMPARE(logic->tasks()->count(), 1);
        Navigator::shared().close();
        // The pointer is fetched anew, because the logic is looked up for the page now open and
        // not for the one just closed.
        logic = &openPage<DownloadLogic>("/mine/download");
        QCOMPARE(logic->tab(), 3);
        QTRY_COMPARE(logic->tasks()->count(), 1);
        // Even the widest range is held to the tab in view: one task goes, and tab 0 then shows
        // the other two.
        logic->clear(int(ClearRange::all));
        QTRY_COMPARE(logic->tasks()->count(), 0);
        logic->changeTab(0);
        QCOMPARE(logic->tasks()->count(), 2);
    }
};

QTEST_MAIN(FootprintsTest)
#include "footprints_test.moc"

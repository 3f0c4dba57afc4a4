/*
 * Checks how an open copy of a book keeps in step with the row stored for it. The first tests call
 * the merge directly on a copy and a row, so that each rule shows without a store in between. The
 * later ones let an object follow its book, write to the store, and watch which signals come and
 * what the object holds then. Those signals need a running event loop, so these tests wait for
 * them rather than compare at once. Every test starts with an emptied library and stores what it
 * needs itself.
 */
#include "books/followed_book.h"

#include "books/book_on_read.h"
#include "model/book_props.h"
#include "store/book_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"

#include <QTest>

using namespace reader;
using Change = std::function<void(BookFields&)>;

namespace {

// Each call makes a new, equal value, so a row, a copy and an expected result differ only in what
// a case changes. The time 1000 is older than both times the cases below use.
BookFields fields()
{
    return {.bookUrl = "http://a.b/1",
        .name = "旧名",
        .latestChapterTitle = "第9章",
        .totalChapterNum = 9,
        .durChapterIndex = 3,
        .durChapterTime = 1000,
        .shelf = true};
}

// Stores a new object built from the fields and waits until that is done, so the store never gets
// the object a test itself holds.
void keep(const BookFields& fields) { await(Dbm::book().upsertAll({std::make_shared<Book>(fields)})); }

}

class FollowedBookTest : public QObject {
    Q_OBJECT

private slots:
    // Qt Test runs this once before all tests, but init() before each of them and before each data
    // row.
    void initTestCase() { openLibrary(); }
    void init() { emptyLibrary(); }

    // What others store of the book, and what the copy is then.
    void takesOver_data()
    {
        // The first change is made to the open copy, the second to the stored row, the third to
        // the expected result. The values of each row below must keep this order, and the names
        // must match those fetched in the test.
        QTest::addColumn<BookUse>("use");
        QTest::addColumn<Change>("before");
        QTest::addColumn<Change>("stored");
        QTest::addColumn<Change>("after");
        const Change nothing = [](BookFields&) { };
        const Change given = [](BookFields& book) {
            book.name = "新名", book.theme = "夜", book.customCoverUrl = "封面", book.canUpdate = 0, book.group = 4;
            book.readConfig = R"({"skipBeginning":5})";
        };
        // Time 2000 lies between the 1000 of fields() and the 3000 of the place set below, so the
        // same row is the newer one in some cases and the older one in another.
        const Change readOn = [](BookFields& book) {
            book.durChapterIndex = 5, book.durChapterTime = 2000, book.latestChapterTitle = "第10章";
            BookProps::setPlace(book, {"5", 120});
        };
        const Change news = [](BookFields& book) { book.latestChapterTitle = "第10章"; };
        const Change wasThere = [](BookFields& book) {
            book.durChapterIndex = 4, book.durChapterTime = 3000;
            BookProps::setPlace(book, {"4", 7});
        };
        // Captures by value, because the returned change outlives this call. Where both set the
        // same field, the second wins.
        const auto both = [](const Change& first, const Change& second) {
            return Change([=](BookFields& book) { first(book), second(book); });
        };
        QTest::newRow("what the user gave it") << BookUse::look << nothing << given << given;
        QTest::newRow("while reading") << BookUse::read << nothing << given << given;
        QTest::newRow("a place") << BookUse::look << nothing << readOn << readOn;
        // The stored place is later, 2000 against 1000, and still nothing is taken over while
        // reading, not even the newest chapter's title.
        QTest::newRow("a place while reading") << BookUse::read << nothing << readOn << nothing;
        // Here the copy's 3000 beats the stored 2000: chapter 4 stays, while the new title arrives
        // all the same.
        QTest::newRow("a place from before") << BookUse::look << wasThere << readOn << both(news, wasThere);
        // Zero is the exception to the later time winning: it is taken although the copy has 3000,
        // and the index goes back from 4 to the row's 3.
        QTest::newRow("out of the history") << BookUse::look << wasThere
                                            << Change([](BookFields& book) { book.durChapterTime = 0; })
                                            << Change([](BookFields& book) { book.durChapterTime = 0; });
        QTest::newRow("settings beside the place") << BookUse::read << wasThere << given << both(given, wasThere);
        QTest::newRow("another type while listening")
            << BookUse::listen << nothing << Change([](BookFields& book) { book.type = BookType::audio; }) << nothing;
    }
    void takesOver()
    {
        QFETCH(BookUse, use);
        QFETCH(Change, before);
        QFETCH(Change, stored);
        QFETCH(Change, after);
        BookFields row = fields(), copy = fields(), wanted = fields();
        stored(row), before(copy), after(wanted);
        // Set in the row and in the result but not in the copy, so every case also checks that
        // this field is taken over.
        row.firstBookUrl = wanted.firstBookUrl = "first";
        Book book(copy);
        FollowedBook::take(book, row, use);
        QCOMPARE(book.toString(), Book(wanted).toString());
    }

    // That goes on with what it has found.
    void leavesToALoadWhatItFills()
    {
        Book book(fields());
        // As long as this task is set, the intro and name found by the load stay, while the theme
        // still comes from the row.
        book.chaptersTask = Deferred<>();
        book.intro = "新的介绍";
        book.name = "站上的名";
        BookFields row = fields();
        row.theme = "夜";
        FollowedBook::take(book, row, BookUse::look);
        QCOMPARE(book.intro, "新的介绍");
        QCOMPARE(book.name, "站上的名");
        QCOMPARE(book.theme, "夜");
        // A name marked as renamed wins even over a load under way.
        row.renamed = true;
        FollowedBook::take(book, row, BookUse::look);
        QCOMPARE(book.name, "旧名");
        // The number goes with the chapters in memory.
        book.chaptersTask.reset();
        // One chapter is in memory while the row says 9, and the number must stay at 1. The intro
        // is no longer kept, as the task is gone.
        book.chapters = {std::make_shared<Chapter>()};
        book.totalChapterNum = 1;
        FollowedBook::take(book, row, BookUse::look);
        QCOMPARE(book.totalChapterNum, 1);
        QCOMPARE(book.intro, "");
    }

    // The red dot is gone when the next page is stored.
    void hasSeenTheNewestOfItsChapters()
    {
        keep(fields());
        QList<ChapterPtr> chapters;
        // The title serves as the address too, which keeps the two chapters apart in the store.
        for (const char* title : {"第9章", "第10章"})
            chapters += std::make_shared<Chapter>(ChapterFields {.url = title, .title = title, .bookUrl = fields().bookUrl});
        await(Dbm::chapter().upsertAll(chapters));
        FollowedBook followed(BookUse::read);
        followed.follow(std::make_shared<Book>(fields()));
        // Only the first chapter is in memory and the book's row names it as the newest, so the
        // second title can come only from the stored chapters.
        followed->chapters = chapters.first(1);
        await(BookOnRead::takeEdition(followed, BookUse::read));
        QCOMPARE(followed->latestChapterTitle, "第10章");
    }

    // A source in the local network asks the user only where he has opened it.
    void otherRulesMayAskToo()
    {
        const auto source = [](const char* search) {
            return BookSource({.bookSourceUrl = "http://a.b", .searchUrl = QString::fromLatin1(search)}).toString();
        };
        // Both values are tried, so that a flag which is simply set or cleared would fail one
        // round.
        for (const bool isOpen : {true, false}) {
            BookFields row = fields();
            row.bookSource = source("/1");
            Book book(row);
            book.source = BookSource::fromString(row.bookSource);
            book.source->isOpen = isOpen;
            // Changed only after the book was made from the row; before that, both would have the
            // same rules and nothing would be left to take over.
            row.bookSource = source("/2");
            FollowedBook::take(book, row, BookUse::look);
            QCOMPARE(book.source->searchUrl, "/2");
            QCOMPARE(book.source->isOpen, isOpen);
        }
    }

    void tellsWhatChanged()
    {
        FollowedBook followed(BookUse::read);
        QStringList told;
        // The old name comes from the signal, the new one from the object at that moment. Equal
        // names therefore mean that something else has changed.
        connect(&followed, &FollowedBook::changed, this,
            [&](const BookFields& before) { told += before.name + " -> " + followed->name; });
        connect(&followed, &FollowedBook::removed, this, [&] { told += "removed"; });
        // Waits for a signal, then empties the list while comparing it, so each step must bring
        // exactly one and leaves none for the next.
        const auto tells = [&](const QString& change) {
            QTRY_VERIFY(!told.isEmpty());
            QCOMPARE(std::exchange(told, {}), QStringList {change});
        };
        followed.follow(std::make_shared<Book>(fields()));
        followed->lastCheckCount = textHash(followed->latestChapterTitle);
        // A hit of a search never was there. Its object can't be on the shelf.
        QTRY_VERIFY(!followed->shelf);
        tells("旧名 -> 旧名");
        keep(*followed);
        tells("旧名 -> 旧名");
        // Renames another object read from the store, so the followed one can learn of it only
        // through the store.
        await(Dbm::book().rename(await(Dbm::book().get(followed->bookUrl)), "新名"));
        tells("旧名 -> 新名");

        // The page turns, and stores it.
        await(Dbm::book().read(followed, 6, 0, BookProps::Place {"6", 50}));
        // A signal that must not come can't be waited for, so a late one gets 50 ms to show up.
        QTest::qWait(50);
        QCOMPARE(told, QStringList());
        QCOMPARE(followed->durChapterIndex, 6);
        // By itself, or by others: who shows it has to know.
        await(Dbm::book().toggleFinished(followed));
        tells("新名 -> 新名");
        await(Dbm::book().deleteAll({followed->bookUrl}));
        tells("removed");
    }

    // The row that was read is older than what has been changed here meanwhile.
    void readsAgainWhatIsOutdated()
    {
        keep(fields());
        FollowedBook followed(BookUse::look);
        followed.follow(std::make_shared<Book>(fields()));
        // Starts a read of the old row. Listening begins only afterwards, so that what came before
        // isn't counted.
        Event::bus().fire(ShelfEvent {});
        QCoreApplication::processEvents();
        QStringList names;
        connect(&followed, &FollowedBook::changed, this, [&] { names += followed->name; });
        // It is stored behind the read under way.
        auto write = Dbm::book().rename(followed, "新名");
        await(std::move(write));
        QTRY_COMPARE(names, QStringList {"新名"});
        // The list was right once; a second signal, or the old name from the outdated read, would
        // still make it longer.
        QTest::qWait(50);
        QCOMPARE(names, QStringList {"新名"});
    }
};

QTEST_GUILESS_MAIN(FollowedBookTest)
#include "followed_book_test.moc"

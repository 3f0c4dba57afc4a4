// What a book has keeps its place when its list of chapters changes, or another source is chosen.
#include "books/backup/reinstall.h"
#include "books/book_utils.h"
#include "model/book_names.h"
#include "script/js_engine.h"
#include "store/library.h"
#include "support/changing_lists.h"
#include "support/fake_screen.h"

#include <QTest>

using namespace reader;

// A list in short notation says what a site shows: 1-200 for chapters, a bar between the pages of
// the contents, an exclamation mark for a page that fails. Many tests put a reader, a bookmark and
// a listener into a book, change its source or its list, and compare the chapters where these are
// afterwards. Chapters go by their number in the story, whatever their position in a list.
class ChangingListsTest : public QObject {
    Q_OBJECT

    FakeScreen* m_screen = nullptr;

    // Sets what the dialog for choosing a source will answer. It stays set, so a later
    // changeSource in the same test gets the same answer without another call.
    void choose(const ChangingSite& site)
    {
        m_screen->result
            = QVariant::fromValue(std::make_shared<Book>(BookFields {.bookUrl = site.bookUrl(), .origin = site.sourceUrl()}));
    }
    // Null if the change didn't come about; a write that fails throws instead.
    BookPtr goOnWith(const ChangingSite& site, const BookPtr& book)
    {
        choose(site);
        return await(BookOnRead::changeSource(book));
    }
    // The reader, a bookmark and the listener.
    static void use(const BookPtr& book, int reader, int bookmark, int listener)
    {
        // The numbers count places from 1, the library counts from 0: 160 is stored as 159.
        // Another call moves the reader and the listener but adds a bookmark, so backToASource
        // ends with two.
        await(BookOnRead::api_getChapters(book));
        await(Dbm::book().read(book, reader - 1, 0));
        const QString title = book->chapters[bookmark - 1]->title;
        await(Dbm::bookmark().add({.bookUrl = book->bookUrl, .chapterIndex = bookmark - 1, .chapterName = title}));
        await(Dbm::speechRecord().record(book->bookUrl, book->name, listener - 1, 1000, 0.25));
    }
    // Gives the reader's chapter, then those of the bookmarks, then the listener's. The list has
    // to be the one that the site shows, since the stored chapters are identified by it.
    static QStringList placesIn(const ChangingSite& site, const char* list)
    {
        const StoredBook stored(site.bookUrl(), asListed(list));
        return QStringList {stored.reader} + stored.bookmarks + QStringList {stored.listener};
    }

private slots:
    void initTestCase()
    {
        openLibrary();
        JsEngine::loadPresetJs();
    }
    void init()
    {
        emptyLibrary();
        m_screen = &FakeScreen::install();
    }

    // The shelf looks for new chapters, and the book is opened again later.
    void fromTheShelf_data()
    {
        QTest::addColumn<int>("row");
        for (int i = 0; i < changingLists().size(); ++i)
            QTest::newRow(changingLists()[i].name) << i;
    }
    void fromTheShelf()
    {
        QFETCH(int, row);
        ChangingListRun run(changingLists()[row]);
        const QStringList faults = run.faults([](const BookPtr& book) {
            // The book is read from the database again for each step, so that nothing an object in
            // memory still knows can help to find the place. Zero as the time of the last check
            // makes the look for new chapters due.
            const BookPtr copy = await(Dbm::book().get(book->bookUrl));
            copy->lastCheckTime = 0;
            await(BookOnRead::api_upgradeChapters(copy));
            const BookPtr opened = await(Dbm::book().get(book->bookUrl));
            await(BookOnRead::api_getChapters(opened));
            await(BookOnRead::findPlace(opened));
        });
        QVERIFY2(faults.isEmpty(), qPrintable('\n' + faults.join('\n')));
    }

    void anotherSource_data()
    {
        QTest::addColumn<int>("row");
        for (int i = 0; i < otherSources().size(); ++i)
            QTest::newRow(otherSources()[i].name) << i;
    }
    void anotherSource()
    {
        QFETCH(int, row);
        const AnotherSource& change = otherSources()[row];
        ChangingSite left, other;
        left.show(change.left);
        other.show(change.now);
        const BookPtr book = left.newBook();
        await(BookOnRead::api_getChapters(book));
        const ListedChapters before = asListed(change.left), now = asListed(change.now);
        // change.at names the chapter where the reader was, which needn't be its position, so its
        // index is looked up in the former list.
        await(Dbm::book().read(book, idsOf(before).indexOf(listedChapters(change.at).first().id), 0));
        const BookPtr next = goOnWith(other, book);
        QVERIFY(next);
        const StoredBook stored(next->bookUrl, now);
        QCOMPARE(stored.list, now);
        // Where two chapters will do the table joins them with "or". Without the word this is a
        // list of both, and the reader may be at either.
        const QStringList places = idsOf(listedChapters(QString(change.expected).replace(" or ", " ")));
        QVERIFY2(places.contains(stored.reader), qPrintable(stored.reader));
    }

    // It has gone on since it was left, and so has everybody in the book.
    void backToASource()
    {
        ChangingSite first, other;
        first.show("1-100");
        other.show("1-200");
        const BookPtr book = first.newBook();
        use(book, 100, 90, 80);
        await(Dbm::chapter().read(book->chapters[98]));
        const BookPtr next = goOnWith(other, book);
        QCOMPARE(placesIn(other, "1-200"), QStringList({"100", "90", "80"}));
        // The reader and the listener go on in the second source, and a second bookmark is set.
        // Back in the first one these later places count, and the bookmark at 90, which both
        // sources have, appears once.
        use(next, 160, 150, 141);
        await(Dbm::chapter().read(next->chapters[158]));
        // Without an answer its old list would do, but ends before the place.
        first.show("!");
        QVERIFY(!goOnWith(first, next));
        first.show("1-200");
        const BookPtr again = goOnWith(first, next);
        QVERIFY(again);
        QCOMPARE(placesIn(first, "1-200"), QStringList({"160", "90", "150", "141"}));
        QCOMPARE(StoredBook(again->bookUrl, asListed("1-200")).read, QStringList({"99", "159"}));
        // This time the site doesn't answer either, but its stored list reaches to 200 and holds
        // all the places, so the change succeeds.
        other.show("!");
        QVERIFY(goOnWith(other, again));
        QCOMPARE(placesIn(other, "1-200"), QStringList({"160", "90", "150", "141"}));
    }

    // Until another one has its chapters the book stays with the old one, where somebody may read on.
    void aSourceWithoutAnswer()
    {
        ChangingSite left, dead, other;
        left.show("公告 感言 活动 群号 说明 1-200");
        dead.show("!");
        other.show("=1-200【VIP】");
        const BookPtr book = left.newBook();
        // Five notices come before the story, so place 160 is chapter 155, place 155 is 150 and
        // place 145 is 140.
        use(book, 160, 155, 145);
        QVERIFY(!goOnWith(dead, book));
        QCOMPARE(m_screen->take(m_screen->toasts), QStringList("! book_changeError"));

        // Long enough that the first request is still open when the change is cancelled. The old
        // book must then be on the shelf, and the new one not in the library at all.
        other.site().delay = std::chrono::seconds(30);
        choose(other);
        start(BookOnRead::changeSource(book), "changing the source");
        QTRY_COMPARE(other.site().count(), 1);
        m_screen->cancelAt = 0;
        m_screen->showProgress({}, 0);
        QTRY_COMPARE(m_screen->toasts, QStringList("! book_changeError"));
        QVERIFY(await(Dbm::book().get(book->bookUrl))->shelf);
        QCOMPARE(await(Dbm::book().gets()).size(), 1);

        other.site().delay = std::chrono::milliseconds(300);
        const auto next = share(BookOnRead::changeSource(book));
        QTRY_COMPARE(other.site().count(), 2);
        // The reader moves on while the new source is loading. Index 164 is place 165, which is
        // chapter 160 after the five notices: the change has to take the place at its end, not the
        // one at its beginning.
        await(Dbm::book().read(book, 164, 0));
        QTRY_VERIFY(next.isDone());
        QCOMPARE(placesIn(other, "=1-200【VIP】"), QStringList({"160", "150", "140"}));
    }

    // Many sites link from their last page to one that doesn't exist: that page is missed only by who was on it.
    void aPageThatFails_data()
    {
        QTest::addColumn<QString>("list");
        QTest::addColumn<int>("at");
        QTest::addColumn<int>("marked");
        QTest::addColumn<bool>("isKnown");
        QTest::addColumn<bool>("isChanged");
        // The listener is at 30. Two pages bring the chapters 1 to 100, so 50, 40 and 30 are found
        // and the change goes through. A reader or a bookmark at 160 would be on the page that
        // failed, so it is refused. Counting down, the pages bring 200 to 101, and it is 50 and 30
        // that are missing.
        QTest::newRow("behind the place") << "1-50│51-100│!" << 50 << 40 << true << true;
        QTest::newRow("with a bookmark") << "1-50│51-100│!" << 50 << 160 << true << false;
        QTest::newRow("with the place") << "1-50│51-100│!" << 160 << 40 << true << false;
        QTest::newRow("with the place, counting down") << "200-151│150-101│!" << 50 << 160 << true << false;
        QTest::newRow("after the last one") << "1-200│!" << 200 << 40 << true << true;
        QTest::newRow("restored without its chapters, behind the place") << "1-50│51-100│!" << 50 << 40 << false << true;
        QTest::newRow("restored without its chapters, with the place") << "1-50│51-100│!" << 160 << 40 << false << false;
    }
    void aPageThatFails()
    {
        QFETCH(QString, list);
        QFETCH(int, at);
        QFETCH(int, marked);
        QFETCH(bool, isKnown);
        QFETCH(bool, isChanged);
        ChangingSite left, other;
        left.show("1-200");
        other.show(list);
        const BookPtr book = left.newBook();
        use(book, at, marked, 30);
        // Leaves nothing of the old list to compare with. The chapters have to go from the table
        // and from the object, which would still offer them.
        if (!isKnown) {
            await(Dbm::chapter().remove(book->bookUrl));
            book->chapters.clear();
        }
        const BookPtr next = goOnWith(other, book);
        QCOMPARE(bool(next), isChanged);
        QCOMPARE(m_screen->toasts.size(), isChanged ? 0 : 1);
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->shelf, !isChanged);
        QCOMPARE(bool(await(Dbm::book().get(other.bookUrl()))), isChanged);
        QVERIFY2(m_screen->progressText.contains(list == "1-200│!" ? "200" : "100"), qPrintable(m_screen->progressText));
        if (isChanged)
            QCOMPARE(StoredBook(other.bookUrl(), asListed("1-200")).reader, QString::number(at));
    }

    // Other sites don't have them: the page that fails comes later.
    void noticesBeforeAPageThatFails()
    {
        ChangingSite left, other;
        left.show("公告 1-100 请假条 101-200");
        other.show("1-200│!");
        const BookPtr book = left.newBook();
        // Place 102 is the notice between 100 and 101, and place 1 the one at the start. The new
        // source has neither, so both move on to the chapter that follows, 101 and 1. The failing
        // page lies behind everyone's place.
        use(book, 102, 102, 1);
        QVERIFY(goOnWith(other, book));
        QCOMPARE(placesIn(other, "1-200"), QStringList({"101", "101", "1"}));
    }

    // Many sites link from the last page of their contents to one that doesn't exist. Between the others it is missing.
    void aPageThatDoesntExist()
    {
        ChangingSite left, other, third;
        left.show("1-200");
        // This link leads to a page that isn't there, not to one that fails. The contents count as
        // complete with 199 chapters, and the reader at 200 ends up at the last one.
        other.show("1-199│?");
        const BookPtr book = left.newBook();
        use(book, 200, 40, 30);
        const BookPtr next = goOnWith(other, book);
        QVERIFY(next);
        QCOMPARE(placesIn(other, "1-199"), QStringList({"199", "40", "30"}));
        const BookPtr again = goOnWith(left, next);
        use(again, 200, 50, 30);
        QVERIFY(goOnWith(other, again));

        // Two links to a next page: the first leads nowhere, the second to the chapters 151 to
        // 200. With 101 to 150 missing from the middle the list has to be refused, although the
        // reader's chapter 199 is in it.
        QByteArray page = "<h1>Name</h1><a class=next href=/gone>2</a><a class=next href=/book/1_2.html>3</a>";
        for (const ListedChapter& chapter : listedChapters("1-100"))
            page += ("<li><a href='" + chapter.path + "'>" + chapter.title + "</a></li>").toUtf8();
        third.show("1-100│151-200");
        third.site().on("/book/1.html", TestSite::Answer(page));
        QVERIFY(!goOnWith(third, await(Dbm::book().get(other.bookUrl()))));
    }

    // The book's own page has the newest ones only.
    void contentsThatFail()
    {
        ChangingSite left, other;
        left.show("1-200");
        other.show("189-200");
        const BookPtr book = left.newBook();
        use(book, 160, 40, 30);
        choose(other);
        // The result holds a shared pointer, so this changes the very book that choose has put
        // there. Its contents can't be had at that address, and the twelve chapters of the book's
        // page mustn't pass for the whole list.
        m_screen->result.value<BookPtr>()->tocUrl = other.site().url("/contents");
        QVERIFY(!await(BookOnRead::changeSource(book)));
        QVERIFY(await(Dbm::book().get(book->bookUrl))->shelf);
    }

    // By another device, say.
    void aBookThatIsDeletedMeanwhile()
    {
        BookUtils::setup();
        ChangingSite left, other;
        left.show("1-5");
        other.show("1-5");
        const BookPtr book = left.newBook();
        choose(other);
        other.site().delay = std::chrono::milliseconds(300);
        // share lets the test watch the change while it runs. The old book is deleted after the
        // site was asked and before it answers; neither it nor its successor may be in the library
        // afterwards.
        const auto next = share(BookOnRead::changeSource(book));
        QTRY_COMPARE(other.site().count(), 1);
        await(Dbm::book().deleteAll({book->bookUrl}));
        QTRY_VERIFY(next.isDone());
        QCOMPARE(await(Dbm::book().gets()).size(), 0);

        // Another source of the same site waits for a load that is under way.
        left.newBook();
        // The chosen book now has the address of the old one but another source. The load made
        // below holds that address: the change cancels it and waits until it is gone. That the
        // book is deleted in this gap must still be noticed.
        m_screen->result.value<BookPtr>()->bookUrl = book->bookUrl;
        auto load = std::make_unique<BookOnRead::Load>(book->bookUrl);
        const auto same = share(BookOnRead::changeSource(book));
        QTRY_VERIFY(load->token().isCancelled());
        await(Dbm::book().deleteAll({book->bookUrl}));
        load.reset();
        QTRY_VERIFY(same.isDone());
        QCOMPARE(await(Dbm::book().gets()).size(), 0);
    }

    // From a backup for a new installation, which has no chapters.
    void aRestoredBook()
    {
        const auto restored = [](const ChangingSite& site, const char* list) {
            await(Reinstall::exportTables());
            emptyLibrary();
            await(Reinstall::importTables());
            await(BookOnRead::api_getChapters(await(Dbm::book().get(site.bookUrl()))));
            QTest::qWait(100);
            return placesIn(site, list);
        };
        const auto hear = [](const BookPtr& book, int place) {
            const ChapterPtr heard = book->chapters[place];
            await(Dbm::speechRecord().record(book->bookUrl, book->name, heard, 1000, 0.5, {heard->url, 2, "words", 4}));
        };
        ChangingSite newestFirst, notice;
        newestFirst.show("40-1");
        BookPtr book = newestFirst.newBook();
        use(book, 11, 11, 11);
        hear(book, 10);
        // Newest first, place 11 is chapter 30. With five new ones in front chapter 30 is at place
        // 16, and the position alone would lead to chapter 35.
        newestFirst.show("45-1");
        QCOMPARE(restored(newestFirst, "45-1"), QStringList({"30", "30", "30"}));

        // Its addresses count places.
        notice.show("1-6@p*");
        book = notice.newBook();
        use(book, 4, 4, 4);
        hear(book, 3);
        // The notice takes the third address and the later chapters move up by one, so the address
        // of chapter 4 now leads to chapter 3. Neither address nor position is enough to find it
        // again.
        const char* now = "1-2@p* 请假条@p3 3-6+0@p+1";
        notice.show(now);
        const BookPtr copy = await(Dbm::book().get(book->bookUrl));
        copy->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(copy));
        QCOMPARE(restored(notice, now), QStringList({"4", "4", "4"}));
    }

    void aWriteThatFails()
    {
        ChangingSite left, other;
        left.show("1-200");
        other.show("1-200");
        const BookPtr book = left.newBook();
        use(book, 160, 40, 30);
        // The last one takes the old book off the shelf.
        for (const QByteArray write : {"INSERT ON speech_record", "UPDATE OF shelf ON books"}) {
            // The trigger makes one write of the change fail: first that of the listener's record,
            // then the one to the shelf. The error reaches the caller, and the checks below find
            // nothing of the new source, so what was written before has to be undone with it.
            await(Dbm::dataDatabase()->execute(
                store::Sql("CREATE TEMP TRIGGER full BEFORE " + write + " BEGIN SELECT RAISE(ABORT, 'full'); END")));
            QVERIFY_THROWS_EXCEPTION(Error, goOnWith(other, book));
            await(Dbm::dataDatabase()->execute("DROP TRIGGER full"));
        }
        QVERIFY(await(Dbm::book().get(book->bookUrl))->shelf);
        QVERIFY(!await(Dbm::book().get(other.bookUrl())));
        QVERIFY(await(Dbm::bookmark().gets(other.bookUrl())).isEmpty());
        // From here on the shelf has the new one.
        await(Dbm::dataDatabase()->execute(
            "CREATE TEMP TRIGGER full BEFORE UPDATE OF custom_tag ON books BEGIN SELECT RAISE(ABORT, 'full'); END"));
        // A write that fails this late mustn't undo the change or keep the new book from the
        // caller.
        const BookPtr next = goOnWith(other, book);
        await(Dbm::dataDatabase()->execute("DROP TRIGGER full"));
        QCOMPARE(next->bookUrl, other.bookUrl());
        QVERIFY(!await(Dbm::book().get(book->bookUrl))->shelf);
    }

    void whatGoesAlong()
    {
        ChangingSite left, known, third;
        for (ChangingSite* site : {&left, &known, &third})
            site->show("1-5");
        const auto marks = [](const BookPtr& book) {
            QStringList words;
            for (const Bookmark& bookmark : await(Dbm::bookmark().gets(book->bookUrl)))
                words.append(bookmark.content);
            return words;
        };
        const BookPtr old = left.newBook(), stored = known.newBook();
        await(Dbm::book().rename(old, "own name"));
        await(BookOnRead::api_getChapters(old));
        await(Dbm::book().read(old, 3, 7));
        await(Dbm::bookmark().add({.bookUrl = old->bookUrl, .content = "old"}));
        await(Dbm::bookmark().add({.bookUrl = stored->bookUrl, .content = "stored"}));
        await(Dbm::book().update(stored->bookUrl, {store::set<&BookFields::intro>(QString("stored"))}));

        QVERIFY(!await(BookOnRead::changeSource(old)));
        QVERIFY(!goOnWith(left, old));
        // One that is on the shelf itself opens as it is, and both stay.
        QCOMPARE(goOnWith(known, old)->name, "Name");
        QVERIFY(await(Dbm::book().get(old->bookUrl))->shelf);
        QCOMPARE(await(Dbm::book().get(stored->bookUrl))->durChapterIndex, 0);
        // From here the known book is in the history but not on the shelf, so it can be taken
        // over. It keeps its own intro and bookmark and gets the name, place, first address and
        // bookmark of the old one.
        await(Dbm::book().record(stored));
        await(Dbm::book().removeShelf(stored));
        const BookPtr next = goOnWith(known, old);
        QCOMPARE(next->intro, "stored");
        QCOMPARE(next->name, "own name");
        QCOMPARE(next->durChapterIndex, 3);
        QCOMPARE(next->firstBookUrl, old->bookUrl);
        QCOMPARE(marks(next), QStringList({"stored", "old"}));
        QVERIFY(await(Dbm::book().get(next->bookUrl))->shelf);
        QVERIFY(!await(Dbm::book().get(old->bookUrl))->shelf);

        // It leaves the library with the shelf.
        await(Dbm::book().removeHistory2(next->bookUrl));
        const BookPtr last = goOnWith(third, next);
        QVERIFY(!await(Dbm::book().get(next->bookUrl)));
        QCOMPARE(marks(last), QStringList({"stored", "old"}));
        QCOMPARE(last->firstBookUrl, old->bookUrl);
        // Compares the pointers: the books of this chain share one set of addresses, and its
        // content is checked below.
        QCOMPARE(last->triedUrls, old->triedUrls);
        QCOMPARE(*last->triedUrls, QSet<QString>({old->bookUrl, next->bookUrl, last->bookUrl}));
        // Back again, with nothing twice.
        const BookPtr again = goOnWith(left, last);
        QCOMPARE(marks(again), QStringList({"old", "stored"}));

        // Somebody who only reads it doesn't get it on the shelf.
        await(Dbm::book().removeShelf(again));
        goOnWith(third, again);
        QVERIFY(!await(Dbm::book().get(third.bookUrl()))->shelf);
    }

    // A hotel's network answers for each site until one has signed in. Nobody has begun the book yet.
    void pageOfTheNetwork()
    {
        ChangingSite site;
        site.show("1-5");
        const BookPtr book = site.newBook();
        await(BookOnRead::api_getChapters(book));
        // Two links under another heading look like a list of chapters. Taken for one, they would
        // replace the book's five, so the stored list and the name have to stay as they were.
        site.show("条款 帮助, heading \"Welcome\"");
        book->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(book));
        QCOMPARE(StoredBook(book->bookUrl, asListed("1-5")).list, asListed("1-5"));
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->name, "Name");

        // Renamed before the site's name was kept.
        book->name = "Mine";
        // A name that the user gave differs from the site's heading anyway, so the difference
        // proves nothing here. The foreign page has to be refused all the same.
        book->renamed = true;
        book->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(book));
        QCOMPARE(StoredBook(book->bookUrl, asListed("1-5")).list, asListed("1-5"));
    }

    // Not only when the site is looked at the next time. What was made for the book under the former name still finds it.
    void theNameThatItHasThere()
    {
        ChangingSite left, other;
        left.show("1-5");
        other.show("1-5, heading \"New name\"");
        const BookPtr next = goOnWith(other, left.newBook());
        // The name at the new site comes first, and the former one stays behind it.
        QCOMPARE(BookNames::all(*next), QStringList({"New name", "Name"}));
        QCOMPARE(await(Dbm::book().get(next->bookUrl))->name, "New name");
    }
};

QTEST_GUILESS_MAIN(ChangingListsTest)
#include "changing_lists_test.moc"

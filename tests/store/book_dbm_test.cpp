/*
 * Runs the book table's reads and writes against a library that is opened once and emptied before
 * each test. A test seeds rows through book() and the manager from Dbm::book(), performs one or
 * more writes, then compares three things: the number the write returns, the row that stored()
 * reads afresh, and the events that FiredEvents has collected. Many tests also look at the object
 * handed to the write, since object and row may rightly differ afterwards. take() hands over the
 * events since the last take, so its place among the writes matters.
 */
#include "store/library.h"

#include "store/book_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/chapter_dbm.h"
#include "store/speech_record_dbm.h"

using namespace reader;
using namespace reader::store;

namespace {

// Times are in milliseconds since the epoch, so a day is 24 * 60 * 60 * 1000.
constexpr qint64 kDay = 86'400'000;

qint64 now() { return QDateTime::currentMSecsSinceEpoch(); }

// The name is derived from the url, so "a" is called "名a" and books differ in name by default.
// change runs last and can therefore override the url and name as well.
BookPtr book(const QString& url, const std::function<void(Book&)>& change = {})
{
    auto book = std::make_shared<Book>();
    book->bookUrl = url;
    book->name = "名" + url;
    if (change)
        change(*book);
    return book;
}

// Keeps the order of the list, so one comparison checks both which books were found and how they
// were sorted. An empty list gives an empty string.
QString urlsOf(const BookDbm::Books& books)
{
    QStringList urls;
    for (const auto& book : books)
        urls += book->bookUrl;
    return urls.join(' ');
}

// Reads the row again instead of trusting an object that a test still holds. The result is null if
// there is no such row, so use it with -> only where the row must exist.
BookPtr stored(const QString& url) { return await(Dbm::book().get(url)); }

// The order of the urls is part of the text, so the tests also fix the order in which an event
// names its books.
QString shelfEvent(const QStringList& urls) { return toString(ShelfEvent {urls}); }

}

class BookDbmTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    // Qt Test calls this before each row of a data-driven test too, so rows can reuse the url "a".
    void init() { emptyLibrary(); }

    // The object shows what the table holds, except where somebody has gone on meanwhile.
    void failedWritesAreTakenBack_data()
    {
        using Write = std::function<Task<qint64>(BookDbm, BookPtr)>;
        // The column holds the write itself as a function, so a single test body checks that each
        // of these writes undoes its changes to the object.
        QTest::addColumn<Write>("write");
        // Id and name differ from the group 3 and tag "旧" of the book under test, so a change left
        // behind would show. The lambdas copy the shared pointer, which keeps the group alive
        // after this function has returned.
        const auto group = std::make_shared<BookGroup>(BookGroupFields {7, "组"});
        const auto add = [](const char* name, Write write) { QTest::newRow(name) << write; };
        add("add", [=](BookDbm books, BookPtr book) { return books.add(book, true, group); });
        add("add several", [=](BookDbm books, BookPtr book) { return books.addAll({book}, group); });
        add("move", [=](BookDbm books, BookPtr book) { return books.move({book}, group); });
        add("take off the shelf", [](BookDbm books, BookPtr book) { return books.removeShelf(book); });
        add("forget", [](BookDbm books, BookPtr book) { return books.removeHistory(book); });
        add("mark as finished", [](BookDbm books, BookPtr book) { return books.markRead(book, BookReadStatus::finished); });
        add("cover", [](BookDbm books, BookPtr book) { return books.changeCover(book, "b.png"); });
    }
    void failedWritesAreTakenBack()
    {
        using Write = std::function<Task<qint64>(BookDbm, BookPtr)>;
        QFETCH(Write, write);
        // The values are ones that the writes would change: shelf for taking it off, group and
        // customTag for moving, durChapterTime for forgetting.
        const auto a = book("a", [](Book& book) {
            book.shelf = true;
            book.group = 3;
            book.customTag = "旧";
            book.durChapterTime = 5;
        });
        await(Dbm::book().upsertAll({a}));
        // Taken after the successful upsert, so the comparison covers just what the failing write
        // does to the object.
        const QString before = toText(a->toJson());
        // With query_only on, SQLite refuses changes but still answers reads. The write thus fails
        // in the database and not in a check before it. The setting belongs to a connection, so it
        // must be made through the same database object that the writes use.
        const auto readOnly = [](bool on) {
            await(Dbm::dataDatabase()->execute(Sql(on ? "PRAGMA query_only = ON" : "PRAGMA query_only = OFF")));
        };
        readOnly(true);
        // A failed QVERIFY or QCOMPARE returns from the function at once. The guard makes the
        // database writable again on that path too, or the following rows would fail as well.
        const auto end = qScopeGuard([&] { readOnly(false); });
        QVERIFY(!failureOf(write(Dbm::book(), a)).isEmpty());
        QCOMPARE(toText(a->toJson()), before);

        // The task is held while the object changes, and awaited only afterwards. Taking back has
        // to go field by field: for "move", customTag keeps the newer "新" while group is 3 again.
        // Restoring the whole object would lose the newer values, and restoring nothing would
        // leave the group of the failed write.
        auto slow = write(Dbm::book(), a);
        a->customTag = "新";
        a->canUpdate = 5;
        QVERIFY(!failureOf(std::move(slow)).isEmpty());
        QCOMPARE(a->customTag, "新");
        QCOMPARE(a->canUpdate, 5);
        QCOMPARE(a->group, 3);
    }

    void lists_data()
    {
        using Change = std::function<void(BookFetch&)>;
        QTest::addColumn<Change>("change");
        QTest::addColumn<QString>("urls");
        const auto add = [](const char* name, Change change, const char* urls) { QTest::newRow(name) << change << urls; };
        // The books read last come first, c with 9 before b with 5. Book a comes last although it
        // is pinned with order 1: the pin lifts it in the next row, where the shelf is asked for.
        add("nothing set", [](BookFetch&) { }, "c b d a");
        add("shelf, pinned first", [](BookFetch& f) { f.shelf = true; }, "a c b");
        add("off the shelf", [](BookFetch& f) { f.shelf = false; }, "d");
        // hasRead drops a and d, which have no durChapterTime.
        add("by reading", [](BookFetch& f) { f.collation = Collation::readFirst, f.hasRead = true; }, "c b");
        add("by update", [](BookFetch& f) { f.collation = Collation::updateFirst; }, "d b c a");
        // The names are 名a, 名b, 名c and Zmo. By plain code points Zmo would come first, so this
        // expects a collation that sorts 名 before Z.
        add("by name", [](BookFetch& f) { f.collation = Collation::name; }, "a b c d");
        // Matches b by its author "Momo's" and d by its name "Zmo", both regardless of case.
        add("keyword in name or author", [](BookFetch& f) { f.name = "MO"; }, "b d");
        // The typographic apostrophe has to find the straight one in "Momo's".
        add("keyword with a curly quote", [](BookFetch& f) { f.name = "O’s"; }, "b");
        // The keyword must reach SQL as a value. Spliced into the statement, its quote would end
        // the string and the rest would be read as a condition.
        add("keyword with a quote", [](BookFetch& f) { f.name = "' OR 1 --"; }, "");
        // Asking for group 0 wins over the exclusion of 0, else the list would be empty.
        add("ungrouped", [](BookFetch& f) { f.group = 0, f.excludeGroups = {0}; }, "b d");
        add("preset group without hidden ones", [](BookFetch& f) { f.group = -1; }, "c b d a");
        // Excluding 3 and 5 takes away a and c. Without exclusions, as in the row before, -1 lists
        // all four books.
        add("preset group with hidden ones", [](BookFetch& f) { f.group = -1, f.excludeGroups = {3, 5}; }, "b d");
        // There are two ways to be finished: b has canUpdate 0, and c has durChapterIndex 7 with
        // totalChapterNum 7.
        add("finished", [](BookFetch& f) { f.finished = true; }, "c b");
        add("unfinished", [](BookFetch& f) { f.finished = false; }, "d a");
        // Each condition has to be bracketed before they are joined. Since AND binds tighter than
        // OR, "type = 1 OR type = 2 AND shelf = 1" would also let in d, which has type 1 but isn't
        // on the shelf.
        add("more conditions", [](BookFetch& f) { f.conditions = {"", "type = 1 OR type = 2", "shelf = 1"}; }, "a");
        // Pages count from 1: of c b d a, the first page takes three and the second is left with
        // a.
        add("second page", [](BookFetch& f) { f.page = 2, f.size = 3; }, "a");
        add("size alone", [](BookFetch& f) { f.size = 2; }, "c b");
        // Without a size there are no pages, so the number is ignored and the whole list comes
        // back.
        add("page alone", [](BookFetch& f) { f.page = 2; }, "c b d a");
    }

    void lists()
    {
        QFETCH(std::function<void(BookFetch&)>, change);
        QFETCH(QString, urls);
        // The four latestChapterTime values differ, so the order by update is unambiguous: d 4, b
        // 3, c 2, a 1.
        await(Dbm::book().upsertAll({
            book("a", [](Book& b) { b.shelf = true, b.order = 1, b.group = 3, b.type = 2, b.latestChapterTime = 1; }),
            book("b",
                [](Book& b) {
                    b.shelf = true, b.durChapterTime = 5, b.latestChapterTime = 3, b.canUpdate = 0, b.author = "Momo's";
                }),
            book("c",
                [](Book& b) {
                    b.shelf = true, b.durChapterTime = 9, b.group = 5;
                    b.latestChapterTime = 2, b.totalChapterNum = 7, b.durChapterIndex = 7;
                }),
            book("d", [](Book& b) { b.latestChapterTime = 4, b.name = "Zmo", b.type = 1; }),
        }));
        BookFetch fetch;
        change(fetch);
        const auto found = await(Dbm::book().gets(fetch));
        QCOMPARE(urlsOf(found), urls);
        // With a size, the list is just a part of the matches, and its length can't be compared
        // with the total.
        if (!fetch.size)
            QCOMPARE(await(Dbm::book().total(fetch)), found.size());
    }

    void singleBooks()
    {
        await(Dbm::book().upsertAll({
            book("history", [](Book& b) { b.name = "同", b.durChapterTime = 9; }),
            book("shelf", [](Book& b) { b.name = "同", b.durChapterTime = 1, b.shelf = true; }),
            book("read last", [](Book& b) { b.name = "同", b.durChapterTime = 2, b.shelf = true; }),
        }));
        const auto manager = Dbm::book();
        // Three books share the name. The shelf counts before the reading time: "history" was read
        // last of all with 9 but loses to the two on the shelf, and of those 2 beats 1.
        QCOMPARE(await(manager.getBy("同"))->bookUrl, "read last");
        QVERIFY(!await(manager.getBy("无")));
        QVERIFY(!stored("无"));
        QCOMPARE(await(manager.getsBy("同")).size(), 3);
        QCOMPARE(await(manager.count()), 3);
        // The second argument restricts the urls to books on the shelf, so "history" drops out.
        QCOMPARE(urlsOf(await(manager.getUrls({"history", "shelf"}, true))), "shelf");
        // An empty list of urls means no books, not all of them.
        QCOMPARE(await(manager.getUrls({})).size(), 0);
        QCOMPARE(toText(await(manager.getKeyValues({"book_url", "dur_chapter_time"}))[0]),
            R"({"book_url":"history","dur_chapter_time":9})");
    }

    void addingToTheShelf()
    {
        FiredEvents events;
        // The lower bound for times that the manager fills in itself.
        const auto start = now();
        // A book that already has a reading time and a firstBookUrl keeps both when it is added.
        // Book b below has neither, and gets the current time and its own url.
        const auto fromHistory = book("a", [](Book& b) { b.durChapterTime = 7, b.firstBookUrl = "first"; });
        QCOMPARE(await(Dbm::book().add(fromHistory)), 1);
        QCOMPARE(stored("a")->durChapterTime, 7);
        QCOMPARE(stored("a")->firstBookUrl, "first");
        QCOMPARE(events.take(), QStringList {shelfEvent({"a"})});

        BookGroupFields fields;
        fields.groupId = 4;
        fields.groupName = "组";
        const auto group = std::make_shared<BookGroup>(fields);
        // fromHistory is on the shelf by now and still counts, which makes 3. The whole batch
        // fires one event, with the urls in the order given.
        QCOMPARE(await(Dbm::book().addAll({book("b"), book("c"), fromHistory}, group)), 3);
        QCOMPARE(events.take(), QStringList {shelfEvent({"b", "c", "a"})});
        const auto added = stored("b");
        QVERIFY(added->shelf && added->durChapterTime >= start && added->createTime >= start);
        QCOMPARE(added->firstBookUrl, "b");
        QCOMPARE(added->group, 4);
        QCOMPARE(added->customTag, "组");

        // The second argument turns off the event, not the write, which still returns 1.
        QCOMPARE(await(Dbm::book().add(book("d"), false)), 1);
        QCOMPARE(events.take(), QStringList());
        const auto looked = book("e");
        // record() stores a book that was merely opened: it gets a reading time but stays off the
        // shelf.
        QCOMPARE(await(Dbm::book().record(looked)), 1);
        QVERIFY(!stored("e")->shelf && stored("e")->durChapterTime >= start);
    }

    void readingPosition()
    {
        const auto novel = book("a", [](Book& b) { b.latestChapterTitle = "终章", b.totalChapterNum = 40; });
        await(Dbm::book().add(novel));
        // Changes the row behind the back of novel, which still holds the old name. The later
        // read() must not write that name back.
        await(Dbm::book().update("a", {set<&BookFields::name>("改名")}));
        novel->durChapterTitle = "第三章";
        // novel has no chapters loaded, so the title has to come from the object itself.
        await(Dbm::book().read(novel, 2, 1));
        QCOMPARE(stored("a")->durChapterTitle, "第三章");
        FiredEvents events;
        // Index -1 is no chapter, so the title becomes empty. With no chapters loaded, the stored
        // total of 40 stays.
        QCOMPARE(await(Dbm::book().read(novel, -1, 3)), 1);
        QCOMPARE(stored("a")->durChapterTitle, "");
        QCOMPARE(stored("a")->totalChapterNum, 40);

        ChapterFields chapter;
        chapter.title = "第一章";
        novel->chapters = {std::make_shared<Chapter>(chapter)};
        // Now that a chapter is loaded, title and total come from the list: "第一章" and 1 in place
        // of 40.
        QCOMPARE(await(Dbm::book().read(novel, 0, 12)), 1);
        const auto read = stored("a");
        QCOMPARE(read->durChapterTitle, "第一章");
        QCOMPARE(read->durChapterPos, 12);
        QCOMPARE(read->totalChapterNum, 1);
        // Despite its name, the field holds a hash of latestChapterTitle here, not a number of
        // checks.
        QCOMPARE(read->lastCheckCount, textHash(u"终章"));
        // Only the reading state is written.
        QCOMPARE(read->name, "改名");
        // events was created after the first read(), so it has seen two of the three.
        QCOMPARE(events.take(), QStringList(2, shelfEvent({"a"})));

        QCOMPARE(await(Dbm::book().read(book(""), 0, 0)), 0);
        QCOMPARE(events.take(), QStringList());
    }

    void readingState_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<qint64>("daysAgo");
        // The age of the reading time after marking, in days. -1 stands for a time of 0, that is,
        // never read.
        QTest::addColumn<qint64>("daysAgoAfter");
        QTest::addColumn<int>("canUpdate");
        QTest::newRow("unread") << 0 << qint64(1) << qint64(-1) << 1;
        // Setting aside moves the reading time back to 30 days ago, but never forward: a book read
        // 40 days ago keeps its 40 in the next row.
        QTest::newRow("set aside, read yesterday") << 1 << qint64(1) << qint64(30) << 1;
        QTest::newRow("set aside, read long ago") << 1 << qint64(40) << qint64(40) << 1;
        QTest::newRow("reading") << 2 << qint64(40) << qint64(0) << 1;
        QTest::newRow("finished") << 3 << qint64(40) << qint64(40) << 0;
    }

    void readingState()
    {
        QFETCH(int, status);
        QFETCH(qint64, daysAgo);
        QFETCH(qint64, daysAgoAfter);
        QFETCH(int, canUpdate);
        // canUpdate starts with the opposite of the expected value, so a markRead() that didn't
        // write it would be noticed.
        const auto novel = book("a", [&](Book& b) { b.durChapterTime = now() - daysAgo * kDay, b.canUpdate = 1 - canUpdate; });
        await(Dbm::book().upsertAll({novel}));
        QCOMPARE(await(Dbm::book().markRead(novel, BookReadStatus(status))), 1);
        const auto marked = stored("a");
        QCOMPARE(marked->canUpdate, canUpdate);
        QCOMPARE(marked->durChapterTime, novel->durChapterTime);
        // The clock runs on between the write and this check, so the time may be off by up to a
        // minute.
        if (daysAgoAfter < 0)
            QCOMPARE(marked->durChapterTime, 0);
        else
            QVERIFY(std::abs(marked->durChapterTime - (now() - daysAgoAfter * kDay)) < 60'000);
        // Toggling turns canUpdate round from whatever markRead() has left: 0 becomes 1 for
        // "finished", and 1 becomes 0 for the others.
        QCOMPARE(await(Dbm::book().toggleFinished(novel)), 1);
        QCOMPARE(stored("a")->canUpdate, 1 - canUpdate);
    }

    void pins()
    {
        const auto first = book("a");
        const auto second = book("b");
        await(Dbm::book().addAll({first, second, book("c")}));
        // Each new pin gets a number above the existing ones, so the second book gets 2. Toggling
        // again resets it to 0.
        await(Dbm::book().togglePin(first));
        await(Dbm::book().togglePin(second));
        QCOMPARE(stored("a")->order, 1);
        QCOMPARE(stored("b")->order, 2);
        // A later write of the whole book keeps the pin.
        await(Dbm::book().upgrade(second));
        QCOMPARE(stored("b")->order, 2);
        await(Dbm::book().togglePin(second));
        QCOMPARE(stored("b")->order, 0);

        FiredEvents events;
        QCOMPARE(await(Dbm::book().changePinMulti({}, true)), 0);
        QCOMPARE(events.take(), QStringList());
        QCOMPARE(await(Dbm::book().changePinMulti({"b", "c"}, true)), 2);
        // Pinning several gives 1 and not the next free number: a holds 1 already.
        QCOMPARE(stored("c")->order, 1);
        QCOMPARE(events.take(), QStringList {shelfEvent({"b", "c"})});
    }

    void replacing()
    {
        await(Dbm::book().add(book("old", [](Book& b) { b.durChapterIndex = 5, b.durChapterTitle = "五", b.group = 2; })));
        FiredEvents events;
        const auto edition = book("new");
        // If the old book isn't there, nothing is written and no event is fired.
        QCOMPARE(await(Dbm::book().replace("none", edition)), 0);
        QCOMPARE(events.take(), QStringList());
        QCOMPARE(await(Dbm::book().replace("old", edition)), 1);
        QVERIFY(!stored("old"));
        // The new edition takes over the reading position, the group and the place on the shelf,
        // although its own object had none of them. The event names both urls, the old one first.
        const auto taken = stored("new");
        QCOMPARE(taken->durChapterTitle, "五");
        QCOMPARE(taken->group, 2);
        QVERIFY(taken->shelf);
        QCOMPARE(events.take(), QStringList {shelfEvent({"old", "new"})});
    }

    void singleFields()
    {
        const auto novel = book("a", [](Book& b) { b.origin = "站", b.originOrder = 8; });
        await(Dbm::book().addAll({novel, book("b", [](Book& b) { b.origin = "站"; })}));
        FiredEvents events;
        const auto manager = Dbm::book();

        QCOMPARE(await(manager.update("a", {})), 0);
        QCOMPARE(await(manager.updateMulti({})), 0);
        QCOMPARE(events.take(), QStringList());
        // Two of the four entries are skipped: the second doesn't say which book it is for, and
        // the third names a book but nothing to change. So 2 rows are written.
        QCOMPARE(await(manager.updateMulti({
                     {set<&BookFields::bookUrl>("a"), set<&BookFields::type>(1)},
                     {set<&BookFields::type>(2)},
                     {set<&BookFields::bookUrl>("a")},
                     {set<&BookFields::bookUrl>("b"), set<&BookFields::type>(3), set<&BookFields::order>(4)},
                 })),
            2);
        // updateMulti() fires a single event without urls, where the single updates below name
        // their book.
        QCOMPARE(events.take(), QStringList {shelfEvent({})});
        QCOMPARE(stored("a")->type, 1);
        QCOMPARE(stored("b")->order, 4);

        // The name is changed in the object alone. updateConfig() must store readConfig and leave
        // the name in the row.
        novel->name = "新名";
        novel->readConfig = "{}";
        await(manager.updateConfig(novel));
        QCOMPARE(stored("a")->readConfig, "{}");
        QCOMPARE(stored("a")->name, "名a");
        await(manager.updateChapterNum("a", 77));
        QCOMPARE(stored("a")->totalChapterNum, 77);
        await(manager.changeCover(novel, "c.png"));
        QCOMPARE(novel->customCoverUrl, stored("a")->customCoverUrl);
        novel->lastCheckCount = 31;
        await(manager.removeRedDot(novel));
        QCOMPARE(stored("a")->lastCheckCount, 31);
        // One event each for updateConfig, updateChapterNum, changeCover and removeRedDot.
        QCOMPARE(events.take(), QStringList(4, shelfEvent({"a"})));

        const auto source = std::make_shared<BookSource>();
        source->bookSourceUrl = "http://s.cn";
        source->bookSourceName = "源";
        source->customOrder = 3;
        // Writes the source to the row and leaves the object as it was, so novel->origin and the
        // stored origin differ from here on.
        await(manager.saveSource(novel, source));
        QCOMPARE(novel->origin, "站");
        QCOMPARE(stored("a")->origin, "http://s.cn");
        QCOMPARE(stored("a")->originOrder, 3);
        QCOMPARE(BookSource::fromString(stored("a")->bookSource)->bookSourceName, "源");
        events.take();
        // Finds books by their old origin. Book a has just left "站", so b alone is changed, and a
        // second call finds none. Both calls fire an event nevertheless.
        QCOMPARE(await(manager.updateSource(source, "站")), 1);
        QCOMPARE(stored("b")->originName, "源");
        QCOMPARE(BookSource::fromString(stored("b")->bookSource)->bookSourceUrl, "http://s.cn");
        QCOMPARE(await(manager.updateSource(source, "站")), 0);
        QCOMPARE(events.take(), QStringList(2, shelfEvent({})));
    }

    // Whoever ends the program in between finds the old chapters with their marks and places, or the new ones with theirs.
    void otherChapters()
    {
        const auto novel = book("a", [](Book& book) { book.durChapterIndex = 1; });
        // Builds a table of contents with one chapter per character of titles and starts the
        // change. The last of marks becomes the place of reading and listening, so marks must not
        // be empty. If the row is gone, the object stands in for the state before.
        const auto change = [&](const QString& titles, QList<qint64> marks) {
            const BookPtr row = stored("a");
            const BookFields before = row ? *row : *novel;
            novel->tocUrl = titles;
            novel->chapters.clear();
            // Each new chapter is said to continue the former chapter "甲", so it inherits whether
            // that one was read.
            QHash<QString, QString> formerUrls;
            for (const QChar title : titles) {
                novel->chapters += std::make_shared<Chapter>(
                    ChapterFields {.url = title, .title = title, .bookUrl = "a", .index = novel->chapters.size()});
                formerUrls[title] = u"甲"_qs;
            }
            // The callback copies marks, because change() returns a task and its own parameters
            // are gone by the time that is awaited.
            return Dbm::book().changeChapters(novel, before, formerUrls, [=](PlacesInChapters& places) {
                places.book.durChapterIndex = marks.last();
                places.heard->chapterIdx = marks.last();
                places.bookmarks.clear();
                for (const qint64 mark : marks)
                    places.bookmarks += Bookmark {.bookUrl = "a", .chapterIndex = mark};
            });
        };
        // Puts into one string the table's address, the reading index, the number of chapters,
        // whether the last one is read, the listening index and the first bookmark or -1. It needs
        // the book's row, at least one chapter and a speech record.
        const auto state = [] {
            const auto chapters = await(Dbm::chapter().gets("a"));
            const auto marks = await(Dbm::bookmark().gets("a"));
            return u"%1 %2 %3 %4 %5 %6"_qs.arg(stored("a")->tocUrl)
                .arg(stored("a")->durChapterIndex)
                .arg(chapters.size())
                .arg(chapters.last()->isRead)
                .arg(await(Dbm::speechRecord().get("a"))->chapterIdx)
                .arg(marks.isEmpty() ? -1 : marks.first().chapterIndex);
        };
        await(Dbm::book().add(novel));
        await(Dbm::speechRecord().record("a", "a", 7, 1, 0));
        // It may be what has ended the program each time.
        for (const QStringList& left : {QStringList("a"), QStringList("a"), QStringList()}) {
            // The added book is listed until retryUncut() has been called twice for it. The third
            // round finds the list empty.
            QCOMPARE(await(Dbm::book().getUncut()), left);
            await(Dbm::book().retryUncut("a"));
        }
        QCOMPARE(await(change(u"甲乙"_qs, {1})), 1);
        QCOMPARE(await(Dbm::book().getUncut()), QStringList());
        QCOMPARE(state(), u"甲乙 1 2 0 1 1"_qs);
        // Marks "甲" as read, which the state doesn't show yet, because it looks at the last
        // chapter, "乙".
        await(Dbm::chapter().read(novel->chapters[0]));
        // Two at one place can't be stored.
        QVERIFY(!failureOf(change(u"子丑寅"_qs, {2, 2})).isEmpty());
        // The failed bookmarks undo the rest too: tocUrl, chapters and places are all still the
        // old ones. That takes one transaction for the whole change.
        QCOMPARE(state(), u"甲乙 1 2 0 1 1"_qs);
        await(change(u"子丑寅"_qs, {2}));
        // The last chapter is read now, because formerUrls ties "寅" to "甲".
        QCOMPARE(state(), u"子丑寅 2 3 1 2 2"_qs);

        await(Dbm::book().deleteAll({"a"}));
        // A change that arrives after the deletion returns 0 and stores no chapters or bookmarks,
        // which would otherwise belong to no book.
        QCOMPARE(await(change(u"甲"_qs, {0})), 0);
        QVERIFY(await(Dbm::chapter().gets("a")).isEmpty() && await(Dbm::bookmark().gets("a")).isEmpty());
    }

    // Objects live for hours, and others write meanwhile: a write stores only what it is about.
    void writesOfOldObjects()
    {
        const auto manager = Dbm::book();
        const auto novel = book("a");
        await(manager.add(novel));
        const BookFields before = *novel;
        // A second object for the same row. What is written through it is unknown to novel, whose
        // name, cover and position are out of date from here on.
        const auto other = stored("a");
        await(manager.rename(other, "改名"));
        await(manager.changeCover(other, "c.png"));
        await(manager.read(other, 7, 3));

        novel->name = "站名";
        novel->author = "作者";
        novel->totalChapterNum = 90;
        // before tells which fields the site has changed since. Author and number of chapters go
        // into the row, while the position from the other object stays at 7.
        await(manager.updateBookInfo(novel, before));
        await(manager.record(novel));
        await(manager.add(novel));
        const auto row = stored("a");
        // The site's "站名" loses against the name given by rename(). update() below clears the
        // renamed flag, and the same call then stores "站名".
        QCOMPARE(row->name + row->customCoverUrl, "改名c.png");
        QCOMPARE(row->durChapterIndex, 7);
        QCOMPARE(row->author, "作者");
        QCOMPARE(row->totalChapterNum, 90);
        QCOMPARE(row->lastCheckTime, novel->lastCheckTime);

        // A name that the user didn't choose follows the site.
        await(manager.update("a", {set<&BookFields::renamed>(false)}));
        await(manager.updateBookInfo(novel, before));
        QCOMPARE(stored("a")->name, "站名");
    }

    // By which rules and voices for the book are found.
    void formerNames()
    {
        const auto manager = Dbm::book();
        const auto named = [](const char* url, const char* first = "") {
            // All of these books share the name "正文". firstBookUrl tells whether two of them are
            // editions of one work.
            return book(url, [first](Book& b) { b.name = "正文", b.firstBookUrl = first; });
        };
        const auto novel = named("a");
        await(manager.add(novel));
        await(manager.rename(novel, "夜行"));
        // Asks the manager anew on each call, as the answer depends on the other books on the
        // shelf.
        const auto names = [&] { return await(manager.namesOf(*novel)).join(' '); };
        // Another edition of it on the shelf, and a book that was only looked at.
        await(manager.add(named("b", "a")));
        await(manager.upsertAll({named("c")}));
        QCOMPARE(names(), "夜行 正文");
        // d is a different work on the shelf with the name "正文", so the former name no longer
        // points to novel alone and is dropped. Once d is deleted it counts again, so it is
        // dropped for the answer and not for good.
        await(manager.add(named("d")));
        QCOMPARE(names(), "夜行");
        // A file is still called so.
        BookFields imported = *novel;
        imported.bookUrl = imported.origin = "正文.txt";
        // filter() looks for a part of each entry, so "正文.txt" must not appear either.
        QVERIFY(await(manager.scopesOf(imported)).filter("正文").isEmpty());
        await(manager.deleteAll({"d"}));
        QCOMPARE(names(), "夜行 正文");
    }

    void moving()
    {
        const auto a = book("a", [](Book& b) { b.group = 1, b.customTag = "旧"; });
        await(Dbm::book().addAll({a, book("b")}));
        const auto nowhere = BookGroup::empty();
        FiredEvents events;
        // The empty group has id 0. Moving there clears group and tag in both the object and the
        // row, and fires a ShelfEvent followed by a GroupEvent.
        QCOMPARE(await(Dbm::book().move({a}, nowhere)), 1);
        QCOMPARE(nowhere->groupId, 0);
        QCOMPARE(a->customTag, "");
        QCOMPARE(stored("a")->group, 0);
        QCOMPARE(stored("a")->customTag, "");
        QCOMPARE(events.take(), (QStringList {shelfEvent({"a"}), "GroupEvent{}"}));

        BookGroupFields fields;
        // Groups with a negative id are presets that select books by their state and can't hold
        // any. The book ends up ungrouped, and without "已读" as its tag.
        fields.groupId = -2;
        fields.groupName = "已读";
        QCOMPARE(await(Dbm::book().move({a}, std::make_shared<BookGroup>(fields))), 1);
        QCOMPARE(stored("a")->group, 0);
        QCOMPARE(stored("a")->customTag, "");
    }
};

// Runs the tests with a QCoreApplication, so no display is needed. The .moc file has to be
// included below because the Q_OBJECT class is defined in a .cpp file.
QTEST_GUILESS_MAIN(BookDbmTest)
#include "book_dbm_test.moc"

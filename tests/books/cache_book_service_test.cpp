/*
 * Drives the one shared caching service against a web server inside the test and compares four
 * views of the outcome: the job in memory, its row in the table, the marks on the chapters and the
 * stored texts. Typically a test stores a book and its source, starts a job, waits until isCaching
 * falls, and counts what the site was asked for. The service outlives the tests, so cleanup clears
 * its jobs before it empties the library and drops the site. Started with an address, the same
 * program caches that book instead of testing, which afterAKill uses.
 */
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/cache_book_service.h"
#include "books/progressing_service.h"
#include "script/js_engine.h"
#include "settings/prefs_read_control.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/cache_book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"
#include "support/changing_lists.h"
#include "support/fake_screen.h"
#include "support/test_site.h"

#include <QProcess>
#include <QTest>

using namespace reader;
using namespace std::chrono_literals;
using Answer = TestSite::Answer;
using Ending = TestSite::Ending;

class CacheBookServiceTest : public QObject {
    Q_OBJECT

    std::unique_ptr<TestSite> m_site;
    FakeScreen* m_screen = nullptr;
    CacheBookService& m_service = CacheBookService::shared();
    const CacheBookService::Options m_quiet {.justStart = true, .showDialog = false, .showToast = false};

    // A book of that many chapters, which its site tells. It was looked at, and isn't on the shelf.
    QString addBook(int chapters, const Answer& text = "<p>The text.</p>")
    {
        // Replaces the site of an earlier call. A test that needs both, as siteThatRefuses does,
        // has to move m_site out first.
        m_site = std::make_unique<TestSite>();
        QByteArray page;
        for (int i = 1; i <= chapters; ++i) {
            const QByteArray path = "/c/" + QByteArray::number(i);
            page += "<li><a href=" + path + ">Chapter " + QByteArray::number(i) + "</a></li>";
            m_site->on(path, text);
        }
        m_site->on("/book", Answer("<h1>Name</h1>" + page));
        BookSourceFields source;
        source.bookSourceUrl = m_site->url();
        source.bookSourceName = "site";
        source.ruleBookInfo.name = "h1@text";
        source.ruleToc = {.chapterList = "li", .chapterName = "a@text", .chapterUrl = "a@href"};
        source.ruleContent.content = "p@text";
        await(Dbm::bookSource().upsertAll({source}));
        await(Dbm::book().upsertAll(
            {std::make_shared<Book>(BookFields {.bookUrl = m_site->url("/book"), .origin = m_site->url(), .name = "Name"})}));
        return m_site->url("/book");
    }
    // Of three chapters each.
    QList<BookPtr> addBooks(int count)
    {
        addBook(3, Answer("<p>The text.</p>").after(15ms));
        QList<BookPtr> books;
        for (int i = 0; i < count; ++i) {
            // Breaks off inside the link's address, so that the number can follow: for the fifth
            // book it ends in /4/, and appending 2 gives the chapter at /4/2.
            const QByteArray path = "/" + QByteArray::number(i), chapter = "<li><a href=" + path + "/";
            m_site->on(
                path, Answer("<h1>Name</h1>" + chapter + "1>1</a></li>" + chapter + "2>2</a></li>" + chapter + "3>3</a></li>"));
            for (const char* number : {"/1", "/2", "/3"})
                m_site->on(path + number, Answer("<p>The text.</p>").after(15ms));
            books += std::make_shared<Book>(
                BookFields {.bookUrl = m_site->url(path), .origin = m_site->url(), .name = QString::number(i), .shelf = true});
        }
        await(Dbm::book().upsertAll(books));
        return books;
    }
    // The next run needn't wait for new chapters.
    static void allowCheck(const QString& url) { await(Dbm::book().update(url, {store::set<&BookFields::lastCheckTime>(0)})); }
    // Returns while the chapters are still being loaded, so callers wait for isCaching to fall.
    // For an address that has a job already it gives the same object again: wholeBook begins a
    // second run and goes on watching its first pointer.
    CacheBookPtr begin(const QString& url)
    {
        allowCheck(url);
        const CacheBookPtr job = await(m_service.getOrAddCacheBook(url));
        await(m_service.toggleCache(job, m_quiet));
        return job;
    }
    // Counts the chapters whose row says that the text is there, while texts counts the texts
    // themselves. They are written separately, so wholeBook and fullDisk check both.
    static int marks(const QString& url)
    {
        return int(std::ranges::count_if(await(Dbm::chapter().gets(url)), [](const auto& chapter) { return chapter->isGain; }));
    }
    static int texts(const QString& url) { return int(await(Dbm::content().getGains(url)).size()); }
    static CacheBookPtr storedJob(const QString& url)
    {
        for (const CacheBookPtr& job : await(Dbm::cacheBook().gets())) {
            if (job->bookUrl == url)
                return job;
        }
        return nullptr;
    }

private slots:
    void initTestCase()
    {
        openLibrary();
        JsEngine::loadPresetJs();
        PrefsReadControl::openCC.set("none");
    }
    void init() { m_screen = &FakeScreen::install(); }
    void cleanup()
    {
        // Runs after a failed test too, so a job may still be loading here. It has to end while
        // its book and its site exist.
        await(m_service.clear(ClearRange::all));
        QCOMPARE(m_service.cacheBooks().size(), 0);
        emptyLibrary();
        m_site.reset();
    }

    // Two of the 60 chapters can't be had: one is answered with an error, the other breaks off in
    // the middle. They mustn't stop the rest, so the job, the marks, the texts and the table have
    // to agree on 58.
    void wholeBook()
    {
        const QString url = addBook(60);
        m_site->on("/c/7", Answer::error(500, "Broken"));
        m_site->on("/c/8", Answer("<p>half").with(Ending::drop));
        const CacheBookPtr job = begin(url);
        QVERIFY(job->isCaching);
        QVERIFY(await(Dbm::book().get(url))->shelf);
        // Somebody reads it meanwhile, and moves on.
        const BookPtr reader = await(Dbm::book().get(url));
        // The reader has a Book object of his own. What he writes, the place 5 and the read mark
        // on chapters[2], has to survive the run, which mustn't save older values over it.
        // Cancelling his network mustn't end the job's loads.
        await(BookOnRead::api_getChapters(reader));
        await(Dbm::chapter().read(reader->chapters[2]));
        await(Dbm::book().read(reader, 5, 40));
        BookOnRead::cancelNetwork(*reader);
        QTRY_VERIFY(!job->isCaching);

        QCOMPARE(job->progressText.value(), "58/60");
        QCOMPARE(m_screen->toasts.last(), "! book_cacheMissing");
        QCOMPARE(marks(url), 58);
        QCOMPARE(texts(url), 58);
        QCOMPARE(storedJob(url)->cachedChapterNum, 58);
        QCOMPARE(storedJob(url)->completeAt, 0);
        const BookPtr book = await(Dbm::book().get(url));
        QCOMPARE(book->durChapterIndex, 5);
        QCOMPARE(await(Dbm::chapter().gets(url))[2]->isRead, 1);

        // The next run asks for what is missing, and for nothing else.
        m_site->on("/c/7", "<p>Seven.</p>");
        // Clears the counts, so that those below belong to the second run alone. Chapter 8 still
        // breaks off, hence 59 and not 60.
        m_site->forget();
        begin(url);
        QTRY_VERIFY(!job->isCaching);
        QCOMPARE(job->progressText.value(), "59/60");
        QCOMPARE(m_site->count("/c/7"), 1);
        QCOMPARE(m_site->count("/c/1") + m_site->count("/c/60"), 0);

        // Without the site as many chapters open as the count says.
        m_site.reset();
        int opened = 0;
        await(BookOnRead::api_getChapters(book));
        for (const ChapterPtr& chapter : std::as_const(book->chapters))
            opened += !await(BookOnRead::api_getChapterContent(book, chapter, true))->showContent().isEmpty();
        QCOMPARE(opened, 59);
    }

    void stopsAtAnyMoment_data()
    {
        QTest::addColumn<int>("delay");
        QTest::addColumn<QString>("action");
        for (const char* action : {"pause", "remove", "reset", "clear", "delete"}) {
            for (const int delay : {0, 3, 20, 60, 200, 600})
                QTest::addRow("%s after %d ms", action, delay) << delay << action;
        }
    }
    void stopsAtAnyMoment()
    {
        QFETCH(int, delay);
        QFETCH(QString, action);
        const QString url = addBook(80, Answer("<p>The text.</p>").after(15ms));
        const CacheBookPtr job = await(m_service.getOrAddCacheBook(url));
        // Started without awaiting it, so that with a short delay the action can come in between
        // the steps of toggleCache itself.
        start(m_service.toggleCache(job, m_quiet), "begin");
        QTest::qWait(delay);

        if (action == "pause")
            m_service.pause(url);
        else if (action == "remove")
            await(m_service.remove(url));
        else if (action == "reset")
            await(m_service.reset(job));
        else if (action == "clear")
            await(m_service.clear(ClearRange::today));
        else
            await(Dbm::book().deleteAll({url}));
        QVERIFY(!job->isCaching);
        // Answers that were under way get 100 ms to arrive. From then on neither the requests nor
        // the stored texts may grow: a loop that overlooked the stop would show within the next
        // 300 ms.
        QTest::qWait(100);
        const int asked = m_site->count();
        const int stored = texts(url);
        QTest::qWait(300);
        QCOMPARE(m_site->count(), asked);
        QCOMPARE(texts(url), stored);
        QVERIFY(!job->isCaching);

        // Pausing and resetting keep the job; the others take it out of the table and out of the
        // service. Clearing today's jobs includes this one, since it was made just now.
        const bool hasJob = action == "pause" || action == "reset";
        QCOMPARE(bool(storedJob(url)), hasJob);
        QCOMPARE(bool(m_service.getCacheBook(url)), hasJob);
        if (action == "reset") {
            QCOMPARE(stored, 0);
            QCOMPARE(marks(url), 0);
            QCOMPARE(storedJob(url)->cachedChapterNum, 0);
        }
        // The book is deleted through the library, not through the service, which has to notice
        // and end the job. The texts go with the book.
        if (action == "delete") {
            QVERIFY(!await(Dbm::book().get(url)));
            QCOMPARE(stored, 0);
        }
        QVERIFY(ProgressingService::instance().items().isEmpty());
    }

    // Both ends are indexes that count from 0, belong to the range and lose their fraction: 2.0 to
    // 5.9 is 2, 3, 4 and 5, so four chapters. A first of -1 stands for whatever is missing, here
    // 12. Index 12 is one behind the last of twelve chapters and gives none.
    void range_data()
    {
        QTest::addColumn<double>("first");
        QTest::addColumn<double>("last");
        QTest::addColumn<int>("count");
        QTest::newRow("some") << 2.0 << 5.9 << 4;
        QTest::newRow("the first one") << 0.0 << 0.0 << 1;
        QTest::newRow("all that are missing") << -1.0 << 0.0 << 12;
        QTest::newRow("behind the end") << 12.0 << 12.0 << 0;
    }
    void range()
    {
        QFETCH(double, first);
        QFETCH(double, last);
        QFETCH(int, count);
        const QString url = addBook(12);
        int offered = 0;
        // Stands in for the dialog. The inner function captures nothing and takes the numbers as
        // parameters, because a coroutine copies its parameters into its frame, while captures
        // stay in the function object, which may be gone before the task ends.
        CacheBookService::chooseRange = [=, &offered](BookPtr book) -> Task<std::optional<CacheBookService::Range>> {
            offered = int(book->chapters.size());
            return [](double first, double last) -> Task<std::optional<CacheBookService::Range>> {
                co_return std::pair(first, last);
            }(first, last);
        };
        const CacheBookPtr job = await(m_service.getOrAddCacheBook(url));
        await(m_service.toggleCache(job));
        // Taken back before the first check that could leave the test early: it holds a reference
        // to offered, which ends with this function.
        CacheBookService::chooseRange = nullptr;
        QTRY_VERIFY(!job->isCaching);
        QCOMPARE(offered, 12);
        QCOMPARE(texts(url), count);
        QCOMPARE(job->cachedChapterNum, count);
        QCOMPARE(m_screen->toasts, QStringList("book_cacheStart"));
    }

    // Its site gives all chapters other addresses meanwhile, and puts one in front.
    void anotherList_data()
    {
        QTest::addColumn<bool>("isFound");
        QTest::newRow("somebody looks at it") << true;
        QTest::newRow("the former pages are gone") << false;
    }
    // The range 0 to 29 means the chapters 1 to 30 of the list that the user saw. Once the new
    // entry is in front, index 29 is chapter 29. The job has to hold on to the chosen chapters,
    // not to their indexes or addresses.
    void anotherList()
    {
        QFETCH(bool, isFound);
        ChangingSite site;
        site.show("1-40");
        const QString url = site.newBook()->bookUrl;
        CacheBookService::chooseRange
            = [](BookPtr) -> Task<std::optional<CacheBookService::Range>> { co_return std::pair(0, 29); };
        const CacheBookPtr job = await(m_service.getOrAddCacheBook(url));
        await(m_service.toggleCache(job));
        CacheBookService::chooseRange = nullptr;
        QTRY_VERIFY(texts(url) > 5);
        const QString now = "序章@n0 1-40@n*";
        // In the first case the new list comes in through a reader's upgrade. In the second nobody
        // loads it, and the run itself has to cope with addresses that no longer answer.
        if (isFound) {
            site.show(now);
            allowCheck(url);
            await(BookOnRead::api_upgradeChapters(await(Dbm::book().get(url))));
        } else {
            site.move("1-40", now);
        }
        QTRY_VERIFY(!job->isCaching);
        const StoredBook stored(url, asListed(now));
        QCOMPARE(stored.cached, idsOf(listedChapters("1-30")));
        QCOMPARE(stored.mixedUp, QStringList());
        QCOMPARE(job->progressText.value(), "30/41");
    }

    // The user closes the question; a book that is gone is told.
    void nothingToDo()
    {
        const QString url = addBook(3);
        CacheBookService::chooseRange = [](BookPtr) -> Task<std::optional<CacheBookService::Range>> { co_return std::nullopt; };
        const CacheBookPtr job = await(m_service.getOrAddCacheBook(url));
        await(m_service.toggleCache(job));
        // A closed question leaves no trace: no request for a text, no place on the shelf and, as
        // the last check of the test shows, no message.
        QVERIFY(!job->isCaching);
        QCOMPARE(m_site->count("/c/1"), 0);
        QVERIFY(!await(Dbm::book().get(url))->shelf);
        QCOMPARE(failureOf(m_service.toggleCache(CacheBook::empty(), m_quiet)), "<>book_deleted");
        // Without chapters there is nothing to choose from.
        const CacheBookPtr unknown = await(m_service.getOrAddCacheBook(addBook(3)));
        m_site.reset();
        await(m_service.toggleCache(unknown));
        CacheBookService::chooseRange = nullptr;
        QVERIFY(!unknown->isCaching);
        QCOMPARE(m_screen->toasts, QStringList("! common_loadFailure"));
    }

    void callsAtOnce()
    {
        const QString url = addBook(5);
        // Neither call is awaited before the other begins, so both can find the table without a
        // job. They have to agree on one object and one row, or two runs could work on the same
        // book.
        auto first = m_service.getOrAddCacheBook(url);
        auto second = m_service.getOrAddCacheBook(url);
        // Makes the service read its jobs from the table while the two calls are under way. The
        // job handed out mustn't be exchanged for a copy, or whoever holds the pointer would watch
        // the wrong object.
        Event::bus().fire(ShelfEvent {});
        const CacheBookPtr job = await(std::move(first));
        QCOMPARE(await(std::move(second)), job);
        QTest::qWait(400);
        QCOMPARE(m_service.getCacheBook(url), job);
        QCOMPARE(await(Dbm::cacheBook().count()), 1);

        auto begun = m_service.toggleCache(job, m_quiet);
        await(m_service.toggleCache(job, m_quiet));
        await(std::move(begun));
        QTRY_VERIFY(!job->isCaching);
        QCOMPARE(m_site->count("/c/3"), 1);
    }

    void afterAKill()
    {
        const QString url = addBook(100);
        await(Dbm::repairAll());
        // This same program, with the address as its argument, works on the same library in a
        // process of its own. Killing it leaves no time to tidy up, so the library holds just what
        // was written by then.
        QProcess program;
        program.start(QCoreApplication::applicationFilePath(), {url});
        QTRY_VERIFY(m_site->count() > 30);
        program.kill();
        QVERIFY(program.waitForFinished());

        Event::bus().fire(ShelfEvent {});
        QTRY_VERIFY(m_service.getCacheBook(url));
        m_site->forget();
        const int known = texts(url);
        QVERIFY(known > 0 && known < 100);
        // A job that was found in the table waits for the user: for 300 ms the site mustn't be
        // asked for anything.
        QTest::qWait(300);
        QCOMPARE(m_site->count(), 0);
        const CacheBookPtr job = begin(url);
        QTRY_VERIFY(!job->isCaching);
        QCOMPARE(job->progressText.value(), "100/100");
        // What was stored before the kill isn't loaded again: with 40 texts known, 60 requests are
        // due. The book's own page is subtracted, since begin allows a new look at the list.
        QCOMPARE(m_site->count() - m_site->count("/book"), 100 - known);
    }

    void fullDisk()
    {
        // Of ten pages each: there is room for three.
        const QString url = addBook(10, Answer("<p>" + QByteArray(40'000, 'x') + "</p>"));
        const auto run = [](const QByteArray& statement) {
            return store::runNow(
                *Dbm::contentDatabase(), [=](store::Connection& c) { return c.value<qint64>(store::Sql(statement)); });
        };
        // Removes free pages first. They are part of page_count already, and texts could fill them
        // without the file growing, so more than three would fit.
        run("VACUUM");
        // 35 more pages hold three texts of ten pages each, which take 30, but not a fourth, which
        // would need 40.
        run("PRAGMA max_page_count = " + QByteArray::number(run("PRAGMA page_count").value_or(0) + 35));
        const CacheBookPtr job = await(m_service.resume(url));
        QTRY_VERIFY(!job->isCaching);
        QTest::qWait(200);
        // A text that just fitted in may still be on its way to its mark.
        QTRY_COMPARE(marks(url), 3);
        run("PRAGMA max_page_count = 1073741823");
        await(m_service.count());
        QCOMPARE(job->cachedChapterNum, 3);
        // The page of the book and ten chapters would make 11 requests. Fewer show that the run
        // gave up once nothing could be stored, instead of loading the rest for nothing.
        QVERIFY(m_site->count() < 11);
    }

    void manyBooks()
    {
        const QList<BookPtr> books = addBooks(6);
        m_site->on("/4/2", Answer::error(500, "Broken"));
        m_site->on("/5", Answer::error(404, "Gone"));
        await(m_service.cacheAll(books));
        QCOMPARE(m_screen->take(m_screen->toasts), QStringList("shelf_cacheStart"));
        QCOMPARE(m_service.cacheBooks().size(), 6);
        QVERIFY(std::ranges::all_of(m_service.cacheBooks(), [](const CacheBookPtr& job) { return job->isCaching.value(); }));
        // Its turn hasn't come.
        const QString last = books.last()->bookUrl;
        // The last book leaves the shelf before its run begins. When its turn comes it mustn't be
        // put back, although the start of a run does put a book there in wholeBook.
        await(Dbm::book().record(books.last()));
        await(Dbm::book().removeShelf2(last));
        QTRY_VERIFY(!m_screen->toasts.isEmpty());
        QVERIFY(!await(Dbm::book().get(last))->shelf);
        QCOMPARE(m_screen->toasts, QStringList("! shelf_cacheIncomplete"));
        for (const CacheBookPtr& job : m_service.cacheBooks()) {
            QVERIFY(!job->isCaching);
            // Book 4 lacks its second chapter, and book 5 has no list because its page is gone,
            // hence 0 of 0. Both together lead to one message.
            QCOMPARE(job->progressText.value(), job->bookName == "4" ? "2/3" : job->bookName == "5" ? "0/0" : "3/3");
        }
        // The texts were wanted, whatever becomes of the list.
        await(m_service.clear(ClearRange::all));
        const auto note = store::runNow(*Dbm::contentDatabase(),
            [url = books[0]->bookUrl](store::Connection& c) { return ChapterContentDbm::noteOf(c, url); });
        QVERIFY(note && note->isKept);
    }

    // Their chapters hold addresses: without pictures and sounds nothing would be there.
    void comicsAreLeftOut()
    {
        const QList<BookPtr> books = addBooks(2);
        books[0]->type = BookType::comic;
        await(Dbm::book().upsertAll(books));
        // With nothing but a comic no job is made and no start is told. In the mixed list below
        // the comic is skipped, and one message says both.
        await(m_service.cacheAll({books[0]}));
        QCOMPARE(m_screen->take(m_screen->toasts), QStringList("! shelf_cacheLeftOut"));
        QCOMPARE(m_service.cacheBooks().size(), 0);
        await(m_service.cacheAll(books));
        QCOMPARE(m_screen->toasts, QStringList("shelf_cacheStart\nshelf_cacheLeftOut"));
        QCOMPARE(m_service.cacheBooks().size(), 1);
        // One that was begun before.
        QVERIFY(!begin(books[0]->bookUrl)->isCaching);
        QCOMPARE(texts(books[0]->bookUrl), 0);
    }

    // The others go on, and its own chapters wait until it answers again.
    void siteThatRefuses()
    {
        addBook(60, Answer::error(503, "Busy"));
        const auto refusing = std::move(m_site);
        const QString refused = refusing->url("/book");
        const QString other = addBook(30);
        // Under another name it is another site.
        const auto named = [](QString url) { return url.replace(u"127.0.0.1"_qs, u"localhost"_qs); };
        // Both sites are on one machine. The second one's source and book are stored again under
        // localhost, so that a rest for the first host doesn't hold up the second.
        BookSourceFields source = *await(Dbm::bookSource().get(m_site->url()));
        source.bookSourceUrl = named(source.bookSourceUrl);
        await(Dbm::bookSource().upsertAll({source}));
        const auto good = std::make_shared<Book>(
            BookFields {.bookUrl = named(other), .origin = source.bookSourceUrl, .name = "Name", .shelf = true});
        await(Dbm::book().upsertAll({good}));
        await(m_service.cacheAll({await(Dbm::book().get(refused)), good}));
        const CacheBookPtr bad = m_service.getCacheBook(refused), job = m_service.getCacheBook(good->bookUrl);
        QTRY_VERIFY(!job->isCaching);
        QCOMPARE(job->progressText.value(), "30/30");
        // Still caching though it gets nothing: being refused is a reason to wait, not a failure.
        // Fewer than ten requests went to this site while the other book was loaded completely.
        QVERIFY(bad->isCaching);
        QVERIFY(refusing->count() < 10);

        for (int i = 1; i <= 60; ++i)
            refusing->on("/c/" + QByteArray::number(i), "<p>The text.</p>");
        // On a busy machine the site rests a second time, and longer.
        QTRY_VERIFY_WITH_TIMEOUT(!bad->isCaching, 120'000);
        QCOMPARE(bad->progressText.value(), "60/60");
        QCOMPARE(m_screen->toasts, QStringList("shelf_cacheStart"));
    }

    void clearingEndsAll()
    {
        const QList<BookPtr> books = addBooks(40);
        // Not awaited, so clearing may come while cacheAll is still adding jobs. None may turn up
        // afterwards, hence the second look at the service after the waits.
        start(m_service.cacheAll(books), "caching many books");
        QTRY_VERIFY(m_site->count() > 5);
        await(m_service.clear(ClearRange::all));
        QCOMPARE(m_service.cacheBooks().size(), 0);
        QTest::qWait(100);
        const int asked = m_site->count();
        QTest::qWait(400);
        QCOMPARE(m_site->count(), asked);
        QCOMPARE(m_service.cacheBooks().size(), 0);
        QCOMPARE(await(Dbm::cacheBook().count()), 0);
        QVERIFY(ProgressingService::instance().items().isEmpty());
    }

    // Others have stored and deleted texts since.
    void showsWhatIsThere()
    {
        const CacheBookPtr job = await(m_service.getOrAddCacheBook(addBook(3)));
        job->totalChapterNum = 3;
        const auto counted = [&] {
            await(m_service.count());
            return job->progressText.value();
        };
        // Goes past the service into the store. Nothing tells the job, so count has to look for
        // itself.
        await(Dbm::content().upsert({.url = "1", .bookUrl = job->bookUrl, .content = "text"}));
        QCOMPARE(counted(), "1/3");
        await(Dbm::content().removeBook(job->bookUrl));
        QCOMPARE(counted(), "0/3");
    }

    void keepsLastCopies()
    {
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = "gone.txt", .origin = "gone.txt"});
        // Address and origin are a file name, and no source is stored for it, so the text couldn't
        // be loaded again. Here reset leaves it and says so, unlike the reset in stopsAtAnyMoment.
        await(Dbm::book().upsertAll({book}));
        await(Dbm::content().upsert({.url = "1", .bookUrl = "gone.txt", .content = "text"}));
        await(m_service.reset(await(m_service.getOrAddCacheBook("gone.txt"))));
        QCOMPARE(texts("gone.txt"), 1);
        QCOMPARE(m_screen->toasts, QStringList("! book_cacheKept"));
    }

    // For a book that is cached by itself. Many together ask nothing.
    void asksForServersAtHome()
    {
        const QString url = addBook(3);
        // The site is on this machine, which counts as a server at home. The guard sets the value
        // back even if a check fails, as the whole program shares it.
        SourceHosts::s_reachAll = false;
        const auto opened = qScopeGuard([] { SourceHosts::s_reachAll = true; });
        m_screen->answer = 1;
        begin(url);
        QTRY_COMPARE(texts(url), 3);
        QCOMPARE(m_screen->questions.size(), 1);
    }

    void clearsByAge()
    {
        const QDateTime now = QDateTime::currentDateTime();
        const QDate old = now.date().addDays(-100);
        for (const auto& [url, time] : {std::pair("new", now), {"old", old.startOfDay()}}) {
            await(Dbm::cacheBook().add(std::make_shared<CacheBook>(
                CacheBookFields {.bookUrl = QString::fromUtf8(url), .updateAt = time.toMSecsSinceEpoch()})));
        }
        const auto urls = [this] {
            QStringList urls;
            for (const CacheBookPtr& job : m_service.cacheBooks())
                urls += job->bookUrl;
            return urls;
        };
        Event::bus().fire(ShelfEvent {});
        QTRY_COMPARE(urls().size(), 2);
        // The day after the old job's own day matches nothing, so both stay. The month then takes
        // the old job, which is 100 days old, and leaves the new one.
        await(m_service.clearDay(old.addDays(1).toString(u"yyyy-MM-dd")));
        QCOMPARE(urls().size(), 2);
        await(m_service.clear(ClearRange::monthAgo));
        QCOMPARE(urls(), QStringList("new"));
        await(m_service.clearDay(now.toString(u"yyyy-MM")));
        QCOMPARE(urls(), QStringList());

        // One month before March 31 would be February 31. February 2026 has 28 days, so the three
        // days over lead to March 3. From January the step goes into December of the year before.
        QCOMPARE(ClearRanges::monthAgo({2026, 3, 31}).date(), QDate(2026, 3, 3));
        QCOMPARE(ClearRanges::monthAgo({2026, 1, 15}).date(), QDate(2025, 12, 15));
        QCOMPARE(ClearRanges::period("2025").end.date(), QDate(2026, 1, 1));
    }
};

// With an address the program caches that book until it is killed.
int main(int argc, char** argv)
{
    QCoreApplication application(argc, argv);
    if (argc == 2 && QByteArray(argv[1]).startsWith("http")) {
        // The site is in the program that has started this one.
        SourceHosts::s_reachAll = true;
        openLibrary();
        JsEngine::loadPresetJs();
        start(CacheBookService::shared().resume(QString::fromLocal8Bit(argv[1])), "caching a book");
        return QCoreApplication::exec();
    }
    CacheBookServiceTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "cache_book_service_test.moc"

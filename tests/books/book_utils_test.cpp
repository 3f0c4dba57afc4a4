/*
 * Checks what is done with stored books: putting them on the shelf or into groups, removing them,
 * changing name and cover, exporting the reading positions, and reading tags, settings and source.
 * Most tests change a book through BookUtils or BookProps and read it back through Dbm::book(), so
 * they see what was written and not just the object in memory. The library is opened once; init()
 * empties it before each test and installs a fake screen. That screen records questions and toasts
 * and gives the answers a test has prepared.
 */
#include "books/book_utils.h"
#include "books/stored_book_props.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_system.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/book_source_dbm.h"
#include "store/library.h"
#include "support/fake_screen.h"

#include <QTest>

using namespace reader;

namespace {

BookPtr add(const QString& url, bool shelf = true)
{
    // The book is added first, and its place on or off the shelf is written by the upgrade after
    // it. The object returned agrees with the stored one in this.
    const auto book = std::make_shared<Book>(BookFields {.bookUrl = url, .origin = url, .name = "name of " + url});
    await(Dbm::book().add(book));
    book->shelf = shelf;
    await(Dbm::book().upgrade(book));
    return book;
}

QStringList urlsOf(const QList<BookPtr>& books)
{
    QStringList urls;
    for (const BookPtr& book : books)
        urls += book->bookUrl;
    return urls;
}

QString writeFile(const QString& path)
{
    QFile file(path);
    // qFatal ends the run, because QVERIFY returns without a value and cannot be used in a
    // function that has a result. The file is closed on return, so the text is on disk before the
    // caller goes on.
    if (!file.open(QIODevice::WriteOnly) || file.write("text") != 4)
        qFatal("can't write");
    return path;
}

}

class BookUtilsTest : public QObject {
    Q_OBJECT

    FakeScreen* m_screen = nullptr;

private slots:
    void initTestCase()
    {
        openLibrary();
        BookUtils::setup();
    }
    void init()
    {
        // Books and preferences outlive a test. Without this reset, a group or a switch set by one
        // would change what the next one finds.
        emptyLibrary();
        m_screen = &FakeScreen::install();
        PrefsOther::addToGroup.set(false);
        PrefsSystem::hideReadInNormalGroup.set(false);
    }

    void shelf()
    {
        const qint64 group = await(Dbm::group().add("later"));
        PrefsOther::shelfGroup.set(group);
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = "a"});
        // A preferred group is set, but addToGroup is still off, so the book lands on the shelf in
        // group 0. Once the switch is on, the same step puts it into the preferred group.
        await(BookUtils::shift(book, true));
        QCOMPARE(await(Dbm::book().get("a"))->group, 0);
        PrefsOther::addToGroup.set(true);
        await(BookUtils::shifts({book}, true));
        QCOMPARE(await(Dbm::book().get("a"))->group, group);
        // Neither a number without a group nor a negative one may be used for new books, so both
        // give no group.
        PrefsOther::shelfGroup.set(group + 1);
        QVERIFY(!await(BookUtils::prefShiftGroup()));
        PrefsOther::shelfGroup.set(-1);
        QVERIFY(!await(BookUtils::prefShiftGroup()));
        // Taking a book off the shelf leaves it in the library; only the mark changes.
        await(BookUtils::shift(book, false));
        QVERIFY(!await(Dbm::book().get("a"))->shelf);

        // One press takes one book away, not a whole shelf.
        await(BookUtils::shift(book, true));
        await(BookUtils::shiftOut({book}));
        QVERIFY(!await(Dbm::book().get("a"))->shelf);
        QCOMPARE(m_screen->questions, QStringList());
        await(BookUtils::shift(book, true));
        // Two entries count as more than one book, even if they are the same, so the question
        // comes. The fake screen does not agree by default, and the book stays.
        await(BookUtils::shiftOut({book, book}));
        QVERIFY(await(Dbm::book().get("a"))->shelf);
        QCOMPARE(m_screen->questions, QStringList("shelf_shiftOut: shelf_shiftOutTips"));
    }

    void groups()
    {
        const auto book = [](const QString& url, qint64 group, bool isComplete = false, bool shelf = true) {
            return std::make_shared<Book>(
                BookFields {.bookUrl = url, .group = group, .canUpdate = isComplete ? 0 : 1, .shelf = shelf});
        };
        const auto read = book("read", 1);
        // The position equals the number of chapters, so this book counts as read to its end.
        read->totalChapterNum = read->durChapterIndex = 5;
        const QList<BookPtr> books {book("free", 0), book("shown", 1), read, book("hidden", 2), book("hidden, complete", 2, true),
            book("off", 1, false, false)};
        const auto divided = [&] {
            QList<BookGroupPtr> groups;
            // The group 2 is not shown. The negative ids have no books of their own: -1 gathers
            // the shelf and -2 what has been read, and both leave out the books of hidden groups.
            // "off" is not on the shelf and appears nowhere.
            for (const qint64 id : {-1, -2, 0, 1, 2})
                groups += std::make_shared<BookGroup>(BookGroupFields {.groupId = id, .show = id != 2});
            BookUtils::divideBooksToGroups(books, groups);
            QStringList result;
            for (const BookGroupPtr& group : groups)
                result += urlsOf(group->books()).join('+');
            return result;
        };
        QCOMPARE(divided(), QStringList({"free+shown+read", "read", "free", "shown+read", "hidden+hidden, complete"}));
        // Read books now leave group 1, but can still be found under -1 and -2.
        PrefsSystem::hideReadInNormalGroup.set(true);
        QCOMPARE(divided(), QStringList({"free+shown+read", "read", "free", "shown", "hidden+hidden, complete"}));
    }

    void moving()
    {
        const BookPtr book = add("a");
        // There is no group to choose yet. The call must pass without a toast, since the list
        // below holds only the one from moveBooksTo.
        await(BookUtils::moveBookToGroup(book));
        const auto group = std::make_shared<BookGroup>(BookGroupFields {.groupId = 3, .groupName = "later"});
        await(BookUtils::moveBooksTo({book}, group));
        QCOMPARE(await(Dbm::book().get("a"))->group, 3);
        QCOMPARE(m_screen->toasts, QStringList("shelf_moveTo<later>common_success"));
    }

    void removing()
    {
        const QString file = writeFile(Folder::book().filePath("a.txt"));
        // A list from elsewhere may name what it likes.
        const QString outside = writeFile(Folder::doc().filePath("x.txt"));
        const QList<BookPtr> books {add("a.txt"), add("../x.txt", false), add("b.txt")};
        // A single book that is on the shelf is kept: nothing is removed, and a toast says so.
        QVERIFY(await(BookUtils::removeBooks({books[0]})).isEmpty());
        QCOMPARE(m_screen->toasts, QStringList("book_keepTips"));
        // With several books a question comes first. It is not confirmed here, so all three
        // remain.
        QVERIFY(await(BookUtils::removeBooks(books)).isEmpty());
        QCOMPARE(await(Dbm::book().count()), 3);
        m_screen->answer = 1;
        // Once confirmed, only the book that is off the shelf goes. The file its address points to
        // lies outside the book folder and must survive.
        QCOMPARE(await(BookUtils::removeBooks(books)), QStringList("../x.txt"));
        QVERIFY(QFileInfo::exists(outside) && QFileInfo::exists(file));
        // With force the shelf protects nothing. a.txt loses its file, b.txt never had one and is
        // no obstacle, and ../x.txt is again reported without its file being touched.
        QCOMPARE(await(BookUtils::removeBooks(books, true)), QStringList({"a.txt", "../x.txt", "b.txt"}));
        QVERIFY(QFileInfo::exists(outside) && !QFileInfo::exists(file));
        QCOMPARE(m_screen->questions.last(), "common_confirmDelete: book_removeForceTips");
    }

    void nameAndCover()
    {
        const BookPtr book = add("a");
        QVERIFY(!await(BookUtils::rename(book)));
        // The name is stored just as it was typed, blanks included, and the book is marked as
        // renamed.
        m_screen->edited = " new ";
        QVERIFY(await(BookUtils::rename(book)));
        QVERIFY(await(Dbm::book().get("a"))->renamed);
        QCOMPARE(await(Dbm::book().get("a"))->name, " new ");

        await(BookUtils::changeCover(book));
        QCOMPARE(await(Dbm::book().get("a"))->customCoverUrl, "");
        m_screen->result = "https://a.b/c.png";
        await(BookUtils::changeCover(book));
        QCOMPARE(await(Dbm::book().get("a"))->customCoverUrl, "https://a.b/c.png");
        // The book has only just been made, so a cover that fails to load is not given up yet.
        await(BookUtils::changeToDefaultCoverWhenError(book));
        QCOMPARE(book->customCoverUrl, "https://a.b/c.png");
        // Moves the creation back by 3,600,000 milliseconds, which is one hour. From then on a
        // failing cover may be replaced, but only if it is the book's own.
        book->createTime -= 3'600'000;
        await(Dbm::book().upgrade(book));
        // A search has found the address with another cover, which is gone.
        const auto hit = std::make_shared<Book>(BookFields {.bookUrl = "a", .coverUrl = "https://a.b/gone.png"});
        await(BookUtils::changeToDefaultCoverWhenError(hit));
        QCOMPARE(await(Dbm::book().get("a"))->customCoverUrl, "https://a.b/c.png");
        await(BookUtils::changeToDefaultCoverWhenError(book));
        QCOMPARE(await(Dbm::book().get("a"))->customCoverUrl, "assets/image/cover.png");
    }

    void positions()
    {
        const BookPtr book = add("a");
        await(Dbm::book().read(book, 4, 5));
        // Returns an empty array if there is no file, so a missing record fails in the comparison.
        const auto written = [] {
            QFile file(Folder::doc().filePath("read_record.json"));
            return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
        };
        await(BookUtils::exportReadRecord());
        const Json record = *parseJson(written());
        QCOMPARE(toText(record["list"]),
            QString(
                R"([{"book_url":"a","dur_chapter_title":"","dur_chapter_index":4,"dur_chapter_pos":5,"dur_chapter_time":%1}])")
                .arg(book->durChapterTime));
        QVERIFY(record["update_time"].is_number_integer());

        await(Dbm::book().read(book, 6, 5));
        // Three exports are started without waiting. The file does not change at once, and the new
        // chapter index 6 turns up in it a little later, which QTRY_VERIFY waits for.
        for (int i = 0; i < 3; ++i)
            start(BookUtils::exportReadRecord(), "exporting");
        QVERIFY(!written().contains(":6,"));
        QTRY_VERIFY(written().contains(":6,"));
    }

    void tags_data()
    {
        QTest::addColumn<QString>("kind");
        QTest::addColumn<QString>("tags");
        QTest::newRow("none") << "" << "";
        // Blanks are dropped, and a line is split at its first colon, wide or narrow, so the value
        // keeps the second one. A line without a colon gets an empty name, and one without a value
        // is left out.
        QTest::newRow("lines") << u"类型:武侠\r\n\n状\u2003态：连载:中\n其他\n空:"_qs << u"类型=武侠 状态=连载:中 =其他"_qs;
        // The whole text is a date, so the colon in 10:00 does not split it.
        QTest::newRow("date") << "2024-05-01 10:00" << "=2024-05-01 10:00";
        QTest::newRow("date in a line") << u"更新:2024/5/1"_qs << u"更新=2024/5/1"_qs;
    }
    void tags()
    {
        QFETCH(QString, kind);
        QFETCH(QString, tags);
        QStringList texts;
        for (const auto& [name, value] : BookProps::fullTags({.kind = kind}))
            texts += name + '=' + value;
        QCOMPARE(texts.join(' '), tags);
        // tags() leaves out what fullTags() gives as a date. Both rows with a date therefore end
        // up with none.
        QCOMPARE(BookProps::tags({.kind = kind}).size(), tags.contains("2024") ? 0 : texts.size());
    }

    void settings()
    {
        const BookPtr book = add("a");
        // Settings that cannot be parsed do not stand in the way; the setters begin a new object.
        // They return before the library has it, hence the waiting comparison.
        book->readConfig = "no JSON";
        BookProps::setSkipBeginning(book, 5);
        BookProps::setSkipEnding(book, 0);
        QTRY_COMPARE(await(Dbm::book().get("a"))->readConfig, R"({"skipBeginning":5,"skipEnding":0})");
        PrefsReadControl::audiobookSkipEnding.set(7);
        QCOMPARE(BookProps::ttsSkipBeginning(*book), 5);
        QCOMPARE(BookProps::ttsSkipEnding(*book), 0);
        // An ordinary book uses its own 0. As type 1 the same book gets the 7 from the
        // preferences.
        book->type = 1;
        QCOMPARE(BookProps::ttsSkipEnding(*book), 7);
    }

    void source()
    {
        const BookPtr book = add("https://a.b/1");
        book->origin = "https://a.b/";
        QVERIFY(!await(BookProps::getBookSource(book)));
        BookSourceFields source;
        // The address has no slash at its end while the book's origin has one, and the two must
        // still match.
        source.bookSourceUrl = "https://a.b";
        source.bookSourceName = "site";
        await(Dbm::bookSource().upsertAll({source}));
        QCOMPARE(await(BookProps::getBookSource(book))->bookSourceName, "site");
        // The book keeps it.
        await(Dbm::bookSource().remove(source.bookSourceUrl));
        // Read anew after the source is gone. The lookup above had written the source into the
        // book, so it has to come before the removal.
        const BookPtr stored = await(Dbm::book().get(book->bookUrl));
        QCOMPARE(stored->originName, "site");
        QCOMPARE(await(BookProps::getBookSource(stored))->bookSourceName, "site");
    }
};

QTEST_GUILESS_MAIN(BookUtilsTest)
#include "book_utils_test.moc"

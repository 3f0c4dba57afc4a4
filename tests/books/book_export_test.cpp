/*
 * Runs export, sharing, source-change and chapter-matching functions against the library, with a
 * fake screen in place of the user. A test stores books through add(), sets on the screen what the
 * user would choose (answer, target, files or result), awaits the call, and then checks the
 * recorded toasts and questions, the written files and the stored rows. init() empties the library
 * and installs a screen before each test. The temporary folder is shared by the tests, which use
 * different file names in it.
 */
#include "base/archive.h"
#include "books/book_on_read.h"
#include "books/cache_book_service.h"
#include "books/long_job.h"
#include "books/same_chapter.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"
#include "store/replace_rule_dbm.h"
#include "support/fake_screen.h"

#include <QTest>

using namespace reader;

namespace {

// A missing file gives the text "no file", so that it differs from an empty one when a comparison
// fails.
QByteArray contentOf(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("no file");
}

// With some chapters, of which the first ones have a text.
BookPtr add(const QString& url, const QString& name, int chapters = 0, int texts = 0)
{
    // The web address as origin makes this a book of a source; otherRule() has to overwrite it to
    // get a local file.
    const auto book = std::make_shared<Book>(BookFields {.bookUrl = url, .origin = "https://a.b", .name = name});
    await(Dbm::book().add(book));
    QList<ChapterPtr> list;
    QList<ChapterContent> contents;
    for (int i = 0; i < chapters; ++i) {
        const QString title = "T" + QString::number(i);
        // isGain is set for exactly those chapters that get a content row below, so flag and store
        // agree: add("a", "A", 2, 1) gives "aT0" with a text and "aT1" without.
        list += std::make_shared<Chapter>(
            ChapterFields {.url = url + title, .title = title, .bookUrl = url, .index = i, .isGain = i < texts});
        if (i < texts)
            contents.append({.url = url + title, .bookUrl = url, .title = title, .content = "text " + QString::number(i)});
    }
    await(Dbm::chapter().upsertAll(list));
    await(Dbm::content().upsertAll(contents));
    return book;
}

}

class BookExportTest : public QObject {
    Q_OBJECT

    QTemporaryDir m_folder;
    // Not owned; init() points it at the screen installed for the test.
    FakeScreen* m_screen = nullptr;

private slots:
    void initTestCase() { openLibrary(); }
    void init()
    {
        emptyLibrary();
        m_screen = &FakeScreen::install();
    }

    void oneBook()
    {
        // A book without chapters ends with a toast, before any question is asked.
        await(BookOnRead::export_(add("a", "empty")));
        QCOMPARE(m_screen->toasts, QStringList("common_exportEmpty"));

        const BookPtr book = add("b", "../a/b\n", 3, 2);
        await(BookOnRead::export_(book));
        QCOMPARE(m_screen->questions, QStringList("common_exportUncached"));
        // Answer 1 caches the missing chapter instead of exporting. The job is removed at once so
        // that it doesn't run on into the next steps.
        m_screen->answer = 1;
        await(BookOnRead::export_(book));
        QVERIFY(CacheBookService::shared().getCacheBook("b"));
        await(CacheBookService::shared().remove("b"));
        QCOMPARE(m_screen->take(m_screen->toasts).last(), "book_cacheStart");

        // The user goes on, but then saves nothing.
        m_screen->answer = 2;
        await(BookOnRead::export_(book));
        // The proposed file name is recorded as a question; both slashes and the line break of the
        // book's name have become underscores.
        QCOMPARE(m_screen->questions.last(), ".._a_b_.txt");
        QCOMPARE(m_screen->toasts.size(), 0);
        ReplaceRule rule;
        rule.pattern = "T0";
        rule.replacement = "Own title";
        rule.scopeTitle = true;
        await(Dbm::replaceRule().add(rule));
        // The exports above may have left the book with its rules at hand; forgetting them lets
        // the new rule be found.
        book->enabledRules.reset();
        m_screen->target = m_folder.filePath("book.txt");
        await(BookOnRead::export_(book));
        // A chapter is its title, a blank line, its text and a blank line. T2 has no text, so four
        // line breaks follow its title: two after the title and two after the empty text.
        QCOMPARE(contentOf(m_screen->target), "Own title\n\ntext 0\n\nT1\n\ntext 1\n\nT2\n\n\n\n");
        QCOMPARE(m_screen->toasts.last(), "common_exportbook_titlecommon_success");
        QVERIFY(!Folder::temp().existsSync(".._a_b_.txt"));
        // The folder "no" doesn't exist, so the file can't be written, and saveTo() has to say so.
        QVERIFY(!await(BookOnRead::saveTo(book, m_folder.filePath("no/folder.txt"))));
    }

    void manyBooks()
    {
        // Two books share a name, one has a slash in it, and three give nothing to export: without
        // chapters, without texts, and a comic, though a text is stored for it.
        const QList<BookPtr> books {add("a", u"三体"_qs, 1, 1), add("b", u"三体"_qs, 2, 1), add("c", "x/y", 1, 1),
            add("d", "no chapters"), add("e", "no text", 3), add("f", "comic", 1, 1)};
        books.last()->type = BookType::comic;
        QVERIFY(await(BookOnRead::exports(books)).isEmpty());
        m_screen->answer = 1;
        m_screen->target = m_folder.filePath("books.zip");
        // The second book of the same name gets a number, as both go into one archive.
        const QStringList names {u"三体"_qs, u"三体 (2)"_qs, "x_y"};
        QCOMPARE(await(BookOnRead::exports(books)), names);
        QCOMPARE(archiveFileNames(m_screen->target).join('+'), names.join(".txt+") + ".txt");
        QCOMPARE(m_screen->toasts,
            QStringList(u"shelf_exportFile\"三体common_nameSeparator三体 (2)common_nameSeparatorx_y\"common_success"_qs));
        const auto texts = readZip(m_screen->target, [](const QString&) { return true; });
        QCOMPARE(texts[u"三体.txt"_qs], "T0\n\ntext 0\n\n");
        QCOMPARE(texts[u"三体 (2).txt"_qs], "T0\n\ntext 0\n\nT1\n\n\n\n");
        // What is missing is told, and the shelf holds no chapters.
        LongJob& job = BookOnRead::exportJob();
        // The job has ended but stays visible because it has three left-out books to tell of;
        // open() names them and close() hides it.
        QVERIFY(job.isShown() && !job.isRunning());
        QCOMPARE(job.text(), "shelf_exportEmpty");
        job.open();
        QCOMPARE(m_screen->questions.last(), "no chapters\nno text\ncomic");
        job.close();
        QVERIFY(!job.isShown());
        QVERIFY(books[0]->chapters.isEmpty());
    }

    void endedByTheUser()
    {
        QList<BookPtr> books;
        // Thirty books leave plenty to do when the listener closes the job at a fifth of its
        // progress.
        for (int i = 0; i < 30; ++i)
            books += add(QString::number(i), "name", 3, 3);
        m_screen->answer = 1;
        m_screen->target = m_folder.filePath("ended.zip");
        LongJob& job = BookOnRead::exportJob();
        // Compared before and after, so that temporary files from elsewhere don't matter.
        const auto temporary = [] { return QDir(Folder::temp().directory()).entryList({"export-*"}); };
        const QStringList before = temporary();
        // Closes the job out of its own signal; isRunning() keeps a signal that comes after the
        // end from closing it again.
        const auto end = connect(&job, &LongJob::changed, this, [&] {
            if (job.isRunning() && job.progress() > 0.2)
                job.close();
        });
        QVERIFY(await(BookOnRead::exports(books)).isEmpty());
        // The job outlives this test, so the listener has to go, or it would end later exports
        // too.
        disconnect(end);
        QVERIFY(!job.isRunning() && !job.isShown());
        QVERIFY(!QFile::exists(m_screen->target));
        QCOMPARE(m_screen->toasts, QStringList());
        QCOMPARE(temporary(), before);
    }

    void list()
    {
        await(BookOnRead::shareList({}));
        QCOMPARE(m_screen->toasts, QStringList("shelf_exportTips"));
        m_screen->target = m_folder.filePath("list.json");
        await(BookOnRead::shareList({add("a", "A"), add("b", "B")}));
        const Json list = *parseJson(contentOf(m_screen->target));
        QCOMPARE(list["bookList"].size(), 2u);
        QCOMPARE(toText(list["bookList"][1]["book"]["name"]), "\"B\"");
    }

    void otherRule()
    {
        // File name as address and as origin makes it a text file; the origin is changed after
        // add(), so the book is stored again.
        const BookPtr book = add("novel.txt", "novel", 2, 2);
        book->origin = "novel.txt";
        await(Dbm::book().upsertAll({book}));
        // Plays the dialogue's result: empty for no choice, the number of a rule, or -1 for none.
        // While the book has no rule, -1 changes nothing; after rule 5 it does, and empties
        // tocUrl.
        const auto change = [&](const QVariant& chosen) {
            m_screen->result = chosen;
            return await(BookOnRead::changeSource(book));
        };
        const auto texts = [] { return await(Dbm::content().getGains("novel.txt")).size(); };
        QVERIFY(!change({}));
        QVERIFY(!change(-1));
        // Its texts are the last ones.
        QFile::remove(Folder::book().filePath("novel.txt"));
        QVERIFY(!change(5));
        QCOMPARE(texts(), 2);
        QCOMPARE(m_screen->questions.last(), "book_fileMissing");

        // The user has the file, and first chooses that of another novel.
        const auto choose = [&](const QByteArray& text) {
            QFile file(m_folder.filePath("chosen.txt"));
            if (file.open(QIODevice::WriteOnly))
                file.write(text);
            // Closed first, so that the text is on the disk when change() reads the file.
            file.close();
            m_screen->files = {file.fileName()};
            return change(5);
        };
        QByteArray story;
        for (int i = 0; i < 30; ++i)
            story += "He went to door " + QByteArray::number(i) + " and looked back once more.\n";
        await(Dbm::content().upsert({.url = "novel.txtT0", .bookUrl = "novel.txt", .title = "T0", .content = story}));
        // Answer 1 takes the chosen file although "gate" for "door" makes it differ from the
        // stored story.
        m_screen->answer = 1;
        QCOMPARE(choose(QByteArray(story).replace("door", "gate")), book);
        QCOMPARE(m_screen->questions.last(), "book_chooseFile: book_otherFile");
        // Those of the file.
        QCOMPARE(texts(), 1);
        QCOMPARE(await(Dbm::book().get("novel.txt"))->tocUrl, "5");
        QVERIFY(m_screen->questions.contains("/mine/txtTocRule ruleId="));
        QCOMPARE(change(-1), book);
        QCOMPARE(await(Dbm::book().get("novel.txt"))->tocUrl, "");
    }

    void sameChapters_data()
    {
        QTest::addColumn<QString>("before");
        QTest::addColumn<int>("index");
        QTest::addColumn<QString>("now");
        QTest::addColumn<int>("place");
        // Titles are parted by bars. `index` is a place in `before`, `place` the same chapter's in
        // `now`, both from 0; -1 means that the lists have nothing in common.
        const auto row = [](const char* before, int index, const char* now, int place) {
            QTest::addRow("%s in %s", before, now) << QString(before) << index << QString(now) << place;
        };
        row("第一章 雨|第二章 灯", 1, "请假条|第二章 灯|第一章 雨", 1);
        // Numbers match in either script: 160 moves from 1 to 2, behind the notice.
        row("第159章 雨|第160章 灯|第161章 门", 1, "第一百五十九章|公告|第一百六十章|第一百六十一章", 2);
        // Each volume begins anew, and one of the sites names the volumes.
        row("第1章|第2章|第3章|第1章 门|第2章 山|第3章", 4, "卷一|第一章|第二章|第三章|卷二|第一章|第二章|第三章", 6);
        row("第1章|第2章|第3章|第1章|第2章", 3, "第1章|感言|第2章|第3章|第1章|第2章", 4);
        // A notice that only one of them has, and one with its chapter's number.
        row("第7章|明天请假|第8章", 1, "第七章|第八章", 1);
        // Two chapters have the number 8 now; the words after it decide for the one at 2.
        row("第7章 雨|第8章 灯", 1, "第七章 雨|第八章 感言|第八章 灯", 2);
        row("雨|灯", 1, "Rain|Lamp", -1);
    }
    void sameChapters()
    {
        QFETCH(QString, before);
        QFETCH(QString, now);
        QFETCH(int, index);
        const auto chapters = [](const QString& titles) {
            QList<ChapterPtr> chapters;
            for (const QString& title : titles.split(u'|'))
                chapters += std::make_shared<Chapter>(ChapterFields {.url = title, .title = title});
            return chapters;
        };
        const QList<ChapterPtr> left = chapters(before), other = chapters(now);
        // Without any match newPlaces() isn't asked.
        const bool isKnown = !formerPlaces(left, other, true).isEmpty();
        QTEST(isKnown ? int(newPlaces(left, other, true).of(index)) : -1, "place");
    }
};

QTEST_GUILESS_MAIN(BookExportTest)
#include "book_export_test.moc"

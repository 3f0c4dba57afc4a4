/*
 * Tests how a book gets its chapters and texts, from text and EPUB files and from a site: loading,
 * caching, merging a new list of chapters with the stored one, and keeping the reader's place.
 * Local books go through keep(), which copies the file into the program's folder and stores the
 * book. Online ones come from onlineBook(), which starts a test site and stores a source with
 * rules for its pages. A test then changes the site's answers, loads or updates the book, and
 * compares the object in memory with what is read back from the store. Updates need lastCheckTime
 * set back to 0 first, since a recent check holds them off.
 */
#include "base/archive.h"
#include "base/charset.h"
#include "books/book_on_read.h"
#include "books/epub/book_on_epub.h"
#include "books/refused_text.h"
#include "books/txt/book_on_txt.h"
#include "model/book_names.h"
#include "model/book_props.h"
#include "script/js_engine.h"
#include "settings/prefs_read_control.h"
#include "source_dir.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"
#include "store/replace_rule_dbm.h"
#include "store/speech_record_dbm.h"
#include "store/txt_toc_rule_dbm.h"
#include "support/fake_screen.h"
#include "support/test_site.h"

#include <QElapsedTimer>
#include <QImage>
#include <QTest>

#include <csignal>

#include <sys/resource.h>

using namespace reader;
using Answer = TestSite::Answer;

namespace {

// As the import leaves a book: its file lies in the program's folder.
BookPtr keep(BookPtr book, const QString& path)
{
    // The file's name serves as address and origin alike: the suffix of the origin tells the kind
    // of book, and the address finds the file in the book folder.
    book->bookUrl = book->origin = QFileInfo(path).fileName();
    const QString kept = Folder::book().filePath(book->bookUrl);
    // QFile::copy() doesn't overwrite, and the helpers use the names novel.txt and novel.epub
    // again and again, so a former copy has to go first.
    QFile::remove(kept);
    if (!QFile::copy(path, kept))
        qFatal("can't copy the book");
    await(Dbm::book().add(book));
    return book;
}

BookPtr writeTxt(const QString& text, const QString& charset = "utf-8")
{
    // The folder vanishes with its file on return; by then keep() has made its own copy.
    const QTemporaryDir folder;
    QFile file(folder.filePath("novel.txt"));
    if (!file.open(QIODevice::WriteOnly) || file.write(charset::encode(text, charset)) < 0)
        qFatal("can't write the book");
    // Closing writes out what is still buffered, so that bookFromTxt() and the copy see the whole
    // file.
    file.close();
    return keep(bookFromTxt(file.fileName()), file.fileName());
}

// Without `contents` the pages give the titles.
BookPtr writeEpub(const QStringList& pages, const QString& contents = {})
{
    const QTemporaryDir folder;
    QList<ZipFile> files;
    const auto add = [&](const QString& name, const QString& text) {
        files.append({folder.filePath(QString::number(files.size())), name});
        QFile file(files.last().path);
        if (!file.open(QIODevice::WriteOnly) || file.write(text.toUtf8()) < 0)
            qFatal("can't write the book");
    };
    QString items, spine;
    for (const QString& page : pages) {
        // The pages are added before anything else, so the first one is 0.html and the second
        // 1.html. The tests rely on these names in links to pictures and in lists of contents.
        const QString name = QString::number(files.size()) + ".html";
        items += u"<item id='%1' href='%1'/>"_qs.arg(name);
        spine += u"<itemref idref='%1'/>"_qs.arg(name);
        add(name, page);
    }
    items += "<item href='toc.ncx' media-type='application/x-dtbncx+xml'/>";
    add("toc.ncx", contents);
    // The container leads to book.opf, whose spine gives the order of the pages. These few
    // elements are all that the tests' EPUBs have.
    add("META-INF/container.xml", "<rootfile full-path='book.opf'/>");
    add("book.opf", u"<manifest>%1</manifest><spine>%2</spine>"_qs.arg(items, spine));
    const QString path = folder.filePath("novel.epub");
    writeZip(path, files);
    return keep(bookFromEpub(path), path);
}

// Chapters count from 1, so chapter 30 is at index 29. Lines end with a carriage return and a line
// feed, and paragraphs begin with two wide blanks; plainText() expects the shown text without
// either. One arg(i) fills each %1 of its string.
QString novel(int chapters)
{
    QString text;
    for (int i = 1; i <= chapters; ++i)
        text += u"第%1章 标题%1\r\n　　正文%1开始。\r\n"_qs.arg(i) + u"　　他走到门口，回头看了看。\r\n"_qs.repeated(20);
    return text;
}

QStringList titlesOf(const QList<ChapterPtr>& chapters)
{
    QStringList titles;
    for (const ChapterPtr& chapter : chapters)
        titles += chapter->title;
    return titles;
}

// Loads the text if need be and gives it as the reader sees it, converted and with the rules
// applied. The index has to lie within book->chapters, so api_getChapters() comes first.
QString shownText(const BookPtr& book, qsizetype index)
{
    return await(BookOnRead::api_getChapterContent(book, book->chapters[index]))->showContent();
}

}

// A test that needs a site gets a new one from onlineBook(). cleanup() stops it, and some tests do
// so earlier to see what works without it.
class BookOnReadTest : public QObject {
    Q_OBJECT

    std::unique_ptr<TestSite> m_site;

    // Answers /1, which is the book's page and its list of contents in one, with the chapters 1 to
    // n at /c/1 to /c/n. Calling it again replaces the answer, as when the site adds or loses
    // chapters. The texts of chapters after the second have to be set by the test.
    void setContents(int chapters)
    {
        QByteArray page;
        for (int i = 1; i <= chapters; ++i)
            page += "<li><a href=/c/" + QByteArray::number(i) + ">Chapter " + QByteArray::number(i) + "</a></li>";
        m_site->on("/1", Answer("<h1>Name</h1>" + page));
    }
    // Stores a source and a book that belong together by the site's address as origin. The book
    // has no name and no chapters yet; "Name" comes from the heading of /1 with the first load.
    BookPtr onlineBook()
    {
        m_site = std::make_unique<TestSite>();
        m_site->on("/c/1", Answer("<p>First.</p>"));
        m_site->on("/c/2", Answer("<p>Second.</p>"));
        setContents(2);
        BookSourceFields source;
        source.bookSourceUrl = m_site->url();
        source.bookSourceName = "site";
        source.ruleBookInfo.name = "h1@text";
        source.ruleToc = {.chapterList = "li", .chapterName = "a@text", .chapterUrl = "a@href"};
        source.ruleContent.content = "p@text";
        await(Dbm::bookSource().upsertAll({source}));
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = m_site->url("/1"), .origin = m_site->url()});
        await(Dbm::book().add(book));
        return book;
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
        FakeScreen::install();
        // The preference outlasts a test, and epub() sets it to "s2t"; without this line later
        // tests would see converted texts.
        PrefsReadControl::openCC.set("none");
    }
    void cleanup() { m_site.reset(); }

    // An address as origin means a source, even if bookUrl ends with .txt. Without an origin, a
    // web address as bookUrl means a page. For files the suffix of the origin decides, in small or
    // capital letters, and that of bookUrl doesn't: "a.txt" out of "a.pdf" is unsupported.
    void family_data()
    {
        QTest::addColumn<QString>("bookUrl");
        QTest::addColumn<QString>("origin");
        QTest::addColumn<int>("family");
        QTest::addColumn<QString>("name");
        QTest::newRow("source") << "a.txt" << "https://a.b" << int(BookFamily::source) << "common_unknown";
        QTest::newRow("web page") << "https://a.b/c.txt" << "" << int(BookFamily::web) << "WEB";
        QTest::newRow("text") << "1" << "a.b.TXT" << int(BookFamily::txt) << "TXT";
        QTest::newRow("EPUB") << "1" << "a.epub" << int(BookFamily::epub) << "EPUB";
        QTest::newRow("other") << "a.txt" << "a.pdf" << int(BookFamily::unsupported) << "common_unknown";
    }
    void family()
    {
        QFETCH(QString, bookUrl);
        QFETCH(QString, origin);
        QFETCH(int, family);
        QFETCH(QString, name);
        BookFields book {.bookUrl = bookUrl, .origin = origin};
        QCOMPARE(int(BookOnRead::family(book)), family);
        QCOMPARE(BookOnRead::displayOrigin(book), name);
        // A stored originName goes before the name that is worked out from the family.
        book.originName = "own";
        QCOMPARE(BookOnRead::displayOrigin(book), "own");
    }

    // Many sites leave out the blanks between the tags.
    void paragraphsOfSites()
    {
        const BookPtr book = onlineBook();
        // The source is changed in the store before the book is loaded for the first time, so that
        // the load finds the new rules.
        auto source = *await(Dbm::bookSource().get(m_site->url()));
        source.ruleContent = {.content = "#text@html", .nextContentUrl = "#next@href"};
        await(Dbm::bookSource().upsertAll({source}));
        const QString first = u"甲"_qs.repeated(120), second = u"乙"_qs.repeated(120), third = u"丙"_qs.repeated(120);
        // Nothing but the tags parts the paragraphs. The second one has tags within the line,
        // which mustn't break it: the bold character stays in place, and the lowered 2 becomes the
        // character ₂. The link leads to the chapter's second page, whose text is joined on with a
        // line break.
        const QString page
            = u"<div id=text><p>%1</p><p>%2<b>粗</b>H<sub>2</sub>O</p></div><a id=next href=/c/1_2>"_qs.arg(first, second);
        m_site->on("/c/1", Answer(page.toUtf8()));
        m_site->on("/c/1_2", Answer(u"<div id=text><p>%1</p></div>"_qs.arg(third).toUtf8()));
        await(BookOnRead::api_getChapters(book));
        QCOMPARE(shownText(book, 0), first + u'\n' + second + u"粗H₂O\n"_qs + third);
    }

    // It can be read all the same, and the disk is named.
    void newBookOnFullDisk()
    {
        const BookPtr book = onlineBook();
        FakeScreen& screen = FakeScreen::install();
        // Writing beyond the limit raises SIGXFSZ, which would end the program. While it is
        // ignored, the write fails with an error instead, much as on a full disk.
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit limit;
        getrlimit(RLIMIT_FSIZE, &limit);
        // The soft limit falls to one byte. The hard one stays, because a process without
        // privileges couldn't raise that again.
        const rlimit full {1, limit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        // The limit holds for the whole process. The guard restores it also when a QCOMPARE leaves
        // the test early; otherwise the later tests couldn't write their books.
        const auto room = qScopeGuard([&] { setrlimit(RLIMIT_FSIZE, &limit); });
        QCOMPARE(await(BookOnRead::api_getChapters(book)).size(), 2);
        QCOMPARE(shownText(book, 0), "First.");
        // The preferences may want to be stored just then, too.
        QCOMPARE(screen.toasts.count("! book_saveToc"), 1);
    }

    // `count` is the number of chapters, `index` a place among them from 0, with its title and the
    // beginning of its text. Front matter counts as well: the first chapter of Moby Dick is at 4,
    // while chapter 61 of the Chinese novel is at 60.
    void realBooks_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QString>("author");
        QTest::addColumn<int>("count");
        QTest::addColumn<int>("index");
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("words");
        QTest::newRow("plain text") << u"三国演义.txt"_qs << "" << 120 << 60 << u"第六十一回 赵云截江夺阿斗 孙权遗书退老瞒"_qs
                                    << u"却说庞统、法正二人"_qs;
        QTest::newRow("novel") << "moby-dick.epub" << "Herman Melville" << 141 << 4 << "Chapter 1. Loomings."
                               << "Call me Ishmael.";
        QTest::newRow("poem") << "wasteland.epub" << "T.S. Eliot" << 6 << 3 << "IV. DEATH BY WATER" << "Phlebas the Phoenician";
        QTest::newRow("Japanese") << "kusamakura-japanese-vertical-writing.epub" << u"夏目 漱石"_qs << 15 << 2 << u"二"_qs
                                  << u"「おい」と声を掛けたが返事がない。"_qs;
    }
    void realBooks()
    {
        QFETCH(QString, file);
        QFETCH(QString, author);
        QFETCH(int, count);
        QFETCH(int, index);
        QFETCH(QString, title);
        QFETCH(QString, words);
        const QString path = READER_SOURCE_DIR "/../shared/data/" + file;
        // Skips this row alone; rows whose file is there still run.
        if (!QFileInfo::exists(path))
            QSKIP("the real books aren't here");
        const BookPtr book = keep(file.endsWith("txt") ? bookFromTxt(path) : bookFromEpub(path), path);
        QCOMPARE(await(BookOnRead::api_getChapters(book)).size(), count);
        QCOMPARE(book->author, author);
        QCOMPARE(book->chapters[index]->title, title);
        QVERIFY(shownText(book, index).trimmed().startsWith(words));

        const BookPtr stored = await(Dbm::book().get(book->bookUrl));
        QCOMPARE(stored->totalChapterNum, count);
        QCOMPARE(stored->latestChapterTitle, book->chapters.last()->title);
        QCOMPARE(stored->coverUrl, book->coverUrl);
        // Backups and net disks bring the book alone.
        const bool isGone = QFile::remove(Folder::cover().filePath(stored->coverUrl));
        // Removing succeeds just when the book has a cover, which also shows that the picture was
        // really there and not merely named in the store.
        QCOMPARE(isGone, !stored->coverUrl.isEmpty());
        await(BookOnEpub::makeMissingCovers());
        QVERIFY(!isGone || Folder::cover().existsSync(stored->coverUrl));
        // The stored text is enough from now on.
        QFile::remove(Folder::book().filePath(book->bookUrl));
        // `stored` comes from the library, and the book's file is gone, so chapters and text have
        // to come out of the database.
        await(BookOnRead::api_getChapters(stored));
        QVERIFY(shownText(stored, index).trimmed().startsWith(words));
    }

    void plainText()
    {
        // Nobody tells the program about the encoding: bookFromTxt() gets the file's name alone,
        // and the right titles below show that gb18030 was recognised.
        const BookPtr book = writeTxt(novel(30), "gb18030");
        // Complete books from a site stay as they are; a file is read all the same.
        book->canUpdate = 0;
        QStringList events;
        // The subscription has to end before `events` does, which their order of declaration
        // ensures.
        const Subscription listening = BookOnRead::onToc([&](const QString& url) { events += url; });
        const store::Log log;
        // Started but not awaited, so that the second call below comes while the load is under
        // way. Both end with one load: the log has the step from 0 to 30 chapters once.
        auto first = share<QList<ChapterPtr>>(BookOnRead::api_getChapters(book));
        // The mark isn't set by the call itself but a little later, hence the plain check here and
        // the waiting one after it.
        QVERIFY(!book->chaptersLoading);
        QTRY_VERIFY(book->chaptersLoading);
        QCOMPARE(await(BookOnRead::api_getChapters(book)).size(), 30);
        QTRY_VERIFY(first.isDone());
        QVERIFY(!book->chaptersLoading && !book->chaptersTask);
        QCOMPARE(log.count("更新章节[全部]: 0 -> 30, 30, novel.txt"), 1);
        // At least two events came, and none of them was for another book.
        QVERIFY(events.size() >= 2 && events.count("novel.txt") == events.size());
        QCOMPARE(book->chapters[29]->title, u"第30章 标题30"_qs);
        QVERIFY(shownText(book, 29).startsWith(u"正文30开始。\n他走到门口，回头看了看。\n"_qs));

        // Out of the file, as long as there is one.
        const ChapterPtr chapter = book->chapters[3];
        // Clearing takes the stored text away while the file is there, and the next call reads the
        // chapter out of the file again.
        await(ChapterOnRead::clearCache(chapter));
        QVERIFY(!await(Dbm::content().get(chapter->url, book->bookUrl)));
        QVERIFY(shownText(book, 3).startsWith(u"正文4开始。"_qs));
        // Now the file goes before the clearing. The text is shown all the same, since one that
        // can't be had again mustn't be lost.
        QFile::remove(Folder::book().filePath(book->bookUrl));
        await(ChapterOnRead::clearCache(chapter));
        QVERIFY(shownText(book, 3).startsWith(u"正文4开始。"_qs));

        // Without the file nothing that is stored goes.
        await(Dbm::chapter().remove(book->bookUrl));
        // With the list gone from the store and from the book, it could come only out of the
        // missing file. The load ends empty, but the thirty texts stay.
        book->chapters.clear();
        QVERIFY(await(BookOnRead::api_getChapters(book)).isEmpty());
        QCOMPARE(await(Dbm::content().getGains(book->bookUrl)).size(), 30);
        QVERIFY(log.count("the file of the book is gone") == 1);
    }

    // The program's own headings take the place of a rule that nobody can read with.
    void headingRules_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<int>("count");
        // The rule wants one character between 第 and 5, which 15 and 25 have and 5 hasn't. That
        // makes two chapters, and what stands before the first of them is the third.
        QTest::newRow("chosen") << u"^第.5章.*$"_qs << 3;
        QTest::newRow("empty") << QString() << 30;
        QTest::newRow("broken") << u"^第(.章"_qs << 30;
    }
    void headingRules()
    {
        QFETCH(QString, rule);
        const BookPtr book = writeTxt(novel(30));
        // For a text file tocUrl holds the number of the heading rule, not an address.
        book->tocUrl = QString::number(await(Dbm::txtTocRule().add({.rule = rule})));
        QTEST(int(await(BookOnRead::api_getChapters(book)).size()), "count");
    }

    // Texts are converted from the first one on, and lose their headings only, however often they are processed.
    void epub()
    {
        PrefsReadControl::openCC.set("s2t");
        // One ends with a list of contents, and the last one says its title in the middle of its text.
        const BookPtr book = writeEpub({u"<h1>父亲</h1><p>父亲走了。</p>"_qs, u"<title>一天</title><p>一天晚上</p>"_qs,
            u"<title>序</title><p>甲</p><p>乙</p><p>丙</p><p>目录</p><p>序</p><p>父亲</p>"_qs,
            u"<title>疼</title><p>他又喊了一声：“住手。”</p><p>疼</p><p>真疼。</p>"_qs});
        await(BookOnRead::api_getChapters(book));
        // The first title comes from a heading in the page, the others from the title element. The
        // list keeps them unconverted although the texts are shown converted.
        QCOMPARE(titlesOf(book->chapters), QStringList({u"父亲"_qs, u"一天"_qs, u"序"_qs, u"疼"_qs}));
        QVERIFY(shownText(book, 2).startsWith(u"甲\n乙"_qs));
        QVERIFY(shownText(book, 3).startsWith(u"他又喊"));
        // The heading 父亲 goes, but the same word at the beginning of the sentence stays, and is
        // shown as 父親.
        QCOMPARE(shownText(book, 0).trimmed(), u"父親走了。"_qs);
        // The text begins with its title 一天, which is a part of the sentence here and no heading,
        // so nothing may be cut off.
        QCOMPARE(shownText(book, 1), u"一天晚上"_qs);
        // The store keeps the text unconverted; it is converted for showing. A stored converted
        // text would be converted twice.
        QCOMPARE(await(Dbm::content().get(book->chapters[0]->url, book->bookUrl))->content, u"父亲走了。"_qs);
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->opencc, "s2t");

        // Loaded again, out of the file.
        const ChapterPtr chapter = book->chapters[1];
        await(ChapterOnRead::clearCache(chapter));
        QCOMPARE(shownText(book, 1), u"一天晚上"_qs);

        // The rules change while they are applied, and all texts are forgotten.
        chapter->pureContent.reset();
        auto shown = share<ChapterPtr>(BookOnRead::api_getChapterContent(book, chapter));
        // Makes sure that the call is still at work, as the next two lines take text and rules
        // away from under it. It has to get both anew instead of relying on what it saw at the
        // start.
        QVERIFY(!shown.isDone());
        chapter->content.reset();
        book->enabledRules.reset();
        QTRY_VERIFY(shown.isDone());
        QCOMPARE(chapter->showContent(), u"一天晚上"_qs);
        QCOMPARE(await(Dbm::content().get(chapter->url, book->bookUrl))->content, u"一天晚上"_qs);
    }

    // Places are counted in the chapters that the library has.
    void partsThatBeginWithAChapter()
    {
        QString contents;
        // An entry is a title and the number of its page. A volume shares the page with its first
        // chapter: 卷一 and 甲 both point to 0.html.
        for (const char* entry : {"卷一 0", "甲 0", "卷二 1", "乙 1"}) {
            const QStringList words = QString(entry).split(' ');
            contents += u"<navPoint><navLabel><text>%1</text></navLabel><content src='%2.html'/></navPoint>"_qs.arg(
                words[0], words[1]);
        }
        const BookPtr book = writeEpub({"<p>一</p>", "<p>二</p>"}, "<navMap>" + contents + "</navMap>");
        await(BookOnRead::api_getChapters(book));
        // The volumes give no chapters of their own, so 乙 is at index 1 and not at 3, the place of
        // its entry. Its text has to come from 1.html all the same.
        QCOMPARE(titlesOf(book->chapters), QStringList({"甲", "乙"}));
        QCOMPARE(shownText(book, 1), "二");
    }

    // Backups and net disks bring the book alone. Other programs call its cover otherwise.
    void missingCovers()
    {
        // The second "page" is the picture itself, in the plain-text PBM format, which begins with
        // P1. The damaged one has a wrong first letter and can't be read as a picture.
        const QString page = u"<img src='1.html'/>"_qs, picture = "P1\n2 2\n1 0 0 1\n", damaged = "R1\n2 2\n1 0 0 1\n";
        const auto write = [&](const QString& cover, const QDateTime& time) {
            const BookPtr book = writeEpub({page, cover});
            await(Dbm::book().update(book->bookUrl, {store::set<&BookFields::coverUrl>(QStringLiteral("other.png"))}));
            QFile file(Folder::book().filePath(book->bookUrl));
            // ReadWrite leaves the content as it is, where WriteOnly would empty the file, and
            // setFileTime() needs an open file.
            if (!file.open(QIODevice::ReadWrite) || !file.setFileTime(time, QFileDevice::FileModificationTime))
                qFatal("can't date the book");
            await(BookOnEpub::makeMissingCovers());
            return await(Dbm::book().get(book->bookUrl))->coverUrl;
        };
        // One fixed time for the first two files makes the second look unchanged, although its
        // picture is a good one by then. A single second more makes it count as a new file.
        const QDateTime time = QDateTime::currentDateTime().addDays(-1);
        // The last check has to see a cover that was made here, not one that another test left
        // behind.
        QFile::remove(Folder::cover().filePath("novel.png"));
        QCOMPARE(write(damaged, time), "other.png");
        // The file as it was isn't opened a second time.
        QCOMPARE(write(picture, time), "other.png");
        // The cover that is found now is named after the book's file, and this name replaces
        // "other.png" in the store.
        QCOMPARE(write(picture, time.addSecs(1)), "novel.png");
        QVERIFY(Folder::cover().existsSync("novel.png"));
    }

    // An older edition, or a deleted book that was called the same, has left one.
    void coversOfOneName()
    {
        // Both rounds make a book out of a file with the same name, first with a white pixel and
        // then with a black one, as 1 is black in PBM. If the first cover stayed in use, the
        // second round would read 255 instead of 0.
        for (const int pixel : {0, 1}) {
            const BookPtr book = writeEpub({u"<img src='1.html'/>"_qs, u"P1\n1 1\n%1\n"_qs.arg(pixel)});
            await(BookOnRead::api_getChapters(book));
            QCOMPARE(qGray(QImage(Folder::cover().filePath(book->coverUrl)).pixel(0, 0)), pixel ? 0 : 255);
            await(Dbm::book().deleteAll({book->bookUrl}));
        }
    }

    void badFiles()
    {
        // A picture that somebody named a text, and an EPUB that is none.
        const BookPtr picture = writeTxt(QString::fromLatin1(QByteArrayLiteral("\x89PNG\r\n\x1a\n\0\0\xff\xfe")), "latin-1");
        // The odd file still makes a book with one chapter, and not an error.
        QCOMPARE(await(BookOnRead::api_getChapters(picture)).size(), 1);
        const QTemporaryDir folder;
        QFile file(folder.filePath("a.epub"));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write("no zip") > 0);
        file.close();
        const BookPtr epub = keep(bookFromEpub(file.fileName()), file.fileName());
        QVERIFY(await(BookOnRead::api_getChapters(epub)).isEmpty());
        // A load that fails has to reset both the mark and the task, or the book would seem to be
        // loading for ever.
        QVERIFY(!epub->chaptersLoading && !epub->chaptersTask);
        epub->origin = "a.pdf";
        QVERIFY(await(BookOnRead::api_getChapters(epub)).isEmpty());
    }

    void online()
    {
        const BookPtr book = onlineBook();
        // A new book opens on its cover.
        book->durChapterIndex = -1;
        // The load also fills in the name from the site's page, which the next check looks at.
        QCOMPARE(titlesOf(await(BookOnRead::api_getChapters(book))), QStringList({"Chapter 1", "Chapter 2"}));
        QCOMPARE(book->name, "Name");

        const ChapterPtr chapter = book->chapters[0];
        // With true as the last argument the chapter isn't fetched: the text stays empty and
        // isGain 0. The following call without it gets the text and sets isGain in the store.
        QCOMPARE(await(BookOnRead::api_getChapterContent(book, chapter, true))->showContent(), "");
        QCOMPARE(chapter->isGain, 0);
        QCOMPARE(shownText(book, 0), "First.");
        QCOMPARE(await(Dbm::chapter().get(book->bookUrl, chapter->url))->isGain, 1);
        QVERIFY(!chapter->contentLoading && !chapter->contentTask);

        // From the cache, processed by the rules of the day.
        ReplaceRule rule;
        rule.pattern = "First";
        rule.replacement = "Last";
        await(Dbm::replaceRule().add(rule));
        // From here on nothing can be fetched, so whatever is shown must come from the store.
        m_site.reset();
        const BookPtr again = await(Dbm::book().get(book->bookUrl));
        await(BookOnRead::api_getChapters(again));
        QCOMPARE(shownText(again, 0), "Last.");
        // The store holds the text twice: `content` as the site gave it and `pureContent` with the
        // rules applied. A new rule changes the second one alone.
        QCOMPARE(await(Dbm::content().get(chapter->url, book->bookUrl))->pureContent, "Last.");
        QCOMPARE(await(Dbm::content().get(chapter->url, book->bookUrl))->content, "First.");

        // Neither does a reload take the text away when the site is gone.
        FakeScreen& screen = FakeScreen::install();
        // Clearing asks for a new text, the site fails, and a toast tells so. The former text is
        // shown again, and the stored chapter still counts as cached.
        await(ChapterOnRead::clearCache(again->chapters[0]));
        QCOMPARE(shownText(again, 0), "Last.");
        QCOMPARE(screen.toasts, QStringList("! empty_message_error"));
        QCOMPARE(await(Dbm::chapter().get(book->bookUrl, chapter->url))->isGain, 1);

        // What can't be had stays empty.
        QCOMPARE(shownText(again, 1), "");
        // A failed fetch mustn't mark the chapter as cached, nor leave its mark or task standing.
        QCOMPARE(again->chapters[1]->isGain, 0);
        QVERIFY(!again->chapters[1]->contentLoading && !again->chapters[1]->contentTask);
    }

    // Made of the site's pages, it has the address that the site's source gives it: it stays, and is read by the source's rules.
    void fromPagesToTheirSource()
    {
        FakeScreen& screen = FakeScreen::install();
        // Needed for the site, the source and the address. The row that onlineBook() stored under
        // this address is replaced by `made` below.
        const QString url = onlineBook()->bookUrl;
        setContents(3);
        // No origin is given, so the web address makes it a book of pages, which the check of the
        // family confirms.
        const auto made = std::make_shared<Book>(BookFields {.bookUrl = url,
            .tocUrl = url,
            .originName = "Web",
            .name = "Name",
            .durChapterTitle = "Chapter 2",
            .durChapterIndex = 1,
            .shelf = true});
        await(Dbm::book().upsertAll({made}));
        // All three chapters are cached with the same text, so that it shows later which of them
        // was fetched anew.
        for (const char* number : {"1", "2", "3"}) {
            const QString chapter = m_site->url("/c/" + QByteArray(number));
            made->chapters += std::make_shared<Chapter>(ChapterFields {
                .url = chapter, .title = u"Chapter "_qs + number, .bookUrl = url, .index = made->chapters.size(), .isGain = 1});
            await(Dbm::content().upsert({.url = chapter, .bookUrl = url, .content = "Read as a page."}));
        }
        await(Dbm::chapter().upsertAll(made->chapters));
        await(Dbm::bookmark().add({.bookUrl = url, .bookName = "Name", .chapterIndex = 1, .chapterName = "Chapter 2"}));
        QCOMPARE(int(BookOnRead::family(*made)), int(BookFamily::web));

        // Plays the user's choice: the book as the source finds it, with the same address. Only
        // the origin tells the two apart.
        screen.result = QVariant::fromValue(std::make_shared<Book>(BookFields {.bookUrl = url, .origin = m_site->url()}));
        const BookPtr book = await(BookOnRead::changeSource(made));
        QVERIFY(book);
        // changeSource() may give the book back while its chapters are still loading; the stored
        // row is looked at after that.
        QTRY_VERIFY(!book->chaptersTask);
        const BookPtr stored = await(Dbm::book().get(url));
        QVERIFY(stored->shelf);
        QCOMPARE(int(BookOnRead::family(*stored)), int(BookFamily::source));
        // The place and the bookmark have outlasted the change from the pages to the source.
        QCOMPARE(stored->durChapterIndex, 1);
        QCOMPARE(await(Dbm::bookmark().gets(url)).size(), 1);
        // Only what is read now comes anew, if it does.
        await(BookOnRead::api_getChapters(stored));
        QCOMPARE(shownText(stored, 0), "Read as a page.");
        // The place is at index 1, so this chapter alone is read by the source's rules. The two
        // around it keep what was read as a page.
        QCOMPARE(shownText(stored, 1), "Second.");
        QCOMPARE(shownText(stored, 2), "Read as a page.");
        // Pressed again, it is there already.
        QVERIFY(!await(BookOnRead::changeSource(book)));
    }

    void reloadingAChapter()
    {
        const BookPtr book = onlineBook();
        await(BookOnRead::api_getChapters(book));
        QCOMPARE(shownText(book, 0), "First.");
        // Read first, so that the last check can see the mark go: a reload that brings another
        // text makes the chapter unread again.
        await(Dbm::chapter().read(book->chapters[0]));
        m_site->on("/c/1", Answer("<p>Mended.</p>"));
        await(ChapterOnRead::clearCache(book->chapters[0]));
        QCOMPARE(shownText(book, 0), "Mended.");
        QCOMPARE(await(Dbm::content().get(book->chapters[0]->url, book->bookUrl))->content, "Mended.");
        QCOMPARE(await(Dbm::chapter().get(book->bookUrl, book->chapters[0]->url))->isRead, 0);
    }

    // Its address becomes another chapter's while the text is on its way.
    void numberedAddresses()
    {
        const BookPtr book = onlineBook();
        await(BookOnRead::api_getChapters(book));
        // The delay of a second keeps the text on its way while the list changes.
        m_site->on("/c/2", Answer("<p>Second.</p>").after(std::chrono::seconds(1)));
        auto text = BookOnRead::api_getChapterContent(book, book->chapters[1]);
        // The notice takes /c/1, and each chapter moves on by one address: /c/2 was "Chapter 2"
        // and is "Chapter 1" now.
        m_site->on("/1",
            Answer("<h1>Name</h1><li><a href=/c/1>Notice</a></li><li><a href=/c/2>Chapter 1</a></li>"
                   "<li><a href=/c/3>Chapter 2</a></li>"));
        // Makes the last check look long past, as an update soon after another is refused.
        book->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(book));
        // Whoever waits still gets the text that was asked for. It isn't stored, though: under
        // /c/2 it would appear as the text of "Chapter 1".
        QCOMPARE(await(std::move(text))->showContent(), "Second.");
        const ChapterPtr first = await(Dbm::chapter().gets(book->bookUrl))[1];
        QCOMPARE(first->title, "Chapter 1");
        QCOMPARE(first->isGain, 0);
        QVERIFY(!await(Dbm::content().get(first->url, book->bookUrl)));
    }

    // Listeners pass over a chapter without words, but not over one that the site didn't give.
    void chaptersWithoutText()
    {
        const BookPtr book = onlineBook();
        m_site->on("/c/1", Answer("<p></p>"));
        m_site->on("/c/2", Answer::error(503, "Busy"));
        await(BookOnRead::api_getChapters(book));
        for (const ChapterPtr& chapter : book->chapters)
            await(BookOnRead::api_getChapterContent(book, chapter));
        // An empty content object says that the site answered and the chapter has no words. A null
        // one says that the text couldn't be had, so it may be tried again.
        QVERIFY(book->chapters[0]->content && book->chapters[0]->content->isEmpty());
        QVERIFY(!book->chapters[1]->content);
    }

    // A new book opens at its beginning, though the second page of contents takes its time. Without one it waits for all.
    void unfinishedContents_data()
    {
        // `first` and `second` are the two pages of contents; `shown` is what listeners get after
        // the first page. It is empty where they have to wait for the whole list.
        QTest::addColumn<QString>("first");
        QTest::addColumn<QString>("second");
        QTest::addColumn<QString>("shown");
        // The first page has 6 and 5 on top of 1, 2 and 3. They are left out at first, because a
        // reader who begins at the top would land in chapter 6.
        QTest::newRow("the newest above") << u"第六章 第五章 第一章 第二章 第三章"_qs << u"第四章 第五章 第六章"_qs
                                          << u"第一章 第二章 第三章"_qs;
        QTest::newRow("a prologue") << u"序章 第1章 第2章"_qs << u"第3章"_qs << u"序章 第1章 第2章"_qs;
        QTest::newRow("several volumes") << u"第1章 第2章 第1章(二)"_qs << u"第2章(二)"_qs << u"第1章 第2章 第1章(二)"_qs;
        // Backwards, the first page ends with chapter 3, and the beginning is still to come.
        QTest::newRow("backwards") << u"第5章 第4章 第3章"_qs << u"第2章 第1章"_qs << "";
        QTest::newRow("without numbers") << u"尾声 相遇 离别"_qs << u"重逢 尾声"_qs << "";
    }
    void unfinishedContents()
    {
        QFETCH(QString, first);
        QFETCH(QString, second);
        QFETCH(QString, shown);
        const BookPtr book = onlineBook();
        const auto links = [](const QString& titles) {
            QString page;
            // The address is made of the title's bytes in hex, so a title that stands on both
            // pages has one address and is one chapter.
            for (const QString& title : titles.split(' '))
                page += u"<li><a href='/c/%1'>%2</a></li>"_qs.arg(QString::fromLatin1(title.toUtf8().toHex()), title);
            return page.toUtf8();
        };
        m_site->on("/1", Answer(links(first) + "<a class=next href=/2>next</a>"));
        // Half a second late, so that the first page is dealt with alone.
        m_site->on("/2", Answer(links(second)).after(std::chrono::milliseconds(500)));
        auto source = *await(Dbm::bookSource().get(m_site->url()));
        source.ruleToc.nextTocUrl = ".next@href";
        await(Dbm::bookSource().upsertAll({source}));
        QStringList known;
        const Subscription listening = BookOnRead::onToc([&](const QString&) { known += titlesOf(book->chapters).join(' '); });
        await(BookOnRead::api_getChapters(book));
        // value(0) is the list at the first event, or an empty string if there was none. Where
        // nothing can be shown early, the first event already has the final list.
        QCOMPARE(known.value(0), shown.isEmpty() ? titlesOf(book->chapters).join(' ') : shown);
        QStringList all = (first + ' ' + second).split(' ');
        // The set counts a title once. In the first row there are 5 and 3 titles, 第五章 and 第六章
        // among them twice, which leaves 6 chapters.
        QCOMPARE(book->chapters.size(), QSet<QString>(all.begin(), all.end()).size());
    }

    // Some sites show the same chapters above each page. An empty page doesn't come.
    void repeatedAboveEachPage_data()
    {
        // Pages are parted by bars and chapters by blanks. A page with nothing in it answers with
        // an error. `inOrder` is the list that has to come out in the end.
        QTest::addColumn<QString>("pages");
        QTest::addColumn<QString>("inOrder");
        // 6 5 4 stands above each page. Without it the pages have 1 2 3, then 4 5, then 6.
        QTest::newRow("the newest") << u"6 5 4 1 2 3|6 5 4 4 5|6 5 4 6"_qs << u"1 2 3 4 5 6"_qs;
        QTest::newRow("the newest, backwards") << u"6 5 6 5|6 5 4 3|6 5 2 1"_qs << u"6 5 4 3 2 1"_qs;
        QTest::newRow("the first") << u"1 2 3|1 4 5|1 6"_qs << u"1 2 3 4 5 6"_qs;
        QTest::newRow("the newest once, and alone on the last page") << u"4 3 1 2 3|4"_qs << u"1 2 3 4"_qs;
        QTest::newRow("the newest, and nothing else on the last page") << u"4 3 1 2 3 4|4 3"_qs << u"1 2 3 4"_qs;
        QTest::newRow("the first, and nothing else on the last page") << u"1 2 3|1 4 5|1"_qs << u"1 2 3 4 5"_qs;
        // 7 and 6 are known from the top alone, as the page with their own places failed. Put
        // behind 4 they would hide that 5 is missing, so they are left out.
        QTest::newRow("the last page is missing") << u"7 6 1 2|7 6 3 4|"_qs << u"1 2 3 4"_qs;
        QTest::newRow("all others are missing") << u"6 5 4 1 2||"_qs << u"1 2"_qs;
    }
    void repeatedAboveEachPage()
    {
        QFETCH(QString, pages);
        QFETCH(QString, inOrder);
        const BookPtr book = onlineBook();
        auto source = *await(Dbm::bookSource().get(m_site->url()));
        source.ruleToc.nextTocUrl = ".next@href";
        await(Dbm::bookSource().upsertAll({source}));
        int number = 0;
        for (const QString& page : pages.split('|')) {
            QString html;
            for (const QString& chapter : page.split(' ', Qt::SkipEmptyParts))
                html += u"<li><a href=/c/%1>第%1章</a></li>"_qs.arg(chapter);
            const QByteArray path = '/' + QByteArray::number(++number);
            // The last page has such a link too, to an address for which no answer was set, so the
            // load must end there without losing what it has.
            html += u"<a class=next href=/%1>next</a>"_qs.arg(number + 1);
            m_site->on(path, page.isEmpty() ? Answer::error(503, "Busy") : Answer(html.toUtf8()));
        }
        const auto numbers = [&] { return titlesOf(book->chapters).join(' ').remove(u"第"_qs).remove(u"章"_qs); };
        // Whoever reads on meanwhile gets the next chapter, and not the newest one.
        {
            // Each list that listeners see has to be a beginning of the final one, so that a place
            // in it stays right. The block ends the subscription before the update further down.
            const Subscription listening = BookOnRead::onToc([&](const QString&) { QVERIFY(inOrder.startsWith(numbers())); });
            await(BookOnRead::api_getChapters(book));
        }
        QCOMPARE(numbers(), inOrder);

        // An old list has no place for the newest either.
        QString old;
        // The site shows one page now, with 8 7 6 above 1 2 3 4, and 5 is nowhere.
        for (const int chapter : {8, 7, 6, 1, 2, 3, 4})
            old += u"<li><a href=/c/%1>第%1章</a></li>"_qs.arg(chapter);
        m_site->on("/1", Answer(old.toUtf8()));
        book->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(book));
        // size() counts characters: "1 2" has 3 and "1 2 3 4" has 7, so less than 7 means fewer
        // than four chapters. Such a book grows to 1 2 3 4, without 8 7 6; a longer one keeps what
        // it has.
        QCOMPARE(numbers(), inOrder.size() < 7 ? u"1 2 3 4"_qs : inOrder);
    }

    void chaptersInTheWrongOrder()
    {
        const BookPtr book = onlineBook();
        setContents(6);
        const QStringList titles = titlesOf(await(BookOnRead::api_getChapters(book)));
        QList<ChapterPtr> chapters = book->chapters;
        // The stored order becomes 1 2 3 6 5 4, while the site still counts up.
        chapters.swapItemsAt(3, 5);
        // The order is kept in `index`, so moving the chapters in the list alone wouldn't change
        // what is stored.
        for (qsizetype i = 0; i < chapters.size(); ++i)
            chapters[i]->index = i;
        await(Dbm::chapter().replaceAll(book->bookUrl, chapters, {}));
        await(Dbm::book().read(book, 5, 0));
        // Begins with a book read back from the store, so that the stored order is what the update
        // has to mend.
        const auto upgraded = [&] {
            const BookPtr copy = await(Dbm::book().get(book->bookUrl));
            copy->lastCheckTime = 0;
            return titlesOf(await(BookOnRead::api_upgradeChapters(copy)));
        };
        QCOMPARE(upgraded(), titles);
        QCOMPARE(titlesOf(await(Dbm::chapter().gets(book->bookUrl))), titles);
        // Some sites count down now and then.
        m_site->on("/1",
            Answer("<li><a href=/c/6>Chapter 6</a></li><li><a href=/c/5>Chapter 5</a></li><li><a href=/c/4>Chapter 4"
                   "</a></li><li><a href=/c/3>Chapter 3</a></li><li><a href=/c/2>Chapter 2</a></li>"
                   "<li><a href=/c/1>Chapter 1</a></li>"));
        // The same six chapters the other way round aren't taken for a new order: the list still
        // counts from 1 to 6.
        QCOMPARE(upgraded(), titles);
    }

    // The latest chapters stand among the others until the second page has come.
    void repeatedChapters()
    {
        const BookPtr book = onlineBook();
        const auto links = [](const QByteArray& numbers) {
            QByteArray page;
            for (const QByteArray& number : numbers.split(' '))
                page += "<li><a href=/c/" + number + ">Chapter " + number + "</a></li>";
            return page;
        };
        // 5 and 4 stand behind 1 here, and have their own places on the second page, which comes
        // 300 milliseconds later.
        m_site->on("/1", Answer("<h1>Name</h1>" + links("1 5 4 2 3") + "<a class=next href=/2>next</a>"));
        m_site->on("/2", Answer(links("4 5")).after(std::chrono::milliseconds(300)));
        auto source = *await(Dbm::bookSource().get(m_site->url()));
        source.ruleToc.nextTocUrl = ".next@href";
        await(Dbm::bookSource().upsertAll({source}));

        auto loaded = share<QList<ChapterPtr>>(BookOnRead::api_getChapters(book));
        // The five chapters are known from the first page already, in its order: "Chapter 2" is at
        // index 3 for now.
        QTRY_COMPARE(book->chapters.size(), 5);
        // The reader begins with a chapter that will have another place.
        await(Dbm::book().read(book, 3, 0));
        QCOMPARE(book->durChapterTitle, "Chapter 2");
        QTRY_VERIFY(loaded.isDone());
        QCOMPARE(titlesOf(book->chapters).join(' '), "Chapter 1 Chapter 2 Chapter 3 Chapter 4 Chapter 5");
        for (qsizetype i = 0; i < 5; ++i)
            QCOMPARE(book->chapters[i]->index, i);
        // 5 and 4 have gone to the end, which moves "Chapter 2" from 3 to 1. The reader's place
        // follows the chapter and not the number, in memory and in the store.
        QCOMPARE(book->durChapterIndex, 1);
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, 1);

        // The program ended after the chapters of an older edition were removed.
        const BookPtr newer = await(Dbm::book().get(book->bookUrl));
        // Index 3 belongs to the former order, and without stored chapters there is nothing to
        // compare the new list with. The stored title "Chapter 2" still leads to 1.
        newer->durChapterIndex = 3;
        await(Dbm::chapter().remove(book->bookUrl));
        await(BookOnRead::api_getChapters(newer));
        QCOMPARE(newer->durChapterIndex, 1);
    }

    // Each volume begins anew, and the second one stands on the next page.
    void sameTitlesInEachVolume()
    {
        const BookPtr book = onlineBook();
        m_site->on("/1",
            Answer("<h1>Name</h1><li><a href=/c/1>Chapter 1</a></li><li><a href=/c/2>Chapter 2</a></li>"
                   "<a class=next href=/2>next</a>"));
        m_site->on("/2",
            Answer("<li><a href=/c/3>Chapter 1</a></li><li><a href=/c/4>Chapter 2</a></li>")
                .after(std::chrono::milliseconds(300)));
        auto source = *await(Dbm::bookSource().get(m_site->url()));
        source.ruleToc.nextTocUrl = ".next@href";
        await(Dbm::bookSource().upsertAll({source}));
        // The third of four chapters, the first one of the second volume. The first page ends at
        // index 1 and has a "Chapter 1" at 0, so a place corrected too early would jump back to
        // the first volume.
        book->durChapterIndex = 2;
        book->durChapterTitle = "Chapter 1";
        await(Dbm::book().upgrade(book));
        await(BookOnRead::api_getChapters(book));
        QCOMPARE(book->chapters.size(), 4);
        QCOMPARE(book->durChapterIndex, 2);
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, 2);

        // The site gives the first one another title.
        await(Dbm::book().read(book, 0, 0, BookProps::Place {.chapterUrl = book->chapters[0]->url}));
        // The title "Chapter 1" now stands at index 2 alone. The place was stored with the
        // chapter's address /c/1, and that keeps the reader at 0.
        m_site->on("/1",
            Answer("<h1>Name</h1><li><a href=/c/1>Chapter 1: Rain</a></li><li><a href=/c/2>Chapter 2</a></li>"
                   "<li><a href=/c/3>Chapter 1</a></li><li><a href=/c/4>Chapter 2</a></li><li><a href=/c/5>Chapter 3</a></li>"));
        book->lastCheckTime = 0;
        QCOMPARE(await(BookOnRead::api_upgradeChapters(book)).size(), 5);
        const BookPtr opened = await(Dbm::book().get(book->bookUrl));
        QCOMPARE(await(BookOnRead::api_getChapters(opened)).first()->title, "Chapter 1: Rain");
        QCOMPARE(opened->durChapterIndex, 0);
    }

    // A prologue that comes later moves all others.
    void listenersStayInTheirChapter()
    {
        const BookPtr book = onlineBook();
        await(BookOnRead::api_getChapters(book));
        // Index 1 is "Chapter 2". The prologue moves it to 2, and the record has to move along
        // while the progress within the chapter stays at 0.25.
        await(Dbm::speechRecord().record(book->bookUrl, "Name", 1, 1000, 0.25));
        m_site->on("/1",
            Answer("<h1>Name</h1><li><a href=/c/0>Prologue</a></li><li><a href=/c/1>Chapter 1</a></li>"
                   "<li><a href=/c/2>Chapter 2</a></li>"));
        book->lastCheckTime = 0;
        QCOMPARE(await(BookOnRead::api_upgradeChapters(book)).size(), 3);
        const auto record = await(Dbm::speechRecord().get(book->bookUrl));
        QCOMPARE(record->chapterIdx, 2);
        QCOMPARE(record->progress, 0.25);
    }

    // Whom a chapter keeps waiting that its source doesn't give gets the text of its page, if that is one.
    void textOfThePage()
    {
        const BookPtr book = onlineBook();
        // A page with the heading in title and h1, and links to the chapters before and after. It
        // has no paragraph tags, so the source's rule "p@text" finds nothing in it.
        const auto page = [](const QString& heading, const QString& text) {
            return Answer(u"<title>%1</title><h1>%1</h1><div id=content>%2</div><a href=1>上一章</a><a href=3>下一章</a>"_qs
                    .arg(heading, text)
                    .toUtf8());
        };
        QString story;
        for (int i = 1; i <= 20; ++i)
            story += u"他推开第%1扇门，院子里一个人也没有。<br>"_qs.arg(i);
        await(BookOnRead::api_getChapters(book));
        const ChapterPtr chapter = book->chapters[1];
        // Tries the source first, which fails, and then the page itself. It gives the chapter's
        // text, which stays empty if the page isn't taken.
        const auto tried = [&](const Answer& answer) {
            m_site->on("/c/2", answer);
            await(BookOnRead::api_getChapterContent(book, chapter));
            await(BookOnRead::api_tryWeb(book, chapter));
            return chapter->showContent();
        };
        // The story is a good one, but the heading speaks of signing in and not of this chapter,
        // so the page isn't taken.
        QCOMPARE(tried(page(u"用户登录"_qs, story)), QString());
        // Here the heading is right, and the text merely says, twenty times over, that the chapter
        // has to be paid for.
        QCOMPARE(tried(page("Chapter 2", u"抱歉，本章为付费章节。"_qs.repeated(20))), QString());
        PrefsReadControl::tryWeb.set(false);
        QCOMPARE(tried(page("Chapter 2", story)), QString());
        // Switched on again at once, as the last case needs it and the preference outlasts the
        // test.
        PrefsReadControl::tryWeb.set(true);
        // Caching goes by the source alone: the site still answers with the story, yet the chapter
        // counts as missing.
        QCOMPARE(await(BookOnRead::api_cacheChapter(book, chapter)), BookOnRead::Cached::missing);
        // Words about signing in at the end of a real text don't spoil it, and they aren't cut off
        // either.
        const QString shown = tried(page("Chapter 2", story + u"登录后继续阅读本章"_qs));
        QVERIFY(shown.startsWith(u"他推开第1扇门") && shown.endsWith(u"登录后继续阅读本章"));
        QVERIFY(await(Dbm::content().get(chapter->url, chapter->bookUrl)));
    }

    void refusals_data()
    {
        // `isAll` says that the text is nothing but a refusal, `isLast` that it ends with one. The
        // first row shows that a text which is a refusal altogether is both.
        QTest::addColumn<QString>("text");
        QTest::addColumn<bool>("isAll");
        QTest::addColumn<bool>("isLast");
        const auto says
            = [](const char* text, bool isAll, bool isLast) { QTest::newRow(text) << QString(text) << isAll << isLast; };
        says("抱歉，本章为付费章节。請登錄後繼續閱讀！", true, true);
        says("温馨提示：\n访问过于频繁！请稍后再试。", true, true);
        says("他推开了门……\n（剩余内容需要购买后阅读）", false, true);
        // An ordinary sentence of a story that looks like a refusal counts as one here.
        // afterSigningIn() shows that a chapter with such an ending doesn't lose its text.
        says("“走吧。”\n购买本章地图，需要一百金币。", false, true);
        // A refusal at the beginning with the story after it is neither of the two.
        says("请登录后继续阅读。\n屏幕暗了下去，他合上电脑。", false, false);
        says("感谢订阅，祝大家阅读愉快！", false, false);
        says("-----", false, false);
    }
    void refusals()
    {
        QFETCH(QString, text);
        QTEST(RefusedText::isAll(text), "isAll");
        QTEST(RefusedText::isLast(text), "isLast");
    }

    // A chapter that ends with such words is asked for once after each time. The old text stays until a new one is there.
    void afterSigningIn()
    {
        const FakeScreen& screen = FakeScreen::install();
        const BookPtr book = onlineBook();
        await(BookOnRead::api_getChapters(book));
        const auto answer = [&](const QString& text) { m_site->on("/c/2", Answer(("<p>" + text + "</p>").toUtf8())); };
        // Reads through a new object made of the chapter's fields. What it gives comes from the
        // store or the site, not from a text that the book's own chapter still holds.
        const auto read = [&] {
            const auto chapter = std::make_shared<Chapter>(ChapterFields(*book->chapters[1]));
            return await(BookOnRead::api_getChapterContent(book, chapter))->showContent();
        };
        const QString beginning = u"他推开了门。登录后继续阅读本章"_qs, whole = u"他推开了门，走进院子。"_qs;
        answer(u"请先登录！"_qs);
        // A text that is nothing but a refusal isn't kept, so the chapter stays without one.
        QCOMPARE(await(BookOnRead::api_cacheChapter(book, book->chapters[1])), BookOnRead::Cached::missing);
        QCOMPARE(read(), QString());
        answer(beginning);
        // This one ends with a refusal but has a part of the story, and so it is shown and stored.
        QCOMPARE(read(), beginning);
        answer(whole);
        // The site has the whole text now, but nobody has signed in since, so the stored beginning
        // is shown.
        QCOMPARE(read(), beginning);

        // Without an answer the site counts as not asked.
        RefusedText::noteSignIn(book->origin);
        // The error doesn't use up the request that the noted sign-in allows.
        m_site->on("/c/2", Answer::error(500, "Broken"));
        QCOMPARE(read(), beginning);
        // The site answers now, with a refusal. That was the one request: the old beginning stays,
        // and the whole text, which the site has right after it, isn't asked for.
        answer(u"请先登录！"_qs);
        QCOMPARE(read(), beginning);
        answer(whole);
        QCOMPARE(read(), beginning);
        QCOMPARE(screen.toasts, QStringList());

        RefusedText::noteSignIn(book->origin);
        // A new sign-in puts the chapter on the list again, as its stored text still ends with a
        // refusal. Once the whole text is stored, the list is empty.
        QCOMPARE(await(RefusedText::chaptersToAsk(*book)), QSet<QString> {book->chapters[1]->url});
        QCOMPARE(await(BookOnRead::api_cacheChapter(book, book->chapters[1])), BookOnRead::Cached::now);
        QCOMPARE(read(), whole);
        QCOMPARE(await(RefusedText::chaptersToAsk(*book)), QSet<QString>());

        // One that ends so by itself stays when the site shows only its beginning.
        const QString ending = whole + u"购买本章地图，需要一百金币。"_qs;
        // Unlike read(), this clears the cache first, so the site is asked without a sign-in.
        const auto reload = [&] {
            await(ChapterOnRead::clearCache(book->chapters[1]));
            return await(BookOnRead::api_getChapterContent(book, book->chapters[1]))->showContent();
        };
        answer(ending);
        QCOMPARE(reload(), ending);
        answer(beginning);
        // The new text begins like the stored one and breaks off, so the longer one stays.
        QCOMPARE(reload(), ending);
        RefusedText::noteSignIn(book->origin);
        QCOMPARE(read(), ending);
        RefusedText::noteSignIn(book->origin);
        // The result is `now` although the stored text remains, as the next check shows.
        QCOMPARE(await(BookOnRead::api_cacheChapter(book, book->chapters[1])), BookOnRead::Cached::now);
        QCOMPARE(read(), ending);
        // Another text is a correction, though it may begin alike.
        const QString corrected = u"他推开了门，走进花园。登录后继续阅读本章"_qs;
        // It has a garden where the stored text has a courtyard, so it isn't just a shorter form
        // of it. It replaces the old text, even though it ends with a refusal.
        answer(corrected);
        QCOMPARE(reload(), corrected);
        QCOMPARE(screen.toasts, QStringList());
    }

    void preloading()
    {
        const BookPtr book = onlineBook();
        await(BookOnRead::api_getChapters(book));
        // Its texts were cleared since it was read.
        await(Dbm::chapter().read(book->chapters[1]));
        // Loads the chapter at the given index and the one after it.
        await(BookOnRead::preloadAt(book, 0));
        QCOMPARE(book->chapters[0]->showContent(), "First.");
        QCOMPARE(book->chapters[1]->showContent(), "Second.");
        // There was no old text to compare with, so fetching this one doesn't make the chapter
        // unread, unlike in reloadingAChapter().
        QCOMPARE(await(Dbm::chapter().get(book->bookUrl, book->chapters[1]->url))->isRead, 1);
    }

    void refreshing()
    {
        const BookPtr book = onlineBook();
        await(BookOnRead::api_getChapters(book));
        await(Dbm::chapter().read(book->chapters[0]));
        // Lets the site show `count` chapters and gives the length of the list after an update.
        // `checkedAt` is the time of the last check: 0 is long ago, and a time hours ahead mustn't
        // hold the update off until then.
        const auto upgraded = [&](int count, const BookPtr& book, qint64 checkedAt = 0) {
            setContents(count);
            book->lastCheckTime = checkedAt;
            return await(BookOnRead::api_upgradeChapters(book)).size();
        };
        // The site shows one chapter where two are known, and a shorter list takes none away.
        QCOMPARE(upgraded(1, book), 2);
        QCOMPARE(await(Dbm::chapter().gets(book->bookUrl)).size(), 2);
        // The clock was wrong at the last check.
        QCOMPARE(upgraded(3, book, QDateTime::currentMSecsSinceEpoch() + 8 * 3'600'000), 3);
        QCOMPARE(await(Dbm::chapter().gets(book->bookUrl))[0]->isRead, 1);
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->latestChapterTitle, "Chapter 3");

        // Not again within two minutes, though it seems to take its time.
        FakeScreen& screen = FakeScreen::install();
        setContents(4);
        // The book has been checked just now. The toast is there as soon as the call returns,
        // while its end is waited for at the bottom of the test.
        const auto early = share<QList<ChapterPtr>>(BookOnRead::api_upgradeChapters(book, true));
        QCOMPARE(screen.toasts, QStringList("shelf_updateLimit"));

        // Nor when it is complete, or without its source.
        const BookPtr complete = await(Dbm::book().get(book->bookUrl));
        await(BookOnRead::api_getChapters(complete));
        complete->canUpdate = 0;
        QCOMPARE(upgraded(5, complete), 3);
        complete->canUpdate = 1;
        // The source could come from the loaded object, from the text kept in the book, or from
        // the store. The three are emptied, so that the update really has none.
        complete->source.reset();
        complete->bookSource.clear();
        await(Dbm::bookSource().remove(m_site->url()));
        QCOMPARE(upgraded(5, complete), 3);

        QTRY_VERIFY(early.isDone());
        // The site had a fourth chapter when the refused update was asked for; the book still has
        // three.
        QCOMPARE(book->chapters.size(), 3);
        QVERIFY(!book->chaptersLoading);
    }

    // A load that ends before the last page has come leaves nothing but what its reader did meanwhile, and the first one what the
    // site tells of the book.
    void endedLoads()
    {
        const BookPtr book = onlineBook();
        auto source = *await(Dbm::bookSource().get(m_site->url()));
        source.ruleBookInfo.author = "h2@text";
        source.ruleToc.nextTocUrl = ".next@href";
        await(Dbm::bookSource().upsertAll({source}));
        const QByteArray details = "<h1>Name</h1><h2>Author</h2>", next = "<a class=next href=/2>next</a>";
        const QByteArray chapters = "<li><a href=/c/1>Chapter 1</a></li><li><a href=/c/2>Chapter 2</a></li>";
        // Twenty seconds are longer than the QTRY checks wait, so the load is still under way when
        // it is ended.
        m_site->on("/2", Answer(chapters).after(std::chrono::seconds(20)));

        m_site->on("/1", Answer(details + chapters + next));
        // Gives the book a new token for the load that follows. The second call replaces that
        // token and cancels the old one, which ends the load.
        BookOnRead::resetNetwork(*book);
        const auto first = share<QList<ChapterPtr>>(BookOnRead::api_getChapters(book));
        QTRY_COMPARE(book->chapters.size(), 2);
        BookOnRead::resetNetwork(*book);
        QTRY_VERIFY(first.isDone());
        // The chapters of the first page were visible for a while and go again, as a list without
        // its end mustn't pass for the whole one. Name and author stay.
        QVERIFY(book->chapters.isEmpty());
        QCOMPARE(book->name + ' ' + book->author, "Name Author");
        m_site->on("/1", Answer(details + chapters));
        QCOMPARE(await(BookOnRead::api_getChapters(book)).size(), 2);

        m_site->on("/1", Answer("<h1>Busy</h1><h2>Nobody</h2><li><a href=/c/0>Preface</a></li>" + chapters + next));
        book->lastCheckTime = 0;
        // The first load has asked for this page already, so what counts is one more request than
        // before.
        const int asked = m_site->count("/2");
        const auto second = share<QList<ChapterPtr>>(BookOnRead::api_upgradeChapters(book));
        QTRY_COMPARE(m_site->count("/2"), asked + 1);
        // The first page of the update has been read by now, but its "Busy" and "Nobody" mustn't
        // show before the load is complete.
        QCOMPARE(book->name + ' ' + book->author, "Name Author");
        // The new name and the place are set while the update runs. Ending it has to undo the
        // preface and leave these two alone.
        await(Dbm::book().rename(book, "Mine"));
        await(Dbm::book().read(book, 1, 0));
        BookOnRead::cancelNetwork(*book);
        QTRY_VERIFY(second.isDone());
        QCOMPARE(titlesOf(book->chapters), QStringList({"Chapter 1", "Chapter 2"}));
        QCOMPARE(book->name + ' ' + book->author, "Mine Author");
        // The former name stays known next to the one that the reader chose.
        QCOMPARE(BookNames::all(*book), QStringList({"Mine", "Name"}));
        QCOMPARE(book->durChapterIndex, 1);
        QTRY_COMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, 1);
    }

    // What doesn't begin with the first chapter shows once all is there. A place that half of the list doesn't reach waits for
    // the rest.
    void listsInParts()
    {
        const BookPtr book = onlineBook();
        await(BookOnRead::api_getChapters(book));
        // The list ends at index 1, and the title would fit index 0. The place still isn't moved
        // there, as the list may simply be too short.
        book->durChapterIndex = 40;
        book->durChapterTitle = "Chapter 1";
        book->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(book));
        QCOMPARE(book->durChapterIndex, 40);

        auto source = *await(Dbm::bookSource().get(m_site->url()));
        source.ruleToc.nextTocUrl = ".next@href";
        // This book brings its source along as text, with the rule for further pages; the stored
        // source has no such rule.
        const auto other = std::make_shared<Book>(
            BookFields {.bookUrl = m_site->url("/p1"), .origin = m_site->url(), .bookSource = source.toString()});
        m_site->on("/p1", Answer("<li><a href=/c/2>Chapter 2</a></li><a class=next href=/p2>next</a>"));
        m_site->on("/p2", Answer("<li><a href=/c/1>Chapter 1</a></li><a class=next href=/p3>next</a>"));
        m_site->on("/p3", Answer("<li><a href=/c/3>Chapter 3</a></li>").after(std::chrono::seconds(20)));
        BookOnRead::resetNetwork(*other);
        const auto load = share<QList<ChapterPtr>>(BookOnRead::api_getChapters(other));
        // Once the third page is asked for, the first two have been read. They begin with "Chapter
        // 2", so nothing of them may show yet.
        QTRY_COMPARE(m_site->count("/p3"), 1);
        BookOnRead::cancelNetwork(*other);
        QTRY_VERIFY(load.isDone());
        QVERIFY(other->chapters.isEmpty());
    }

    // What somebody has cached and read stays when the site gives its chapters other addresses, or shows something else.
    void sitesThatMove()
    {
        const BookPtr book = onlineBook();
        // A book that was never opened keeps the name under which it was found.
        const auto found
            = std::make_shared<Book>(BookFields {.bookUrl = m_site->url("/2"), .origin = m_site->url(), .name = "Found"});
        await(Dbm::book().add(found));
        // The source's rules fit this page as well: they would take "Busy" for the book's name and
        // the link for a chapter.
        m_site->on("/2", Answer("<h1>Busy</h1><li><a href=/login>Sign in</a></li>"));
        await(BookOnRead::api_getChapters(found));
        QCOMPARE(await(Dbm::book().get(found->bookUrl))->name, "Found");
        // Unless that was the book's own name with some words more.
        const auto longer = std::make_shared<Book>(
            BookFields {.bookUrl = m_site->url("/3"), .origin = m_site->url(), .name = u"诡秘之主全文阅读"_qs});
        await(Dbm::book().add(longer));
        // The stored name is this one with four more characters behind it, so here the heading
        // does replace it.
        m_site->on("/3", Answer("<h1>诡秘之主</h1><li><a href=/c/1>第1章</a></li>"));
        await(BookOnRead::api_getChapters(longer));
        QCOMPARE(await(Dbm::book().get(longer->bookUrl))->name, u"诡秘之主"_qs);

        setContents(4);
        m_site->on("/c/3", Answer("<p>Third.</p>"));
        m_site->on("/c/4", Answer("<p>Fourth.</p>"));
        await(BookOnRead::api_getChapters(book));
        // Fetches the four texts, so that the whole book is cached before the site changes.
        for (int i = 0; i < 4; ++i)
            shownText(book, i);
        await(Dbm::chapter().read(book->chapters[1]));
        await(Dbm::book().read(book, 2, 0));
        // Shows the page to a book read back from the store and returns that book, so that memory
        // and store can both be checked.
        const auto upgraded = [&](const QByteArray& page) {
            m_site->on("/1", Answer(page));
            const BookPtr copy = await(Dbm::book().get(book->bookUrl));
            copy->lastCheckTime = 0;
            await(BookOnRead::api_upgradeChapters(copy));
            return copy;
        };

        QByteArray menu;
        // Nine links are more than the four known chapters, so the length of a list alone can't
        // make it count.
        for (int i = 0; i < 9; ++i)
            menu += "<li><a href=/menu/" + QByteArray::number(i) + ">Books " + QByteArray::number(i) + "</a></li>";
        for (const QByteArray page : {"<h1>Busy</h1><li><a href=/login>Sign in</a></li>", "<h1>Busy</h1>", menu.constData()}) {
            const BookPtr copy = upgraded(page);
            QCOMPARE(copy->name, "Name");
            QCOMPARE(titlesOf(copy->chapters), titlesOf(book->chapters));
            // A page that isn't taken doesn't count as a check, so the next update isn't held off.
            QCOMPARE(copy->lastCheckTime, 0);
            QCOMPARE(await(Dbm::book().get(book->bookUrl))->name, "Name");
        }

        // Titles are all that ties the old chapters to the new addresses. The preface moves them
        // by one: the place goes from 2 to 3, and the read "Chapter 2" from 1 to 2.
        upgraded(
            "<h1>Name</h1><li><a href=/new/0>Preface</a></li><li><a href=/new/1>Chapter 1</a></li><li><a href=/new/2>Chapter 2"
            "</a></li><li><a href=/new/3>Chapter 3</a></li><li><a href=/new/4>Chapter 4</a></li>");
        // Without the site the texts below can only be the cached ones, found under the new
        // addresses.
        m_site.reset();
        const BookPtr moved = await(Dbm::book().get(book->bookUrl));
        await(BookOnRead::api_getChapters(moved));
        QCOMPARE(moved->chapters.size(), 5);
        QCOMPARE(moved->durChapterIndex, 3);
        QCOMPARE(moved->chapters[2]->isRead, 1);
        QCOMPARE(shownText(moved, 1), "First.");
        QCOMPARE(shownText(moved, 3), "Third.");
        // Somebody who had all chapters keeps them, though a new one is missing.
        const auto note = await(Dbm::contentDatabase()->run(
            [url = book->bookUrl](store::Connection& c) { return ChapterContentDbm::noteOf(c, url); }));
        QVERIFY(note && note->isKept);
    }

    // All chapters have new addresses: the site writes their titles otherwise besides, or another novel stands there.
    void otherAddressesAndTitles_data()
    {
        // `first` is the title of the first chapter after the update. It has the new spelling if
        // the site's list was taken, and the old one if that was refused.
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("titles");
        QTest::addColumn<QString>("first");
        QTest::newRow("the same novel") << "Name"
                                        << u"第一章：夜雨|第二章：归人|第三章：旧灯|第四章：风起|第五章：云涌|"
                                           "第六章：渡口|上架感言|第七章：长街"_qs
                                        << u"第一章：夜雨"_qs;
        // The numbers are the same as in the old list, but the words after them aren't, so this is
        // another novel, and the stored chapters stay.
        QTest::newRow("another one") << "Other"
                                     << u"第1章 山门|第2章 入门|第3章 丹炉|第4章 比试|第5章 下山|第6章 故人|第7章 剑"_qs
                                     << u"第1章 夜雨"_qs;
        // 上架感言, an author's note that many novels have, is in both lists. One such title mustn't
        // make them the same book.
        QTest::newRow("with a title that many have")
            << "Other" << u"第1章 山门|第2章 入门|第3章 丹炉|第4章 比试|第5章 下山|第6章 故人|上架感言"_qs << u"第1章 夜雨"_qs;
    }
    void otherAddressesAndTitles()
    {
        QFETCH(QString, name);
        QFETCH(QString, titles);
        QFETCH(QString, first);
        const BookPtr book = onlineBook();
        // The address is the folder and the title in hex, so another folder gives each chapter a
        // new address, while a title that occurs twice on a page stays one chapter.
        const auto answer = [&](const QString& name, const QString& folder, const QString& titles) {
            QString page = "<h1>" + name + "</h1>";
            for (const QString& title : titles.split('|'))
                page += u"<li><a href=%1/%2>%3</a></li>"_qs.arg(folder, QString::fromLatin1(title.toUtf8().toHex()), title);
            m_site->on("/1", Answer(page.toUtf8()));
        };
        answer("Name", "/old", u"第1章 夜雨|第2章 归人|第3章 旧灯|第4章 风起|第5章 云涌|第6章 渡口|上架感言"_qs);
        await(BookOnRead::api_getChapters(book));
        // The reader's own name differs from the site's, so the "Name" on the page can be
        // recognised only as a former name of the book.
        await(Dbm::book().rename(book, "Mine"));
        for (int i = 0; i < 3; ++i)
            await(Dbm::chapter().read(book->chapters[i]));
        await(Dbm::book().read(book, 3, 0));

        answer(name, "/new", titles);
        const BookPtr copy = await(Dbm::book().get(book->bookUrl));
        copy->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(copy));
        const auto chapters = await(Dbm::chapter().gets(book->bookUrl));
        QCOMPARE(chapters.first()->title, first);
        // Three marks in either case: carried over to the new chapters, or left on the old ones.
        QCOMPARE(std::ranges::count(chapters, 1, &Chapter::isRead), 3);

        // Once more, with the newest one on top, and a notice before the chapter where somebody is. Then that is gone again.
        const QString rest = u"第2章·归人|第3章·旧灯|第4章·风起|第5章·云涌|第6章·渡口|上架感言|第7章·长街|第8章·雪落"_qs;
        // The first round has a notice in front, the second one hasn't. Chapter 8 stands on top
        // and at the end both times, and counts once.
        for (const QString& notice : {u"请假条|"_qs, QString()}) {
            const QString folder = notice.isEmpty() ? "/newest" : "/newer";
            answer("Name", folder, u"第8章·雪落|第1章·夜雨|"_qs + notice + rest);
            copy->lastCheckTime = 0;
            await(BookOnRead::api_upgradeChapters(copy));
            // The new address shows that this list was taken, also in the rows where the one
            // before was refused.
            QVERIFY(copy->chapters.first()->url.startsWith(m_site->url(folder)));
            QCOMPARE(copy->chapters[copy->durChapterIndex]->title, u"第4章·风起"_qs);
        }

        // A list that has lost a chapter takes none away.
        answer("Name", "/half", u"第8章·雪落|第1章·夜雨|"_qs + QString(rest).remove(u"|第7章·长街|第8章·雪落"_qs));
        copy->lastCheckTime = 0;
        await(BookOnRead::api_upgradeChapters(copy));
        // The nine are chapters 1 to 8 and the author's note. The page has eight of them, without
        // chapter 7, and the store keeps the ninth.
        QCOMPARE(await(Dbm::chapter().gets(book->bookUrl)).size(), 9);
    }

    // Nor are they lost where the titles are numbers alone, and the site adds a word to the book's name.
    void numbersWrittenOtherwise()
    {
        const BookPtr book = onlineBook();
        // Updates without loading first, so the first use below also shows that an update fills an
        // empty book.
        const auto loaded = [&](const BookPtr& book, const QString& name, const QString& folder, const QString& titles) {
            QString page = "<h1>" + name + "</h1>";
            for (const QString& title : titles.split(' '))
                page += u"<li><a href=%1/%2>%3</a></li>"_qs.arg(folder, QString::fromLatin1(title.toUtf8().toHex()), title);
            m_site->on("/1", Answer(page.toUtf8()));
            book->lastCheckTime = 0;
            await(BookOnRead::api_upgradeChapters(book));
        };
        loaded(book, "Name", "/old", u"第1章 第2章 第3章 第4章"_qs);
        for (int i = 0; i < 3; ++i)
            await(Dbm::chapter().read(book->chapters[i]));
        await(Dbm::book().read(book, 3, 0));
        const BookPtr copy = await(Dbm::book().get(book->bookUrl));
        // The numbers change from figures to Chinese numerals, and the notice at index 1 moves
        // those behind it: the place at chapter 4 goes from 3 to 4, and the three read marks go
        // with their chapters.
        loaded(copy, "Name (revised)", "/new", u"第一章 请假条 第二章 第三章 第四章"_qs);
        QCOMPARE(copy->chapters.size(), 5);
        QCOMPARE(std::ranges::count(copy->chapters, 1, &Chapter::isRead), 3);
        QCOMPARE(copy->durChapterIndex, 4);
    }

    void calibration()
    {
        const BookPtr book = onlineBook();
        // Set before the chapters are there, so the load itself has to find the place by the
        // title.
        book->durChapterTitle = "Chapter 2";
        await(BookOnRead::api_getChapters(book));
        QCOMPARE(book->durChapterIndex, 1);
        // No chapter is called so, and the place stays where it is.
        book->durChapterTitle = "Chapter 9";
        BookOnRead::calibrate(*book);
        QCOMPARE(book->durChapterIndex, 1);

        // The author has given the chapter another name, and each volume counts from 1.
        book->chapters.clear();
        for (const QString& title : {u"第1章 夜雨"_qs, u"第2章 归人"_qs, u"第3章 旧灯"_qs, u"第1章 风起"_qs, u"第2章 云涌"_qs})
            book->chapters += std::make_shared<Chapter>(ChapterFields {.title = title});
        book->durChapterIndex = 4;
        // No chapter has this title, and the number 2 occurs at 1 and at 4. The place has to stay
        // in the second volume and not fall back to the first.
        book->durChapterTitle = u"第2章 渡口"_qs;
        BookOnRead::calibrate(*book);
        QCOMPARE(book->durChapterIndex, 4);
    }

    void network()
    {
        // Without a token there is nothing to cancel, and cancelling doesn't make one.
        Book book;
        BookOnRead::cancelNetwork(book);
        QVERIFY(!book.cancelToken);
        BookOnRead::resetNetwork(book);
        // A copy shares its state with the book's token. It still shows the cancelling after
        // resetNetwork() has put a new token into the book.
        const CancelToken token = *book.cancelToken;
        BookOnRead::resetNetwork(book);
        QVERIFY(token.isCancelled() && !book.cancelToken->isCancelled());
    }
};

// No GUI application is needed: the screen is a fake, and QImage works without one.
QTEST_GUILESS_MAIN(BookOnReadTest)
#include "book_on_read_test.moc"

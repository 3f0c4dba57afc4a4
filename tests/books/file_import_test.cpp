/*
 * Hands files of many kinds to FileImport::dealFiles() and checks the counts that it returns, the
 * toasts and questions on a fake screen, and what the database and the library's folders hold
 * afterwards. init() empties the library and makes a new folder for the source files before each
 * slot and each data row. Text books are cut into chapters after the import has returned, so tests
 * that need chapters or texts first wait for them with waitForChapters() or one of the QTRY
 * macros. Many tests import the same name again with other content, to see whether a book is
 * known, replaced or put beside the old one.
 */
#include "base/archive.h"
#include "base/charset.h"
#include "books/book_on_read.h"
#include "books/book_services.h"
#include "books/book_utils.h"
#include "books/file_chapters.h"
#include "books/import/file_import.h"
#include "books/import/json_import.h"
#include "books/import/local_book_import.h"
#include "books/stored_book_props.h"
#include "model/book_props.h"
#include "source_dir.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/book_source_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"
#include "store/replace_rule_dbm.h"
#include "store/speech_record_dbm.h"
#include "store/tts_provider_dbm.h"
#include "store/tts_voice_dbm.h"
#include "store/txt_toc_rule_dbm.h"
#include "support/fake_screen.h"
#include "support/pulse.h"
#include "support/work_timer.h"

#include <QProcess>
#include <QTest>

using namespace reader;

namespace {

// One part for each result, in the order in which they came, such as "book 1, book 1" for two
// books. No results give an empty string, which the tests read as "nothing came in".
QString counts(const QList<ImportResult>& results)
{
    QStringList texts;
    for (const ImportResult& result : results)
        texts += enumName(result.type) + ' ' + QString::number(result.count);
    return texts.join(", ");
}

// Single quotes stand for double ones.
QByteArray json(QByteArray text) { return text.replace('\'', '"'); }

// `added` makes another edition of it.
QByteArray novel(const QString& word, int chapters = 3, const QString& added = {})
{
    // Each chapter has a title, eight lines and then `added`, or an empty line without it. Novels
    // with different words have the same chapter titles, so titles alone can't tell them apart.
    // The bytes are GB18030 and not UTF-8, so the import has to find out the encoding.
    QString text;
    for (int i = 1; i <= chapters; ++i) {
        text += u"第%1章 标题\r\n"_qs.arg(i);
        for (int line = 1; line <= 8; ++line)
            text += u"　　%1正文很长，第%2章写到了第%3段。\r\n"_qs.arg(word).arg(i).arg(line);
        text += added + u"\r\n"_qs;
    }
    return charset::encode(text, "gb18030");
}

// Presses "Cancel" when some of the files are in.
class CancellingScreen : public FakeScreen {
public:
    std::shared_ptr<void> busy(const QString&, std::optional<CancelToken> cancel) override
    {
        // Kept for showProgress(), which has no token of its own. busy() must therefore have been
        // called with one before any progress is shown.
        m_cancel = cancel;
        return nullptr;
    }
    void showProgress(const QString&, double progress) override
    {
        if (progress > 0.2)
            m_cancel->cancel();
    }

private:
    std::optional<CancelToken> m_cancel;
};

// The weight is there to be dropped: oneBadEntryAmongMany() expects 0 in the library.
const QByteArray kSource = json("{'bookSourceUrl': 'https://a.example', 'bookSourceName': 'A', 'weight': 5}");

}

class FileImportTest : public QObject {
    Q_OBJECT

    FakeScreen* m_screen = nullptr;
    // Owned by a pointer so that init() can put a new folder in its place. The old one goes with
    // its files at that moment.
    std::unique_ptr<QTemporaryDir> m_folder;

    // Makes the folders in the name as well, so "a/x.txt" and "b/x.txt" can be two files of one
    // name. A second call with the same name replaces the content.
    QString write(const QString& name, const QByteArray& content)
    {
        const QString path = m_folder->filePath(name);
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
            qFatal("can't write a file to import");
        return path;
    }
    // A file that can't be opened gives the same empty bytes as an empty one.
    static QByteArray contentOf(const QString& path)
    {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    // Null when there is no book and also when there are several, so QVERIFY(only()) checks that
    // there is exactly one.
    BookPtr only()
    {
        const auto books = await(Dbm::book().gets());
        return books.size() == 1 ? books.first() : nullptr;
    }
    // Asks until the library has texts of the book. When the time runs out the test counts as
    // failed, but QTRY_VERIFY returns from this helper alone, and the slot goes on.
    void waitForChapters(const QString& bookUrl) { QTRY_VERIFY(!await(Dbm::content().getGains(bookUrl)).isEmpty()); }

private slots:
    void initTestCase()
    {
        openLibrary();
        BookUtils::setup();
        // The pointer owns nothing. Whoever sets another shared screen has to set it anew, as
        // cancelled() does.
        m_screen = &FakeScreen::install();
    }
    void init()
    {
        // The database starts empty, but files that earlier tests have put into the library's
        // folders may still lie there. Names that a test looks for in them should be its own.
        emptyLibrary();
        m_folder = std::make_unique<QTemporaryDir>();
        m_screen->toasts.clear();
        m_screen->questions.clear();
        // backup() sets a function that refers to one of its local variables. It must be gone
        // before the next test could call it.
        BookServices::restoreZipFile = {};
    }

    void kinds_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QString>("result");
        QTest::newRow("source") << "a.json" << kSource << "source 1";
        // An ending in capitals, and a text file whose content is a list: what is in it decides.
        QTest::newRow("sources in a text file") << "a.TXT" << "[" + kSource + "]" << "source 1";
        QTest::newRow("rule") << "r.json" << json("[{'pattern': 'a', 'replacement': 'b', 'isEnabled': true}]") << "rule 1";
        // Has the fields of a voice and those of a rule for roles. The address makes it a voice.
        QTest::newRow("voice before role rule")
            << "v.json" << json("{'name': 'v', 'url': 'u', 'regex': 'r', 'activate': true}") << "tts 1";
        QTest::newRow("contents rules") << "t.json" << json("[{'name': 't', 'rule': '^第'}]") << "txtTocRule 1";
        // The field is there but null, and that doesn't make a book.
        QTest::newRow("no author") << "b.json" << json("[{'bookUrl': 'u', 'tocUrl': 't', 'author': null}]") << "";
        QTest::newRow("nothing known") << "x.json" << json("{'a': 1}") << "";
        QTest::newRow("broken") << "x.json" << json("[{'bookSourceUrl': ") << "";
        // The blank and the exclamation mark each become an underscore in the stored name, which
        // kinds() looks for.
        QTest::newRow("font") << "My Font!.ttf" << QByteArray("font") << "font 1";
        QTest::newRow("unknown kind") << "a.pdf" << QByteArray("%PDF-1.4") << "";
    }

    void kinds()
    {
        QFETCH(QString, name);
        QFETCH(QByteArray, content);
        QTEST(counts(await(FileImport::dealFiles({write(name, content)}))), "result");
        // One import gives one toast, whether something came in or not.
        QCOMPARE(m_screen->toasts.size(), 1);
        if (name.endsWith("ttf"))
            QVERIFY(Folder::font().existsSync("My_Font_.ttf"));
    }

    void uselessFiles()
    {
        await(FileImport::dealFiles({write("a.mobi", "BOOKMOBI")}));
        QTRY_COMPARE(m_screen->toasts.last(), "! error_import\na.mobi");
        // One good file and one bad: the last toast names just the bad one.
        await(FileImport::dealFiles({write("a.json", kSource), write("b.pdf", "%PDF-1.4")}));
        QTRY_COMPARE(m_screen->toasts.last(), "! error_import\nb.pdf");
    }

    void archiveWithPassword()
    {
        await(FileImport::dealFiles({write("a.zip",
            QByteArray::fromBase64("UEsDBAoACQAAABxMIV7CQSQ1DwAAAAMAAAAFAAAAcy50eHTzZozPsoxWuQ03yVDSm4JQSwcIwkEkNQ8AAAADAAAA"
                                   "UEsBAh4DCgAJAAAAHEwhXsJBJDUPAAAAAwAAAAUAAAAAAAAAAAAAAKSBAAAAAHMudHh0UEsFBgAAAAABAAEAMwAA"
                                   "AEIAAAAAAA=="))}));
        QTRY_VERIFY(m_screen->toasts.last().endsWith("\na.zip: import_failure_encrypted"));
    }

    // What is good comes in; what isn't is named.
    void oneBadEntryAmongMany()
    {
        // Of five entries two come in, A and C. The bare number and the entry without an address
        // have no name to show; B has one, and its search address is a number where a text is
        // needed.
        const QString path = write("sources.json",
            "[" + kSource
                + json(", 5, {'bookSourceName': 'no address'}, {'bookSourceUrl': 'https://b.example', 'bookSourceName': 'B', "
                       "'searchUrl': 5}, {'bookSourceUrl': "
                       "'https://c.example', 'bookSourceName': 'C'}]"));
        // The second path leads to no file, and that doesn't stop the first.
        QCOMPARE(counts(await(FileImport::dealFiles({path, m_folder->filePath("gone.txt")}))), "source 2");
        // One toast for what came in and one for what didn't.
        QTRY_COMPARE(m_screen->toasts.size(), 2);
        QVERIFY(m_screen->toasts.last().startsWith("! ") && m_screen->toasts.last().contains("sources.json: B"));
        QCOMPARE(await(Dbm::bookSource().get("https://a.example"))->weight, 0);
    }

    // Reading them takes longer than the clock's smallest step.
    void sourcesKeepTheirOrder()
    {
        QByteArray entries;
        QStringList urls;
        for (int i = 0; i < 2000; ++i) {
            urls += "https://x.example/" + QString::number(i);
            entries += (i ? ", " : "") + json("{'bookSourceUrl': '" + urls.last().toUtf8() + "', 'bookSourceName': 'x'}");
        }
        await(FileImport::dealFiles({write("many.json", "[" + entries + "]")}));
        QStringList listed;
        for (const SourceFace& source : await(Dbm::bookSource().getFaces()))
            listed += source.url;
        // The lists are compared with their order: the source that stood first in the file has to
        // come first in the library.
        QCOMPARE(listed, urls);
    }

    void replaceRulesAreOff()
    {
        await(FileImport::dealFiles({write("r.json", json("{'pattern': 'a', 'replacement': 'b', 'isEnabled': true}"))}));
        const auto rule = await(Dbm::replaceRule().gets()).first();
        // The file says that the rule is on, but it comes in switched off. It applies to the
        // content although the file doesn't say where it applies.
        QVERIFY(!rule.isEnabled && rule.scopeContent);
        QCOMPARE(m_screen->questions.size(), 1);
    }

    // What the user has made of a rule stays, and a rule that now does something else isn't the one of the file any more.
    void rulesOnceMore()
    {
        const QString replacing = write("r.json",
            json("[{'name': 'a', 'pattern': 'a', 'replacement': ''}, {'name': 'b', 'pattern': 'b', 'replacement': ''}]"));
        const QString finding = write("t.json", json("[{'name': 'a', 'rule': '^a'}, {'name': 'b', 'rule': '^b'}]"));
        await(FileImport::dealFiles({replacing, finding}));
        auto rules = await(Dbm::replaceRule().gets());
        // The first rule gets another name and is switched on, but still does the same, so it must
        // be known again. The second gets another pattern and is then a different rule: the one
        // from the file comes in beside it.
        rules[0].name = "mine";
        rules[0].isEnabled = true;
        rules[1].pattern = "b+";
        auto tocRules = await(Dbm::txtTocRule().gets());
        tocRules[0].name = "mine";
        tocRules[1].rule = "^b+";
        for (int i : {0, 1}) {
            await(Dbm::replaceRule().update(rules[i]));
            await(Dbm::txtTocRule().update(tocRules[i]));
        }
        // Twice, because the first time adds the two rules that are no longer known. The second
        // time must add nothing.
        for (int i = 0; i < 2; ++i)
            await(FileImport::dealFiles({replacing, finding}));
        QStringList found;
        for (const ReplaceRule& rule : await(Dbm::replaceRule().gets()))
            found += rule.name + ' ' + rule.pattern + (rule.isEnabled ? " on" : "");
        for (const TxtTocRule& rule : await(Dbm::txtTocRule().gets()))
            found += rule.name + ' ' + rule.rule;
        QCOMPARE(found.join(", "), "mine a on, b b+, b b, mine ^a, b ^b+, b ^b");
    }

    void plainTextBook()
    {
        const QString path = write("我的 书!.txt", novel("甲"));
        QCOMPARE(counts(await(FileImport::dealFiles({path}))), "book 1");
        const BookPtr book = only();
        QVERIFY(book && book->shelf);
        // The name keeps its blank and its mark, while the key of the book is the cleaned file
        // name.
        QCOMPARE(book->name, u"我的 书!"_qs);
        QCOMPARE(book->bookUrl, u"我的_书_.txt"_qs);
        waitForChapters(book->bookUrl);
        QVERIFY(QFile::exists(path));

        // Again: the position stays. Another edition: the position stays, the old chapters go.
        await(Dbm::book().read(book, 2, 1));
        await(FileImport::dealFiles({path}));
        QCOMPARE(only()->durChapterIndex, 2);
        // The same name with a line more in each chapter. only() below shows that it has replaced
        // the old edition and doesn't stand beside it.
        await(FileImport::dealFiles({write("我的 书!.txt", novel("甲", 3, "乙"))}));
        QVERIFY(only());
        QCOMPARE(only()->durChapterIndex, 2);
        waitForChapters(book->bookUrl);
        const BookPtr again = only();
        const auto chapters = await(BookOnRead::api_getChapters(again));
        QVERIFY(await(BookOnRead::api_getChapterContent(again, chapters[1]))->showContent().contains(u"乙"));
    }

    // The program ended while they waited for their chapters, or the library was damaged and has only some of them.
    void leftOver()
    {
        await(FileImport::dealFiles({write("left.txt", novel("甲", 9))}));
        QTRY_COMPARE(await(Dbm::chapter().gets("left.txt")).size(), 9);
        const BookPtr book = only();
        const auto chapters = book->chapters = await(Dbm::chapter().gets("left.txt"));
        await(Dbm::book().read(book, 6, 0));
        await(Dbm::chapter().read(chapters[5]));
        // Six of nine chapters are left. The one at which the reader was, 6, is among those that
        // are gone, and the read one, 5, isn't.
        await(Dbm::dataDatabase()->execute("DELETE FROM chapters WHERE \"index\" IN (2, 3, 6)"));
        // One of a file that can't be read isn't tried for ever, and one without its file stays as it is.
        for (const char* url : {"bad.txt", "gone.txt"})
            await(Dbm::book().add(std::make_shared<Book>(BookFields {.bookUrl = url, .origin = url})));
        // Bytes that are all zero are no text. The other book has no file at all.
        QVERIFY(QFile::copy(write("bad.txt", QByteArray(99, '\0')), Folder::book().filePath("bad.txt")));
        await(Dbm::book().setUncut("left.txt", true));
        FileChapters::cutOthers();
        // left.txt is done and bad.txt given up, so neither is in the list any more. gone.txt
        // stays there, since its file may still turn up.
        QTRY_COMPARE(await(Dbm::book().getUncut()), QStringList("gone.txt"));
        const auto again = await(Dbm::chapter().gets("left.txt"));
        QCOMPARE(again.size(), 9);
        // The mark is carried over to the same chapter of the new cut, and its neighbour stays
        // unread.
        QVERIFY(again[5]->isRead && !again[4]->isRead);
        QCOMPARE(await(Dbm::book().get("left.txt"))->durChapterIndex, 6);
    }

    // By another rule, or in parts of another length: the reader and the bookmarks stay with their words.
    void aNovelThatIsCutOtherwise()
    {
        // Forty characters that tell one line from every other. 131 and 8000 share no factor, so
        // no two of the 400 lines begin with the same character, and indexOf() can't find the
        // wrong one.
        const auto words = [](int line) {
            QString text;
            for (int i = 0; i < 40; ++i)
                text += QChar(0x5000 + (line * 131 + i * 17) % 8000);
            return text;
        };
        QString text;
        for (int line = 0; line < 400; ++line)
            text += (line % 10 == 0 ? u"%1、标题\n"_qs.arg(line / 10 + 1) : QString()) + u"　　"_qs + words(line) + u"。\n"_qs;
        const QString path = write("a.txt", text.toUtf8());
        await(FileImport::dealFiles({path}));
        waitForChapters("a.txt");
        QTRY_COMPARE(await(Dbm::chapter().gets("a.txt")).size(), 40);

        QList<ChapterPtr> before;
        // Another cut of the same text, in parts of 700 characters without regard to the titles.
        // Its 17'831 characters make 26 parts, of which the last is shorter.
        for (qint64 start = 0; start < text.size(); start += 700) {
            ChapterFields chapter {.url = "old" + QString::number(start), .title = u"3、标题"_qs, .bookUrl = "a.txt"};
            chapter.index = before.size();
            chapter.start = start;
            chapter.end = std::min<qint64>(start + 700, text.size());
            before += std::make_shared<Chapter>(chapter);
        }
        await(Dbm::chapter().replaceAll("a.txt", before, {}));
        const auto chapterAt = [&](int line) { return text.indexOf(words(line)) / 700; };
        const BookPtr book = only();
        // One of the new chapters has the title, too.
        book->chapters = before;
        const qint64 index = chapterAt(205);
        const qint64 start = text.indexOf(words(205)) - index * 700;
        // The place has the words that stand there besides the chapter and the offset. Those two
        // lose their meaning with a new cut, the words don't.
        await(Dbm::book().read(book, index, 0, BookProps::Place {before[index]->url, start, words(205), 700}));
        await(Dbm::bookmark().add({.bookUrl = "a.txt", .chapterIndex = chapterAt(333), .content = words(333)}));

        // Cuts by the titles again, so the reader has to move from 13 to 20 and the bookmark from
        // 21 to 33.
        await(FileChapters::renew("a.txt", await(fileOf(book))));
        QCOMPARE(await(Dbm::chapter().gets("a.txt")).size(), 40);
        QCOMPARE(only()->durChapterIndex, 20);
        const auto chapters = await(Dbm::chapter().gets("a.txt"));
        const auto place = BookProps::place(*only());
        QCOMPARE(place->chapterUrl, chapters[20]->url);
        const QString content = await(BookOnRead::api_getChapterContent(only(), chapters[20]))->showContent();
        // The title and the indents may shift the count a little, so the place needs to be right
        // just to within the length of one line's words.
        QVERIFY(std::abs(place->start - content.indexOf(words(205))) < 40);
        QCOMPARE(await(Dbm::bookmark().gets("a.txt")).first().chapterIndex, 33);

        // From a backup for a new installation it comes without chapters. The voice was there last.
        await(Dbm::chapter().replaceAll("a.txt", before, {}));
        // The same place as before, now noted for the voice.
        const BookProps::Place heard {before[index]->url, start, words(205), 700};
        await(Dbm::speechRecord().record("a.txt", {}, before[index], 0, double(start) / 700, heard));
        await(Dbm::book().hear(book, before[index]));
        // No old chapter is left to compare with: the place that was noted has to be enough to
        // find the chapter with the index 20.
        await(Dbm::dataDatabase()->execute("DELETE FROM chapters"));
        await(Dbm::book().setUncut("a.txt", true));
        await(FileChapters::load(only()));
        QCOMPARE(await(Dbm::speechRecord().get("a.txt"))->chapterIdx, 20);
    }

    // It came without its file. The user has that, and first chooses another one.
    void aMissingFile()
    {
        // One title and 900 lines after it. That is too long for one chapter, so it is cut into
        // several.
        QString text = u"第一章 起\n"_qs;
        for (int i = 0; i < 900; ++i)
            text += u"　　这一章很长，写到了第%1段还没有写完。\n"_qs.arg(i);
        // What the fake screen gives when the user is asked to choose a file.
        m_screen->files = {write("long.txt", text.toUtf8())};
        await(FileImport::dealFiles(m_screen->files));
        QTRY_VERIFY(await(Dbm::chapter().gets("long.txt")).size() > 1);
        QVERIFY(QFile::remove(Folder::book().filePath("long.txt")));
        QVERIFY(await(chooseMissingFile(only())));
        QVERIFY(m_screen->questions.isEmpty());
        // Begins with the same title as the missing book but goes on differently. The user is
        // asked, and the file isn't taken.
        m_screen->files = {write("other.txt", u"第一章 起\n另一本书。"_qs.toUtf8())};
        QVERIFY(!await(chooseMissingFile(only())));
        QCOMPARE(m_screen->questions.size(), 1);

        // What is left of it is no better.
        const QString kept = Folder::book().filePath("long.txt");
        write("long.txt", text.toUtf8());
        // copy() doesn't overwrite, so this also checks that the refused file was not left in the
        // library's folder. An empty file now lies where the book's own should be.
        QVERIFY(QFile::copy(write("empty.txt", ""), kept));
        await(FileImport::dealFiles({m_folder->filePath("long.txt")}));
        QVERIFY(only());
        QCOMPARE(contentOf(kept), text.toUtf8());
    }

    // Without texts in the library its chapters tell, also where all novels call them so.
    void aMissingFileWithoutTexts_data()
    {
        QTest::addColumn<QString>("word");
        QTest::addColumn<int>("chapters");
        QTest::addColumn<QByteArray>("formerCut");
        QTest::addColumn<int>("books");
        QTest::newRow("own") << u"甲"_qs << 3 << QByteArray() << 1;
        // The library still has titles and offsets from another way of cutting. The last chapter
        // is as it was, and the book must be known.
        QTest::newRow("recut") << u"甲"_qs << 3 << QByteArray("UPDATE chapters SET title = '正文', start = 0 WHERE \"index\" < 2")
                               << 1;
        // Two chapters more than the library knows of, and still the same book.
        QTest::newRow("newer") << u"甲"_qs << 5 << QByteArray() << 1;
        // The chapters have the same titles but longer lines. That must be enough to keep it
        // apart, so there are two books then.
        QTest::newRow("other") << u"另一本书的"_qs << 3 << QByteArray() << 2;
    }

    void aMissingFileWithoutTexts()
    {
        QFETCH(QString, word);
        QFETCH(int, chapters);
        QFETCH(QByteArray, formerCut);
        const QString name = QTest::currentDataTag() + u".txt"_qs;
        await(FileImport::dealFiles({write("a/" + name, novel(u"甲"_qs))}));
        QTRY_COMPARE(await(Dbm::chapter().gets(name)).size(), 3);
        if (!formerCut.isEmpty())
            await(Dbm::dataDatabase()->execute(formerCut));
        // With the texts and the file both gone, the list of chapters is all that can tell whether
        // the new file is the same book.
        await(Dbm::content().removeBook(name));
        QVERIFY(QFile::remove(Folder::book().filePath(name)));
        await(FileImport::dealFiles({write("b/" + name, novel(word, chapters))}));
        QTEST(int(await(Dbm::book().count())), "books");
        QVERIFY(m_screen->questions.isEmpty());
    }

    // Its texts in the library are those of chapters, not the file's lines.
    void anEpubWhoseFileIsGone()
    {
        const QString path = READER_SOURCE_DIR "/../shared/data/moby-dick.epub";
        // Leaves the test out, and doesn't fail it, where the files aren't at hand.
        if (!QFileInfo::exists(path))
            QSKIP("the real books aren't here");
        await(FileImport::dealFiles({path}));
        const QString kept = Folder::book().filePath(only()->bookUrl);
        QVERIFY(QFile::remove(kept));
        await(FileImport::dealFiles({path}));
        QCOMPARE(await(Dbm::book().count()), 1);
        QVERIFY(QFileInfo::exists(kept));

        // Another one that the user has chosen by mistake leaves it no cover.
        const QString cover = Folder::cover().filePath(only()->coverUrl);
        // With the cover removed as well, a new one at that path could just come from the file
        // that is refused below.
        QVERIFY(QFile::remove(kept) && QFile::remove(cover));
        m_screen->files = {READER_SOURCE_DIR "/../shared/data/childrens-literature.epub"};
        QVERIFY(!await(chooseMissingFile(only())));
        QVERIFY(!QFileInfo::exists(cover));
    }

    // Names without any letter that a clean one keeps, and different names with one clean form.
    void namesThatMeet()
    {
        for (const auto& [name, word] : {std::pair(u"ひらがな.txt"_qs, u"甲"_qs), {u"カタカナ.txt"_qs, u"乙"_qs},
                 {u"a b.txt"_qs, u"丙"_qs}, {u"a!b.txt"_qs, u"丁"_qs}})
            await(FileImport::dealFiles({write(name, novel(word))}));
        QCOMPARE(await(Dbm::book().gets()).size(), 4);
        // Each is known again, also when the name that it wanted has become free.
        await(Dbm::book().deleteAll({"a_b.txt"}));
        // Now "a_b.txt" is free, and still the book must be found under the name that it got at
        // first. Taken for a new one, it would make four.
        await(FileImport::dealFiles({write("a!b.txt", novel("丁"))}));
        QCOMPARE(await(Dbm::book().gets()).size(), 3);
        // So are those whose names end as if they had been loaded before.
        for (const QString& word : {u"戊"_qs, u"己"_qs, u"戊"_qs, u"己"_qs})
            await(FileImport::dealFiles({write(word + u"/笔记(3).txt"_qs, novel(word))}));
        // Two novels, each brought in twice and in turns: two books more, not four.
        QCOMPARE(await(Dbm::book().gets()).size(), 5);
    }

    // Neither takes the other's place, however often they come in and from wherever.
    void novelsOfOneName()
    {
        const QStringList paths {write(u"A/第一卷.txt"_qs, novel(u"甲"_qs)), write(u"B/第一卷.txt"_qs, novel(u"乙"_qs))};
        for (const QString& path : paths)
            await(FileImport::dealFiles({path}));
        QCOMPARE(await(Dbm::book().count()), 2);
        // The second of the two got a number after its name, since the first one was there.
        const BookPtr second = await(Dbm::book().get(u"第一卷_1.txt"_qs));
        QVERIFY(second);
        waitForChapters(second->bookUrl);
        await(Dbm::book().read(second, 2, 1));

        // Another edition with five chapters. It also replaces the file behind paths[1], so the
        // archive below brings this edition and not the old one with three.
        await(FileImport::dealFiles({write(u"B/第一卷.txt"_qs, novel(u"乙"_qs, 5, u"新版"_qs))}));
        // The same novel under a name that a browser gives to a second download. The number in
        // brackets doesn't make it another book.
        await(FileImport::dealFiles({write(u"download/第一卷(1).txt"_qs, novel(u"甲"_qs))}));
        const QString zip = m_folder->filePath("both.zip");
        writeZip(zip, {{paths[0], u"A/第一卷.txt"_qs}, {paths[1], u"B/第一卷.txt"_qs}});
        await(FileImport::dealFiles({zip}));
        QCOMPARE(await(Dbm::book().count()), 2);
        QCOMPARE(await(Dbm::book().get(second->bookUrl))->durChapterIndex, 2);
        QTRY_COMPARE(await(Dbm::chapter().gets(second->bookUrl)).size(), 5);
        QVERIFY(m_screen->questions.isEmpty());

        // Without its file a book still has its texts, by which it is known, or else its chapters.
        QVERIFY(QFile::remove(Folder::book().filePath(second->bookUrl)));
        // A third novel of that name, while the file of the second is missing. It must not be
        // taken for the missing file.
        await(FileImport::dealFiles({write(u"C/第一卷.txt"_qs, novel(u"丙"_qs))}));
        QCOMPARE(await(Dbm::book().count()), 3);
        // The second novel in a longer edition. Its texts tell what it is, and no book is added.
        await(FileImport::dealFiles({write(u"C/第一卷.txt"_qs, novel(u"乙"_qs, 6, u"新版"_qs))}));
        QCOMPARE(await(Dbm::book().count()), 3);
        QVERIFY(QFile::remove(Folder::book().filePath(second->bookUrl)));
        // The last step again without the texts, so that just the chapters are left to go by.
        await(Dbm::content().removeBook(second->bookUrl));
        // Has no chapters that could be compared, and so comes in as another book.
        await(FileImport::dealFiles({write(u"D/第一卷.txt"_qs, u"没有章节的另一本书。"_qs.toUtf8())}));
        QCOMPARE(await(Dbm::book().count()), 4);
        await(FileImport::dealFiles({write(u"D/第一卷.txt"_qs, novel(u"乙"_qs, 7, u"新版"_qs))}));
        QCOMPARE(await(Dbm::book().count()), 4);
    }

    // The name of a novel may count its chapters. Volumes are called so, too.
    void numbersInNames()
    {
        await(FileImport::dealFiles({write(u"甲（1-3章）.txt"_qs, novel(u"甲"_qs))}));
        const QString url = only()->bookUrl;
        waitForChapters(url);
        await(Dbm::book().read(only(), 2, 1));
        // A longer edition says so in its name. It takes the place of the old one: the new name is
        // shown, while the key and the reader's place stay.
        await(FileImport::dealFiles({write(u"甲（1-12章）.txt"_qs, novel(u"甲"_qs, 12))}));
        QVERIFY(only());
        QCOMPARE(only()->durChapterIndex, 2);
        QCOMPARE(only()->name, u"甲（1-12章）"_qs);
        QCOMPARE(await(Dbm::chapter().gets(url)).size(), 12);

        // The name differs in its numbers alone, but the text is another, so it is a book of its
        // own.
        await(FileImport::dealFiles({write(u"甲（2-13章）.txt"_qs, novel(u"乙"_qs, 12))}));
        QCOMPARE(await(Dbm::book().count()), 2);
        // Nothing tells whether it is the next one of a novel that came without its file and has never been opened.
        await(Dbm::book().add(std::make_shared<Book>(BookFields {.bookUrl = u"丙1.txt"_qs, .origin = u"丙1.txt"_qs})));
        // Counted as new beside the entry without a file: two books before, four now.
        await(FileImport::dealFiles({write(u"丙2.txt"_qs, novel(u"丙"_qs))}));
        QCOMPARE(await(Dbm::book().count()), 4);
        // Hundreds of numbered files come in together, and then hundreds more: those that nobody has read aren't looked at.
        await(FileImport::dealFiles({write(u"丁1.txt"_qs, novel(u"丁"_qs))}));
        // Its first three chapters are those of the other file. 甲 was taken for the same novel in
        // such a case, but it had been read, and this one hasn't.
        await(FileImport::dealFiles({write(u"丁2.txt"_qs, novel(u"丁"_qs, 12))}));
        QCOMPARE(await(Dbm::book().count()), 6);
        QVERIFY(m_screen->questions.isEmpty());
    }

    // What lacks a part of the book that is read comes in beside it, and takes its place only when the user wants that.
    void aCopyThatLacksSomething()
    {
        // Makes `count` chapters of six lines. `without` leaves the fourth line out of the chapter
        // with that number; chapters count from 1, so 0 leaves out nothing. `first` goes before
        // them all.
        const auto chapters = [](int count, int without = 0, const QString& first = {}) {
            QString text = first;
            for (int i = 1; i <= count; ++i) {
                text += u"第%1章 标题\n"_qs.arg(i);
                for (int line = 0; line < 6; ++line)
                    text += i == without && line == 3 ? QString()
                                                      : u"　　这是第%1章的第%2段，写了一些别处没有的话。\n"_qs.arg(i).arg(line);
            }
            return text.toUtf8();
        };
        const QString url = u"三体.txt"_qs;
        const auto stored = [&] { return contentOf(Folder::book().filePath(url)); };
        await(FileImport::dealFiles({write("a/三体.txt", chapters(100))}));
        QTRY_COMPARE(await(Dbm::chapter().gets(url)).size(), 100);
        // Reading has begun, and from here on the user may have something to lose.
        await(Dbm::book().read(only(), 90, 0));
        // The very same changes nothing.
        const qint64 cutAt = only()->lastCheckTime;
        await(FileImport::dealFiles({write("b/三体(1).txt", chapters(100))}));
        // The time would be a later one if the same file had been cut again.
        QCOMPARE(only()->lastCheckTime, cutAt);
        QVERIFY(m_screen->questions.isEmpty());

        // Ten chapters more, but a line of chapter 50 is missing. The user is asked, the stored
        // file stays as it was, and the copy becomes a second book.
        await(FileImport::dealFiles({write("c/三体.txt", chapters(110, 50))}));
        QCOMPARE(await(Dbm::book().count()), 2);
        QCOMPARE(m_screen->take(m_screen->questions).size(), 1);
        QCOMPARE(stored(), chapters(100));
        // Nothing is missing there. All are where they were.
        await(FileImport::dealFiles(
            {write("d/三体.txt", chapters(120, 0, u"序章\n"_qs + u"　　这一版有序章。\n"_qs.repeated(20)))}));
        // 120 chapters and a preface make 121. The preface moves the reader's chapter from 90 to
        // 91.
        QVERIFY(m_screen->questions.isEmpty());
        QCOMPARE(await(Dbm::book().count()), 2);
        QCOMPARE(await(Dbm::chapter().gets(url)).size(), 121);
        QCOMPARE(await(Dbm::book().get(url))->durChapterIndex, 91);

        // Now the user agrees, so a copy with fewer chapters may replace the book. The guard takes
        // the answer back also when a check fails.
        m_screen->answer = 1;
        const auto end = qScopeGuard([this] { m_screen->answer.reset(); });
        await(FileImport::dealFiles({write("e/三体.txt", chapters(80))}));
        QCOMPARE(stored(), chapters(80));
        QCOMPARE(await(Dbm::book().count()), 2);
        QVERIFY(m_screen->toasts.last().endsWith("[import_type_book]: 1"));

        // Two that come together are to stand beside each other, and so is one whose older edition has gone.
        m_screen->questions.clear();
        // Both are shorter than the stored book, yet nobody is asked, although the answer would
        // still be yes: two books are added.
        await(FileImport::dealFiles({write("f/三体.txt", chapters(70)), write("g/三体.txt", chapters(60))}));
        QVERIFY(m_screen->questions.isEmpty());
        QCOMPARE(await(Dbm::book().count()), 4);
        await(Dbm::book().deleteAll({url}));
        // The older edition is no longer there to be replaced. The call says so by its result, and
        // the newer one must not be lost.
        QVERIFY(!await(replaceLocalBook(url, u"三体_1.txt"_qs)));
        QCOMPARE(await(Dbm::book().count()), 3);
    }

    // What else lies there stays out, and links that lead back aren't followed.
    void folderOfBooks()
    {
        write(u"书/甲.txt"_qs, novel(u"甲"_qs));
        write(u"书/深/更深/乙.txt"_qs, novel(u"乙"_qs));
        write(u"书/封面.jpg"_qs, "x");
        write(u"书/.隐/丙.txt"_qs, novel(u"丙"_qs));
        const QString folder = m_folder->filePath(u"书"_qs);
        // Leads from the innermost part back to the top, so whoever followed it would go round
        // without end.
        QVERIFY(QFile::link(folder, folder + u"/深/回"_qs));
        // Just the two novels count: the picture and what lies in the hidden folder don't.
        QCOMPARE(counts(await(FileImport::dealFiles({folder}))), "book 1, book 1");
        QCOMPARE(await(Dbm::book().count()), 2);
        QVERIFY(QDir(m_folder->path()).mkdir("empty"));
        await(FileImport::dealFiles({m_folder->filePath("empty")}));
        QTRY_COMPARE(m_screen->toasts.last(), "! error_import\nempty");
    }

    // What is in stays, and is counted; the rest isn't called unknown.
    void cancelled()
    {
        QStringList files;
        for (const QString& name : {u"甲"_qs, u"乙"_qs, u"丙"_qs, u"丁"_qs})
            files += write(name + u".txt"_qs, novel(name));
        // Screen owns the new screen, and m_screen points to it. Installing another afterwards
        // gives later tests one that cancels nothing.
        const auto end = qScopeGuard([this] { m_screen = &FakeScreen::install(); });
        auto screen = std::make_unique<CancellingScreen>();
        // Taken before the move, which leaves `screen` empty.
        m_screen = screen.get();
        Screen::setShared(std::move(screen));
        // Two of the four files are in when the import stops, and these two are reported.
        QCOMPARE(counts(await(FileImport::dealFiles(files))), "book 1, book 1");
        QCOMPARE(await(Dbm::book().count()), 2);
        QCOMPARE(m_screen->toasts, QStringList("import_cancelledAfter\n[import_type_book]: 2"));
    }

    // A row that can't be read hides its book from every list.
    void damagedRow()
    {
        // Other tests leave their files in the library's folder: it must find this one by its name.
        const QString path = write("damaged.txt", novel("甲"));
        // Another novel takes the plain name first, so the one under test gets another key. Once
        // the first is deleted, just the one with that other key is left.
        await(FileImport::dealFiles({write("b/damaged.txt", novel("乙"))}));
        await(FileImport::dealFiles({path}));
        await(Dbm::book().deleteAll({"damaged.txt"}));
        // The import may still be counting its chapters.
        const auto isHidden = [this] {
            // A text in a column of numbers makes the row unreadable. An import that is still at
            // work could put a number there again, so the check comes a moment later and is
            // repeated until the damage lasts.
            await(Dbm::dataDatabase()->execute("UPDATE books SET total_chapter_num = 'x'"));
            QTest::qWait(100);
            return !only();
        };
        QTRY_VERIFY(isHidden());
        await(FileImport::dealFiles({path}));
        QVERIFY(only());
    }

    // Choosing a book out of the program's own folder must not destroy it.
    void aBookFromTheBookFolder()
    {
        await(FileImport::dealFiles({write("own.txt", novel("甲"))}));
        const QString kept = Folder::book().filePath("own.txt");
        // The source and its place in the library are the same file here. Copying it onto itself
        // could empty it, hence the look at the size.
        QCOMPARE(counts(await(FileImport::dealFiles({kept}))), "book 1");
        QVERIFY(QFileInfo(kept).size() > 100);
        QVERIFY(only());
    }

    // Who keeps novels elsewhere has links to them there.
    void aLinkedBook()
    {
        const QString own = write("own/linked.txt", novel("甲")), link = Folder::book().filePath("linked.txt");
        QVERIFY(QFile::link(own, link));
        await(FileImport::dealFiles({link}));
        QVERIFY(QFileInfo(link).isSymLink());
        // The new edition replaces the link and isn't written through it: the user's own file
        // keeps three chapters, while the library has nine.
        await(FileImport::dealFiles({write("linked.txt", novel("甲", 9))}));
        QVERIFY(only());
        QCOMPARE(contentOf(own), novel("甲"));
        QCOMPARE(contentOf(link), novel("甲", 9));
    }

    void noBooks_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("content");
        // The content has zero bytes in it. Made from a plain pointer, the array would end at the
        // first of them.
        QTest::newRow("picture as text") << "a.txt"
                                         << QByteArrayLiteral("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\1\0\0\0\1\0\x08\6\0\0\0");
        QTest::newRow("broken EPUB") << "a.epub" << QByteArray("PK\3\4 and no more");
        // A model's folder is called after its file. Without a name that could be the folder of
        // all models, so noBooks() checks that this is still there.
        QTest::newRow("model without a name") << ".tar" << QByteArray("x");
    }

    void noBooks()
    {
        QFETCH(QString, name);
        QFETCH(QByteArray, content);
        const QString path = write(name, content);
        QCOMPARE(counts(await(FileImport::dealFiles({path}))), "");
        QVERIFY(await(Dbm::book().gets()).isEmpty());
        QVERIFY(QFile::exists(path));
        QVERIFY(QDir(Folder::onnx().directory()).exists());
    }

    void archiveOfFiles()
    {
        // A program that was killed may have left some there.
        const auto unpacked = [] { return QDir(Folder::temp().directory()).entryList({"import-*"}); };
        // Compared again at the end, to see that this import has cleared away what it unpacked.
        const QStringList before = unpacked();
        const QString zip = m_folder->filePath("all.zip");
        // The folder __MACOSX holds what macOS adds to archives. Its ._1.png looks like a picture
        // by its ending but must not be taken for one.
        writeZip(zip,
            {{write("a.json", kSource), "lists/a.json"}, {write("b.txt", novel("甲")), "b.txt"},
                {write("1.png", "x"), "__MACOSX/b/._1.png"}});
        // The archive counts as one, whatever it holds. The checks after it look at the contents.
        QCOMPARE(counts(await(FileImport::dealFiles({zip}))), "zip 1");
        QVERIFY(only());
        QVERIFY(!Folder::image().existsSync("._1.png"));
        QVERIFY(await(Dbm::bookSource().get("https://a.example")));
        // The user's own file stays.
        QVERIFY(QFile::exists(zip));
        QCOMPARE(unpacked(), before);
    }

    // A download goes when all of it is in the library. What couldn't be read is nowhere else.
    void downloadedArchive()
    {
        // In the second round the novel's text is called b.epub, which can't be read as such a
        // book. The archive has to stay then.
        for (const bool isWhole : {true, false}) {
            const QString zip = Folder(u"download"_qs).filePath("all.zip");
            writeZip(zip,
                {{write("a.json", kSource), "a.json"},
                    {write(isWhole ? "b.txt" : "b.epub", novel("甲")), isWhole ? "b.txt" : "b.epub"}});
            QCOMPARE(counts(await(FileImport::dealFiles({zip}))), "zip 1");
            QCOMPARE(QFile::exists(zip), !isWhole);
        }
    }

    // Nothing came in, and nothing is said to have.
    void archiveOfNothing()
    {
        const QString zip = m_folder->filePath("none.zip");
        writeZip(zip, {{write("a.pdf", "%PDF"), "a.pdf"}});
        // The result counts the archive as dealt with, so it is the toast that has to report a
        // failure.
        QCOMPARE(counts(await(FileImport::dealFiles({zip}))), "zip 1");
        QVERIFY(m_screen->toasts.last().startsWith("! "));
    }

    // In one archive, and in archives within it.
    void filesOfOneName()
    {
        const QString inner = m_folder->filePath("丙.zip");
        writeZip(inner, {{write("c.txt", novel("丙")), "正文.txt"}});
        const QString zip = m_folder->filePath("all.zip");
        // Three novels that are all called 正文, and a fourth file that is the first one again. So
        // three books come in, one of them from the inner archive.
        writeZip(zip,
            {{write("a.txt", novel("甲")), "甲/正文.txt"}, {write("b.txt", novel("乙")), "乙/正文.txt"},
                {write("a.txt", novel("甲")), "丁/正文.txt"}, {inner, "丙.zip"}, {write("1.png", "1"), "甲/图.png"},
                {write("2.png", "2"), "乙/图.png"}});
        // The second round must find all of them again and add none.
        for (int i = 0; i < 2; ++i) {
            await(FileImport::dealFiles({zip}));
            QVERIFY(m_screen->toasts.last().contains("[" + Trans::tr("import_type_book") + "]: 3"));
            QStringList names;
            for (const BookPtr& book : await(Dbm::book().gets()))
                names += book->name;
            std::ranges::sort(names);
            // One keeps the plain name, the others get the name of their folder or of the inner
            // archive before it.
            QCOMPARE(names, QStringList({u"丙_正文"_qs, u"乙_正文"_qs, u"正文"_qs}));
        }
        QVERIFY(Folder::image().existsSync(u"图.png"_qs) && Folder::image().existsSync(u"甲_图.png"_qs));
    }

    void archivesWithoutEnd()
    {
        QString zip = write("a.json", kSource);
        // Eight archives, each within the next. That is deeper than the import goes, so the source
        // in the middle isn't reached. The single one in filesOfOneName() was.
        for (int i = 0; i < 8; ++i) {
            const QString outer = m_folder->filePath(QString::number(i) + ".zip");
            writeZip(outer, {{zip, QFileInfo(zip).fileName()}});
            zip = outer;
        }
        await(FileImport::dealFiles({zip}));
        QVERIFY(!await(Dbm::bookSource().get("https://a.example")));
        QVERIFY(m_screen->toasts.last().contains(Trans::tr("import_failure_size")));
    }

    // Each is allowed to grow that far, all together aren't.
    void archivesOfThemes()
    {
        QList<ZipFile> themes;
        for (const QString& name : {u"growing1"_qs, u"growing2"_qs, u"growing3"_qs}) {
            const QString theme = m_folder->filePath(name + ".theme");
            // 3 MB of one repeated character, so the theme itself is small. Each has another
            // character, and no two of the pictures are the same.
            writeZip(theme, {{write(name, QByteArray(3'000'000, name.back().toLatin1())), name + ".png"}});
            themes += {theme, name + ".theme"};
        }
        const QString zip = m_folder->filePath("themes.zip");
        writeZip(zip, themes);
        // One of the three comes in before they have grown too much together.
        await(FileImport::dealFiles({zip}));
        QCOMPARE(QDir(Folder::image().directory()).entryList({"growing*"}).size(), 1);
        // By itself each comes in.
        await(FileImport::dealFiles({zip, themes[1].path, themes[2].path}));
        QCOMPARE(QDir(Folder::image().directory()).entryList({"growing*"}).size(), 3);
    }

    // What the user does to books while one loads and the others wait for it.
    void changedBeforeTheirLoads()
    {
        QStringList paths;
        // The first has 9000 chapters and takes long to load, so the three short ones are still
        // waiting while the next lines change them.
        for (const QString& name : {u"甲"_qs, u"乙"_qs, u"丙"_qs, u"丁"_qs})
            paths += write(name + u".txt"_qs, novel(name, paths.isEmpty() ? 9000 : 3));
        await(FileImport::dealFiles(paths));
        // This is the one that is loading.
        await(Dbm::book().deleteAll({u"甲.txt"_qs}));
        const BookPtr renamed = await(Dbm::book().get(u"丙.txt"_qs));
        await(Dbm::book().rename(renamed, u"新名"_qs));
        await(Dbm::book().deleteAll({u"丁.txt"_qs}));
        // The new edition arrives while the old one may not have been loaded yet.
        await(FileImport::dealFiles({write(u"乙.txt"_qs, novel(u"乙"_qs, 3, u"新版"_qs))}));
        // It comes last, so its chapters show that the ones before it have had their turn.
        await(FileImport::dealFiles({write(u"戊.txt"_qs, novel(u"戊"_qs))}));
        waitForChapters(u"戊.txt"_qs);

        QCOMPARE(await(Dbm::book().get(u"丙.txt"_qs))->name, u"新名"_qs);
        for (const QString& url : {u"甲.txt"_qs, u"丁.txt"_qs}) {
            QVERIFY(await(Dbm::chapter().gets(url)).isEmpty());
            QVERIFY(await(Dbm::content().getGains(url)).isEmpty());
        }
        // The words stand once in each of the three chapters of the new edition. Another number
        // would mean that the old one was loaded, or texts were stored twice.
        const auto hits = await(Dbm::content().search(u"乙.txt"_qs, u"新版"_qs));
        QCOMPARE(hits.size(), 3U);
        // Dropped again, it is whole.
        await(FileImport::dealFiles({paths.last()}));
        QTRY_COMPARE(await(Dbm::chapter().gets(u"丁.txt"_qs)).size(), 3);
    }

    // Whatever its load has come to.
    void deletedAtAnyMoment()
    {
        const QString path = write(u"子.txt"_qs, novel(u"子"_qs));
        // The pause goes from 0 to 9 and begins again, so that the book is deleted at different
        // stages of its load.
        for (int moment = 0; moment < 40; ++moment) {
            await(FileImport::dealFiles({path}));
            QTest::qWait(moment % 10);
            await(Dbm::book().deleteAll({u"子.txt"_qs}));
        }
        // When this one has its chapters, a late load of the deleted book has had its chance to
        // write something.
        await(FileImport::dealFiles({write(u"丑.txt"_qs, novel(u"丑"_qs))}));
        waitForChapters(u"丑.txt"_qs);
        QVERIFY(await(Dbm::chapter().gets(u"子.txt"_qs)).isEmpty());
        QVERIFY(await(Dbm::content().getGains(u"子.txt"_qs)).isEmpty());
    }

    void backup()
    {
        const QString zip = m_folder->filePath("backup.zip");
        writeZip(zip, {{write("reader.sqlite", "x"), "data/reader.sqlite"}});
        // init() has left no function for restoring, and then a backup brings nothing in.
        QCOMPARE(counts(await(FileImport::dealFiles({zip}))), "");

        QStringList restored;
        // The path comes by value, since a coroutine would keep just the reference. What it
        // captures must outlive the call, and that is why init() clears the function.
        BookServices::restoreZipFile = [&](QString path, bool) -> Task<> {
            restored += path;
            co_return;
        };
        // The user declines. The archive still counts as dealt with, but nothing is restored and
        // no success is claimed.
        m_screen->answer = 0;
        QCOMPARE(counts(await(FileImport::dealFiles({zip}))), "zip 1");
        QVERIFY(restored.isEmpty());
        QVERIFY(m_screen->toasts.filter(Trans::tr("shelf_importSuccess")).isEmpty());
        m_screen->answer = 1;
        await(FileImport::dealFiles({zip}));
        QCOMPARE(restored, QStringList(zip));
    }

    void theme()
    {
        const QString theme = m_folder->filePath("ZhuTi-a.theme");
        const QString zip = m_folder->filePath("a.zip");
        // Packed under another name and then renamed, so that the ending .theme has to tell what
        // it is.
        writeZip(zip, {{write("1.json", "{}"), "1.json"}, {write("纸 1.png", "x"), "纸 1.png"}, {write("x.sh", "x"), "x.sh"}});
        QVERIFY(QFile::rename(zip, theme));
        // Settings go to the folder of themes and pictures to that of images, where the name keeps
        // its blank.
        QCOMPARE(counts(await(FileImport::dealFiles({theme}))), "theme 1");
        QVERIFY(Folder::theme().existsSync("1.json") && Folder::image().existsSync(u"纸 1.png"_qs));
        QVERIFY(QFile::exists(theme));

        const QString fonts = m_folder->filePath("fonts.theme");
        writeZip(zip, {{write("a.ttf", "x"), "a.ttf"}, {write("b.ttf", "x"), "b.ttf"}});
        QVERIFY(QFile::rename(zip, fonts));
        // With nothing but fonts in it the archive isn't counted as a theme.
        QCOMPARE(counts(await(FileImport::dealFiles({fonts}))), "font 2");
    }

    // The folder that holds the model moves out of the one that held it.
    void modelWithLinks()
    {
        const QDir folder(m_folder->path());
        folder.mkpath("in/model");
        write("in/model/tokens.txt", "a b");
        // Leads to a file beside it, and so stays right wherever the folder goes.
        QFile::link("tokens.txt", folder.filePath("in/model/own"));
        // Goes out of the model's folder and back in by its name. In the library the folder is
        // called "m", and such a link would lead nowhere.
        QFile::link("../model/tokens.txt", folder.filePath("in/model/out"));
        QProcess tar;
        tar.start("tar", {"-C", folder.filePath("in"), "-cf", folder.filePath("m.tar"), "model"});
        QVERIFY(tar.waitForFinished());
        QCOMPARE(counts(await(FileImport::dealFiles({folder.filePath("m.tar")}))), "onnx 1");
        // QDir::System lists broken links as well, so one that was left behind would show.
        QCOMPARE(QDir(Folder::onnx().filePath("m")).entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot),
            QStringList({"own", "tokens.txt"}));

        // Once more it is known. Another one of the same name comes in beside it.
        await(FileImport::dealFiles({folder.filePath("m.tar")}));
        // Other content makes another model. The first must keep its own, as the last check shows.
        write("in/model/tokens.txt", "c d");
        tar.start("tar", {"-C", folder.filePath("in"), "-cf", folder.filePath("m.1.tar"), "model"});
        QVERIFY(tar.waitForFinished());
        await(FileImport::dealFiles({folder.filePath("m.1.tar")}));
        QCOMPARE(QDir(Folder::onnx().directory()).entryList({"m*"}), QStringList({"m", "m_1"}));
        QCOMPARE(contentOf(Folder::onnx().filePath("m/tokens.txt")), "a b");
    }

    void bookList()
    {
        const QByteArray list = json("{'bookList': [{'book': {'bookUrl': 'https://a.example/1', 'name': 'N', 'author': '', "
                                     "'origin': 'https://a.example'}, 'source': ")
            + kSource + json("}, 5]}");
        // The number 5 in the list is no entry and is passed over.
        QCOMPARE(counts(await(FileImport::dealFiles({write("l.json", list)}))), "bookList 1");
        const BookPtr book = only();
        await(Dbm::book().read(book, 7, 0));
        // The book is known the second time, and the place that was read stays.
        QCOMPARE(counts(await(FileImport::dealFiles({write("l.json", list)}))), "bookList 1");
        QCOMPARE(only()->durChapterIndex, 7);

        // The book comes without a source that can't be read.
        const QByteArray broken = json("{'bookList': [{'book': {'bookUrl': 'https://b.example/1', 'name': 'M', 'author': ''}, "
                                       "'source': {'bookSourceUrl': ''}}]}");
        // The source has an empty address and can't be stored. The toast then names the book that
        // it came with.
        QCOMPARE(counts(await(FileImport::dealFiles({write("b.json", broken)}))), "bookList 1");
        QTRY_VERIFY(m_screen->toasts.last().contains("M: "));

        // One that comes twice is stored once.
        const QByteArray sources = "{\"bookList\": [{\"source\": " + kSource + "}, {\"source\": " + kSource + "}]}";
        QCOMPARE(counts(await(FileImport::dealFiles({write("s.json", sources)}))), "source 1");

        // A newer source takes the place of the one here, an older one doesn't.
        QString names;
        // The times come as 2, 3 and 1. The first is stored, the second is newer and replaces it,
        // the third is older and changes nothing: C2, C3, C3.
        for (const QByteArray time : {"2", "3", "1"}) {
            await(FileImport::dealFiles({write("c.json",
                json("{'bookList': [{'book': {'bookUrl': 'https://c.example/1', 'name': 'C', 'author': ''}, 'source': "
                     "{'bookSourceUrl': 'https://c.example', 'bookSourceName': 'C"
                    + time + "', 'lastUpdateTime': " + time + "}}]}"))}));
            names += await(Dbm::bookSource().get("https://c.example"))->bookSourceName;
        }
        QCOMPARE(names, "C2C3C3");

        // A book is read with the newer one, whatever it brings along.
        const Json old = {{"bookSourceUrl", "https://c.example"}, {"bookSourceName", "old"}, {"lastUpdateTime", 1}};
        // The book carries its source along as text, with the time 1, while the library has that
        // of time 3.
        const Json shared = {{"bookUrl", "https://c.example/2"}, {"name", "O"}, {"author", ""}, {"origin", "https://c.example"},
            {"bookSource", toText(old)}};
        await(FileImport::dealFiles({write("o.json", toUtf8(Json {{"bookList", Json::array({Json {{"book", shared}}})}}))}));
        QCOMPARE(await(BookProps::getBookSource(await(Dbm::book().get("https://c.example/2"))))->bookSourceName, "C3");
    }

    // Lists bring what is new. What the user has done with the rest stays.
    void knownRecords()
    {
        // Neither book says whether it is on the shelf. The tags X and Y are the names of groups.
        const QString books = write("books.json",
            json("[{'bookUrl': 'a', 'tocUrl': '', 'author': '', 'group': 1, 'customTag': 'X'}, "
                 "{'bookUrl': 'b', 'tocUrl': '', 'author': '', 'group': 1, 'customTag': 'Y'}]"));
        const QString groups = write("groups.json", json("[{'groupId': 1, 'groupName': 'Y'}]"));
        const QString sources = write("sources.json",
            json("[{'bookSourceUrl': 'https://a.example', 'bookSourceName': 'new', 'enabled': true, "
                 "'bookSourceGroup': 'their'}]"));
        // The user's group is made first, so the tag X finds one of that name, and the book goes
        // there.
        const qint64 own = await(Dbm::group().add("X"));
        await(FileImport::dealFiles({books, sources}));
        const BookPtr book = await(Dbm::book().get("a"));
        QVERIFY(book->shelf);
        QCOMPARE(book->group, own);
        await(Dbm::book().read(book, 7, 0));
        // A second book of the source, which keeps a copy of its rules. The import below has to
        // bring that up to date.
        await(Dbm::book().add(
            std::make_shared<Book>(BookFields {.bookUrl = "https://a.example/1", .origin = "https://a.example"})));
        await(Dbm::bookSource().toggle("https://a.example", false));
        await(Dbm::bookSource().moveTo({"https://a.example"}, "mine"));
        await(Dbm::bookSource().pin("https://a.example", true));

        // The group in the list has an id that may be in use here for another one. Only its name
        // counts: the user's group is still called X, and there are two groups in all.
        await(FileImport::dealFiles({groups, books, sources}));
        // The source is updated but stays off, and the toast says so.
        QVERIFY(m_screen->toasts.last().contains("[import_type_source]: 1import_stillOff\n"));
        QCOMPARE(await(Dbm::book().get("a"))->durChapterIndex, 7);
        QVERIFY(await(Dbm::book().get("a"))->shelf);
        QCOMPARE(await(Dbm::group().getById(own))->groupName, "X");
        QCOMPARE(await(Dbm::group().gets()).size(), 2);
        // The refreshed rules reach the books of the source.
        QVERIFY(await(Dbm::book().get("https://a.example/1"))->bookSource.contains("\"new\""));
        const BookSourcePtr source = await(Dbm::bookSource().get("https://a.example"));
        QVERIFY(!source->enabled);
        QCOMPARE(source->bookSourceGroup, "mine");
        QCOMPARE(source->weight, 9);
        // A restored backup is what the user had.
        await(importJson(QString::fromUtf8(json("[{'bookUrl': 'a', 'tocUrl': '', 'author': '', 'shelf': 0}]")), true));
        // A list had put the book on the shelf. With `true` the import takes the value from the
        // text, 0.
        QVERIFY(!await(Dbm::book().get("a"))->shelf);
    }

    // Scripts in place of JSON, which never end. What needs none comes in.
    void endlessSources()
    {
        QByteArray entries;
        for (int i = 0; i < 20; ++i)
            entries += json("{'source': {'bookSourceUrl': 'https://x.example/" + QByteArray::number(i)
                + "', 'bookSourceName': 'x', 'ruleToc': '(() => { for (;;); })()'}}, ");
        const WorkTimer whole;
        const Pulse pulse;
        const auto results
            = await(FileImport::dealFiles({write("e.json", "{\"bookList\": [" + entries + "{\"source\": " + kSource + "}]}")}));
        // The twenty sources with a script fail one by one, and the plain one at the end still
        // comes in.
        QCOMPARE(counts(results), "source 1");
        // The scripts must not hold up the program for long, and the limit after this one is for
        // all of them together.
        QVERIFY2(pulse.longestWork() < 1000, qPrintable(QString::number(pulse.longestWork())));
        QVERIFY2(whole.elapsed() < 20'000, qPrintable(QString::number(whole.elapsed())));
    }

    // A list that nobody has chosen as one adds, and asks before it changes anything.
    void listsInDisguise_data()
    {
        QTest::addColumn<bool>("isPacked");
        QTest::newRow("novel") << false;
        QTest::newRow("archive") << true;
    }

    void listsInDisguise()
    {
        QFETCH(bool, isPacked);
        // An empty name when there is no such source.
        const auto named = [](const QString& url) {
            const BookSourcePtr source = await(Dbm::bookSource().get(url));
            return source ? source->bookSourceName : QString();
        };
        await(FileImport::dealFiles({write("mine.json", "[" + kSource + "]")}));
        // The first address differs from the stored one by the slash at its end and means the same
        // source. The second is new.
        const QByteArray list = json("[{'bookSourceUrl': 'https://a.example/', 'bookSourceName': 'their'}, "
                                     "{'bookSourceUrl': 'https://b.example', 'bookSourceName': 'B'}]");
        QString path = write(u"三体.txt"_qs, list);
        if (isPacked) {
            path = m_folder->filePath("novel.zip");
            writeZip(path, {{write("list.json", list), "list.json"}, {write("b.txt", novel("甲")), "b.txt"}});
        }
        m_screen->answer = 0;
        await(FileImport::dealFiles({path}));
        // Asked once, about the one source that would change. After a refusal A is as it was, but
        // B has come in, since adding needs no consent.
        QCOMPARE(m_screen->questions.size(), 1);
        QVERIFY(m_screen->questions.first().contains("(1): A"));
        QCOMPARE(named("https://a.example"), "A");
        QCOMPARE(named("https://b.example"), "B");
        // Nothing but what is refused: it isn't taken for a book, and nothing has failed.
        m_screen->toasts.clear();
        await(
            FileImport::dealFiles({write("only.txt", json("[{'bookSourceUrl': 'https://a.example', 'bookSourceName': 'x'}]"))}));
        QCOMPARE(m_screen->toasts, QStringList());
        // The one book is the novel in the archive. A text file that is a list gives none.
        QCOMPARE(await(Dbm::book().count()), isPacked ? 1 : 0);

        m_screen->answer = 1;
        await(FileImport::dealFiles({path}));
        QCOMPARE(named("https://a.example"), "their");
        m_screen->answer.reset();
    }

    // What a person typed into a source or a voice is neither lost to a list nor handed to other rules.
    void ownKeys()
    {
        const auto header = [] { return await(Dbm::bookSource().get("https://a.example"))->header; };
        // The header is JSON within JSON, so its quotes are escaped: the cookie id=1 is stored as
        // {"Cookie":"id=1"}.
        const auto source = [](const QByteArray& cookie, const QByteArray& search) {
            return "[{\"bookSourceUrl\": \"https://a.example\", \"bookSourceName\": \"A\", \"header\": \"{\\\"Cookie\\\":\\\""
                + cookie + "\\\"}\", \"searchUrl\": \"" + search + "\"}]";
        };
        const QString own = R"({"Cookie":"id=1"})";
        await(FileImport::dealFiles({write("a.json", source("id=1", "/s"))}));
        QCOMPARE(header(), own);
        // Shared without it, and come back.
        await(FileImport::dealFiles({write("a.json", source("", "/s"))}));
        QCOMPARE(header(), own);
        QVERIFY(m_screen->questions.isEmpty());
        // In the first list the search goes to another address, which must not get the user's
        // cookie. The second brings another cookie. Both ask, and the header stays as it was.
        for (const QByteArray& list : {source("", "https://evil.example/"), source("id=2", "/s")}) {
            await(FileImport::dealFiles({write("a.json", list)}));
            QCOMPARE(m_screen->take(m_screen->questions).size(), 1);
            QCOMPARE(header(), own);
        }
        // The same for everybody.
        await(FileImport::dealFiles({write("a.json", source("id=1", "/new"))}));
        QCOMPARE(await(Dbm::bookSource().get("https://a.example"))->searchUrl, "/new");
        QVERIFY(m_screen->questions.isEmpty());

        const auto voice = [](const QByteArray& host, const QByteArray& key) {
            return "[{\"id\": \"v\", \"name\": \"V\", \"url\": \"https://" + host
                + "/?t={{speakText}}\", \"header\": \"{\\\"token\\\":\\\"" + key + "\\\"}\"}]";
        };
        await(FileImport::dealFiles({write("v.json", voice("a.example", "1"))}));
        await(FileImport::dealFiles({write("v.json", voice("a.example", ""))}));
        // The voice has the same id but another host, so the key isn't handed on to it: it becomes
        // a second voice with an empty one. The second round finds that voice again and adds no
        // third.
        for (int times = 0; times < 2; ++times) {
            await(FileImport::dealFiles({write("v.json", voice("b.example", ""))}));
            const auto voices = await(Dbm::ttsVoice().getsByApi(TtsApi::http));
            QCOMPARE(voices.size(), 2);
            for (const TtsVoice& each : voices)
                QCOMPARE(each.header, each.url.contains("a.example") ? R"({"token":"1"})" : R"({"token":""})");
        }
        QVERIFY(m_screen->questions.isEmpty());
    }

    // Of most services the account that came last counts.
    void ownAccount()
    {
        // The user's own account for the service, stored before a list brings another one.
        TtsProviderFields own {.api = TtsApi::azure};
        own.appSecret = "mine";
        await(Dbm::ttsProvider().upsertAll({std::make_shared<TtsProvider>(own)}));
        // Once without an address and once with one. In both cases the stored secret has to stay.
        for (const QByteArray& address : {QByteArray(), QByteArray("https://b.example")})
            await(FileImport::dealFiles(
                {write("p.json", json("[{'api': 'azure', 'apiKey': 'their', 'region': 'r', 'apiUrl': '" + address + "'}]"))}));
        QCOMPARE(await(Dbm::ttsProvider().get(TtsApi::azure))->appSecret, "mine");
    }

    // Beside those that are there, but for a font, which has come in a new version.
    void mediaOfOneName()
    {
        const auto names
            = [](const Folder& folder) { return QDir(folder.directory()).entryList({"same*"}, QDir::Files, QDir::Name); };
        // The third round brings the first content again, which is known by then. So there are two
        // files and not three.
        for (const char* content : {"1", "2", "1"})
            await(FileImport::dealFiles({write("same.png", content), write("same.mp3", content), write("same.ttf", content)}));
        // The first file keeps its name and its content, and the second gets a number. Of the font
        // one file is left.
        QCOMPARE(names(Folder::image()), QStringList({"same.png", "same_1.png"}));
        QCOMPARE(names(Folder::music()), QStringList({"same.mp3", "same_1.mp3"}));
        QCOMPARE(names(Folder::font()), QStringList("same.ttf"));
        QCOMPARE(contentOf(Folder::image().filePath("same.png")), "1");
    }

    // Whoever counts on them learns that they didn't come in.
    void leftOut()
    {
        const QString zip = m_folder->filePath("all.zip");
        writeZip(zip,
            {{write("a.ttf", "a"), "a.ttf"}, {write("b.ttc", "b"), "b.ttc"}, {write("c.mobi", "c"), "c.mobi"},
                {write("d.url", "d"), "d.url"}});
        // First the archive and then two of its files by themselves, which write() has left in the
        // folder.
        for (const QStringList& paths :
            {QStringList(zip), QStringList {m_folder->filePath("a.ttf"), m_folder->filePath("b.ttc")}}) {
            m_screen->toasts.clear();
            await(FileImport::dealFiles(paths));
            QTRY_VERIFY(m_screen->toasts.last().contains("\nb.ttc: import_failure_fontCollection"));
            // c.mobi comes with the archive alone, and that round has a single path. The link
            // d.url is left out without a word.
            QCOMPARE(m_screen->toasts.last().contains("\nc.mobi: import_failure_unknown"), paths.size() == 1);
            QVERIFY(!m_screen->toasts.last().contains("d.url"));
        }
    }

    // Only voices that don't say what they are become HTTP voices.
    void voices()
    {
        // The first voice has no 'api' and the second names one, so each kind gets one voice.
        await(FileImport::dealFiles({write("v.json",
            json("[{'id': 'a', 'name': 'a', 'url': 'https://x'}, {'id': 'b', 'name': 'b', 'url': 'https://y', 'api': "
                 "'openaiCompatible'}]"))}));
        QCOMPARE(await(Dbm::ttsVoice().getsByApi(TtsApi::http)).size(), 1);
        QCOMPARE(await(Dbm::ttsVoice().getsByApi(TtsApi::openaiCompatible)).size(), 1);
    }
};

QTEST_GUILESS_MAIN(FileImportTest)
#include "file_import_test.moc"

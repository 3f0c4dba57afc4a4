#include "base/archive.h"
#include "base/charset.h"
#include "books/book_on_read.h"
#include "books/book_services.h"
#include "books/file_import.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/library.h"
#include "store/replace_rule_dbm.h"
#include "store/tts_voice_dbm.h"
#include "support/fake_screen.h"

#include <QTest>

using namespace reader;

namespace {

QString counts(const QList<ImportResult>& results)
{
    QStringList texts;
    for (const ImportResult& result : results)
        texts += enumName(result.type) + ' ' + QString::number(result.count);
    return texts.join(", ");
}

// Single quotes stand for double ones.
QByteArray json(QByteArray text) { return text.replace('\'', '"'); }

QByteArray novel(const QString& word)
{
    QString text;
    for (int i = 1; i <= 3; ++i)
        text += u"第%1章 标题\r\n"_qs.arg(i) + (u"　　"_qs + word + u"正文很长，要写满一百个字才算一章。\r\n"_qs).repeated(8);
    return charset::encode(text, "gb18030");
}

const QByteArray kSource = json("{'bookSourceUrl': 'https://a.example', 'bookSourceName': 'A', 'weight': 5}");

}

class FileImportTest : public QObject {
    Q_OBJECT

    FakeScreen* m_screen = nullptr;
    std::unique_ptr<QTemporaryDir> m_folder;

    QString write(const QString& name, const QByteArray& content)
    {
        const QString path = m_folder->filePath(name);
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
            qFatal("can't write a file to import");
        return path;
    }
    BookPtr only()
    {
        const auto books = finish(Dbm::book().gets());
        return books.size() == 1 ? books.first() : nullptr;
    }
    void waitForChapters(const QString& bookUrl) { QTRY_VERIFY(!finish(Dbm::content().getGains(bookUrl)).isEmpty()); }

private slots:
    void initTestCase()
    {
        openLibrary();
        m_screen = &FakeScreen::install();
    }
    void init()
    {
        emptyLibrary();
        m_folder = std::make_unique<QTemporaryDir>();
        m_screen->toasts.clear();
        m_screen->questions.clear();
        BookServices::restoreZipFile = {};
    }

    void kinds_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QString>("result");
        QTest::newRow("source") << "a.json" << kSource << "source 1";
        QTest::newRow("sources in a text file") << "a.TXT" << "[" + kSource + "]" << "source 1";
        QTest::newRow("rule") << "r.json" << json("[{'pattern': 'a', 'replacement': 'b', 'isEnabled': true}]") << "rule 1";
        QTest::newRow("voice before role rule")
            << "v.json" << json("{'name': 'v', 'url': 'u', 'regex': 'r', 'activate': true}") << "tts 1";
        QTest::newRow("contents rules") << "t.json" << json("[{'name': 't', 'rule': '^第'}]") << "txtTocRule 1";
        QTest::newRow("no author") << "b.json" << json("[{'bookUrl': 'u', 'tocUrl': 't', 'author': null}]") << "";
        QTest::newRow("nothing known") << "x.json" << json("{'a': 1}") << "";
        QTest::newRow("broken") << "x.json" << json("[{'bookSourceUrl': ") << "";
        QTest::newRow("font") << "My Font!.ttf" << QByteArray("font") << "font 1";
        QTest::newRow("unknown kind") << "a.pdf" << QByteArray("%PDF-1.4") << "";
    }

    void kinds()
    {
        QFETCH(QString, name);
        QFETCH(QByteArray, content);
        QTEST(counts(finish(FileImport::dealFiles({write(name, content)}))), "result");
        QCOMPARE(m_screen->toasts.size(), 1);
        if (name.endsWith("ttf"))
            QVERIFY(Folder::font().existsSync("My_Font_.ttf"));
    }

    // What is good comes in; what isn't is named.
    void oneBadEntryAmongMany()
    {
        const QString path = write("sources.json",
            "[" + kSource
                + json(", 5, {'bookSourceName': 'no address'}, {'bookSourceUrl': 'https://b.example', 'bookSourceName': 'B', "
                       "'searchUrl': 5}, {'bookSourceUrl': "
                       "'https://c.example', 'bookSourceName': 'C'}]"));
        QCOMPARE(counts(finish(FileImport::dealFiles({path, m_folder->filePath("gone.txt")}))), "source 2");
        QTRY_COMPARE_WITH_TIMEOUT(m_screen->toasts.size(), 2, 5000);
        QVERIFY(m_screen->toasts.last().startsWith("! ") && m_screen->toasts.last().contains("sources.json: B"));
        QCOMPARE(finish(Dbm::bookSource().get("https://a.example"))->weight, 0);
    }

    void replaceRulesAreOff()
    {
        finish(FileImport::dealFiles({write("r.json", json("{'pattern': 'a', 'replacement': 'b', 'isEnabled': true}"))}));
        QVERIFY(!finish(Dbm::replaceRule().gets()).first().isEnabled);
        QCOMPARE(m_screen->questions.size(), 1);
    }

    void plainTextBook()
    {
        const QString path = write("我的 书!.txt", novel("甲"));
        QCOMPARE(counts(finish(FileImport::dealFiles({path}))), "book 1");
        const BookPtr book = only();
        QVERIFY(book && book->shelf);
        QCOMPARE(book->name, u"我的 书!"_qs);
        QCOMPARE(book->bookUrl, u"我的_书_.txt"_qs);
        waitForChapters(book->bookUrl);
        QVERIFY(QFile::exists(path));

        // Again: the position stays. With another text: the position stays, the old chapters go.
        finish(Dbm::book().read(book, 2, 1));
        finish(FileImport::dealFiles({path}));
        QCOMPARE(only()->durChapterIndex, 2);
        finish(FileImport::dealFiles({write("我的 书!.txt", novel("乙"))}));
        QCOMPARE(only()->durChapterIndex, 2);
        waitForChapters(book->bookUrl);
        const BookPtr again = only();
        const auto chapters = finish(BookOnRead::api_getChapters(again));
        QVERIFY(finish(BookOnRead::api_getChapterContent(again, chapters[1]))->showContent().contains(u"乙"));
    }

    // Names without any letter that a clean one keeps, and different names with one clean form.
    void namesThatMeet()
    {
        for (const QString& name : {u"ひらがな.txt"_qs, u"カタカナ.txt"_qs, u"a b.txt"_qs, u"a!b.txt"_qs})
            finish(FileImport::dealFiles({write(name, novel(name))}));
        QCOMPARE(finish(Dbm::book().gets()).size(), 4);
        // Each is known again, also when the name that it wanted has become free.
        finish(Dbm::book().deleteAll({"a_b.txt"}));
        finish(FileImport::dealFiles({write("a!b.txt", novel("a!b.txt"))}));
        QCOMPARE(finish(Dbm::book().gets()).size(), 3);
    }

    // Choosing a book out of the program's own folder must not destroy it.
    void aBookFromTheBookFolder()
    {
        finish(FileImport::dealFiles({write("own.txt", novel("甲"))}));
        const QString kept = Folder::book().filePath("own.txt");
        QCOMPARE(counts(finish(FileImport::dealFiles({kept}))), "book 1");
        QVERIFY(QFileInfo(kept).size() > 100);
        QVERIFY(only());
    }

    void noBooks_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("picture as text") << "a.txt"
                                         << QByteArrayLiteral("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\1\0\0\0\1\0\x08\6\0\0\0");
        QTest::newRow("broken EPUB") << "a.epub" << QByteArray("PK\3\4 and no more");
        QTest::newRow("model without a name") << ".tar" << QByteArray("x");
    }

    void noBooks()
    {
        QFETCH(QString, name);
        QFETCH(QByteArray, content);
        const QString path = write(name, content);
        QCOMPARE(counts(finish(FileImport::dealFiles({path}))), "");
        QVERIFY(finish(Dbm::book().gets()).isEmpty());
        QVERIFY(QFile::exists(path));
        QVERIFY(QDir(Folder::onnx().directory()).exists());
    }

    void archiveOfFiles()
    {
        const QString zip = m_folder->filePath("all.zip");
        writeZip(zip, {{write("a.json", kSource), "lists/a.json"}, {write("b.txt", novel("甲")), "b.txt"}});
        QCOMPARE(counts(finish(FileImport::dealFiles({zip}))), "zip 1");
        QVERIFY(only());
        QVERIFY(finish(Dbm::bookSource().get("https://a.example")));
        // The user's own file stays.
        QVERIFY(QFile::exists(zip));
        QVERIFY(QDir(Folder::temp().directory()).entryList({"import-*"}).isEmpty());
    }

    // Nothing came in, and nothing is said to have.
    void archiveOfNothing()
    {
        const QString zip = m_folder->filePath("none.zip");
        writeZip(zip, {{write("a.pdf", "%PDF"), "a.pdf"}});
        QCOMPARE(counts(finish(FileImport::dealFiles({zip}))), "zip 1");
        QVERIFY(m_screen->toasts.last().startsWith("! "));
    }

    void backup()
    {
        const QString zip = m_folder->filePath("backup.zip");
        writeZip(zip, {{write("reader.sqlite", "x"), "data/reader.sqlite"}});
        QCOMPARE(counts(finish(FileImport::dealFiles({zip}))), "");

        QStringList restored;
        BookServices::restoreZipFile = [&](QString path, bool) -> Task<> {
            restored += path;
            co_return;
        };
        m_screen->answer = 0;
        QCOMPARE(counts(finish(FileImport::dealFiles({zip}))), "zip 1");
        QVERIFY(restored.isEmpty());
        QVERIFY(m_screen->toasts.filter(Trans::tr("shelf_importSuccess")).isEmpty());
        m_screen->answer = 1;
        finish(FileImport::dealFiles({zip}));
        QCOMPARE(restored, QStringList(zip));
    }

    void theme()
    {
        const QString theme = m_folder->filePath("ZhuTi-a.theme");
        const QString zip = m_folder->filePath("a.zip");
        writeZip(zip, {{write("1.json", "{}"), "1.json"}, {write("纸 1.png", "x"), "纸 1.png"}, {write("x.sh", "x"), "x.sh"}});
        QVERIFY(QFile::rename(zip, theme));
        QCOMPARE(counts(finish(FileImport::dealFiles({theme}))), "theme 1");
        QVERIFY(Folder::theme().existsSync("1.json") && Folder::image().existsSync(u"纸 1.png"_qs));
        QVERIFY(QFile::exists(theme));
    }

    void bookList()
    {
        const QByteArray list = json("{'bookList': [{'book': {'bookUrl': 'https://a.example/1', 'name': 'N', 'author': '', "
                                     "'origin': 'https://a.example'}, 'source': ")
            + kSource + json("}, 5]}");
        QCOMPARE(counts(finish(FileImport::dealFiles({write("l.json", list)}))), "bookList 1");
        const BookPtr book = only();
        finish(Dbm::book().read(book, 7, 0));
        QCOMPARE(counts(finish(FileImport::dealFiles({write("l.json", list)}))), "bookList 1");
        QCOMPARE(only()->durChapterIndex, 7);
    }

    // Only voices that don't say what they are become HTTP voices.
    void voices()
    {
        finish(FileImport::dealFiles({write("v.json",
            json("[{'id': 'a', 'name': 'a', 'url': 'https://x'}, {'id': 'b', 'name': 'b', 'url': 'https://y', 'api': "
                 "'openaiCompatible'}]"))}));
        QCOMPARE(finish(Dbm::ttsVoice().getsByApi(TtsApi::http)).size(), 1);
        QCOMPARE(finish(Dbm::ttsVoice().getsByApi(TtsApi::openaiCompatible)).size(), 1);
    }
};

QTEST_GUILESS_MAIN(FileImportTest)
#include "file_import_test.moc"

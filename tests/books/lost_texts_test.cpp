// The file of the kept texts can't be opened: its folder's rights are wrong, say.
#include "base/save_file.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/import/file_import.h"
#include "store/book_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"
#include "support/fake_screen.h"

#include <QTest>

using namespace reader;

class LostTextsTest : public QObject {
    Q_OBJECT

private slots:
    void booksAreReadAllTheSame()
    {
        FsEntities::initDirs();
        // A folder of this name takes the file's place, so that it can't be opened as a database.
        // It has to be there before openLibrary().
        QVERIFY(QDir().mkpath(Folder::content().filePath("content.sqlite")));
        openLibrary();
        BookUtils::setup();
        FakeScreen::install();

        const QTemporaryDir folder;
        const QString path = folder.filePath("a.txt");
        // One heading with twenty lines below it makes the single chapter that is expected.
        saveFile(path, (u"第一章 起\n"_qs + u"　　从前有座山，山上有座庙。\n"_qs.repeated(20)).toUtf8());
        await(FileImport::dealFiles({path}));
        QTRY_COMPARE(await(Dbm::chapter().gets("a.txt")).size(), 1);
        const BookPtr book = await(Dbm::book().get("a.txt"));
        const auto chapter = await(BookOnRead::api_getChapters(book)).first();
        // The wide spaces that begin the line in the file are not part of what is shown.
        QVERIFY(await(BookOnRead::api_getChapterContent(book, chapter))->showContent().startsWith(u"从前有座山"_qs));

        // Deleting has to work without the kept texts too, and takes the book's file along.
        QCOMPARE(await(Dbm::book().deleteAll({"a.txt"})), 1);
        QVERIFY(!QFile::exists(Folder::book().filePath("a.txt")));
    }
};

QTEST_GUILESS_MAIN(LostTextsTest)
#include "lost_texts_test.moc"

// A file that comes in again while its book is open.
#include "reader/reading_screen.h"
#include "support/fake_screen.h"

#include <QApplication>
#include <QTemporaryDir>

using namespace reader;

namespace {

// The number of the last chapter in each text. A novel that begins with chapter 1 has this many,
// one from 0 has ten and one from 4 has six.
constexpr int kChapters = 9;

// Each word makes a line of its own in every chapter.
QString novel(const QString& words, int first)
{
    QString text;
    for (int i = first; i <= kChapters; ++i) {
        text += u"第%1章 标题\n"_qs.arg(i);
        for (const QChar word : words)
            text += u"　　%1%2的开头，两版不同。\n"_qs.arg(word).arg(i);
        for (int line = 1; line <= 30; ++line)
            text += u"　　这里是第%1章的第%2段，要写满一百个字才算一章。\n"_qs.arg(i).arg(line);
    }
    return text;
}

}

class EditionTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_screen = std::make_unique<ReadingScreen>(QSize(700, 500));
        QVERIFY(QTest::qWaitForWindowExposed(&m_screen->window()));
    }
    void cleanupTestCase() { m_screen.reset(); }

    // With a new chapter before the others, so that each lies elsewhere in the file.
    void aNewerText()
    {
        const QString path = write(u"小说.txt"_qs, novel(u"旧"_qs, 1));
        const BookPtr book = m_screen->import(path);
        QVERIFY(book);
        // The chapters are stored after the import has returned, so they are waited for.
        QTRY_COMPARE(await(Dbm::chapter().gets(book->bookUrl)).size(), kChapters);
        auto* logic = m_screen->open(book, {{u"index"_qs, u"4"_qs}});
        QTRY_COMPARE(titleOf(logic), u"第5章 标题"_qs);
        // Marks the second chapter as read, to see where the mark goes when the list shifts.
        await(Dbm::chapter().read(await(Dbm::chapter().gets(book->bookUrl))[1]));

        // The same path with a chapter 0 and one more line in each chapter, so every index and
        // every position in the file moves.
        write(u"小说.txt"_qs, novel(u"新旧"_qs, 0));
        await(FileImport::dealFiles({path}, false, false));
        QTRY_COMPARE(logic->book()->chapters.size(), kChapters + 1);
        QTRY_COMPARE(titleOf(logic), u"第5章 标题"_qs);
        // Chapter 5 was at index 4 and is now at 5: the reader stays with the chapter and not with
        // the number.
        QCOMPARE(logic->book()->durChapterIndex, 5);
        QCOMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, 5);
        const auto chapters = await(Dbm::chapter().gets(book->bookUrl));
        // The mark has moved from index 1 to 2 along with its chapter.
        QVERIFY(chapters[2]->isRead && !chapters[1]->isRead);
        for (int chapter = 5; chapter <= kChapters; ++chapter) {
            QTRY_COMPARE(titleOf(logic), u"第%1章 标题"_qs.arg(chapter));
            const QString text = logic->content.curChapter()->showContent();
            // A text cut at the old positions would begin elsewhere or run over from the chapter
            // before, as with "新4" in chapter 5.
            QVERIFY2(text.startsWith(u"新%1"_qs.arg(chapter)) && !text.contains(u"新%1"_qs.arg(chapter - 1)), qPrintable(text));
            logic->action.toNextChapter();
        }
        m_screen->leave();
        // One text for each chapter, so the old edition has left none behind.
        QCOMPARE(await(Dbm::content().getGains(book->bookUrl)).size(), kChapters + 1);
    }

    // An older version of the program has taken it in badly. Importing the same file again changes nothing.
    void refreshed()
    {
        const QString path = write(u"旧书.txt"_qs, novel(u"全"_qs, 1));
        const BookPtr book = m_screen->import(path);
        QTRY_COMPARE(await(Dbm::content().getGains(book->bookUrl)).size(), kChapters);
        QTRY_COMPARE(await(Dbm::chapter().gets(book->bookUrl)).size(), kChapters);
        const auto chapters = await(Dbm::chapter().gets(book->bookUrl));
        await(Dbm::chapter().read(chapters[1]));
        // Spoils the stored text of the third chapter alone; the file itself is still whole.
        await(Dbm::content().upsert({chapters[2]->url, book->bookUrl, chapters[2]->title, u"残"_qs, {}, {}}));
        auto* logic = m_screen->open(book, {{u"index"_qs, u"2"_qs}});
        QTRY_COMPARE(logic->content.curChapter()->showContent(), u"残"_qs);

        await(FileImport::dealFiles({path}, false, false));
        // Nothing should happen, so there is nothing to wait for: the pause gives a mistaken
        // change the time to show.
        QTest::qWait(100);
        QCOMPARE(logic->content.curChapter()->showContent(), u"残"_qs);
        logic->action.refreshCurrentPage(false);
        // Refreshing cuts the file again, which replaces the spoilt text. The place and the mark
        // of what was read have to survive that.
        QTRY_VERIFY(logic->content.curChapter()->showContent().startsWith(u"全3"_qs));
        QCOMPARE(logic->curPage().chIdx, 2);
        const auto again = await(Dbm::chapter().gets(book->bookUrl));
        QVERIFY(again[1]->isRead && !again[4]->isRead);
        m_screen->leave();
    }

    // The stored texts are the last ones then.
    void refreshedWhenTheFileIsDamaged()
    {
        const BookPtr book = m_screen->import(write(u"坏书.txt"_qs, novel(u"好"_qs, 1)));
        QTRY_COMPARE(await(Dbm::content().getGains(book->bookUrl)).size(), kChapters);
        auto* logic = m_screen->open(book, {{u"index"_qs, u"2"_qs}});
        QTRY_COMPARE(titleOf(logic), u"第3章 标题"_qs);
        // This is the copy that the program keeps under the book's address, not the file that was
        // imported.
        QVERIFY(QFile::resize(Folder::book().filePath(book->bookUrl), 0));
        logic->action.refreshCurrentPage(false);
        QTest::qWait(500);
        QCOMPARE(titleOf(logic), u"第3章 标题"_qs);
        // The refresh found no text in the file, so chapters and contents must still be there in
        // full number.
        QCOMPARE(await(Dbm::chapter().gets(book->bookUrl)).size(), kChapters);
        QCOMPARE(await(Dbm::content().getGains(book->bookUrl)).size(), kChapters);
        m_screen->leave();
    }

    // The program ended while another edition came in: it has fewer chapters, and the book is opened before they are stored.
    void fewerChaptersThanBefore()
    {
        const QString path = write(u"短了.txt"_qs, novel(u"长"_qs, 1));
        const BookPtr book = m_screen->import(path);
        QTRY_COMPARE(await(Dbm::chapter().gets(book->bookUrl)).size(), kChapters);
        auto* logic = m_screen->open(book, {{u"index"_qs, u"8"_qs}});
        QTRY_COMPARE(titleOf(logic), u"第9章 标题"_qs);
        m_screen->leave();
        QTRY_COMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, 8);
        // Leaves the book as an interrupted import does: marked as not yet cut, with the new file
        // in place and the old list of nine chapters in the library.
        await(Dbm::book().setUncut(book->bookUrl, true));
        const QString kept = Folder::book().filePath(book->bookUrl);
        // QFile::copy never overwrites, so the old copy has to go first.
        QVERIFY(QFile::remove(kept) && QFile::copy(write(u"新的.txt"_qs, novel(u"短"_qs, 4)), kept));

        logic = m_screen->open(await(Dbm::book().get(book->bookUrl)));
        // Still by the old list, where chapter 9 has index 8. The new file has only six chapters,
        // so that index doesn't exist in it.
        QTRY_COMPARE(titleOf(logic), u"第9章 标题"_qs);
        // Now the list is made anew under the open reader: chapters 4 to 9 remain, and chapter 9
        // goes from index 8 to 5.
        FileChapters::cutOthers();
        QTRY_COMPARE(logic->book()->chapters.size(), 6);
        QTRY_COMPARE(titleOf(logic), u"第9章 标题"_qs);
        m_screen->leave();
        QTRY_COMPARE(await(Dbm::book().get(book->bookUrl))->durChapterIndex, 5);
    }

    // From a net disk came the shelf alone. Last, since another screen answers.
    void withoutItsFile()
    {
        const QString path = write(u"没来.txt"_qs, novel(u"来"_qs, 1));
        const BookPtr book = m_screen->import(path);
        QTRY_COMPARE(await(Dbm::content().getGains(book->bookUrl)).size(), kChapters);
        // The texts and the kept file both go, so the list of chapters is there and nothing to
        // fill it from.
        await(Dbm::content().removeBook(book->bookUrl));
        QVERIFY(QFile::remove(Folder::book().filePath(book->bookUrl)));
        auto* logic = m_screen->open(await(Dbm::book().get(book->bookUrl)), {{u"index"_qs, u"2"_qs}});
        QTRY_VERIFY(logic->curPage().state == ReaderPageState::error);
        QVERIFY(logic->action.isFileMissing());
        // Answers the question for a file with the one that was imported at first, which still
        // lies in the temporary folder.
        FakeScreen::install().files = {path};
        logic->action.chooseFile();
        QTRY_COMPARE(titleOf(logic), u"第3章 标题"_qs);
        QVERIFY(!logic->action.isFileMissing());
        m_screen->leave();
    }

private:
    // Empty until the page is in order and laid out. Waiting for a title thus means waiting for
    // the text to be in view, and not just for the chapter to be chosen.
    static QString titleOf(Reader3rdLogic* logic)
    {
        const ReaderPageData& page = logic->curPage();
        return page.isNormal() && page.columns ? page.chTitle : QString();
    }
    // Overwrites a file of the same name, which is how a newer edition comes about. Without the
    // file no test makes sense, so a failure ends the program.
    QString write(const QString& name, const QString& content)
    {
        QFile file(m_folder.filePath(name));
        if (!file.open(QIODevice::WriteOnly) || file.write(content.toUtf8()) < 0)
            qFatal("can't write a file to import");
        return file.fileName();
    }

    QTemporaryDir m_folder;
    std::unique_ptr<ReadingScreen> m_screen;
};

int main(int argc, char** argv)
{
    // Read when the first window is made, so it has to stand before that.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    EditionTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "edition_test.moc"

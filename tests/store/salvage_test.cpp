// Damaged libraries: what can still be read of them comes into the new one.
#include "store/files.h"
#include "store/quarantine.h"
#include "store/salvage.h"
#include "store/tables.h"

#include "model/book.h"
#include "model/book_group.h"
#include "model/bookmark.h"
#include "model/chapter.h"
#include "model/chapter_content.h"
#include "settings/trans.h"
#include "support/fake_screen.h"

using namespace reader;
using namespace reader::store;

// Fills one data and one content database, keeps their bytes, and gives damaged copies to salvage.
// What arrives in the new database is held against the intact file: rows may be lost within
// bounds, but none may be altered or made up, and the losses reported must be the real ones.
class SalvageTest : public QObject {
    Q_OBJECT

    static constexpr int kBooks = 24, kChapters = 400, kPage = 4096;

    // Shared by the tests. The intact files "data" and "content" must stay as they are, since
    // damagedPages attaches them for comparison.
    QTemporaryDir m_folder;
    // The bytes of the intact files. Tests damage copies of them, so one case doesn't affect the
    // next.
    QByteArray m_data, m_content;

    // A file that can't be opened gives an empty array, just as an empty file does.
    static QByteArray readFile(const QString& path)
    {
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    // A failing QVERIFY leaves this function alone. The test that called it is marked as failed
    // but runs on.
    static void writeFile(const QString& path, const QByteArray& content)
    {
        QFile file(path);
        QVERIFY(file.open(QFile::WriteOnly | QFile::Truncate) && file.write(content) == content.size());
    }

    static void fillData(Connection& c)
    {
        // One transaction for 24 books and 9600 chapters. With a commit for each insert, filling
        // would take far longer.
        c.transaction([&] {
            for (int i = 0; i < kBooks; ++i) {
                const QString url = u"https://书.example/%1"_qs.arg(i);
                // The rows differ in size: bookSource grows from nothing in book 0 to 6900
                // characters in book 23. That is more than a page of 4096 bytes, so such rows go
                // on in overflow pages, which can be lost apart from their beginning.
                // lastCheckTime is set so that openedAnew can see it being cleared.
                c.insert(tables::books,
                    BookFields {.bookUrl = url,
                        .name = u"书 %1"_qs.arg(i),
                        .intro = QString(900, QChar(0x4e66)),
                        .lastCheckTime = 1,
                        .durChapterTime = 1'700'000'000'000 + i,
                        .bookSource = QString(i * 300, u'{'),
                        .shelf = true});
                QList<ChapterFields> chapters;
                for (int chapter = 0; chapter < kChapters; ++chapter)
                    chapters += ChapterFields {.url = url + '/' + QString::number(chapter),
                        .title = u"第%1章"_qs.arg(chapter),
                        .bookUrl = url,
                        .index = chapter};
                c.insert(tables::chapters, chapters);
                c.insert(tables::bookmarks, Bookmark {.bookUrl = url, .chapterIndex = i, .bookText = "here"});
            }
        });
    }
    // 480 texts, 20 for each book number, from 500 to 8643 characters long. Each is made of a
    // character of its own, so a text put under the wrong address shows up in the comparison.
    static void fillContent(Connection& c)
    {
        c.transaction([&] {
            for (int i = 0; i < kBooks * 20; ++i)
                c.insert(tables::chapterContents,
                    ChapterContent {.url = QString::number(i),
                        .bookUrl = QString::number(i % kBooks),
                        .content = QString(500 + i * 17, QChar(0x4e00 + i))});
        });
    }

private slots:
    void initTestCase()
    {
        // The database is closed before its file is read, so that the bytes kept are those of a
        // finished file.
        const auto make = [&](auto database, auto fill) {
            runNow(*database, fill);
            await(database->close());
        };
        make(std::make_unique<DataDatabase>(m_folder.filePath("data")), fillData);
        make(std::make_unique<ContentDatabase>(m_folder.filePath("content")), fillContent);
        m_data = readFile(m_folder.filePath("data"));
        m_content = readFile(m_folder.filePath("content"));
    }

    // Eight pages are gone, at places all over the files: in rows and what goes on behind them, indexes, and the schema.
    void damagedPages_data()
    {
        QTest::addColumn<bool>("isData");
        QTest::addColumn<int>("first");
        // Up to page 80 the stretches follow each other without a gap; after that one begins at
        // every 40th page. The first takes the header of the file and the root of the schema with
        // it.
        for (int first = 0; first < m_data.size() / kPage; first += first < 80 ? 8 : 40)
            QTest::addRow("data, page %d", first + 1) << true << first;
        // The same with wider steps: 0, 8, 16, then 176, 336 and on.
        for (int first = 0; first < m_content.size() / kPage; first += first < 16 ? 8 : 160)
            QTest::addRow("content, page %d", first + 1) << false << first;
    }
    void damagedPages()
    {
        QFETCH(bool, isData);
        QFETCH(int, first);
        QByteArray damaged = isData ? m_data : m_content;
        // The last stretch may reach beyond the end of the file. It is cut there, so the damaged
        // copy keeps its size.
        const qsizetype size = std::min<qsizetype>(8 * kPage, damaged.size() - first * kPage);
        // Garbage and zeros are different kinds of damage: x at first = 0 or 16, zeros at 8.
        damaged.replace(first * kPage, size, QByteArray(size, first % 16 == 0 ? 'x' : 0));
        const QString path = m_folder.filePath("damaged");
        writeFile(path, damaged);
        const QTemporaryDir folder;
        Connection target(folder.filePath("new"));
        const Salvaged salvaged = salvage(path, target, isData ? dataTables() : contentTables());
        // The damaged file is read but never written: it must be the same, byte for byte, after
        // salvage.
        QCOMPARE(readFile(path), damaged);

        // Attaches the intact file beside the new one, so that a single query can compare main
        // with whole.
        target.execute("ATTACH ? AS whole", m_folder.filePath(isData ? "data" : "content"));
        const auto count = [&](const char* sql) { return *target.value<qint64>(sql); };
        // Gives the number of rows lost, or -1 if salvage reported another number. A table that
        // isn't in the report counts as 0 missing; an empty value means that the number is
        // unknown. With 3 rows lost, a report of 3 or of unknown gives 3, and none at all gives
        // -1, which the callers refuse by asking for >= 0.
        const auto lost = [&](const Layout& table, qint64 all) {
            const qint64 missing = all - target.countX(table);
            // What isn't said to be missing is there.
            const auto said = salvaged.missing.value(table.name, 0);
            return !said || *said == missing ? missing : -1;
        };
        if (isData) {
            // A page holds a few books, or some dozen chapters.
            QVERIFY(lost(tables::books, kBooks) >= 0 && lost(tables::books, kBooks) <= 8);
            // Eight pages with up to 64 chapters each: at most 512 of the 9600 may be lost.
            QVERIFY(lost(tables::chapters, kBooks * kChapters) >= 0 && lost(tables::chapters, kBooks * kChapters) <= 8 * 64);
            // EXCEPT leaves the rows that the intact file doesn't have. Lost books don't matter
            // here, altered or invented ones do. The long columns aren't compared.
            QCOMPARE(count("SELECT count(1) FROM (SELECT book_url, name, shelf FROM main.books "
                           "EXCEPT SELECT book_url, name, shelf FROM whole.books)"),
                0);
            QCOMPARE(count("SELECT count(1) FROM (SELECT * FROM main.chapters EXCEPT SELECT * FROM whole.chapters)"), 0);
        } else {
            // At most three texts for each page, 24 of the 480.
            QVERIFY(lost(tables::chapterContents, kBooks * 20) >= 0 && lost(tables::chapterContents, kBooks * 20) <= 8 * 3);
            // A text is whole, or empty.
            QCOMPARE(count("SELECT count(1) FROM (SELECT url, content FROM main.chapter_contents WHERE content <> '' "
                           "EXCEPT SELECT url, content FROM whole.chapter_contents)"),
                0);
        }
    }

    // Killed on the way, the next start goes on. Nobody's books are cleaned up meanwhile.
    void openedAnew()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath("reader.sqlite"), old = path + ".corrupt.2026-01-01T00-00-00-000000";
        // The second half of the set-aside file is missing altogether, unlike the overwritten
        // pages above.
        writeFile(old, m_data.first(m_data.size() / 2));
        writeFile(old + "-journal", "");
        // What a salvage that was stopped leaves behind: a new database, half written. It must not
        // be taken for a finished one.
        writeFile(path + ".new", "half");
        const FakeScreen& screen = FakeScreen::install();
        DataDatabase database(path);
        // There is no file at the path itself, so these books can come from nowhere but the
        // set-aside one.
        QVERIFY(runNow(database, [](Connection& c) { return c.countX(tables::books); }) > 2);
        // Their lists of chapters may have holes.
        QCOMPARE(runNow(database, [](Connection& c) { return c.countX(tables::books, where("last_check_time > 0")); }), 0);
        QVERIFY(runNow(database, hasSetAside));
        // The question comes through the event loop, so the check is repeated while events are
        // handled, until it is there or the time is up.
        QTRY_COMPARE(screen.questions.size(), 1);
        QVERIFY(!QFileInfo::exists(path + ".new"));
    }

    // A page holds them all. Thousands of books would stand in none.
    void lostGroups()
    {
        const QString path = m_folder.filePath("groups");
        DataDatabase database(path);
        // SQLite tells the root page of a table in its schema. With a single row, that page holds
        // the whole table.
        const int page = int(runNow(database, [](Connection& c) {
            c.insert(tables::bookGroups, BookGroupFields {.groupName = u"科幻"_qs});
            // The book carries both the number and the name of its group, which is what the group
            // can be made from again.
            c.insert(tables::books, BookFields {.bookUrl = "a", .customTag = u"科幻"_qs, .group = 1, .shelf = true});
            return *c.value<qint64>("SELECT rootpage FROM sqlite_master WHERE name = 'book_groups'");
        }));
        // Closed first, so that nothing is written to the file after it has been damaged.
        await(database.close());
        // SQLite counts pages from 1: page 5 starts at 4 * 4096 = 16384.
        writeFile(path, readFile(path).replace((page - 1) * kPage, kPage, QByteArray(kPage, 'x')));
        Connection target(m_folder.filePath("regrouped"));
        const Salvaged salvaged = salvage(path, target, dataTables());
        // Number, name and show run together: group 1, 科幻, shown. The row itself was destroyed, so
        // this comes from the book.
        QCOMPARE(target.value<QString>("SELECT group_id || group_name || show FROM book_groups"), u"1科幻1"_qs);
        // A group made anew isn't reported as lost.
        QVERIFY(!salvaged.missing.contains("book_groups"));
    }
};

QTEST_GUILESS_MAIN(SalvageTest)
#include "salvage_test.moc"

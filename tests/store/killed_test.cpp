// Processes that are killed while they write: before one of the steps in which SQLite changes its files, so that each round ends
// elsewhere, however busy the machine is. The program starts itself as the one that dies.

#include "store/files.h"
#include "store/tables.h"

#include "model/book.h"
#include "model/search_keyword.h"

#include <QProcess>

#include <csignal>
#include <cstdio>

#include <sqlite3.h>
#include <unistd.h>

using namespace reader;
using namespace reader::store;

namespace {

// A global, because the functions given to SQLite are plain pointers that can't capture anything.
// Starting from 0 it only goes negative, so nothing dies without dieAt().
int stepsLeft = 0;

// Called before the real write or deletion, so that one no longer happens. SIGKILL can't be
// caught, hence nothing is flushed or tidied up on the way out.
void step()
{
    if (--stepsLeft == 0)
        raise(SIGKILL);
}

// SQLite lets tests take the place of what it calls.
void dieAt(int steps)
{
    // Has to be set before the database opens, so that the count includes the writes of opening
    // and upgrading.
    stepsLeft = steps;
    sqlite3_initialize();
    sqlite3_vfs* const files = sqlite3_vfs_find(nullptr);
    // An unknown name ends the process loudly. Otherwise its calls would go uncounted and the kill
    // would come later than asked, or not at all.
    const auto replace = [files](const char* name, auto function) {
        if (files->xSetSystemCall(files, name, reinterpret_cast<sqlite3_syscall_ptr>(function)) != SQLITE_OK)
            qFatal("SQLite calls no %s", name);
    };
    // The plus turns the lambda into a plain function pointer, which the cast needs. Both names
    // below share it, since it depends on the build which of them SQLite calls.
    constexpr auto writeAt = +[](int file, const void* bytes, size_t size, off_t place) {
        step();
        return pwrite(file, bytes, size, place);
    };
    replace(
        "write", +[](int file, const void* bytes, size_t size) {
            step();
            return write(file, bytes, size);
        });
    replace("pwrite", writeAt);
    replace("pwrite64", writeAt);
    // Where a commit ends with the deletion of its journal, dying just before leaves a journal
    // that the next opening has to roll back.
    replace(
        "unlink", +[](const char* path) {
            step();
            return unlink(path);
        });
}

// Each transaction writes a word and what belongs to it, then says so.
void writeWords(Database& database)
{
    // Numbers start at the count of stored words, so a new process goes on where the last one was
    // killed and leaves no gap. The loop has no end of its own.
    for (qint64 number = runNow(database, [](Connection& c) { return c.countX(tables::searchKeywords); });; ++number) {
        runNow(database, [number](Connection& c) {
            c.transaction([&] {
                const auto word = QString::number(number);
                c.insert(tables::searchKeywords, SearchKeyword {.word = word, .usage = number});
                // The length changes with each number, so transactions touch different amounts of
                // pages: 1 gives 37 characters, 243 gives 8991 and 244 only 28.
                c.insert(tables::books, BookFields {.bookUrl = word, .intro = QString(qsizetype(number * 37 % 9000), 'x')});
                // Also changes an old row each time. Its order must later equal the last number,
                // which shows a transaction that was applied in part.
                c.update(tables::books, {set<&BookFields::order>(number)}, where("book_url = '0'"));
            });
        });
        // Reached only after the commit, so a printed number is a promise. Without the flush it
        // would sit in the buffer of the pipe and die with the process.
        std::printf("%lld\n", number);
        std::fflush(stdout);
    }
}

}

class KilledTest : public QObject {
    Q_OBJECT

private slots:
    void committedRowsStay()
    {
        const QTemporaryDir folder;
        const auto path = folder.filePath("killed.sqlite");
        qint64 committed = 0;
        for (int round = 0; round < 40; ++round) {
            // The kill moves from step 3 to step 666 over the rounds. Adding 1 turns the last
            // number into a count: 11 means 12 rows, and -1, nothing printed, means none. The
            // maximum keeps the earlier count when a round dies before its first line.
            committed = std::max(committed, runAndKill(path, 3 + round * 17) + 1);
            DataDatabase database(path);
            const auto words = runNow(database, [](Connection& c) {
                return c.column<qint64>("SELECT usage FROM search_keywords JOIN books ON book_url = word ORDER BY usage");
            });
            // The last one may have been committed without a word of it.
            QVERIFY(words.size() == committed || words.size() == committed + 1);
            // The words must be 0, 1, 2 and so on. As the join needs both rows and the books are
            // counted below, neither half of a transaction can stand alone.
            for (qsizetype i = 0; i < words.size(); ++i)
                QCOMPARE(words[i], i);
            QCOMPARE(runNow(database, [](Connection& c) { return c.countX(tables::books); }), words.size());
            if (!words.isEmpty())
                QCOMPARE(
                    runNow(database, [](Connection& c) { return c.select(tables::books, where("book_url = '0'"))[0].order; }),
                    words.last());
            committed = words.size();
        }
        // Guards against rounds that all die too early to prove anything.
        QVERIFY(committed > 10);
        // A file left by a killed process must be recovered, not set aside as corrupt.
        QCOMPARE(QDir(folder.path()).entryList({"*.corrupt.*"}), QStringList());
    }

    // Books in group -2 and the lower version make the next opening upgrade the file. The eight
    // processes die at steps 1, 30, 59 and so on up to 204, and whoever comes next has to finish
    // the work.
    void upgradeGoesOn()
    {
        const QTemporaryDir folder;
        const auto path = folder.filePath("old.sqlite");
        {
            DataDatabase database(path);
            runNow(database, [](Connection& c) {
                QList<BookFields> books;
                for (int i = 0; i < 3000; ++i)
                    books += BookFields {.bookUrl = QString::number(i), .group = -2};
                c.insert(tables::books, books);
                c.execute("PRAGMA user_version = 4");
            });
        }
        for (int round = 0; round < 8; ++round)
            runAndKill(path, 1 + round * 29);
        DataDatabase database(path);
        // At least 3000, because a process that gets past the upgrade goes on to add books.
        QVERIFY(runNow(database, [](Connection& c) { return c.countX(tables::books, where("\"group\" = 0")); }) >= 3000);
    }

private:
    // The last number that the process wrote before its end, or -1.
    static qint64 runAndKill(const QString& path, int steps)
    {
        QProcess process;
        process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        process.start(QCoreApplication::applicationFilePath(), {"--write", path, QString::number(steps)});
        // Waits without a limit, as the process ends only when it is killed.
        process.waitForFinished(-1);
        const auto lines = process.readAllStandardOutput().split('\n');
        // Each number ends with a line break, so the last piece is what follows the final break:
        // "0\n1\n" gives "0", "1" and "", and the answer is 1. Without output there is a single
        // empty piece.
        return lines.size() < 2 ? -1 : lines[lines.size() - 2].toLongLong();
    }
};

int main(int argc, char** argv)
{
    QCoreApplication application(argc, argv);
    if (argc == 4 && QByteArray(argv[1]) == "--write") {
        // Takes the messages of the database away from the error channel, which the parent passes
        // on.
        const Log silence;
        dieAt(QByteArray(argv[3]).toInt());
        DataDatabase database(QString::fromLocal8Bit(argv[2]));
        writeWords(database);
    }
    KilledTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "killed_test.moc"

// The store against a plain loop over the C API, both on the same machine in the same run. Each benchmark gives its
// own figure: a ratio, or milliseconds.

#include "store/reader_database.h"
#include "store/tables.h"

#include "model/chapter.h"
#include "model/chapter_content.h"
#include "support/outcome.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QLoggingCategory>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>
#include <sqlite3.h>

using namespace reader;
using namespace reader::store;

namespace {

// In memory where there is such a folder, so that the disk's moods stay out of the figures.
QString folderPath()
{
    // The path is a template: QTemporaryDir appends random characters, so two runs at once don't
    // share files. Being static, the folder is removed when the program ends, after the benchmarks
    // that made their own folders under it.
    static const QTemporaryDir folder(QDir("/dev/shm").exists() ? "/dev/shm/store_bench" : QDir::tempPath() + "/store_bench");
    return folder.path();
}

// Waits for the job and hands back what it returned. The jobs here that only write return 0 for
// that reason.
template <typename F> auto run(Database& database, F job) { return await(database.run(std::move(job))); }

// The shortest time of all rounds: other work on the machine only makes them longer.
class Best {
public:
    // Starts from infinity, so the first round sets the value and later ones can only lower it.
    // Nanoseconds divided by 1e6 are milliseconds: 2,500,000 become 2.5.
    void measure(const std::function<void()>& work)
    {
        QElapsedTimer timer;
        timer.start();
        work();
        m_milliseconds = std::min(m_milliseconds, double(timer.nsecsElapsed()) / 1e6);
    }
    double value() const { return m_milliseconds; }

private:
    double m_milliseconds = std::numeric_limits<double>::infinity();
};

// Book and index are both part of the URL, so no two rows of different books share one. The ranges
// touch without overlapping: chapter 2 goes from 6000 to 9000, where chapter 3 starts.
QList<ChapterFields> chaptersOf(const QString& book, int count)
{
    QList<ChapterFields> chapters;
    for (int i = 0; i < count; ++i)
        chapters += ChapterFields {.url = QString("https://site.example/%1/%2.html").arg(book).arg(i),
            .title = QString("第%1章 山中方一日，世上已千年").arg(i),
            .baseUrl = "https://site.example/" + book,
            .bookUrl = book,
            .index = i,
            .tag = "第一卷",
            .start = i * 3000,
            .end = (i + 1) * 3000};
    return chapters;
}

// What one would write by hand for this one table.
class PlainLoop {
public:
    // Takes the table's definition from the store, so that both sides fill the same columns. The
    // index lets load() find one book without going through the whole table.
    explicit PlainLoop(const QString& path)
    {
        sqlite3_open(path.toUtf8(), &m_database);
        execute(tables::chapters.createStatement());
        execute("CREATE INDEX chapters_by_book ON chapters (book_url)");
    }
    ~PlainLoop() { sqlite3_close(m_database); }

    void store(const QList<ChapterFields>& chapters)
    {
        // One transaction for the whole list. Without it SQLite would commit, and sync, after each
        // row.
        execute("BEGIN");
        auto* statement
            = prepare("INSERT OR REPLACE INTO chapters (url, title, is_volume, base_url, book_url, \"index\", is_vip, "
                      "is_pay, is_read, is_gain, resource_url, tag, start, \"end\", start_fragment_id, "
                      "end_fragment_id, variable) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)");
        // SQLITE_TRANSIENT makes SQLite copy the bytes at once. The buffer dies when this lambda
        // returns, long before the statement is stepped.
        const auto text = [&](int index, const QString& value) {
            const auto utf8 = value.toUtf8();
            sqlite3_bind_text(statement, index, utf8.constData(), int(utf8.size()), SQLITE_TRANSIENT);
        };
        for (const auto& chapter : chapters) {
            // Parameters count from 1 in the order of the column list above. A column that is
            // added must be put in both places, and in load().
            text(1, chapter.url);
            text(2, chapter.title);
            sqlite3_bind_int64(statement, 3, chapter.isVolume);
            text(4, chapter.baseUrl);
            text(5, chapter.bookUrl);
            sqlite3_bind_int64(statement, 6, chapter.index);
            sqlite3_bind_int64(statement, 7, chapter.isVip);
            sqlite3_bind_int64(statement, 8, chapter.isPay);
            sqlite3_bind_int64(statement, 9, chapter.isRead);
            sqlite3_bind_int64(statement, 10, chapter.isGain);
            text(11, chapter.resourceUrl);
            text(12, chapter.tag);
            sqlite3_bind_int64(statement, 13, chapter.start);
            sqlite3_bind_int64(statement, 14, chapter.end);
            text(15, chapter.startFragmentId);
            text(16, chapter.endFragmentId);
            text(17, chapter.variable);
            sqlite3_step(statement);
            // A statement must be reset before it can be bound again. Old bindings survive the
            // reset, which does no harm as all 17 are set anew for each row.
            sqlite3_reset(statement);
        }
        // sqlite3_close() refuses to close a database that still has open statements, so each one
        // is finalized.
        sqlite3_finalize(statement);
        execute("COMMIT");
    }

    QList<ChapterFields> load(const QString& book)
    {
        auto* statement
            = prepare("SELECT url, title, is_volume, base_url, book_url, \"index\", is_vip, is_pay, is_read, is_gain, "
                      "resource_url, tag, start, \"end\", start_fragment_id, end_fragment_id, variable FROM chapters "
                      "WHERE book_url = ? ORDER BY \"index\"");
        const auto utf8 = book.toUtf8();
        sqlite3_bind_text(statement, 1, utf8.constData(), int(utf8.size()), SQLITE_TRANSIENT);
        // A NULL column gives a null pointer and the size 0, which fromUtf8() turns into a null
        // string.
        const auto text = [&](int column) {
            return QString::fromUtf8(
                reinterpret_cast<const char*>(sqlite3_column_text(statement, column)), sqlite3_column_bytes(statement, column));
        };
        const auto number = [&](int column) { return qint64(sqlite3_column_int64(statement, column)); };
        // The fields are filled by position, so the SELECT must name the columns in the order of
        // the members of ChapterFields. Columns count from 0 here, unlike the parameters.
        QList<ChapterFields> chapters;
        while (sqlite3_step(statement) == SQLITE_ROW)
            chapters += ChapterFields {text(0), text(1), number(2), text(3), text(4), number(5), number(6), number(7), number(8),
                number(9), text(10), text(11), number(12), number(13), text(14), text(15), text(16)};
        sqlite3_finalize(statement);
        return chapters;
    }

private:
    void execute(const char* sql) { sqlite3_exec(m_database, sql, nullptr, nullptr, nullptr); }
    // The caller owns the statement and has to finalize it. The -1 reads the SQL up to its
    // terminating zero.
    sqlite3_stmt* prepare(const char* sql)
    {
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(m_database, sql, -1, &statement, nullptr);
        return statement;
    }
    sqlite3* m_database = nullptr;
};

// In each round both sides store and load the same 5000 chapters in turn, so a change in the
// machine's speed meets both. The ratios are made from the best times: 1.2 means that the store
// takes a fifth longer than the plain loop.
void storeAndLoadChapters(benchmark::State& state)
{
    const QTemporaryDir folder(folderPath() + "/chapters");
    PlainLoop plain(folder.filePath("plain.sqlite"));
    DataDatabase database(folder.filePath("store.sqlite"));
    // An empty job, so that what the store does only at its first use isn't counted in a round.
    run(database, [](Connection&) { return 0; });

    Best plainStore, plainLoad, storeStore, storeLoad;
    int number = 0;
    for (auto _ : state) {
        // A new book each round, so rows are added and both tables grow alike: after 40 rounds
        // they hold 200,000 chapters.
        const auto book = QString::number(number++);
        const auto chapters = chaptersOf(book, 5000);
        plainStore.measure([&] { plain.store(chapters); });
        storeStore.measure(
            [&] { run(database, [chapters](Connection& c) { return c.insertOrReplace(tables::chapters, chapters), 0; }); });
        plainLoad.measure([&] { benchmark::DoNotOptimize(plain.load(book)); });
        storeLoad.measure([&] {
            const auto found = run(database, [book](Connection& c) {
                return c.select<Chapter>(tables::chapters, where("book_url = ? ORDER BY \"index\"", book));
            });
            // A load that loses rows would look fast, so it ends the benchmark with an error.
            if (found.size() != 5000)
                state.SkipWithError("chapters are missing");
        });
    }
    state.counters["store_ratio"] = storeStore.value() / plainStore.value();
    state.counters["load_ratio"] = storeLoad.value() / plainLoad.value();
    state.counters["store_ms"] = storeStore.value();
    state.counters["load_ms"] = storeLoad.value();
}
BENCHMARK(storeAndLoadChapters)->Iterations(40)->Unit(benchmark::kMillisecond);

// The number of rows stays at a million while the length of a book varies: 1000 books of 1000
// chapters, or 200 books of 5000.
void chapterListAmongAMillion(benchmark::State& state)
{
    const auto length = int(state.range(0));
    const QTemporaryDir folder(folderPath() + "/million");
    DataDatabase database(folder.filePath("store.sqlite"));
    run(database, [length](Connection& c) {
        return c.transaction([&] {
            for (int book = 0; book < 1'000'000 / length; ++book)
                c.insertOrReplace(tables::chapters, chaptersOf(QString::number(book), length));
            return 0;
        });
    });
    Best best;
    int number = 0;
    for (auto _ : state) {
        // Steps through the books in a scattered order, so that neighbours aren't read one after
        // another. Of 1000 books it takes 0, 919, 838 and so on. 7919 has no factor in common with
        // 1000 or 200, so 100 rounds meet 100 different books.
        const auto book = QString::number(number++ * 7919 % (1'000'000 / length));
        best.measure([&] {
            const auto found = run(database, [book](Connection& c) {
                return c.select<Chapter>(tables::chapters, where("book_url = ? ORDER BY \"index\"", book));
            });
            if (found.size() != length)
                state.SkipWithError("chapters are missing");
        });
    }
    state.counters["best_ms"] = best.value();
}
BENCHMARK(chapterListAmongAMillion)->Arg(1000)->Arg(5000)->Iterations(100)->Unit(benchmark::kMillisecond);

// A content file as an earlier build left it, that is without the helper index.
void firstStatementOnLargeFile(benchmark::State& state)
{
    const QTemporaryDir folder(folderPath() + "/content");
    const auto path = folder.filePath("content.sqlite");
    {
        // The inner scope closes the database before the rounds open the file again. It holds
        // 22,000 texts for 44 books; each text is 9000 bytes in UTF-8, about 198 MB in all.
        ContentDatabase database(path);
        run(database, [](Connection& c) {
            return c.transaction([&] {
                for (int i = 0; i < 22'000; ++i)
                    c.insertOrReplace(tables::chapterContents,
                        ChapterContent {
                            .url = QString::number(i), .bookUrl = QString::number(i / 500), .content = QString(3000, u'书')});
                return 0;
            });
        });
    }
    Best check, first;
    double interfacePause = std::numeric_limits<double>::infinity();
    for (auto _ : state) {
        {
            // This connection must be gone before the store opens the file. The index is dropped
            // in each round, as the store may have made it again in the round before.
            Connection connection(path);
            connection.execute("DROP INDEX IF EXISTS chapter_contents_book_url");
            check.measure([&] { connection.execute("PRAGMA quick_check"); });
        }
        ContentDatabase database(path);
        double longestPause = 0;
        QElapsedTimer pause;
        pause.start();
        QTimer ticks;
        // Each tick notes the time since the last one and starts the clock again. A thread that is
        // held for 30 ms delays the tick, and the gap shows as 30 or more; a free one shows little
        // more than the timer's 1 ms.
        QObject::connect(&ticks, &QTimer::timeout,
            [&] { longestPause = std::max(longestPause, double(pause.nsecsElapsed()) / 1e6), pause.start(); });
        ticks.start(1);
        // The time includes whatever the store does before it runs its first job. The query relies
        // on sqlite_master having a row, which it does once there is a table.
        first.measure(
            [&] { run(database, [](Connection& c) { return *c.value<qint64>("SELECT 1 as count FROM sqlite_master"); }); });
        // The longest pause within a round, but the shortest of these over all rounds, since other
        // work on the machine only lengthens them.
        interfacePause = std::min(interfacePause, longestPause);
    }
    state.counters["file_mb"] = double(QFileInfo(path).size()) / 1e6;
    state.counters["quick_check_ms"] = check.value();
    // The two minima may come from different rounds, so a very small difference can even fall
    // below zero.
    state.counters["more_than_check_ms"] = first.value() - check.value();
    state.counters["interface_pause_ms"] = interfacePause;
}
BENCHMARK(firstStatementOnLargeFile)->Iterations(10)->Unit(benchmark::kMillisecond);

}

int main(int argc, char** argv)
{
    QCoreApplication application(argc, argv);
    // Log lines of the info level would be written during the measured work and add to its time.
    QLoggingCategory::setFilterRules("*.info=false");
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}

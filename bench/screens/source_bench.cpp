// The page of the book sources over 5,000 of them: opening it, each letter of a search, and what is done to all at once.
// `longest ms` is the longest step on the interface thread.
#include "books/import/json_import.h"
#include "source_window.h"
#include "support/actions.h"
#include "support/book_site.h"
#include "support/fake_screen.h"

#include <benchmark/benchmark.h>
#include <curl/curl.h>
#include <sqlite3.h>

#include <QElapsedTimer>

using namespace reader;

namespace {

// What tiles show, without anything around SQLite.
double readAlone(const QByteArray& keyword)
{
    sqlite3* database = nullptr;
    sqlite3_open((Folder::data().filePath("reader.sqlite")).toUtf8(), &database);
    sqlite3_stmt* statement = nullptr;
    // ?1 stands three times for the same value, so one bind fills all of them.
    sqlite3_prepare_v2(database,
        "SELECT book_source_url, book_source_name, book_source_group, weight, respond_time, enabled, enabled_explore, "
        "explore_url, rule_explore, login_url FROM book_sources WHERE book_source_name LIKE ?1 OR book_source_url LIKE ?1 OR "
        "book_source_group LIKE ?1 ORDER BY weight DESC, respond_time, last_update_time DESC",
        -1, &statement, nullptr);
    const auto read = [&] {
        // The statement runs twice, and SQLite refuses to bind to one that has been stepped and
        // not reset. SQLITE_TRANSIENT makes it copy the keyword.
        sqlite3_reset(statement);
        sqlite3_bind_text(statement, 1, keyword, -1, SQLITE_TRANSIENT);
        qint64 sum = 0;
        while (sqlite3_step(statement) == SQLITE_ROW) {
            // Touches each value, so that SQLite has to fetch it from the row. Columns 3 to 6,
            // from weight to enabled_explore, are read as numbers and the rest as text, of which
            // the first byte goes into the sum.
            for (int column = 0; column < 10; ++column)
                sum += column >= 3 && column < 7 ? sqlite3_column_int64(statement, column)
                                                 : *static_cast<const uchar*>(sqlite3_column_text(statement, column));
        }
        benchmark::DoNotOptimize(sum);
    };
    // As the program's own connection, it has read them before.
    read();
    QElapsedTimer timer;
    timer.start();
    read();
    const double time = double(timer.nsecsElapsed()) / 1e6;
    // Has to come before the close, which fails with SQLITE_BUSY while a statement is left and
    // keeps the connection open.
    sqlite3_finalize(statement);
    sqlite3_close(database);
    return time;
}

void typingALetter(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    // One more letter each time, and five times through the four words in 20 iterations. After
    // "class." the next word is shorter again, so that search widens the list.
    const char* words[] {"cla", "clas", "class", "class."};
    double longest = 0;
    double own = 0;
    double alone = 0;
    int i = 0;
    for (auto _ : state) {
        const char* word = words[i++ % 4];
        // The percent signs let LIKE find the word anywhere: "cla" becomes "%cla%". It runs before
        // the timer starts, so the two reads don't overlap.
        alone += readAlone("%" + QByteArray(word) + "%");
        QElapsedTimer timer;
        timer.start();
        longest = std::max(longest,
            until(
                window, [] { return !service().reload()->isRunning(); },
                [word] { service().scope()->search(QString::fromLatin1(word)); }));
        own += double(timer.nsecsElapsed()) / 1e6;
    }
    // Takes the search back, so that the benchmarks after this one find all the sources in the
    // list.
    service().scope()->search({});
    state.counters["ratio"] = own / alone;
    state.counters["longest ms"] = longest;
}
BENCHMARK(typingALetter)->Unit(benchmark::kMillisecond)->Iterations(20);

void openingThePage(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    double longest = 0;
    double slowest = 0;
    for (auto _ : state) {
        Navigator::shared().close();
        window.rest();
        QElapsedTimer timer;
        timer.start();
        // The tap has a turn of its own.
        const double start = threadTime();
        Navigator::shared().open(QStringLiteral("/source"));
        const double first = threadTime() - start;
        // Painted means that nothing is being loaded and the view has grown at least as high as
        // the list around it. While the view has no height yet, the test fails even if the loading
        // is over. The item is looked up for each test, since it belongs to the page that has just
        // been opened.
        const auto isPainted = [&] {
            const QQuickItem* list = window.find(QStringLiteral("records"));
            return !service().reload()->isRunning() && list->property("view").value<QQuickItem*>()->height() >= list->height();
        };
        longest = std::max({longest, first, until(window, isPainted)});
        // Time on the clock from the tap to the painted page, waits included, while `longest ms`
        // looks at single steps.
        slowest = std::max(slowest, double(timer.nsecsElapsed()) / 1e6);
    }
    state.counters["slowest ms"] = slowest;
    state.counters["longest ms"] = longest;
}
BENCHMARK(openingThePage)->Unit(benchmark::kMillisecond)->Iterations(20);

// What is done to all of them; deleting them comes last.
// With what the user answers to the question that some ask first.
void actingOnAll(benchmark::State& state, const char* action, const QVariant& answer = {})
{
    SteppedWindow& window = sourceWindow();
    FakeScreen& screen = FakeScreen::install();
    screen.target = FsEntities::documentsPath() + "/all.json";
    // Switched off again after the loop, so that the benchmarks that follow don't begin in the
    // middle of a selection.
    service().editor()->setActive(true);
    window.rest();
    double longest = 0;
    for (auto _ : state) {
        longest = std::max(longest, window.step([] { service().list()->selectAll(); }));
        // isDone takes any toast as the end, so one from the round before would end this round at
        // once.
        screen.toasts.clear();
        // An action that asks first is run here, outside of what is measured, and rest lets its
        // question open. The step below then measures the answer, which closes the question;
        // without an answer it measures the action itself.
        if (answer.isValid()) {
            run(service().editor()->actions(), action);
            window.rest();
        }
        // The actions end in different ways: some report with a toast, others leave nothing
        // selected.
        const auto isDone = [&] { return !screen.toasts.isEmpty() || service().list()->selectedKeys().isEmpty(); };
        longest = std::max(longest, until(window, isDone, [&] {
            answer.isValid() ? Navigator::shared().close(answer) : run(service().editor()->actions(), action);
        }));
        // The page may still be busy after the toast, so a hundred more steps count.
        for (int i = 0; i < 100; ++i)
            longest = std::max(longest, window.step());
        // The speed test and the check may still be at work on thousands of sources when the round
        // is over. Stopped here, they can't run into the next one.
        service().speedTest()->stop();
        service().check()->terminate();
    }
    service().editor()->setActive(false);
    state.counters["longest ms"] = longest;
}
// The library runs them in the order in which they stand here, and each finds the sources as the
// ones before left them. That is why the removal has to stay last.
BENCHMARK_CAPTURE(actingOnAll, enable, "common_disable")->Unit(benchmark::kMillisecond)->Iterations(1);
// The second argument only becomes text in the benchmark's label, so a keyword like export may
// stand there.
BENCHMARK_CAPTURE(actingOnAll, export, "common_export")->Unit(benchmark::kMillisecond)->Iterations(3);
BENCHMARK_CAPTURE(actingOnAll, speed, "source_inspect")->Unit(benchmark::kMillisecond)->Iterations(3);
BENCHMARK_CAPTURE(actingOnAll, test, "source_detect", QVariantList {0, 0})->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(actingOnAll, move, "shelf_moveTo", QStringLiteral("moved"))->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(actingOnAll, remove, "common_delete")->Unit(benchmark::kMillisecond)->Iterations(1);

// Parsing its text, and one transaction that inserts rows like the ones that the program has stored.
double importAlone(const QByteArray& text)
{
    sqlite3* database = nullptr;
    sqlite3_open(Folder::data().filePath("reader.sqlite").toUtf8(), &database);
    sqlite3_stmt* select = nullptr;
    sqlite3_prepare_v2(database, "SELECT * FROM book_sources", -1, &select, nullptr);
    std::vector<sqlite3_value*> values;
    while (sqlite3_step(select) == SQLITE_ROW) {
        for (int column = 0; column < sqlite3_column_count(select); ++column)
            values.push_back(sqlite3_value_dup(sqlite3_column_value(select, column)));
    }
    // Has to be asked before the statement is finalized.
    const int columns = sqlite3_column_count(select);
    sqlite3_finalize(select);
    // sqlite3_exec takes several statements in one string, as the next call of run needs.
    const auto run = [&](const QByteArray& sql) { sqlite3_exec(database, sql, nullptr, nullptr, nullptr); };
    const QString copy = FsEntities::documentsPath() + "/copy.sqlite";
    // A file from the round before would still have the table and its rows, so that the schema
    // couldn't be created again.
    QFile::remove(copy);
    run("ATTACH '" + copy.toUtf8() + "' AS copy; PRAGMA copy.journal_mode = WAL");
    sqlite3_stmt* schema = nullptr;
    // Comparing NULL gives NULL, so this passes over entries without SQL, such as the indexes that
    // SQLite makes by itself for a primary key. They come with the table.
    sqlite3_prepare_v2(
        database, "SELECT sql FROM main.sqlite_master WHERE tbl_name = 'book_sources' AND sql <> ''", -1, &schema, nullptr);
    while (sqlite3_step(schema) == SQLITE_ROW) {
        QByteArray sql(reinterpret_cast<const char*>(sqlite3_column_text(schema, 0)));
        // Puts the attached database in front of the name. For an index it goes before the index,
        // not the table: "CREATE INDEX one ON book_sources" becomes "CREATE INDEX copy.one ON
        // book_sources".
        sql.replace("CREATE TABLE ", "CREATE TABLE copy.").replace("INDEX ", "INDEX copy.");
        run(sql);
    }
    sqlite3_finalize(schema);

    QElapsedTimer timer;
    timer.start();
    benchmark::DoNotOptimize(Json::parse(text.begin(), text.end()));
    // One transaction around all the rows. Without it each insert would be committed by itself,
    // which takes far longer.
    run("BEGIN");
    sqlite3_stmt* insert = nullptr;
    // One question mark per column: three columns would give "(?, ?, ?)".
    sqlite3_prepare_v2(database, "INSERT INTO copy.book_sources VALUES (?" + QByteArray(", ?").repeated(columns - 1) + ")", -1,
        &insert, nullptr);
    int rows = 0;
    // The values lie row after row, so i is where a row begins: with 30 columns, row 2 begins at
    // 60. SQLite counts parameters from 1 but columns from 0, hence the column + 1.
    for (std::size_t i = 0; i < values.size(); i += columns) {
        for (int column = 0; column < columns; ++column)
            sqlite3_bind_value(insert, column + 1, values[i + column]);
        rows += sqlite3_step(insert) == SQLITE_DONE;
        // Makes the statement ready for the next row; its values can't be bound before that.
        sqlite3_reset(insert);
    }
    sqlite3_finalize(insert);
    run("COMMIT");
    const double time = double(timer.nsecsElapsed()) / 1e6;
    std::ranges::for_each(values, sqlite3_value_free);
    sqlite3_close(database);
    // An insert that failed isn't counted in rows. With fewer than 5,000 the result is 0, which
    // drives the ratio up instead of passing for a quick import.
    return rows == 5000 ? time : 0;
}

void importing(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    const QString text = QString::fromUtf8(sourceList());
    QStringList urls;
    // The addresses are noted while the list is full, because each round removes the sources by
    // them before it imports the same ones again.
    for (const SourceFace& source : service().list()->records())
        urls.append(source.url);
    double longest = 0;
    double own = 0;
    double alone = 0;
    for (auto _ : state) {
        // Must come before the removal: it copies the rows that the program has stored, and after
        // it there would be none.
        alone += importAlone(sourceList());
        await(Dbm::bookSource().removeIds(urls));
        window.rest();
        std::optional<Deferred<JsonImport>> import;
        QElapsedTimer timer;
        timer.start();
        // until runs the beginning first, so the optional has its import when isDone is asked.
        longest = std::max(
            longest, until(window, [&] { return import->isDone(); }, [&] { import = share<JsonImport>(importJson(text)); }));
        // The ratio is about the import alone, so the clock stops here. The refilling of the list
        // still counts for the longest step.
        own += double(timer.nsecsElapsed()) / 1e6;
        longest = std::max(longest, until(window, [] { return service().list()->count() >= 5000; }));
    }
    state.counters["ratio"] = own / alone;
    state.counters["longest ms"] = longest;
}
BENCHMARK(importing)->Unit(benchmark::kMillisecond)->Iterations(5);

constexpr int siteCount = 200;
constexpr int atOnce = 4;

// The same pages as a check fetches, by libcurl: one after another for each source.
double fetchAlone(const QList<QByteArray>& pages)
{
    struct Fetch {
        CURL* handle;
        int page;
    };
    CURLM* multi = curl_multi_init();
    int begun = 0;
    // The page's number travels with the handle as its private pointer, so that the end of a
    // transfer tells which page comes next. libcurl copies the address.
    const auto begin = [&](CURL* handle, int page) {
        curl_easy_setopt(handle, CURLOPT_URL, pages[page].constData());
        curl_easy_setopt(handle, CURLOPT_PRIVATE, reinterpret_cast<void*>(qintptr(page)));
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, +[](char*, size_t, size_t size, void*) { return size; });
        curl_multi_add_handle(multi, handle);
    };
    QElapsedTimer timer;
    timer.start();
    for (; begun < atOnce; ++begun)
        begin(curl_easy_init(), 0);
    // Counts sources, not pages: a source has ended when its last page has.
    for (int ended = 0; ended < siteCount;) {
        int running = 0;
        curl_multi_perform(multi, &running);
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
            CURL* handle = message->easy_handle;
            void* page = nullptr;
            curl_easy_getinfo(handle, CURLINFO_PRIVATE, &page);
            curl_multi_remove_handle(multi, handle);
            // The same handle goes on to the source's next page, so its pages come one after
            // another while up to four sources are under way. With three pages it fetches 0, 1 and
            // 2; then 3 is no longer below the size and the place goes to a new source.
            if (const int next = int(qintptr(page)) + 1; next < pages.size()) {
                begin(handle, next);
            } else {
                ++ended;
                curl_easy_cleanup(handle);
                // Four have begun before the loop and 196 are added here, 200 in all. The number
                // keeps growing after that without starting more.
                if (begun++ < siteCount)
                    begin(curl_easy_init(), 0);
            }
        }
        if (ended < siteCount)
            curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
    }
    const double time = double(timer.nsecsElapsed()) / 1e6;
    curl_multi_cleanup(multi);
    return time;
}

void massTest(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    FakeScreen& screen = FakeScreen::install();
    BookSite site("Site");
    site.site().delay = std::chrono::milliseconds(50);
    QList<BookSourceFields> sources;
    QStringList urls;
    for (int i = 0; i < siteCount; ++i) {
        sources.append(site.source());
        sources.last().bookSourceUrl += "/" + QString::number(i);
        // The check is expected to raise the weight, so 0 tells the sources that haven't been
        // tested. The query for "weight > 0" below relies on it.
        sources.last().weight = 0;
        urls.append(sources.last().bookSourceUrl);
    }
    double own = 0;
    double alone = 0;
    double longest = 0;
    window.rest();
    for (auto _ : state) {
        // Also puts back the weight of 0 that the round before has changed; otherwise old results
        // would pass for new ones.
        await(Dbm::bookSource().upsertAll(sources));
        until(window, [] { return service().list()->count() == 5000 + siteCount; });
        window.rest();
        // The requests are counted and sorted by page below, and must be this round's own.
        site.site().forget();
        screen.questions.clear();
        QElapsedTimer timer;
        // The check asks how to test before it begins. The step lets the question open, and the
        // clock starts with the answer, so asking isn't part of the time.
        start(service().check()->add(urls), QStringLiteral("testing sources"));
        window.step();
        timer.start();
        Navigator::shared().close(QVariantList {0, 0});
        longest = std::max(longest, until(window, [&] { return !screen.questions.isEmpty(); }));
        own += double(timer.nsecsElapsed()) / 1e6;
        const auto tested = await(Dbm::bookSource().getFaces({"weight > 0"}, {}, site.site().url()));
        if (tested.size() != siteCount)
            state.SkipWithError("sources are missing");
        const auto requests = site.site().requests();
        state.counters["requests"] = double(requests.size()) / siteCount;
        QList<QByteArray> pages;
        QSet<QByteArray> known;
        // Picks one page of each kind, in the order in which they were first asked for. Front
        // pages end in the source's number, so /7 and /12 both count as "/" and one of them stands
        // for all. fetchAlone then fetches this list once per source.
        for (const auto& request : requests) {
            // Each source has a front page of its own.
            const QByteArray kind = isdigit(request.path.back()) ? QByteArray("/") : request.path;
            if (!known.contains(kind))
                pages.append(site.site().url().toUtf8() + request.target);
            known.insert(kind);
        }
        alone += fetchAlone(pages);
    }
    // Leaves the store with the sources that it had before.
    await(Dbm::bookSource().removeIds(urls));
    state.counters["ratio"] = own / alone;
    state.counters["longest ms"] = longest;
}
BENCHMARK(massTest)->Unit(benchmark::kMillisecond)->Iterations(2);

}

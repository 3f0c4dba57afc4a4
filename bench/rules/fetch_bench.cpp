// Searches 200 tested sources on a site that takes 50 ms for each answer, 16 at a time, against libcurl alone fetching
// the same pages. `ratio` is the time against libcurl's, `held_ms` and `worked_ms` how long the interface thread was held
// at most.
#include "rules/source_http.h"
#include "script/js_engine.h"
#include "settings/folder.h"
#include "settings/prefs.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/search_book_dbm.h"
#include "support/outcome.h"
#include "support/pulse.h"
#include "support/test_site.h"

#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include <QElapsedTimer>
#include <QTemporaryDir>

using namespace reader;

namespace {

constexpr int kSources = 200;
// Both sides keep to this number: libcurl begins 16 transfers at first and replaces each that
// ends, and searchAll starts 16 tasks. With 50 ms for an answer, 200 searches take 200 / 16 =
// 12.5, so 13 rounds and at least 650 ms on either side. What goes beyond that is the cost to
// compare.
constexpr int kAtOnce = 16;

QByteArray resultPage()
{
    // Twenty hits a page. searchSources counts on this number when it checks for kSources * 20
    // books, so change both together.
    QByteArray page = "<html><body><div class=list>";
    for (int i = 0; i < 20; ++i) {
        const QByteArray number = QByteArray::number(i);
        page += "<div class=item><img src='/cover/" + number + ".jpg'><h3><a href='/book/" + number + "'>书名" + number
            + "</a></h3><p class=author>作者：张三</p><p class=intro>" + QByteArray("一段简介。").repeated(30)
            + "</p><span class=kind>玄幻</span><span class=last>第" + number + "章</span></div>";
    }
    return page + "</div></body></html>";
}

BookSourcePtr makeSource(const TestSite& site, int number)
{
    auto source = std::make_shared<BookSource>();
    // The number gives each source an address of its own, while the search address begins with a
    // slash and so leads all of them to the one /search page that the site answers.
    source->bookSourceUrl = site.url("/" + QString::number(number));
    source->searchUrl = "/search?q={{key}}&p={{page}}";
    source->weight = 1;
    source->ruleSearch = {.author = ".author@text",
        .bookList = ".item",
        .bookUrl = "h3@a@href",
        .coverUrl = "img@src",
        .intro = ".intro@text",
        .kind = ".kind@text",
        .lastChapter = ".last@text",
        .name = "h3@a@text"};
    return source;
}

// The time in ms that libcurl takes by itself.
double fetchAlone(const QByteArray& address)
{
    CURLM* multi = curl_multi_init();
    std::vector<CURL*> handles;
    int begun = 0;
    // Makes a new easy handle for each page. The connections belong to the multi handle, so a
    // later transfer can still use one that an earlier transfer has left open.
    const auto begin = [&] {
        CURL* handle = curl_easy_init();
        curl_easy_setopt(handle, CURLOPT_URL, address.constData());
        // The plus turns the lambda into a plain function pointer, which a variadic function like
        // curl_easy_setopt needs. Returning the full size tells libcurl that the bytes were taken;
        // any other number would end the transfer with an error.
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, +[](char*, size_t, size_t size, void*) { return size; });
        curl_multi_add_handle(multi, handle);
        ++begun;
    };
    QElapsedTimer timer;
    timer.start();
    while (begun < kAtOnce)
        begin();
    int running = kAtOnce;
    for (int ended = 0; ended < kSources;) {
        curl_multi_perform(multi, &running);
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
            // Taken out of the message first, because libcurl no longer vouches for the message
            // once the handle is removed.
            CURL* handle = message->easy_handle;
            curl_multi_remove_handle(multi, handle);
            curl_easy_cleanup(handle);
            ++ended;
            // Fills the place that has just come free, until 200 have begun. After that the last
            // ones only run out.
            if (begun < kSources)
                begin();
        }
        // Sleeps until a socket has something, for a second at most. Without the check, the wait
        // after the last page would have nothing to wake it and its second would count as
        // libcurl's time.
        if (ended < kSources)
            curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
    }
    const double time = double(timer.nsecsElapsed()) / 1e6;
    curl_multi_cleanup(multi);
    return time;
}

Task<> searchSome(std::shared_ptr<QList<BookSourcePtr>> waiting, std::shared_ptr<qsizetype> found)
{
    // Each task takes the next source when it is done with the last, so a slow answer holds up one
    // place and no share is fixed beforehand. No co_await stands between isEmpty and takeLast, so
    // tasks that take turns on one thread can't get the same source or find the list empty in
    // between.
    while (!waiting->isEmpty()) {
        const BookSourcePtr source = waiting->takeLast();
        const auto hits = co_await SourceHttp::search(source, "书");
        *found += hits.size();
    }
}

Task<bool> searchAll(std::shared_ptr<QList<BookSourcePtr>> waiting, std::shared_ptr<qsizetype> found)
{
    // Keeps the tasks until the last has ended. They share the list and the sum through the shared
    // pointers, of which each coroutine has its own copy.
    std::vector<Task<>> runs;
    for (int i = 0; i < kAtOnce; ++i)
        runs.push_back(searchSome(waiting, found));
    for (Task<>& run : runs)
        co_await run;
    co_return true;
}

void searchSources(benchmark::State& state)
{
    // The user's own library stays out of it.
    const QTemporaryDir home;
    // Must come before the application and initDirs, which would otherwise find the folders of the
    // real user.
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qputenv(name, home.path().toUtf8());
    int count = 1;
    char name[] = "bench";
    // QCoreApplication keeps references to the count and the arguments, so both are variables here
    // that live as long as it does.
    char* arguments[] = {name, nullptr};
    QCoreApplication application(count, arguments);
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) { });
    FsEntities::initDirs();
    await(Prefs::setup());
    JsEngine::loadPresetJs();
    TestSite site;
    site.on("/search", TestSite::Answer(resultPage()).after(std::chrono::milliseconds(50)));

    double alone = 0;
    double own = 0;
    double held = 0;
    double worked = 0;
    for (auto _ : state) {
        // The fetches by libcurl, the emptied table and the new sources are left out of the
        // benchmark's own time.
        state.PauseTiming();
        // %E4%B9%A6 is 书 in UTF-8, the word that searchSome looks for, so both sides ask for the
        // same page.
        alone += fetchAlone(site.url("/search?q=%E4%B9%A6&p=1").toUtf8());
        await(Dbm::searchBook().deleteAll());
        const auto sources = std::make_shared<QList<BookSourcePtr>>();
        QList<BookSourceFields> fields;
        for (int i = 0; i < kSources; ++i) {
            *sources += makeSource(site, i);
            fields += *sources->last();
        }
        await(Dbm::bookSource().upsertAll(fields));
        const auto found = std::make_shared<qsizetype>(0);
        state.ResumeTiming();

        QElapsedTimer timer;
        timer.start();
        // New in each round and made after the preparations, which hold this thread too and must
        // not count.
        const Pulse pulse;
        await(searchAll(sources, found));
        own += double(timer.nsecsElapsed()) / 1e6;
        held = std::max(held, pulse.longest());
        worked = std::max(worked, pulse.longestWork());
        // 200 sources with 20 books each make 4,000. A search that fails early would look fast, so
        // a round with fewer is marked as an error.
        if (*found != kSources * 20)
            state.SkipWithError("books are missing");
    }
    // Both are sums over the same rounds: 2,100 ms against 2,000 ms gives 1.05.
    state.counters["ratio"] = own / alone;
    state.counters["held_ms"] = held;
    state.counters["worked_ms"] = worked;
    state.counters["libcurl_ms"] = alone / double(state.iterations());
}

}

// Nearly all of the time is spent waiting for the site, which CPU time would leave out.
BENCHMARK(searchSources)->Unit(benchmark::kMillisecond)->Iterations(3)->UseRealTime();

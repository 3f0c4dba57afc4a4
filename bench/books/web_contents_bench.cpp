// Loads contents of 20 pages with 100 chapters each from a site that takes 50 ms for each answer, against libcurl alone
// fetching the same pages in turn. `ratio` is the time against libcurl's, `held_ms` and `worked_ms` how long the interface
// thread was held at most.
#include "books/book_on_web.h"
#include "own_library.h"
#include "script/js_engine.h"
#include "support/test_site.h"

#include <curl/curl.h>

using namespace reader;

namespace {

constexpr int kPages = 20;
constexpr int kChapters = 100;

// Page 2, for example, lists chapters 101 to 200: the loop starts at 2 * 100 - 100 + 1.
QByteArray contentsPage(int page)
{
    QByteArray html = "<title>山海夜话章节列表</title><h1>山海夜话</h1><div class=list><ul>";
    for (int i = page * kChapters - kChapters + 1; i <= page * kChapters; ++i)
        html += "<li><a href='/12/" + QByteArray::number(i) + ".html'>第" + QByteArray::number(i) + "章 夜雨</a></li>";
    html += "</ul></div>";
    // The last page has no link to a next one, which is where following the links ends.
    if (page < kPages)
        html += "<a href='/12_" + QByteArray::number(page + 1) + "/'>下一页</a>";
    return html;
}

// The time in ms that libcurl takes by itself.
double fetchAlone(const TestSite& site)
{
    CURLM* multi = curl_multi_init();
    CURL* handle = curl_easy_init();
    // The plus turns the lambda into a plain function pointer, which a variadic function like
    // `curl_easy_setopt` needs. libcurl passes 1 as the second argument and the number of bytes as
    // the third; returning fewer than that would abort the transfer.
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, +[](char*, size_t, size_t size, void*) { return size; });
    QElapsedTimer timer;
    timer.start();
    for (int page = 1; page <= kPages; ++page) {
        // libcurl copies the URL, so the temporary string may go right after the call.
        curl_easy_setopt(handle, CURLOPT_URL, site.url("/12_" + QString::number(page) + '/').toUtf8().constData());
        curl_multi_add_handle(multi, handle);
        // Starts at 1 to enter the loop; `curl_multi_perform` then sets it to the number of
        // unfinished transfers. Polling sleeps until the socket has something, for a second at
        // most.
        for (int running = 1; running > 0;) {
            curl_multi_perform(multi, &running);
            if (running > 0)
                curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
        }
        // A handle has to leave the multi handle before it can be added again for the next page.
        // The multi handle stays, and with it the connections it keeps for reuse.
        curl_multi_remove_handle(multi, handle);
    }
    const double time = double(timer.nsecsElapsed()) / 1e6;
    curl_easy_cleanup(handle);
    curl_multi_cleanup(multi);
    return time;
}

Task<bool> load(BookPtr book)
{
    // Each list handed over takes the place of the one before, so the check in `loadContents` sees
    // the last one.
    co_await BookOnWeb::loadFromWeb(book, [book](const QList<ChapterPtr>& chapters) { book->chapters = chapters; });
    co_return true;
}

void loadContents(benchmark::State& state)
{
    openOwnLibrary();
    try {
        JsEngine::loadPresetJs();
    } catch (const Error&) {
        // Another benchmark has done so.
    }
    TestSite site;
    for (int page = 1; page <= kPages; ++page)
        site.on(
            "/12_" + QByteArray::number(page) + '/', TestSite::Answer(contentsPage(page)).after(std::chrono::milliseconds(50)));
    double alone = 0;
    double own = 0;
    double held = 0;
    double worked = 0;
    for (auto _ : state) {
        state.PauseTiming();
        alone += fetchAlone(site);
        // The book knows the first page alone; the other 19 have to be found through the links.
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = site.url("/12_1/"), .tocUrl = site.url("/12_1/")});
        state.ResumeTiming();

        QElapsedTimer timer;
        timer.start();
        const Pulse pulse;
        await(load(book));
        own += milliseconds(timer);
        held = std::max(held, pulse.longest());
        worked = std::max(worked, pulse.longestWork());
        if (book->chapters.size() != kPages * kChapters)
            state.SkipWithError("chapters are missing");
    }
    state.counters["ratio"] = own / alone;
    state.counters["held_ms"] = held;
    state.counters["worked_ms"] = worked;
    state.counters["libcurl_ms"] = alone / double(state.iterations());
}

}

BENCHMARK(loadContents)->Unit(benchmark::kMillisecond)->Iterations(3)->UseRealTime();

// What goes on in the open list of 5,000 book sources. `longest ms` is the longest step on the interface thread.
#include "source_window.h"
#include "support/book_site.h"
#include "support/fake_screen.h"

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

// Looked up again at every call, so no caller holds a pointer to the item from one step to the
// next.
QQuickItem* grid(SteppedWindow& window) { return window.find(QStringLiteral("records")); }

// Adds to the present position, so calls in a row add up: 500 iterations by 150 ask for 75,000
// pixels in all, the same number by 20 for 10,000.
void scrollBy(QQuickItem* grid, double distance)
{
    grid->setProperty("contentY", grid->property("contentY").toDouble() + distance);
}

void scrollToTop(SteppedWindow& window)
{
    QMetaObject::invokeMethod(grid(window), "scrollToTop");
    window.rest();
}

void scrollingTheSources(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    // The benchmarks share one window and find the list where the last one left it. Going to the
    // top stays outside the timed loop.
    scrollToTop(window);
    double longest = 0;
    for (auto _ : state)
        longest = std::max(longest, window.step([&] { scrollBy(grid(window), double(state.range(0))); }));
    // The library's own column is a mean over the iterations, in which one slow frame would
    // vanish. This keeps the worst one.
    state.counters["longest ms"] = longest;
}
// By the wheel, and thrown.
BENCHMARK(scrollingTheSources)->ArgName("pixels")->Arg(20)->Arg(150)->Iterations(500)->Unit(benchmark::kMillisecond);

void pageDown(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    scrollToTop(window);
    double longest = 0;
    for (auto _ : state) {
        // Called by name, so the argument types have to match. Untyped parameters of a QML
        // function are QVariant, hence not a plain int.
        longest
            = std::max(longest, window.step([&] { QMetaObject::invokeMethod(grid(window), "moveFocus", Q_ARG(QVariant, 22)); }));
        // What the move sets off in the frames after it counts too. These 50 ms are also part of
        // the time column, so `longest ms` is the number to compare.
        longest = std::max(longest, window.run(std::chrono::milliseconds(50)));
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(pageDown)->Iterations(20)->Unit(benchmark::kMillisecond);

// Each finds others, or all.
void searchingAnew(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    const QString words[] {u"item.1"_qs, u"item.22"_qs, QString()};
    double longest = 0;
    int i = 0;
    for (auto _ : state) {
        // `i` runs on through the iterations, so no search repeats the one before it. Twelve
        // iterations are four rounds of three words and end with the empty one; another number
        // could leave the shared page narrowed to a word for the benchmarks that follow.
        longest = std::max(longest, window.step([&] { service().scope()->search(words[i++ % 3]); }));
        longest = std::max(longest, window.run(std::chrono::milliseconds(500)));
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(searchingAnew)->Iterations(12)->Unit(benchmark::kMillisecond);

void newSourcesArriving(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    scrollToTop(window);
    // Kept across the iterations, so that numbers don't repeat: with 20 at a time the second
    // iteration makes 20 to 39. It is also the list of what to remove at the end.
    QStringList urls;
    double longest = 0;
    for (auto _ : state) {
        QList<BookSourceFields> sources(state.range(0));
        for (BookSourceFields& source : sources) {
            source.bookSourceUrl = u"https://new%1.example"_qs.arg(urls.size());
            source.bookSourceName = u"新书源 %1"_qs.arg(urls.size());
            // At the top, in between and at the end.
            source.weight = urls.size() % 3 - 1;
            // Appended last, because the size until then numbers the address, the name and the
            // weight alike. Sources 0, 1 and 2 get the weights -1, 0 and 1, and source 3 begins
            // again at -1.
            urls.append(source.bookSourceUrl);
        }
        // Already counts this iteration's sources: 5,040 in the second one with 20. The comparison
        // is for equality, so the wait ends only if the list began with exactly 5,000.
        const qsizetype wanted = 5000 + urls.size();
        longest = std::max(longest,
            until(
                window, [&] { return service().list()->count() == wanted; },
                [&] { start(Dbm::bookSource().upsertAll(sources), QStringLiteral("adding sources")); }));
        longest = std::max(longest, window.run(std::chrono::milliseconds(300)));
    }
    // The other benchmarks count on 5,000 sources. The list follows the store with a delay, so the
    // removal is over only when the list shows that number again.
    await(Dbm::bookSource().removeIds(urls));
    until(window, [] { return service().list()->count() == 5000; });
    window.rest();
    state.counters["longest ms"] = longest;
}
BENCHMARK(newSourcesArriving)->Arg(1)->Arg(20)->Arg(1000)->Iterations(5)->Unit(benchmark::kMillisecond);

void openingTheEditor(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    // Read once and before the loop, so the store's work isn't measured with the editor's.
    const BookSourcePtr source = await(Dbm::bookSource().get(service().list()->records().first().url));
    double longest = 0;
    for (auto _ : state) {
        longest = std::max(
            longest, window.step([&] { Navigator::shared().open(QStringLiteral("/source/edit"), QVariant::fromValue(source)); }));
        // Both the frames after opening and those after closing count. Each iteration closes what
        // it opened, so the next one starts from the list again.
        longest = std::max(longest, window.settle());
        longest = std::max(longest, window.step([] { Navigator::shared().close(); }));
        longest = std::max(longest, window.rest());
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(openingTheEditor)->Iterations(10)->Unit(benchmark::kMillisecond);

void scrollingDuringATest(benchmark::State& state)
{
    SteppedWindow& window = sourceWindow();
    scrollToTop(window);
    // It has nothing to show at the end.
    FakeScreen::install();
    BookSite site("Site");
    site.site().delay = std::chrono::milliseconds(50);
    QList<BookSourceFields> sources;
    QStringList urls;
    for (int i = 0; i < 60; ++i) {
        sources.append(site.source());
        // All 60 come from one site and would share its address, by which sources are stored and
        // removed. The endings /0 to /59 keep them apart; otherwise the count of 5,060 awaited
        // below would not be reached.
        sources.last().bookSourceUrl += "/" + QString::number(i);
        urls.append(sources.last().bookSourceUrl);
    }
    await(Dbm::bookSource().upsertAll(sources));
    until(window, [&] { return service().list()->count() == 5000 + urls.size(); });
    window.rest();
    double longest = 0;
    for (auto _ : state) {
        start(service().check()->add(urls), QStringLiteral("testing sources"));
        // Gives what `add` has started a turn before `close` hands back {0, 0} as the result.
        window.step();
        Navigator::shared().close(QVariantList {0, 0});
        // Frames 1 to 99 go down by 20 pixels, 100 to 199 go up, and 200 begins the next round.
        // The list so sways within some 2,000 pixels of the top, however long the test takes.
        int frames = 0;
        longest = std::max(longest, until(window, [&] {
            scrollBy(grid(window), ++frames % 200 < 100 ? 20 : -20);
            return !service().check()->isOpen();
        }));
    }
    await(Dbm::bookSource().removeIds(urls));
    until(window, [] { return service().list()->count() == 5000; });
    state.counters["longest ms"] = longest;
}
BENCHMARK(scrollingDuringATest)->Iterations(1)->Unit(benchmark::kMillisecond);

}

// The shelf's page over 5000 books: scrolling it, and loading it anew. The longest step on the interface thread counts.
#include "screens/shelf/shelf_logic.h"
#include "support/sample_library.h"
#include "support/stepped_window.h"

#include <benchmark/benchmark.h>

#include <unistd.h>

using namespace reader;

namespace {

constexpr int bookCount = 5000;

double megabytes()
{
    // Linux gives the sizes of the process here, in pages. The second number is the memory that is
    // resident: 25,600 pages of 4,096 bytes make 100 MB. Where the file can't be opened the result
    // is 0, and so is `MB more`.
    QFile file(QStringLiteral("/proc/self/statm"));
    if (!file.open(QIODevice::ReadOnly))
        return 0;
    return file.readAll().split(' ').value(1).toDouble() * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

// The shelf over the library.
SteppedWindow& shelfWindow()
{
    // The initializer of a static runs once, so the library is filled and the page opened for
    // whichever benchmark comes first, and the other finds both ready.
    static const bool once = [] {
        SteppedWindow& window = SteppedWindow::shared();
        await(fillSampleLibrary(bookCount));
        Navigator::shared().open(QStringLiteral("/shelf"));
        while (Logic::find<ShelfLogic>()->isLoading())
            window.step();
        return true;
    }();
    Q_UNUSED(once)
    return SteppedWindow::shared();
}

ShelfLogic& logic() { return *Logic::find<ShelfLogic>(); }

void scrolling(benchmark::State& state)
{
    SteppedWindow& window = shelfWindow();
    // Set while the page is open, so the shelf changes its layout here. settle lets that pass
    // before the list is looked up and the memory measured.
    PrefsOther::shelfGrid.set(state.range(0) == 1);
    window.settle();
    QQuickItem* list = window.find(QStringLiteral("books"));
    constexpr double distance = 40;
    double place = 0;
    double longest = 0;
    const double before = megabytes();
    // Adds 40 pixels per iteration, 100,000 over the 2,500, in each of the two layouts.
    for (auto _ : state)
        longest = std::max(longest, window.step([&] { list->setProperty("contentY", place += distance); }));
    state.counters["longest ms"] = longest;
    state.counters["MB more"] = megabytes() - before;
}
BENCHMARK(scrolling)->ArgName("grid")->Arg(0)->Arg(1)->Iterations(2500)->Unit(benchmark::kMillisecond);

void reloading(benchmark::State& state)
{
    SteppedWindow& window = shelfWindow();
    window.settle();
    double longest = 0;
    for (auto _ : state) {
        bool loaded = false;
        const auto watch = QObject::connect(logic().books(), &BookList::dataChanged, [&] { loaded = true; });
        // The event and the turn after it come while the logic is told that it is out of sight,
        // and that step isn't counted. The steps are measured from setInSight(true) on, until the
        // list reports new data.
        logic().setInSight(false);
        Event::bus().fire(ShelfEvent {});
        window.step();
        logic().setInSight(true);
        while (!loaded)
            longest = std::max(longest, window.step());
        // The connection has no context object and its lambda refers to `loaded`, which ends with
        // this round. Left in place, it would write to a variable that is gone.
        QObject::disconnect(watch);
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(reloading)->Iterations(50)->Unit(benchmark::kMillisecond);

}

// Opening the settings of reading, the page with the most rows. `longest ms` is the longest step on the interface thread.
#include "support/stepped_window.h"

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

void openingTheSettings(benchmark::State& state)
{
    SteppedWindow& window = SteppedWindow::shared();
    double longest = 0;
    for (auto _ : state) {
        window.rest();
        longest = std::max(longest, window.step([] { Navigator::shared().open(QStringLiteral("/mine/read_setting")); }));
        for (int i = 0; i < 60; ++i)
            longest = std::max(longest, window.step());
        Navigator::shared().close();
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(openingTheSettings)->Unit(benchmark::kMillisecond)->Iterations(10);

}

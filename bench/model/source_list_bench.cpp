// Reading a list of book sources, beside what parsing its text alone takes.
#include "support/source_list.h"

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

void parseOnly(benchmark::State& state)
{
    const QByteArray& text = sourceList();
    for (auto _ : state)
        benchmark::DoNotOptimize(Json::parse(text.begin(), text.end()));
    // Both benchmarks report bytes of the same text, so their throughputs can be compared
    // directly.
    state.SetBytesProcessed(state.iterations() * text.size());
}

void readSources(benchmark::State& state)
{
    const QByteArray& text = sourceList();
    for (auto _ : state) {
        // The vector and the parsed list are made and freed within the iteration, so the time
        // includes freeing them. The list has to live until the loop over its entries is done.
        std::vector<BookSourcePtr> sources;
        const auto list = parseJson(text);
        for (const Json& entry : *list)
            sources.push_back(BookSource::fromJson(entry));
        benchmark::DoNotOptimize(sources);
    }
    state.SetBytesProcessed(state.iterations() * text.size());
}

}

BENCHMARK(parseOnly)->Unit(benchmark::kMillisecond);
BENCHMARK(readSources)->Unit(benchmark::kMillisecond);

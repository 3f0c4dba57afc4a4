// Reading a list of book sources, beside what parsing its text alone takes.
#include "model/book_source.h"

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

// 5,000 sources with rules of the length that published ones have.
const QByteArray& sourceList()
{
    static const QByteArray text = [] {
        Json list = Json::array();
        for (int i = 0; i < 5000; ++i) {
            Json source = BookSourceFields().toJson();
            const auto fill = [&](auto&& fill, Json& map) -> void {
                for (auto& [key, value] : map.items()) {
                    if (value.is_object())
                        fill(fill, value);
                    else if (value.is_string())
                        value = "class.item." + std::to_string(i) + "@tag.a.0@text##第.*章|\\s" + key;
                }
            };
            fill(fill, source);
            list.push_back(std::move(source));
        }
        return toUtf8(list);
    }();
    return text;
}

void parseOnly(benchmark::State& state)
{
    const QByteArray& text = sourceList();
    for (auto _ : state)
        benchmark::DoNotOptimize(Json::parse(text.begin(), text.end()));
    state.SetBytesProcessed(state.iterations() * text.size());
}

void readSources(benchmark::State& state)
{
    const QByteArray& text = sourceList();
    for (auto _ : state) {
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

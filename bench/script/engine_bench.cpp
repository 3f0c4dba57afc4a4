/*
 * Times the parts of the script engine: building one, bare or set up, running a rule's script,
 * decoding a literal and detecting an encoding. A benchmark that needs an engine makes its own,
 * while the presets are loaded once for the process, before the timed loop of those that call
 * `setup`.
 */
#include "script/js_engine.h"

#include <QLoggingCategory>

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

void loadPresets()
{
    static const bool isLoaded = [] {
        QLoggingCategory::setFilterRules(QStringLiteral("default.info=false"));
        JsEngine::loadPresetJs();
        return true;
    }();
    Q_UNUSED(isLoaded)
}

// A search builds one for each source.
void freshEngine(benchmark::State& state)
{
    loadPresets();
    for (auto _ : state) {
        // Made and destroyed within the iteration, so both are in the time. The difference from
        // `bareEngine` is the setup and one tiny script.
        JsEngine engine;
        engine.setup();
        benchmark::DoNotOptimize(engine.evaluate(QStringLiteral("1")));
    }
}
BENCHMARK(freshEngine)->Unit(benchmark::kMicrosecond);

void bareEngine(benchmark::State& state)
{
    for (auto _ : state)
        JsEngine engine;
}
BENCHMARK(bareEngine)->Unit(benchmark::kMicrosecond);

// A rule's script with what the rule engine binds to it, over a page of 200 KB.
void ruleScript(benchmark::State& state)
{
    JsEngine engine;
    Json source = Json::object();
    for (int i = 0; i < 40; ++i)
        source["key" + std::to_string(i)] = std::string(100, 'a');
    const JsBindings bindings = {{"source", source}, {"book", source}, {"result", Json(std::string(200'000, 'b'))},
        {"baseUrl", Json("https://www.example.com/")}, {"chapter", Json()}, {"title", Json()}, {"src", Json("")}};
    // The bindings are handed over anew in each iteration, so that cost is measured with the
    // script's.
    for (auto _ : state)
        benchmark::DoNotOptimize(engine.eval(QStringLiteral("result.length + baseUrl"), bindings));
}
BENCHMARK(ruleScript)->Unit(benchmark::kMicrosecond);

void literal(benchmark::State& state)
{
    // Single quotes and a bare key aren't strict JSON.
    for (auto _ : state)
        benchmark::DoNotOptimize(tryJsonDecode(QStringLiteral("{method: 'POST', body: 'a=1'}")));
}
BENCHMARK(literal)->Unit(benchmark::kMicrosecond);

void charset(benchmark::State& state)
{
    loadPresets();
    JsEngine engine;
    engine.setup({.withChardet = true});
    // Six bytes repeated to 12,000.
    const QByteArray page = QByteArray::fromHex("b5dad2bbd5c2").repeated(2000);
    for (auto _ : state)
        benchmark::DoNotOptimize(engine.detectEncoding(page));
}
BENCHMARK(charset)->Unit(benchmark::kMicrosecond);

}

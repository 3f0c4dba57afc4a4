// What preferences cost: a read is a look-up in memory, and a thousand writes in one turn of the loop are one write of
// the files.
#include "settings/prefs_read_layout.h"
#include "support/outcome.h"

#include <QCoroTask>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

struct Program {
    int argc = 1;
    char name[12] = "prefs_bench";
    char* argv[2] = {name, nullptr};
    QCoreApplication application {argc, argv};
    QTemporaryDir folder;
    Box& box = Box::open("bench", folder.path());
};

Program& program()
{
    static Program program;
    return program;
}

Box& box() { return program().box; }

void wait(const Deferred<>& written)
{
    await([](Deferred<> written) -> Task<> { co_await written; }(written));
}

void read(benchmark::State& state)
{
    for (int i = 0; i < 200; ++i)
        box().write("key" + QString::number(i), i);
    const Pref<qint64> size("key150", 18, box);
    for (auto _ : state)
        benchmark::DoNotOptimize(size());
}
BENCHMARK(read);

// The time of one write and that of a thousand in one turn differ by little.
void writesInOneTurn(benchmark::State& state)
{
    for (auto _ : state) {
        for (int i = 0; i < state.range(0); ++i)
            box().write("key" + QString::number(i % 200), i);
        wait(box().flush());
    }
}
BENCHMARK(writesInOneTurn)->Arg(1)->Arg(1000)->UseRealTime();

}

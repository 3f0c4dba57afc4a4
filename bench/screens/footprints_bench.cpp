// The lists of what was cached, downloaded and read, over a thousand books. `longest ms` is the longest step on the interface
// thread while a page opens.
#include "support/sample_library.h"
#include "support/stepped_window.h"

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

constexpr int kBooks = 1000;

void fillFootprints()
{
    QList<BookPtr> books;
    QList<ReadRecord> records;
    for (int i = 0; i < kBooks; ++i) {
        // The shelf's own come later, with jobs of their own.
        books.append(sampleBook(10'000 + i));
        const QDateTime time = QDateTime::currentDateTime().addDays(-i / 3);
        records.append(readAt(books[i]->bookUrl, time.toString(u"yyyy-MM-dd HH:mm"), 30, books[i]->name));
        const auto job = CacheBookExt::toCacheBook(*books[i]);
        job->updateAt = time.toMSecsSinceEpoch();
        await(Dbm::cacheBook().add(job));
        const auto task = DownTask::fromUrl(books[i]->bookUrl + u".txt"_qs);
        task->status = DownStatus::complete;
        task->createAt = time.toMSecsSinceEpoch();
        await(Dbm::downTask().add(task));
    }
    await(Dbm::book().upsertAll(books));
    await(Dbm::readRecord().upsertAll(records));
}

void openList(benchmark::State& state)
{
    static constexpr const char* routes[] {"/mine/cacheBook", "/mine/download", "/mine/readBooks", "/mine/read_history"};
    const QString route = QString::fromLatin1(routes[state.range(0)]);
    state.SetLabel(route.toStdString());
    SteppedWindow& window = SteppedWindow::shared();
    if (await(Dbm::cacheBook().count()) < kBooks)
        fillFootprints();
    // The home page shows these books, too.
    window.rest();
    double longest = 0;
    for (auto _ : state) {
        longest = std::max({longest, window.step([&] { Navigator::shared().open(route); }), window.settle()});
        Navigator::shared().close();
        window.rest();
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(openList)->DenseRange(0, 3)->Iterations(3)->Unit(benchmark::kMillisecond);

}

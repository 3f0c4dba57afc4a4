// 5,000 jobs that end at once, in each of the queues that give them a few places: what the queue itself costs. `begin ms` is
// the step that adds them, `longest ms` the longest work between two turns of the loop.
#include "base/concurrent_queue.h"
#include "screens/shelf/shelf_updater.h"
#include "screens/source/source_run.h"
#include "support/pulse.h"
#include "support/stepped_window.h"
#include "support/work_timer.h"

#include <benchmark/benchmark.h>

#include <QDateTime>

using namespace reader;

namespace {

constexpr int jobCount = 5000;

// Runs begin, then the event loop until isDone. begin has to set isDone back to false by starting
// anew, or the next round would end at once on the result of the last.
void measure(benchmark::State& state, const std::function<void()>& begin, const std::function<bool()>& isDone)
{
    // Called for what it sets up; the window itself isn't used here.
    SteppedWindow::shared();
    double longestBegin = 0;
    Pulse pulse;
    for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        begin();
        longestBegin = std::max(longestBegin, double(timer.nsecsElapsed()) / 1e6);
        // Sleeps while there is nothing to do and asks isDone after each batch of events, so the
        // end of the last job has to come with an event.
        while (!isDone())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    state.counters["begin ms"] = longestBegin;
    state.counters["longest ms"] = pulse.longestWork();
}

void queue(benchmark::State& state)
{
    std::unique_ptr<ConcurrentQueue> queue;
    measure(
        state,
        [&] {
            // A new queue for each round, so that completedCount starts from zero. The one from
            // the round before is destroyed by this assignment, so from the second round on its
            // end is part of `begin ms`.
            queue = std::make_unique<ConcurrentQueue>(std::chrono::seconds(30), 8, false);
            for (int i = 0; i < jobCount; ++i)
                queue->add([] { return 1; });
            // Comes after the jobs are added, so the queue starts with all 5,000 waiting.
            queue->start();
        },
        [&] { return queue->completedCount() == jobCount; });
}
BENCHMARK(queue)->Unit(benchmark::kMillisecond)->Iterations(10);

void sources(benchmark::State& state)
{
    // Made once, outside of measure, so that building 5,000 strings isn't part of the step that
    // adds them.
    QStringList urls;
    for (int i = 0; i < jobCount; ++i)
        urls.append(QStringLiteral("https://site%1.example").arg(i));
    std::unique_ptr<SourceRun> run;
    measure(
        state,
        [&] {
            // The job returns without waiting for anything, so nearly all that is measured is the
            // work of SourceRun. A new one in each round lets done() count from zero.
            run = std::make_unique<SourceRun>([](const QString&, const CancelToken&) -> Task<bool> { co_return true; });
            run->add(urls);
        },
        [&] { return run->done() == jobCount; });
}
BENCHMARK(sources)->Unit(benchmark::kMillisecond)->Iterations(10);

// They were checked just now.
void shelf(benchmark::State& state)
{
    QList<BookPtr> books;
    for (int i = 0; i < jobCount; ++i) {
        // Spreads the books evenly over as many sites as the argument says. With 1, i * 1 / 5000
        // is 0 for each book, so all share site0. With 500, ten books in a row share a site: books
        // 0 to 9 have site0, book 4,999 has site499.
        const QString url = QStringLiteral("https://site%1.example/%2").arg(i * state.range(0) / jobCount).arg(i);
        books.append(std::make_shared<Book>(
            BookFields {.bookUrl = url, .origin = url, .lastCheckTime = QDateTime::currentMSecsSinceEpoch(), .canUpdate = 1}));
    }
    ShelfUpdater updater;
    // The same updater and books serve for each round. update has to have the updater running when
    // it returns, since isRunning is asked right after.
    measure(state, [&] { updater.update(books); }, [&] { return !updater.isRunning(); });
}
BENCHMARK(shelf)->Arg(1)->Arg(500)->Unit(benchmark::kMillisecond)->Iterations(3);

}

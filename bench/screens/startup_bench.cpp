// From the start of the process to its first frame over a library of 500 books, against a bare Qt Quick Controls window; also
// when the maker's server takes the call and never answers.
#include "settings/folder.h"
#include "settings/net_link.h"
#include "support/outcome.h"
#include "support/sample_library.h"

#include <QApplication>
#include <QCoroTask>
#include <QDir>
#include <QElapsedTimer>
#include <QProcess>
#include <QTcpServer>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace {

using namespace reader;

void fillLibrary()
{
    // A static's initializer runs once in a process, so the library is built at the first call and
    // later calls cost nothing.
    static const bool once = [] {
        // Without the library of the benchmarks before this one.
        await(Dbm::whileClosed([] {
            // Done while the store is closed, since its files go too, and the folders are made
            // again before it reopens. `main` must have redirected the home folders by then, or
            // this would remove a real library.
            QDir(Folder::data().directory()).removeRecursively();
            FsEntities::initDirs();
        }));
        await(fillSampleLibrary(500));
        await(Dbm::repairAll());
        return true;
    }();
    Q_UNUSED(once)
}

void measure(benchmark::State& state, const QString& program)
{
    fillLibrary();
    // Includes what `main` has set with qputenv, so the child process looks for its data in the
    // same temporary home.
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(QStringLiteral("QT_LOGGING_RULES"), QStringLiteral("reader.start.debug=true"));

    const auto start = [&] {
        QProcess process;
        process.setProcessEnvironment(environment);
        // Qt's log usually goes to the error channel, while readAll below takes only the standard
        // one.
        process.setProcessChannelMode(QProcess::MergedChannels);
        QElapsedTimer timer;
        timer.start();
        process.start(QCoreApplication::applicationDirPath() + QLatin1Char('/') + program, QStringList());
        QByteArray output;
        // Searches all the output so far, as the words may arrive in two pieces. A process that
        // ends or stays silent for 30 seconds, Qt's default, ends the loop as well.
        while (!output.contains("first frame") && process.waitForReadyRead())
            output += process.readAll();
        // Taken before the process is killed, so its ending isn't counted.
        const double seconds = timer.nsecsElapsed() / 1e9;
        if (!output.contains("first frame"))
            state.SkipWithError(output.constData());
        process.kill();
        process.waitForFinished();
        return seconds;
    };
    // Makes the folders and fills the caches.
    start();
    // The time handed over here counts, not that of the loop, which is why each registration has
    // UseManualTime.
    for (auto _ : state)
        state.SetIterationTime(start());
}

void bareWindow(benchmark::State& state) { measure(state, QStringLiteral("bench_bare_window")); }
BENCHMARK(bareWindow)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(20);

void reader(benchmark::State& state) { measure(state, QStringLiteral("../app/reader")); }
BENCHMARK(reader)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(20);

void readerWithoutAnswer(benchmark::State& state)
{
    // Has to come before the setting is stored, because the first call empties the data folder.
    // The call in `measure` then does nothing.
    fillLibrary();
    QTcpServer silent;
    // The system picks a free port, so it can be asked for only after this.
    silent.listen(QHostAddress::LocalHost);
    NetLink::host.set(QStringLiteral("http://127.0.0.1:%1").arg(silent.serverPort()));
    // The child process reads the setting from disk, so it must be written before the start.
    // Nothing puts the old host back: a benchmark registered after this one would run with it too.
    await([]() -> QCoro::Task<> { co_await Prefs::box().flush(); }());
    measure(state, QStringLiteral("../app/reader"));
}
BENCHMARK(readerWithoutAnswer)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(20);

}

int main(int argc, char** argv)
{
    const QTemporaryDir home;
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qputenv(name, home.path().toUtf8());
    // The name is part of Qt's standard data paths, so it is set before any path is asked for.
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}

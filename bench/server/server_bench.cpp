// Whether the reader notices that a phone is at work: how long the interface thread is held meanwhile.
#include "server/server.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/pulse.h"
#include "support/source_list.h"

#include <benchmark/benchmark.h>

#include <QTcpSocket>
#include <QTemporaryDir>

#include <future>

using namespace reader;

namespace {

void startServer()
{
    static const QTemporaryDir home;
    // QCoreApplication keeps references to the count and the arguments, so they have to live as
    // long as it does.
    static int count = 1;
    static char name[] = "bench";
    static char* arguments[] = {name, nullptr};
    // Each benchmark calls this, and only the first call gets past here.
    if (QCoreApplication::instance())
        return;
    // Set before the application and the program ask for their folders.
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, home.path().toUtf8());
    new QCoreApplication(count, arguments);
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) { });
    FakeScreen::install();
    startProgram();
    await(Server::shared().start());
}

// How many bytes the answer has.
qsizetype ask(const QByteArray& head, const QByteArray& body)
{
    QTcpSocket socket;
    socket.connectToHost(u"127.0.0.1"_qs, 10101);
    socket.waitForConnected();
    // `head` brings the request line and its own headers, each ended by a line break; the empty
    // line here closes them. With `Connection: close` the server hangs up after its answer, which
    // is how the reading below knows the end.
    socket.write(head + "Host: localhost\r\nConnection: close\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n");
    // Sends 1 MB at a time and waits until it is out, so the socket doesn't buffer a second copy
    // of a 200 MB body.
    for (qsizetype at = 0; at < body.size(); at += 1 << 20) {
        socket.write(body.mid(at, 1 << 20));
        while (socket.bytesToWrite() > 0 && socket.waitForBytesWritten())
            ;
    }
    qsizetype size = 0;
    // Ends when the connection closes, or after 60 seconds without data.
    while (socket.waitForReadyRead(60'000))
        size += socket.readAll().size();
    return size;
}

void measure(benchmark::State& state, const QByteArray& head, const QByteArray& body, qsizetype least)
{
    Pulse pulse;
    for (auto _ : state) {
        // `ask` blocks, and the server needs this thread's event loop to answer, so the request
        // gets a thread of its own. The references hold because `get` is called within the same
        // iteration.
        auto answer = std::async(std::launch::async, [&] { return ask(head, body); });
        // Sleeps until an event comes instead of spinning, so the end of the request is noticed
        // only after the next event.
        while (answer.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        // A short error page would otherwise count as a quick success.
        if (answer.get() < least)
            state.SkipWithError("the answer is too short");
    }
    state.counters["held_ms"] = pulse.longest();
    state.counters["worked_ms"] = pulse.longestWork();
}

// On the pool: the memory that it leaves behind would slow this thread down.
Task<> fillSources()
{
    const auto sources = co_await runOnPool([] {
        QList<BookSourceFields> sources;
        const auto list = parseJson(sourceList());
        for (const Json& source : *list) {
            sources.append(BookSourceFields::fromJson(source));
            // Addresses are the key in the store. Numbered from 1, as the source is already in the
            // list, they can't collide.
            sources.last().bookSourceUrl = u"https://%1.example"_qs.arg(sources.size());
        }
        return sources;
    });
    co_await Dbm::bookSource().upsertAll(sources);
}

void load5000Sources(benchmark::State& state)
{
    startServer();
    await(fillSources());
    // Expects at least 10 MB, so an empty or partial list doesn't pass.
    measure(state, "GET /api/source/list HTTP/1.1\r\n", {}, 10 << 20);
}
BENCHMARK(load5000Sources)->Unit(benchmark::kMillisecond)->Iterations(5);

void receive200Megabytes(benchmark::State& state)
{
    startServer();
    // Built once, before the measuring. The lines with `--cut` have to match the boundary named in
    // the header, which is written there without the two dashes.
    const QByteArray form = "--cut\r\nContent-Disposition: form-data; name=\"file\"; filename=\"a.mp3\"\r\n\r\n"
        + QByteArray(200 << 20, 'x') + "\r\n--cut--\r\n";
    measure(state, "POST /api/book/upload HTTP/1.1\r\nContent-Type: multipart/form-data; boundary=cut\r\n", form, 100);
}
BENCHMARK(receive200Megabytes)->Unit(benchmark::kMillisecond)->Iterations(3);

}

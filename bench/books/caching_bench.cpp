// Files and whole books from a site on the loopback address. `held_ms` and `worked_ms` tell how long the interface thread was
// held at most.
#include "books/book_on_read.h"
#include "books/cache_book_service.h"
#include "net/http_client.h"
#include "own_library.h"
#include "script/js_engine.h"
#include "support/long_book.h"

#include <QProcess>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace reader;

namespace {

// The site announces this many bytes and the benchmark checks the saved file against it, so a
// transfer that ends early is noticed.
constexpr qint64 kSize = 500'000'000;

// Answers each request with half a gigabyte, as fast as the socket takes it.
class LargeFile {
public:
    LargeFile()
    {
        m_socket = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address {.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof(address);
        // Port 0 lets the kernel choose a free port. `getsockname` writes the chosen one back into
        // `address`, so it has to come after `bind` and before the URL is built.
        if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(m_socket, 8) != 0
            || getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size) != 0)
            qFatal("no site");
        url = u"http://127.0.0.1:%1/file.bin"_qs.arg(ntohs(address.sin_port));
        // The thread takes a copy of the descriptor and not `this`. It serves one peer after
        // another and ends once `accept` fails.
        std::thread([socket = m_socket] {
            for (int peer = accept(socket, nullptr, nullptr); peer >= 0; peer = accept(socket, nullptr, nullptr))
                serve(peer);
        }).detach();
    }
    // Makes the waiting `accept` fail, which ends the loop of the detached thread.
    ~LargeFile() { shutdown(m_socket, SHUT_RDWR); }

    QString url;

private:
    static void serve(int peer)
    {
        static char request[4096];
        static const QByteArray piece(1 << 20, 'x');
        const QByteArray head
            = "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + QByteArray::number(kSize) + "\r\n\r\n";
        if (read(peer, request, sizeof(request)) > 0 && write(peer, head.constData(), std::size_t(head.size())) > 0) {
            for (qint64 left = kSize; left > 0;) {
                // `send` may take less than it is offered, so `left` falls by what was taken. The
                // next piece can start at its beginning again, as all its bytes are alike. With
                // MSG_NOSIGNAL a peer that hangs up gives an error here and not a SIGPIPE, which
                // would end the process.
                const ssize_t sent
                    = send(peer, piece.constData(), std::size_t(std::min<qint64>(left, piece.size())), MSG_NOSIGNAL);
                if (sent <= 0)
                    break;
                left -= sent;
            }
        }
        close(peer);
    }

    int m_socket;
};

// In MB; the highest so far since the last reset.
double peakMemory()
{
    QFile status(QStringLiteral("/proc/self/status"));
    (void)status.open(QIODevice::ReadOnly);
    for (const QByteArray& line : status.readAll().split('\n')) {
        // The line gives kB: "VmHWM:   204800 kB" is simplified to three words, and the second one
        // divided by 1024 gives 200.
        if (line.startsWith("VmHWM:"))
            return line.simplified().split(' ')[1].toDouble() / 1024;
    }
    return 0;
}

void resetPeak()
{
    // On Linux, writing 5 here sets the peak back to what is resident now.
    QFile file(QStringLiteral("/proc/self/clear_refs"));
    if (file.open(QIODevice::WriteOnly))
        file.write("5");
}

void download(benchmark::State& state)
{
    openOwnLibrary();
    const QTemporaryDir folder(QDir::currentPath() + QStringLiteral("/download-XXXXXX"));
    const QString path = folder.filePath(QStringLiteral("file.bin"));
    const LargeFile file;
    double ours = 0;
    double peers = 0;
    double memory = 0;
    for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        // curl fetches the same file first, as the measure for our time. Its copy is removed so
        // that ours starts without a file too.
        QProcess::execute(QStringLiteral("curl"), {"-s", "-o", path, file.url});
        peers += milliseconds(timer);
        QFile::remove(path);

        resetPeak();
        // Read right after the reset, so the difference below is what saving adds to the memory
        // already in use.
        const double before = peakMemory();
        timer.start();
        HttpRequest request;
        request.url = file.url;
        request.maxBody = 0;
        await(http::save(request, path));
        ours += milliseconds(timer);
        memory = std::max(memory, peakMemory() - before);
        if (QFileInfo(path).size() != kSize)
            return state.SkipWithError("half a file");
        QFile::remove(path);
    }
    state.counters["ratio"] = ours / peers;
    state.counters["memory_mb"] = memory;
}
BENCHMARK(download)->Unit(benchmark::kMillisecond)->Iterations(5);

// Its first 200 chapters of 5,000.
void cacheBook(benchmark::State& state)
{
    openOwnLibrary();
    JsEngine::loadPresetJs();
    const LongBook book(5000);
    auto& service = CacheBookService::shared();
    Pulse pulse;
    for (auto _ : state) {
        const CacheBookPtr job = await(service.resume(book.url));
        // Progress arrives through the event loop, so it has to run while we wait. The loop also
        // ends if caching stops before 200 chapters.
        while (job->isCaching && job->cachedChapterNum < 200)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        await(service.remove(book.url));
    }
    state.counters["held_ms"] = pulse.longest();
    state.counters["worked_ms"] = pulse.longestWork();
}
BENCHMARK(cacheBook)->Unit(benchmark::kMillisecond)->Iterations(1);

}

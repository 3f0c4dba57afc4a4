// A small web site on the loopback address, on a thread of its own: routes with delays, redirects, cookies, charsets,
// broken and endless answers.
#pragma once

// The lower libraries know no sources.
#if __has_include("rules/source_hosts.h")
#include "rules/source_hosts.h"
#endif

#include <QHash>
#include <QList>
#include <QMutex>
#include <QSet>
#include <QSslConfiguration>
#include <QSslServer>
#include <QTcpSocket>
#include <QThread>
#include <QTimer>

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

namespace reader {

// Listens on a free loopback port and answers HTTP by path, so that tests can count requests and
// choose how an answer fails. The test sets handlers and reads the log under a mutex, while the
// server, its sockets and the handlers run on the site's own thread. Bytes go from serve() through
// takeRequest() to answer(), which logs the request and picks a handler, and then to write(), at
// once or after a delay. The constructor returns once the port is known, so url() holds from then
// on.
class TestSite {
public:
    struct Request {
        QByteArray method;
        QByteArray target; // as sent, with its query
        QByteArray path;
        QByteArray query;
        QHash<QByteArray, QByteArray> headers; // names in lower case
        QByteArray body;
    };

    enum class Ending {
        complete,
        drop, // no answer at all
        stall, // half the body, and then nothing more
        cut, // half the body, and then the end of the connection
        endless, // the body again and again
    };

    struct Answer {
        QByteArray body;
        int status = 200;
        QByteArray reason = "OK";
        QList<std::pair<QByteArray, QByteArray>> headers = {{"Content-Type", "text/html; charset=utf-8"}};
        std::chrono::milliseconds delay {0};
        Ending ending = Ending::complete;

        Answer() = default;
        Answer(const char* text) : body(text) { }
        Answer(const QByteArray& body, const QByteArray& contentType = "text/html; charset=utf-8")
            : body(body)
            , headers {{"Content-Type", contentType}}
        {
        }
        static Answer redirect(const QByteArray& location, int status = 302)
        {
            Answer answer;
            answer.status = status;
            answer.reason = "Found";
            answer.headers = {{"Location", location}};
            return answer;
        }
        static Answer error(int status, const QByteArray& reason)
        {
            Answer answer;
            answer.status = status;
            answer.reason = reason;
            return answer;
        }
        Answer after(std::chrono::milliseconds time) const
        {
            Answer answer = *this;
            answer.delay = time;
            return answer;
        }
        Answer with(Ending ending) const
        {
            Answer answer = *this;
            answer.ending = ending;
            return answer;
        }
        // Adds a header and replaces none: a second Content-Type would be sent beside the first.
        Answer with(const QByteArray& header, const QByteArray& value) const
        {
            Answer answer = *this;
            answer.headers.emplaceBack(header, value);
            return answer;
        }
    };
    using Handler = std::function<Answer(const Request&)>;

    // With a certificate the site speaks https.
    explicit TestSite(const std::optional<QSslConfiguration>& certificate = std::nullopt)
    {
#if __has_include("rules/source_hosts.h")
        SourceHosts::s_reachAll = true;
#endif
        // Calls queued for this object run on the thread it lives in, which is how onThread() gets
        // there. The server made below then belongs to that thread, too.
        m_context.moveToThread(&m_thread);
        m_thread.start();
        onThread([&] {
            if (certificate) {
                auto* server = new QSslServer;
                server->setSslConfiguration(*certificate);
                m_server = server;
            } else {
                m_server = new QTcpServer;
            }
            m_server->setListenBacklogSize(1000);
            // At the address of a former site the library would have that one's texts.
            static QSet<quint16> used;
            // Without a port given, listen() takes a free one, which may be one that a former site
            // of this process had. Then it closes and tries again.
            do {
                m_server->close();
                m_server->listen(QHostAddress::LocalHost);
                m_port = m_server->serverPort();
            } while (used.contains(m_port));
            used.insert(m_port);
            // A QSslServer gives this signal after the handshake, while newConnection would come
            // before it.
            QObject::connect(m_server, &QTcpServer::pendingConnectionAvailable, m_server, [this] {
                while (auto* socket = m_server->nextPendingConnection())
                    serve(socket);
            });
        });
        m_scheme = certificate ? "https" : "http";
    }
    ~TestSite()
    {
        // The thread's loop must still run for this call, so quit() comes after it. The sockets
        // are children of the server and go with it, along with their delayed answers.
        onThread([this] { delete m_server; });
        m_thread.quit();
        m_thread.wait();
    }
    TestSite(const TestSite&) = delete;
    TestSite& operator=(const TestSite&) = delete;

    // The address of a path, which begins with "/".
    QString url(const QString& path = {}) const { return m_scheme + "://127.0.0.1:" + QString::number(m_port) + path; }

    // Before each answer, besides its own.
    std::chrono::milliseconds delay {0};
    // While it is, nobody gets an answer.
    std::atomic<bool> isDown = false;

    // What a path answers, whatever its query; handlers run on the site's thread. Other paths answer 404.
    void on(const QByteArray& path, Handler handler)
    {
        const QMutexLocker lock(&m_mutex);
        m_handlers[path] = std::move(handler);
    }
    // What all paths answer that have no answer of their own.
    void onOthers(Handler handler) { on({}, std::move(handler)); }
    void on(const QByteArray& path, const Answer& answer)
    {
        on(path, [answer](const Request&) { return answer; });
    }

    // What was asked so far, of one path or of all.
    QList<Request> requests(const QByteArray& path = {}) const
    {
        const QMutexLocker lock(&m_mutex);
        QList<Request> found;
        for (const Request& request : m_requests) {
            if (path.isEmpty() || request.path == path)
                found += request;
        }
        return found;
    }
    int count(const QByteArray& path = {}) const { return int(requests(path).size()); }
    void forget()
    {
        const QMutexLocker lock(&m_mutex);
        m_requests.clear();
    }

private:
    // Returns only after the function has run, so that may capture locals by reference. Called on
    // the site's own thread, as from a handler, it would wait for itself.
    template <typename F> void onThread(F function)
    {
        QMetaObject::invokeMethod(&m_context, function, Qt::BlockingQueuedConnection);
    }

    void serve(QTcpSocket* socket)
    {
        // Shared, as the connection below keeps a copy of the lambda, and both must add to the
        // same bytes.
        const auto buffer = std::make_shared<QByteArray>();
        QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
        const auto read = [this, socket, buffer] {
            *buffer += socket->readAll();
            // One read may bring part of a request or several of them. What is incomplete stays in
            // the buffer for the next read.
            while (const auto request = takeRequest(*buffer))
                answer(socket, *request);
        };
        QObject::connect(socket, &QTcpSocket::readyRead, socket, read);
        // Bytes that came before the signal was connected would give no signal of their own.
        read();
    }

    // Cuts one whole request off the front of the buffer. Until its headers and the body they
    // announce are complete, it gives nothing and leaves the buffer as it is.
    static std::optional<Request> takeRequest(QByteArray& buffer)
    {
        const qsizetype end = buffer.indexOf("\r\n\r\n");
        if (end < 0)
            return {};
        const QList<QByteArray> lines = buffer.first(end).split('\n');
        const QList<QByteArray> first = lines.first().trimmed().split(' ');
        Request request;
        request.method = first.value(0);
        request.target = first.value(1);
        const qsizetype mark = request.target.indexOf('?');
        request.path = mark < 0 ? request.target : request.target.first(mark);
        request.query = mark < 0 ? QByteArray() : request.target.mid(mark + 1);
        for (const QByteArray& line : lines.mid(1)) {
            const qsizetype colon = line.indexOf(':');
            request.headers[line.left(colon).toLower()] = line.mid(colon + 1).trimmed();
        }
        const qsizetype length = request.headers.value("content-length").toLongLong();
        // The 4 is for the blank line: with 60 bytes before it and a Content-Length of 10, there
        // must be 74.
        if (buffer.size() < end + 4 + length)
            return {};
        request.body = buffer.mid(end + 4, length);
        buffer.remove(0, end + 4 + length);
        return request;
    }

    void answer(QTcpSocket* socket, const Request& request)
    {
        Handler handler;
        {
            const QMutexLocker lock(&m_mutex);
            // Logged before isDown is looked at, so requests that get no answer count as well.
            m_requests += request;
            // The path's own handler, else the one under the empty path, else none, which becomes
            // a 404. It is copied so that it runs without the lock and may itself call on() or
            // requests().
            handler = m_handlers.value(request.path, m_handlers.value({}));
        }
        if (isDown)
            return socket->abort();
        const Answer answer = handler ? handler(request) : Answer::error(404, "Not Found");
        const bool head = request.method == "HEAD";
        // The two delays add up. A timer holds up no other connection, as a sleeping handler
        // would, and with the socket as its context nothing is written to one that is gone.
        if (const auto wait = delay + answer.delay; wait.count() > 0)
            QTimer::singleShot(wait, socket, [socket, answer, head] { write(socket, answer, head); });
        else
            write(socket, answer, head);
    }

    static void write(QTcpSocket* socket, const Answer& answer, bool head)
    {
        if (answer.ending == Ending::drop)
            return socket->abort();
        QByteArray text = "HTTP/1.1 " + QByteArray::number(answer.status) + ' ' + answer.reason + "\r\n";
        for (const auto& [name, value] : answer.headers)
            text += name + ": " + value + "\r\n";
        // An endless answer has no length to announce. Stall and cut announce the full one: of 10
        // bytes the client gets 5 and waits for 5 more.
        if (answer.ending != Ending::endless)
            text += "Content-Length: " + QByteArray::number(answer.body.size()) + "\r\n";
        text += "\r\n";
        if (!head)
            text += answer.ending == Ending::stall || answer.ending == Ending::cut ? answer.body.first(answer.body.size() / 2)
                                                                                   : answer.body;
        socket->write(text);
        // Sends what is still waiting before it closes, where abort() would throw it away.
        if (answer.ending == Ending::cut)
            socket->disconnectFromHost();
        // Whatever leaves makes room for the body again. The limit of 1 MiB keeps the memory small
        // when the client reads slowly.
        if (answer.ending == Ending::endless && !head) {
            QObject::connect(socket, &QTcpSocket::bytesWritten, socket, [socket, body = answer.body] {
                if (socket->bytesToWrite() < 1 << 20)
                    socket->write(body);
            });
        }
    }

    QThread m_thread;
    QObject m_context;
    QTcpServer* m_server = nullptr;
    quint16 m_port = 0;
    QString m_scheme;
    mutable QMutex m_mutex;
    QHash<QByteArray, Handler> m_handlers;
    QList<Request> m_requests;
};

}

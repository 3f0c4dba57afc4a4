/*
 * Takes connections on the server's thread and keeps them as its children, so that findChildren()
 * is the list of open ones. When places run out, accept() decides who has to go. Questions and
 * requests go to the functions in m_host, which finish on another thread; backTo() brings their
 * results home. The page's files come from a table that open() sets, and sockets that follow the
 * log pass to a module loaded on first use. After close() the same object can be opened again.
 */
#include "server/server_listener.h"

#include "base/module.h"
#include "net/own_ports.h"
#include "server/local_address.h"
#include "server/server.h"

namespace reader {

namespace {

// Each connection takes a file handle, of which the library needs some too.
constexpr qsizetype kMostConnections = 200;
constexpr qsizetype kMostOfDevice = 40;

using Connections = QList<ServerConnection*>;

qsizetype countOf(const Connections& open, const QHostAddress& device)
{
    return std::ranges::count(open, device, &ServerConnection::device);
}

// The oldest one of the device that nobody has let in: other accounts of this computer come from its address, too.
ServerConnection* oldestStranger(const Connections& open, const QHostAddress& device)
{
    const auto isStranger = [&](ServerConnection* connection) { return !connection->isIn() && connection->device() == device; };
    // Children are listed in the order in which they were added, so the first match is the oldest.
    const auto found = std::ranges::find_if(open, isStranger);
    return found == open.end() ? nullptr : *found;
}

// Whose place a device gets that has `count` connections: the oldest one of the device that has most, among those that nobody
// has let in. Null when none has more than the newcomer.
ServerConnection* leastWelcome(const Connections& open, qsizetype count)
{
    ServerConnection* found = nullptr;
    for (ServerConnection* connection : open) {
        // One that was let in counts as 0 and is never chosen, though it adds to the number of its
        // device.
        const qsizetype ofDevice = connection->isIn() ? 0 : countOf(open, connection->device());
        // The bar rises with each find, and a tie doesn't replace the earlier one. If the newcomer
        // has 2 and the others 5, 5 and 1, the oldest stranger of the first device with 5 has to
        // go.
        if (ofDevice > count) {
            found = connection;
            count = ofDevice;
        }
    }
    return found;
}

QByteArray contentTypeOf(const QByteArray& path)
{
    static const QHash<QByteArray, QByteArray> types {{"html", "text/html; charset=utf-8"}, {"js", "text/javascript"},
        {"css", "text/css"}, {"ttf", "font/ttf"}, {"svg", "image/svg+xml"}};
    // Without a dot the index is -1, so the whole path is looked up and the default holds. The
    // type has to be right, because the connection sends "nosniff" with it.
    return types.value(path.sliced(path.lastIndexOf('.') + 1), "application/octet-stream");
}

// Hands a result back to the thread of the connection, if that is still there then.
template <typename T>
std::function<void(T)> backTo(QObject* thread, ServerConnection* connection, void (*use)(ServerConnection&, T))
{
    // Whether the connection still exists is asked only on the thread that deletes connections, so
    // it can't vanish between the check and the use.
    return [thread, connection = QPointer(connection), use](T result) {
        QMetaObject::invokeMethod(thread, [=] {
            if (connection)
                use(*connection, result);
        });
    };
}

}

ServerListener::ServerListener(Host host) : m_host(std::move(host))
{
    connect(&m_server, &QTcpServer::newConnection, this, &ServerListener::accept);
}

quint16 ServerListener::open(quint16 port, const Files& files, const QString& uploads)
{
    m_files = files;
    m_uploads = uploads;
    if (!m_server.listen(QHostAddress::AnyIPv4, port)) {
        // Told apart, so that the caller can tell a port in use from other failures.
        if (m_server.serverError() == QAbstractSocket::AddressInUseError)
            throw PortTakenError(m_server.errorString());
        throw Error(m_server.errorString());
    }
    ownPorts::add(m_server.serverPort());
    return m_server.serverPort();
}

void ServerListener::close()
{
    // Read first: after closing it is 0.
    const quint16 port = m_server.serverPort();
    m_server.close();
    ownPorts::remove(port);
    for (ServerConnection* connection : findChildren<ServerConnection*>())
        connection->close();
    // The log's sockets have left their connections, so the loop above doesn't reach them.
    m_logs.reset();
}

void ServerListener::sendLog(const QString& line)
{
    // Lines that come before anybody follows are dropped.
    if (m_logs)
        m_logs->send(line);
}

void ServerListener::accept()
{
    // One signal may stand for several connections.
    while (QTcpSocket* socket = m_server.nextPendingConnection()) {
        const Connections open = findChildren<ServerConnection*>();
        const qsizetype ofDevice = countOf(open, socket->peerAddress());
        const bool isFull = open.size() >= kMostConnections || ofDevice >= kMostOfDevice;
        // A device with 40 connections has to give up a stranger of its own. One with fewer, when
        // all 200 places are taken, gets the place of a device that has more. If this stays null,
        // the newcomer is turned away: so it goes for a device whose 40 were all let in.
        ServerConnection* surplus = nullptr;
        // A neighbour with many addresses could hold all places.
        if (isFull)
            surplus = ofDevice < kMostOfDevice ? leastWelcome(open, ofDevice) : oldestStranger(open, socket->peerAddress());
        if (surplus)
            surplus->close();
        // The listener owns it as its parent, and it deletes itself when the socket ends.
        if (surplus || !isFull)
            new ServerConnection(*this, socket);
        else
            socket->deleteLater();
    }
}

void ServerListener::admit(ServerConnection* connection, bool asks)
{
    // The type is written out because it can't be deduced from a lambda, which turns into the
    // function pointer only because it captures nothing.
    m_host.admit({connection->device().toString(), heldSince(connection->ownAddress())}, asks,
        backTo<bool>(this, connection, [](ServerConnection& connection, bool isIn) { connection.admit(isIn); }));
}

void ServerListener::hand(ServerConnection* connection, const ServerRequest& request)
{
    m_host.answer(request,
        backTo<ServerReply>(this, connection, [](ServerConnection& connection, ServerReply reply) { connection.answer(reply); }));
}

ServerReply ServerListener::fileOf(const ServerRequest& request) const
{
    ServerReply reply;
    reply.contentType = "text/plain";
    const bool isRead = request.method == "GET" || request.method == "HEAD";
    // The path is only a key here and never becomes part of a file's name, so "/../x" simply isn't
    // found.
    const QString file = m_files.value(request.path == "/" ? "/index.html" : request.path);
    if (!isRead || file.isEmpty()) {
        reply.status = isRead ? 404 : 405;
        return reply;
    }
    // Only the name: the connection opens the file itself, and answers 404 if that fails.
    reply.file = file;
    reply.contentType = contentTypeOf(request.path == "/" ? "/index.html" : request.path);
    return reply;
}

void ServerListener::follow(QTcpSocket* socket)
{
    guarded("following the log", [&] {
        // Made for the first follower and shared by the later ones, until close().
        if (!m_logs)
            m_logs = loadModule<LogSocketsMaker>(u"log_sockets"_qs).make();
        m_logs->take(socket);
    });
}

}

/*
 * Sends log lines to a browser over a web socket and prints what the browser sends back. Plain TCP
 * sockets are handed in through take(); after the handshake the server announces a web socket,
 * which becomes the target of send(). A later connection replaces an earlier one as the target.
 */
#include "server/log_sockets.h"

#include <QPointer>
#include <QTcpSocket>
#include <QWebSocket>
#include <QWebSocketServer>

namespace reader {

namespace {

// What a browser may leave unread of the log.
constexpr qint64 kLongestLog = 32 << 20;

class QtSockets : public LogSockets {
public:
    QtSockets()
    {
        m_server.setMaxPendingConnections(10);
        QObject::connect(&m_server, &QWebSocketServer::newConnection, &m_server, [this] {
            // One signal may stand for several waiting connections, so the queue is emptied.
            while (QWebSocket* socket = m_server.nextPendingConnection()) {
                // 65,536 bytes; a longer message makes the socket close the connection.
                socket->setMaxAllowedIncomingMessageSize(64 << 10);
                QObject::connect(socket, &QWebSocket::textMessageReceived, socket,
                    [](const QString& message) { qInfo().noquote() << "webSocket:" << message; });
                // Deleting the socket also clears m_newest if it pointed there, so send() then
                // does nothing.
                QObject::connect(socket, &QWebSocket::disconnected, socket, &QObject::deleteLater);
                m_newest = socket;
            }
        });
    }
    void take(QTcpSocket* socket) override
    {
        // The server becomes the owner, so the socket can't outlive it.
        socket->setParent(&m_server);
        m_server.handleConnection(socket);
    }
    void send(const QString& line) override
    {
        // A line is dropped, not kept for later, once 33,554,432 bytes wait to be sent.
        if (m_newest && m_newest->bytesToWrite() < kLongestLog)
            m_newest->sendTextMessage(line);
    }

private:
    QWebSocketServer m_server {QString(), QWebSocketServer::NonSecureMode};
    QPointer<QWebSocket> m_newest;
};

}

class LogSocketsModule : public QObject, public LogSocketsMaker {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "reader.LogSockets")
    Q_INTERFACES(reader::LogSocketsMaker)

public:
    std::unique_ptr<LogSockets> make() const override { return std::make_unique<QtSockets>(); }
};

}

#include "log_sockets.moc"

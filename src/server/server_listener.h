// The part of the local server that runs on a thread of its own: it takes connections, sends the page's files, and carries
// the log to the browser that follows it.
#pragma once

#include "server/log_sockets.h"
#include "server/server_connection.h"

#include <QTcpServer>

#include <functional>

namespace reader {

class ServerListener : public QObject {
    Q_OBJECT

public:
    // Its address, and since when this computer has had its own there: in another network somebody else may have the device's.
    using Device = std::pair<QString, quint32>;
    // What only the interface thread can do. Called on the listener's own.
    struct Host {
        // With `asks` the user is asked about a device that is new.
        std::function<void(Device device, bool asks, std::function<void(bool)> done)> admit;
        std::function<void(ServerRequest, std::function<void(ServerReply)> done)> answer;
    };
    explicit ServerListener(Host host);

    // Files by the paths under which they are asked for: no others can be.
    using Files = QHash<QByteArray, QString>;
    // The port that it listens on. Throws Error.
    quint16 open(quint16 port, const Files& files, const QString& uploads);
    void close();
    void sendLog(const QString& line);

    // For its connections.
    void admit(ServerConnection* connection, bool asks);
    void hand(ServerConnection* connection, const ServerRequest& request);
    ServerReply fileOf(const ServerRequest& request) const;
    void follow(QTcpSocket* socket);
    // The pattern of the names under which forms lie on the disk.
    const QString& uploads() const { return m_uploads; }

private:
    void accept();

    const Host m_host;
    QTcpServer m_server {this};
    // Null until a browser follows the log.
    std::unique_ptr<LogSockets> m_logs;
    Files m_files;
    QString m_uploads;
};

}

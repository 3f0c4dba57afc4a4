/*
 * Serves sound files over HTTP to programs on this computer. The caller's pathOf turns the last
 * part of an address into a file path, and listen() returns the port that was really taken.
 */
#include "speech/sound_server.h"

#include <QFile>
#include <QHttpServer>
#include <QTcpServer>

namespace reader {

class SoundServerModule : public QObject, public SoundServer {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "reader.SoundServer")
    Q_INTERFACES(reader::SoundServer)

public:
    int listen(quint16 port, std::function<QString(const QString&)> pathOf) override
    {
        // Never deleted: its sockets must not outlive the application object.
        static auto* const server = new QHttpServer;
        // The name is what follows the prefix: "/voice/a" calls pathOf with "a".
        server->route(QStringLiteral("/voice/"), [pathOf = std::move(pathOf)](const QString& name) {
            QFile file(pathOf(name));
            // An empty path from pathOf means that there is no such sound.
            if (file.fileName().isEmpty() || !file.open(QIODevice::ReadOnly))
                return QHttpServerResponse(QHttpServerResponse::StatusCode::NotFound);
            return QHttpServerResponse("application/octet-stream", file.readAll());
        });
        auto* const listener = new QTcpServer(server);
        // If the wanted port is taken, the system picks a free one; 0 is returned only when that
        // fails too.
        if (!listener->listen(QHostAddress::LocalHost, port) && !listener->listen(QHostAddress::LocalHost))
            return 0;
        // The server accepts only a listener that is already listening.
        server->bind(listener);
        return listener->serverPort();
    }
};

}

#include "sound_server.moc"

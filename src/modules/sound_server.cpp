#include "speech/sound_server.h"

#include <QFile>
#include <QHttpServer>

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
        server->route(QStringLiteral("/voice/"), [pathOf = std::move(pathOf)](const QString& name) {
            QFile file(pathOf(name));
            if (file.fileName().isEmpty() || !file.open(QIODevice::ReadOnly))
                return QHttpServerResponse(QHttpServerResponse::StatusCode::NotFound);
            return QHttpServerResponse("application/octet-stream", file.readAll());
        });
        const int own = server->listen(QHostAddress::LocalHost, port);
        return own != 0 ? own : server->listen(QHostAddress::LocalHost);
    }
};

}

#include "sound_server.moc"

// Hands the sounds of the cache folder to the player, over HTTP on this computer. A request makes nothing: what isn't there
// already is not found, so that no page in a browser can have the user's voices speak.
#pragma once

#include <QString>

#include <memory>

class QHttpServer;

namespace reader {

class AudioProxy {
public:
    // Listens from the first use on.
    static AudioProxy& shared();
    AudioProxy();
    ~AudioProxy();

    int port() const { return m_port; }
    // Of a sound that is there.
    QString urlOf(const QString& name) const;

private:
    std::unique_ptr<QHttpServer> m_server;
    int m_port = 0;
};

}

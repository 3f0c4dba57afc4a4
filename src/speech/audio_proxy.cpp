#include "speech/audio_proxy.h"

#include "base/task.h"
#include "speech/sound_files.h"

#include <QFile>
#include <QHttpServer>

namespace reader {

namespace {

constexpr quint16 kPort = 10102;

// The names are digests: anything else could lead out of the folder.
bool isName(const QString& text)
{
    return !text.isEmpty() && std::all_of(text.begin(), text.end(), [](QChar unit) {
        return (unit >= u'0' && unit <= u'9') || (unit >= u'a' && unit <= u'f');
    });
}

QHttpServerResponse soundNamed(const QString& name)
{
    QFile file(isName(name) ? SoundFiles::pathOf(name) : QString());
    if (!isName(name) || !file.open(QIODevice::ReadOnly))
        return QHttpServerResponse(QHttpServerResponse::StatusCode::NotFound);
    return QHttpServerResponse("application/octet-stream", file.readAll());
}

}

AudioProxy& AudioProxy::shared()
{
    // Lives as long as the process: its sockets must not outlive the application object.
    static AudioProxy* const proxy = new AudioProxy;
    return *proxy;
}

AudioProxy::AudioProxy() : m_server(std::make_unique<QHttpServer>())
{
    m_server->route(QStringLiteral("/voice/"), [](const QString& name) { return soundNamed(name); });
    m_port = m_server->listen(QHostAddress::LocalHost, kPort);
    if (m_port == 0)
        m_port = m_server->listen(QHostAddress::LocalHost);
    if (m_port == 0)
        throw Error(QStringLiteral("no port is free for the player"));
}

AudioProxy::~AudioProxy() = default;

QString AudioProxy::urlOf(const QString& name) const { return u"http://127.0.0.1:%1/voice/%2"_qs.arg(m_port).arg(name); }

}

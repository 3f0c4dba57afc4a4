/*
 * Builds loopback addresses for cached sounds; the first one asked for starts the server module,
 * which gets file paths only for names made of hex digits.
 */
#include "speech/audio_proxy.h"

#include "base/module.h"
#include "net/own_ports.h"
#include "speech/sound_files.h"
#include "speech/sound_server.h"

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

int listen()
{
    const int port = loadModule<SoundServer>(u"sound_server"_qs).listen(kPort, [](const QString& name) {
        return isName(name) ? SoundFiles::pathOf(name) : QString();
    });
    if (port == 0)
        throw Error(QStringLiteral("no port is free for the player"));
    // soundAt() in audio_reading.cpp refuses addresses on these ports, so no source can send the
    // player here.
    ownPorts::add(quint16(port));
    return port;
}

}

QString AudioProxy::urlOf(const QString& name)
{
    // When listen() throws, this stays unset and the next call tries again.
    static const int port = listen();
    return u"http://127.0.0.1:%1/voice/%2"_qs.arg(port).arg(name);
}

}

// Hands out files over HTTP on this computer. Filled by a module: src/modules/sound_server.cpp.
#pragma once

#include <QString>
#include <QtPlugin>

#include <functional>

namespace reader {

class SoundServer {
public:
    virtual ~SoundServer() = default;
    // As long as the process lives, under /voice/ and the name; a name without a path isn't found. Gives its port: another
    // one when the port is taken, 0 when none is free.
    virtual int listen(quint16 port, std::function<QString(const QString& name)> pathOf) = 0;
};

}

Q_DECLARE_INTERFACE(reader::SoundServer, "reader.SoundServer")

// Carries the log to browsers, over web sockets. Filled by a module: src/modules/log_sockets.cpp.
#pragma once

#include <QString>
#include <QtPlugin>

#include <memory>

class QTcpSocket;

namespace reader {

// The connections on which browsers follow the log. They end with it.
class LogSockets {
public:
    virtual ~LogSockets() = default;
    // Takes over a connection whose request is still to be read.
    virtual void take(QTcpSocket* socket) = 0;
    // To the newest browser.
    virtual void send(const QString& line) = 0;
};

class LogSocketsMaker {
public:
    virtual ~LogSocketsMaker() = default;
    // The connections live on the calling thread.
    virtual std::unique_ptr<LogSockets> make() const = 0;
};

}

Q_DECLARE_INTERFACE(reader::LogSocketsMaker, "reader.LogSockets")

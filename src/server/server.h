// Lets a browser on another device of the network manage the library: it serves a page, the routes under /api/ behind it, and
// a log. Another device is let in when the user says so; that holds until the server stops, or this computer is in another
// network.
#pragma once

#include "base/executors.h"
#include "base/logger.h"
#include "server/router.h"
#include "server/server_listener.h"

#include <QDeadlineTimer>
#include <QThread>

#include <map>

namespace reader {

// Another program listens on the server's port.
struct PortTakenError : Error {
    using Error::Error;
};

class Server {
public:
    static Server& shared();
    ~Server();

    bool isRunning() const { return m_visit != nullptr; }
    // Throws PortTakenError, or Error.
    Task<> start();
    Task<> stop();

    // For browsers on other devices.
    QString link() const;
    // Of this machine in the network; "0.0.0.0" when there is none.
    QString ip() const;
    // "0" while it is stopped.
    QString port() const { return QString::number(m_port); }

    // Its lines go to the browser that follows the log.
    const std::shared_ptr<Logger>& logger() const { return m_logger; }
    void sendLog(const QString& line) const;

private:
    // The devices of one run, and whether they are let in.
    struct Visit {
        std::map<ServerListener::Device, Deferred<bool>> devices;
        // One after another.
        int refusals = 0;
        // The user isn't asked about any device until then.
        QDeadlineTimer peace;
    };

    Server();
    Task<bool> admit(ServerListener::Device device, bool asks);

    Router m_router;
    std::shared_ptr<Visit> m_visit;
    bool m_isAsking = false;
    SerialExecutor m_switch;
    std::shared_ptr<Logger> m_logger;
    Subscription m_following;
    quint16 m_port = 0;
    QThread m_thread;
    // Lives on the thread.
    ServerListener* m_listener;
};

}

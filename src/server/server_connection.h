// One connection of a device: reads its requests, one after another, and writes the answers. What a stranger sends is not
// taken in before the user has let the device in. Lives on the server's thread.
#pragma once

#include "server/server_message.h"

#include <QFile>
#include <QHostAddress>
#include <QPointer>
#include <QTcpSocket>
#include <QTimer>

#include <optional>

namespace reader {

class ServerListener;

class ServerConnection : public QObject {
    Q_OBJECT

public:
    ServerConnection(ServerListener& listener, QTcpSocket* socket);

    const QHostAddress& device() const { return m_device; }
    // Under which the device knows this computer.
    QHostAddress ownAddress() const { return m_socket->localAddress(); }
    // It was let in.
    bool isIn() const { return m_isIn; }
    // Whether the device may go on.
    void admit(bool isIn);
    // What comes when the device has gone is dropped.
    void answer(const ServerReply& reply);
    void close();

private:
    enum class State {
        head,
        asking, // whether the device may come in
        body,
        waiting, // for the answer
        sending,
        closed,
    };

    void read();
    void readHead();
    // The status that refuses the request; 0 when nothing is wrong with it.
    int fault() const;
    void beginBody();
    void readBody();
    void refuse(int status);
    void send(const ServerReply& reply);
    void writeFile();
    void endAnswer();

    ServerListener& m_listener;
    QTcpSocket* m_socket;
    const QHostAddress m_device;
    // The account that the connection comes from, if that is one of this computer.
    std::optional<uint> m_owner;
    bool m_isIn = false;
    // Ends connections on which nothing moves.
    QTimer m_patience;

    State m_state = State::head;
    ServerRequest m_request;
    // How much of the request's body is still to come.
    qint64 m_missing = 0;
    // What is being sent, and how much of it is left.
    QFile m_file;
    qint64 m_unsent = 0;
    bool m_staysOpen = true;
};

}

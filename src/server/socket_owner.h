// Whose program holds the other end of a connection that comes from this computer.
#pragma once

#include <QHostAddress>

#include <optional>

namespace reader {

struct SocketEnd {
    QHostAddress address;
    quint16 port = 0;
};

// The account that holds the end `peer` of a connection to `own`. None when that isn't on this computer, or nobody holds it any
// more.
std::optional<uint> ownerOf(const SocketEnd& peer, const SocketEnd& own);

}

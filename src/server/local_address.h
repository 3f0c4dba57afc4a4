// Under which address other devices of the network reach this machine.
#pragma once

#include <QHostAddress>
#include <QList>
#include <QNetworkInterface>

namespace reader {

// An address of a network interface that is up.
struct NetworkLink {
    QHostAddress address;
    bool isWifi = false;
    // Leads into another network.
    bool isTunnel = false;
};

QList<NetworkLink> activeLinks();
// The one from which this machine reaches the internet; null when it doesn't.
QHostAddress routedAddress();
// When this machine got the address, counted from its start. The next network gives it anew, be it the same one. 0 when nobody
// knows.
quint32 heldSince(const QHostAddress& own);

// The address of the Wi-Fi. Only with `anyLink` also the routed one or, if need be, any other. "0.0.0.0" when there is none.
QString localAddress(const QList<NetworkLink>& links, const QHostAddress& routed, bool anyLink);

}

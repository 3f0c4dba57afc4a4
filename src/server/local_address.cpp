#include "server/local_address.h"

#include <QUdpSocket>

namespace reader {

QList<NetworkLink> activeLinks()
{
    QList<NetworkLink> links;
    for (const QNetworkInterface& interface : QNetworkInterface::allInterfaces()) {
        const auto flags = interface.flags();
        if (!flags.testFlag(QNetworkInterface::IsRunning) || flags.testFlag(QNetworkInterface::IsLoopBack))
            continue;
        const bool isNetwork = interface.type() == QNetworkInterface::Wifi || interface.type() == QNetworkInterface::Ethernet;
        for (const QNetworkAddressEntry& entry : interface.addressEntries()) {
            if (entry.ip().protocol() == QAbstractSocket::IPv4Protocol)
                links.append({entry.ip(), interface.type() == QNetworkInterface::Wifi,
                    !isNetwork || flags.testFlag(QNetworkInterface::IsPointToPoint)});
        }
    }
    return links;
}

QHostAddress routedAddress()
{
    // Sends nothing: the system only chooses the way.
    QUdpSocket socket;
    socket.connectToHost(QHostAddress(QStringLiteral("192.0.2.1")), 9);
    return socket.localAddress();
}

QString localAddress(const QList<NetworkLink>& links, const QHostAddress& routed, bool anyLink)
{
    const NetworkLink* best = nullptr;
    const auto rank = [&](const NetworkLink& link) { return link.isWifi ? 2 : link.address == routed ? 1 : 0; };
    for (const NetworkLink& link : links) {
        if (!link.isTunnel && (anyLink || link.isWifi) && (!best || rank(link) > rank(*best)))
            best = &link;
    }
    return best ? best->address.toString() : QStringLiteral("0.0.0.0");
}

}

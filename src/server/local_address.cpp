/*
 * Finds the IPv4 address to show to other devices, and since when it is held. Candidates come from
 * the network interfaces, the preferred one among them from the system's routing, and the age from
 * the kernel over netlink. The choice itself works only on the values passed in and asks the
 * system nothing.
 */
#include "server/local_address.h"

#include <QScopeGuard>
#include <QUdpSocket>
#include <QtEndian>

#include <linux/rtnetlink.h>
#include <sys/socket.h>
#include <unistd.h>

namespace reader {

QList<NetworkLink> activeLinks()
{
    QList<NetworkLink> links;
    for (const QNetworkInterface& interface : QNetworkInterface::allInterfaces()) {
        const auto flags = interface.flags();
        if (!flags.testFlag(QNetworkInterface::IsRunning) || flags.testFlag(QNetworkInterface::IsLoopBack))
            continue;
        // Whatever is neither Wi-Fi nor Ethernet counts as a tunnel, as does a point-to-point
        // link, and is never chosen later.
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
    // Connecting a UDP socket makes the system pick the local address that its routes prescribe.
    socket.connectToHost(QHostAddress(QStringLiteral("192.0.2.1")), 9);
    return socket.localAddress();
}

quint32 heldSince(const QHostAddress& own)
{
    const int socket = ::socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_ROUTE);
    const auto closing = qScopeGuard([socket] { ::close(socket); });
    struct {
        nlmsghdr head;
        ifaddrmsg address;
    } request {};
    request.head.nlmsg_len = sizeof request;
    request.head.nlmsg_type = RTM_GETADDR;
    // Asks for the whole table, as the search for the address happens here. The answer may come in
    // several pieces, hence the outer loop.
    request.head.nlmsg_flags = NLM_F_REQUEST | NLM_F_DUMP;
    request.address.ifa_family = AF_INET;
    if (::send(socket, &request, sizeof request, 0) < 0)
        return 0;

    alignas(nlmsghdr) char answer[32 << 10];
    for (;;) {
        ssize_t size = ::recv(socket, answer, sizeof answer, 0);
        if (size <= 0)
            return 0;
        // NLMSG_NEXT also lowers the size by the entry it passes, which is what ends this loop.
        for (auto* entry = reinterpret_cast<nlmsghdr*>(answer); NLMSG_OK(entry, size); entry = NLMSG_NEXT(entry, size)) {
            // The end, or an error.
            if (entry->nlmsg_type != RTM_NEWADDR)
                return 0;
            quint32 address = 0, since = 0;
            auto length = int(IFA_PAYLOAD(entry));
            // The attributes have no order to rely on, so both values are gathered before the
            // address is compared, in host byte order on both sides.
            for (auto* part = IFA_RTA(NLMSG_DATA(entry)); RTA_OK(part, length); part = RTA_NEXT(part, length)) {
                if (part->rta_type == IFA_LOCAL)
                    address = qFromBigEndian<quint32>(RTA_DATA(part));
                else if (part->rta_type == IFA_CACHEINFO)
                    since = static_cast<const ifa_cacheinfo*>(RTA_DATA(part))->cstamp;
            }
            if (address == own.toIPv4Address())
                return since;
        }
    }
}

QString localAddress(const QList<NetworkLink>& links, const QHostAddress& routed, bool anyLink)
{
    const NetworkLink* best = nullptr;
    // Wi-Fi comes before the routed address, and that before the rest. Only a higher rank replaces
    // the best, so among equals the first in the list stays.
    const auto rank = [&](const NetworkLink& link) { return link.isWifi ? 2 : link.address == routed ? 1 : 0; };
    for (const NetworkLink& link : links) {
        if (!link.isTunnel && (anyLink || link.isWifi) && (!best || rank(link) > rank(*best)))
            best = &link;
    }
    return best ? best->address.toString() : QStringLiteral("0.0.0.0");
}

}

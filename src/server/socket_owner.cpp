#include "server/socket_owner.h"

#include <QFile>
#include <QtEndian>

namespace reader {

namespace {

// As the kernel writes it: the bytes of the address as numbers of this machine.
QByteArray hex(quint32 number) { return QByteArray::number(qToBigEndian(number), 16).rightJustified(8, '0').toUpper(); }

QByteArray textOf(const SocketEnd& end, bool isMapped)
{
    // Programs may reach addresses of IPv4 by a socket of IPv6.
    const QByteArray prefix = isMapped ? hex(0) + hex(0) + hex(0xFFFF) : QByteArray();
    const QByteArray port = QByteArray::number(end.port, 16).rightJustified(4, '0').toUpper();
    return prefix + hex(end.address.toIPv4Address()) + ':' + port;
}

std::optional<uint> ownerIn(const QString& table, const QByteArray& peer, const QByteArray& own)
{
    enum Column { local = 1, remote = 2, account = 7, inode = 9 };
    QFile file(table);
    if (!file.open(QIODevice::ReadOnly))
        return std::nullopt;
    for (const QByteArray& line : file.readAll().split('\n')) {
        if (!line.contains(peer))
            continue;
        const QByteArrayList columns = line.simplified().split(' ');
        // A connection that its program has left behind counts as the administrator's.
        const bool isHeld = columns.value(inode, "0") != "0";
        if (columns.value(local) == peer && columns.value(remote) == own && isHeld)
            return columns[account].toUInt();
    }
    return std::nullopt;
}

}

std::optional<uint> ownerOf(const SocketEnd& peer, const SocketEnd& own)
{
    const auto owner = ownerIn(QStringLiteral("/proc/net/tcp"), textOf(peer, false), textOf(own, false));
    return owner ? owner : ownerIn(QStringLiteral("/proc/net/tcp6"), textOf(peer, true), textOf(own, true));
}

}

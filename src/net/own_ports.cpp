/*
 * Keeps the ports in one set behind one mutex. A port added twice is there once, so a single
 * remove takes it out.
 */
#include "net/own_ports.h"

#include <QSet>

#include <mutex>

namespace reader {

namespace {

std::mutex mutex;

QSet<int>& ports()
{
    static QSet<int> ports;
    return ports;
}

}

void ownPorts::add(quint16 port)
{
    const std::lock_guard lock(mutex);
    ports().insert(port);
}

void ownPorts::remove(quint16 port)
{
    const std::lock_guard lock(mutex);
    ports().remove(port);
}

bool ownPorts::has(int port)
{
    const std::lock_guard lock(mutex);
    return ports().contains(port);
}

}

// What a host's name and address tell about who runs it.
#pragma once

#include <QString>

namespace reader::hosts {

// The host of an address as it travels.
QString hostOf(const QString& url);

// The part of a host's name that its owner has registered: "b.co.uk" for "a.b.co.uk". Addresses and names without a dot stand
// for themselves.
QString registeredDomain(const QString& host);

// The host as people may see it. One that could pass for another is shown as it travels: with letters of several scripts in one
// word, or with such as look like plain ones.
QString shownHost(const QString& host);

// Whether the peer is this computer or lies in a private network. `own` is this end of the connection.
bool isLocal(const QString& peer, const QString& own = {});

// The same for a host as an address names it, of which only numbers tell, and names that stand for no site.
bool isLocalHost(const QString& host);

// Whether the peer is this computer, under whichever of its addresses.
bool isThisComputer(const QString& peer, const QString& own);

// Whether the environment names the peer as a proxy, which then answers for every site.
bool isProxy(const QString& peer, int port);

}

// Addresses in the form in which they travel.
#pragma once

#include <QByteArray>
#include <QString>

namespace reader {

// Without a scheme, as people type it, an address gets that of HTTP. Only then it has a host.
QString wholeUrl(const QString& url);

// Host names in ASCII, and everything that may not stand in an address as %XX of its UTF-8 form. Existing escapes of
// any kind stay as they are. Fragments are dropped.
QByteArray wireUrl(const QString& url);

}

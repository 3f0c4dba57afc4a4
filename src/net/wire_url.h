// Addresses in the form in which they travel.
#pragma once

#include <QByteArray>
#include <QString>

namespace reader {

// Host names in ASCII, and everything that may not stand in an address as %XX of its UTF-8 form. Existing escapes of
// any kind stay as they are. Fragments are dropped.
QByteArray wireUrl(const QString& url);

}

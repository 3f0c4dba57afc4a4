// The page that browsers get, as files in a folder of the program.
#pragma once

#include <QHash>
#include <QString>

namespace reader {

// Its files by their paths in the page's address, such as "/index.html". Unpacks it when it isn't there whole, or is another
// version's. Works on the calling thread; throws Error.
QHash<QByteArray, QString> unpackWebPage();

}

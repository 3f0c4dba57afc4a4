// The ports on which this program listens. Its servers let in whoever asks from this computer: nothing that strangers have a
// hand in may ask them, be it a source, a page or a picture. Any thread may call these.
#pragma once

#include <QtGlobal>

namespace reader::ownPorts {

void add(quint16 port);
void remove(quint16 port);
bool has(int port);

}

// Keys by their place on the keyboard: the numbers of USB keyboards, which stored hot keys use, and those of X11 and
// Wayland, which key events carry as native scan codes.
#pragma once

#include <QString>

namespace reader::KeyCodes {

// 0 when there is none.
quint32 scanCodeOfUsage(qint64 usage);
qint64 usageOfScanCode(quint32 scanCode);
// What stands on the key; empty when nobody knows.
QString capOfUsage(qint64 usage);

}

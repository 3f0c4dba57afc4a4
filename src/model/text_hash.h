// The hash by which a book remembers the latest chapter that its reader has seen. Stored: it must never change.
#pragma once

#include <QStringView>

namespace reader {

// 1 to 2^30 - 1.
qint64 textHash(QStringView text);

}

// Makes a picture small enough to be sent.
#pragma once

#include <QByteArray>

namespace reader {

// The image as JPEG, its longer side no longer than `maxSide`. What is no picture comes back as it is. For the pool.
QByteArray compressImage(const QByteArray& image, int maxSide = 512, int quality = 85);

}

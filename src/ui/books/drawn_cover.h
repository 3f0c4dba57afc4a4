// The cover of books that have none: bound in cloth, with a frame for the title. Painted, so that it is sharp at any size.
#pragma once

#include <QImage>

namespace reader {

// How many cloths there are.
inline constexpr int drawnCoverCount = 8;

QImage drawCover(QSize size, int cloth);

}

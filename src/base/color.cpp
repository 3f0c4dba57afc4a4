#include "base/color.h"

#include <algorithm>
#include <cmath>

namespace reader {

quint32 Color::toArgb() const
{
    // The low eight bits of the rounded value. The limits keep the conversion defined for any alpha that was read.
    const auto byte = [](double channel) { return quint32(qint64(std::round(std::clamp(channel * 255, -1e15, 1e15))) & 0xff); };
    return byte(alpha) << 24 | byte(red) << 16 | byte(green) << 8 | byte(blue);
}

}

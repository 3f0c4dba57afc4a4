// A colour as four real channels from 0 to 1 (sRGB). Reals, because stored and computed colours must not lose steps
// on the way, and an alpha above 1 is kept as it was written.
#pragma once

#include <QtGlobal>

namespace reader {

struct Color {
    double alpha = 0;
    double red = 0;
    double green = 0;
    double blue = 0;

    static constexpr Color fromArgb(quint32 argb)
    {
        return {(argb >> 24) / 255.0, (argb >> 16 & 0xff) / 255.0, (argb >> 8 & 0xff) / 255.0, (argb & 0xff) / 255.0};
    }
    // Eight bits a channel: how preferences store colours.
    quint32 toArgb() const;

    bool operator==(const Color&) const = default;
};

}

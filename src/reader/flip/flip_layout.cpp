/*
 * Works out how a page lies on the screen from its place and the offset. The mode picks which
 * fields of FlipData are set; the others keep their defaults, which show the page whole, opaque
 * and unmoved.
 */
#include "reader/flip/flip_layout.h"

#include <algorithm>
#include <cmath>

namespace reader {

namespace {

double unit(double value) { return std::clamp(value, 0.0, 1.0); }

// The next page slides over the current one; back, the current one slides away from the page before.
double coverShift(int place, double offset)
{
    if (place == 0)
        return offset < 0 ? -offset : 0;
    // At offset 0.25 the next page is shifted by 0.75; at -0.25 the clamp keeps it at 1.
    return place == 1 ? unit(1 - offset) : place > 1 ? 1 : 0;
}

double fadeOpacity(int place, double offset)
{
    switch (place) {
    case 0:
        return unit(1 - std::abs(offset));
    case 1:
        return unit(offset);
    case -1:
        return unit(-offset);
    default:
        return 0;
    }
}

double eraseInset(int place, double offset)
{
    if (place == 0)
        return offset < 0 ? -offset : 0;
    return place == 1 ? (offset < 0 ? 1 : 1 - offset) : place > 1 ? 1 : 0;
}

}

FlipData flipDataOf(const FlipWay& way, int place, double offset)
{
    FlipData data;
    data.order = place;
    const double sign = way.reverse ? -1 : 1;
    double& shift = way.isVertical() ? data.dy : data.dx;
    switch (way.mode) {
    case FlipMode::cover:
    case FlipMode::direct:
        shift = coverShift(place, offset) * sign;
        break;
    case FlipMode::pan:
    case FlipMode::scroll:
        // Neighbours stay edge to edge: at offset 0.25, places 0 and 1 lie at -0.25 and 0.75.
        shift = (place - offset) * sign;
        break;
    case FlipMode::fade:
        data.opacity = fadeOpacity(place, offset);
        break;
    case FlipMode::erase: {
        double& edge = way.isVertical() ? (way.reverse ? data.eraseBottom : data.eraseTop)
                                        : (way.reverse ? data.eraseRight : data.eraseLeft);
        edge = eraseInset(place, offset);
        break;
    }
    case FlipMode::simulation:
        data.backward = offset < 0;
        // Negated, so that the current page lies above the next one, which the turn uncovers.
        data.order = -place;
        break;
    }
    return data;
}

}

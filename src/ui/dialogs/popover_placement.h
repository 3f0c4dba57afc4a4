// Where a popover stands beside its anchor, and where its arrow does.
#pragma once

#include <QRectF>
#include <QSizeF>

namespace reader {

struct PopoverPlacement {
    // Above the anchor, with its arrow pointing down; otherwise below it.
    bool above = false;
    double maximumHeight = 0;
    double left = 0;
    // The arrow's left edge inside the frame.
    double arrow = 0;
    // The point from which the frame grows, as fractions of its size.
    double scaleX = 0.5;
    double scaleY = 0.5;

    // `frame` is the size that the content asks for, the room for the arrow included. All is in window coordinates.
    PopoverPlacement(const QSizeF& window, const QRectF& anchor, const QSizeF& frame);

    // Popovers keep this far from the window's edges.
    static constexpr double margin = 10;
    static constexpr double arrowWidth = 16;
};

}

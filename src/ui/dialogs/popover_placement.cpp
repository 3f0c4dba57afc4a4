/*
 * Fits the frame into the window less its margins, below the anchor if its height fits there,
 * otherwise on the side with more room.
 */
#include "ui/dialogs/popover_placement.h"

#include <algorithm>

namespace reader {

PopoverPlacement::PopoverPlacement(const QSizeF& window, const QRectF& anchor, const QSizeF& frame)
{
    const QRectF viewport = QRectF({}, window).adjusted(margin, margin, -margin, -margin);
    const double width = std::min(frame.width(), viewport.width());

    const double roomAbove = anchor.top() - viewport.top();
    const double roomBelow = viewport.bottom() - anchor.bottom();
    // In a window 800 high, an anchor from 700 to 740 leaves 690 above and 50 below. A frame of
    // 300 keeps its height and goes above, since 50 < 300.
    maximumHeight = std::max(1.0, std::min(frame.height(), std::max(roomAbove, roomBelow)));
    above = roomBelow < maximumHeight;
    scaleY = above ? 1 : 0;

    left = std::max(viewport.left(), std::min(anchor.center().x() - width / 2, viewport.right() - width));

    // The arrow points at the anchor's middle, but keeps away from the round corners.
    constexpr double corner = 15;
    arrow = anchor.center().x() - left - arrowWidth / 2;
    if (arrow + arrowWidth / 2 > width - corner)
        arrow -= corner;
    else if (arrow < corner)
        arrow = corner;
    scaleX = (arrow + arrowWidth / 2) / width;
}

}

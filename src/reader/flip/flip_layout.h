// How the pages around the one in view lie on the screen in each way of turning them.
#pragma once

#include "base/enums.h"
#include "reader/flip/flip_slot.h"

namespace reader {

struct FlipWay {
    FlipMode mode = FlipMode::simulation;
    bool vertical = false;
    bool reverse = false;
    // The pages move on by themselves.
    bool creeps = false;

    // Of two columns that move at once, one would go by unread.
    bool hasOneColumn() const { return mode == FlipMode::scroll || creeps; }
    bool isVertical() const { return mode == FlipMode::scroll || (mode != FlipMode::simulation && vertical); }
    bool operator==(const FlipWay&) const = default;
};

// How the page at a place from -2 to 2 lies; `offset` is how far the position lies from the page in view.
FlipData flipDataOf(const FlipWay& way, int place, double offset);

}

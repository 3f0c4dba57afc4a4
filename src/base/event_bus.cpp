/*
 * Holds the one bus that everybody shares, made at the first call.
 */
#include "base/event_bus.h"

namespace reader {

EventBus& Event::bus()
{
    static EventBus bus;
    return bus;
}

}

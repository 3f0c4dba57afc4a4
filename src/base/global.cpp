/*
 * Makes the one Global at the first call, which also starts the timer for its network setup.
 */
#include "base/global.h"

namespace reader {

Global& Global::shared()
{
    static Global global;
    return global;
}

}

/*
 * Writes a keyboard text as JSON, its numbers staying numbers.
 */
#include "model/keyboard_assist.h"

namespace reader {

Json KeyboardAssist::toJson() const
{
    return {{"type", type}, {"key", key}, {"value", value}, {"serialNo", serialNo}};
}

}

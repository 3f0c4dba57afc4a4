/*
 * Writes a dictionary rule as JSON, with `enabled` as a number.
 */
#include "model/dict_rule.h"

namespace reader {

Json DictRule::toJson() const
{
    return {{"name", name}, {"urlRule", urlRule}, {"showRule", showRule}, {"enabled", enabled}, {"sortNumber", sortNumber}};
}

}

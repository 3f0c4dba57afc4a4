/*
 * Writes a link pattern as JSON, with `enabled` as a number.
 */
#include "model/interceptor.h"

namespace reader {

Json Interceptor::toJson() const
{
    return {{"regex", regex}, {"enabled", enabled}};
}

}

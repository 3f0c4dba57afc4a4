/*
 * Writes a stored value as JSON with its key and deadline.
 */
#include "model/cache.h"

namespace reader::store {

Json Cache::toJson() const
{
    return {{"key", key}, {"value", value}, {"deadline", deadline}};
}

}

/*
 * Writes a server entry as one flat JSON object.
 */
#include "model/server.h"

namespace reader::store {

Json Server::toJson() const
{
    return {{"id", id}, {"name", name}, {"type", type}, {"config", config}, {"sortNumber", sortNumber}};
}

}

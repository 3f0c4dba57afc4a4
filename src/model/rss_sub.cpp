/*
 * Gives the subscription as JSON, with its fields' names as keys.
 */
#include "model/rss_sub.h"

namespace reader {

Json RssSub::toJson() const
{
    return {{"id", id}, {"name", name}, {"url", url}, {"type", type}, {"customOrder", customOrder}, {"autoUpdate", autoUpdate}, {"update", update}};
}

}

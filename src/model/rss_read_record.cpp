/*
 * Gives the mark as JSON, with its fields' names as keys.
 */
#include "model/rss_read_record.h"

namespace reader {

Json RssReadRecord::toJson() const
{
    return {{"record", record}, {"read", read}};
}

}

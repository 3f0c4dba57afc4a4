/*
 * Gives the row as JSON, the hash under the key `identity_hash`.
 */
#include "model/room_master_table.h"

namespace reader {

Json RoomMasterTable::toJson() const
{
    return {{"id", id}, {"identity_hash", identityHash}};
}

}

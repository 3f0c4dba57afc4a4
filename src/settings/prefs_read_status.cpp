/*
 * Lists the stored names of the status lines' preferences, spelled as there.
 */
#include "settings/prefs_read_status.h"

namespace reader {

const QStringList& PkrStatus::keys()
{
    static const QStringList keys {"statusHeadLeft", "statusHeadRight", "statusFootLeft", "statusFootRight", "showBatteryValue"};
    return keys;
}

}

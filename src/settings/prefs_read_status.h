// Preferences of what the corners of the reader's status lines show.
#pragma once

#include "settings/prefs.h"

namespace reader {

// Nothing, the chapter's name, the book's name, how far it is read, time and battery.
enum class ReadStatus { none, chapter, book, progress, system };

extern template class Pref<ReadStatus>;

namespace PrefsReadStatus {

inline const Pref<ReadStatus> statusHeadLeft {"statusHeadLeft", ReadStatus::chapter};
inline const Pref<ReadStatus> statusHeadRight {"statusHeadRight", ReadStatus::book};
inline const Pref<ReadStatus> statusFootLeft {"statusFootLeft", ReadStatus::progress};
inline const Pref<ReadStatus> statusFootRight {"statusFootRight", ReadStatus::system};
// The battery's level as a number.
inline const Pref<bool> showBatteryValue {"showBatteryValue", false};

}

// The keys of the group.
namespace PkrStatus {
const QStringList& keys();
}

}

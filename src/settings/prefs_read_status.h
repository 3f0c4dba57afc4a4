// Preferences of what the corners of the reader's status lines show.
#pragma once

#include "settings/prefs.h"

namespace reader {

// Nothing, the chapter's name, the book's name, how far it is read, time and battery.
enum class ReadStatus { none, chapter, book, progress, system };

extern template class Pref<ReadStatus>;

namespace PrefsReadStatus {

inline const Pref<ReadStatus> statusHeadLeft {"statusHeadLeft", ReadStatus::chapter, Pkr::pages};
inline const Pref<ReadStatus> statusHeadRight {"statusHeadRight", ReadStatus::book, Pkr::pages};
inline const Pref<ReadStatus> statusFootLeft {"statusFootLeft", ReadStatus::progress, Pkr::pages};
inline const Pref<ReadStatus> statusFootRight {"statusFootRight", ReadStatus::system, Pkr::pages};
// The battery's level as a number.
inline const Pref<bool> showBatteryValue {"showBatteryValue", false, Pkr::pages};

}

}

// Limits of searching and caching.
#pragma once

#include "settings/prefs.h"

#include <algorithm>

namespace reader::PrefsNetwork {

// Requests at once.
inline const Pref<qint64> concurrency {"concurrency", 8, {1, 20}};
// The same for long jobs in the background, which go to the sites that are being read from.
inline qint64 backgroundConcurrency() { return std::min<qint64>(concurrency(), 4); }
// A search pauses after that many results; 0: never.
inline const Pref<qint64> pauseCount {"pauseCount", 20, {0, 100}};
inline const Pref<qint64> searchCacheDay {"searchCacheDay", 5, {1, 30}};
// Scripts of sources show no messages while searching.
inline const Pref<bool> disableToast {"disableToast", false};

}

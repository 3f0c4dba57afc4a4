// The program's ids at an advertising network. Without the first one nothing is advertised there.
#pragma once

#include "settings/prefs.h"

namespace reader::PrefsAdverts {

inline const Pref<QString> appId {"advertAppId", QString()};
// The places for its adverts.
inline const Pref<QString> coldSplash {"advertColdSplash", QString()};
inline const Pref<QString> hotSplash {"advertHotSplash", QString()};
inline const Pref<QString> bannerMine {"advertBannerMine", QString()};
inline const Pref<QString> mall {"advertMall", QString()};

}

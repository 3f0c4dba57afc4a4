// The program's ids at an advertising network. Without the first one nothing is advertised there.
#pragma once

#include "settings/prefs.h"

namespace reader::PrefsAdverts {

inline const Pref<QString> appId {"advertAppId", QString(), Prefs::trustedBox};
// The places for its adverts.
inline const Pref<QString> coldSplash {"advertColdSplash", QString(), Prefs::trustedBox};
inline const Pref<QString> hotSplash {"advertHotSplash", QString(), Prefs::trustedBox};
inline const Pref<QString> bannerMine {"advertBannerMine", QString(), Prefs::trustedBox};
inline const Pref<QString> mall {"advertMall", QString(), Prefs::trustedBox};

}

// Preferences of what a tap does in each of the page's nine zones.
#pragma once

#include "settings/prefs.h"

#include <array>

namespace reader {

// The actions a tap can have, a preference for each zone of the page, and an array of pointers to
// these preferences for code that goes through them in order. An action is stored as the number of
// its position here, so menu is 1 and toc is 7. A new action therefore belongs at the end: one put
// before menu would make a stored 1 mean something else.
enum class TapAreaAction { none, menu, prevPage, nextPage, prevChapter, nextChapter, bookmark, toc };

// By position only.
template <> struct Stored<TapAreaAction> {
    static std::optional<TapAreaAction> read(const Json& json) { return enumFromPosition<TapAreaAction>(json); }
    static Json write(TapAreaAction action) { return Json(qint64(action)); }
};

extern template class Pref<TapAreaAction>;

namespace PrefsReadActioin {

// By default the left column and the top centre turn back, the right column and the bottom centre
// turn forward, and the middle opens the menu.
inline const Pref<TapAreaAction> actionTopLeft {"actionTopLeft", TapAreaAction::prevPage};
inline const Pref<TapAreaAction> actionTopCenter {"actionTopCenter", TapAreaAction::prevPage};
inline const Pref<TapAreaAction> actionTopRight {"actionTopRight", TapAreaAction::nextPage};
inline const Pref<TapAreaAction> actionCenterLeft {"actionCenterLeft", TapAreaAction::prevPage};
inline const Pref<TapAreaAction> actionCenter {"actionCenter", TapAreaAction::menu};
inline const Pref<TapAreaAction> actionCenterRight {"actionCenterRight", TapAreaAction::nextPage};
inline const Pref<TapAreaAction> actionBottomLeft {"actionBottomLeft", TapAreaAction::prevPage};
inline const Pref<TapAreaAction> actionBottomCenter {"actionBottomCenter", TapAreaAction::nextPage};
inline const Pref<TapAreaAction> actionBottomRight {"actionBottomRight", TapAreaAction::nextPage};

// Row by row.
inline constexpr std::array zones {&actionTopLeft, &actionTopCenter, &actionTopRight, &actionCenterLeft, &actionCenter,
    &actionCenterRight, &actionBottomLeft, &actionBottomCenter, &actionBottomRight};

}

}

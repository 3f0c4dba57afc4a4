// What changed system preferences do to the running application.
#pragma once

#include "settings/prefs_system.h"

namespace reader {

// What the user interface supplies; a function that it leaves out does nothing.
struct SystemEffects {
    std::function<void(ThemeMode)> changeThemeMode;
    std::function<void(const Locale&)> updateLocale;
    // Makes the light and the dark theme anew from the preferences and shows them.
    std::function<void()> replaceThemes;
    // Registers the font file of that name from the font folder as a family of the same name.
    std::function<Task<>(QString)> loadFont;
    // None gives the brightness back to the system.
    std::function<void(std::optional<double>)> setBrightness;
    std::function<void(Qt::ScreenOrientations)> setOrientations;
};

}

// The application's own themes, from the preferences.
#pragma once

#include "ui/theme_data.h"

namespace reader {

namespace PrefsSystem {
ThemeData lightTheme();
ThemeData darkTheme();
}

namespace AppThemes {
// Whether the dark one is shown, by the preference or the system's setting.
bool isDark();
// Gives the window the theme that the preferences ask for now.
void apply();
}

}

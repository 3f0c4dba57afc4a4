// The application's own themes, from the preferences.
#pragma once

#include "ui/theme/theme_data.h"

namespace reader {

namespace PrefsSystem {
ThemeData lightTheme();
ThemeData darkTheme();
}

namespace AppThemes {
// Gives the window the theme that the preferences and the system ask for now.
void apply();
}

}

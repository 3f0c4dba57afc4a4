// Whether the application shows its dark theme now.
#pragma once

#include "base/enums.h"

namespace reader::GetExt {

// Whether the user has chosen the dark theme, or follows a platform that is dark.
bool isDarkMode();

// Told by whoever applies the theme mode, and by the user interface when the platform's brightness changes.
void setThemeMode(ThemeMode mode);
void setPlatformDark(bool dark);

}

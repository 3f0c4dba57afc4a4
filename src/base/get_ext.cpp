/*
 * Combines the chosen mode with the platform's brightness, which counts just while the mode is
 * system; both are plain globals without a lock.
 */
#include "base/get_ext.h"

namespace reader {

namespace {
ThemeMode themeMode = ThemeMode::system;
bool platformDark = false;
}

bool GetExt::isDarkMode() { return themeMode == ThemeMode::dark || (themeMode == ThemeMode::system && platformDark); }

void GetExt::setThemeMode(ThemeMode mode) { themeMode = mode; }

void GetExt::setPlatformDark(bool dark) { platformDark = dark; }

}

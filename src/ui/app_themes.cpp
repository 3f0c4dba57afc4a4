/*
 * Builds the light and dark themes from the preferences and applies the one that fits.
 */
#include "ui/app_themes.h"

#include "base/get_ext.h"
#include "settings/prefs_system.h"
#include "ui/algorithm_theme_data.h"
#include "ui/system_appearance.h"
#include "ui/theme.h"

namespace reader {

ThemeData PrefsSystem::lightTheme()
{
    return AlgorithmThemeData(algorithm(), Brightness::light, globalFontFamily(), lightSeedColor());
}

ThemeData PrefsSystem::darkTheme()
{
    return AlgorithmThemeData(algorithm(), Brightness::dark, globalFontFamily(), darkSeedColor());
}

void AppThemes::apply()
{
    GetExt::setThemeMode(PrefsSystem::themeMode());
    GetExt::setPlatformDark(SystemAppearance::shared().isDark());
    // Both calls above must come first, so that isDarkMode decides by the current preference and
    // system setting rather than by earlier ones.
    Theme::setApplication(GetExt::isDarkMode() ? PrefsSystem::darkTheme() : PrefsSystem::lightTheme());
}

}

/*
 * Makes the light and the dark theme from the preferences and applies the one that holds now.
 * apply first hands the chosen mode and the system's appearance to GetExt and only then asks it
 * whether it is dark; asked earlier, it would answer from the former state.
 */
#include "ui/theme/app_themes.h"

#include "base/get_ext.h"
#include "settings/prefs_system.h"
#include "ui/theme/algorithm_theme_data.h"
#include "ui/theme/theme.h"
#include "ui/window/system_appearance.h"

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
    Theme::setApplication(GetExt::isDarkMode() ? PrefsSystem::darkTheme() : PrefsSystem::lightTheme());
}

}

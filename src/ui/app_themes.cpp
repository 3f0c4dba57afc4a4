#include "ui/app_themes.h"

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

bool AppThemes::isDark()
{
    const ThemeMode mode = PrefsSystem::themeMode();
    return mode == ThemeMode::dark || (mode == ThemeMode::system && SystemAppearance::shared().isDark());
}

void AppThemes::apply() { Theme::setApplication(isDark() ? PrefsSystem::darkTheme() : PrefsSystem::lightTheme()); }

}

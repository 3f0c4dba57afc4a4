/*
 * Presents the supported locales by their index in AppLocalesExt::supports(). The names, current
 * and setCurrent share that order, so a row of the list is the number that setCurrent takes.
 */
#include "screens/settings/language_logic.h"

#include "settings/app_locales.h"
#include "settings/prefs_system.h"

namespace reader {

void LanguageLogic::onReady()
{
    keep(PrefsSystem::locale.onChange([this] { emit currentChanged(); }));
}

QVariantList LanguageLogic::languages()
{
    QVariantList languages;
    for (const Locale& locale : AppLocalesExt::supports())
        languages.append(QVariantMap {
            {"nativeName", LocaleNameExt::nativeName(locale)}, {"englishName", LocaleNameExt::englishName(locale)}});
    return languages;
}

int LanguageLogic::current() { return int(AppLocalesExt::supports().indexOf(PrefsSystem::locale())); }

// The index must lie within the list: the -1 that current() can give is not one.
void LanguageLogic::setCurrent(int language) { PrefsSystem::locale.set(AppLocalesExt::supports().at(language)); }

}

/*
 * Holds the fixed tables of the languages on offer and of their names, and names a locale from
 * them or, failing that, by its codes.
 */
#include "settings/app_locales.h"

namespace reader {

namespace {

LocaleName nameOf(const Locale& locale)
{
    for (const auto& [named, name] : LocaleNameExt::names()) {
        if (named == locale)
            return name;
    }
    // Without a country the language code stands alone, such as "fr"; both names are the same
    // then.
    const QString codes = locale.country ? locale.language + '_' + *locale.country : locale.language;
    return {codes, codes};
}

}

const QList<Locale>& AppLocalesExt::supports()
{
    static const QList<Locale> locales {{"zh", "CN"}, {"en", "US"}, {"zh", "HK"}};
    return locales;
}

// The enumerator is the index, so supports() has to keep the order of AppLocales: zh_hk is 2 and
// gives {"zh", "HK"}.
const Locale& AppLocalesExt::locale(AppLocales language) { return supports()[qsizetype(language)]; }

const QList<std::pair<Locale, LocaleName>>& LocaleNameExt::names()
{
    static const QList<std::pair<Locale, LocaleName>> names {{{"zh", "CN"}, {"简体中文", "Simplified Chinese"}},
        {{"en", "US"}, {"English", "English"}}, {{"zh", "HK"}, {"繁體中文", "Traditional Chinese"}}};
    return names;
}

QString LocaleNameExt::nativeName(const Locale& locale) { return nameOf(locale).nativeName; }

QString LocaleNameExt::englishName(const Locale& locale) { return nameOf(locale).englishName; }

}

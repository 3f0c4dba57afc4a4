// The languages that the user can choose, in the order of the list.
#pragma once

#include "settings/locale.h"

#include <QList>

namespace reader {

enum class AppLocales { zh, en, zh_hk };

namespace AppLocalesExt {
const Locale& locale(AppLocales language);
const QList<Locale>& supports();
}

struct LocaleName {
    QString nativeName;
    QString englishName;
};

namespace LocaleNameExt {
const QList<std::pair<Locale, LocaleName>>& names();
// For a language that isn't among the choices, its codes, such as "fr_FR".
QString nativeName(const Locale& locale);
QString englishName(const Locale& locale);
}

}

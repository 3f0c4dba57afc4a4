#include "settings/language_name.h"

#include "base/regex.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"

#include <unicode/locid.h>

namespace reader {

QString languageName(const QString& code)
{
    static const Regex pattern(QStringLiteral("^[A-Za-z]{2,3}(?:[-_][A-Za-z0-9]+)*$"));
    if (!pattern.hasMatch(code) || code == Trans::tr(QStringLiteral("group_all")))
        return code;
    const Locale shown = PrefsSystem::locale();
    const icu::Locale in(shown.language.toLatin1().constData(), shown.country.value_or(QString()).toLatin1().constData());
    const auto language = icu::Locale::createCanonical(code.toLatin1().constData());
    icu::UnicodeString name;
    language.getDisplayName(in, name);
    const QString text = QString::fromUtf16(name.getBuffer(), name.length());
    return text.isEmpty() || text.startsWith(QLatin1String(language.getLanguage())) ? code : text;
}

}

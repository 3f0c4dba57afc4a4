#include "settings/locale.h"

#include <unicode/locid.h>

namespace reader {

Locale Locale::canonical() const
{
    const QByteArray name = (country ? language + '_' + *country : language).toUtf8();
    const auto current = icu::Locale::createCanonical(name.constData());
    if (current.isBogus() || !*current.getLanguage())
        return *this;
    return {QString::fromLatin1(current.getLanguage()),
        country ? std::optional(QString::fromLatin1(current.getCountry())) : std::nullopt};
}

std::optional<Locale> Stored<Locale>::read(const Json& json)
{
    auto text = textOf(json);
    if (!text)
        return std::nullopt;
    const QStringList codes = text->replace(',', '_').split('_');
    if (codes[0].isEmpty())
        return std::nullopt;
    return Locale {codes[0], codes.size() > 1 ? std::optional(codes[1]) : std::nullopt};
}

Json Stored<Locale>::write(const Locale& locale)
{
    const Locale current = locale.canonical();
    return Json(current.country ? current.language + '_' + *current.country : current.language);
}

}

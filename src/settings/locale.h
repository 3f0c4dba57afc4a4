// A language, perhaps with a country: how the user chooses the language of the program.
#pragma once

#include "settings/stored.h"

namespace reader {

struct Locale {
    QString language;
    std::optional<QString> country;

    // With the current code for one that was replaced ("iw" is "he", "BU" is "MM").
    Locale canonical() const;

    bool operator==(const Locale&) const = default;
};

// As "zh_CN", or "en" without a country.
template <> struct Stored<Locale> {
    static std::optional<Locale> read(const Json& json);
    static Json write(const Locale& locale);
};

}

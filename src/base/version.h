// A dotted version number, such as 2.10.1, that compares by its numbers.
#pragma once

#include "base/string_ext.h"

#include <QHash>

#include <compare>

namespace reader {

// Counts the builds of one version.
inline constexpr int kBuildNumber = 1;

struct Version {
    QString text;

    // Throws an Error when a part is no number.
    friend std::weak_ordering operator<=>(const Version& a, const Version& b)
    {
        return StringExt::compareVersion(a.text, b.text) <=> 0;
    }
    friend bool operator==(const Version& a, const Version& b) { return a.text == b.text; }
    friend size_t qHash(const Version& version, size_t seed = 0) { return qHash(version.text, seed); }
};

}

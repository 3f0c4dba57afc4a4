// Two values that belong together, such as a name and an address.
#pragma once

#include <QHash>
#include <QString>

#include <concepts>

namespace reader {

// Compares and hashes by both members, so that a pair can be a key in a QHash. For its text each
// member's form is chosen at compile time: as it is, as a number, or by its own `toString`.
template <typename A, typename B> struct Pair {
    A first;
    B second;

    bool operator==(const Pair&) const = default;
    friend size_t qHash(const Pair& pair, size_t seed = 0) { return qHashMulti(seed, pair.first, pair.second); }

    // The `arg` with two texts fills both markers in one pass, so a "%2" inside the first member
    // stays as it is.
    QString toString() const { return QStringLiteral("Pair[%1, %2]").arg(textOfMember(first), textOfMember(second)); }

private:
    template <typename T> static QString textOfMember(const T& value)
    {
        if constexpr (std::convertible_to<T, QString>)
            return value;
        else if constexpr (requires { QString::number(value); })
            return QString::number(value);
        else
            return value.toString();
    }
};

}

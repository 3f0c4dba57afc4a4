// How a value of a type lies in a preference file. Reading never converts: a value of another kind reads as none.
#pragma once

#include "base/color.h"
#include "base/enum_names.h"
#include "base/json.h"

#include <QStringList>

#include <limits>
#include <optional>

namespace reader {

// Only declared, so a preference of a type without a specialization doesn't compile.
template <typename T> struct Stored;

template <> struct Stored<bool> {
    static std::optional<bool> read(const Json& json)
    {
        return json.is_boolean() ? std::optional(json.get<bool>()) : std::nullopt;
    }
    static Json write(bool value) { return Json(value); }
};

template <> struct Stored<qint64> {
    static std::optional<qint64> read(const Json& json)
    {
        // Unsigned numbers are integers too, and one above the signed maximum would turn negative
        // in the conversion. So 2^63 - 1 reads, and 2^63 is none.
        const bool fits = json.is_number_integer()
            && (!json.is_number_unsigned() || json.get<quint64>() <= quint64(std::numeric_limits<qint64>::max()));
        return fits ? std::optional(json.get<qint64>()) : std::nullopt;
    }
    static Json write(qint64 value) { return Json(value); }
};

template <> struct Stored<double> {
    static std::optional<double> read(const Json& json)
    {
        // The parser takes 1 for an integer, which is none here; 1.0 reads.
        return json.is_number_float() ? std::optional(json.get<double>()) : std::nullopt;
    }
    static Json write(double value) { return Json(value); }
};

template <> struct Stored<QString> {
    static std::optional<QString> read(const Json& json) { return textOf(json); }
    static Json write(const QString& value) { return Json(value); }
};

template <> struct Stored<QStringList> {
    // Entries that are no texts read as their text form.
    static std::optional<QStringList> read(const Json& json);
    static Json write(const QStringList& value) { return Json(value); }
};

template <> struct Stored<Color> {
    static std::optional<Color> read(const Json& json);
    static Json write(const Color& value) { return Json(value.toArgb()); }
};

// Positions count from 0 in the order of enumValues: with three members 0 to 2 read, while -1 and
// 3 are none. Reordering an enumeration changes what stored positions mean.
template <Enumeration E> std::optional<E> enumFromPosition(const Json& json)
{
    const auto position = Stored<qint64>::read(json);
    const auto members = enumValues<E>();
    return position && *position >= 0 && *position < members.size() ? std::optional(members[*position]) : std::nullopt;
}

// A text is only looked up as a name and never falls back to a position. Specializations for
// single enumerations can call this and add checks of their own.
template <Enumeration E> std::optional<E> enumFromStored(const Json& json)
{
    const auto name = textOf(json);
    return name ? enumFromName<E>(*name) : enumFromPosition<E>(json);
}

// By name; older versions stored positions.
template <Enumeration E> struct Stored<E> {
    static std::optional<E> read(const Json& json) { return enumFromStored<E>(json); }
    static Json write(E value) { return Json(enumName(value)); }
};

// None is never stored: writing it removes the key.
template <typename T> struct Stored<std::optional<T>> {
    // The outer optional is always filled: what T can't read becomes an inner none, which is a
    // value of the preference and not a failed read.
    static std::optional<std::optional<T>> read(const Json& json) { return Stored<T>::read(json); }
    static Json write(const std::optional<T>& value) { return value ? Stored<T>::write(*value) : Json(); }
};

}

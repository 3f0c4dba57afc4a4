// Reads and writes the account service's records. A key that is missing or holds a value of another type leaves its
// field absent, and absent fields aren't written.
#pragma once

#include "base/json.h"
#include "model/text_map.h"

#include <QList>

#include <optional>

namespace reader {

namespace MapExt {

// Values that are no texts are left out.
std::optional<TextMap> textMapOf(const Json& json);

template <typename T> std::optional<T> valueOf(const Json& json)
{
    if constexpr (std::is_same_v<T, QString>)
        return textOf(json);
    else if constexpr (std::is_same_v<T, bool>)
        return json.is_boolean() ? std::optional(json.get<bool>()) : std::nullopt;
    else if constexpr (std::is_same_v<T, qint64>)
        return json.is_number_integer() ? std::optional(json.get<qint64>()) : std::nullopt;
    else if constexpr (std::is_same_v<T, double>)
        return json.is_number() ? std::optional(json.get<double>()) : std::nullopt;
    else if constexpr (std::is_same_v<T, TextMap>)
        return textMapOf(json);
    else
        return json.is_object() ? std::optional(T::fromJson(json)) : std::nullopt;
}

template <typename T> std::optional<T> get(const Json& map, const char* key) { return valueOf<T>(at(map, key)); }

// Elements of another type are left out.
template <typename T> std::optional<QList<T>> getList(const Json& map, const char* key)
{
    const Json& list = at(map, key);
    if (!list.is_array())
        return std::nullopt;
    QList<T> values;
    for (const Json& element : list) {
        if (auto value = valueOf<T>(element))
            values.append(std::move(*value));
    }
    return values;
}

}

namespace detail {

template <typename T> void readField(const Json& map, const char* key, std::optional<T>& field)
{
    field = MapExt::get<T>(map, key);
}
template <typename T> void readField(const Json& map, const char* key, std::optional<QList<T>>& field)
{
    field = MapExt::getList<T>(map, key);
}

template <typename T> Json fieldJson(const T& value)
{
    if constexpr (requires { value.toJson(); })
        return value.toJson();
    else if constexpr (requires { toJson(value); })
        return toJson(value);
    else
        return Json(value);
}
template <typename T> Json fieldJson(const QList<T>& list)
{
    Json json = Json::array();
    for (const T& value : list)
        json.push_back(fieldJson(value));
    return json;
}

}

// A record lists its fields once: eachField(const R*, visit) calls `visit` with each key and member.
template <typename R> R readAccountRecord(const Json& map)
{
    R record;
    eachField(&record, [&](const char* key, auto member) { detail::readField(map, key, record.*member); });
    return record;
}

template <typename R> Json writeAccountRecord(const R& record)
{
    Json map = Json::object();
    eachField(&record, [&](const char* key, auto member) {
        if (record.*member)
            map[key] = detail::fieldJson(*(record.*member));
    });
    return map;
}

}

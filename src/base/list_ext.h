// Lists in imported JSON: what kind of records a file holds is told by the fields of its first entries.
#pragma once

#include "base/json.h"

#include <QList>

#include <initializer_list>
#include <type_traits>

namespace reader::ListExt {

// The text's list; an object counts as a list of one. Empty for everything else.
Json formAny(const QString& text);

// Whether one of the first five entries is an object with a value under each of the names.
bool hasFields(const Json& list, const std::vector<const char*>& names);

// The entries of the type, in order: QString, bool, qint64 or double.
template <typename T> QList<T> castType(const Json& list)
{
    QList<T> entries;
    for (const auto& entry : list) {
        const bool fits = std::is_same_v<T, QString> ? entry.is_string()
            : std::is_same_v<T, bool>                ? entry.is_boolean()
            : std::is_same_v<T, double>              ? entry.is_number_float()
                                                     : entry.is_number_integer();
        if (fits)
            entries.append(entry.template get<T>());
    }
    return entries;
}

}

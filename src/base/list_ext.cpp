/*
 * Brings JSON text into list form and checks whether a list's entries carry given fields.
 */
#include "base/list_ext.h"

#include <algorithm>

namespace reader {

Json ListExt::formAny(const QString& text)
{
    auto json = parseJson(text).value_or(Json());
    if (json.is_array())
        return json;
    // A single object becomes a list of one; anything else, unreadable text included, an empty
    // list.
    return json.is_object() ? Json::array({std::move(json)}) : Json::array();
}

bool ListExt::hasFields(const Json& list, const std::vector<const char*>& names)
{
    if (!list.is_array())
        return false;
    // Only the first five entries are looked at, and one with all the fields is enough. A field
    // that is null counts as missing.
    const auto end = list.begin() + std::min<std::ptrdiff_t>(5, std::ptrdiff_t(list.size()));
    return std::any_of(list.begin(), end, [&](const Json& entry) {
        return entry.is_object()
            && std::all_of(names.begin(), names.end(), [&](const char* name) { return !at(entry, name).is_null(); });
    });
}

}

/*
 * Gathers the texts of a JSON object; an empty object gives an empty map, a non-object none.
 */
#include "model/account_fields.h"

namespace reader {

std::optional<TextMap> MapExt::textMapOf(const Json& json)
{
    if (!json.is_object())
        return std::nullopt;
    TextMap map;
    for (const auto& [key, value] : json.items()) {
        if (const auto text = textOf(value))
            map[QString::fromStdString(key)] = *text;
    }
    return map;
}

}

#include "model/text_map.h"

namespace reader {

std::optional<QString> valueOf(const TextMap& map, const QString& key)
{
    const auto entry = map.find(key);
    return entry == map.end() ? std::nullopt : std::optional(entry->second);
}

Json toJson(const TextMap& map)
{
    Json json = Json::object();
    for (const auto& [key, value] : map)
        json[key.toStdString()] = value;
    return json;
}

}

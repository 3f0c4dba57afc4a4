#include "model/text_map.h"

namespace reader {

QString& TextMap::operator[](const QString& name)
{
    const auto place = m_places.constFind(name);
    if (place != m_places.cend())
        return m_entries[*place].second;
    m_places[name] = m_entries.size();
    return m_entries.emplaceBack(name, QString()).second;
}

std::optional<QString> valueOf(const TextMap& map, const QString& name)
{
    const auto place = map.m_places.constFind(name);
    return place == map.m_places.cend() ? std::nullopt : std::optional(map.m_entries[*place].second);
}

Json toJson(const TextMap& map)
{
    Json json = Json::object();
    // Each name comes once: looking for it among those before would take long.
    auto& entries = json.get_ref<Json::object_t&>();
    entries.reserve(map.size());
    for (const auto& [name, text] : map)
        entries.push_back({name.toStdString(), text});
    return json;
}

}

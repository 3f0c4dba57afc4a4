#include "model/text_map.h"

#include "base/task.h"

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

void checkRoom(const TextMap& map, const QString& name, const QString& text)
{
    constexpr qsizetype kMost = 16'000'000;
    constexpr qsizetype kEntry = 100;
    // Adding up all that is there takes a while: not for each of thousands of small ones.
    constexpr qsizetype kLarge = 10'000;
    if (name.size() + text.size() < kLarge && map.size() % 1000 != 999)
        return;
    qsizetype size = name.size() + text.size();
    for (const auto& [key, value] : map)
        size += key == name ? 0 : kEntry + key.size() + value.size();
    if (size > kMost)
        throw Error(QStringLiteral("the variables take too much memory"));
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

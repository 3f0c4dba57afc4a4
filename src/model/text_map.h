// Texts by name, in the order in which they were added. Copies share their content until one changes.
#pragma once

#include "base/json.h"

#include <QHash>
#include <QList>
#include <QString>

#include <optional>
#include <utility>

namespace reader {

class TextMap {
public:
    using Entry = std::pair<QString, QString>;

    TextMap() = default;
    TextMap(std::initializer_list<Entry> entries)
    {
        for (const auto& [name, text] : entries)
            (*this)[name] = text;
    }

    QString& operator[](const QString& name);
    bool contains(const QString& name) const { return m_places.contains(name); }
    bool empty() const { return m_entries.isEmpty(); }
    qsizetype size() const { return m_entries.size(); }
    auto begin() const { return m_entries.cbegin(); }
    auto end() const { return m_entries.cend(); }
    bool operator==(const TextMap& other) const { return m_entries == other.m_entries; }

private:
    friend std::optional<QString> valueOf(const TextMap& map, const QString& name);

    QList<Entry> m_entries;
    QHash<QString, qsizetype> m_places;
};

std::optional<QString> valueOf(const TextMap& map, const QString& name);
// Before scripts of strangers put something in: throws an Error when all of it would fill the memory.
void checkRoom(const TextMap& map, const QString& name, const QString& text);
Json toJson(const TextMap& map);

}

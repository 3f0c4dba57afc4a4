// Texts by name, in the order in which they were added.
#pragma once

#include "base/json.h"

#include <QString>

#include <optional>

namespace reader {

using TextMap = nlohmann::ordered_map<QString, QString>;

std::optional<QString> valueOf(const TextMap& map, const QString& key);
Json toJson(const TextMap& map);

}

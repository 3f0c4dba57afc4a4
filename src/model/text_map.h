// Texts by name, in the order in which they were added.
#pragma once

#include "base/json.h"

#include <QString>

namespace reader {

using TextMap = nlohmann::ordered_map<QString, QString>;

Json toJson(const TextMap& map);

}

#include "model/text_map.h"

namespace reader {

Json toJson(const TextMap& map)
{
    Json json = Json::object();
    for (const auto& [key, value] : map)
        json[key.toStdString()] = value;
    return json;
}

}

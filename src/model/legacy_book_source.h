// Book sources in the older layout, where every rule has a key of its own beside the source's other fields.
#pragma once

#include "model/book_source.h"

namespace reader {

// Whether the object is in the older layout.
bool isV2Json(const Json& json);

// Reads the object onto the source. All rule groups become new ones, other fields keep their value when their key is
// absent. At a value of a wrong kind it stops and gives that key.
std::optional<QString> fromV2Json(const Json& json, BookSourceFields& source);

}

// Maps of texts from JSON.
#pragma once

#include "base/json.h"

#include <QMap>

namespace reader::MapC {

// Every value in its text form; a missing one is "null".
QMap<QString, QString> toStringMap(const Json& map);

}

// The web search engines that the program brings along. Each is made once.
#pragma once

#include "model/site.h"

#include <QList>

namespace reader::EngineExt {

const Site& baidu();
const Site& sogou();
const Site& s360();
const Site& shenma();
// In the order in which a new library holds them.
QList<Site> presets();

}

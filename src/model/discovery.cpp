/*
 * Makes new discovery entries and writes entries as JSON, where each child writes itself and
 * `source` is left out.
 */
#include "model/discovery.h"

#include <QDateTime>

namespace reader {

Discovery Discovery::empty() { return {.url = QString::number(QDateTime::currentMSecsSinceEpoch())}; }

Json Discovery::toJson() const
{
    Json list = Json::array();
    // The pointers are followed unchecked, so the list must hold no null.
    for (const auto& child : children)
        list.push_back(child->toJson());
    return {{"name", name}, {"url", url}, {"icon", icon}, {"group", group}, {"enabled", enabled}, {"children", list}};
}

}

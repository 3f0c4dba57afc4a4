/*
 * Turns a JSON object into texts by key, with toText where textOf gives nothing.
 */
#include "base/map_ext.h"

namespace reader {

QMap<QString, QString> MapC::toStringMap(const Json& map)
{
    QMap<QString, QString> texts;
    for (const auto& [key, value] : map.items())
        texts.insert(QString::fromStdString(key), textOf(value).value_or(toText(value)));
    return texts;
}

}

/*
 * Reads text lists and colours from JSON, and gives none for a value of another kind.
 */
#include "settings/stored.h"

namespace reader {

std::optional<QStringList> Stored<QStringList>::read(const Json& json)
{
    if (!json.is_array())
        return std::nullopt;
    QStringList texts;
    for (const Json& entry : json)
        texts << textOf(entry).value_or(toText(entry));
    return texts;
}

std::optional<Color> Stored<Color>::read(const Json& json)
{
    const auto argb = Stored<qint64>::read(json);
    // Only the low 32 bits count: -1 reads as 0xFFFFFFFF.
    return argb ? std::optional(Color::fromArgb(quint32(*argb))) : std::nullopt;
}

}

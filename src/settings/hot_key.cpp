#include "settings/hot_key.h"

namespace reader {

bool HotKey::isShortcut() const
{
    using enum HotKeyModifier;
    const auto isBetween = [key = usageCode.value_or(0)](qint64 first, qint64 last) { return key >= first && key <= last; };
    const bool isFunctionKey = isBetween(0x7003a, 0x70045) || isBetween(0x70068, 0x70073);
    return modifiers.contains(control) || modifiers.contains(alt) || modifiers.contains(meta)
        || (isFunctionKey && modifiers.contains(shift));
}

std::optional<HotKey> HotKey::fromJson(const Json& json)
{
    HotKey hotKey;
    hotKey.identifier = textOf(at(json, "identifier")).value_or(QString());
    hotKey.keyId = Stored<qint64>::read(at(at(json, "key"), "keyId"));
    hotKey.usageCode = Stored<qint64>::read(at(at(json, "key"), "usageCode"));
    if (!hotKey.keyId && !hotKey.usageCode)
        return std::nullopt;
    for (const Json& name : at(json, "modifiers")) {
        const auto modifier = enumFromName<HotKeyModifier>(textOf(name).value_or(QString()));
        if (!modifier)
            return std::nullopt;
        hotKey.modifiers << *modifier;
    }
    if (const auto scope = textOf(at(json, "scope"))) {
        const auto known = enumFromName<HotKeyScope>(*scope);
        if (!known)
            return std::nullopt;
        hotKey.scope = *known;
    }
    return hotKey;
}

Json HotKey::toJson() const
{
    Json key = Json::object();
    if (keyId)
        key["keyId"] = *keyId;
    if (usageCode)
        key["usageCode"] = *usageCode;
    Json names = Json::array();
    for (const HotKeyModifier modifier : modifiers)
        names.push_back(enumName(modifier));
    return {{"identifier", identifier}, {"key", key}, {"modifiers", names}, {"scope", enumName(scope)}};
}

std::optional<HotKey> Stored<HotKey>::read(const Json& json)
{
    const auto text = textOf(json);
    const auto decoded = text ? parseJson(*text) : std::nullopt;
    return decoded ? HotKey::fromJson(*decoded) : std::nullopt;
}

Json Stored<HotKey>::write(const HotKey& hotKey) { return Json(toText(hotKey.toJson())); }

}

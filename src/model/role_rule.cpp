/*
 * Converts roles between JSON and the struct, with the same keys both ways, and lists them as
 * text. Reading has no `catch`: an exception reaches the caller, who gets either a whole rule or
 * none.
 */
#include "model/role_rule.h"

#include "model/json_fields.h"

namespace reader {

using namespace jsonFields;

RoleRule RoleRule::fromJson(const Json& map)
{
    object(map);
    RoleRule rule;
    rule.id = text(map, "id");
    // A missing flag comes out as off, not as the default in the struct. So `activate`,
    // `matchAfter` and `matchBefore`, which are on in a new rule, must be present in the JSON to
    // stay on.
    rule.activate = looseFlag(map, "activate");
    rule.group = text(map, "group");
    rule.isAbstract = looseFlag(map, "isAbstract");
    rule.matchAfter = looseFlag(map, "matchAfter");
    rule.matchBefore = looseFlag(map, "matchBefore");
    rule.message = text(map, "message");
    rule.name = text(map, "name");
    rule.regex = text(map, "regex");
    rule.speakerId = text(map, "speakerId");
    rule.speakerName = text(map, "speakerName");
    rule.customSpeakerId = text(map, "customSpeakerId");
    rule.customSpeakerName = text(map, "customSpeakerName");
    rule.scope = text(map, "scope");
    rule.reversed = text(map, "reversed");
    return rule;
}

Json RoleRule::toJson() const
{
    return {{"id", id}, {"activate", activate}, {"group", group}, {"isAbstract", isAbstract}, {"matchAfter", matchAfter},
        {"matchBefore", matchBefore}, {"message", message}, {"name", name}, {"regex", regex}, {"speakerId", speakerId},
        {"speakerName", speakerName}, {"customSpeakerId", customSpeakerId}, {"customSpeakerName", customSpeakerName},
        {"scope", scope}, {"reversed", reversed}};
}

QString RoleRule::toString() const
{
    QStringList fields;
    const Json map = toJson();
    for (const auto& [key, value] : map.items())
        fields.append(QString::fromStdString(key) + ": " + textOf(value).value_or(toText(value)));
    // Text values appear without the quotes that JSON would put round them, other values as JSON
    // writes them: a rule named Anna gives "name: Anna" and "activate: true" among its fields.
    return "RoleRule {" + fields.join(QStringLiteral(", ")) + '}';
}

}

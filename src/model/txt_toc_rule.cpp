#include "model/txt_toc_rule.h"

#include "model/json_fields.h"

namespace reader {

using namespace jsonFields;

TxtTocRule TxtTocRule::fromJson(const Json& map)
{
    object(map);
    TxtTocRule rule;
    rule.id = looseNumber(map, "id", -1);
    rule.name = text(map, "name");
    rule.rule = text(map, "rule");
    rule.example = text(map, "example");
    rule.serialNumber = looseNumber(map, "serialNumber");
    rule.enable = looseNumber(map, "enable");
    return rule;
}

Json TxtTocRule::toJson() const
{
    return {{"id", id}, {"name", name}, {"rule", rule}, {"example", example}, {"serialNumber", serialNumber}, {"enable", enable}};
}

TxtTocRule TxtTocRule::copyWith(qint64 id) const
{
    TxtTocRule copy = *this;
    copy.id = id;
    return copy;
}

}

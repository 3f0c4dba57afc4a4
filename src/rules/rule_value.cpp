/*
 * Holds one result of a rule and converts it to text, JSON or items. Both ways in from JSON, the
 * constructor and share, turn null into none and a string into a text, so a stored JSON value is a
 * number, a truth value, a list or a map, and the type queries depend on that. Lists come in two
 * forms, a List and a JSON array, which isList and items treat alike.
 */
#include "rules/rule_value.h"

#include "script/js_engine.h"

namespace reader {

RuleValue::RuleValue(Json json)
{
    if (json.is_string())
        m_value = *textOf(json);
    else if (!json.is_null())
        m_value = std::make_shared<const Json>(std::move(json));
}

// The pointer is dereferenced at once, so it must point to a value.
RuleValue RuleValue::share(std::shared_ptr<const Json> json)
{
    RuleValue value;
    if (json->is_string())
        value.m_value = *textOf(*json);
    else if (!json->is_null())
        value.m_value = std::move(json);
    return value;
}

bool RuleValue::isList() const { return std::holds_alternative<List>(m_value) || (json() && json()->is_array()); }

bool RuleValue::isMap() const { return json() && json()->is_object(); }

bool RuleValue::isEmpty() const
{
    if (const auto* list = std::get_if<List>(&m_value))
        return list->isEmpty();
    // A List was dealt with above, so isList means a JSON array here and json() isn't null. A map
    // counts as not empty even without entries.
    return isNone() || (text() && text()->isEmpty()) || (isList() && json()->empty());
}

const Json* RuleValue::json() const
{
    const auto* json = std::get_if<std::shared_ptr<const Json>>(&m_value);
    return json ? json->get() : nullptr;
}

std::shared_ptr<const Json> RuleValue::sharedJson() const
{
    const auto* json = std::get_if<std::shared_ptr<const Json>>(&m_value);
    return json ? *json : nullptr;
}

RuleValue::List RuleValue::items() const
{
    if (const auto* list = std::get_if<List>(&m_value))
        return *list;
    List result;
    if (isList()) {
        const auto whole = sharedJson();
        result.reserve(qsizetype(whole->size()));
        // The new pointer names the item but shares ownership of the whole array, so an item can
        // outlive this value.
        for (const Json& item : *whole)
            result += share({whole, &item});
    }
    return result;
}

RuleValue RuleValue::entry(const QString& key) const
{
    if (!isMap())
        return {};
    const auto whole = sharedJson();
    const auto found = whole->find(key.toStdString());
    return found == whole->end() ? RuleValue() : share({whole, &*found});
}

QString RuleValue::toString() const
{
    if (const QString* own = text())
        return *own;
    if (const Json* own = json())
        return valueText(*own);
    if (const HtmlNode* own = element())
        return own->outerHtml();
    if (const XmlNode* own = xmlNode())
        return own->node.isElement() ? own->node.outerHtml() : own->node.text();
    if (isNone())
        return u"null"_qs;
    // What is left here is a list of either form. Items that are none appear as null.
    QStringList texts;
    for (const RuleValue& item : items())
        texts += item.toString();
    return u'[' + texts.join(u", "_qs) + u']';
}

Json RuleValue::toJson() const
{
    if (isNone())
        return {};
    if (const Json* own = json())
        return *own;
    if (!isList())
        return Json(toString());
    Json list = Json::array();
    for (const RuleValue& item : items())
        list.push_back(item.toJson());
    return list;
}

bool RuleValue::isSame(const RuleValue& other) const
{
    // The kinds have to match first, or std::get below would throw.
    return m_value.index() == other.m_value.index()
        && std::visit(
            [&other](const auto& own) {
                const auto& theirs = std::get<std::decay_t<decltype(own)>>(other.m_value);
                using Value = std::decay_t<decltype(own)>;
                // Copies of a QList share their data, so the same pointer and size mean the same
                // list. Lists that were filled separately differ, even with equal items.
                if constexpr (std::is_same_v<Value, List>)
                    return own.constData() == theirs.constData() && own.size() == theirs.size();
                else if constexpr (std::is_same_v<Value, QString>)
                    return own.size() == theirs.size()
                        && (own.constData() == theirs.constData() || own == theirs); // pages are long
                else
                    return own == theirs;
            },
            m_value);
}

}

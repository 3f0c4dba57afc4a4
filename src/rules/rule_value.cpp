#include "rules/rule_value.h"

#include "script/js_engine.h"

#include <cmath>

namespace reader {

namespace {

// In its shortest form that reads back the same, with a digit after the point.
QString decimalText(double number)
{
    if (std::isnan(number))
        return u"NaN"_qs;
    if (std::isinf(number))
        return number < 0 ? u"-Infinity"_qs : u"Infinity"_qs;
    const QString text = scriptNumber(number);
    return text.contains(u'.') || text.contains(u'e') ? text : text + u".0"_qs;
}

QString joinedText(const QStringList& items, QChar open, QChar close) { return open + items.join(u", "_qs) + close; }

QString textOfJson(const Json& json)
{
    switch (json.type()) {
    case Json::value_t::string:
        return *textOf(json);
    case Json::value_t::boolean:
        return json.get<bool>() ? u"true"_qs : u"false"_qs;
    case Json::value_t::number_integer:
        return QString::number(json.get<qint64>());
    case Json::value_t::number_unsigned:
        return QString::number(json.get<quint64>());
    case Json::value_t::number_float:
        return decimalText(json.get<double>());
    case Json::value_t::array: {
        QStringList items;
        for (const Json& item : json)
            items += textOfJson(item);
        return joinedText(items, u'[', u']');
    }
    case Json::value_t::object: {
        QStringList entries;
        for (const auto& [key, value] : json.items())
            entries += QString::fromStdString(key) + u": "_qs + textOfJson(value);
        return joinedText(entries, u'{', u'}');
    }
    default:
        return u"null"_qs;
    }
}

}

RuleValue::RuleValue(Json json)
{
    if (json.is_string())
        m_value = *textOf(json);
    else if (!json.is_null())
        m_value = std::make_shared<const Json>(std::move(json));
}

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
        return textOfJson(*own);
    if (const HtmlNode* own = element())
        return own->outerHtml();
    if (const XmlNode* own = xmlNode())
        return own->node.outerHtml();
    if (isNone())
        return u"null"_qs;
    QStringList texts;
    for (const RuleValue& item : items())
        texts += item.toString();
    return joinedText(texts, u'[', u']');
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
    return m_value.index() == other.m_value.index()
        && std::visit(
            [&other](const auto& own) {
                const auto& theirs = std::get<std::decay_t<decltype(own)>>(other.m_value);
                if constexpr (std::is_same_v<std::decay_t<decltype(own)>, List>)
                    return own.constData() == theirs.constData() && own.size() == theirs.size();
                else
                    return own == theirs;
            },
            m_value);
}

}

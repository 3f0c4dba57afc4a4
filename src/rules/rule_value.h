// What rules pass on: nothing, a text, a JSON value, a page's element, a node that XPath found, or a list of these.
#pragma once

#include "base/html.h"
#include "base/json.h"

#include <QList>
#include <QString>

#include <memory>
#include <optional>
#include <variant>

namespace reader {

// A node of the tree that XPath reads: an element, a text or an attribute.
struct XmlNode {
    HtmlNode node;
    bool operator==(const XmlNode&) const = default;
};

// Cheap to copy. Items and entries of a JSON value keep the whole value alive instead of copying their part.
class RuleValue {
public:
    using List = QList<RuleValue>;

    RuleValue() = default;
    RuleValue(QString text) : m_value(std::move(text)) { }
    RuleValue(HtmlNode element) : m_value(std::move(element)) { }
    RuleValue(XmlNode node) : m_value(std::move(node)) { }
    RuleValue(List items) : m_value(std::move(items)) { }
    explicit RuleValue(Json json);
    // A part of a JSON value that is kept alive with it. Null is none and a JSON text is a text.
    static RuleValue share(std::shared_ptr<const Json> json);

    bool isNone() const { return std::holds_alternative<std::monostate>(m_value); }
    bool isText() const { return std::holds_alternative<QString>(m_value); }
    bool isList() const;
    bool isMap() const;
    // None, the empty text, and the empty list.
    bool isEmpty() const;

    // Each is null when the value is of another kind.
    const QString* text() const { return std::get_if<QString>(&m_value); }
    const HtmlNode* element() const { return std::get_if<HtmlNode>(&m_value); }
    const XmlNode* xmlNode() const { return std::get_if<XmlNode>(&m_value); }
    // Numbers, truth values, lists and maps that came as JSON.
    const Json* json() const;
    std::shared_ptr<const Json> sharedJson() const;

    // The items of a list of either kind; empty for everything else.
    List items() const;
    // The entry of a map, or none.
    RuleValue entry(const QString& key) const;

    // A text as it is, 1, 1.5, true, null, [a, b], {a: 1}, and the HTML of an element.
    QString toString() const;
    // For scripts and channels: elements are their HTML.
    Json toJson() const;

    // Whether both are the same object, without comparing what they hold; texts compare by content.
    bool isSame(const RuleValue& other) const;

private:
    std::variant<std::monostate, QString, std::shared_ptr<const Json>, HtmlNode, XmlNode, List> m_value;
};

}

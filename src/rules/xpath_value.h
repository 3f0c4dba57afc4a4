// What the parts of an XPath expression yield, and the functions that it can call.
#pragma once

#include "rules/xpath.h"

#include <string_view>
#include <variant>

namespace reader {

class XPathValue {
public:
    using Nodes = XPath::Nodes;
    using Kind = XPath::Expression::Kind;

    XPathValue(Nodes nodes) : m_value(std::move(nodes)) { }
    XPathValue(bool value) : m_value(value) { }
    XPathValue(double value) : m_value(value) { }
    XPathValue(std::string value) : m_value(std::move(value)) { }

    // Null when it is something else.
    const Nodes* nodes() const { return std::get_if<Nodes>(&m_value); }
    bool isNumber() const { return std::holds_alternative<double>(m_value); }

    bool toBool() const;
    double toNumber() const;
    std::string toText() const;

    // For Equal to GreaterOrEqual. A set of nodes fulfils it when one of them does.
    static bool compare(Kind kind, const XPathValue& left, const XPathValue& right);

    // Where a function is called, with its arguments.
    struct Call {
        _xmlNode* node;
        size_t position;
        size_t size;
        const std::vector<XPathValue>& arguments;
    };
    using Function = XPathValue (*)(const Call& call);
    // Null when there is none that takes so many arguments.
    static Function function(std::string_view name, size_t arguments);

private:
    std::variant<Nodes, bool, double, std::string> m_value;
};

}

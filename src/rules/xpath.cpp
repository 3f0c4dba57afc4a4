/*
 * Evaluates a parsed XPath expression on a libxml2 tree without libxml2's own evaluator. The
 * evaluation descends the expression tree recursively, and a path turns one list of nodes into the
 * next, step by step, with predicates thinning out what a step finds. Between steps a list is in
 * document order and without duplicates. That order is read from the number in a node's _private,
 * so the tree must be numbered before anything is selected. Evaluated expressions and visited
 * nodes are counted through RuleLimits::step.
 */
#include "rules/xpath.h"

#include "base/task.h"
#include "rules/rule_limits.h"
#include "rules/rule_memo.h"
#include "rules/xpath_parser.h"
#include "rules/xpath_value.h"

#include <libxml/tree.h>

#include <algorithm>
#include <cmath>

namespace reader {

namespace {

using Nodes = XPath::Nodes;
using Axis = XPath::Axis;
using Step = XPath::Step;
using Expression = XPath::Expression;
using Kind = Expression::Kind;
using Value = XPathValue;

// Above this many unsorted results take() sorts and drops duplicates before it goes on to the next
// node, so that repeated finds don't pile up in memory.
constexpr size_t kMostUnsorted = 1'000'000;

const char* chars(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }
xmlNode* asNode(void* node) { return static_cast<xmlNode*>(node); }

// Attributes have neither children nor siblings here.
bool isAttribute(const xmlNode* node) { return node->type == XML_ATTRIBUTE_NODE; }
// libxml2 keeps an attribute's value in text nodes beneath it. Hiding them here keeps steps such
// as "text()" from entering an attribute.
xmlNode* firstChild(xmlNode* node) { return isAttribute(node) ? nullptr : node->children; }
xmlNode* lastChild(xmlNode* node) { return isAttribute(node) ? nullptr : node->last; }

bool matches(const Step& step, const xmlNode* node)
{
    switch (step.test) {
    case Step::AnyNode:
        return true;
    case Step::Text:
        return node->type == XML_TEXT_NODE;
    case Step::Comment:
        return node->type == XML_COMMENT_NODE;
    case Step::Instruction:
        return false;
    case Step::AnyName:
    case Step::Name:
        break;
    }
    // A name or "*" means attributes on the attribute axis and elements on the others, so
    // "self::*" finds nothing when it starts at an attribute.
    const auto principal = step.axis == Axis::Attribute ? XML_ATTRIBUTE_NODE : XML_ELEMENT_NODE;
    return node->type == principal && (step.test == Step::AnyName || step.name == chars(node->name));
}

// In the axis's own order: backwards for what comes before the node.
template <typename Visit> void walk(Axis axis, xmlNode* node, Visit visit)
{
    // Visits the descendants in document order by following pointers instead of recursing, so a
    // deeply nested page costs no stack. The root itself is left out.
    const auto beneath = [&visit](xmlNode* root) {
        for (xmlNode* at = firstChild(root); at;) {
            visit(at);
            if (firstChild(at)) {
                at = at->children;
                continue;
            }
            while (at != root && !at->next)
                at = at->parent;
            at = at == root ? nullptr : at->next;
        }
    };
    // Visits a node after its descendants, from the last to the first. With b and d in a, and c in
    // b, the order is d, c, b. A root without children yields nothing.
    const auto beneathBackwards = [&visit](xmlNode* root) {
        const auto lastIn = [](xmlNode* node) {
            while (lastChild(node))
                node = node->last;
            return node;
        };
        for (xmlNode* at = lastIn(root); at != root; at = at->prev ? lastIn(at->prev) : at->parent)
            visit(at);
    };

    switch (axis) {
    case Axis::Child:
        for (xmlNode* child = firstChild(node); child; child = child->next)
            visit(child);
        return;
    case Axis::DescendantOrSelf:
        visit(node);
        [[fallthrough]];
    case Axis::Descendant:
        return beneath(node);
    case Axis::Self:
        return visit(node);
    case Axis::Attribute:
        // A document or an attribute is another struct, with no properties field to read.
        if (node->type == XML_ELEMENT_NODE) {
            for (xmlAttr* attribute = node->properties; attribute; attribute = attribute->next)
                visit(asNode(attribute));
        }
        return;
    case Axis::Parent:
        if (node->parent)
            visit(node->parent);
        return;
    case Axis::AncestorOrSelf:
        visit(node);
        [[fallthrough]];
    case Axis::Ancestor:
        while ((node = node->parent))
            visit(node);
        return;
    case Axis::FollowingSibling:
        // The next and prev of an attribute lead to other attributes, which aren't siblings in
        // XPath, so this is checked before moving.
        while (!isAttribute(node) && (node = node->next))
            visit(node);
        return;
    case Axis::PrecedingSibling:
        while (!isAttribute(node) && (node = node->prev))
            visit(node);
        return;
    case Axis::Following:
        if (isAttribute(node))
            node = node->parent;
        for (; node->parent; node = node->parent) {
            for (xmlNode* next = node->next; next; next = next->next) {
                visit(next);
                beneath(next);
            }
        }
        return;
    case Axis::Preceding:
        if (isAttribute(node))
            node = node->parent;
        for (; node->parent; node = node->parent) {
            for (xmlNode* previous = node->prev; previous; previous = previous->prev) {
                // Descendants come after their parent in the document, so going backwards they are
                // visited first. Thus [1] on this axis is the nearest node before.
                beneathBackwards(previous);
                visit(previous);
            }
        }
        return;
    case Axis::Namespace:
        return;
    }
}

size_t orderOf(const xmlNode* node) { return reinterpret_cast<size_t>(node->_private); }

void sort(Nodes& nodes)
{
    const auto isBefore = [](const xmlNode* a, const xmlNode* b) { return orderOf(a) < orderOf(b); };
    const auto isSorted = [&] {
        // Equal neighbours count as unsorted too, so a list that passes is also free of
        // duplicates. Places 3, 5, 5 fail and go on to the sort, which puts the same node side by
        // side for std::unique.
        return std::adjacent_find(nodes.begin(), nodes.end(), [&](auto* a, auto* b) { return !isBefore(a, b); }) == nodes.end();
    };
    if (isSorted())
        return;
    std::sort(nodes.begin(), nodes.end(), isBefore);
    nodes.erase(std::unique(nodes.begin(), nodes.end()), nodes.end());
}

// Where an expression is evaluated: at a node, among others.
struct Place {
    xmlNode* node;
    // Counted from 1. Outside a predicate the defaults hold, so position() and last() both give 1.
    size_t position = 1;
    size_t size = 1;
};

class Evaluation {
public:
    explicit Evaluation(xmlNode* top) : m_top(top) { }

    Value evaluate(const Expression& expression, const Place& place) const
    {
        RuleLimits::step();
        // Operands are evaluated when asked for, so "or" and "and" skip the second one once the
        // first decides.
        const auto operand = [&](size_t index) { return evaluate(expression.operands[index], place); };
        const auto number = [&](size_t index) { return operand(index).toNumber(); };
        switch (expression.kind) {
        case Kind::Or:
            return operand(0).toBool() || operand(1).toBool();
        case Kind::And:
            return operand(0).toBool() && operand(1).toBool();
        case Kind::Equal:
        case Kind::Unequal:
        case Kind::Less:
        case Kind::LessOrEqual:
        case Kind::Greater:
        case Kind::GreaterOrEqual:
            return Value::compare(expression.kind, operand(0), operand(1));
        case Kind::Add:
            return number(0) + number(1);
        case Kind::Subtract:
            return number(0) - number(1);
        case Kind::Multiply:
            return number(0) * number(1);
        case Kind::Divide:
            return number(0) / number(1);
        case Kind::Modulo:
            return std::fmod(number(0), number(1));
        case Kind::Negate:
            return expression.number * number(0);
        case Kind::Union:
            return unite(expression, place);
        case Kind::Number:
            return expression.number;
        case Kind::Literal:
            return expression.text;
        case Kind::Function:
            return call(expression, place);
        case Kind::Path:
        case Kind::AbsolutePath:
            break;
        }
        return follow(expression, place);
    }

private:
    Value unite(const Expression& expression, const Place& place) const
    {
        Nodes all;
        for (const Expression& operand : expression.operands) {
            const Value value = evaluate(operand, place);
            if (value.nodes())
                all.insert(all.end(), value.nodes()->begin(), value.nodes()->end());
        }
        sort(all);
        return all;
    }

    Value call(const Expression& expression, const Place& place) const
    {
        std::vector<Value> arguments;
        for (const Expression& operand : expression.operands)
            arguments.push_back(evaluate(operand, place));
        // The parser has refused unknown names and wrong argument counts with the same lookup, so
        // it can't give null here.
        return Value::function(expression.text, arguments.size())({place.node, place.position, place.size, arguments});
    }

    Value follow(const Expression& path, const Place& place) const
    {
        Nodes nodes = {path.kind == Kind::AbsolutePath ? m_top : place.node};
        // An operand gives the start, as in "(//a)[1]/b", where the predicate counts places in the
        // whole set and not for one starting node. A start that isn't a node set leaves the path
        // empty.
        if (!path.operands.empty()) {
            const Value start = evaluate(path.operands.front(), place);
            nodes = start.nodes() ? *start.nodes() : Nodes();
            filter(nodes, path.predicates);
        }
        for (const Step& step : path.steps)
            nodes = take(step, nodes);
        return nodes;
    }

    Nodes take(const Step& step, const Nodes& from) const
    {
        Nodes result;
        for (xmlNode* node : from) {
            Nodes found;
            walk(step.axis, node, [&](xmlNode* candidate) {
                RuleLimits::step();
                if (matches(step, candidate))
                    found.push_back(candidate);
            });
            // Must come before the results are merged, since places count for one starting node
            // and in the order of the axis: "li[1]" gives the first li in each list,
            // "ancestor::div[1]" the nearest div.
            filter(found, step.predicates);
            result.insert(result.end(), found.begin(), found.end());
            // The same ones may come from many.
            if (result.size() > kMostUnsorted) {
                sort(result);
                RuleLimits::foundNodes(result.size());
            }
        }
        sort(result);
        return result;
    }

    void filter(Nodes& nodes, const XPath::Expressions& predicates) const
    {
        // Places are counted anew for the next predicate: "a[@x][2]" is the second of those that
        // have x.
        for (const Expression& predicate : predicates) {
            Nodes kept;
            for (size_t i = 0; i < nodes.size(); ++i) {
                const Value value = evaluate(predicate, {nodes[i], i + 1, nodes.size()});
                // A number is compared with the place, so [2] keeps the second node and [1.5]
                // none. Other values count as true or false.
                if (value.isNumber() ? value.toNumber() == double(i + 1) : value.toBool())
                    kept.push_back(nodes[i]);
            }
            nodes = std::move(kept);
        }
    }

    xmlNode* m_top;
};

}

// The parser just views the temporary string, which lives until parse() has returned. The
// expression keeps its own copies.
XPath::XPath(const QString& text) : m_expression(XPathParser(text.toStdString()).parse()) { }

std::shared_ptr<const XPath> XPath::of(const QString& text)
{
    thread_local RuleMemo<std::shared_ptr<const XPath>> memo;
    return memo.get(text, [&text]() -> std::shared_ptr<const XPath> {
        try {
            return std::make_shared<const XPath>(text);
        } catch (const Error&) {
            return nullptr;
        }
    });
}

std::optional<XPath::Nodes> XPath::select(xmlNode* node, xmlNode* top) const
{
    const Value value = Evaluation(top).evaluate(m_expression, {node});
    if (!value.nodes())
        return std::nullopt;
    Nodes nodes = *value.nodes();
    // To the caller a document node stands for its root element, as with "/" alone. A document
    // without one leaves a null, which is erased below.
    for (xmlNode*& found : nodes) {
        if (found->type == XML_DOCUMENT_NODE)
            found = xmlDocGetRootElement(reinterpret_cast<xmlDoc*>(found));
    }
    std::erase(nodes, nullptr);
    return nodes;
}

}

// A compiled XPath 1.0 expression. The one of libxml2 can't be interrupted, and pages are made to keep it busy.
#pragma once

#include <QString>

#include <memory>
#include <optional>
#include <string>
#include <vector>

struct _xmlNode;

namespace reader {

class XPath {
public:
    using Nodes = std::vector<_xmlNode*>;

    // Throws an Error that says where the text is no XPath.
    explicit XPath(const QString& text);
    // Compiled once for each thread; null when the text is no XPath.
    static std::shared_ptr<const XPath> of(const QString& text);

    // The nodes that it finds from the node on, in document order; none when it yields something else. "/a" and "//a"
    // begin at `top`. For trees of XmlTree.
    std::optional<Nodes> select(_xmlNode* node, _xmlNode* top) const;

    enum class Axis : char {
        Child,
        Descendant,
        DescendantOrSelf,
        Self,
        Attribute,
        Parent,
        Ancestor,
        AncestorOrSelf,
        FollowingSibling,
        Following,
        PrecedingSibling,
        Preceding,
        Namespace, // there are none
    };
    struct Expression;
    using Expressions = std::vector<Expression>;

    struct Step {
        enum Test : char { Name, AnyName, Text, Comment, Instruction, AnyNode };
        Axis axis = Axis::Child;
        Test test = AnyNode;
        std::string name = {};
        Expressions predicates = {};
    };

    struct Expression {
        enum Kind : char {
            Or,
            And,
            Equal,
            Unequal,
            Less,
            LessOrEqual,
            Greater,
            GreaterOrEqual,
            Add,
            Subtract,
            Multiply,
            Divide,
            Modulo,
            Negate,
            Union,
            Number,
            Literal,
            Function,
            Path, // the steps from the node on, or from what its one operand finds
            AbsolutePath,
        };
        Kind kind = Path;
        double number = 0;
        std::string text = {}; // a literal, or a function's name
        Expressions operands = {};
        Expressions predicates = {}; // of the operand that a path begins with
        std::vector<Step> steps = {};
    };

private:
    Expression m_expression;
};

}

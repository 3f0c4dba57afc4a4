/*
 * Turns the text of an XPath expression into a tree by recursive descent, with one position that
 * moves through the text. Operators are read level by level, from those that bind least down to
 * signs, unions and paths; brackets, arguments and predicates start again at the top level.
 * Whatever doesn't fit throws an Error, so no half-built tree gets out. Function names and
 * argument counts are checked here, and the evaluation relies on that. A parser is good for one
 * parse(), since the position isn't reset.
 */
#include "rules/xpath_parser.h"

#include "base/task.h"
#include "rules/xpath_value.h"

#include <charconv>

namespace reader {

namespace {

using Kind = XPath::Expression::Kind;
using Axis = XPath::Axis;

// Counts brackets, arguments and predicates within one another. The parser and the evaluation both
// recurse along them, so this bounds the stack they need.
constexpr int kMostNested = 100;

struct Operator {
    std::string_view sign;
    Kind kind;
};
// From those that bind least to those that bind most; longer signs before those that they begin with.
const std::vector<std::vector<Operator>>& operators()
{
    // The index is the level in parseExpression: 0 is "or", 5 is "*", and 6, the size, leads on to
    // the signs.
    static const std::vector<std::vector<Operator>> levels
        = {{{"or", Kind::Or}}, {{"and", Kind::And}}, {{"=", Kind::Equal}, {"!=", Kind::Unequal}},
            {{"<=", Kind::LessOrEqual}, {">=", Kind::GreaterOrEqual}, {"<", Kind::Less}, {">", Kind::Greater}},
            {{"+", Kind::Add}, {"-", Kind::Subtract}}, {{"*", Kind::Multiply}, {"div", Kind::Divide}, {"mod", Kind::Modulo}}};
    return levels;
}

std::optional<Axis> axisOf(std::string_view name)
{
    static constexpr std::pair<std::string_view, Axis> axes[] = {{"child", Axis::Child}, {"descendant", Axis::Descendant},
        {"descendant-or-self", Axis::DescendantOrSelf}, {"self", Axis::Self}, {"attribute", Axis::Attribute},
        {"parent", Axis::Parent}, {"ancestor", Axis::Ancestor}, {"ancestor-or-self", Axis::AncestorOrSelf},
        {"following-sibling", Axis::FollowingSibling}, {"following", Axis::Following},
        {"preceding-sibling", Axis::PrecedingSibling}, {"preceding", Axis::Preceding}, {"namespace", Axis::Namespace}};
    for (const auto& [known, axis] : axes) {
        if (known == name)
            return axis;
    }
    return {};
}

bool asksForPlace(const XPath::Expression& expression)
{
    // Predicates and steps inside aren't searched, as they count places of their own: "b[last()]"
    // as a predicate doesn't ask for the outer place.
    return (expression.kind == Kind::Function && (expression.text == "position" || expression.text == "last"))
        || std::any_of(expression.operands.begin(), expression.operands.end(), asksForPlace);
}

// A predicate that yields a number stands for a place.
bool isPositional(const XPath::Expression& predicate)
{
    static constexpr std::string_view numbers[] = {"count", "string-length", "number", "sum", "floor", "ceiling", "round"};
    // Relies on the order of Kind, where Add to Negate are the arithmetic. "count(b)" is a number
    // and thus a place, "count(b) > 1" is a comparison and not.
    const bool isNumber = predicate.kind == Kind::Number || (predicate.kind >= Kind::Add && predicate.kind <= Kind::Negate)
        || (predicate.kind == Kind::Function
            && std::find(std::begin(numbers), std::end(numbers), predicate.text) != std::end(numbers));
    return isNumber || asksForPlace(predicate);
}

bool isBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }
bool isDigit(char c) { return c >= '0' && c <= '9'; }
// Bytes from 0x80 on belong to UTF-8 characters beyond ASCII. Taken as letters, such names pass
// whole without decoding.
bool beginsName(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || uchar(c) >= 0x80; }
// "a-b" is therefore one name; to subtract, a blank is needed, as in "a - b".
bool isInName(char c) { return beginsName(c) || isDigit(c) || c == '-' || c == '.'; }

}

XPath::Expression XPathParser::parse()
{
    Expression expression = parseExpression();
    if (peek())
        fail();
    return expression;
}

XPath::Expression XPathParser::parseExpression(int level)
{
    if (level == int(operators().size()))
        return parseNegation();
    // A nesting runs through all levels, so it is counted at the first one. A failure throws and
    // ends the parse, so it needn't restore the count.
    if (level == 0 && ++m_depth > kMostNested)
        fail();
    Expression left = parseExpression(level + 1);
    // Behind an operand a name can only be an operator.
    const auto next = [&]() -> std::optional<Kind> {
        for (const auto& [sign, kind] : operators()[size_t(level)]) {
            // Words are compared as whole names, so "order" isn't taken for "or".
            if (beginsName(sign[0]) ? takeWord(sign) : take(sign))
                return kind;
        }
        return {};
    };
    // Folds to the left: "8 - 3 - 2" becomes (8 - 3) - 2, which is 3.
    for (auto kind = next(); kind; kind = next()) {
        Expression both {.kind = *kind};
        both.operands.push_back(std::move(left));
        both.operands.push_back(parseExpression(level + 1));
        left = std::move(both);
    }
    m_depth -= level == 0;
    return left;
}

XPath::Expression XPathParser::parseNegation()
{
    int signs = 0;
    while (take("-"))
        ++signs;
    Expression operand = parseUnion();
    if (signs == 0)
        return operand;
    // "--a" keeps a Negate with factor 1, since the signs still turn the value into a number.
    Expression negation {.kind = Kind::Negate, .number = signs % 2 ? -1.0 : 1.0};
    negation.operands.push_back(std::move(operand));
    return negation;
}

XPath::Expression XPathParser::parseUnion()
{
    Expression first = parsePath();
    if (!take("|"))
        return first;
    Expression all {.kind = Kind::Union};
    all.operands.push_back(std::move(first));
    do
        all.operands.push_back(parsePath());
    while (take("|"));
    return all;
}

XPath::Expression XPathParser::parsePath()
{
    Expression path;
    if (peek() == '/') {
        path.kind = Kind::AbsolutePath;
        // "//" is left for parseSteps; a single "/" is taken here because it may stand alone for
        // the top.
        if (m_text.substr(m_at, 2) != "//") {
            take("/");
            if (!beginsStep())
                return path;
            path.steps.push_back(parseStep());
        }
        parseSteps(path);
        return path;
    }
    if (beginsStep()) {
        path.steps.push_back(parseStep());
        parseSteps(path);
        return path;
    }
    Expression primary = parsePrimary();
    path.predicates = parsePredicates();
    // Stays as it is without a path around it, so that isPositional sees the Number in "[2]".
    if (path.predicates.empty() && peek() != '/')
        return primary;
    path.operands.push_back(std::move(primary));
    parseSteps(path);
    return path;
}

void XPathParser::parseSteps(Expression& path)
{
    while (peek() == '/') {
        take("/");
        const bool isDeep = take("/");
        // Read first, since its predicates decide what "//" becomes: "//a[@b]" is one descendant
        // step, "//a[1]" is two, which find the first a in each parent.
        Step step = parseStep();
        // "//a" is "/descendant-or-self::node()/a". Where the place among siblings doesn't count, one walk does.
        if (isDeep && step.axis == Axis::Child && std::none_of(step.predicates.begin(), step.predicates.end(), isPositional))
            step.axis = Axis::Descendant;
        else if (isDeep)
            path.steps.push_back({.axis = Axis::DescendantOrSelf});
        path.steps.push_back(std::move(step));
    }
}

// A name in front of a bracket is a function, but for the tests of nodes.
bool XPathParser::beginsStep()
{
    const char first = peek();
    // ".5" is a number, "." and ".." are steps.
    if (first == '.')
        return m_at + 1 == m_text.size() || !isDigit(m_text[m_at + 1]);
    if (first == '*' || first == '@')
        return true;
    if (!beginsName(first))
        return false;
    const size_t start = m_at;
    const std::string name = takeName();
    const bool isFunction
        = peek() == '(' && name != "node" && name != "text" && name != "comment" && name != "processing-instruction";
    // Looking ahead must not consume the name, which parseStep or parsePrimary reads again.
    m_at = start;
    return !isFunction;
}

XPath::Step XPathParser::parseStep()
{
    Step step;
    // Comes before ".", which would take half of it.
    if (take("..")) {
        step.axis = Axis::Parent;
    } else if (take(".")) {
        step.axis = Axis::Self;
    } else {
        // The name is an axis if "::" follows; otherwise it is given back for parseTest. An
        // unknown axis becomes Namespace, which finds nothing, instead of an error.
        const size_t start = m_at;
        const std::string name = takeName();
        if (take("@"))
            step.axis = Axis::Attribute;
        else if (!name.empty() && take("::"))
            step.axis = axisOf(name).value_or(Axis::Namespace);
        else
            m_at = start;
        parseTest(step);
    }
    step.predicates = parsePredicates();
    return step;
}

void XPathParser::parseTest(Step& step)
{
    step.test = Step::AnyName;
    if (take("*"))
        return;
    step.test = Step::Name;
    step.name = takeName();
    if (step.name.empty())
        fail();
    // Pages write such names without declaring them.
    if (m_text.substr(m_at, 1) == ":" && m_text.substr(m_at, 2) != "::") {
        // The prefix stays part of the name, so "x:a" matches an element that the tree itself
        // calls "x:a".
        ++m_at;
        step.name += ':' + takeName();
    }
    if (!take("("))
        return;
    if (step.name == "text")
        step.test = Step::Text;
    else if (step.name == "comment")
        step.test = Step::Comment;
    else if (step.name == "node")
        step.test = Step::AnyNode;
    else if (step.name == "processing-instruction")
        step.test = Step::Instruction;
    else
        fail();
    // The argument is read and dropped, as no node matches this test anyway.
    if (step.test == Step::Instruction && peek() != ')')
        parsePrimary();
    expect(")");
}

XPath::Expressions XPathParser::parsePredicates()
{
    XPath::Expressions predicates;
    while (take("[")) {
        predicates.push_back(parseExpression());
        expect("]");
    }
    return predicates;
}

XPath::Expression XPathParser::parsePrimary()
{
    Expression primary;
    const char first = peek();
    if (take("(")) {
        primary = parseExpression();
        expect(")");
    } else if (first == '"' || first == '\'') {
        // Literals have no escapes: the next quote of the same sort ends them, and the other sort
        // may stand inside.
        const size_t end = m_text.find(first, m_at + 1);
        if (end == std::string_view::npos)
            fail();
        primary = {.kind = Kind::Literal, .text = std::string(m_text.substr(m_at + 1, end - m_at - 1))};
        m_at = end + 1;
    } else if (isDigit(first) || first == '.') {
        primary.kind = Kind::Number;
        // Fixed notation has no exponent: of "1e3" it reads the 1, and the rest is then refused.
        const auto [end, error]
            = std::from_chars(m_text.data() + m_at, m_text.data() + m_text.size(), primary.number, std::chars_format::fixed);
        if (error != std::errc())
            fail();
        m_at = size_t(end - m_text.data());
    } else {
        primary = {.kind = Kind::Function, .text = takeName()};
        if (primary.text.empty())
            fail();
        expect("(");
        if (peek() != ')') {
            do
                primary.operands.push_back(parseExpression());
            while (take(","));
        }
        expect(")");
        // Refused now, so that the evaluation may call what it looks up without a check.
        if (!XPathValue::function(primary.text, primary.operands.size()))
            fail();
    }
    return primary;
}

char XPathParser::peek()
{
    // Blanks are skipped for good, so afterwards m_at is on the returned character; beginsStep and
    // parsePrimary count from there. The end gives a null character, which equals no sign.
    while (m_at < m_text.size() && isBlank(m_text[m_at]))
        ++m_at;
    return m_at < m_text.size() ? m_text[m_at] : '\0';
}

bool XPathParser::take(std::string_view sign)
{
    peek();
    if (!m_text.substr(m_at).starts_with(sign))
        return false;
    m_at += sign.size();
    return true;
}

bool XPathParser::takeWord(std::string_view word)
{
    const size_t start = m_at;
    peek();
    if (takeName() == word)
        return true;
    m_at = start;
    return false;
}

std::string XPathParser::takeName()
{
    const size_t start = m_at;
    if (beginsName(peek())) {
        const size_t begin = m_at;
        while (m_at < m_text.size() && isInName(m_text[m_at]))
            ++m_at;
        return std::string(m_text.substr(begin, m_at - begin));
    }
    m_at = start;
    return {};
}

void XPathParser::expect(std::string_view sign)
{
    if (!take(sign))
        fail();
}

void XPathParser::fail() const
{
    throw Error(
        u"no XPath from character %1 on: %2"_qs.arg(m_at).arg(QString::fromUtf8(m_text.data(), qsizetype(m_text.size()))));
}

}

// Reads the text of an XPath expression.
#pragma once

#include "rules/xpath.h"

#include <string_view>

namespace reader {

class XPathParser {
public:
    explicit XPathParser(std::string_view text) : m_text(text) { }

    // Throws an Error when the text is no XPath.
    XPath::Expression parse();

private:
    using Expression = XPath::Expression;
    using Step = XPath::Step;

    Expression parseExpression(int level = 0);
    Expression parseNegation();
    Expression parseUnion();
    Expression parsePath();
    Expression parsePrimary();
    void parseSteps(Expression& path);
    Step parseStep();
    void parseTest(Step& step);
    XPath::Expressions parsePredicates();

    // Blanks in front of what is taken don't count.
    bool take(std::string_view sign);
    bool takeWord(std::string_view word);
    std::string takeName();
    char peek();
    bool beginsStep();
    void expect(std::string_view sign);
    [[noreturn]] void fail() const;

    std::string_view m_text;
    size_t m_at = 0;
    int m_depth = 0;
};

}

// Reads the text of a CSS selector.
#pragma once

#include "rules/css_selector.h"

#include <string_view>

namespace reader {

class CssParser {
public:
    explicit CssParser(std::string_view text) : m_text(text) { }

    // Throws the state when the text is no selector that the query knows.
    CssSelector::List parse();

private:
    using Combinator = CssSelector::Combinator;

    CssSelector::List parseList(bool relative);
    CssSelector::Complex parseComplex(bool relative);
    CssSelector::Compound parseCompound();
    CssSelector::Attribute parseAttribute();
    CssSelector::Pseudo parsePseudo();
    CssSelector::Pseudo parseFunction(const std::string& name);
    CssSelector::Pseudo parseNth(const std::string& name);

    std::string parseName();
    std::string parseEscape();
    std::string parseQuoted(char quote);

    char peek() const { return m_at < m_text.size() ? m_text[m_at] : '\0'; }
    bool isAtEnd() const { return m_at >= m_text.size(); }
    bool skipBlanks();
    bool take(char c);
    void expect(char c);

    std::string_view m_text;
    size_t m_at = 0;
    int m_depth = 0;
};

}

// Reads the text of a JSONPath expression.
#pragma once

#include "rules/json_path.h"

namespace reader {

// Keeps a copy of an expression's text with one reading position and one depth count, which the
// parse methods share as members instead of passing them to each other.
class JsonPathParser {
public:
    explicit JsonPathParser(const QString& text) : m_text(text) { }

    // Throws an Error when the text is no JSONPath.
    JsonPath::Segments parse();

private:
    JsonPath::Segments parseSegments();
    std::vector<JsonPath::Selector> parseBrackets();
    JsonPath::Selector parseSelector();
    JsonPath::Selector parseSlice();
    std::string parseName();
    std::string parseQuoted();
    std::optional<qint64> parseInteger();

    JsonPath::Filter parseOr();
    JsonPath::Filter parseAnd();
    JsonPath::Filter parseCondition();
    JsonPath::Operand parseOperand();

    // At the end this gives a null QChar instead of reading out of range: a text of three
    // characters gives it from position 3 on.
    QChar peek() const { return m_at < m_text.size() ? m_text[m_at] : QChar(); }
    void skipBlanks();
    bool take(QStringView text);
    void expect(QStringView text);
    [[noreturn]] void fail() const;

    const QString m_text;
    qsizetype m_at = 0;
    int m_depth = 0;
};

}

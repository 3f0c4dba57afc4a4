/*
 * Turns the text of a JSONPath into segments by recursive descent. The functions share one reading
 * place, m_at, and move it past what they accept. parse leads through parseSegments and
 * parseBrackets to the selectors; a condition goes from parseOr down to parseOperand, which
 * returns to parseSegments for the paths it compares. A text that doesn't fit ends the whole parse
 * with an Error from fail.
 */
#include "rules/json_path_parser.h"

#include "base/task.h"

namespace reader {

namespace {

// Conditions call each other for each `(`, `!` and inner filter, so a limit keeps a long row of
// them from using up the stack.
constexpr int kMostNested = 50;

// Lenient: standard names hold no "-" and begin with no digit, but those of sites do.
bool isNameCharacter(QChar c) { return c.isLetterOrNumber() || c == u'_' || c == u'-' || c.unicode() >= 0x80; }

}

JsonPath::Segments JsonPathParser::parse()
{
    skipBlanks();
    expect(u"$");
    auto segments = parseSegments();
    skipBlanks();
    // parseSegments stops without complaint at what begins no segment, so the rest is judged here:
    // `$.a b` fails at character 5.
    if (m_at < m_text.size())
        fail();
    return segments;
}

JsonPath::Segments JsonPathParser::parseSegments()
{
    JsonPath::Segments segments;
    for (;;) {
        JsonPath::Segment segment;
        // Tried before the single dot, which would take the first of two and leave parseName the
        // second.
        segment.isDeep = take(u"..");
        if (take(u"["))
            segment.selectors = parseBrackets();
        else if (!segment.isDeep && !take(u"."))
            return segments;
        else if (take(u"*"))
            segment.selectors = {JsonPath::Any()};
        else
            segment.selectors = {parseName()};
        segments.push_back(std::move(segment));
    }
}

std::vector<JsonPath::Selector> JsonPathParser::parseBrackets()
{
    std::vector<JsonPath::Selector> selectors;
    do {
        skipBlanks();
        selectors.push_back(parseSelector());
        skipBlanks();
    } while (take(u","));
    expect(u"]");
    return selectors;
}

JsonPath::Selector JsonPathParser::parseSelector()
{
    if (take(u"*"))
        return JsonPath::Any();
    if (take(u"?"))
        return std::make_shared<const JsonPath::Filter>(parseOr());
    if (peek() == u'\'' || peek() == u'"')
        return parseQuoted();
    return parseSlice();
}

// 3, -1, 1:3, :3, ::2
JsonPath::Selector JsonPathParser::parseSlice()
{
    JsonPath::Slice slice;
    slice.start = parseInteger();
    skipBlanks();
    if (!take(u":")) {
        // Neither number nor colon: this also refuses `[]`.
        if (!slice.start)
            fail();
        return *slice.start;
    }
    skipBlanks();
    slice.end = parseInteger();
    skipBlanks();
    if (take(u":")) {
        skipBlanks();
        slice.step = parseInteger().value_or(1);
    }
    return slice;
}

std::string JsonPathParser::parseName()
{
    const qsizetype begin = m_at;
    while (isNameCharacter(peek()))
        ++m_at;
    if (m_at == begin)
        fail();
    return m_text.sliced(begin, m_at - begin).toStdString();
}

std::string JsonPathParser::parseQuoted()
{
    const QChar quote = m_text[m_at++];
    QString value;
    while (peek() != quote) {
        if (m_at >= m_text.size())
            fail();
        QChar c = m_text[m_at++];
        if (c == u'\\') {
            c = peek();
            ++m_at;
            if (c == u'u') {
                bool isNumber = false;
                c = QChar(m_text.mid(m_at, 4).toUShort(&isNumber, 16));
                if (!isNumber)
                    fail();
                m_at += 4;
            } else if (const qsizetype known = QStringView(u"bfnrt").indexOf(c); known >= 0) {
                c = QStringView(u"\b\f\n\r\t")[known];
            }
        }
        value += c;
    }
    ++m_at;
    return value.toStdString();
}

std::optional<qint64> JsonPathParser::parseInteger()
{
    const qsizetype begin = m_at;
    take(u"-");
    while (peek() >= u'0' && peek() <= u'9')
        ++m_at;
    // Nothing read means that the number is left out, which a slice allows. A lone `-` gets past
    // this and fails below.
    if (m_at == begin)
        return std::nullopt;
    bool isNumber = false;
    const qint64 number = QStringView(m_text).sliced(begin, m_at - begin).toLongLong(&isNumber);
    // A limit, so that no sum with the length of a list overflows.
    if (!isNumber || std::abs(number) > (1LL << 53))
        fail();
    return number;
}

JsonPath::Filter JsonPathParser::parseOr()
{
    // `a || b && c` becomes Or of And(a) and And(b, c), so `&&` binds more tightly. A single
    // condition is wrapped in both as well.
    JsonPath::Filter any {.kind = JsonPath::Filter::Or};
    do
        any.conditions.push_back(parseAnd());
    while (take(u"||"));
    return any;
}

JsonPath::Filter JsonPathParser::parseAnd()
{
    JsonPath::Filter all {.kind = JsonPath::Filter::And};
    do {
        skipBlanks();
        all.conditions.push_back(parseCondition());
        skipBlanks();
    } while (take(u"&&"));
    return all;
}

JsonPath::Filter JsonPathParser::parseCondition()
{
    using Filter = JsonPath::Filter;
    if (m_depth >= kMostNested)
        fail();
    ++m_depth;
    Filter condition;
    if (take(u"!")) {
        skipBlanks();
        // Covers the whole next condition: `!@.a == 1` denies the comparison.
        condition = {.kind = Filter::Not, .conditions = {parseCondition()}};
    } else if (take(u"(")) {
        condition = parseOr();
        expect(u")");
    } else {
        condition.operands = {parseOperand()};
        skipBlanks();
        // The longer signs come first, or `<=` would be taken as `<` with a `=` left over.
        static constexpr std::pair<QStringView, Filter::Kind> comparisons[] = {{u"==", Filter::Equal}, {u"!=", Filter::Unequal},
            {u"<=", Filter::LessOrEqual}, {u">=", Filter::GreaterOrEqual}, {u"<", Filter::Less}, {u">", Filter::Greater}};
        for (const auto& [sign, kind] : comparisons) {
            if (take(sign)) {
                skipBlanks();
                condition.kind = kind;
                condition.operands.push_back(parseOperand());
                break;
            }
        }
        // A literal alone is no condition: `?5` fails, while `?@.a` asks whether the value exists.
        if (condition.kind == Filter::Exists && condition.operands.front().kind == JsonPath::Operand::Value)
            fail();
    }
    --m_depth;
    return condition;
}

JsonPath::Operand JsonPathParser::parseOperand()
{
    using Operand = JsonPath::Operand;
    if (take(u"@"))
        return {.kind = Operand::Item, .path = parseSegments()};
    if (take(u"$"))
        return {.kind = Operand::Root, .path = parseSegments()};
    if (peek() == u'\'' || peek() == u'"')
        return {.value = Json(parseQuoted())};
    // A number, true, false or null.
    const qsizetype begin = m_at;
    // Takes in letters and signs so that `-1.5e+3` stays whole; parseJson then decides whether it
    // is a value.
    while (peek().isLetterOrNumber() || peek() == u'.' || peek() == u'-' || peek() == u'+')
        ++m_at;
    const auto value = parseJson(QStringView(m_text).sliced(begin, m_at - begin));
    if (!value)
        fail();
    return {.value = *value};
}

void JsonPathParser::skipBlanks()
{
    while (peek().isSpace())
        ++m_at;
}

bool JsonPathParser::take(QStringView text)
{
    // Without a match the place stays, so callers can try one text after another.
    if (!QStringView(m_text).mid(m_at).startsWith(text))
        return false;
    m_at += text.size();
    return true;
}

void JsonPathParser::expect(QStringView text)
{
    if (!take(text))
        fail();
}

void JsonPathParser::fail() const { throw Error(u"no JSONPath at character %1"_qs.arg(m_at + 1)); }

}

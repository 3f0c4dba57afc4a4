/*
 * Turns selector text into nested lists by recursive descent: a list holds complex selectors,
 * these hold compounds, and the pseudo-classes of a compound may hold lists again. The steps share
 * one cursor over a view of the text, so the text has to outlive the parser. A step that can't go
 * on throws a State, which ends the whole parse with no partial result. Neither cursor nor depth
 * is reset, so a parser is good for one call of parse().
 */
#include "rules/css_parser.h"

#include "base/regex.h"

namespace reader {

namespace {

using State = CssSelector::State;
using Pseudo = CssSelector::Pseudo;

// More than any real selector has; the query descends once for each.
constexpr size_t kMostCompounds = 200;
// Limits how deep ":not", ":has", ":is" and ":where" may stand in one another, since each level is
// a recursion here and again in the query.
constexpr int kMostNested = 16;

bool isBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// Digits may stand first too: pages use such classes and ids, whatever the standard says.
bool isNameCharacter(char c)
{
    // The bytes of a UTF-8 character beyond ASCII have the high bit set, so such names are taken
    // whole, byte by byte. The '\0' that peek() gives at the end is no name character and ends a
    // name.
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' || c == '_' || (c & 0x80);
}

std::string toLower(std::string text)
{
    for (char& c : text) {
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
    }
    return text;
}

// Describes the places factor * n + offset for n from 0 up; with factor 0 that is the one place
// given by offset.
Pseudo nth(int factor, int offset, bool fromEnd, bool ofType)
{
    return {.kind = Pseudo::Nth, .factor = factor, .offset = offset, .fromEnd = fromEnd, .ofType = ofType};
}

}

CssSelector::List CssParser::parse()
{
    auto list = parseList(false);
    // The list ends at the first character it has no use for, such as a stray ")", so anything
    // left makes the whole text invalid.
    if (!isAtEnd())
        throw State::Invalid;
    return list;
}

// Gives at least one selector: after a comma another must follow, so "a," throws. A closing
// bracket is left for parseFunction to take.
CssSelector::List CssParser::parseList(bool relative)
{
    CssSelector::List list;
    do
        list.push_back(parseComplex(relative));
    while (take(','));
    return list;
}

// A selector that begins with a combinator, and each one inside ":has", starts at the element that is asked.
CssSelector::Complex CssParser::parseComplex(bool relative)
{
    CssSelector::Complex complex;
    // Tells whether anything parted two compounds. Blanks alone mean Descendant, and so does
    // nothing at all, which is why the return value is needed besides the combinator.
    const auto takeCombinator = [this](Combinator& combinator) {
        const bool blank = skipBlanks();
        combinator = take('>') ? Combinator::Child
            : take('+')        ? Combinator::NextSibling
            : take('~')        ? Combinator::LaterSibling
                               : Combinator::Descendant;
        skipBlanks();
        return blank || combinator != Combinator::Descendant;
    };

    Combinator combinator = Combinator::Descendant;
    takeCombinator(combinator);
    // "> a" becomes a Scope compound followed by "a" with Child. Inside ":has" this makes sure
    // that there is a second compound, which Query::hasRelative reads unchecked.
    if (relative || combinator != Combinator::Descendant) {
        complex.compounds.emplace_back();
        complex.compounds.back().pseudos.push_back({.kind = Pseudo::Scope});
    }
    for (;;) {
        complex.compounds.push_back(parseCompound());
        // The combinator is kept with the compound on its right: in "a > b" it is "b" that holds
        // Child.
        complex.compounds.back().combinator = combinator;
        if (complex.compounds.size() > kMostCompounds)
            throw State::Invalid;
        const bool goesOn = takeCombinator(combinator);
        // Blanks before a comma, a bracket or the end are no combinator. After a real one, as in
        // "a >", the loop goes on and parseCompound throws.
        if (combinator == Combinator::Descendant && (!goesOn || isAtEnd() || peek() == ',' || peek() == ')'))
            return complex;
    }
}

CssSelector::Compound CssParser::parseCompound()
{
    CssSelector::Compound compound;
    const size_t begin = m_at;
    if (!take('*') && isNameCharacter(peek()))
        compound.tag = toLower(parseName());
    for (;;) {
        if (take('#'))
            compound.ids.push_back(parseName());
        else if (take('.'))
            compound.classes.push_back(parseName());
        else if (take('['))
            compound.attributes.push_back(parseAttribute());
        else if (take(':'))
            compound.pseudos.push_back(parsePseudo());
        else
            break;
    }
    // "*" moves the cursor but leaves the tag empty, which stands for any element; if nothing was
    // read at all, there is no compound.
    if (m_at == begin)
        throw State::Invalid;
    return compound;
}

CssSelector::Attribute CssParser::parseAttribute()
{
    CssSelector::Attribute attribute;
    skipBlanks();
    attribute.name = toLower(parseName());
    while (take(':'))
        attribute.name += ':' + toLower(parseName());
    skipBlanks();
    if (take(']'))
        return attribute;
    // Either '=' itself or the character before it: "[href^=x]" gives '^'. For "[href]" the
    // function has already returned and match isn't set here.
    attribute.match = peek();
    if (!take('=')) {
        ++m_at;
        expect('=');
    }
    if (std::string_view("=~|^$*").find(attribute.match) == std::string_view::npos)
        throw State::Invalid;
    skipBlanks();
    const char quote = peek();
    if (quote == '"' || quote == '\'') {
        ++m_at;
        attribute.value = parseQuoted(quote);
        skipBlanks();
        attribute.ignoreCase = take('i') || take('I');
        skipBlanks();
        expect(']');
        return attribute;
    }
    // Rules often leave the quotes out, around addresses too.
    const size_t end = m_text.find(']', m_at);
    if (end == std::string_view::npos)
        throw State::Invalid;
    // Without quotes the value is all up to the first "]", taken as it stands with no escapes
    // read; just the blanks at its end are cut.
    attribute.value = m_text.substr(m_at, end - m_at);
    while (!attribute.value.empty() && isBlank(attribute.value.back()))
        attribute.value.pop_back();
    m_at = end + 1;
    return attribute;
}

Pseudo CssParser::parsePseudo()
{
    // "::before" is read like ":before".
    take(':');
    const std::string name = toLower(parseName());
    if (take('('))
        return parseFunction(name);
    static const std::vector<std::pair<std::string_view, Pseudo>> known = {
        {"root", {.kind = Pseudo::Root}},
        {"scope", {.kind = Pseudo::Scope}},
        {"empty", {.kind = Pseudo::Empty}},
        {"link", {.kind = Pseudo::Link}},
        {"any-link", {.kind = Pseudo::Link}},
        {"checked", {.kind = Pseudo::Checked}},
        {"disabled", {.kind = Pseudo::Disabled}},
        {"enabled", {.kind = Pseudo::Enabled}},
        {"first-child", nth(0, 1, false, false)},
        {"last-child", nth(0, 1, true, false)},
        {"first-of-type", nth(0, 1, false, true)},
        {"last-of-type", nth(0, 1, true, true)},
        // True of what a page at rest doesn't have.
        {"visited", {}},
        {"hover", {}},
        {"active", {}},
        {"focus", {}},
        {"target", {}},
        {"before", {}},
        {"after", {}},
        {"first-line", {}},
        {"first-letter", {}},
    };
    for (const auto& [knownName, pseudo] : known) {
        if (knownName == name)
            return pseudo;
    }
    // An only child is the first and the last at once, so both tests go into one compound, wrapped
    // in Is.
    if (name == "only-child" || name == "only-of-type") {
        const bool ofType = name == "only-of-type";
        CssSelector::Compound only;
        only.pseudos = {nth(0, 1, false, ofType), nth(0, 1, true, ofType)};
        return {.kind = Pseudo::Is, .arguments = std::make_shared<CssSelector::List>(CssSelector::List {{{only}}})};
    }
    throw State::Invalid;
}

Pseudo CssParser::parseFunction(const std::string& name)
{
    if (name.starts_with("nth-"))
        return parseNth(name);
    const auto kind = name == "not"       ? Pseudo::Not
        : name == "has"                   ? Pseudo::Has
        : name == "is" || name == "where" ? Pseudo::Is
                                          : Pseudo::Never;
    if (kind == Pseudo::Never)
        throw State::UnsupportedFunction;
    // The count goes down again only after the inner list was read; a throw leaves it, as the
    // parse is over then.
    if (++m_depth > kMostNested)
        throw State::Invalid;
    auto arguments = std::make_shared<CssSelector::List>(parseList(kind == Pseudo::Has));
    --m_depth;
    expect(')');
    return {.kind = kind, .arguments = std::move(arguments)};
}

Pseudo CssParser::parseNth(const std::string& name)
{
    const bool fromEnd = name.starts_with("nth-last-");
    const bool ofType = name.ends_with("-of-type");
    const size_t end = m_text.find(')', m_at);
    if (end == std::string_view::npos)
        throw State::Invalid;
    // Putting the name together again from what was recognised refuses others with the same
    // beginning, such as "nth-last-col".
    if (name != (fromEnd ? "nth-last-" : "nth-") + std::string(ofType ? "of-type" : "child"))
        throw State::UnsupportedFunction;
    const QString text = QString::fromUtf8(m_text.data() + m_at, qsizetype(end - m_at)).trimmed().toLower();
    m_at = end + 1;
    if (text == u"odd"_qs)
        return nth(2, 1, fromEnd, ofType);
    if (text == u"even"_qs)
        return nth(2, 0, fromEnd, ofType);
    // Six digits at most keep both numbers within int. Every part may be absent, so empty text
    // would match too and is refused below.
    static const Regex formula(u"^(?:([+-]?\\d{0,6})n)?\\s*(?:([+-]?)\\s*(\\d{1,6}))?$"_qs);
    const auto match = formula.match(text);
    if (!match || text.isEmpty())
        throw State::UnsupportedFunction;
    const QString factor = match->text(1);
    const bool isSign = factor.isEmpty() || factor == u"+"_qs || factor == u"-"_qs;
    // "5" has no "n", so the factor is 0 and the offset 5. "-n+3" has just a sign, which becomes
    // "-1", with offset 3. "2n" has no offset, and the empty text converts to 0.
    return nth(!match->hasGroup(1) ? 0
            : isSign               ? (factor + u'1').toInt()
                                   : factor.toInt(),
        (match->text(2) + match->text(3)).toInt(), fromEnd, ofType);
}

std::string CssParser::parseName()
{
    std::string name;
    for (;;) {
        if (isNameCharacter(peek()))
            name += m_text[m_at++];
        else if (take('\\'))
            name += parseEscape();
        else
            break;
    }
    if (name.empty())
        throw State::Invalid;
    return name;
}

// What follows a backslash: a character, or its number in up to six digits and a blank.
std::string CssParser::parseEscape()
{
    size_t end = m_at;
    while (end < m_text.size() && end < m_at + 6 && std::isxdigit(uchar(m_text[end])))
        ++end;
    // Not a number, so the next byte stands for itself. If it begins a longer UTF-8 character, the
    // remaining bytes follow as ordinary ones in the caller's loop.
    if (end == m_at) {
        if (isAtEnd())
            throw State::Invalid;
        return {m_text[m_at++]};
    }
    const char32_t code = char32_t(std::stoul(std::string(m_text.substr(m_at, end - m_at)), nullptr, 16));
    m_at = end;
    // One blank ends the number and belongs to it: "\31 a" is the name "1a".
    if (isBlank(peek()))
        ++m_at;
    return QString::fromUcs4(&code, 1).toStdString();
}

std::string CssParser::parseQuoted(char quote)
{
    std::string value;
    // The caller has taken the opening quote; the closing one is taken here, and text that ends
    // before it is invalid.
    while (!take(quote)) {
        if (isAtEnd())
            throw State::Invalid;
        if (take('\\'))
            value += parseEscape();
        else
            value += m_text[m_at++];
    }
    return value;
}

bool CssParser::skipBlanks()
{
    const size_t begin = m_at;
    while (isBlank(peek()))
        ++m_at;
    return m_at > begin;
}

bool CssParser::take(char c)
{
    if (isAtEnd() || m_text[m_at] != c)
        return false;
    ++m_at;
    return true;
}

void CssParser::expect(char c)
{
    if (!take(c))
        throw State::Invalid;
}

}

/*
 * Holds the rules for XPath values: how node sets, texts, numbers and booleans turn into one
 * another, how they compare, and what the functions yield. As a text or number a node set counts
 * by its first node, while comparisons look at its nodes one by one. compare() picks the way by
 * the types of both sides, and function() finds a table entry by name and number of arguments.
 * Texts are UTF-8 and become UTF-32 where characters are counted. Reading the text of nodes counts
 * towards RuleLimits.
 */
#include "rules/xpath_value.h"

#include "rules/rule_limits.h"

#include <libxml/tree.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <unordered_map>
#include <unordered_set>

namespace reader {

namespace {

using Kind = XPathValue::Kind;
using Nodes = XPathValue::Nodes;
using Call = XPathValue::Call;

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

std::string_view view(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : std::string_view(); }

bool isBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }

std::string_view trimmed(std::string_view text)
{
    while (!text.empty() && isBlank(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back()))
        text.remove_suffix(1);
    return text;
}

// All text within the node. The buffer is only used where it lies in several pieces.
std::string_view textOf(const xmlNode* node, std::string& buffer)
{
    const auto counted = [](std::string_view text) {
        // One step for 16 bytes, so 160 bytes cost 10 steps and long texts weigh on the limit like
        // many nodes.
        RuleLimits::step(text.size() / 16);
        return text;
    };
    if (node->type == XML_TEXT_NODE || node->type == XML_COMMENT_NODE)
        return counted(view(node->content));
    if (!node->children)
        return {};
    // A single text inside, such as an attribute's value, is viewed in place without a copy.
    if (!node->children->next && node->children->type == XML_TEXT_NODE)
        return counted(view(node->children->content));
    // From here on the result is a view of the buffer, which the next call may overwrite. Callers
    // use or copy it before.
    buffer.clear();
    for (const xmlNode* at = node->children; at;) {
        if (at->type == XML_TEXT_NODE)
            buffer += view(at->content);
        if (at->type == XML_ELEMENT_NODE && at->children) {
            at = at->children;
            continue;
        }
        // Climbs until there is a next sibling, and ends at the node itself so that text behind it
        // stays out.
        while (at != node && !at->next)
            at = at->parent;
        at = at == node ? nullptr : at->next;
    }
    return counted(buffer);
}

double numberIn(std::string_view text)
{
    text = trimmed(text);
    const bool isNegative = text.starts_with('-');
    if (isNegative)
        text.remove_prefix(1);
    double number = 0;
    const char* const end = text.data() + text.size();
    // Keeps out what from_chars would accept, such as "inf" or a second minus. "+5" and "1e3"
    // become NaN by this too.
    const bool isPlain = std::all_of(text.begin(), text.end(), [](char c) { return (c >= '0' && c <= '9') || c == '.'; });
    // In "1.2.3" reading stops at the second point, before the end, so it is NaN like an empty
    // text.
    if (!isPlain || text.empty() || std::from_chars(text.data(), end, number, std::chars_format::fixed).ptr != end)
        return kNaN;
    return isNegative ? -number : number;
}

std::string textOf(double number)
{
    if (std::isnan(number))
        return "NaN";
    if (std::isinf(number))
        return number > 0 ? "Infinity" : "-Infinity";
    // Without an exponent a number may have 300 digits.
    char digits[400];
    // Whole numbers come out without a point, 3 as "3", and minus zero as "0".
    const auto end = std::to_chars(digits, digits + sizeof digits, number == 0 ? 0.0 : number, std::chars_format::fixed).ptr;
    return {digits, end};
}

template <typename T> bool holds(Kind kind, const T& left, const T& right)
{
    // With NaN on a side only Unequal holds. The default is GreaterOrEqual, as callers pass
    // nothing but comparisons.
    switch (kind) {
    case Kind::Equal:
        return left == right;
    case Kind::Unequal:
        return left != right;
    case Kind::Less:
        return left < right;
    case Kind::LessOrEqual:
        return left <= right;
    case Kind::Greater:
        return left > right;
    default:
        return left >= right;
    }
}

// For swapped sides: "3 < //a" is asked as "//a > 3". Equality is the same both ways.
Kind mirrored(Kind kind)
{
    switch (kind) {
    case Kind::Less:
        return Kind::Greater;
    case Kind::LessOrEqual:
        return Kind::GreaterOrEqual;
    case Kind::Greater:
        return Kind::Less;
    case Kind::GreaterOrEqual:
        return Kind::LessOrEqual;
    default:
        return kind;
    }
}

bool isEquality(Kind kind) { return kind == Kind::Equal || kind == Kind::Unequal; }

// Whether a node of one set fulfils it with one of the other, without trying all pairs.
bool compareSets(Kind kind, const Nodes& left, const Nodes& right)
{
    std::string buffer;
    if (isEquality(kind)) {
        // The texts of the left, looked up for the nodes on the right, so the work grows with the
        // sum of both sizes and not with their product.
        std::unordered_set<std::string> texts;
        for (const auto* node : left)
            texts.emplace(textOf(node, buffer));
        return std::any_of(right.begin(), right.end(), [&](const auto* node) {
            // This is 0 or 1, as it is a set. Unequal holds when the left has another text: {a, b}
            // against {a} gives 2 > 1, while {a} against {a} gives 1 > 1, which is false.
            const size_t equal = texts.count(std::string(textOf(node, buffer)));
            return kind == Kind::Equal ? equal > 0 : texts.size() > equal;
        });
    }
    // If the smallest on the left isn't below the largest on the right, no pair is. For {5, 2} <
    // {1, 3} that is 2 < 3. The other direction takes the largest left and the smallest right.
    const bool wantsSmall = kind == Kind::Less || kind == Kind::LessOrEqual;
    const auto extreme = [&buffer](const Nodes& nodes, bool isSmallest) {
        double result = kNaN;
        for (const auto* node : nodes) {
            const double number = numberIn(textOf(node, buffer));
            // The first number replaces the NaN at the start, and later texts that are no numbers
            // lose the comparison. A set without numbers stays NaN and fulfils nothing.
            if (std::isnan(result) || (isSmallest ? number < result : number > result))
                result = number;
        }
        return result;
    };
    return holds(kind, extreme(left, wantsSmall), extreme(right, !wantsSmall));
}

bool compareWithSet(Kind kind, const Nodes& nodes, const XPathValue& other)
{
    std::string buffer;
    // Equality with a text compares texts; the rest compares numbers. Booleans don't get here, as
    // compare() has handled them.
    const bool isText = isEquality(kind) && !other.isNumber();
    const std::string text = isText ? other.toText() : std::string();
    const double number = isText ? 0 : other.toNumber();
    // One node is enough, so "=" and "!=" can both hold for the same set, and an empty set fulfils
    // neither.
    return std::any_of(nodes.begin(), nodes.end(), [&](const auto* node) {
        const std::string_view own = textOf(node, buffer);
        return isText ? holds<std::string_view>(kind, own, text) : holds(kind, numberIn(own), number);
    });
}

// Where the part begins, in the time that both lengths take together.
size_t find(const std::string& text, const std::string& part)
{
    const void* const found = memmem(text.data(), text.size(), part.data(), part.size());
    return found ? size_t(static_cast<const char*>(found) - text.data()) : std::string::npos;
}

// The functions that count go by characters, not bytes: "é" is two bytes but has length 1.
std::u32string characters(const std::string& text) { return QString::fromStdString(text).toStdU32String(); }
std::string toUtf8(const std::u32string& text) { return QString::fromStdU32String(text).toStdString(); }

// The argument as a text; without one, the node's.
std::string textAt(const Call& call, size_t index)
{
    std::string buffer;
    return index < call.arguments.size() ? call.arguments[index].toText() : std::string(textOf(call.node, buffer));
}

std::string nameAt(const Call& call)
{
    const xmlNode* node = call.node;
    if (!call.arguments.empty()) {
        const Nodes* nodes = call.arguments[0].nodes();
        // The first in document order. An empty set or another type gives an empty name.
        node = nodes && !nodes->empty() ? nodes->front() : nullptr;
    }
    const bool isNamed = node && (node->type == XML_ELEMENT_NODE || node->type == XML_ATTRIBUTE_NODE);
    return isNamed ? std::string(view(node->name)) : std::string();
}

// Halves go up: 2.5 becomes 3 and -2.5 becomes -2, where std::round would give -3.
double rounded(double number) { return std::floor(number + 0.5); }

XPathValue substring(const Call& call)
{
    const std::u32string text = characters(textAt(call, 0));
    const double start = rounded(call.arguments[1].toNumber());
    // Characters count from 1 and the end is excluded. For "abcdef" with 2.5 and 1.5 the start is
    // 3 and the end 5, which gives "cd"; with 0 and 3 it gives "ab". NaN fails the comparisons and
    // yields nothing.
    const double end = call.arguments.size() > 2 ? start + rounded(call.arguments[2].toNumber()) : INFINITY;
    std::u32string part;
    for (size_t i = 0; i < text.size(); ++i) {
        if (double(i + 1) >= start && double(i + 1) < end)
            part += text[i];
    }
    return toUtf8(part);
}

XPathValue translate(const Call& call)
{
    const std::u32string from = characters(textAt(call, 1)), to = characters(textAt(call, 2));
    std::unordered_map<char32_t, size_t> places;
    // emplace leaves an earlier entry alone, so the first place of a repeated character counts.
    for (size_t i = 0; i < from.size(); ++i)
        places.emplace(from[i], i);
    std::u32string result;
    for (const char32_t c : characters(textAt(call, 0))) {
        // A character without a counterpart in the replacements is dropped: "banana" with "an" and
        // "o" becomes "booo".
        const auto place = places.find(c);
        if (place == places.end())
            result += c;
        else if (place->second < to.size())
            result += to[place->second];
    }
    return toUtf8(result);
}

XPathValue normalizeSpace(const Call& call)
{
    const std::string text = textAt(call, 0);
    std::string result;
    // Trimmed first, so the first character isn't blank and result.back() has something to look
    // at. Going by bytes suffices, as blanks are ASCII and don't occur within longer UTF-8
    // characters.
    for (const char c : trimmed(text)) {
        if (!isBlank(c))
            result += c;
        else if (result.back() != ' ')
            result += ' ';
    }
    return result;
}

// Both bounds are allowed counts themselves. The functions read their arguments unchecked and rely
// on these bounds.
struct Entry {
    size_t least;
    size_t most;
    XPathValue::Function function;
};

const std::unordered_map<std::string_view, Entry>& functions()
{
    constexpr size_t any = SIZE_MAX;
    static const std::unordered_map<std::string_view, Entry> functions = {
        {"last", {0, 0, [](const Call& call) -> XPathValue { return double(call.size); }}},
        {"position", {0, 0, [](const Call& call) -> XPathValue { return double(call.position); }}},
        {"count",
            {1, 1,
                [](const Call& call) -> XPathValue {
                    const Nodes* nodes = call.arguments[0].nodes();
                    return nodes ? double(nodes->size()) : kNaN;
                }}},
        {"id", {1, 1, [](const Call&) -> XPathValue { return Nodes(); }}},
        {"name", {0, 1, [](const Call& call) -> XPathValue { return nameAt(call); }}},
        {"local-name", {0, 1, [](const Call& call) -> XPathValue { return nameAt(call); }}},
        {"namespace-uri", {0, 1, [](const Call&) -> XPathValue { return std::string(); }}},
        {"string", {0, 1, [](const Call& call) -> XPathValue { return textAt(call, 0); }}},
        {"concat",
            {2, any,
                [](const Call& call) -> XPathValue {
                    std::string all;
                    for (size_t i = 0; i < call.arguments.size(); ++i)
                        all += textAt(call, i);
                    return all;
                }}},
        {"starts-with", {2, 2, [](const Call& call) -> XPathValue { return textAt(call, 0).starts_with(textAt(call, 1)); }}},
        {"contains",
            {2, 2, [](const Call& call) -> XPathValue { return find(textAt(call, 0), textAt(call, 1)) != std::string::npos; }}},
        {"substring-before",
            {2, 2,
                [](const Call& call) -> XPathValue {
                    const std::string text = textAt(call, 0);
                    const size_t at = find(text, textAt(call, 1));
                    return at == std::string::npos ? std::string() : text.substr(0, at);
                }}},
        {"substring-after",
            {2, 2,
                [](const Call& call) -> XPathValue {
                    const std::string text = textAt(call, 0), part = textAt(call, 1);
                    const size_t at = find(text, part);
                    // Positions are in bytes. In UTF-8 a match begins and ends between characters,
                    // so no character is cut.
                    return at == std::string::npos ? std::string() : text.substr(at + part.size());
                }}},
        {"substring", {2, 3, substring}},
        {"string-length", {0, 1, [](const Call& call) -> XPathValue { return double(characters(textAt(call, 0)).size()); }}},
        {"normalize-space", {0, 1, normalizeSpace}},
        {"translate", {3, 3, translate}},
        {"boolean", {1, 1, [](const Call& call) -> XPathValue { return call.arguments[0].toBool(); }}},
        {"not", {1, 1, [](const Call& call) -> XPathValue { return !call.arguments[0].toBool(); }}},
        {"true", {0, 0, [](const Call&) -> XPathValue { return true; }}},
        {"false", {0, 0, [](const Call&) -> XPathValue { return false; }}},
        {"number",
            {0, 1,
                [](const Call& call) -> XPathValue {
                    return call.arguments.empty() ? numberIn(textAt(call, 0)) : call.arguments[0].toNumber();
                }}},
        {"sum",
            {1, 1,
                [](const Call& call) -> XPathValue {
                    const Nodes* nodes = call.arguments[0].nodes();
                    std::string buffer;
                    // An empty set sums to 0. A node whose text is no number makes the whole sum
                    // NaN, as does an argument that isn't a node set.
                    double sum = nodes ? 0 : kNaN;
                    for (const auto* node : nodes ? *nodes : Nodes())
                        sum += numberIn(textOf(node, buffer));
                    return sum;
                }}},
        {"floor", {1, 1, [](const Call& call) -> XPathValue { return std::floor(call.arguments[0].toNumber()); }}},
        {"ceiling", {1, 1, [](const Call& call) -> XPathValue { return std::ceil(call.arguments[0].toNumber()); }}},
        {"round", {1, 1, [](const Call& call) -> XPathValue { return rounded(call.arguments[0].toNumber()); }}},
    };
    return functions;
}

}

bool XPathValue::toBool() const
{
    if (const bool* value = std::get_if<bool>(&m_value))
        return *value;
    if (const double* number = std::get_if<double>(&m_value))
        return *number != 0 && !std::isnan(*number);
    // A text is true unless it is empty, so "false" and "0" are true as texts.
    return nodes() ? !nodes()->empty() : !std::get<std::string>(m_value).empty();
}

double XPathValue::toNumber() const
{
    if (const double* number = std::get_if<double>(&m_value))
        return *number;
    if (const bool* value = std::get_if<bool>(&m_value))
        return *value;
    return numberIn(toText());
}

std::string XPathValue::toText() const
{
    if (const std::string* text = std::get_if<std::string>(&m_value))
        return *text;
    if (const double* number = std::get_if<double>(&m_value))
        return reader::textOf(*number);
    if (const bool* value = std::get_if<bool>(&m_value))
        return *value ? "true" : "false";
    std::string buffer;
    return nodes()->empty() ? std::string() : std::string(reader::textOf(nodes()->front(), buffer));
}

bool XPathValue::compare(Kind kind, const XPathValue& left, const XPathValue& right)
{
    const auto isBool = [](const XPathValue& value) { return std::holds_alternative<bool>(value.m_value); };
    if (left.nodes() && right.nodes())
        return compareSets(kind, *left.nodes(), *right.nodes());
    // Must come before the cases with one set: against a boolean, a set counts as true when it has
    // nodes. Without a set this is just for equality; "true() > 0" goes on below as 1 > 0.
    if ((isBool(left) || isBool(right)) && (isEquality(kind) || left.nodes() || right.nodes()))
        return holds(kind, left.toBool(), right.toBool());
    if (left.nodes())
        return compareWithSet(kind, *left.nodes(), right);
    if (right.nodes())
        return compareWithSet(mirrored(kind), *right.nodes(), left);
    // One number makes equality numeric, so "1.0" = 1 holds, while "1.0" = "1" compares texts and
    // doesn't.
    if (!isEquality(kind) || left.isNumber() || right.isNumber())
        return holds(kind, left.toNumber(), right.toNumber());
    return holds(kind, left.toText(), right.toText());
}

XPathValue::Function XPathValue::function(std::string_view name, size_t arguments)
{
    const auto entry = functions().find(name);
    // The parser asks in order to refuse a call, the evaluation in order to make it. Null means an
    // unknown name or a wrong count.
    const bool fits = entry != functions().end() && arguments >= entry->second.least && arguments <= entry->second.most;
    return fits ? entry->second.function : nullptr;
}

}

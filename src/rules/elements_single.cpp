/*
 * Takes one step of an element rule apart and runs it on a libxml element. The constructor cuts a
 * position set such as `.0:2` or `[!0,1]` off the end of the step, then compiles the rest into a
 * kind, a name and CSS queries. getElementsSingle finds candidates with these, turns the written
 * positions into places among them, and keeps or drops those. Position sets are read from the last
 * character to the first, because the selector in front may itself hold dots, colons and brackets.
 */
#include "rules/elements_single.h"

#include "base/fault_notes.h"

#include <libxml/tree.h>

#include <algorithm>
#include <cstring>
#include <string_view>

namespace reader {

namespace {

const char* chars(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }

Elements childElements(const xmlNode* root)
{
    Elements result;
    for (auto* node = root->children; node; node = node->next) {
        if (node->type == XML_ELEMENT_NODE)
            result.push_back(node);
    }
    return result;
}

bool isTag(const xmlNode* element, const QString& tag) { return tag == QLatin1StringView(chars(element->name)); }

// An unknown function is dropped with all that follows the first colon: `a:not(.b):contains(c)` is
// queried as `a`, so it may find more than the rule asks for.
std::shared_ptr<const CssSelector> queryFor(const QString& selector)
{
    const auto compiled = CssSelector::of(selector);
    const bool hasUnknownFunction = compiled->state() == CssSelector::State::UnsupportedFunction;
    return hasUnknownFunction ? CssSelector::of(selector.first(selector.indexOf(u':'))) : compiled;
}

void noteUnreadable(const CssSelector& query, const QString& selector)
{
    if (query.state() == CssSelector::State::Invalid)
        FaultNotes::add("no selector: " + selector);
}

// "a  b" as "a" and "b"; blanks at the ends leave empty names.
QStringList splitAtBlanks(const QString& text)
{
    QStringList names = {u""_qs};
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (!text[i].isSpace())
            names.last() += text[i];
        else if (i == 0 || !text[i - 1].isSpace())
            names += u""_qs;
    }
    return names;
}

QString classAttribute(const xmlNode* element)
{
    for (const auto* attribute = element->properties; attribute; attribute = attribute->next) {
        if (std::strcmp(chars(attribute->name), "class") == 0 && attribute->children)
            return QString::fromUtf8(chars(attribute->children->content));
    }
    return {};
}

// The elements beneath the root without child elements whose text holds the wanted one.
void addLeavesWithText(const xmlNode* root, std::string_view wanted, Elements& result)
{
    // Walks by the links of the nodes instead of recursion, so a deeply nested page costs no
    // stack.
    const xmlNode* node = root;
    std::string text;
    do {
        // Down, else on, else up and on.
        if (node->type == XML_ELEMENT_NODE && node->children) {
            node = node->children;
        } else {
            // Climbs until a node has a sibling, but never past the root: its own siblings are not
            // beneath it.
            while (node != root && !node->next)
                node = node->parent;
            if (node == root)
                return;
            node = node->next;
        }
        if (node->type != XML_ELEMENT_NODE)
            continue;
        text.clear();
        const xmlNode* child = node->children;
        // Stops at the first child element, and a child left over then rules the node out.
        // Comments are skipped, so the text on both sides of one is searched as a whole.
        for (; child && child->type != XML_ELEMENT_NODE; child = child->next) {
            if (child->type == XML_TEXT_NODE)
                text += chars(child->content);
        }
        if (!child && text.find(wanted) != std::string::npos)
            result.push_back(const_cast<xmlNode*>(node));
    } while (true);
}

// Digits and a sign, collected from the last character to the first.
class BackwardNumber {
public:
    bool add(QChar c)
    {
        if (c == u'-')
            m_isNegative = true;
        else if (c >= u'0' && c <= u'9')
            m_digits.prepend(c);
        else
            return false;
        return true;
    }
    // The number, or none without digits. Starts anew.
    std::optional<int> take()
    {
        // Small enough that its negative plus a list's length fits an int. A number too long for
        // an int becomes this one.
        constexpr int kBeyondAnyList = 1'000'000'000;
        std::optional<int> number;
        if (!m_digits.isEmpty()) {
            bool fits = false;
            number = m_digits.toInt(&fits);
            if (!fits || *number > kBeyondAnyList)
                number = kBeyondAnyList;
            if (m_isNegative)
                number = -*number;
        }
        *this = {};
        return number;
    }

private:
    QString m_digits;
    bool m_isNegative = false;
};

// A missing start means the first place; others are clamped into the list. Among 5 elements 7
// becomes 4, -2 becomes 3 and -9 becomes 0.
int resolveStart(std::optional<int> start, int count)
{
    if (!start)
        return 0;
    return *start >= 0 ? std::min(*start, count - 1) : std::max(count + *start, 0);
}

int resolveEnd(std::optional<int> end, int count)
{
    if (!end)
        return count - 1;
    return *end >= 0 ? std::min(*end, count - 1) : std::max(count + *end, 0);
}

// The result is positive, or the loops in positionsAmong would not end; their direction comes from
// start and end alone. A step of -1 among 5 elements becomes 4, and 0 becomes 5.
int normalStep(int step, int count)
{
    if (step > 0)
        return step;
    return -step < count ? step + count : 1;
}

}

Elements tryQuerySelectorAll(xmlNode* element, const QString& selector)
{
    const auto query = queryFor(selector);
    noteUnreadable(*query, selector);
    return query->select(element);
}

ElementsSingle::ElementsSingle(const QString& step)
{
    // The order matters: findIndexSet leaves in `selector` what readSelector compiles. A later
    // change of `selector` doesn't reach the compiled query, while mode and positions are read in
    // each call.
    findIndexSet(step);
    readSelector();
}

Elements ElementsSingle::getElementsSingle(xmlNode* root) const
{
    Elements found = select(root);
    if (indexMode == u' ')
        return found;
    const std::vector<int> positions = positionsAmong(int(found.size()));
    Elements result;
    // Follows the order of the positions, so `[-1:0]` gives the elements backwards. Dropping,
    // below, keeps document order.
    if (indexMode == u'.') {
        for (const int position : positions)
            result.push_back(found[size_t(position)]);
        return result;
    }
    std::vector<bool> isDropped(found.size());
    for (const int position : positions)
        isDropped[size_t(position)] = true;
    for (size_t i = 0; i < found.size(); ++i) {
        if (!isDropped[i])
            result.push_back(found[i]);
    }
    return result;
}

// Reads `kind.name`; without a known kind the whole text is a CSS selector. A step of positions
// only, such as `.0`, leaves an empty selector and so chooses among the children.
void ElementsSingle::readSelector()
{
    const QStringList parts = selector.split(u'.');
    const QString& kind = parts.first();
    m_name = parts.value(1);
    if (selector.isEmpty() || kind == u"children"_qs) {
        m_kind = Kind::Children;
    } else if (kind == u"class"_qs || kind == u"tag"_qs || kind == u"id"_qs || kind == u"text"_qs) {
        if (parts.size() < 2)
            return;
        if (kind == u"text"_qs) {
            m_kind = Kind::Text;
        } else if (kind == u"tag"_qs) {
            m_kind = Kind::Tag;
            m_query = queryFor(m_name);
        } else if (kind == u"id"_qs) {
            // The kind stays Nothing here, so an id is looked for beneath the root, and the root
            // itself is never the answer.
            m_query = queryFor(u'#' + m_name);
        } else {
            m_kind = Kind::Class;
            const QStringList names = splitAtBlanks(m_name);
            m_query = queryFor(u'.' + names.join(u'.'));
            if (names.size() > 1)
                m_firstClass = queryFor(u'.' + names.first());
        }
    } else {
        m_kind = Kind::Tag;
        m_name = selector;
        m_query = queryFor(selector);
    }
}

// The root counts only when nothing beneath it matches: that makes the rules of a list's fields work on its items.
Elements ElementsSingle::select(xmlNode* root) const
{
    if (m_kind == Kind::Children)
        return childElements(root);
    Elements found;
    if (m_kind == Kind::Text)
        addLeavesWithText(root, m_name.trimmed().toStdString(), found);
    if (m_query)
        found = m_query->select(root);
    if (!found.empty())
        return found;
    // For several classes this answer is final, even when it is empty; the root is then not looked
    // at.
    if (m_firstClass)
        return m_firstClass->select(root);
    if ((m_kind == Kind::Class && classAttribute(root).contains(m_name)) || (m_kind == Kind::Tag && isTag(root, m_name)))
        return {root};
    if (m_query)
        noteUnreadable(*m_query, selector);
    return found;
}

// In the order written, each once.
std::vector<int> ElementsSingle::positionsAmong(int count) const
{
    std::vector<int> positions;
    std::vector<bool> isListed(size_t(count), false);
    // Every position passes through here: one outside the list or already listed is passed over,
    // so getElementsSingle may index with the result.
    const auto add = [&](int position) {
        if (position < 0 || position >= count || isListed[size_t(position)])
            return;
        isListed[size_t(position)] = true;
        positions.push_back(position);
    };
    // Unlike the ends of a range, a single index isn't clamped: among 5 elements -1 becomes 4, but
    // -7 becomes -2 and is dropped.
    const auto addIndex = [&](int index) { add(index < 0 ? count + index : index); };
    const auto addRange = [&](const Range& range) {
        const int start = resolveStart(range.start, count);
        const int end = resolveEnd(range.end, count);
        if (start == end || range.step >= count) {
            add(start);
            return;
        }
        const int step = normalStep(range.step, count);
        // Both ends are included, and a start behind the end runs backwards.
        if (start < end) {
            for (int position = start; position <= end; position += step)
                add(position);
        } else {
            for (int position = start; position >= end; position -= step)
                add(position);
        }
    };

    for (const auto& item : bracketItems) {
        if (const int* index = std::get_if<int>(&item))
            addIndex(*index);
        else
            addRange(std::get<Range>(item));
    }
    if (bracketItems.empty())
        std::for_each(dotIndexes.begin(), dotIndexes.end(), addIndex);
    return positions;
}

void ElementsSingle::findIndexSet(const QString& step)
{
    const QString text = step.trimmed();
    if (text.endsWith(u']') ? findBracketedSet(text) : findDottedSet(text)) {
        // Both were collected from the end; positionsAmong needs them in the order written.
        std::reverse(bracketItems.begin(), bracketItems.end());
        std::reverse(dotIndexes.begin(), dotIndexes.end());
        return;
    }
    // A step without a position set is a selector as a whole. The search may have failed halfway,
    // so the mode and lists it touched are set back.
    indexMode = u' ';
    selector = text;
    bracketItems.clear();
    dotIndexes.clear();
}

// [1,3,5], [-1], [!0,1], [2:], [:3], [1:9:2]
bool ElementsSingle::findBracketedSet(const QString& text)
{
    BackwardNumber collector;
    std::vector<std::optional<int>> pending;
    // Starts before the closing bracket. A number is only complete when the sign on its left turns
    // up, so each sign handles the number behind it.
    for (qsizetype at = text.size() - 2; at >= 0; --at) {
        if (text[at] == u' ' || collector.add(text[at]))
            continue;
        const std::optional<int> number = collector.take();
        if (text[at] == u':') {
            pending.push_back(number);
            continue;
        }
        if (!pending.empty()) {
            // `pending` holds what stood behind the colons, last first: for `[1:9:2]` it is 2,
            // then 9, and `number` is the start 1. With one colon its only entry is the end.
            const int step = pending.size() == 2 ? pending.front().value_or(1) : 1;
            bracketItems.push_back(Range {.start = number, .end = pending.back(), .step = step});
            pending.clear();
        } else if (number) {
            bracketItems.push_back(*number);
        } else {
            // No number where one is due, as in `a[href]`: the bracket belongs to the selector.
            return false;
        }
        if (text[at] == u'!') {
            indexMode = u'!';
            do
                --at;
            while (at >= 0 && text[at] == u' ');
            if (at < 0)
                return false;
        }
        if (text[at] == u'[') {
            selector = text.first(at);
            return true;
        }
        if (text[at] != u',')
            return false;
    }
    return false;
}

// .0, .-1, !0, .0:2:4
bool ElementsSingle::findDottedSet(const QString& text)
{
    BackwardNumber collector;
    for (qsizetype at = text.size() - 1; at >= 0; --at) {
        const QChar c = text[at];
        if (c == u' ' || collector.add(c))
            continue;
        if (c != u'!' && c != u'.' && c != u':')
            return false;
        // A missing number counts as 0: `.:2` lists 0 and 2. A colon only separates single
        // positions here, it makes no range.
        dotIndexes.push_back(collector.take().value_or(0));
        if (c == u':')
            continue;
        indexMode = c;
        selector = text.first(at);
        return true;
    }
    return false;
}

}

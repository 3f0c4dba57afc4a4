/*
 * Tests the elements of a libxml2 tree against a parsed selector. Selecting walks the elements
 * beneath a root in document order and puts each to one Query, which reads a complex selector from
 * its last compound to its first, moving to ancestors and earlier siblings as the combinators ask.
 * The Query borrows the list and the nodes and remembers places among siblings by address, so
 * neither may change while it lives. A text that didn't parse leaves its state behind, and
 * selecting with it gives nothing.
 */
#include "rules/css_selector.h"

#include "rules/css_parser.h"
#include "rules/rule_limits.h"
#include "rules/rule_memo.h"

#include <libxml/tree.h>

#include <cstring>
#include <map>
#include <string_view>
#include <tuple>

namespace reader {

namespace {

using Compound = CssSelector::Compound;
using Complex = CssSelector::Complex;
using Combinator = CssSelector::Combinator;
using Pseudo = CssSelector::Pseudo;

const char* chars(const xmlChar* text) { return reinterpret_cast<const char*>(text); }

bool isElement(const xmlNode* node) { return node->type == XML_ELEMENT_NODE; }

// Null for the topmost element too, as its parent is the document and no element.
const xmlNode* parentElement(const xmlNode* node) { return node->parent && isElement(node->parent) ? node->parent : nullptr; }

const xmlNode* previousElement(const xmlNode* node)
{
    do
        node = node->prev;
    while (node && !isElement(node));
    return node;
}

const xmlNode* nextElement(const xmlNode* node)
{
    do
        node = node->next;
    while (node && !isElement(node));
    return node;
}

// The next element in document order beneath the root.
xmlNode* nextBeneath(xmlNode* node, const xmlNode* root)
{
    // Goes down first, then to the next sibling, and climbs when there is none. The node must be
    // the root or lie beneath it, or the climb would run past the top of the tree. A root that is
    // no element has nothing visited beneath it.
    do {
        if (isElement(node) && node->children) {
            node = node->children;
        } else {
            // The root is compared before its siblings are looked at, so the walk can't leave
            // through them.
            while (node != root && !node->next)
                node = node->parent;
            if (node == root)
                return nullptr;
            node = node->next;
        }
    } while (!isElement(node));
    return node;
}

// Null when the element doesn't have the attribute.
const char* attributeOf(const xmlNode* element, const char* name)
{
    for (const auto* attribute = element->properties; attribute; attribute = attribute->next) {
        // An attribute without a value gives "", which keeps it apart from a missing one. The text
        // belongs to the tree.
        if (std::strcmp(chars(attribute->name), name) == 0)
            return attribute->children && attribute->children->content ? chars(attribute->children->content) : "";
    }
    return nullptr;
}

bool isBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// Finds whole words only: in "btn-big btn" the "btn" at 0 is followed by "-", so the search goes
// on and accepts the one at 8. An empty word is never found.
bool hasWord(std::string_view words, std::string_view word)
{
    for (size_t at = words.find(word); at != std::string_view::npos; at = words.find(word, at + 1)) {
        const size_t end = at + word.size();
        if ((at == 0 || isBlank(words[at - 1])) && (end == words.size() || isBlank(words[end])))
            return !word.empty();
    }
    return false;
}

bool isTag(const xmlNode* element, const std::string& tag)
{
    // Only elements of SVG have capitals, and none begins with one.
    const char* name = chars(element->name);
    // The parser has put the tag in small letters, so "linearGradient" needs the comparison
    // without case. The first letters are compared beforehand to spare most calls.
    return name[0] == tag[0] && (tag == name || qstricmp(name, tag.c_str()) == 0);
}

bool matchesAttribute(const xmlNode* element, const CssSelector::Attribute& attribute)
{
    const char* found = attributeOf(element, attribute.name.c_str());
    // Without a match character, as in "[href]", it is enough that the attribute is there.
    if (!found || !attribute.match)
        return found;
    // Has to live as long as the view in value, which may point into it.
    std::string folded;
    std::string wanted = attribute.value;
    std::string_view value = found;
    if (attribute.ignoreCase) {
        folded = QByteArray(found).toLower().toStdString();
        wanted = QByteArray::fromStdString(wanted).toLower().toStdString();
        value = folded;
    }
    switch (attribute.match) {
    case '=':
        return value == wanted;
    case '~':
        return hasWord(value, wanted);
    case '|':
        // "en" accepts "en" and "en-US" but not "english".
        return value == wanted || value.starts_with(wanted + '-');
    case '^':
        // Any text begins with, ends with and contains the empty one, so an empty value is refused
        // in these three cases.
        return !wanted.empty() && value.starts_with(wanted);
    case '$':
        return !wanted.empty() && value.ends_with(wanted);
    // This is '*', as the parser lets no other character through.
    default:
        return !wanted.empty() && value.find(wanted) != std::string_view::npos;
    }
}

// One search through a page.
class Query {
public:
    Query(const CssSelector::List& list, const xmlNode* scope) : m_list(list), m_scope(scope) { }

    bool matches(const xmlNode* element) { return matchesAny(m_list, element); }

private:
    bool matchesAny(const CssSelector::List& list, const xmlNode* element)
    {
        return std::any_of(
            list.begin(), list.end(), [this, element](const auto& complex) { return matchesComplex(complex, element); });
    }

    bool matchesComplex(const Complex& complex, const xmlNode* element)
    {
        // The parser puts at least one compound into a selector, so the subtraction can't wrap
        // around.
        return matchesUpTo(complex, complex.compounds.size() - 1, element) == Result::Matches;
    }

    // What a failure means for the elements that would be tried next, so that "div div div div" doesn't try every
    // combination of ancestors.
    enum class Result { Matches, Fails, FailsForSiblings, FailsForAll };

    // Tests the element against the compound at last, then looks for a partner for the one before.
    // Fails lets the caller try its next candidate; FailsForSiblings says that earlier siblings
    // would fail as well, though an ancestor may still do; FailsForAll says that ancestors would
    // fail too.
    Result matchesUpTo(const Complex& complex, size_t last, const xmlNode* element)
    {
        const Compound& compound = complex.compounds[last];
        if (!matchesCompound(compound, element))
            return Result::Fails;
        // The combinator of the first compound joins it to nothing and isn't looked at.
        if (last == 0)
            return Result::Matches;
        switch (compound.combinator) {
        case Combinator::Descendant:
            while ((element = parentElement(element))) {
                // Both lesser failures go on to the next ancestor. Take "section div p" and a p in
                // three nested divs with no section above: the innermost div climbs to the top in
                // vain and gives FailsForAll, so the two outer divs aren't tried.
                const Result result = matchesUpTo(complex, last - 1, element);
                if (result == Result::Matches || result == Result::FailsForAll)
                    return result;
            }
            return Result::FailsForAll;
        case Combinator::Child: {
            const xmlNode* parent = parentElement(element);
            const Result result = parent ? matchesUpTo(complex, last - 1, parent) : Result::FailsForAll;
            // Siblings share the parent, so a parent that fails does so for them as well.
            return result == Result::Matches || result == Result::FailsForAll ? result : Result::FailsForSiblings;
        }
        case Combinator::NextSibling: {
            const xmlNode* previous = previousElement(element);
            return previous ? matchesUpTo(complex, last - 1, previous) : Result::FailsForSiblings;
        }
        case Combinator::LaterSibling:
            while ((element = previousElement(element))) {
                const Result result = matchesUpTo(complex, last - 1, element);
                // Only a plain failure leaves hope for a sibling further back.
                if (result != Result::Fails)
                    return result;
            }
            return Result::FailsForSiblings;
        }
        return Result::Fails;
    }

    bool matchesCompound(const Compound& compound, const xmlNode* element)
    {
        // Counts the work by the number of tests the compound asks for, before any is made.
        RuleLimits::step(1 + compound.classes.size() + compound.ids.size() + compound.attributes.size());
        if (!compound.tag.empty() && !isTag(element, compound.tag))
            return false;
        if (!compound.classes.empty()) {
            const char* classes = attributeOf(element, "class");
            if (!classes)
                return false;
            for (const auto& name : compound.classes) {
                if (!hasWord(classes, name))
                    return false;
            }
        }
        for (const auto& id : compound.ids) {
            const char* found = attributeOf(element, "id");
            if (!found || id != found)
                return false;
        }
        // Pseudo-classes come last because ":has", ":not" and the nth kinds may start whole
        // searches of their own.
        return std::all_of(compound.attributes.begin(), compound.attributes.end(), [element](const auto& attribute) {
            return matchesAttribute(element, attribute);
        }) && std::all_of(compound.pseudos.begin(), compound.pseudos.end(), [this, element](const auto& pseudo) {
            return matchesPseudo(pseudo, element);
        });
    }

    bool matchesPseudo(const Pseudo& pseudo, const xmlNode* element)
    {
        switch (pseudo.kind) {
        case Pseudo::Never:
            return false;
        case Pseudo::Root:
            // An element is the root when no element is above it, whatever root the search began
            // with.
            return !parentElement(element);
        case Pseudo::Scope:
            // When selecting, this is the root of the search. The walk doesn't visit it, but it
            // can be met as an ancestor, so "> a" finds its direct children.
            return element == m_scope;
        case Pseudo::Empty:
            for (const auto* node = element->children; node; node = node->next) {
                // Text counts as content even if it is just blanks; comments don't.
                if (node->type != XML_COMMENT_NODE)
                    return false;
            }
            return true;
        case Pseudo::Link:
            return attributeOf(element, "href");
        case Pseudo::Checked:
            return attributeOf(element, "checked") || attributeOf(element, "selected");
        case Pseudo::Disabled:
            return attributeOf(element, "disabled");
        case Pseudo::Enabled:
            return !attributeOf(element, "disabled");
        case Pseudo::Nth:
            return matchesNth(pseudo, element);
        case Pseudo::Not:
            return !matchesAny(*pseudo.arguments, element);
        case Pseudo::Is:
            return matchesAny(*pseudo.arguments, element);
        case Pseudo::Has:
            return hasRelative(*pseudo.arguments, element);
        }
        return false;
    }

    static bool hasRelative(const CssSelector::List& list, const xmlNode* element)
    {
        // Inside ":has" the scope is the element that is asked, so it needs a Query of its own,
        // with its own places.
        Query query(list, element);
        return std::any_of(list.begin(), list.end(), [&query, element](const Complex& complex) {
            // The first real combinator tells where matches can lie. For "+" and "~" these are the
            // later siblings and what is beneath them: in ":has(+ p b)" the b is inside the next
            // sibling. Whether the "+" really holds is left to matchesComplex.
            const Combinator first = complex.compounds[1].combinator;
            if (first == Combinator::Descendant || first == Combinator::Child)
                return query.matchesBeneath(complex, element);
            for (const auto* sibling = nextElement(element); sibling; sibling = nextElement(sibling)) {
                if (query.matchesComplex(complex, sibling) || query.matchesBeneath(complex, sibling))
                    return true;
            }
            return false;
        });
    }

    bool matchesBeneath(const Complex& complex, const xmlNode* root)
    {
        // The cast only suits the signature of nextBeneath; nothing is changed. The root itself
        // isn't tested.
        for (auto* node = nextBeneath(const_cast<xmlNode*>(root), root); node; node = nextBeneath(node, root)) {
            if (matchesComplex(complex, node))
                return true;
        }
        return false;
    }

    bool matchesNth(const Pseudo& pseudo, const xmlNode* element)
    {
        const int position = pseudo.fromEnd ? placeOf<nextElement>(element, pseudo) : placeOf<previousElement>(element, pseudo);
        const int distance = position - pseudo.offset;
        // Asks whether position = factor * n + offset has an n of 0 or more. With "-n+3", place 2
        // gives -1 / -1 = 1 and matches, while place 4 gives 1 / -1 = -1 and doesn't. Factor 0 is
        // handled apart, as it can't divide.
        return pseudo.factor == 0 ? distance == 0 : distance % pseudo.factor == 0 && distance / pseudo.factor >= 0;
    }

    // The element's place among its siblings, from 1. Counting starts at the sibling that was asked last, so that a long
    // list isn't counted anew for each of its items.
    template <const xmlNode* (*towardsEdge)(const xmlNode*)> int placeOf(const xmlNode* element, const Pseudo& pseudo)
    {
        const std::string_view tag = pseudo.ofType ? chars(element->name) : "";
        // Each pseudo-class has its own entry for a parent, and with "of-type" one for each tag. A
        // new entry has a null element, which no sibling equals.
        auto& known = m_places[{element->parent, &pseudo, tag}];
        if (towardsEdge == nextElement && known.element) {
            // The walk through the page comes from the other edge.
            int passed = 0;
            for (const auto* node = element; node; node = previousElement(node)) {
                RuleLimits::step();
                // Places from the end fall as the walk goes on: if the first of five is known with
                // 5, the second has passed one element, itself, and gets 4.
                if (node == known.element)
                    return (known = {element, known.place - passed}).place;
                passed += !pseudo.ofType || tag == chars(node->name);
            }
        }
        int place = 1;
        for (const auto* node = towardsEdge(element); node; node = towardsEdge(node)) {
            // The known place already counts that sibling and everything beyond it, so the count
            // can stop: the third item meets the second, known as 2, and gets 1 + 2.
            if (node == known.element) {
                place += known.place;
                break;
            }
            place += !pseudo.ofType || tag == chars(node->name);
        }
        known = {element, place};
        RuleLimits::step(size_t(place));
        return place;
    }

    struct Place {
        const xmlNode* element = nullptr;
        int place = 0;
    };

    const CssSelector::List& m_list;
    const xmlNode* m_scope;
    // The keys hold addresses and a view of the tag name in the tree, not copies.
    std::map<std::tuple<const xmlNode*, const Pseudo*, std::string_view>, Place> m_places;
};

}

CssSelector::CssSelector(const QString& text)
{
    // Needs a name of its own, because the parser keeps just a view of it.
    const std::string utf8 = text.toStdString();
    try {
        m_list = CssParser(utf8).parse();
    } catch (State state) {
        // The assignment didn't take place then, so the list stays as it was initialised and the
        // state tells why.
        m_state = state;
    }
}

std::shared_ptr<const CssSelector> CssSelector::of(const QString& text)
{
    // One memo for each thread needs no lock; two threads that ask for the same text hold
    // different objects.
    thread_local RuleMemo<std::shared_ptr<const CssSelector>> memo;
    return memo.get(text, [&text] { return std::make_shared<const CssSelector>(text); });
}

Elements CssSelector::select(_xmlNode* root) const
{
    Elements result;
    if (m_state != State::Valid)
        return result;
    Query query(m_list, root);
    // The root itself can't be in the result. Only the candidates are bound to lie beneath it: the
    // ancestors they are tested with may be above, so "body p" works from a root inside the body.
    for (auto* node = nextBeneath(root, root); node; node = nextBeneath(node, root)) {
        if (query.matches(node))
            result.push_back(node);
    }
    return result;
}

}

// Writes a tree as HTML5 text.
#include "base/html.h"

#include <libxml/tree.h>

#include <cstring>
#include <string>
#include <string_view>

namespace reader {

namespace {

// An absent name or content is null in the tree, and a string_view can't be made from null, so it
// becomes empty text. The view copies nothing and is good only while the tree lives.
std::string_view view(const xmlChar* text)
{
    return text ? std::string_view(reinterpret_cast<const char*>(text)) : std::string_view();
}

template <size_t N> bool isOneOf(std::string_view name, const std::string_view (&names)[N])
{
    return std::find(std::begin(names), std::end(names), name) != std::end(names);
}

bool isVoid(std::string_view tag)
{
    static constexpr std::string_view tags[] = {"br", "img", "input", "meta", "link", "hr", "area", "base", "col", "embed",
        "source", "track", "wbr", "basefont", "bgsound", "frame", "keygen", "param"};
    return isOneOf(tag, tags);
}

// The parser decodes no references inside these, so none may be written.
bool isRaw(std::string_view tag)
{
    static constexpr std::string_view tags[] = {"script", "style", "xmp", "iframe", "noembed", "noframes", "plaintext"};
    return isOneOf(tag, tags);
}

// The reference that must stand for the character at `at`, and how many bytes it takes; empty when it may stay.
std::pair<std::string_view, size_t> referenceFor(std::string_view text, size_t at, bool attribute)
{
    switch (text[at]) {
    case '&':
        return {"&amp;", 1};
    case '<':
        return {"&lt;", 1};
    case '>':
        return {"&gt;", 1};
    // A quote could end an attribute's value too early; in plain text it does no harm and stays.
    case '"':
        return attribute ? std::pair {std::string_view("&quot;"), size_t(1)} : std::pair {std::string_view(), size_t(0)};
    case '\xC2':
        return text.substr(at, 2) == "\xC2\xA0" ? std::pair {std::string_view("&nbsp;"), size_t(2)}
                                                : std::pair {std::string_view(), size_t(0)};
    default:
        return {};
    }
}

void appendEscaped(std::string& out, std::string_view text, bool attribute)
{
    // What lies before `from` is written already; the bytes between `from` and `at` wait to be
    // copied in one piece. For "a&b" the loop writes "a" and "&amp;" when `at` is 1 and sets
    // `from` to 2, and the last line adds "b".
    size_t from = 0;
    for (size_t at = 0; at < text.size();) {
        const auto [reference, length] = referenceFor(text, at, attribute);
        if (reference.empty()) {
            ++at;
            continue;
        }
        out += text.substr(from, at - from);
        out += reference;
        at += length;
        from = at;
    }
    out += text.substr(from);
}

void appendStartTag(std::string& out, const xmlNode* element)
{
    out += '<';
    out += view(element->name);
    for (const auto* attribute = element->properties; attribute; attribute = attribute->next) {
        out += ' ';
        out += view(attribute->name);
        out += "=\"";
        // The parser's tree gives an attribute one text node with its whole value, so the first
        // child is enough. Without a child the value is written as empty quotes.
        if (attribute->children)
            appendEscaped(out, view(attribute->children->content), true);
        out += '"';
    }
    out += '>';
}

void appendEndTag(std::string& out, const xmlNode* element)
{
    out += "</";
    out += view(element->name);
    out += '>';
}

void appendLeaf(std::string& out, const xmlNode* node)
{
    if (node->type == XML_COMMENT_NODE) {
        out += "<!--";
        out += view(node->content);
        out += "-->";
    } else if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) {
        // The parent decides about escaping, so a text node that outerHtml writes alone is still
        // treated as part of the script or style around it.
        if (node->parent && isRaw(view(node->parent->name)))
            out += view(node->content);
        else
            appendEscaped(out, view(node->content), false);
    }
}

// Walks without recursion: a page may be nested some thousand deep, and a pool thread's stack is small.
void appendChildren(std::string& out, const xmlNode* root)
{
    const auto* node = root->children;
    while (node) {
        if (node->type == XML_ELEMENT_NODE) {
            appendStartTag(out, node);
            if (node->children) {
                node = node->children;
                continue;
            }
            if (!isVoid(view(node->name)))
                appendEndTag(out, node);
        } else {
            appendLeaf(out, node);
        }
        // A node without a next sibling ends its parent, so each parent left on the way up gets
        // its end tag here. For a text in b in p in root, that writes the end of b, then of p, and
        // stops on reaching root, whose own tags are left to the caller. This needs correct parent
        // links all the way up.
        while (!node->next) {
            node = node->parent;
            if (node == root)
                return;
            appendEndTag(out, node);
        }
        node = node->next;
    }
}

}

QString HtmlNode::innerHtml() const
{
    if (!isElement())
        return {};
    std::string out;
    appendChildren(out, m_node);
    return QString::fromStdString(out);
}

QString HtmlNode::outerHtml() const
{
    if (!m_node)
        return {};
    std::string out;
    if (isElement()) {
        appendStartTag(out, m_node);
        appendChildren(out, m_node);
        if (!isVoid(view(m_node->name)))
            appendEndTag(out, m_node);
    } else {
        appendLeaf(out, m_node);
    }
    return QString::fromStdString(out);
}

QString escapeHtml(const QString& text, bool attribute)
{
    auto result = text;
    // The ampersand must be replaced first, or the one in a freshly written "&lt;" would be
    // escaped again, to "&amp;lt;". The characters are the same that referenceFor handles.
    result.replace(u'&', u"&amp;"_qs).replace(u'<', u"&lt;"_qs).replace(u'>', u"&gt;"_qs).replace(QChar::Nbsp, u"&nbsp;"_qs);
    if (attribute)
        result.replace(u'"', u"&quot;"_qs);
    return result;
}

}

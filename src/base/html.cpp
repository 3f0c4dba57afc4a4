/*
 * Reads libxml2's tree through HtmlNode, which pairs a node with the page that owns it and passes
 * that page on to the nodes it returns. A null node, or one of the wrong kind, gives a null or
 * empty answer, so that calls can be chained without tests. text() and next() walk with
 * nextBeneath, which needs no recursion, so deep pages don't use up the stack.
 */
#include "base/html.h"

#include <QVarLengthArray>

#include <libxml/tree.h>

#include <cstring>

namespace reader {

namespace {

bool isTextNode(const xmlNode* node) { return node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE; }

bool isElementNode(const xmlNode* node) { return node->type == XML_ELEMENT_NODE; }

QString fromXml(const xmlChar* text) { return QString::fromUtf8(reinterpret_cast<const char*>(text)); }

// The next node in document order beneath `root`; beneath includes neither `root` nor its siblings.
xmlNode* nextBeneath(const xmlNode* node, const xmlNode* root)
{
    // Attributes have their value as child text, which is how text() reads an attribute that XPath
    // found.
    if ((isElementNode(node) || node->type == XML_ATTRIBUTE_NODE) && node->children)
        return node->children;
    // Climbs until a node has a sibling. Reaching `root` ends the walk before its own siblings are
    // looked at, also when `root` has no children.
    while (node && node != root) {
        if (node->next)
            return node->next;
        node = node->parent;
    }
    return nullptr;
}

// Collects pieces of UTF-8 so that they are converted once.
class TextBuffer {
public:
    void add(const xmlNode* text)
    {
        const auto* content = reinterpret_cast<const char*>(text->content);
        m_bytes.append(content, qsizetype(std::strlen(content)));
    }
    QString toString() const { return QString::fromUtf8(m_bytes.constData(), m_bytes.size()); }

private:
    // Up to 1024 bytes stay on the stack; longer texts move to the heap.
    QVarLengthArray<char, 1024> m_bytes;
};

const xmlAttr* findAttribute(const xmlNode* node, const QString& name)
{
    // libxml2's attribute nodes share just their first fields with elements and have no
    // `properties`, so the kind is tested before that is read.
    if (!node || !isElementNode(node))
        return nullptr;
    const auto wanted = name.toUtf8();
    const auto* attribute = node->properties;
    while (attribute && wanted != reinterpret_cast<const char*>(attribute->name))
        attribute = attribute->next;
    return attribute;
}

QString valueOf(const xmlAttr* attribute)
{
    // An attribute without a value gives an empty string that isn't null; attribute() gives a null
    // one when there is no such attribute.
    return attribute->children ? fromXml(attribute->children->content) : QString(u""_qs);
}

}

bool HtmlNode::isElement() const { return m_node && isElementNode(m_node); }

bool HtmlNode::isText() const { return m_node && isTextNode(m_node); }

bool HtmlNode::isComment() const { return m_node && m_node->type == XML_COMMENT_NODE; }

QString HtmlNode::tag() const { return isElement() ? fromXml(m_node->name) : QString(); }

QString HtmlNode::attribute(const QString& name) const
{
    const auto* attribute = findAttribute(m_node, name);
    return attribute ? valueOf(attribute) : QString();
}

bool HtmlNode::hasAttribute(const QString& name) const { return findAttribute(m_node, name) != nullptr; }

QString HtmlNode::text() const
{
    if (!m_node)
        return {};
    if (isText() || isComment())
        return fromXml(m_node->content);
    TextBuffer buffer;
    // Comments beneath give nothing, though a comment that is asked directly gives its own text.
    for (const auto* node = nextBeneath(m_node, m_node); node; node = nextBeneath(node, m_node))
        if (isTextNode(node))
            buffer.add(node);
    return buffer.toString();
}

HtmlNode HtmlNode::parent() const
{
    auto* parent = m_node ? m_node->parent : nullptr;
    // Above the "html" element stands the document, which is no element: the climb ends there with
    // a null node.
    return parent && isElementNode(parent) ? HtmlNode(m_page, parent) : HtmlNode();
}

HtmlNode HtmlNode::firstChild() const
{
    return isElement() && m_node->children ? HtmlNode(m_page, m_node->children) : HtmlNode();
}

HtmlNode HtmlNode::nextSibling() const { return m_node && m_node->next ? HtmlNode(m_page, m_node->next) : HtmlNode(); }

HtmlNode HtmlNode::previousElement() const
{
    auto* node = m_node ? m_node->prev : nullptr;
    while (node && !isElementNode(node))
        node = node->prev;
    return node ? HtmlNode(m_page, node) : HtmlNode();
}

QList<HtmlNode> HtmlNode::children() const
{
    QList<HtmlNode> result;
    if (isElement())
        for (auto* node = m_node->children; node; node = node->next)
            if (isElementNode(node))
                result.emplaceBack(m_page, node);
    return result;
}

HtmlNode HtmlNode::next(const HtmlNode& root) const
{
    auto* node = m_node ? nextBeneath(m_node, root.m_node) : nullptr;
    return node ? HtmlNode(m_page, node) : HtmlNode();
}

}

/*
 * Copies parts of parsed HTML pages into a new libxml tree, leaving out "<% %>" code, the content
 * of scripts and comments beside elements. A Builder makes the nodes in the arena of an XmlPage
 * and links them by hand; names and unchanged texts still point into the original pages. The
 * HtmlNode that comes out shares ownership of the XmlPage, and so keeps the arena and the
 * originals alive after the Builder is gone.
 */
#include "rules/xml_tree.h"

#include "base/html_arena.h"
#include "base/regex.h"

#include <libxml/parserInternals.h>
#include <libxml/tree.h>

#include <cstring>

namespace reader {

namespace {

const char* chars(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }
const xmlChar* xmlChars(const char* text) { return reinterpret_cast<const xmlChar*>(text); }

bool isElement(const xmlNode* node) { return node->type == XML_ELEMENT_NODE; }

const Regex& codeExp()
{
    // Greedy, from the first "<%" to the last "%>": "a<%x%>b<%y%>c" leaves "ac".
    static const Regex regex(u"<%.*%>"_qs);
    return regex;
}

// The byte search comes first, so that texts without "<%" needn't be converted.
bool hasCode(const char* text) { return std::strstr(text, "<%") && codeExp().hasMatch(QString::fromUtf8(text)); }

// Names and texts that stay as they are belong to the original page, which is kept alive.
struct XmlPage {
    HtmlArena memory;
    xmlDoc document = {};
    QList<std::shared_ptr<xmlDoc>> originals;
};

class Builder {
public:
    Builder()
    {
        auto& document = m_page->document;
        document.type = XML_DOCUMENT_NODE;
        document.doc = &document;
        document.charset = XML_CHAR_ENCODING_UTF8;
    }

    // xmlDoc begins with the same members as xmlNode, up to `doc`, so the document can be a parent
    // in append() like an element.
    xmlNode* document() { return reinterpret_cast<xmlNode*>(&m_page->document); }

    HtmlNode finish(const HtmlNode& original, xmlNode* node)
    {
        m_page->originals += original.page();
        // The pointer leads to the document but counts as an owner of the whole XmlPage.
        return {std::shared_ptr<xmlDoc>(m_page, &m_page->document), node};
    }
    void keep(const HtmlNode& original) { m_page->originals += original.page(); }

    // The name isn't copied: it has to be a literal or belong to a page that is kept.
    xmlNode* addElement(const xmlChar* name, xmlNode* parent)
    {
        auto* node = make<xmlNode>(XML_ELEMENT_NODE);
        node->name = name;
        append(node, parent);
        return node;
    }

    void addText(const xmlChar* text, xmlNode* parent, xmlElementType type = XML_TEXT_NODE)
    {
        append(makeText(text, type), parent);
    }

    // The element with all beneath it.
    void addCopy(const xmlNode* root, xmlNode* parent)
    {
        // Walks without recursion, so deep nesting takes no stack. `parent` is the copy of the
        // parent of `source`, and both go down and up together. Both callers pass an element as
        // root.
        const xmlNode* source = root;
        for (;;) {
            if (isElement(source)) {
                auto* copy = addElement(source->name, parent);
                addAttributes(source, copy);
                if (!hasChildElements(source)) {
                    addLeafContent(source, copy);
                } else {
                    source = source->children;
                    parent = copy;
                    // The first child hasn't been copied yet, so the step to the next sibling is
                    // skipped.
                    continue;
                }
            } else if (source->type == XML_TEXT_NODE) {
                source = addJoinedText(source, parent);
            }
            // Climbs from the last child until there is a sibling or the root is reached.
            while (source != root && !source->next) {
                source = source->parent;
                parent = parent->parent;
            }
            // Has to come before the step to `next`, or the root's own siblings would be copied
            // too.
            if (source == root)
                return;
            source = source->next;
        }
    }

private:
    template <typename T> T* make(xmlElementType type)
    {
        // The arena holds the nodes, so libxml's own functions for freeing them must not be used
        // on this tree.
        auto* node = new (m_page->memory.allocate(sizeof(T))) T {};
        node->type = type;
        node->doc = &m_page->document;
        // Numbers rise in document order, because an element is made before its attributes and
        // these before its content. Nodes made in another order would break that.
        node->_private = reinterpret_cast<void*>(++m_count);
        return node;
    }

    static void append(xmlNode* node, xmlNode* parent)
    {
        node->parent = parent;
        // `last` is read here and in the next line, so it may change only after both.
        node->prev = parent->last;
        (parent->last ? parent->last->next : parent->children) = node;
        parent->last = node;
    }

    xmlNode* makeText(const xmlChar* text, xmlElementType type)
    {
        auto* node = make<xmlNode>(type);
        node->name = type == XML_COMMENT_NODE ? xmlStringComment : xmlStringText;
        // The cast only suits libxml's type. The text may belong to the original page and must not
        // be written to.
        node->content = const_cast<xmlChar*>(text);
        return node;
    }

    // Comments beside elements are left out, and the texts around them are one. Gives the last node of the run.
    const xmlNode* addJoinedText(const xmlNode* first, xmlNode* parent)
    {
        // A text with no comment behind it needs no joining, and without code it shares the
        // original's string.
        if (!first->next || isElement(first->next)) {
            addText(withoutCode(first->content), parent);
            return first;
        }
        std::string joined;
        const xmlNode* last = first;
        // "a<!--x-->b" becomes the one text "ab". The run ends before the next element, and the
        // caller goes on from its last node, even if that is a comment.
        for (const auto* node = first; node && !isElement(node); node = node->next) {
            if (node->type == XML_TEXT_NODE)
                joined += chars(withoutCode(node->content));
            last = node;
        }
        addText(xmlChars(m_page->memory.copy(joined)), parent);
        return last;
    }

    static bool hasChildElements(const xmlNode* element)
    {
        for (const auto* child = element->children; child; child = child->next) {
            if (isElement(child))
                return true;
        }
        return false;
    }

    void addAttributes(const xmlNode* source, xmlNode* element)
    {
        // Attributes hang on `properties` and not on `children`, so append() can't link them.
        xmlAttr* last = nullptr;
        for (const auto* attribute = source->properties; attribute; attribute = attribute->next) {
            // An attribute without a value gets an empty text, so each copy has a child to read.
            const xmlChar* value = attribute->children ? attribute->children->content : xmlChars("");
            // Leaves out attributes such as [title]="x" and href="<%=url%>" altogether.
            if (attribute->name[0] == '[' || hasCode(chars(value)))
                continue;
            auto* copy = make<xmlAttr>(XML_ATTRIBUTE_NODE);
            copy->name = attribute->name;
            copy->parent = element;
            copy->children = copy->last = makeText(value, XML_TEXT_NODE);
            copy->children->parent = reinterpret_cast<xmlNode*>(copy);
            copy->prev = last;
            (last ? last->next : element->properties) = copy;
            last = copy;
        }
    }

    // An element without child elements keeps its comments, and loses everything when there is code in it.
    void addLeafContent(const xmlNode* source, xmlNode* element)
    {
        // The script element itself stays, with its attributes.
        if (std::strcmp(chars(source->name), "script") == 0)
            return;
        // All children are looked at before any is added; otherwise the texts before the code
        // would already be in the tree.
        for (const auto* child = source->children; child; child = child->next) {
            if (hasCode(chars(child->content)))
                return;
        }
        // Whatever isn't a comment becomes plain text, CDATA too.
        for (const auto* child = source->children; child; child = child->next)
            addText(child->content, element, child->type == XML_COMMENT_NODE ? XML_COMMENT_NODE : XML_TEXT_NODE);
    }

    const xmlChar* withoutCode(const xmlChar* text)
    {
        if (!hasCode(chars(text)))
            return text;
        // The new string goes into the arena, since the node only points to it. A text that is
        // nothing but code leaves an empty text node.
        return xmlChars(m_page->memory.copy(codeExp().replace(QString::fromUtf8(chars(text)), QString()).toStdString()));
    }

    std::shared_ptr<XmlPage> m_page = std::make_shared<XmlPage>();
    size_t m_count = 0;
};

}

HtmlNode XmlTree::fromHtml(const HtmlNode& element)
{
    Builder builder;
    const QString tag = element.tag();
    if (tag == u"html"_qs) {
        builder.addCopy(element.raw(), builder.document());
        return builder.finish(element, builder.document()->children);
    }
    // Other elements get a frame: a div comes out as html with an empty head and a body around the
    // div. The node returned is html, not the div.
    auto* const html = builder.addElement(xmlChars("html"), builder.document());
    if (tag == u"head"_qs)
        builder.addCopy(element.raw(), html);
    else
        builder.addElement(xmlChars("head"), html);
    if (tag == u"body"_qs)
        builder.addCopy(element.raw(), html);
    else
        builder.addCopy(element.raw(), builder.addElement(xmlChars("body"), html));
    return builder.finish(element, html);
}

HtmlNode XmlTree::fromNodes(const QList<HtmlNode>& nodes)
{
    Builder builder;
    // May come before the nodes are added, since it points to the document that they are put into.
    // For an empty list that document has no children.
    HtmlNode result = builder.finish(nodes.value(0), builder.document());
    for (const HtmlNode& node : nodes) {
        // The nodes may come from different pages, and the copies point into each of them.
        builder.keep(node);
        // Elements are copied with all beneath them, and texts go in as they stand. Of other
        // nodes, such as attributes, the text of the first child is taken; without a child they
        // add nothing.
        if (node.isElement())
            builder.addCopy(node.raw(), builder.document());
        else if (node.isText())
            builder.addText(node.raw()->content, builder.document());
        else if (node.raw()->children)
            builder.addText(node.raw()->children->content, builder.document());
    }
    return result;
}

}

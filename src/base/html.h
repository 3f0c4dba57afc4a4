// The tree of a web page: gumbo parses, libxml2 holds the tree and answers XPath, so that one tree serves all syntaxes.
#pragma once

#include <QList>
#include <QString>

#include <memory>
#include <utility>

struct _xmlDoc;
struct _xmlNode;

namespace reader {

// One node of a page. Cheap to copy; each keeps its whole page alive. A null node has no parent, children or text.
// Pages are never changed: what needs another tree copies it. One thread at a time reads a page; any may free it.
class HtmlNode {
public:
    HtmlNode() = default;
    HtmlNode(std::shared_ptr<_xmlDoc> page, _xmlNode* node) : m_page(std::move(page)), m_node(node) { }

    explicit operator bool() const { return m_node != nullptr; }
    bool operator==(const HtmlNode& other) const { return m_node == other.m_node; }

    bool isElement() const;
    bool isText() const;
    bool isComment() const;

    // The tag in lower case (SVG's "foreignObject" and its like as they are); empty for what is no element.
    QString tag() const;
    QString attribute(const QString& name) const;
    bool hasAttribute(const QString& name) const;

    // All text nodes beneath in order, untrimmed, script and style included. Text and comments give their own, and so
    // does an attribute that XPath found.
    QString text() const;
    QString innerHtml() const;
    QString outerHtml() const;

    HtmlNode parent() const;
    HtmlNode firstChild() const;
    HtmlNode nextSibling() const;
    HtmlNode previousElement() const;
    // The child elements.
    QList<HtmlNode> children() const;
    // The next node in document order beneath `root`; null after the last.
    HtmlNode next(const HtmlNode& root) const;

    const std::shared_ptr<_xmlDoc>& page() const { return m_page; }
    _xmlNode* raw() const { return m_node; }

private:
    std::shared_ptr<_xmlDoc> m_page;
    _xmlNode* m_node = nullptr;
};

// Tags nested deeper than this are refused before parsing.
inline constexpr int kHtmlMaxDepth = 5000;

// The "html" element of the page that HTML5 makes of the text: it always has "head" and "body".
// Null when the text is nested too deeply, or takes the parser too much memory or time.
HtmlNode parseHtml(const QString& text);

// "&lt;" and the other 2,230 named references, and numbered ones, as their characters. "&copy=1" and "&section",
// which addresses hold, stay as they are.
QString unescapeHtml(const QString& text);
// "&", "<", ">", and U+00A0 as references, and in attributes the double quote.
QString escapeHtml(const QString& text, bool attribute = false);

}

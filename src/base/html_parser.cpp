// Turns text into the tree: gumbo parses, and its nodes are copied into libxml2's.
#include "base/deadline.h"
#include "base/html.h"
#include "base/html_arena.h"
#include "base/html_depth.h"

#include <gumbo.h>
#include <libxml/parser.h>
#include <libxml/parserInternals.h>
#include <libxml/tree.h>

#include <csetjmp>
#include <string>
#include <string_view>

namespace reader {

namespace {

// A page is never changed, so its nodes lie in one arena and are freed with it, at whatever depth.
struct Page {
    HtmlArena memory;
    xmlDoc document = {};
};

// Runs the parser within limits. It can't be told to stop, and its time and memory may grow far beyond the text
// (unclosed formatting tags are repeated in each paragraph), so the allocation that goes too far leaves it.
class Parser {
public:
    // The parsed tree, which lives as long as the parser; null when a limit was met.
    const GumboNode* parse(std::string_view text, GumboTag context)
    {
        m_left = std::min<size_t>(64'000'000 + 24 * text.size(), 600'000'000);
        m_deadline = Deadline(std::chrono::seconds(3 + text.size() / 1'000'000), true);
        auto options = kGumboDefaultOptions;
        options.allocator = allocate;
        options.deallocator = [](void*, void*) { };
        options.userdata = this;
        options.max_errors = 0;
        options.fragment_context = context;
        if (setjmp(m_limitMet))
            return nullptr;
        return gumbo_parse_with_options(&options, text.data(), text.size())->root;
    }

private:
    static void* allocate(void* self, size_t size)
    {
        auto& parser = *static_cast<Parser*>(self);
        if (size > parser.m_left || (++parser.m_deadline.steps % 1024 == 0 && parser.m_deadline.isOver()))
            std::longjmp(parser.m_limitMet, 1);
        parser.m_left -= size;
        return parser.m_memory.allocate(size);
    }

    HtmlArena m_memory;
    size_t m_left = 0;
    Deadline m_deadline;
    std::jmp_buf m_limitMet;
};

class TreeBuilder {
public:
    explicit TreeBuilder(Page& page) : m_page(page) { }

    // Copies the element with all beneath it; null when it is nested too deeply.
    xmlNode* build(const GumboNode* root)
    {
        auto* const top = makeElement(root, nullptr);
        struct Open {
            const GumboVector* children;
            unsigned next;
            xmlNode* element;
        };
        std::vector<Open> open = {{&root->v.element.children, 0, top}};
        while (!open.empty()) {
            auto& [children, next, element] = open.back();
            if (next == children->length) {
                open.pop_back();
                continue;
            }
            const auto* child = static_cast<const GumboNode*>(children->data[next]);
            if (isText(child)) {
                append(makeText(joinedText(*children, next), XML_TEXT_NODE), element);
                continue;
            }
            ++next;
            if (child->type == GUMBO_NODE_COMMENT) {
                append(makeText(child->v.text.text, XML_COMMENT_NODE), element);
                continue;
            }
            if (open.size() >= kHtmlMaxDepth)
                return nullptr;
            open.push_back({&child->v.element.children, 0, makeElement(child, element)});
        }
        return top;
    }

private:
    static bool isText(const GumboNode* node)
    {
        return node->type == GUMBO_NODE_TEXT || node->type == GUMBO_NODE_WHITESPACE || node->type == GUMBO_NODE_CDATA;
    }

    // Text that was moved out of a table, and character data, come as neighbouring nodes that are one text.
    // Moves `next` past them.
    std::string_view joinedText(const GumboVector& nodes, unsigned& next)
    {
        const auto at = [&](unsigned index) { return static_cast<const GumboNode*>(nodes.data[index]); };
        const std::string_view first = at(next++)->v.text.text;
        if (next == nodes.length || !isText(at(next)))
            return first;
        m_joined = first;
        for (; next < nodes.length && isText(at(next)); ++next)
            m_joined += at(next)->v.text.text;
        return m_joined;
    }

    template <typename T> T* make(xmlElementType type)
    {
        auto* node = new (m_page.memory.allocate(sizeof(T))) T {};
        node->type = type;
        node->doc = &m_page.document;
        return node;
    }

    const xmlChar* copy(std::string_view text) { return reinterpret_cast<const xmlChar*>(m_page.memory.copy(text)); }

    static void append(xmlNode* node, xmlNode* parent)
    {
        node->parent = parent;
        node->prev = parent->last;
        (parent->last ? parent->last->next : parent->children) = node;
        parent->last = node;
    }

    const xmlChar* tagOf(const GumboElement& element)
    {
        if (element.tag != GUMBO_TAG_UNKNOWN && element.tag_namespace != GUMBO_NAMESPACE_SVG)
            return reinterpret_cast<const xmlChar*>(gumbo_normalized_tagname(element.tag));
        auto name = element.original_tag;
        gumbo_tag_from_original_text(&name);
        if (element.tag_namespace == GUMBO_NAMESPACE_SVG)
            if (const auto* mixedCase = gumbo_normalize_svg_tagname(&name))
                return reinterpret_cast<const xmlChar*>(mixedCase);
        std::string lower(name.data, name.length);
        for (auto& letter : lower)
            if (letter >= 'A' && letter <= 'Z')
                letter += 'a' - 'A';
        return copy(lower);
    }

    xmlNode* makeElement(const GumboNode* source, xmlNode* parent)
    {
        const auto& element = source->v.element;
        auto* node = make<xmlNode>(XML_ELEMENT_NODE);
        node->name = tagOf(element);
        // libxml2 keeps an element's place in the document here, and sorts results by it.
        node->content = reinterpret_cast<xmlChar*>(-ptrdiff_t(++m_count));
        if (parent)
            append(node, parent);
        xmlAttr* last = nullptr;
        for (unsigned i = 0; i < element.attributes.length; ++i) {
            auto* attribute = makeAttribute(*static_cast<const GumboAttribute*>(element.attributes.data[i]), node);
            attribute->prev = last;
            (last ? last->next : node->properties) = attribute;
            last = attribute;
        }
        return node;
    }

    // The parser splits the names of SVG's "xlink:href" and its like.
    static std::string nameOf(const GumboAttribute& attribute)
    {
        const std::string name = attribute.name;
        switch (attribute.attr_namespace) {
        case GUMBO_ATTR_NAMESPACE_XLINK:
            return "xlink:" + name;
        case GUMBO_ATTR_NAMESPACE_XML:
            return "xml:" + name;
        case GUMBO_ATTR_NAMESPACE_XMLNS:
            return name == "xmlns" ? name : "xmlns:" + name;
        default:
            return name;
        }
    }

    xmlAttr* makeAttribute(const GumboAttribute& source, xmlNode* element)
    {
        auto* attribute = make<xmlAttr>(XML_ATTRIBUTE_NODE);
        attribute->parent = element;
        attribute->name = copy(nameOf(source));
        auto* value = makeText(source.value, XML_TEXT_NODE);
        value->parent = reinterpret_cast<xmlNode*>(attribute);
        attribute->children = attribute->last = value;
        return attribute;
    }

    xmlNode* makeText(std::string_view text, xmlElementType type)
    {
        auto* node = make<xmlNode>(type);
        node->name = type == XML_COMMENT_NODE ? xmlStringComment : xmlStringText;
        node->content = const_cast<xmlChar*>(copy(text));
        return node;
    }

    Page& m_page;
    size_t m_count = 0;
    std::string m_joined;
};

}

HtmlNode parseHtml(const QString& text)
{
    static const bool ready = (xmlInitParser(), true);
    Q_UNUSED(ready)

    const auto utf8 = text.toStdString();
    if (isHtmlDeeperThan(utf8, kHtmlMaxDepth))
        return {};
    Parser parser;
    const auto* parsed = parser.parse(utf8, GUMBO_TAG_HTML);
    if (!parsed)
        return {};

    auto page = std::make_shared<Page>();
    auto& document = page->document;
    document.type = XML_HTML_DOCUMENT_NODE;
    document.doc = &document;
    document.charset = XML_CHAR_ENCODING_UTF8;
    auto* const root = TreeBuilder(*page).build(parsed);
    if (!root)
        return {};
    root->parent = reinterpret_cast<xmlNode*>(&document);
    document.children = document.last = root;
    return {std::shared_ptr<xmlDoc>(page, &document), root};
}

QString unescapeHtml(const QString& text)
{
    if (!text.contains(u'&'))
        return text;
    // The parser decodes an attribute. There "&copy=1" and "&section" in an address stay as they are.
    auto value = text;
    value.replace(u'"', u"&quot;"_qs).replace(u'\r', u"&#13;"_qs);
    const auto utf8 = u"<br a=\"%1\">"_qs.arg(value).toStdString();
    Parser parser;
    const auto* parsed = parser.parse(utf8, GUMBO_TAG_BODY);
    if (!parsed || parsed->v.element.children.length == 0)
        return text;
    const auto* element = static_cast<const GumboNode*>(parsed->v.element.children.data[0]);
    const auto* attribute = gumbo_get_attribute(&element->v.element.attributes, "a");
    return attribute ? QString::fromUtf8(attribute->value) : text;
}

}

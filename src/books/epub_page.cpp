#include "books/epub_page.h"

#include "base/charset.h"
#include "base/regex.h"

#include <QSet>

namespace reader {

namespace {

QString decode(const QByteArray& bytes)
{
    if (bytes.startsWith("\xFF\xFE") || bytes.startsWith("\xFE\xFF"))
        return charset::decodeBytes(bytes, QStringLiteral("utf16"));
    static const Regex declaration(u"^\\s*<\\?xml[^>]*encoding=[\"']([^\"']+)"_qs);
    const auto match = declaration.match(QString::fromLatin1(bytes.first(std::min<qsizetype>(bytes.size(), 200))));
    return charset::decodeBytes(bytes, match ? match->text(1).toLower() : QStringLiteral("utf-8"));
}

// In XHTML every element may end where it begins; in HTML "<title/>" would swallow the page.
QString withEndTags(const QString& text)
{
    static const Regex empty(u"<([A-Za-z][\\w:.-]*)((?:\\s[^<>]*?)?)/>"_qs);
    static const QSet<QString> kept {
        "area", "base", "br", "col", "embed", "hr", "img", "input", "link", "meta", "param", "source", "track", "wbr"};
    return empty.replace(text, [](const Regex::Match& match) {
        const QString name = match.text(1);
        return kept.contains(name.toLower()) ? match.text() : '<' + name + match.text(2) + "></" + name + '>';
    });
}

// HTML knows nothing of what a document type declares. Texts that are made of others could grow without end.
QString withEntities(const QString& text)
{
    static const Regex declarations(u"<!DOCTYPE[^>\\[]*\\[([^]*?)\\]\\s*>"_qs, Regex::IgnoreCase);
    static const Regex entity(u"<!ENTITY\\s+(\\w+)\\s+([\"'])([^&]{0,50}?|&#\\w+;)\\2\\s*>"_qs);
    const auto found = declarations.match(text);
    if (!found)
        return text;
    QString page = text.sliced(found->end());
    for (const auto& match : entity.matchAll(found->text(1)))
        page.replace('&' + match.text(1) + ';', match.text(3));
    return page;
}

// HTML takes such a section for a comment.
QString withoutCdata(const QString& text)
{
    static const Regex section(u"<!\\[CDATA\\[([^]*?)\\]\\]>"_qs);
    return section.replace(text, [](const Regex::Match& match) { return escapeHtml(match.text(1)); });
}

const QSet<QString>& blocks()
{
    static const QSet<QString> tags {"address", "article", "aside", "blockquote", "body", "br", "center", "dd", "details", "div",
        "dl", "dt", "fieldset", "figcaption", "figure", "footer", "form", "h1", "h2", "h3", "h4", "h5", "h6", "header", "hr",
        "li", "main", "nav", "ol", "p", "pre", "section", "summary", "table", "tr", "ul"};
    return tags;
}

// Readings above Chinese characters would stand between them. Drawings have titles, and players a text for old browsers.
const QSet<QString>& hidden()
{
    static const QSet<QString> tags {"script", "style", "template", "rt", "rp", "title", "audio", "video"};
    return tags;
}

bool isWhite(QChar unit) { return unit == u' ' || unit == u'\n' || unit == u'\t' || unit == u'\r' || unit == u'\f'; }

class PageWriter {
public:
    // False when nothing in the element is shown.
    bool enter(const HtmlNode& node)
    {
        if (node.isText()) {
            add(node.text());
            return true;
        }
        const QString tag = node.tag();
        if (tag.isEmpty() || hidden().contains(tag))
            return false;
        if (blocks().contains(tag))
            endLine();
        else if (tag == u"td" || tag == u"th")
            add(u" "_qs);
        m_preformatted += tag == u"pre";
        for (const QString& name : {u"id"_qs, u"name"_qs}) {
            if (const QString id = node.attribute(name); !id.isEmpty() && !page.anchors.contains(id))
                page.anchors[id] = page.text.size();
        }
        return true;
    }
    void leave(const HtmlNode& node)
    {
        const QString tag = node.tag();
        m_preformatted -= tag == u"pre";
        if (blocks().contains(tag))
            endLine();
    }

    EpubPage page;

private:
    void add(const QString& text)
    {
        for (const QChar unit : text) {
            if (m_preformatted && unit == u'\n') {
                endLine();
            } else if (isWhite(unit)) {
                m_space = true;
                m_wrapped |= unit == u'\n';
            } else {
                addSpaceBefore(unit);
                page.text += unit;
            }
        }
    }
    // Where Chinese is wrapped in the file there is no gap between its characters. It shares quotation marks and dashes
    // with other languages.
    void addSpaceBefore(QChar unit)
    {
        const QChar last = page.text.isEmpty() ? u'\n' : page.text.back();
        const bool isGlued = m_wrapped && std::min(last, unit) >= u'\u2010' && std::max(last, unit) >= u'\u2E80';
        if (m_space && last != u'\n' && !isGlued)
            page.text += u' ';
        m_space = m_wrapped = false;
    }
    void endLine()
    {
        m_space = m_wrapped = false;
        if (!page.text.isEmpty() && !page.text.endsWith(u'\n'))
            page.text += u'\n';
    }

    bool m_space = false;
    bool m_wrapped = false;
    int m_preformatted = 0;
};

}

HtmlNode parseEpubPage(const QByteArray& bytes) { return parseHtml(withEndTags(withoutCdata(withEntities(decode(bytes))))); }

EpubPage EpubPage::read(const HtmlNode& page)
{
    PageWriter writer;
    const auto parts = page.children();
    const HtmlNode body = parts.isEmpty() ? HtmlNode() : parts.last();
    for (HtmlNode node = body; node;) {
        if (const HtmlNode child = writer.enter(node) ? node.firstChild() : HtmlNode()) {
            node = child;
            continue;
        }
        while (node) {
            writer.leave(node);
            if (node == body)
                return writer.page;
            if (const HtmlNode next = node.nextSibling()) {
                node = next;
                break;
            }
            node = node.parent();
        }
    }
    return writer.page;
}

}

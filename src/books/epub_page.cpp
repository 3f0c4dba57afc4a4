#include "books/epub_page.h"

#include "base/charset.h"
#include "base/reg_exps.h"

#include <QHash>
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
    QHash<QString, QString> texts;
    for (const auto& match : entity.matchAll(found->text(1)))
        texts.insert(match.text(1), match.text(3));
    static const Regex reference(u"&(\\w+);"_qs);
    return reference.replace(
        text.sliced(found->end()), [&texts](const Regex::Match& match) { return texts.value(match.text(1), match.text()); });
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
    static const QSet<QString> tags {
        "script", "style", "template", "rt", "rp", "title", "audio", "video", "annotation", "annotation-xml"};
    return tags;
}

enum class Shift { none, up, down };

// Formulas have tags of their own, whose second part is the raised or lowered one.
Shift shiftOf(const HtmlNode& node)
{
    const QString tag = node.tag();
    if (tag == u"sup" || tag == u"sub")
        return tag == u"sup" ? Shift::up : Shift::down;
    const QString formula = node.parent().tag();
    if (!formula.startsWith(u"msu") || !node.previousElement())
        return Shift::none;
    const bool isThird = bool(node.previousElement().previousElement());
    return formula == u"msup" || isThird ? Shift::up : Shift::down;
}

// Raised within the raised: what is deeper stays as it is, since each looks at all that is in it.
constexpr int kMostShifts = 4;

// "⁻¹" for "−1"; empty when not all of it has such a form.
QString shifted(const QString& text, Shift shift)
{
    static const QString plain[] = {u"0123456789+-−=()in"_qs, u"0123456789+-−=()aehijklmnoprstuvx"_qs};
    static const QString small[] = {u"⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁼⁽⁾ⁱⁿ"_qs, u"₀₁₂₃₄₅₆₇₈₉₊₋₋₌₍₎ₐₑₕᵢⱼₖₗₘₙₒₚᵣₛₜᵤᵥₓ"_qs};
    const int set = shift == Shift::down;
    QString result;
    for (const QChar unit : text) {
        const qsizetype place = plain[set].indexOf(unit);
        if (place >= 0)
            result += small[set][place];
        else if (!unit.isSpace())
            return {};
    }
    return result;
}

// Of a poem's line. Books put it at the edge of the page.
bool isLineNumber(const HtmlNode& node)
{
    static const Regex number(u"^\\s*\\d+\\s*$"_qs);
    const HtmlNode text = node.firstChild(), next = node.nextSibling();
    const bool isLast = !next || (next.isText() && next.text().trimmed().isEmpty() && !next.nextSibling());
    return node.tag() == u"span" && isLast && text && text.isText() && !text.nextSibling() && number.hasMatch(text.text());
}

// "12-06", "2010" and "A4" stay together, whatever marks their parts.
bool isGluedToNumber(const QString& text)
{
    const QChar last = text.back();
    const bool isWord = text.size() > 1 && text[text.size() - 2].isLetterOrNumber();
    return last.isDigit() || (last.isLetter() && !isWord) || u"-\u2010\u2011"_qs.contains(last);
}

bool isWhite(QChar unit) { return unit == u' ' || unit == u'\n' || unit == u'\t' || unit == u'\r' || unit == u'\f'; }

class PageWriter {
public:
    // False when nothing in the element is shown.
    bool enter(const HtmlNode& node)
    {
        const Shift shift = shiftOf(node);
        m_shifts += shift != Shift::none;
        if (node.isText()) {
            // The parts of a formula stand apart only in the file.
            if (const QString text = node.text(); m_formulas == 0 || !text.trimmed().isEmpty())
                add(text);
            return true;
        }
        const QString tag = node.tag();
        if (tag.isEmpty() || hidden().contains(tag))
            return false;
        if (blocks().contains(tag))
            endLine();
        const bool isLatin = !page.text.isEmpty() && page.text.back() < u'\u2E80';
        m_isNextCell |= tag == u"td" || tag == u"th" || (isLatin && isLineNumber(node) && !isGluedToNumber(page.text));
        m_preformatted += tag == u"pre";
        m_formulas += tag == u"math";
        markAnchor(node);
        // The number of a page in the printed book, in the middle of a sentence.
        if (node.attribute(u"epub:type"_qs).contains(u"pagebreak"))
            return false;
        const QString text = shift == Shift::none || m_shifts > kMostShifts ? QString() : shifted(node.text(), shift);
        if (text.isEmpty())
            return true;
        for (HtmlNode part = node.next(node); part; part = part.next(node))
            markAnchor(part);
        add(text);
        return false;
    }
    void leave(const HtmlNode& node)
    {
        const QString tag = node.tag();
        m_preformatted -= tag == u"pre";
        m_formulas -= tag == u"math";
        m_shifts -= shiftOf(node) != Shift::none;
        if (blocks().contains(tag))
            endLine();
    }

    EpubPage page;

private:
    void markAnchor(const HtmlNode& node)
    {
        for (const QString& name : {u"id"_qs, u"name"_qs}) {
            if (const QString id = node.attribute(name); !id.isEmpty() && !page.anchors.contains(id))
                page.anchors[id] = page.text.size();
        }
    }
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
        if (last != u'\n' && (m_isNextCell || (m_space && !isGlued)))
            page.text += u' ';
        m_space = m_wrapped = m_isNextCell = false;
    }
    void endLine()
    {
        m_space = m_wrapped = m_isNextCell = false;
        if (!page.text.isEmpty() && !page.text.endsWith(u'\n'))
            page.text += u'\n';
    }

    bool m_space = false;
    bool m_wrapped = false;
    bool m_isNextCell = false;
    int m_preformatted = 0;
    int m_formulas = 0;
    int m_shifts = 0;
};

}

HtmlNode parseEpubPage(const QByteArray& bytes) { return parseHtml(withEndTags(withoutCdata(withEntities(decode(bytes))))); }

EpubPage EpubPage::withoutTags(const QByteArray& bytes)
{
    static const Regex line(u"<(?:br|/p|/div|/h\\d)\\b[^>]*>"_qs, Regex::IgnoreCase);
    return {unescapeHtml(RegExps::htmlTag().replace(line.replace(decode(bytes), u"\n"_qs), QString())), {}};
}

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

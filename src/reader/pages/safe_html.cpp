/*
 * Writes a web page anew with a small set of tags, and finds a link in the result again. `from`
 * first turns audio and video elements into links within the source, then parses it and lets a
 * Writer walk the body. The Writer composes its output of fixed tag names, escaped text and web
 * addresses, and counts nesting, pictures, list items, table cells and paragraph length against
 * the limits below. `linkTo` searches that output as a string, so it depends on the exact form in
 * which startOfLink writes its attributes.
 */
#include "reader/pages/safe_html.h"

#include "base/html.h"
#include "base/network_utils.h"
#include "base/regex.h"
#include "base/string_ext.h"
#include "ui/pictures/pictures.h"

#include <QHash>

#include <vector>

namespace reader {

namespace {

// Counts elements written with an end tag. What lies deeper loses its tags but keeps its text.
constexpr int kMostNested = 40;
constexpr int kMostCells = 5000;
constexpr int kMostPictures = 100;
// Counted over the whole page, not for each list; further items become plain blocks.
constexpr int kMostItems = 2000;
// The view lays out a paragraph as a whole, some scripts and changes of style in quadratic time.
constexpr qsizetype kLongestParagraph = 5000;
// An inline tag counts as this many characters, so 250 of them fill a paragraph as 5000 characters
// do.
constexpr qsizetype kStyleChange = 20;
// Several novels' worth of chapters.
constexpr qsizetype kLongestPage = 2'000'000;
// Looking for a place to break a longer word takes quadratic time.
constexpr qsizetype kLongestWord = 500;

// What the view shows, and as what. Others are left out, but not what is in them.
QString shownAs(const QString& tag)
{
    // Built once, at the first call, and only read after that; C++ lets other threads wait
    // meanwhile. An unknown tag gives an empty string, for which begin writes no tag.
    static const QHash<QString, QString> tags = [] {
        QHash<QString, QString> tags;
        for (const char* tag : {"b", "strong", "i", "em", "u", "s", "del", "ins", "sub", "sup", "small", "big", "code", "tt", "p",
                 "div", "h1", "h2", "h3", "h4", "h5", "h6", "blockquote", "ul", "ol", "li", "dl", "dt", "dd", "pre", "center"})
            tags.insert(QString::fromLatin1(tag), QString::fromLatin1(tag));
        for (const char* tag : {"section", "article", "main", "header", "footer", "aside", "nav", "figure", "figcaption",
                 "address", "details", "summary", "form", "fieldset"})
            tags.insert(QString::fromLatin1(tag), u"div"_qs);
        return tags;
    }();
    return tags.value(tag);
}

// These are skipped along with their children, unlike tags that shownAs doesn't know, whose
// children are still written.
bool isHidden(const QString& tag)
{
    static const QStringList tags = {u"script"_qs, u"style"_qs, u"template"_qs, u"title"_qs, u"iframe"_qs, u"object"_qs,
        u"svg"_qs, u"math"_qs, u"select"_qs, u"textarea"_qs};
    return tags.contains(tag);
}

// Asked about names as they are written, by begin and finish alike. Whatever isn't listed is a
// block, so table parts and "hr" are, too.
bool isBlock(const QString& tag)
{
    static const QStringList inlines = {u"a"_qs, u"b"_qs, u"strong"_qs, u"i"_qs, u"em"_qs, u"u"_qs, u"s"_qs, u"del"_qs, u"ins"_qs,
        u"sub"_qs, u"sup"_qs, u"small"_qs, u"big"_qs, u"code"_qs, u"tt"_qs, u"img"_qs, u"br"_qs};
    return !inlines.contains(tag);
}

// Puts a zero-width space behind 500 printable ASCII characters in a row, where a line may break.
// It must run before the text is escaped: otherwise the break could fall into an entity such as
// "&amp;".
QString withBreaks(const QString& text)
{
    static const Regex word(u"[!-~]{%1}"_qs.arg(kLongestWord));
    return text.size() < kLongestWord ? text
                                      : word.replace(text, [](const Regex::Match& match) { return match.text() + u'\u200b'; });
}

// An element without an address that can be opened stays as it is: what it holds for such cases is shown.
QString withPlayLinks(const QString& html, const QString& page, const QString& label)
{
    static const Regex tag(u"<(/?)(audio|video)\\b([^>]*)>"_qs, Regex::IgnoreCase);
    static const Regex source(u"<source\\b([^>]*)>"_qs, Regex::IgnoreCase);
    static const Regex address(u"\\ssrc\\s*=\\s*(?:\"([^\"]*)\"|'([^']*)'|([^\\s\"'>]+))"_qs, Regex::IgnoreCase);
    const auto tags = tag.matchAll(html);
    QString linked;
    qsizetype from = 0;
    for (qsizetype i = 0; i < tags.size(); ++i) {
        // A closing tag is only of use as the partner of the opening one before it.
        if (!tags[i].text(1).isEmpty())
            continue;
        // With a closing tag next, the whole element is replaced, with all that it holds;
        // otherwise the opening tag alone is.
        const bool isClosed = i + 1 < tags.size() && !tags[i + 1].text(1).isEmpty();
        const qsizetype end = isClosed ? tags[i + 1].end() : tags[i].end();
        auto link = address.match(tags[i].text(3));
        // The element's own address goes before that of a source within it. Without a closing tag
        // the searched stretch is empty.
        if (const auto child = source.match(html.mid(tags[i].end(), end - tags[i].end())); child && !link)
            link = address.match(child->text(1));
        if (!link)
            continue;
        // Only one of the three groups has matched, for double quotes, single quotes or none; the
        // others are empty, so joining them gives the value.
        const QString url
            = NetworkUtils::getAbsoluteURL(page, unescapeHtml(link->text(1) + link->text(2) + link->text(3)), false);
        // `from` stays where it is, so the element is copied unchanged with the next stretch or by
        // the last line.
        if (!NetworkUtils::getBaseUrl(url))
            continue;
        // One call of arg with both values fills both places in one pass. With two calls, the
        // second would also replace the "%2" of a "%2F" in the address.
        linked += html.mid(from, tags[i].start() - from)
            + u"<a class=\"play\" href=\"%1\">▶ %2</a>"_qs.arg(escapeHtml(url, true), escapeHtml(label));
        from = end;
    }
    return linked + html.mid(from);
}

// As the view lays it out: all rows are as wide as the widest.
int cellsOf(const HtmlNode& table)
{
    // Rows are counted from 1, so the result is rather too high: rows of 2, 4 and 1 cells give 4 *
    // 4 = 16.
    int rows = 1, widest = 1, width = 0;
    for (HtmlNode node = table.next(table); node; node = node.next(table)) {
        const QString tag = node.tag();
        if (tag == u"tr") {
            ++rows;
            width = 0;
        } else if (tag == u"td" || tag == u"th") {
            widest = std::max(widest, ++width);
        }
        // The product never shrinks and the caller only compares it with the limit, so counting on
        // would change nothing.
        if (rows * widest > kMostCells)
            break;
    }
    return rows * widest;
}

// Serves for one page, as its counts and paragraph state run on from element to element. It adds
// divs of its own, which are not on the stack in `write`: they have to be closed by endLine before
// a block begins or ends.
class Writer {
public:
    explicit Writer(const QString& address) : m_address(address) { }

    // Without recursion: pages may be nested some thousand deep.
    QString write(const HtmlNode& body)
    {
        // One level of the walk: the child to visit next, the end tag to write after the last one,
        // and whether startOf has counted a table here, even one that is written as a div.
        struct Open {
            HtmlNode next;
            QString end;
            bool isTable;
        };
        std::vector<Open> open = {{body.firstChild(), {}, false}};
        while (!open.empty()) {
            // A copy, not a reference: the entry's `next` is moved on below, and push_back may
            // move the vector's entries while `node` is still in use.
            const auto [node, end, isTable] = open.back();
            // A page that has grown too long also ends here, level by level, so that the end tags
            // of all open elements are still written.
            if (!node || m_text.size() > kLongestPage) {
                if (!end.isEmpty())
                    finish(end);
                m_tables -= isTable;
                open.pop_back();
                continue;
            }
            // Has to come before push_back, after which the last entry is the child's.
            open.back().next = node.nextSibling();
            const QString tag = node.tag();
            if (node.isText())
                addText(withBreaks(node.text()));
            else if (node.isElement() && !isHidden(tag))
                open.push_back({node.firstChild(), begin(node, tag), tag == u"table"});
        }
        return m_text;
    }

private:
    // Writes the beginning of the element and gives its end; both are empty for what isn't shown itself.
    QString begin(const HtmlNode& element, const QString& tag)
    {
        // Comes before the check of the nesting, as it counts tables, and `write` takes one off
        // for each table that it leaves.
        const QString start = startOf(element, tag);
        if (start.isEmpty() || m_nested >= kMostNested)
            return {};
        // The start may hold attributes, which the end tag must not repeat.
        const QString name = start.section(u' ', 0, 0);
        // Text that is broken by "br" alone would be one huge paragraph. Past 2500 units a "br"
        // therefore begins a new one instead.
        if (name == u"br" && m_length > kLongestParagraph / 2) {
            beginParagraph();
            return {};
        }
        m_length = isBlock(name) ? 0 : m_length + kStyleChange;
        if (isBlock(name))
            endLine();
        else
            beginLine();
        m_text += '<' + start + '>';
        // These three have no end tag. The empty string keeps `write` from calling finish, which
        // alone lowers m_nested, so it isn't raised either.
        const bool hasEnd = name != u"br" && name != u"hr" && name != u"img";
        m_nested += hasEnd;
        return hasEnd ? "</" + name + '>' : QString();
    }

    void finish(const QString& end)
    {
        // Takes the name out of the end tag: "</div>" has 6 characters, and 3 from the third on
        // are "div".
        const bool ofBlock = isBlock(end.mid(2, end.size() - 3));
        if (ofBlock)
            endLine();
        m_text += end;
        --m_nested;
        m_isBehindBlock = ofBlock;
        m_length = ofBlock ? 0 : m_length;
    }

    void addText(const QString& text)
    {
        // Blanks between two blocks must not open a paragraph of their own.
        if (!text.trimmed().isEmpty())
            beginLine();
        // Cuts at the limit: with 4900 units in the paragraph, a text of 300 puts 100 there and
        // 200 into a new one.
        for (qsizetype from = 0; from < text.size();) {
            if (m_length >= kLongestParagraph)
                beginParagraph();
            qsizetype size = std::min(text.size() - from, kLongestParagraph - m_length);
            // A cut between the halves of a surrogate pair would spoil the character, so the
            // paragraph may become one unit longer.
            if (text[from + size - 1].isHighSurrogate() && from + size < text.size())
                ++size;
            m_text += escapeHtml(text.sliced(from, size));
            m_length += size;
            from += size;
        }
    }

    // Within the one that is too long.
    void beginParagraph()
    {
        endLine();
        m_text += u"<div>"_qs;
        m_isLine = true;
        m_length = 0;
    }

    // The view adds what follows a block to that block: it gets one of its own.
    void beginLine()
    {
        if (m_isBehindBlock)
            m_text += u"<div>"_qs;
        m_isLine |= m_isBehindBlock;
        m_isBehindBlock = false;
    }
    void endLine()
    {
        if (m_isLine)
            m_text += u"</div>"_qs;
        m_isLine = m_isBehindBlock = false;
    }

    // More than a lookup: it counts tables, items and pictures and writes the blank before a
    // flattened cell, so it must be called just once for each element. Gives what goes between the
    // angle brackets, or nothing.
    QString startOf(const HtmlNode& element, const QString& tag)
    {
        const bool isCell = tag == u"td" || tag == u"th";
        if (tag == u"table") {
            // Decided at the outermost table for all within it. Table, row and cell take a level
            // each: without room for the three, the nesting limit would drop some of their tags.
            if (m_tables++ == 0)
                m_isGrid = m_nested + 3 < kMostNested && cellsOf(element) <= kMostCells;
            return m_tables == 1 && m_isGrid ? tag : u"div"_qs;
        }
        if (isCell || tag == u"tr") {
            if (m_tables == 1 && m_isGrid)
                return tag;
            // Outside a grid each row is a div, and blanks part its cells.
            m_text += isCell ? u" "_qs : QString();
            return isCell ? QString() : u"div"_qs;
        }
        if (tag == u"a")
            return startOfLink(element);
        if (tag == u"img")
            return startOfPicture(element);
        if (tag == u"li" && ++m_items > kMostItems)
            return u"div"_qs;
        return tag == u"br" || tag == u"hr" ? tag : shownAs(tag);
    }

    // Gives only addresses of the web, as whole ones.
    QString addressIn(const HtmlNode& element, const QString& attribute) const
    {
        const QString link = element.attribute(attribute);
        const QString address = link.isEmpty() ? link : NetworkUtils::getAbsoluteURL(m_address, link, false);
        return NetworkUtils::getBaseUrl(address) ? address : QString();
    }

    // The class has to come first and the address last, as linkTo looks for the address up to the
    // closing bracket and for the class right before it.
    QString startOfLink(const HtmlNode& link) const
    {
        const QString address = addressIn(link, u"href"_qs);
        const QString mark = link.attribute(u"class"_qs) == u"play" ? u" class=\"play\""_qs : QString();
        return address.isEmpty() ? QString() : u"a%1 href=\"%2\""_qs.arg(mark, escapeHtml(address, true));
    }

    QString startOfPicture(const HtmlNode& picture)
    {
        const QString address = addressIn(picture, u"src"_qs);
        // A picture without a web address isn't counted.
        return address.isEmpty() || ++m_pictures > kMostPictures
            ? QString()
            : u"img src=\"%1\""_qs.arg(escapeHtml(Pictures::remote(address, m_address), true));
    }

    const QString m_address;
    QString m_text;
    bool m_isBehindBlock = false;
    // Whether a div that the writer has added itself is open.
    bool m_isLine = false;
    // The length of the paragraph.
    qsizetype m_length = 0;
    int m_nested = 0;
    int m_pictures = 0;
    int m_items = 0;
    // How many tables lie around the place, and whether the outermost one is shown as one.
    int m_tables = 0;
    bool m_isGrid = false;
};

}

QString SafeHtml::from(const QString& html, const QString& address, const QString& playLabel)
{
    const HtmlNode page = parseHtml(withPlayLinks(html, address, playLabel));
    static const Regex tag(u"<[^>]*>"_qs);
    // The body is the last child. If parsing gives nothing, the tags are cut out and the rest is
    // shown as plain text.
    return page ? Writer(address).write(page.children().last()) : escapeHtml(withBreaks(tag.replace(html, QString())));
}

SafeHtml::Link SafeHtml::linkTo(const QString& address, const QString& safeHtml)
{
    // Escaped as startOfLink does it, or an address with "&" would not be found. The closing quote
    // keeps a longer address with the same beginning from matching.
    const QString target = "href=\"" + escapeHtml(address, true) + "\">";
    const qsizetype at = safeHtml.indexOf(target);
    if (at < 0)
        return {};
    static const Regex tag(u"<[^>]*>"_qs);
    const qsizetype start = at + target.size();
    const QString title = StringExt::trim(tag.replace(safeHtml.mid(start, safeHtml.indexOf(u"</a>", start) - start), QString()));
    return {unescapeHtml(title), QStringView(safeHtml).first(at).endsWith(u"class=\"play\" ")};
}

}

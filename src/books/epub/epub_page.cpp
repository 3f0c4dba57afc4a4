#include "books/epub/epub_page.h"

#include "base/charset.h"
#include "base/reg_exps.h"
#include "books/epub/math_text.h"
#include "books/shifted_text.h"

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

Shift shiftOf(const HtmlNode& node)
{
    const QString tag = node.tag();
    return tag == u"sup" ? Shift::up : tag == u"sub" ? Shift::down : Shift::none;
}

// Raised within the raised: what is deeper stays as it is, since each looks at all that is in it.
constexpr int kMostShifts = 4;

bool hasName(const HtmlNode& node, const Regex& names)
{
    return names.hasMatch(node.attribute(u"class"_qs) + u' ' + node.attribute(u"epub:type"_qs));
}

// Whether the element is the number of a poem's line. Books put it at the edge of the page.
bool isLineNumber(const HtmlNode& node)
{
    static const Regex number(u"^\\s*\\d+\\s*$"_qs);
    const HtmlNode text = node.firstChild(), next = node.nextSibling();
    const bool isLast = !next || (next.isText() && next.text().trimmed().isEmpty() && !next.nextSibling());
    return node.tag() == u"span" && isLast && text && text.isText() && !text.nextSibling() && number.hasMatch(text.text());
}

// Only what is named so: "No.<span>5</span>" is text.
bool isNamedLineNumber(const HtmlNode& node)
{
    static const Regex number(u"^\\s*\\d+\\s*$"_qs);
    static const Regex names(
        u"(?:^|\\s)(?:lnum|ln|line-?num(?:ber)?|line-?no|verse-?num(?:ber)?)(?:$|\\s)"_qs, Regex::IgnoreCase);
    return hasName(node, names) && number.hasMatch(node.text());
}

bool isNamedStanza(const HtmlNode& node)
{
    static const Regex names(u"(?:^|\\s)(?:[\\w:-]*stanza\\d*|line-?group|lg|strophe)(?:$|\\s)"_qs, Regex::IgnoreCase);
    return hasName(node, names);
}

bool holdsBlocks(const HtmlNode& node)
{
    return std::ranges::any_of(node.children(), [](const HtmlNode& child) { return blocks().contains(child.tag()); });
}

bool isNamedVerse(const HtmlNode& node)
{
    static const Regex names(u"verse|poem|poetry"_qs, Regex::IgnoreCase);
    return node.tag() == u"div" && hasName(node, names);
}

// Some books leave a poem's lines to the file's own line breaks.
bool isPlainVerse(const HtmlNode& node) { return isNamedVerse(node) && !holdsBlocks(node); }

// A rare character or an initial that the book draws, as its picture is called.
QString drawnCharacter(const HtmlNode& node)
{
    static const Regex character(u"^\\p{L}$"_qs, Regex::Unicode);
    const QString name = node.tag() == u"img" ? node.attribute(u"alt"_qs).trimmed() : QString();
    return character.hasMatch(name) ? name : QString();
}

// "1", "c", "iv": as the list counts.
QString ordinal(int number, const QString& type)
{
    constexpr int letters = 26, mostRoman = 3999;
    QString text = QString::number(number);
    if (type.toLower() == u"a" && number > 0 && number <= letters)
        text = QChar(u'a' + number - 1);
    if (type.toLower() == u"i" && number > 0 && number <= mostRoman) {
        static constexpr std::pair<int, const char*> parts[] = {{1000, "m"}, {900, "cm"}, {500, "d"}, {400, "cd"}, {100, "c"},
            {90, "xc"}, {50, "l"}, {40, "xl"}, {10, "x"}, {9, "ix"}, {5, "v"}, {4, "iv"}, {1, "i"}};
        text.clear();
        for (const auto& [value, digits] : parts) {
            for (; number >= value; number -= value)
                text += QLatin1String(digits);
        }
    }
    return type == type.toLower() ? text : text.toUpper();
}

// "12-06", "2010" and "A4" stay together, whatever marks their parts.
bool isGluedToNumber(const QString& text)
{
    const QChar last = text.back();
    const bool isWord = text.size() > 1 && text[text.size() - 2].isLetterOrNumber();
    return last.isDigit() || (last.isLetter() && !isWord) || u"-\u2010\u2011"_qs.contains(last);
}

// A number, or a letter that stands for one: "10", "x", "(a+b)".
bool mayHaveExponent(const QString& text)
{
    if (text.isEmpty() || text.back() >= u'\u2E80')
        return false;
    const bool isWord = text.size() > 1 && text[text.size() - 2].isLetterOrNumber();
    return text.back().isDigit() || text.back() == u')' || (text.back().isLetter() && !isWord);
}

// What has no small characters of its own: the notes "1, 2", and exponents such as "6.5" or "a+b". Empty for words.
QString raised(const QString& text, bool isExponent)
{
    static const Regex notes(u"^\\d+(?:\\s*[,，、]\\s*\\d+)+$"_qs);
    static const Regex sum(u"^[\\p{L}\\d.+−/-]*[\\d+−/-][\\p{L}\\d.+−/-]*$"_qs, Regex::Unicode);
    static const Regex number(u"^[\\d.]+$"_qs);
    if (notes.hasMatch(text)) {
        QString result;
        for (const QChar unit : text)
            result += unit.isDigit() ? shifted(unit, Shift::up) : QString(unit);
        return result;
    }
    if (!isExponent || !sum.hasMatch(text))
        return {};
    return number.hasMatch(text) ? u'^' + text : u"^("_qs + text + u')';
}

bool isWhite(QChar unit) { return unit == u' ' || unit == u'\n' || unit == u'\t' || unit == u'\r' || unit == u'\f'; }

// The gap between two stanzas: a line of its own that shows nothing, since empty ones are dropped everywhere.
constexpr QStringView kGap = u"\u200B\n";

class PageWriter {
public:
    explicit PageWriter(const EpubNotes& notes) : m_notes(notes) { }

    // False when nothing in the element is shown.
    bool enter(const HtmlNode& node)
    {
        const Shift shift = shiftOf(node);
        m_shifts += shift != Shift::none;
        if (node.isText()) {
            const bool hasLines = isPlainVerse(node.parent());
            m_preformatted += hasLines;
            add(node.text());
            m_preformatted -= hasLines;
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
        m_navigations += tag == u"nav";
        markAnchor(node);
        if (isLeftOut(node))
            return leaveOut(node);
        if (mayBeStanza(node))
            m_stanzas.append(page.text.size());
        if (const QString number = numberBefore(node); !number.isEmpty())
            m_number = number + u". "_qs;
        if (tag == u"math" || tag.endsWith(u":math")) {
            const bool isApart = node.attribute(u"display"_qs) == u"block";
            if (isApart)
                endLine();
            addLines(mathText(node));
            if (isApart)
                endLine();
            return leaveOut(node);
        }
        const bool isMark = m_notes.isMark(node);
        if (!isMark)
            add(drawnCharacter(node));
        const QString shown = isMark ? m_notes.markOf(node) : shift != Shift::none ? node.text() : QString();
        QString small = m_shifts > kMostShifts ? QString() : shifted(shown, isMark ? Shift::up : shift);
        if (small.isEmpty() && !isMark && shift == Shift::up && m_shifts == 1)
            small = raised(shown.trimmed(), !m_space && mayHaveExponent(page.text));
        // The mark's own text, or the picture of one that leads back.
        if (small.isEmpty() && !(isMark && shown.isEmpty()))
            return true;
        add(small);
        return leaveOut(node);
    }
    void leave(const HtmlNode& node)
    {
        const QString tag = node.tag();
        m_preformatted -= tag == u"pre";
        m_navigations -= tag == u"nav";
        m_shifts -= shiftOf(node) != Shift::none;
        if (blocks().contains(tag)) {
            endLine();
            m_number.clear();
        }
        if (mayBeStanza(node) && !isLeftOut(node))
            endStanza(m_stanzas.takeLast(), isNamedStanza(node) && holdsBlocks(node), isNamedVerse(node.parent()));
    }
    // The page with its stanzas apart, and below it the notes that only their marks hold.
    EpubPage finish()
    {
        for (const QString& note : m_notes.heldNotes()) {
            endLine();
            add(note);
            endLine();
        }
        QString text;
        qsizetype copied = 0;
        for (const qsizetype gap : std::as_const(m_gaps)) {
            text += QStringView(page.text).sliced(copied, gap - copied);
            text += kGap;
            copied = gap;
        }
        for (qsizetype& place : page.anchors)
            place += kGap.size() * (std::ranges::upper_bound(m_gaps, place) - m_gaps.begin());
        page.text = text + page.text.sliced(copied);
        return page;
    }

private:
    bool isLeftOut(const HtmlNode& node) const
    {
        // The number of a page in the printed book, in the middle of a sentence.
        if (node.attribute(u"epub:type"_qs).contains(u"pagebreak") || isNamedLineNumber(node))
            return true;
        const bool isHidden = node.hasAttribute(u"hidden"_qs)
            || node.attribute(u"style"_qs).remove(u' ').contains(u"display:none"_qs, Qt::CaseInsensitive);
        // Other programs show hidden notes when their marks are pressed.
        return isHidden && !holdsNotes(node);
    }
    bool holdsNotes(const HtmlNode& node) const
    {
        for (HtmlNode part = node; part; part = part.next(node)) {
            if (part.isElement() && m_notes.isNote(part))
                return true;
        }
        return false;
    }
    // Places within the element stay, for the links that lead there.
    bool leaveOut(const HtmlNode& node)
    {
        for (HtmlNode part = node.next(node); part; part = part.next(node))
            markAnchor(part);
        return false;
    }
    QString numberBefore(const HtmlNode& node)
    {
        if (const QString number = m_notes.missingNumberOf(node); !number.isEmpty())
            return number;
        const HtmlNode list = node.parent();
        if (node.tag() != u"li" || list.tag() != u"ol")
            return {};
        const int step = list.hasAttribute(u"reversed"_qs) ? -1 : 1;
        if (!m_counts.contains(list.raw())) {
            const int first = step > 0 ? 1 : int(list.children().size());
            m_counts[list.raw()] = (list.hasAttribute(u"start"_qs) ? list.attribute(u"start"_qs).toInt() : first) - step;
        }
        int& count = m_counts[list.raw()];
        count = node.hasAttribute(u"value"_qs) ? node.attribute(u"value"_qs).toInt() : count + step;
        // Tables of contents show none, nor do lists whose texts have their own.
        const bool isPlain = list.attribute(u"style"_qs).contains(u"none") || m_navigations > 0;
        const QString type = list.attribute(u"type"_qs);
        return isPlain || ownNumberOf(node) == QString::number(count) ? QString() : ordinal(count, type);
    }

    // An element may be a stanza by its name, or as a paragraph with lines in it.
    static bool mayBeStanza(const HtmlNode& node) { return node.tag() == u"p" || isNamedStanza(node); }
    void endStanza(qsizetype start, bool isNamed, bool isInPoem)
    {
        // Some novels break their paragraphs behind what somebody says.
        constexpr qsizetype longestLine = 80;
        const qsizetype fewest = isInPoem ? 2 : 3;
        const QStringList lines = page.text.sliced(start).split(u'\n', Qt::SkipEmptyParts);
        const auto isShort = [](const QString& line) { return line.size() <= longestLine; };
        if (lines.isEmpty() || (!isNamed && (lines.size() < fewest || !std::ranges::all_of(lines, isShort))))
            return;
        if (start == m_stanzaEnd && start > 0)
            m_gaps.append(start);
        m_stanzaEnd = page.text.size();
    }

    void markAnchor(const HtmlNode& node)
    {
        for (const QString& name : {u"id"_qs, u"name"_qs}) {
            if (const QString id = node.attribute(name); !id.isEmpty() && !page.anchors.contains(id))
                page.anchors[id] = page.text.size();
        }
    }
    void addLines(const QString& text)
    {
        const QStringList lines = text.split(u'\n');
        for (qsizetype i = 0; i < lines.size(); ++i) {
            if (i > 0)
                endLine();
            add(lines[i]);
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
        page.text += std::exchange(m_number, {});
    }
    void endLine()
    {
        m_space = m_wrapped = m_isNextCell = false;
        if (!page.text.isEmpty() && !page.text.endsWith(u'\n'))
            page.text += u'\n';
    }

    EpubPage page;
    bool m_space = false;
    bool m_wrapped = false;
    bool m_isNextCell = false;
    int m_preformatted = 0;
    int m_navigations = 0;
    int m_shifts = 0;

    const EpubNotes& m_notes;
    // The number of a list's entry or a note, until its text begins.
    QString m_number;
    QHash<const void*, int> m_counts;
    // Where the open stanzas begin, where the last one ended, and where gaps belong.
    QList<qsizetype> m_stanzas;
    qsizetype m_stanzaEnd = -1;
    QList<qsizetype> m_gaps;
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
    EpubNotes notes;
    return read(page, {}, notes);
}

EpubPage EpubPage::read(const HtmlNode& page, const QString& file, EpubNotes& notes)
{
    notes.readMarks(file, page);
    PageWriter writer(notes);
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
                return writer.finish();
            if (const HtmlNode next = node.nextSibling()) {
                node = next;
                break;
            }
            node = node.parent();
        }
    }
    return writer.finish();
}

}

#include "books/epub/epub_notes.h"

#include "base/regex.h"
#include "books/epub/epub_package.h"

namespace reader {

namespace {

// As much as tells a number.
QString beginningOf(const HtmlNode& root)
{
    constexpr int enough = 10;
    QString beginning;
    for (HtmlNode part = root.next(root); part && beginning.size() < enough; part = part.next(root)) {
        if (const QString text = part.isText() ? part.text().trimmed() : QString(); !text.isEmpty())
            beginning += text + u' ';
    }
    return beginning;
}

enum class Mark { none, text, picture, holder };

QString keyOf(const QString& file, const QString& id) { return file + u'#' + id; }

Mark markIn(const HtmlNode& link)
{
    static const Regex named(u"\\b(?:doc-)?noteref\\b|footnote-?ref|duokan-footnote"_qs, Regex::IgnoreCase);
    static const Regex pictured(u"note|\\bfn|注|zhu"_qs, Regex::IgnoreCase);
    const QString target = link.attribute(u"href"_qs);
    if (link.tag() != u"a" || !target.contains(u'#'))
        return Mark::none;
    const QString names
        = link.attribute(u"epub:type"_qs) + u' ' + link.attribute(u"role"_qs) + u' ' + link.attribute(u"class"_qs);
    if (!link.text().trimmed().isEmpty())
        return named.hasMatch(names) ? Mark::text : Mark::none;
    const auto pictures = findElements(link, u"img"_qs);
    if (pictures.isEmpty())
        return Mark::none;
    // Other pictures lead to a larger one, or to the page's top.
    QString all = names + u' ' + target.section(u'#', -1);
    for (const QString& name : {u"class"_qs, u"alt"_qs, u"src"_qs})
        all += u' ' + pictures.first().attribute(name).section(u'/', -1);
    return pictured.hasMatch(all) ? Mark::picture : Mark::none;
}

// The note in a picture that stands for it. A short text only says what the picture is.
QString heldNoteOf(const HtmlNode& picture)
{
    constexpr qsizetype label = 4;
    if (picture.tag() != u"img" || !picture.attribute(u"class"_qs).contains(u"footnote"))
        return {};
    const QString note = picture.attribute(u"zy-footnote"_qs).simplified();
    const QString text = picture.attribute(u"alt"_qs).simplified();
    return !note.isEmpty() ? note : text.size() > label ? text : QString();
}

}

QString ownNumberOf(const HtmlNode& node)
{
    static const Regex number(u"^[\\s\\[(（〔【［注*]*(\\d{1,3})(?!\\d)"_qs);
    QString beginning = beginningOf(node);
    // An empty anchor stands before its note.
    if (beginning.isEmpty())
        beginning = beginningOf(node.parent());
    const auto found = number.match(beginning);
    return found ? found->text(1) : QString();
}

void EpubNotes::readMarks(const QString& file, const HtmlNode& page)
{
    m_file = file;
    m_marks.clear();
    m_heldNotes.clear();
    QHash<QString, HtmlNode> places;
    QList<std::pair<HtmlNode, Mark>> marks;
    for (HtmlNode node = page; node; node = node.next(page)) {
        if (!node.isElement())
            continue;
        if (const QString id = node.attribute(u"id"_qs); !id.isEmpty())
            places.insert(keyOf(file, id), node);
        const bool isInMark = !marks.isEmpty() && marks.last().first == node.parent();
        const Mark mark = !isInMark && !heldNoteOf(node).isEmpty() ? Mark::holder : markIn(node);
        if (mark != Mark::none)
            marks.append({node, mark});
    }
    int last = 0;
    for (const auto& [link, mark] : marks) {
        if (mark == Mark::holder) {
            const QString number = QString::number(++last);
            m_marks.insert(link.raw(), number);
            m_heldNotes += number + u". "_qs + heldNoteOf(link);
            continue;
        }
        const QString text = link.text().trimmed();
        if (isInNote(link)) {
            m_marks.insert(link.raw(), text);
            continue;
        }
        const EpubPackage::Link target = EpubPackage::resolve(file, link.attribute(u"href"_qs));
        const QString key = keyOf(target.file, target.anchor.value_or(QString()));
        QString& number = m_numbers[key];
        if (const QString own = mark == Mark::text ? ownNumberOf(link) : QString(); !own.isEmpty())
            number = own;
        else if (number.isEmpty() && places.contains(key))
            number = ownNumberOf(places.value(key));
        if (mark == Mark::picture && number.isEmpty())
            number = QString::number(last + 1);
        last = std::max(last, number.toInt());
        // One star is like the other.
        const bool hasLetters = std::any_of(text.begin(), text.end(), [](QChar unit) { return unit.isLetterOrNumber(); });
        m_marks.insert(link.raw(), number.isEmpty() || hasLetters ? text : number);
    }
}

QString EpubNotes::numberOf(const HtmlNode& node) const
{
    const QString id = m_numbers.isEmpty() ? QString() : node.attribute(u"id"_qs);
    return id.isEmpty() ? QString() : m_numbers.value(keyOf(m_file, id));
}

bool EpubNotes::isInNote(const HtmlNode& node) const
{
    // The link back stands near the top of its note.
    constexpr int levels = 4;
    HtmlNode around = node;
    for (int level = 0; around && level < levels; ++level, around = around.parent()) {
        if (isNote(around))
            return true;
    }
    return false;
}

QString EpubNotes::missingNumberOf(const HtmlNode& node) const
{
    const QString number = isMark(node) ? QString() : numberOf(node);
    return number.isEmpty() || ownNumberOf(node) == number ? QString() : number;
}

}

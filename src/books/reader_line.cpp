/*
 * Turns a chapter's title and content into lines whose ranges join without gaps, so that
 * textOfLines gives the very text in which those ranges count. generateLines first adds the title,
 * in one line or two, then takes a repetition of it out of the content and adds the paragraphs
 * that remain. All of them pass through one step that moves a shared offset on, so their order
 * decides their places.
 */
#include "books/reader_line.h"

#include "base/enum_names.h"
#include "base/string_ext.h"
#include "settings/prefs_read_layout.h"

namespace reader {

namespace {

// So many paragraphs may repeat the title.
constexpr qsizetype kRepeatingParagraphs = 5;

Json toJson(const TextSpan& span) { return {{"start", span.start}, {"end", span.end}}; }

// The cuts are tried in order, and the first that leaves something behind it wins. "Chapter 12:
// The Road" passes the first and is cut by the second into "Chapter 12:" and "The Road". "第3章"
// alone has nothing behind its cut, so it stays whole with an empty second part.
std::pair<QString, QString> splitTitle(const QString& title)
{
    // In alphabets a blank only parts words, unless Chinese ones follow.
    static const QList<Regex> cuts {Regex(u"[卷章回节節](?![》〉】」』）)\\]])"_qs),
        Regex(u"^(chapter|part|book|volume|section) [0-9ivxlc]+\\b[.:]?"_qs, Regex::IgnoreCase),
        Regex(u"^[^a-zA-Z\u00c0-\u1fff\uac00-\ud7a3]+?\\s+|\\s+(?=[^\\p{L}\\p{N}]*\\p{Script=Han})"_qs, Regex::Unicode)};
    static const Regex mark(u"^[,，:：\\-_]"_qs);
    for (const Regex& each : cuts) {
        const auto cut = each.match(title);
        if (const QString tail = cut ? StringExt::trim(title.sliced(cut->end())) : QString(); !tail.isEmpty())
            return {StringExt::trim(title.first(cut->end())), mark.replace(tail, QString())};
    }
    return {title, {}};
}

QString withoutBlanks(const QString& text)
{
    QString result = text;
    return result.removeIf([](QChar unit) { return unit.isSpace(); });
}

// The paragraph that is the title, or those that are its lines. One that only begins like it is text.
TextSpan repeatedTitle(const QStringList& paragraphs, const QString& title)
{
    const QString wanted = withoutBlanks(title);
    const qsizetype opening = wanted.isEmpty() ? 0 : std::min(kRepeatingParagraphs, paragraphs.size());
    for (qsizetype start = 0; start < opening; ++start) {
        QString found;
        // The span counts paragraphs here, not characters. For the title "Chapter 1 Rain" and the
        // paragraphs "Chapter 1" and "Rain", the second one completes "Chapter1Rain" and the
        // result is 0 to 2. Without a match the span is empty, and removing it changes nothing.
        for (qsizetype end = start; end < opening && found.size() < wanted.size();) {
            found += withoutBlanks(paragraphs[end++]);
            if (found.compare(wanted, Qt::CaseInsensitive) == 0)
                return {start, end};
        }
    }
    return {};
}

QList<TextSpan> talksIn(const QString& text, qint64 offset)
{
    // No other mark of these kinds may stand inside a match, so a match can't run on over the
    // beginning of the next quotation.
    static const Regex talk(u"[“\"『【〖﹃︻][^“\"『【〖﹃︻︼﹄〗】』”]+[︼﹄〗】』\"”]"_qs);
    QList<TextSpan> talks;
    for (const auto& match : talk.matchAll(text))
        talks.append({offset + match.start(), offset + match.end()});
    return talks;
}

}

Json ReaderLine::toJson() const
{
    Json spans = Json::array();
    // The free function needs its namespace here, since the member of the same name hides it.
    for (const TextSpan& talk : talks)
        spans.push_back(reader::toJson(talk));
    return {{"text", text}, {"range", reader::toJson(range)}, {"scope", enumName(scope)}, {"indent", indent},
        {"highlight", highlight}, {"justifyLetter", justifyLetter}, {"justifyLine", justifyLine}, {"height", height},
        {"talks", spans}};
}

QString ReaderLine::toString() const
{
    const Json json = toJson();
    QStringList fields;
    for (const auto& [name, value] : json.items())
        fields.append(QString::fromStdString(name) + u": "_qs + textOf(value).value_or(QString::fromStdString(value.dump())));
    return u"ReaderLine{"_qs + fields.join(u", "_qs) + '}';
}

QList<ReaderLine> ReaderUtils::generateLines(const QString& title, const QString& content, bool highlightTalk, bool isTitleSplit)
{
    QList<ReaderLine> lines;
    qint64 offset = 0;
    // Blank text gives no line and leaves the offset alone. "Hi" at offset 10 gets the range 10 to
    // 13, its break included, and the next line begins at 13.
    const auto add = [&](const QString& text, TextScope scope) {
        const QString trimmed = StringExt::trim(text);
        if (trimmed.isEmpty())
            return;
        ReaderLine line {trimmed + '\n', {offset, offset + trimmed.size() + 1}, scope, scope == TextScope::content};
        if (highlightTalk && scope == TextScope::content)
            line.talks = talksIn(trimmed, offset);
        offset = line.range.end;
        lines.append(line);
    };

    const auto [head, tail] = isTitleSplit ? splitTitle(title) : std::pair(title, QString());
    add(head, TextScope::title);
    add(tail, TextScope::subTitle);

    QStringList paragraphs = content.split(u'\n');
    // Compared with the whole title even when that is split, since the content may repeat it in
    // one paragraph or in several.
    const TextSpan repetition = repeatedTitle(paragraphs, title);
    paragraphs.remove(repetition.start, repetition.end - repetition.start);
    for (const QString& paragraph : std::as_const(paragraphs))
        add(paragraph, TextScope::content);
    return lines;
}

QList<ReaderLine> ReaderUtils::generateLines(const QString& title, const QString& content, bool highlightTalk)
{
    // The preference can shift all places behind the title: "第3章开始" takes 6 units in one line, but
    // 7 in two, as each line has its own break.
    return generateLines(title, content, highlightTalk, PrefsReadLayout::splitChTitle());
}

QString ReaderUtils::textOfLines(const QList<ReaderLine>& lines)
{
    QString text;
    for (const ReaderLine& line : lines)
        text += line.text;
    return text;
}

}

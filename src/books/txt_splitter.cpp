#include "books/txt_splitter.h"

#include "base/code_unit_set.h"
#include "base/string_ext.h"
#include "books/book_exp.h"
#include "books/txt_headings.h"

#include <QDebug>
#include <QtConcurrentMap>

#include <array>

namespace reader {

namespace {

// A match of the rule that is longer is no heading, nor is a longer first line.
constexpr double kLongestHeading = 30;
// What stands for a heading where no line ends nearby.
constexpr qsizetype kCutHeading = 10;
// A chapter with less text belongs to the one behind it.
constexpr qint64 kShortest = 100;
// So far before the limit the search for a good place to cut begins.
constexpr qsizetype kCutMargin = 1000;

// Ten times as many as the longest novels have.
constexpr qsizetype kMostHeadings = 200'000;

const QString kNothing = QStringLiteral("-----");

struct Segment {
    TextRange heading;
    TextRange body;
};

struct Part : TxtChapter {
    // Where its first line begins when that stands for a heading.
    std::optional<qint64> beginning;
};

QList<Segment> segmentsBetween(QList<TextRange> headings, qsizetype length)
{
    // What nothing follows is the last line of the text, such as a date, or all of it.
    while (!headings.isEmpty() && headings.last().end == length)
        headings.removeLast();
    if (headings.isEmpty())
        return {{{0, 0}, {0, length}}};
    QList<Segment> segments;
    if (headings.first().start != 0)
        segments.append(Segment {{0, 0}, {0, headings.first().start}});
    for (qsizetype i = 0; i + 1 < headings.size(); ++i)
        segments.append(Segment {headings[i], {headings[i].end, headings[i + 1].start}});
    segments.append(Segment {headings.last(), {headings.last().end, length}});
    return segments;
}

// What stands for a heading: a short first line if text follows it. Else the text keeps all, and its first words are repeated.
Segment withHeading(const QString& text, TextRange all)
{
    const auto isBreak = [](QChar unit) { return unit == u'\n' || unit == u'\r'; };
    const auto isVisible = [](QChar unit) { return !unit.isSpace(); };
    const auto end = text.begin() + all.end;
    const auto first = std::find_if(text.begin() + all.start, end, isVisible);
    const auto lineEnd = std::find_if(first, end, isBreak);
    const TextRange line {first - text.begin(), lineEnd - text.begin()};
    if (headingWidth(QStringView(first, lineEnd)) <= kLongestHeading)
        return {line, std::any_of(lineEnd, end, isVisible) ? TextRange {line.end, all.end} : all};
    // Behind an opening mark.
    const auto isMark = [](QChar unit) { return BookExp::punctuation().hasMatch(unit); };
    const auto word = std::find_if_not(first, lineEnd, isMark);
    const auto wordEnd = std::find_if(word, lineEnd, isMark);
    const TextRange words {word - text.begin(), wordEnd - text.begin()};
    return {{words.start, words.length() <= kLongestHeading ? words.end : words.start + kCutHeading}, all};
}

// Where the part that begins at `from` ends: best behind one of the first of these breaks.
qsizetype cutOf(const QString& text, qsizetype from, qint64 maxLength, QList<Regex>& breaks)
{
    if (text.size() - from < maxLength)
        return text.size();
    const qsizetype earliest = from + std::max<qint64>(maxLength - kCutMargin, 1);
    while (!breaks.isEmpty()) {
        if (const auto found = breaks.first().match(text, earliest))
            return found->end();
        // Nor will the parts behind this one find any.
        breaks.removeFirst();
    }
    return earliest;
}

QList<Part> splitByCount(const QString& text, qsizetype offset, const QString& title, qint64 maxLength)
{
    QList<Part> parts;
    QList<Regex> breaks {BookExp::splitLines(), BookExp::sentence()};
    for (qsizetype from = 0; from < text.size();) {
        const qsizetype to = cutOf(text, from, maxLength, breaks);
        parts.append(Part {{title + u"-("_qs + QString::number(parts.size() + 1) + u')', offset + from, offset + to,
                               StringExt::singleWrap(text.sliced(from, to - from))},
            {}});
        from = to;
    }
    return parts;
}

QList<Part> partsOf(const QString& text, Segment segment, qint64 maxLength)
{
    const QStringView found = QStringView(text).sliced(segment.heading.start, segment.heading.length());
    std::optional<qint64> beginning;
    if (found.isEmpty() || headingWidth(found) > kLongestHeading) {
        beginning = segment.heading.start;
        segment = withHeading(text, {segment.heading.start, segment.body.end});
    }
    const auto& [heading, body] = segment;
    const QString title = StringExt::trim(BookExp::splitLines().replace(text.sliced(heading.start, heading.length()), u" "_qs));
    const QString content = text.sliced(body.start, body.length());
    if (content.size() > maxLength)
        return splitByCount(content, body.start, title, maxLength);
    return {{{title, body.start, body.end, StringExt::singleWrap(content)}, beginning}};
}

// Gives the text of a chapter that is hardly longer than its heading to the one before, or takes that of the next.
QList<TxtChapter> merged(const QString& text, const QList<Part>& parts)
{
    QList<Part> result;
    for (const Part& part : parts) {
        if (result.isEmpty() || result.last().end - result.last().beginning.value_or(result.last().start) >= kShortest) {
            result.append(part);
            continue;
        }
        Part& last = result.last();
        last.end = part.end;
        if (last.title.isEmpty() || (last.beginning && !part.beginning)) {
            qDebug().noquote() << "prev:" << last.title << "<- chapter:" << part.title;
            last.title = part.title;
            // Its first line is text again.
            last.start = last.beginning.value_or(last.start);
            last.beginning.reset();
        }
        last.content = text.sliced(last.start, last.end - last.start);
    }
    return {result.begin(), result.end()};
}

}

QList<TxtChapter> splitTxt(const QString& text, const std::optional<Regex>& heading, qint64 maxLength)
{
    QList<TextRange> headings;
    if (heading) {
        bool limitReached = false;
        for (const auto& match : heading->matchAll(text, &limitReached, kMostHeadings))
            headings.append({match.start(), match.end()});
        // Half a table of contents would be worse than another one.
        if (limitReached)
            headings.clear();
    }
    if (headings.isEmpty())
        headings = findTxtHeadings(text);
    qDebug().noquote() << "paragraphs:" << headings.size();

    QList<Part> parts;
    for (const Segment& segment : segmentsBetween(headings, text.size()))
        parts += partsOf(text, segment, maxLength);
    QList<TxtChapter> chapters = merged(text, parts);
    // Most of the time goes there.
    QtConcurrent::blockingMap(chapters, [](TxtChapter& chapter) {
        if (chapter.title.isEmpty())
            chapter.title = kNothing;
        chapter.content = StringExt::pureContent(chapter.content.isEmpty() ? kNothing : chapter.content);
    });
    return chapters;
}

qint64 txtWordCount(const QString& text)
{
    static const auto isWhite = [] {
        std::array<bool, 0x10000> table {};
        for (uint unit = 0; unit < table.size(); ++unit)
            table[unit] = CodeUnitSet::spaces().contains(unit);
        return table;
    }();
    return std::count_if(text.utf16(), text.utf16() + text.size(), [](ushort unit) { return !isWhite[unit]; });
}

}

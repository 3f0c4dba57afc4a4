#include "books/txt_splitter.h"

#include "base/code_unit_set.h"
#include "base/string_ext.h"
#include "base/text_split.h"
#include "books/book_exp.h"
#include "books/txt_headings.h"

#include <QDebug>
#include <QtConcurrentMap>

#include <array>

namespace reader {

namespace {

// A match of the rule that is longer is no heading.
constexpr qsizetype kLongestHeading = 30;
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

QList<Segment> segmentsBetween(const QList<TextRange>& headings, qsizetype length)
{
    // A note of one line may look like a heading, and is all there is.
    if (headings.isEmpty() || headings.first().length() == length)
        return {{{0, 0}, {0, length}}};
    QList<Segment> segments;
    if (headings.first().start != 0)
        segments.append(Segment {{0, 0}, {0, headings.first().start}});
    for (qsizetype i = 0; i + 1 < headings.size(); ++i)
        segments.append(Segment {headings[i], {headings[i].end, headings[i + 1].start}});
    if (headings.last().end < length)
        segments.append(Segment {headings.last(), {headings.last().end, length}});
    return segments;
}

// The beginning of the segment's own text, up to its first line break or punctuation mark.
TextRange headingOf(const QString& text, qsizetype start, qsizetype end)
{
    const QString segment = text.sliced(start, end - start);
    static const Regex visible(u"\\S"_qs);
    const auto first = visible.match(segment);
    const qsizetype blank = first ? first->start() : segment.size();
    const auto distanceTo = [&](const Regex& pattern) {
        const auto match = pattern.match(segment, blank);
        return (match ? match->start() : segment.size()) - blank;
    };
    const qsizetype length = std::min(distanceTo(BookExp::newline()), distanceTo(BookExp::punctuation()));
    return {start, std::min(end, start + blank + (length <= kLongestHeading ? length : kCutHeading))};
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

QList<TxtChapter> splitByCount(const QString& text, qsizetype offset, const QString& title, qint64 maxLength)
{
    QList<TxtChapter> parts;
    QList<Regex> breaks {BookExp::splitLines(), BookExp::sentence()};
    for (qsizetype from = 0; from < text.size();) {
        const qsizetype to = cutOf(text, from, maxLength, breaks);
        parts.append({title + u"-("_qs + QString::number(parts.size() + 1) + u')', offset + from, offset + to,
            StringExt::singleWrap(text.sliced(from, to - from))});
        from = to;
    }
    return parts;
}

QList<TxtChapter> chaptersOf(const QString& text, Segment segment, qint64 maxLength)
{
    auto& [heading, body] = segment;
    if (heading.length() > kLongestHeading)
        heading.end = heading.start;
    if (heading.length() == 0) {
        heading = headingOf(text, heading.start, body.end);
        body.start = heading.end;
    }
    const QString title = StringExt::trim(BookExp::splitLines().replace(text.sliced(heading.start, heading.length()), u" "_qs));
    const QString content = text.sliced(body.start, body.length());
    if (content.size() > maxLength)
        return splitByCount(content, body.start, title, maxLength);
    return {{title, body.start, body.end, StringExt::singleWrap(content)}};
}

// Gives the text of a chapter that is hardly longer than its heading to the one before, or takes that of the next.
QList<TxtChapter> merged(const QString& text, const QList<TxtChapter>& chapters, const Regex& heading)
{
    QList<TxtChapter> result;
    for (const TxtChapter& chapter : chapters) {
        if (result.isEmpty() || result.last().end - result.last().start >= kShortest) {
            result.append(chapter);
            continue;
        }
        TxtChapter& last = result.last();
        last.end = chapter.end;
        last.content = text.sliced(last.start, last.end - last.start);
        if (last.title.isEmpty() || (!heading.hasMatch(last.title) && heading.hasMatch(chapter.title))) {
            qDebug().noquote() << "prev:" << last.title << "<- chapter:" << chapter.title;
            last.title = chapter.title;
        }
    }
    return result;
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

    QList<TxtChapter> chapters;
    for (const Segment& segment : segmentsBetween(headings, text.size()))
        chapters += chaptersOf(text, segment, maxLength);
    chapters = merged(text, chapters, heading.value_or(BookExp::chapter()));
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

#include "books/txt/txt_splitter.h"

#include "base/code_unit_set.h"
#include "base/string_ext.h"
#include "books/book_exp.h"
#include "books/txt/txt_headings.h"
#include "books/txt/txt_lines.h"

#include <QDebug>
#include <QScopeGuard>
#include <QThreadPool>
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

struct Section {
    QString title;
    TextRange body;
    // Where the section's first line begins when that stands for a heading.
    std::optional<qsizetype> beginning;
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

// Cuts a chapter that is too long.
QList<TxtChapter> splitByCount(const QString& text, const Section& section, qint64 maxLength)
{
    const QString all = text.sliced(section.body.start, section.body.length());
    if (all.size() <= maxLength)
        return {{section.title, section.body.start, section.body.end, all}};
    QList<TxtChapter> parts;
    QList<Regex> breaks {BookExp::splitLines(), BookExp::sentence()};
    for (qsizetype from = 0; from < all.size();) {
        const qsizetype to = cutOf(all, from, maxLength, breaks);
        parts.append({section.title + u"-("_qs + QString::number(parts.size() + 1) + u')', section.body.start + from,
            section.body.start + to, all.sliced(from, to - from)});
        from = to;
    }
    return parts;
}

Section sectionOf(const QString& text, Segment segment)
{
    std::optional<qsizetype> beginning;
    if (segment.heading.length() == 0) {
        beginning = segment.heading.start;
        segment = withHeading(text, {segment.heading.start, segment.body.end});
    }
    const QString title = text.sliced(segment.heading.start, segment.heading.length());
    return {StringExt::trim(BookExp::splitLines().replace(title, u" "_qs)), segment.body, beginning};
}

// A chapter that is hardly longer than its heading, such as a volume's name, shares the row of the next.
void merge(const QString& text, Section& section, const Section& next)
{
    const qsizetype end = std::exchange(section.body.end, next.body.end);
    if (next.beginning)
        return;
    if (section.title.isEmpty() || section.beginning) {
        qDebug().noquote() << "prev:" << section.title << "<- chapter:" << next.title;
        section.title = next.title;
        // The section's first line is text again.
        section.body.start = section.beginning.value_or(section.body.start);
        section.beginning.reset();
        return;
    }
    section.title += u' ' + next.title;
    // Nothing but the two names stands there.
    if (QStringView(text).sliced(section.body.start, end - section.body.start).trimmed().isEmpty())
        section.body.start = next.body.start;
}

QList<Section> merged(const QString& text, const QList<Section>& sections)
{
    QList<Section> result;
    for (const Section& section : sections) {
        if (!result.isEmpty() && result.last().body.end - result.last().beginning.value_or(result.last().body.start) < kShortest)
            merge(text, result.last(), section);
        else
            result.append(section);
    }
    return result;
}

// No chapters when the rule finds no end of them: half a table of contents would be worse than another one.
QList<TextRange> findByRule(const QString& text, const Regex& rule)
{
    bool limitReached = false;
    QList<TextRange> headings;
    for (const auto& match : rule.matchAll(text, &limitReached, kMostHeadings))
        headings.append({match.start(), match.end()});
    return limitReached ? QList<TextRange>() : headings;
}

}

QList<TxtChapter> splitTxt(const QString& text, const std::optional<Regex>& heading, qint64 maxLength)
{
    QList<TextRange> headings = heading ? findByRule(text, *heading) : QList<TextRange>();
    const bool isRule = !headings.isEmpty();
    if (!isRule)
        headings = findTxtHeadings(text);
    qDebug().noquote() << "paragraphs:" << headings.size();

    QList<Section> sections;
    for (Segment segment : segmentsBetween(headings, text.size())) {
        // A rule may match more than a heading.
        if (isRule && headingWidth(QStringView(text).sliced(segment.heading.start, segment.heading.length())) > kLongestHeading)
            segment.heading.end = segment.heading.start;
        sections.append(sectionOf(text, segment));
    }
    QList<TxtChapter> chapters;
    for (const Section& section : merged(text, sections))
        chapters += splitByCount(text, section, maxLength);
    // Most of the time goes there. Who calls it from the pool lends it the thread meanwhile: it may be the only one.
    QThreadPool::globalInstance()->releaseThread();
    const auto back = qScopeGuard([] { QThreadPool::globalInstance()->reserveThread(); });
    QtConcurrent::blockingMap(chapters, [](TxtChapter& chapter) {
        if (chapter.title.isEmpty())
            chapter.title = kNothing;
        chapter.content = StringExt::wholeContent(chapter.content);
        if (chapter.content.isEmpty())
            chapter.content = kNothing;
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

#include "books/txt_headings.h"

#include "books/book_exp.h"
#include "books/txt_latin_headings.h"
#include "books/txt_numbering.h"

#include <QDebug>
#include <QHash>

#include <algorithm>

namespace reader {

namespace {

struct Candidate {
    TextRange range;
    QString text;
};
using Candidates = QList<Candidate>;

Candidates chosen(const Candidates& candidates, const std::function<bool(const QString&)>& fits)
{
    Candidates result;
    std::ranges::copy_if(candidates, std::back_inserter(result), [&](const Candidate& each) { return fits(each.text); });
    return result;
}

Candidates findCandidates(const QString& text)
{
    // With more, it is a table of numbers.
    constexpr qsizetype kMostCandidates = 500'000;
    bool limitReached = false;
    const auto matches = BookExp::chapter().matchAll(text, &limitReached, kMostCandidates);
    Candidates candidates;
    for (const auto& match : limitReached ? QList<Regex::Match>() : matches)
        candidates.append({{match.start(), match.end()}, match.text()});
    return candidates;
}

bool startsWithDi(const QString& line) { return line.startsWith(u'第') || BookExp::whiteDi().hasMatch(line); }

bool readsLikeSentence(const QString& line)
{
    const auto marks = BookExp::chapterPunctuation().matchAll(line);
    if (marks.isEmpty())
        return false;
    const auto number = BookExp::chapterAllDigit().match(line);
    if (marks.size() >= 3 || (number && marks.first().start() < number->start()))
        return true;
    static const Regex whiteSpace(u"\\s+"_qs);
    return BookExp::chapterAllDigit().replace(whiteSpace.replace(line, QString()), QString()).size() >= 15;
}

// Headings carry their number at the same place of the line: the largest group of candidates that do.
Candidates getMaxTuples(const Candidates& candidates, const Regex& number)
{
    // In the order in which the places were met.
    std::vector<std::pair<qsizetype, Candidates>> groups;
    for (const Candidate& candidate : candidates) {
        const auto match = number.match(candidate.text);
        if (!match)
            continue;
        const auto group = std::ranges::find(groups, match->start(), &std::pair<qsizetype, Candidates>::first);
        if (group == groups.end())
            groups.emplace_back(match->start(), Candidates {candidate});
        else
            group->second.append(candidate);
    }
    Candidates largest;
    for (const auto& group : groups) {
        if (group.second.size() >= largest.size())
            largest = group.second;
    }
    return largest;
}

Candidates byNumbers(Candidates candidates)
{
    candidates.removeIf([](const Candidate& each) { return readsLikeSentence(each.text); });
    const auto count = [&](const Regex& number) {
        return std::ranges::count_if(candidates, [&](const Candidate& each) { return number.hasMatch(each.text); });
    };
    qDebug().noquote() << "digit:" << count(BookExp::chapterDigit()) << "zhDigit:" << count(BookExp::chapterZhDigit());
    const Candidates digits = getMaxTuples(candidates, BookExp::chapterDigit());
    const Candidates zhDigits = getMaxTuples(candidates, BookExp::chapterZhDigit());
    return digits.size() > zhDigits.size() ? digits : zhDigits;
}

QList<TextRange> findByLook(const QString& text)
{
    const Candidates all = findCandidates(text);
    const auto clean = std::ranges::count_if(
        all, [](const Candidate& each) { return BookExp::chapterPunctuation().matchAll(each.text).size() < 2; });
    const double threshold = double(clean) * 0.1;

    const Candidates zhj = chosen(all, [](const QString& line) { return BookExp::chapterZHJ().hasMatch(line); });
    const Candidates& candidates = double(zhj.size()) > threshold ? zhj : all;
    const Candidates di = chosen(candidates, startsWithDi);
    const Candidates headings = double(di.size()) > threshold ? di : byNumbers(candidates);

    qDebug().noquote() << "di:" << di.size() << "zhj:" << zhj.size() << "clean:" << clean << "list:" << all.size()
                       << "tuples:" << headings.size();
    QList<TextRange> ranges;
    for (const Candidate& heading : headings)
        ranges.append(heading.range);
    return ranges;
}

// A table of contents at the beginning has the same lines as the headings that follow, and no text between them.
QList<TextRange> withoutContents(const QString& text, const QList<TextRange>& headings)
{
    constexpr qsizetype fewest = 3;
    const auto lineOf = [&](TextRange range) { return QStringView(text).sliced(range.start, range.length()).trimmed(); };
    QHash<QStringView, qsizetype> last;
    for (qsizetype i = 0; i < headings.size(); ++i)
        last[lineOf(headings[i])] = i;
    qsizetype count = 0;
    while (count < headings.size() && last[lineOf(headings[count])] > count
        && (count == 0 || lineOf({headings[count - 1].end, headings[count].start}).isEmpty()))
        ++count;
    return count < fewest ? headings : headings.sliced(count);
}

}

double headingWidth(QStringView text)
{
    double width = 0;
    for (const QChar unit : text)
        width += unit.isSpace() ? 0 : unit < u'\u2E80' ? 1.0 / 3 : 1;
    return width;
}

QList<TextRange> findTxtHeadings(const QString& text)
{
    const QList<TextRange> latin = latinHeadings(text);
    return latin.isEmpty() ? withoutContents(text, countingHeadings(text, findByLook(text))) : latin;
}

}

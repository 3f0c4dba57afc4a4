/*
 * Finds headings in a text of mainly Latin letters by reading each line from its beginning: a word
 * such as "Chapter", a number in digits, Roman signs or words, and perhaps a title. latinHeadings
 * turns lines into Heading records, takes out lists and then tables of contents, and at last
 * decides whether numbers without such a word count as chapters. It gives nothing when too many
 * characters are wide or fewer than two numbered headings remain. The ranges it returns are in the
 * order of the text.
 */
#include "books/txt_latin_headings.h"

#include <QHash>

#include <algorithm>

namespace reader {

namespace {

// In the measure of headingWidth, where a Latin letter is a third: about 90 letters.
constexpr double kLongest = 30;
// Entries of a table of contents follow each other more closely than chapters.
constexpr qsizetype kListGap = 100;

// The kinds from `bare` on have no word to vouch for them, so they stay only if their numbers
// count up and no chapter is named as such.
enum class Kind {
    volume,
    chapter,
    // Without a number, such as a prologue.
    named,
    // Only a number.
    bare,
    // One with a title: "IV. Water", "4. Water".
    romanItem,
    digitItem,
};

struct Heading {
    TextRange line;
    Kind kind = Kind::bare;
    // For a named heading this is a hash of its word, so that isLike tells a prologue from an
    // epilogue.
    int number = 0;

    bool isLike(const Heading& other) const { return kind == other.kind && number == other.number; }
};
using Headings = QList<Heading>;

// Reads from the right and subtracts a sign smaller than the greatest so far: "XIV" gives 5, then
// 4, then 14. Any other character, a small letter too, makes the whole word 0.
int romanNumber(QStringView word)
{
    static const QHash<QChar, int> values {{'I', 1}, {'V', 5}, {'X', 10}, {'L', 50}, {'C', 100}};
    int number = 0, before = 0;
    for (auto sign = word.rbegin(); sign != word.rend(); ++sign) {
        const int value = values.value(*sign);
        if (value == 0)
            return 0;
        number += value < before ? -value : value;
        before = std::max(before, value);
    }
    return number;
}

// 0 for all other words.
int spelledNumber(QStringView word)
{
    static const auto values = [] {
        static constexpr std::pair<const char*, int> words[] {{"one first", 1}, {"two second", 2}, {"three third", 3},
            {"four fourth", 4}, {"five fifth", 5}, {"six sixth", 6}, {"seven seventh", 7}, {"eight eighth", 8}, {"nine ninth", 9},
            {"ten tenth", 10}, {"eleven eleventh", 11}, {"twelve twelfth", 12}, {"thirteen thirteenth", 13},
            {"fourteen fourteenth", 14}, {"fifteen fifteenth", 15}, {"sixteen sixteenth", 16}, {"seventeen seventeenth", 17},
            {"eighteen eighteenth", 18}, {"nineteen nineteenth", 19}, {"twenty twentieth", 20}, {"thirty thirtieth", 30},
            {"forty fortieth", 40}, {"fifty fiftieth", 50}, {"sixty sixtieth", 60}, {"seventy seventieth", 70},
            {"eighty eightieth", 80}, {"ninety ninetieth", 90}, {"hundred hundredth", 100}};
        QHash<QString, int> values;
        for (const auto& [forms, value] : words) {
            for (const QString& form : QString::fromLatin1(forms).split(u' '))
                values.insert(form, value);
        }
        return values;
    }();
    return values.value(word.toString().toLower());
}

// The whole word must match, in any case of letters: "CHAPTER" does, "Chapters" does not.
std::optional<Kind> kindOf(QStringView word)
{
    static const QHash<QString, Kind> kinds = [] {
        QHash<QString, Kind> kinds;
        for (const auto& [words, kind] : {std::pair(u"volume book part section act"_qs, Kind::volume),
                 std::pair(u"chapter canto stave episode scene letter"_qs, Kind::chapter),
                 std::pair(u"prologue epilogue preface foreword introduction afterword interlude postscript"_qs, Kind::named)}) {
            for (const QString& each : words.split(u' '))
                kinds.insert(each, kind);
        }
        return kinds;
    }();
    const auto kind = kinds.constFind(word.toString().toLower());
    return kind == kinds.cend() ? std::nullopt : std::optional(*kind);
}

// Reads a line from its beginning.
class Reading {
public:
    explicit Reading(QStringView line) : m_rest(line) { }

    QStringView rest() const { return m_rest; }
    QStringView word() const
    {
        return runOf([](QChar unit) { return unit.isLetter(); });
    }
    // The word must be what the rest begins with. Blanks behind it go too, while number() leaves
    // them, since isTitle needs to see them.
    void skip(QStringView word) { m_rest = m_rest.sliced(word.size()).trimmed(); }

    // 0 when there is none.
    int number()
    {
        if (const QStringView digits = runOf([](QChar unit) { return unit >= u'0' && unit <= u'9'; }); !digits.isEmpty()) {
            m_rest = m_rest.sliced(digits.size());
            // Five digits or more are no heading's number; they are taken off the rest all the
            // same.
            return digits.size() < 5 ? digits.toInt() : 0;
        }
        // Tried before the spelled numbers, none of which consists of Roman signs alone, so "I" is
        // 1 here.
        if (const int roman = romanNumber(word()); roman > 0) {
            m_rest = m_rest.sliced(word().size());
            return roman;
        }
        // "One Hundred and Twenty-One".
        int number = 0;
        // `next` runs ahead, and the rest follows only behind a word that is a number. In the
        // example the sum goes 1, 100, 100 at "and", 120, 121. In "One Hundred and Water" the
        // "and" stays in the rest.
        for (QStringView next = m_rest;;) {
            const Reading reading(next);
            const QStringView word = reading.word();
            const int value = spelledNumber(word);
            if (value == 0 && (number < 100 || word.compare(u"and", Qt::CaseInsensitive) != 0))
                return number;
            // A hundred multiplies what came before it, and counts once when nothing did.
            number = value == 100 ? std::max(number, 1) * value : number + value;
            next = next.sliced(word.size());
            if (value > 0)
                m_rest = next;
            if (next.isEmpty() || (next.front() != u' ' && next.front() != u'-'))
                return number;
            next = next.sliced(1);
        }
    }

private:
    template <typename Fits> QStringView runOf(const Fits& fits) const
    {
        return m_rest.first(std::ranges::find_if_not(m_rest, fits) - m_rest.begin());
    }

    QStringView m_rest;
};

// What may follow a heading's number: nothing, or a title, but no sentence that goes on.
bool isTitle(QStringView rest)
{
    // After a mark anything may follow. After a blank, "Chapter 2 Water" passes and "Chapter 2
    // was" does not; nor does "Part 3rd", which has neither. The rest must not end in blanks, or
    // front() could meet an empty view.
    static const QString marks = u".:-–—"_qs;
    if (rest.isEmpty() || marks.contains(rest.front()))
        return true;
    return rest.front().isSpace() && !rest.trimmed().front().isLower();
}

// Expects a line without blanks at its ends. The range in the result stays empty until
// linesLikeHeadings sets it.
std::optional<Heading> headingIn(QStringView line)
{
    if (line.isEmpty() || line.front().isLower() || line.endsWith(u',') || headingWidth(line) > kLongest)
        return {};
    Reading reading(line);
    const QStringView word = reading.word();
    const auto kind = kindOf(word);
    if (kind)
        reading.skip(word);
    // Looks at the line itself, because skip() has removed the blank that isTitle asks for.
    if (kind == Kind::named)
        return isTitle(line.sliced(word.size())) ? std::optional(Heading {{}, *kind, int(qHash(word.toString().toLower()))})
                                                 : std::nullopt;
    // "Book the First".
    if (kind && reading.word().compare(u"the", Qt::CaseInsensitive) == 0)
        reading.skip(reading.word());
    const int number = reading.number();
    if (number == 0)
        return {};
    if (kind)
        return isTitle(reading.rest()) ? std::optional(Heading {{}, *kind, number}) : std::nullopt;
    if (reading.rest().isEmpty() || reading.rest() == u".")
        return Heading {{}, Kind::bare, number};
    // "IV. Water" and "4. Water" pass. "One. Water" does not, as a line that begins with a letter
    // needs a Roman number here, and "4.5" has no blank behind its dot.
    if (!reading.rest().startsWith(u". ") || (line.front().isLetter() && romanNumber(word) == 0))
        return {};
    return Heading {{}, line.front().isLetter() ? Kind::romanItem : Kind::digitItem, number};
}

Headings linesLikeHeadings(const QString& text)
{
    Headings headings;
    for (qsizetype from = 0; from < text.size();) {
        const auto end = std::find_if(text.begin() + from, text.end(), [](QChar c) { return c == u'\n' || c == u'\r'; });
        const TextRange line {from, end - text.begin()};
        if (auto heading = headingIn(QStringView(text).sliced(line.start, line.length()).trimmed())) {
            // The range keeps the blanks at the line's ends, which were cut off only for reading.
            heading->line = line;
            headings.append(*heading);
        }
        from = line.end + 1;
    }
    return headings;
}

// A table of contents, at either end of a book. The chapter that follows it has the heading that it began with.
void removeContents(Headings& headings)
{
    constexpr qsizetype fewest = 4;
    for (qsizetype from = 0; from < headings.size();) {
        // `chapter` is the last place in the run where its first heading comes again. It lies
        // behind `from`, so 0 means that there is none.
        qsizetype end = from + 1, chapter = 0;
        while (end < headings.size() && headings[end].line.start - headings[end - 1].line.end < kListGap) {
            if (headings[end].isLike(headings[from]))
                chapter = end;
            ++end;
        }
        // Entries 1 to 4 with the real chapter 1 close behind make a run of five: four are removed
        // and the fifth stays. Without a repetition the whole run goes.
        const qsizetype count = (chapter > 0 ? chapter : end) - from;
        if (end - from >= fewest)
            headings.remove(from, count);
        // After the removal all indexes behind it have moved down by `count`, so this is the first
        // heading behind the run.
        from = end - from >= fewest ? end - count : end;
    }
}

// Entries of other lists look like chapters with a title, too.
void removeLists(Headings& headings)
{
    const auto follows = [&](qsizetype i) {
        return i > 0 && i < headings.size() && headings[i].kind == headings[i - 1].kind
            && headings[i].number == headings[i - 1].number + 1 && headings[i].line.start - headings[i - 1].line.end < kListGap;
    };
    Headings kept;
    for (qsizetype i = 0; i < headings.size(); ++i) {
        // Looking both ways catches the first entry of a list too, which follows nothing. Only
        // digits with a title are dropped; other kinds pass through.
        if (headings[i].kind != Kind::digitItem || !(follows(i) || follows(i + 1)))
            kept.append(headings[i]);
    }
    headings = kept;
}

// Numbers stand in many places. Those of chapters count up, perhaps anew in each volume.
bool countUp(const Headings& headings, Kind kind)
{
    constexpr int fewest = 3;
    constexpr double most = 0.8;
    int count = 0, steps = 0, before = 0;
    for (const Heading& heading : headings) {
        if (heading.kind != kind)
            continue;
        ++count;
        // Since `before` starts at 0, a series should begin with 1. 1, 2, 3, 1, 2 has five steps
        // of five, but 1, 2, 4, 5 only three of four, which is too few.
        steps += heading.number == before + 1 || (before > 1 && heading.number == 1);
        before = heading.number;
    }
    return count >= fewest && steps >= most * count;
}

}

QList<TextRange> latinHeadings(const QString& text)
{
    const auto isWide = [](QChar unit) { return unit >= u'\u2E80'; };
    if (std::ranges::count_if(text, isWide) * 10 > text.size())
        return {};
    Headings headings = linesLikeHeadings(text);
    removeLists(headings);
    removeContents(headings);
    // Asked only after lists and tables are gone, so that chapters named merely in a removed table
    // don't rule out the numbers.
    const bool hasChapters = std::ranges::count(headings, Kind::chapter, &Heading::kind) > 0;
    for (const Kind kind : {Kind::bare, Kind::romanItem, Kind::digitItem}) {
        // Each kind is judged by itself, so more than one may stay. Volumes and named headings are
        // not touched.
        if (hasChapters || !countUp(headings, kind))
            headings.removeIf([=](const Heading& heading) { return heading.kind == kind; });
    }
    // A preface and an epilogue alone, or with a single number, don't make a division into
    // chapters.
    if (std::ranges::count_if(headings, [](const Heading& heading) { return heading.kind != Kind::named; }) < 2)
        return {};
    QList<TextRange> lines;
    for (const Heading& heading : std::as_const(headings))
        lines.append(heading.line);
    return lines;
}

}

/*
 * Reads headings in Latin letters, such as "Chapter Twelve" or "IV. Water", and adds one reading
 * at most for a line. A cursor walks the line from its front: a keyword gives the kind, the number
 * is taken off, and what is left must pass as a title. Apart from the short "V1C12", a line
 * without a known keyword can only become an item. The order of calls matters, since skip trims
 * the rest while number leaves the blank that isTitle looks for.
 */
#include "books/txt/txt_heading_line.h"

#include <QHash>

#include <algorithm>
#include <optional>

namespace reader {

namespace {

using Kind = HeadingLine::Kind;

// Hardly any other line looks like "Chapter Twelve".
constexpr double kPlain = 1.5;

// Goes from right to left and subtracts a sign smaller than the largest so far: "XIV" is 5 - 1 +
// 10 = 14. An empty word or any letter outside the table, small ones included, gives 0.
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

// The case of the word does not matter. An empty result is no failure: readLatinHeadingLine then
// goes on to look for a bare number.
std::optional<Kind> kindOf(QStringView word)
{
    static const QHash<QString, Kind> kinds = [] {
        QHash<QString, Kind> kinds;
        for (const auto& [words, kind] : {std::pair(u"volume vol book part section act"_qs, Kind::volume),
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
    // Holds only a view, so the text must outlive it.
    explicit Reading(QStringView line) : m_rest(line) { }

    QStringView rest() const { return m_rest; }
    QStringView word() const
    {
        return runOf([](QChar unit) { return unit.isLetter(); });
    }
    // Cuts by length and does not compare, so the word must stand at the front of the rest.
    void skip(QStringView word) { m_rest = m_rest.sliced(word.size()).trimmed(); }

    // 0 when there is none.
    int number()
    {
        if (const QStringView digits = runOf([](QChar unit) { return unit >= u'0' && unit <= u'9'; }); !digits.isEmpty()) {
            m_rest = m_rest.sliced(digits.size());
            // More than four digits are taken off the rest but count as no number.
            return digits.size() < 5 ? digits.toInt() : 0;
        }
        // The whole word must be Roman: "IV" gives 4, while "Water" goes on to the spelled
        // numbers.
        if (const int roman = romanNumber(word()); roman > 0) {
            m_rest = m_rest.sliced(word().size());
            return roman;
        }
        // "One Hundred and Twenty-One".
        int number = 0;
        for (QStringView next = m_rest;;) {
            const Reading reading(next);
            const QStringView word = reading.word();
            const int value = spelledNumber(word);
            // "and" may join only once 100 is reached; before that it ends the number.
            if (value == 0 && (number < 100 || word.compare(u"and", Qt::CaseInsensitive) != 0))
                return number;
            // The example above runs 1, 1 * 100 = 100, 100 again for "and", 120, 121. With max a
            // "Hundred" by itself is 100 and not 0.
            number = value == 100 ? std::max(number, 1) * value : number + value;
            next = next.sliced(word.size());
            // The rest moves only past words with a value, so an "and" without a number behind it
            // stays there for isTitle.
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

// "Chapter 12" behind "Volume 1", "Ch.12" behind "Vol.1", "C12" behind "V1".
std::optional<HeadingLine> chapterBehindVolume(QStringView rest)
{
    Reading reading(rest.trimmed());
    const QStringView word = reading.word();
    // A single letter counts only as a capital, "ch" in either case.
    const bool isShort = word.compare(u"ch", Qt::CaseInsensitive) == 0 || word == u"C";
    if (kindOf(word) != Kind::chapter && !isShort)
        return {};
    reading.skip(word);
    if (reading.rest().startsWith(u'.'))
        reading.skip(u".");
    const int number = reading.number();
    // The volume's number is not kept. The form is the same as for "Chapter 12" alone, so both
    // ways of writing count together.
    return number > 0 ? std::optional(HeadingLine {Kind::chapter, qHash(word.toString().toLower()), number, kPlain})
                      : std::nullopt;
}

// "V1C12 归途". By itself the letter is a Roman number.
std::optional<HeadingLine> chapterInLetters(QStringView line)
{
    // A digit must follow at once, so "V. Water" is left to the Roman numbers. For "V1C12" the
    // cursor then takes off the 1 and hands on "C12".
    if (line.size() < 2 || line[0] != u'V' || !line[1].isDigit())
        return {};
    Reading reading(line.sliced(1));
    return reading.number() > 0 ? chapterBehindVolume(reading.rest()) : std::nullopt;
}

// What may follow a heading's number: nothing, or a title, but no sentence that goes on.
bool isTitle(QStringView rest)
{
    static const QString marks = u".:-–—"_qs;
    if (rest.isEmpty() || marks.contains(rest.front()))
        return true;
    // "Chapter 3 Water" passes, "Chapter 3 was long" does not. front() finds a character, because
    // the line came without blanks at its end.
    return rest.front().isSpace() && !rest.trimmed().front().isLower();
}

// "*** Chapter 3 ***", "[3]".
QStringView withoutOrnaments(QStringView line)
{
    // Both ends are cut here, so a closing "***" or "]" is not left to be judged as a title.
    const auto isOrnament = [](QChar unit) { return unit.isSpace() || u"*#=~_-–—•|[](){}<>"_qs.contains(unit); };
    while (!line.isEmpty() && isOrnament(line.front()))
        line = line.sliced(1);
    while (!line.isEmpty() && isOrnament(line.back()))
        line.chop(1);
    return line;
}

// "Kapitel 3", "Ch. 3", "Day 3": whatever the word is, the numbers tell.
void readForeign(QStringView line, std::vector<HeadingLine>& readings)
{
    // Begins anew with the whole line, as the caller's cursor has already moved.
    Reading reading(line);
    const QStringView word = reading.word();
    reading.skip(word);
    if (reading.rest().startsWith(u". "))
        reading.skip(u".");
    if (word.isEmpty())
        return;
    // The word is in the form as it is written, so "Day 3" counts with "Day 4" but not with
    // "Kapitel 4".
    if (const int number = reading.number(); number > 0 && isTitle(reading.rest()))
        readings.push_back({Kind::item, qHashMulti(3, word), number, 0});
}

}

void readLatinHeadingLine(QStringView whole, std::vector<HeadingLine>& readings)
{
    const QStringView line = withoutOrnaments(whole);
    // A small letter in front or a comma at the end marks a piece of a sentence.
    if (line.isEmpty() || line.front().isLower() || line.endsWith(u','))
        return;
    if (const auto chapter = chapterInLetters(line))
        return readings.push_back(*chapter);
    Reading reading(line);
    const QStringView word = reading.word();
    const auto kind = kindOf(word);
    if (kind)
        reading.skip(word);
    // "Vol.1 Ch.12".
    if (kind && reading.rest().startsWith(u'.'))
        reading.skip(u".");
    if (kind == Kind::named) {
        // Measured on the line and not on the cursor, since skip has trimmed the blank that
        // isTitle must see.
        if (isTitle(line.sliced(word.size())))
            readings.push_back({*kind, qHash(word.toString().toLower()), 0, 1});
        return;
    }
    // "Book the First".
    if (kind && reading.word().compare(u"the", Qt::CaseInsensitive) == 0)
        reading.skip(reading.word());
    const int number = reading.number();
    if (number == 0) {
        readForeign(line, readings);
        return;
    }
    // Forms: the word, a bare number, and one with a title, "IV. Water" or "4. Water".
    const QStringView rest = reading.rest();
    // "Volume 1 Chapter 12" is read as chapter 12 and not as a volume.
    if (const auto chapter = kind == Kind::volume ? chapterBehindVolume(rest) : std::nullopt) {
        readings.push_back(*chapter);
    } else if (kind) {
        if (isTitle(rest))
            readings.push_back({*kind, qHash(word.toString().toLower()), number, kPlain});
    } else if (rest.isEmpty() || rest == u".") {
        // "12", "XII" and "Twelve." share this form.
        readings.push_back({Kind::item, 1, number, 0});
    } else if (line.front().isLetter() ? rest.startsWith(u". ") && romanNumber(word) > 0 : isTitle(rest)) {
        readings.push_back({Kind::item, qHashMulti(2, line.front().isLetter(), rest.front()), number, 0});
    }
}

}

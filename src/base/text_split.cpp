/*
 * Turns the text of a chapter into paragraphs without markup, and cuts texts into short pieces for
 * speech. cleanParagraphs() strips the tags, splits at line breaks and cuts long paragraphs
 * between their sentences; pureContent() then drops a repeated block. The splitting works on
 * offsets whose ranges follow each other without gaps, and the merging helpers rely on that.
 * Fragments take another way: they are glued from the pieces between separators, then merged or
 * cut by length alone.
 */
#include "base/string_ext.h"

#include "base/html.h"

namespace reader {

namespace {

constexpr qsizetype kLongParagraph = 500;
constexpr qsizetype kShortParagraph = 100;
constexpr qsizetype kRepeatedBlock = 5;
constexpr qsizetype kGluedFragment = 100;
constexpr qsizetype kLastFragment = 20;
// A glued fragment of 100 can take a last one of up to 19 and still stay within this.
constexpr qsizetype kLongestFragment = 120;

// Whether a picture may stand for a character: its tag tells the height of a line, or no size at all. The reader of web pages
// (script/story/page.js) takes the same bounds.
bool isCharacterSized(const QString& image)
{
    constexpr double smallest = 2;
    constexpr double largest = 60;
    // A width of 20 or 1.2em passes, one of 100% fails whatever its number. The lookbehind keeps
    // out names such as max-width, where a hyphen stands before the word.
    static const Regex side(u"(?<=[\\s;\"'])(?:width|height)\\s*[:=]\\s*[\"']?([\\d.]+)(%|[a-z]*)"_qs, Regex::IgnoreCase);
    return std::ranges::all_of(side.matchAll(image), [](const Regex::Match& match) {
        const double size = match.text(1).toDouble();
        const QString unit = match.text(2).toLower();
        return unit.endsWith(u"em") || (unit != u"%" && size > smallest && size <= largest);
    });
}

// Sites draw some characters, so that nobody copies them. Without its name one leaves a gap that shows.
QString withDrawnCharacters(const QString& html)
{
    // The alt text must be a single letter, with the same quote on both sides or none at all.
    static const Regex named(
        u"<img\\b[^>]*\\salt\\s*=\\s*([\"']?)(\\p{L})\\1(?=[\\s/>])[^>]*>"_qs, Regex::IgnoreCase | Regex::Unicode);
    // Both neighbours must be Han characters, so an image beside another image is left alone.
    static const Regex nameless(u"(?<=\\p{Script=Han})<img\\b[^>]*>(?=\\p{Script=Han})"_qs, Regex::IgnoreCase | Regex::Unicode);
    if (!html.contains(u"<img", Qt::CaseInsensitive))
        return html;
    // Names go first, because a letter put in here may be the neighbour that a nameless image
    // needs. Between 我 and 好, an image named 们 and a nameless one give 我们□好. An image of another
    // size keeps its whole tag, which is group 0.
    const QString withNames
        = named.replace(html, [](const Regex::Match& match) { return match.text(isCharacterSized(match.text()) ? 2 : 0); });
    return nameless.replace(
        withNames, [](const Regex::Match& match) { return isCharacterSized(match.text()) ? u"□"_qs : match.text(); });
}

QString withoutMarkup(const QString& text)
{
    if (!RegExps::htmlTag().hasMatch(text))
        return text;
    // Readings above characters would stand between them.
    static const Regex readings(u"<(rt|rp)\\b[^>]*>[^<]*</\\1>"_qs, Regex::IgnoreCase);
    // Drawn characters are put in while the tags are still there to read name and size from.
    const QString html = readings.replace(withDrawnCharacters(text), QString());
    const HtmlNode page = parseHtml(u"<div>"_qs + html + u"</div>"_qs);
    // A page that is nested too deeply to be parsed still loses its tags.
    return page ? page.text() : RegExps::htmlTag().replace(text, QString());
}

QList<ParagraphRange> rangesBetween(const QString& text, const Regex& pattern)
{
    // Each range ends behind its match: split at "\n", "ab\ncd" gives {0, 3} and {3, 5}. A
    // separator at the very end leaves no empty range behind it.
    QList<ParagraphRange> ranges;
    qsizetype end = 0;
    for (const Regex::Match& match : pattern.matchAll(text)) {
        ranges.append({end, match.end()});
        end = match.end();
    }
    if (end < text.size())
        ranges.append({end, text.size()});
    return ranges;
}

// Joins short paragraphs until they exceed 100 together.
QList<ParagraphRange> mergeShortOnes(const QList<ParagraphRange>& ranges)
{
    QList<ParagraphRange> result;
    // Where the short ranges gathered so far begin; empty when none is waiting.
    std::optional<qsizetype> pending;
    // Lengths of 40, 60 and 30 become one range of 130, since 100 does not exceed the bound yet. A
    // long range behind a waiting one is joined to it: 40 and 450 make 490.
    for (const ParagraphRange& range : ranges) {
        if (!pending) {
            if (range.length() >= kShortParagraph)
                result += range;
            else
                pending = range.start;
        } else if (range.end - *pending > kShortParagraph) {
            result.append({*pending, range.end});
            pending.reset();
        }
    }
    // What still waits at the end is kept, even when it is short.
    if (pending && *pending < ranges.last().end)
        result.append({*pending, ranges.last().end});
    return result;
}

void mergeLast(QList<ParagraphRange>& ranges)
{
    // A single range stays, however short, as there is none before it to join.
    if (ranges.size() < 2 || ranges.last().length() >= kShortParagraph)
        return;
    const qsizetype end = ranges.takeLast().end;
    ranges.last().end = end;
}

// "Mr. Smith", "J. R. R. Tolkien", "am 3. Mai": the mark belongs to the word before it.
bool isAbbreviated(const QString& text, qsizetype mark)
{
    constexpr qsizetype longest = 4;
    // A dot behind a digit or at the very start of the text counts as well; other marks never do.
    if (text[mark] != u'.' || mark == 0 || text[mark - 1].isDigit())
        return text[mark] == u'.';
    qsizetype start = mark;
    while (start > 0 && text[start - 1].isLetter())
        --start;
    // "Prof." counts with its four letters, "Smith." is too long and "etc." begins with a small
    // letter.
    return start < mark && mark - start <= longest && text[start].isUpper();
}

// Whether a new sentence may begin there, behind this mark.
bool canBegin(const QString& text, qsizetype place, QChar mark)
{
    // Noted before the blanks are skipped, and needed only below U+2E80, where the CJK blocks
    // begin: behind "。" or before a Han character a sentence may begin without a blank. The caller
    // makes sure that the place lies inside the text.
    const bool isApart = text[place].isSpace();
    while (place < text.size() && text[place].isSpace())
        ++place;
    if (place == text.size())
        return true;
    const QChar first = text[place];
    const auto category = first.category();
    if (category == QChar::Punctuation_InitialQuote)
        return true;
    // A comma or a dash behind the mark carries the old sentence on.
    if (category != QChar::Punctuation_Open && first != u'"' && !first.isLetterOrNumber())
        return false;
    // Latin ones stand apart ("49.3", "www.a.b"), and what goes on in small letters is the old one ("Go!" he said).
    return std::max(mark, first) >= u'\u2E80' || (isApart && !first.isLower());
}

// Cuts long paragraphs between their sentences.
QList<ParagraphRange> splitLongOnes(const QString& text, const QList<ParagraphRange>& ranges)
{
    QList<ParagraphRange> result;
    for (const ParagraphRange& range : ranges) {
        if (range.length() <= kLongParagraph) {
            result += range;
            continue;
        }
        // Sentences of 60, 50 and 450 units come out as parts of 110 and 450. A paragraph without
        // any end of a sentence stays whole, however long it is.
        QList<ParagraphRange> parts = mergeShortOnes(StringExt::splitIntoSentences(text.sliced(range.start, range.length())));
        mergeLast(parts);
        // The parts count from the start of the slice, so they are moved back to offsets in the
        // whole text.
        for (const ParagraphRange& part : parts)
            result.append({range.start + part.start, range.start + part.end});
    }
    return result;
}

// Some sites show the first paragraphs of a chapter a second time behind it.
void dropRepetition(QStringList& paragraphs)
{
    // Ten paragraphs or fewer are left as they are.
    if (paragraphs.size() <= 2 * kRepeatedBlock)
        return;
    const auto block = paragraphs.cbegin();
    // A repetition may begin at index 5 at the earliest and needs five paragraphs to compare. Of
    // twelve paragraphs, 7 is the last start tried, and a match there keeps the first seven.
    for (qsizetype start = kRepeatedBlock; start <= paragraphs.size() - kRepeatedBlock; ++start) {
        if (std::equal(block, block + kRepeatedBlock, block + start)) {
            // All that follows the start of the repetition goes too. The iterator still belongs to
            // the old list, so the loop must end here.
            paragraphs = paragraphs.first(start);
            return;
        }
    }
}

QStringList cleanParagraphs(const QString& text)
{
    static const Regex whiteSpace(u"\\s{2,}"_qs);
    // A line break with an indent becomes one "\n", and so do two blanks within a line; a single
    // blank stays.
    const QString content = whiteSpace.replace(withoutMarkup(text), u"\n"_qs);
    QStringList paragraphs;
    // The last range may hold two paragraphs, because a short last one is joined to the one
    // before; singleWrap() keeps a line break between them.
    for (const ParagraphRange& range : StringExt::splitIntoParagraphs(content, true)) {
        if (const QString paragraph = StringExt::singleWrap(content.sliced(range.start, range.length())); !paragraph.isEmpty())
            paragraphs += paragraph;
    }
    return paragraphs;
}

}

QString StringExt::pureContent(const QString& text)
{
    QStringList paragraphs = cleanParagraphs(text);
    // Long paragraphs are cut by now, so their parts count as paragraphs of the block.
    dropRepetition(paragraphs);
    return paragraphs.join(u'\n');
}

QString StringExt::wholeContent(const QString& text) { return cleanParagraphs(text).join(u'\n'); }

QStringList StringExt::pureParagraphs(const QString& text)
{
    QStringList paragraphs;
    for (const QString& line : text.split(u'\n')) {
        // An empty line goes in as {0, 0}, comes back unchanged and is dropped after trimming.
        for (const ParagraphRange& part : splitLongOnes(line, {{0, line.size()}})) {
            if (const QString paragraph = trim(line.sliced(part.start, part.length())); !paragraph.isEmpty())
                paragraphs += paragraph;
        }
    }
    return paragraphs;
}

QString StringExt::singleWrap(const QString& text)
{
    const QString trimmed = trim(text);
    const auto isBreak = [](QChar unit) { return unit == u'\r' || unit == u'\n' || unit == u'\t'; };
    // Most paragraphs have none.
    if (std::ranges::none_of(trimmed, isBreak))
        return trimmed;
    static const Regex lineBreaks(u"[\\r\\n\\t]+"_qs);
    return lineBreaks.replace(trimmed, u"\n"_qs);
}

QList<ParagraphRange> StringExt::splitIntoParagraphs(const QString& text, bool splitLong, bool mergeShort, const Regex& pattern)
{
    QList<ParagraphRange> ranges = rangesBetween(text, pattern);
    // Cut before merging, or short paragraphs that were joined past 500 would be cut again.
    if (splitLong)
        ranges = splitLongOnes(text, ranges);
    if (mergeShort && !ranges.isEmpty())
        ranges = mergeShortOnes(ranges);
    // Happens whatever the flags say: paragraphs of 300 and 40 come out as one of 340.
    mergeLast(ranges);
    return ranges;
}

QList<ParagraphRange> StringExt::splitIntoSentences(const QString& text)
{
    static const QString ends = u".?!。？！"_qs;
    static const QString closing = u"”’」』）)】》〉]"_qs;
    // For `Listen. "Go!" he said. Bye` the ranges are {0, 8}, {8, 23} and {23, 26}: the small "h"
    // keeps the second sentence going behind the quotation.
    QList<ParagraphRange> sentences;
    qsizetype start = 0;
    // A straight one closes what another has opened.
    bool isQuoted = false;
    for (qsizetype i = 0; i < text.size(); ++i) {
        isQuoted ^= text[i] == u'"';
        if (!ends.contains(text[i]))
            continue;
        const qsizetype mark = i;
        // Takes in further marks, as in "?!" or "...", and closing ones. Quotes passed here never
        // reach the toggle above, so the flag is cleared by hand. A straight single quote counts
        // only at the end of a word, not as in "don't".
        for (; i + 1 < text.size(); ++i) {
            const QChar next = text[i + 1];
            const bool isEndOfWord = i + 2 == text.size() || text[i + 2].isSpace();
            if (next == u'"' && isQuoted)
                isQuoted = false;
            else if (!ends.contains(next) && !closing.contains(next) && !(next == u'\'' && isEndOfWord))
                break;
        }
        // Closing marks behind a dot rule out an abbreviation, hence the comparison with the mark.
        // The start stays where it is, so the sentence runs on to a later mark.
        if (i + 1 < text.size() && (!canBegin(text, i + 1, text[mark]) || (i == mark && isAbbreviated(text, mark))))
            continue;
        while (i + 1 < text.size() && text[i + 1].isSpace())
            ++i;
        sentences.append({start, i + 1});
        start = i + 1;
    }
    // A rest without an end mark is a sentence too.
    if (start < text.size())
        sentences.append({start, text.size()});
    return sentences;
}

QStringList StringExt::splitByRegExp(const QString& text, const Regex& pattern)
{
    QStringList pieces;
    for (const ParagraphRange& range : rangesBetween(text, pattern))
        pieces += text.sliced(range.start, range.length());
    return pieces;
}

QStringList StringExt::splitIntoFragments(const QString& text)
{
    QStringList fragments;
    for (const QString& piece : splitByRegExp(text, RegExps::noWords())) {
        if (!fragments.isEmpty() && fragments.last().size() + piece.size() <= kGluedFragment)
            fragments.last() += piece;
        else
            fragments += piece;
    }
    // With 19 units behind a single piece of 115 this makes 134, which mergeByLength() cuts into
    // 68 and 66.
    if (fragments.size() > 1 && fragments.last().size() < kLastFragment) {
        const QString last = fragments.takeLast();
        fragments.last() += last;
    }
    return mergeByLength(fragments, kLongestFragment);
}

QStringList StringExt::mergeByLength(const QStringList& texts, qsizetype maximum)
{
    QStringList merged;
    for (const QString& text : texts) {
        // The rest of a text that was cut may still take in the next one.
        if (!merged.isEmpty() && merged.last().size() + text.size() <= maximum)
            merged.last() += text;
        else
            merged += splitByLength(text, maximum);
    }
    return merged;
}

QStringList StringExt::splitByLength(const QString& text, qsizetype maximum)
{
    // A maximum below 1 cannot divide the text, which then comes back whole.
    if (text.size() <= maximum || maximum < 1)
        return {text};
    // Rounded up, to get pieces of nearly equal size instead of a tiny rest: 250 units with a
    // maximum of 120 give 84, 84 and 82.
    const qsizetype count = (text.size() + maximum - 1) / maximum;
    const qsizetype size = text.size() / count + 1;
    QStringList pieces;
    for (qsizetype start = 0; start < text.size(); start += size)
        pieces += text.mid(start, size);
    return pieces;
}

}

/*
 * Strips what adorns a line, then tries its readings from the surest to the vaguest: an ordinal
 * with 第, a volume, a name without a number, and at last dates and loose numbers. Once
 * readOrdinal, readVolume or readNamed returns true the search ends, even if nothing was added;
 * the later helpers only add, so a line may leave with several readings. The form of a reading is
 * made from what stands round the number, so that headings of one pattern can be counted together.
 * The views are slices of one line, and differences between their ends serve as offsets into it.
 */
#include "books/txt/txt_heading_line.h"

#include "base/numerals.h"
#include "base/regex.h"
#include "books/txt/txt_lines.h"

#include <QSet>

#include <algorithm>

namespace reader {

namespace {

using Kind = HeadingLine::Kind;

// What stands round a number.
enum Form : size_t {
    unitForm, // 第三章
    otherUnitForm, // 第三夜
    volumeForm, // 卷三
    partForm, // 上卷
    bareUnitForm, // 三章
    numberForm, // 三、
    volumeNumberForm, // 1-3
    fractionForm, // 3/120
    bracketForm, // 旧梦（三）
    textForm, // 旧梦 三
    endForm, // 第三章 完
    namedForm,
    dateForm,
};

// How much may stand before a number.
constexpr qsizetype kLongestPrefix = 15;
// Counted in characters, with the blanks of a spaced number. Fifteen decimal digits stay below
// 10^15, so number * mostInVolume in readNumbers, below 10^18, still fits in qint64.
constexpr qsizetype kMostDigits = 15;

const QString kVolumeUnits = u"卷部册冊集季辑輯"_qs;
const QString kChapterUnits = u"章节節回话話幕折篇场場课課则則讲講"_qs;

bool isOneOf(QChar unit, const QString& all) { return all.contains(unit); }

QStringView trimmedStart(QStringView text)
{
    while (!text.isEmpty() && text.front().isSpace())
        text = text.sliced(1);
    return text;
}

// Stars, brackets and lines that adorn a heading.
QStringView withoutOrnaments(QStringView line)
{
    // Without a letter or digit the search stops at end() and the result is empty. Only the front
    // is cut, and the result must stay a slice of the line: readHeadingLine looks at what lies
    // between the two beginnings.
    return line.sliced(std::ranges::find_if(line, [](QChar unit) { return unit.isLetterOrNumber(); }) - line.begin());
}

// 廿 and 卅 are named here because numberIn spells them out before it counts.
bool isNumeral(QChar unit) { return numeral(unit) >= 0 || unit == u'廿' || unit == u'卅'; }

QStringView numberAt(QStringView text) { return text.first(std::ranges::find_if_not(text, isNumeral) - text.begin()); }

// "三 十 二".
QStringView spacedNumberAt(QStringView text)
{
    qsizetype size = numberAt(text).size();
    // A single blank is taken in only if another numeral follows, so the blank before a unit or
    // title stays outside: "三 十 二 章" grows from 1 to 3 to 5 characters.
    while (size > 0 && size + 1 < text.size() && text[size].isSpace() && isNumeral(text[size + 1]))
        size += 1 + numberAt(text.sliced(size + 1)).size();
    return text.first(size);
}

qint64 numberIn(QStringView digits)
{
    QString number = digits.toString();
    number.removeIf([](QChar unit) { return unit.isSpace(); });
    return qint64(numberOf(number.replace(u'廿', u"二十"_qs).replace(u'卅', u"三十"_qs)));
}

// What follows a number or its unit where a title begins, or nothing at all.
bool isApart(QStringView rest) { return rest.isEmpty() || !rest.front().isLetterOrNumber(); }

// Without remarks in brackets, such as the author's thanks.
QString withoutRemarks(QStringView text)
{
    QString result;
    int depth = 0;
    // The depth rises before a character is taken and falls after it, so the brackets themselves
    // go too. A bracket left open drops all behind it; a closing one without a partner stays, as
    // the depth cannot fall below 0.
    for (const QChar unit : text) {
        depth += isOneOf(unit, u"（(【[〔"_qs);
        if (depth == 0)
            result += unit;
        depth -= depth > 0 && isOneOf(unit, u"）)】]〕"_qs);
    }
    return result;
}

bool readsLikeSentence(QStringView rest)
{
    constexpr double longest = 40, longestClause = 15;
    // Remarks go first, so that long thanks in brackets do not make a heading too wide.
    const QString title = withoutRemarks(rest).trimmed();
    const double width = headingWidth(title);
    // back() must not meet an empty title, so the width test has to stand before it. A comma or
    // colon at the end counts only against the wider titles.
    return width > longest || title.contains(u'。') || title.contains(u'；')
        || (width >= longestClause && isOneOf(title.back(), u"，,、：:"_qs));
}

// "第十二章 完" ends a chapter.
bool isEnd(QStringView rest)
{
    // The whole rest must come down to one of these words once blanks and signs are gone: "（完）"
    // matches, "完美" does not.
    static const QSet<QString> ends {u"完"_qs, u"完结"_qs, u"终"_qs, u"結束"_qs, u"结束"_qs, u"终了"_qs, u"待续"_qs, u"未完"_qs};
    QString word;
    for (const QChar unit : rest) {
        if (unit.isLetterOrNumber())
            word += unit;
    }
    return ends.contains(word);
}

// "、13" in "第12、13章", "至五" in "第三至五章", ".5" in "第9.5章".
QStringView furtherNumberAt(QStringView text)
{
    if (text.size() < 2 || !isOneOf(text.front(), u"、，,.．·-－—–~～至到和与/&"_qs))
        return {};
    const QStringView digits = spacedNumberAt(trimmedStart(text.sliced(1)));
    if (digits.isEmpty() || digits.size() > kMostDigits)
        return {};
    const QStringView unit = trimmedStart(text.sliced(digits.end() - text.begin()));
    // Without a chapter unit behind it the second number may belong to the title: "第12、13章" gives
    // "、13", "第12-13" gives nothing. The sign stays in the result, as furtherChapters tells a
    // decimal by it.
    return !unit.isEmpty() && isOneOf(unit.front(), kChapterUnits) ? text.first(digits.end() - text.begin()) : QStringView();
}

// How many chapters the heading stands for beside the first one.
qint64 furtherChapters(qint64 number, QStringView further)
{
    constexpr qint64 most = 10;
    if (further.isEmpty() || isOneOf(further.front(), u".．·"_qs))
        return 0;
    // "第三至五章" gives 5 - 3 = 2. Numbers that go down, or up by more than 10, add nothing: "第12、3章"
    // gives -9 and so 0.
    const qint64 count = numberIn(spacedNumberAt(trimmedStart(further.sliced(1)))) - number;
    return count > 0 && count <= most ? count : 0;
}

// A "第" with its number and unit.
struct Ordinal {
    QStringView prefix;
    qint64 number = 0;
    QChar unit;
    QStringView rest;
    qint64 further = 0;
};

// Finds the first 第 from there on that has a number behind it. The prefix still runs from the
// beginning of the line, wherever the search began.
std::optional<Ordinal> ordinalIn(QStringView line, qsizetype from)
{
    for (qsizetype at = line.indexOf(u'第', from); at >= 0; at = line.indexOf(u'第', at + 1)) {
        const QStringView digits = spacedNumberAt(trimmedStart(line.sliced(at + 1)));
        if (digits.isEmpty() || digits.size() > kMostDigits)
            continue;
        const QStringView further = furtherNumberAt(line.sliced(digits.end() - line.begin()));
        const QStringView behind = line.sliced(digits.end() - line.begin() + further.size());
        const QStringView unit = trimmedStart(behind);
        // Right behind the number any letter is the unit, as in "第三夜". Behind a blank only a known
        // one is, or "第三 归途" would lose its 归 to the unit.
        const bool hasUnit = !unit.isEmpty() && unit.front().isLetter()
            && (unit.size() == behind.size() || isOneOf(unit.front(), kVolumeUnits) || isOneOf(unit.front(), kChapterUnits));
        const qint64 number = numberIn(digits);
        return Ordinal {line.first(at), number, hasUnit ? unit.front() : QChar(u' '), hasUnit ? unit.sliced(1) : behind,
            furtherChapters(number, further)};
    }
    return {};
}

bool isVolume(const Ordinal& ordinal) { return isOneOf(ordinal.unit, kVolumeUnits); }

// "第三卷 云涌 第十二章 归途", "卷三 第十二章".
std::optional<Ordinal> chapterIn(QStringView line)
{
    auto ordinal = ordinalIn(line, 0);
    if (!ordinal || ordinal->prefix.size() > kLongestPrefix)
        return {};
    if (isVolume(*ordinal)) {
        const auto inner = ordinalIn(line, ordinal->rest.begin() - line.begin());
        // In "第三卷入第十二章" the text runs on behind the volume, so the volume stays the reading.
        if (inner && isOneOf(inner->unit, kChapterUnits) && (isApart(ordinal->rest) || ordinal->rest.startsWith(u'第'))) {
            ordinal = inner;
            // ordinalIn gave all of "第三卷 云涌 " as the prefix, which would lower the chapter's look
            // in readOrdinal.
            ordinal->prefix = {};
        }
    }
    return ordinal;
}

bool isVolumeName(QStringView prefix)
{
    // back() needs a character. There is one, because the prefix begins where the line does, and
    // withoutOrnaments made that a letter or digit.
    return !prefix.isEmpty() && (prefix.front() == u'卷' || isOneOf(prefix.trimmed().back(), kVolumeUnits));
}

// "下一章：第十三章", "预告 第十三章".
bool pointsElsewhere(QStringView prefix)
{
    // 卷 is no chapter unit, so "上卷 第三章" does not count as pointing elsewhere.
    const bool isNext
        = prefix.size() > 1 && isOneOf(prefix[0], u"上下"_qs) && (prefix[1] == u'一' || isOneOf(prefix[1], kChapterUnits));
    return isNext || prefix.contains(u"预告"_qs) || prefix.contains(u"預告"_qs);
}

// False where the line may be something else as well: "12、第三者".
bool readOrdinal(QStringView line, std::vector<HeadingLine>& readings)
{
    const auto ordinal = chapterIn(line);
    // A line that begins with a number is left to readItem, which reads that number instead.
    if (!ordinal || !numberAt(ordinal->prefix).isEmpty())
        return false;
    const auto& [before, number, unit, rest, further] = *ordinal;
    // Done without a reading: a page number or a pointer to another chapter must not come back as
    // an item from the helpers below.
    if (isOneOf(unit, u"页頁"_qs) || pointsElsewhere(before))
        return true;
    if (isEnd(rest)) {
        // Only where its number is missing is it a heading.
        readings.push_back({Kind::end, qHashMulti(endForm, number), number, 0});
        return true;
    }
    // A volume's name in front costs nothing; other text, such as "正文", lowers the look further
    // down.
    const QStringView prefix = isVolumeName(before) ? QStringView() : withoutOrnaments(before).trimmed();
    const bool isSentence = readsLikeSentence(rest);
    if (!isVolume(*ordinal) && !isOneOf(unit, kChapterUnits)) {
        // Unit and prefix are both in the form, so "第三夜" counts with "第四夜" but not with "第三天".
        if (!isSentence)
            readings.push_back({Kind::item, qHashMulti(otherUnitForm, unit, prefix), number, isApart(rest) ? 0 : -0.1});
        return false;
    }
    // "第三章下 归途".
    const bool isPart = rest.size() > 1 && isOneOf(rest.front(), u"上中下"_qs) && isApart(rest.sliced(1));
    // "第三章 归途" gets 1, "正文 第三章 归途" 0.9 and "第三章归途" -0.1. A sentence ends at -0.2 or lower: 1 - 1 =
    // 0 is still cut to -0.2.
    double look = isApart(rest) || isPart ? 1 : -0.1;
    if (isSentence)
        look = std::min(look - 1, -0.2);
    if (!prefix.isEmpty())
        look -= 0.1;
    // The prefix stays out of this form, so chapters with and without "正文" in front count on
    // together.
    readings.push_back({isVolume(*ordinal) ? Kind::volume : Kind::chapter, qHashMulti(unitForm, unit), number, look, further});
    // With a doubtful look the other helpers may try the line too.
    return look > 0;
}

// "卷三 云涌", "上卷".
bool readVolume(QStringView line, std::vector<HeadingLine>& readings)
{
    static const QString parts = u"上中下终終"_qs;
    if (line.size() < 2)
        return false;
    if (line.front() == u'卷') {
        // "卷之三" counts like "卷三".
        const QStringView behind = line[1] == u'之' ? line.sliced(2) : line.sliced(1);
        const QStringView digits = numberAt(behind);
        const QStringView rest = behind.sliced(digits.size());
        if (digits.isEmpty() || digits.size() > kMostDigits || !isApart(rest) || isEnd(rest))
            return false;
        readings.push_back({Kind::volume, volumeForm, numberIn(digits), readsLikeSentence(rest) ? -0.5 : 1.0});
        return true;
    }
    if (parts.contains(line[0]) && isOneOf(line[1], u"卷部册冊篇集"_qs) && isApart(line.sliced(2))) {
        // The place in `parts` gives the number: 上 is 0 + 1 = 1, 下 is 2 + 1 = 3.
        readings.push_back(
            {Kind::volume, qHashMulti(partForm, line[1]), parts.indexOf(line[0]) + 1, readsLikeSentence(line) ? -1.0 : 1.0});
        return true;
    }
    return false;
}

// "3-12 归途" stands in the third volume, "(3/120) 归途" tells how many there are. False where the line may be something else.
bool readNumbers(qint64 number, QStringView rest, std::vector<HeadingLine>& readings)
{
    if (rest.size() < 2 || !isOneOf(rest[0], u"-./:：年"_qs) || !rest[1].isDigit())
        return false;
    constexpr qint64 mostInVolume = 1000;
    const QStringView second = numberAt(rest.sliced(1));
    const QStringView title = rest.sliced(1 + second.size());
    // The closing bracket of "(3/120) 归途" still stands here, since withoutOrnaments cut only the
    // opening one.
    const bool isTitle = title.isEmpty() || title[0].isSpace() || isOneOf(title[0], u"、)）"_qs);
    // The total is in the form, so "3/120" and "4/120" belong together.
    if (isTitle && rest[0] == u'/')
        readings.push_back({Kind::item, qHashMulti(fractionForm, second), number, 0});
    else if (isTitle && isOneOf(rest[0], u"-."_qs))
        readings.push_back({Kind::item, volumeNumberForm, number * mostInVolume + numberIn(second), 0});
    // Dates, times and sums are no headings, but "3.2046" may be.
    return !title.isEmpty() || second.size() == 2;
}

// "12、归途", "（三）", "012 归途", "十二章 归途".
void readItem(QStringView line, std::vector<HeadingLine>& readings)
{
    const QStringView digits = numberAt(line);
    if (digits.isEmpty() || digits.size() > kMostDigits)
        return;
    const qint64 number = numberIn(digits);
    const QStringView rest = line.sliced(digits.size());
    if (const QStringView unit = trimmedStart(rest);
        !unit.isEmpty() && isOneOf(unit[0], kChapterUnits) && isApart(unit.sliced(1))) {
        if (!isEnd(unit.sliced(1)) && !readsLikeSentence(unit.sliced(1)))
            readings.push_back({Kind::item, qHashMulti(bareUnitForm, unit[0]), number, 0});
        // Returns even where nothing was added, so that "三章 完" is not read once more as a bare
        // number.
        return;
    }
    const bool isArabic = digits[0].isDigit();
    // A title may stick to Arabic digits, "012归途", but a Chinese numeral needs a gap, since words
    // such as "三人" begin with one. readNumbers has to run before the plain reading: it adds its
    // own and tells whether that one is still wanted.
    if ((isArabic || isApart(rest)) && !readNumbers(number, rest, readings) && !readsLikeSentence(rest))
        readings.push_back({Kind::item, qHashMulti(numberForm, isArabic, isApart(rest)), number, 0});
}

// "旧梦（12）", "长夜 12 归途".
void readItemBehindText(QStringView line, std::vector<HeadingLine>& readings)
{
    constexpr qsizetype longest = 30;
    if (line.size() <= longest && isOneOf(line.back(), u"）)"_qs)) {
        const qsizetype open = std::max(line.lastIndexOf(u'（'), line.lastIndexOf(u'('));
        // `open` is -1 without a bracket and 0 without text before it; both leave the digits
        // empty. That is tested below, as all_of is true for an empty view.
        const QStringView digits = open > 0 ? line.sliced(open + 1).chopped(1) : QStringView();
        if (!digits.isEmpty() && digits.size() <= kMostDigits && std::ranges::all_of(digits, isNumeral))
            readings.push_back({Kind::item, bracketForm, numberIn(digits), 0});
    }
    const QStringView beginning = line.first(std::min(line.size(), kLongestPrefix));
    const auto found = std::ranges::find_if(beginning, isNumeral);
    // A number at the very beginning is for readItem.
    if (found == beginning.end() || found == beginning.begin())
        return;
    const QStringView prefix = beginning.first(found - beginning.begin());
    if (std::ranges::any_of(prefix, [](QChar unit) { return isOneOf(unit, u"，。！？；”"_qs); }))
        return;
    // Taken from the line and not from `beginning`, so a number that crosses the 15th character
    // stays whole.
    const QStringView digits = numberAt(line.sliced(prefix.size()));
    QStringView rest = line.sliced(prefix.size() + digits.size());
    // "弟三章".
    if (!rest.isEmpty() && isOneOf(rest.front(), kChapterUnits))
        rest = rest.sliced(1);
    // The text before the number and the character behind it are in the form, so "长夜 12 归途" counts
    // only with lines built alike.
    if (digits.size() <= kMostDigits && isApart(rest) && !readsLikeSentence(rest))
        readings.push_back({Kind::item, qHashMulti(textForm, prefix.trimmed(), rest.isEmpty() ? QChar(u' ') : rest.front()),
            numberIn(digits), 0});
}

// Headings without a number: "楔子", "番外二 重逢", "上架感言".
bool readNamed(QStringView line, std::vector<HeadingLine>& readings)
{
    static const QStringList beginnings
        = u"楔子 序 序章 序言 序幕 序曲 自序 前言 引子 引言 引文 写在前面 寫在前面 开篇 開篇 尾声 尾聲 终章 終章 最终章 最終章 "
          "大结局 大結局 结局 結局 后记 後記 后序 後序 跋 附录 附錄 番外 番外篇 外传 外傳 间章 間章 幕间 幕間 "
          "请假条 請假條 请假 請假 请假一天 关于更新 關於更新 作品相关 作品相關 作者的话 作者的話 公告 通知 单章 單章"_qs.split(
              u' ');
    static const QStringList endings = u"感言 请假条 請假條 番外"_qs.split(u' ');
    constexpr qsizetype longest = 30, longestName = 12;
    if (line.size() > longest || readsLikeSentence(line))
        return false;
    // The word must stand apart or have a numeral behind it: "番外二" passes, "前言不搭" does not. An
    // empty rest is apart, so the index is reached only where a character follows.
    const auto begins = [&](const QString& word) {
        return line.startsWith(word) && (isApart(line.sliced(word.size())) || isNumeral(line[word.size()]));
    };
    const QString name = withoutRemarks(line);
    // Remarks are gone by now, and only names of up to 12 characters count, as a longer sentence
    // may end in 感言 too.
    const auto ends = [&](const QString& word) { return name.size() <= longestName && name.endsWith(word); };
    if (std::ranges::none_of(beginnings, begins) && std::ranges::none_of(endings, ends))
        return false;
    readings.push_back({Kind::named, namedForm, 0, 1});
    return true;
}

void readDate(QStringView line, std::vector<HeadingLine>& readings)
{
    // Without 日 or 号 a blank or the end must follow the day: "3.12 晴" matches, "3.12晴" does not.
    constexpr qsizetype longest = 25;
    // With the day of the week and the weather.
    static const Regex date(
        u"^(?:[%1]{2,4}[年./-])?[%1]{1,3}[月./-][%1]{1,3}(?:日|号|號|(?=\\s|$))[\\s,，(（]*\\p{L}{0,6}[)）\\s]*\\p{L}{0,6}$"_qs
            .arg(numerals),
        Regex::Unicode);
    if (line.size() <= longest && numeral(line.front()) >= 0 && date.hasMatch(line.toString()))
        readings.push_back({Kind::date, dateForm, 0, 0});
}

}

void readHeadingLine(QStringView whole, std::vector<HeadingLine>& readings)
{
    const QStringView line = withoutOrnaments(whole);
    if (line.isEmpty())
        return;
    // "Chapter 12 归途".
    if (line.front() < u'\u0080' && line.front().isLetter()) {
        readLatinHeadingLine(line, readings);
        if (!readings.empty() && readings.back().kind != Kind::item)
            return;
        // back() and clear() take all of the vector for this line's readings, so it must come in
        // empty, as collectCandidates sees to. Latin items are dropped here and the rules below
        // judge the line anew.
        readings.clear();
    }
    const bool isDone = readOrdinal(line, readings);
    // Somebody says so, as a rule.
    if (std::any_of(whole.begin(), line.begin(), [](QChar unit) { return isOneOf(unit, u"“\"‘「『"_qs); })) {
        // The part that withoutOrnaments cut off held a quotation mark. Readings are kept but fall
        // below 0, and no vaguer one is tried.
        for (HeadingLine& reading : readings)
            reading.look = reading.look < 0 ? -1 : -0.2;
        return;
    }
    if (isDone || readVolume(line, readings) || readNamed(line, readings))
        return;
    // So one site marks the headings in its files.
    if (whole.startsWith(u"☆、"_qs))
        readings.push_back({Kind::named, namedForm, 0, 1});
    // These three do not exclude one another: "3月12日 晴" leaves as a date and as the item 3.
    readDate(line, readings);
    readItem(line, readings);
    readItemBehindText(line, readings);
}

}

#include "base/charset.h"

#include <uchardet/uchardet.h>

#include <algorithm>
#include <memory>

namespace reader::charset {

namespace {

constexpr qsizetype kSampleSize = 4096;

QString byMark(const QByteArray& bytes)
{
    static const std::pair<QByteArray, QString> marks[]
        = {{"\xEF\xBB\xBF", "utf-8"}, {QByteArray("\xFF\xFE\0\0", 4), "utf-32le"}, {QByteArray("\0\0\xFE\xFF", 4), "utf-32be"},
            {"\xFF\xFE", "utf-16le"}, {"\xFE\xFF", "utf-16be"}, {"\x84\x31\x95\x33", "gb18030"}};
    for (const auto& [mark, name] : marks)
        if (bytes.startsWith(mark))
            return name;
    return {};
}

bool isAscii(const QByteArray& bytes)
{
    return std::all_of(bytes.begin(), bytes.end(), [](uchar byte) { return byte > 0 && byte < 0x80; });
}

// The sample may end inside a character.
bool isUtf8(const QByteArray& bytes)
{
    const auto sequenceLength = [](uchar lead) {
        if (lead > 0 && lead < 0x80)
            return 1;
        if (lead < 0xC2 || lead > 0xF4)
            return 0;
        return lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    };
    for (qsizetype i = 0; i < bytes.size();) {
        const auto length = sequenceLength(uchar(bytes[i]));
        if (length == 0)
            return false;
        const auto end = std::min(i + length, bytes.size());
        if (!std::all_of(bytes.begin() + i + 1, bytes.begin() + end, [](uchar byte) { return (byte & 0xC0) == 0x80; }))
            return false;
        i = end;
    }
    return true;
}

// The first value of `key=` in a tag of the page that names a charset of the table. Scripts have a charset of their own.
QString declared(const QByteArray& text, const QByteArray& tag, const QByteArray& key)
{
    const auto isNameCharacter = [](char c) { return std::isalnum(uchar(c)) || c == '-' || c == '_'; };
    for (auto start = text.indexOf(tag); start >= 0;) {
        const auto end = text.indexOf('>', start);
        const auto element = text.sliced(start, (end < 0 ? text.size() : end) - start);
        for (auto at = element.indexOf(key); at >= 0; at = element.indexOf(key, at)) {
            at += key.size();
            auto from = at;
            while (from < element.size() && (element[from] == '"' || element[from] == '\'' || element[from] == ' '))
                ++from;
            const auto* last = std::find_if_not(element.begin() + from, element.end(), isNameCharacter);
            const auto name = QString::fromLatin1(element.begin() + from, last - element.begin() - from);
            if (isKnown(name))
                return name;
        }
        start = end < 0 ? -1 : text.indexOf(tag, end);
    }
    return {};
}

QString byDeclaration(const QByteArray& bytes)
{
    const auto text = bytes.toLower();
    auto name = declared(text, "<meta", "charset=");
    if (name.isEmpty())
        name = declared(text.left(kSampleSize), "<?xml", "encoding=");
    // The declaration could not be read if this were true.
    return name.startsWith(u"utf") ? u"utf-8"_qs : name;
}

// What common scripts are written with.
bool isLikelyUnit(int unit)
{
    static constexpr std::pair<int, int> ranges[] = {{9, 0x250}, {0x370, 0x700}, {0x900, 0xE80}, {0x1E00, 0x1F00},
        {0x2010, 0x2040}, {0x3000, 0x3100}, {0x4E00, 0xA000}, {0xAC00, 0xD7A4}, {0xFF00, 0xFFF0}};
    return std::ranges::any_of(ranges, [unit](const auto& range) { return unit >= range.first && unit < range.second; });
}

// Two bytes a character without a mark. Text of other charsets holds no zeros.
QString byZeros(const QByteArray& bytes)
{
    if (!bytes.contains('\0'))
        return {};
    qsizetype big = 0, little = 0;
    const auto count = bytes.size() / 2;
    for (qsizetype i = 0; i < count; ++i) {
        const int first = uchar(bytes[2 * i]), second = uchar(bytes[2 * i + 1]);
        big += isLikelyUnit(first << 8 | second);
        little += isLikelyUnit(second << 8 | first);
    }
    if (std::max(big, little) * 20 <= count * 19)
        return {};
    return big >= little ? u"utf-16be"_qs : u"utf-16le"_qs;
}

// The share of double-byte characters that are common ones of the charset: text in another charset gives rare ones.
template <typename IsCommon> double commonShare(const QByteArray& bytes, const IsCommon& isCommon)
{
    int common = 0;
    int all = 0;
    for (qsizetype i = 0; i + 1 < bytes.size(); ++i) {
        const auto lead = uchar(bytes[i]);
        if (lead < 0x80)
            continue;
        const auto trail = uchar(bytes[i + 1]);
        ++all;
        common += isCommon(lead, trail);
        i += trail >= 0x40;
    }
    return all > 0 ? double(common) / all : 0;
}

QString byDetector(const QByteArray& bytes)
{
    const std::unique_ptr<uchardet, void (*)(uchardet*)> detector(uchardet_new(), uchardet_delete);
    uchardet_handle_data(detector.get(), bytes.constData(), size_t(bytes.size()));
    uchardet_data_end(detector.get());
    const auto name = QString::fromLatin1(uchardet_get_charset(detector.get())).toLower();
    if (name == u"tis-620")
        return u"iso-8859-11"_qs;
    // English texts whose quotation marks are all it has to go by.
    return name == u"windows-1258" || name == u"mac-centraleurope" ? u"windows-1252"_qs : name;
}

// The sample decides unless the page declares its charset, maybe outside the sample.
QString judge(const QByteArray& sample, const QByteArray& page)
{
    if (const auto name = byMark(page); !name.isEmpty())
        return name;
    if (!isAscii(page) && isUtf8(page))
        return u"utf-8"_qs;
    if (const auto name = byDeclaration(page); !name.isEmpty())
        return name;
    if (isUtf8(sample))
        return u"utf-8"_qs;
    if (const auto name = byZeros(sample); !name.isEmpty())
        return name;

    // The detector needs some thirty characters to tell Chinese text from western; this needs two or three.
    const auto gbk = commonShare(sample,
        [](int lead, int trail) { return trail >= 0xA1 && ((lead >= 0xB0 && lead <= 0xD7) || lead == 0xA1 || lead == 0xA3); });
    const auto big5 = commonShare(sample, [](int lead, int trail) {
        return ((lead >= 0xA4 && lead <= 0xC6) || lead == 0xA1) && ((trail >= 0x40 && trail < 0x7F) || trail >= 0xA1);
    });
    const auto chinese = gbk >= big5 ? u"gb18030"_qs : u"big5"_qs;
    const auto share = std::max(gbk, big5);
    if (share > 0.85)
        return chinese;
    const auto name = byDetector(sample);
    return isKnown(name) && name != u"utf-8" ? name : share > 0.5 ? chinese : QString(u""_qs);
}

// The first sample that is more than ASCII.
QByteArray tellingSample(const QByteArray& bytes)
{
    const auto other = std::ranges::find_if(bytes, [](uchar byte) { return byte == 0 || byte >= 0x80; });
    const auto start = other - bytes.begin();
    return start < kSampleSize || other == bytes.end() ? bytes.left(kSampleSize) : bytes.mid(start, kSampleSize);
}

}

QString detect(const QByteArray& bytes)
{
    const auto sample = bytes.left(kSampleSize);
    return judge(sample, sample);
}

QString detectText(const QByteArray& bytes)
{
    const auto sample = tellingSample(bytes);
    return judge(sample, sample);
}

QString decodeText(const QByteArray& bytes)
{
    const auto name = detectText(bytes);
    // Without a mark the table reads big-endian.
    const QByteArray mark = "\xFF\xFE";
    return decodeBytes(name == u"utf-16le" && !bytes.startsWith(mark) ? mark + bytes : bytes, name);
}

QString detectPage(const QByteArray& bytes) { return judge(tellingSample(bytes), bytes); }

}

/*
 * Turns bytes into text and back by a charset name, looked up in one table that is built on first
 * use and gives the ICU codec behind each alias. A name that the table lacks falls back to UTF-8.
 * One charset is converted here by hand, from a list of its characters; ICU does the others,
 * except that Qt writes UTF-8. Each call that needs a converter opens its own, so calls share only
 * the table, which doesn't change once built.
 */
#include "base/charset.h"

#include <QDebug>
#include <QHash>

#include <unicode/ucnv.h>
#include <unicode/ucnv_err.h>

#include <memory>

namespace reader::charset {

namespace {

// ICU lacks this one: its characters from 0xA0 on.
constexpr auto kLatin10 = "ISO-8859-16";
constexpr char16_t kLatin10Upper[]
    = u"\u00A0ĄąŁ€„Š§š©Ș«Ź\u00ADźŻ°±ČłŽ”¶·žčș»ŒœŸżÀÁÂĂÄĆÆÇÈÉÊËÌÍÎÏĐŃÒÓÔŐÖŚŰÙÚÛÜĘȚßàáâăäćæçèéêëìíîïđńòóôőöśűùúûüęțÿ";
// 96 characters for the bytes 0xA0 to 0xFF, and the literal's closing null. A character lost or
// added while editing would shift all that follow it.
static_assert(std::size(kLatin10Upper) == 97);

struct Table {
    QStringList names;
    // The values point at string literals and are not copied, so a codec passed to `add` must live
    // as long as the table.
    QHash<QString, const char*> codecs;

    Table()
    {
        add("UTF-8", {"utf-8", "utf8"});
        // These two follow a byte-order mark and read big-endian without one, whatever the name says.
        add("UTF-16", {"utf16", "utf16be", "utf16le", "utf-16be", "utf-16le"});
        add("UTF-32", {"utf32", "utf32be", "utf32le", "utf-32be", "utf-32le"});
        add("ISO-8859-1", {"latin-1", "iso-8859-1", "iso8859-1"});
        add("ISO-8859-2", {"iso-8859-2", "iso8859-2"});
        add("ISO-8859-3", {"iso-8859-3", "iso8859-3"});
        add("ISO-8859-4", {"iso-8859-4", "iso8859-4"});
        add("ISO-8859-5", {"iso-8859-5", "iso8859-5"});
        add("ISO-8859-6", {"iso-8859-6", "iso8859-6"});
        add("ISO-8859-7", {"iso-8859-7", "iso8859-7"});
        add("ISO-8859-8", {"iso-8859-8", "iso8859-8"});
        add("ISO-8859-9", {"iso-8859-9", "iso8859-9"});
        add("ISO-8859-10", {"iso-8859-10", "iso8859-10"});
        add("ISO-8859-11", {"iso-8859-11", "iso8859-11"});
        add("ISO-8859-13", {"iso-8859-13", "iso8859-13"});
        add("ISO-8859-14", {"iso-8859-14", "iso8859-14"});
        add("ISO-8859-15", {"iso-8859-15", "iso8859-15"});
        add(kLatin10, {"iso-8859-16", "iso8859-16"});
        add("windows-1250", {"windows-1250", "cp1250", "cp-1250"});
        add("windows-1251", {"windows-1251", "cp1251"});
        add("windows-1252", {"windows-1252", "cp1252", "cp-1252"});
        add("windows-1253", {"windows-1253", "cp1253", "cp-1253"});
        add("windows-1254", {"windows-1254", "cp1254", "cp-1254"});
        add("windows-1256", {"windows-1256", "cp1256", "cp-1256"});
        // GB 18030 extends GBK and GB 2312, so one codec reads texts under any of these names.
        add("gb18030",
            {"gbk", "gb2312", "gb-2312", "cp-936", "windows-936", "gb18030", "chinese", "csgb2312", "csgb231280",
                "csiso58gb231280", "iso-ir-58", "x-mac-chinesesimp"});
        add("Big5-HKSCS", {"big5", "big-5"});
        add("windows-31j", {"shift_jis", "shift-jis", "sjis", "x-sjis", "windows-31j", "cp932"});
        add("KOI8-R", {"koi8", "koi8-r"});
        add("KOI8-U", {"koi8-u"});
        add("US-ASCII", {"us-ascii", "ascii"});
    }

    // Names must be in lower case here, since lookups compare them exactly. Their order is the one
    // that `names` gives out.
    void add(const char* codec, const QStringList& group)
    {
        names += group;
        for (const auto& name : group)
            codecs[name] = codec;
    }
};

const Table& table()
{
    static const Table table;
    return table;
}

using Converter = std::unique_ptr<UConverter, void (*)(UConverter*)>;

// Null when ICU can't open the codec; callers test for that, as the error code stays in here.
Converter open(const char* codec)
{
    auto error = U_ZERO_ERROR;
    return {ucnv_open(codec, &error), ucnv_close};
}

// Latin-1 gives each byte the unit of the same number, so the unit minus 0xA0 is the index: byte
// 0xA4 becomes U+00A4, then index 4, "€".
QString decodeLatin10(const QByteArray& bytes)
{
    auto text = QString::fromLatin1(bytes);
    for (auto& character : text)
        if (character >= u'\u00A0')
            character = kLatin10Upper[character.unicode() - 0xA0];
    return text;
}

// The reverse by searching: "€" is found at index 4 and becomes 0xA4. What isn't in the list keeps
// its number below 0xA0 and becomes "?" from there on.
QByteArray encodeLatin10(const QString& text)
{
    const auto upper = QStringView(kLatin10Upper, 96);
    QByteArray bytes;
    for (const auto character : text) {
        const auto index = upper.indexOf(character);
        bytes += index >= 0 ? char(0xA0 + index) : character < u'\u00A0' ? char(character.unicode()) : '?';
    }
    return bytes;
}

}

QString decodeBytes(const QByteArray& bytes, const QString& name)
{
    // The view covers a whole literal, so its `data()` ends in a null, as `ucnv_open` needs.
    const std::string_view codec = table().codecs.value(name, "UTF-8");
    if (codec == kLatin10)
        return decodeLatin10(bytes);

    // No charset of the table makes more than one unit of a byte.
    QString text(bytes.size(), Qt::Uninitialized);
    auto* const begin = reinterpret_cast<UChar*>(text.data());
    auto* end = begin;
    const auto* source = bytes.constData();
    auto error = U_ZERO_ERROR;
    // The flush flag says that no input follows, so ICU doesn't hold back a character that is cut
    // off at the end. `end` moves behind the last unit written.
    if (const auto converter = open(codec.data()))
        ucnv_toUnicode(converter.get(), &end, begin + text.size(), &source, source + bytes.size(), nullptr, true, &error);
    else
        error = U_FILE_ACCESS_ERROR;
    // Bad bytes don't lead here, as ICU's default is to replace them; a codec that can't be opened
    // does.
    if (U_FAILURE(error)) {
        qWarning().noquote() << "Error encoding: " + name;
        return u""_qs;
    }
    // The text was sized for one unit a byte: two Chinese characters in UTF-8 take six bytes but
    // fill two units, so four are cut off. A byte-order mark that the codec passes through is no
    // part of the text.
    text.truncate(end - begin);
    return text.startsWith(QChar::ByteOrderMark) ? text.mid(1) : text;
}

QByteArray encodeString(const QString& text) { return text.toUtf8(); }

QByteArray encode(const QString& text, const QString& name)
{
    const std::string_view codec = table().codecs.value(name, "UTF-8");
    if (codec == "UTF-8")
        return text.toUtf8();
    // Has to come before `open`, because ICU doesn't have this codec.
    if (codec == kLatin10)
        return encodeLatin10(text);

    auto error = U_ZERO_ERROR;
    const auto converter = open(codec.data());
    if (!converter) {
        qWarning().noquote() << "Error decoding: " + name;
        return {};
    }
    // The Unicode charsets refuse a single byte here; they lack no character anyway.
    ucnv_setSubstChars(converter.get(), "?", 1, &error);
    // ICU functions return at once when handed a failed code, so a refusal above would otherwise
    // leave the result empty.
    error = U_ZERO_ERROR;
    // Room for the worst case, with ten characters to spare: five units at two bytes each get 30
    // bytes. What isn't used is cut off below.
    QByteArray bytes(UCNV_GET_MAX_BYTES_FOR_STRING(text.size(), ucnv_getMaxCharSize(converter.get())), Qt::Uninitialized);
    auto* target = bytes.data();
    const auto* source = reinterpret_cast<const UChar*>(text.constData());
    ucnv_fromUnicode(converter.get(), &target, target + bytes.size(), &source, source + text.size(), nullptr, true, &error);
    bytes.truncate(target - bytes.constData());
    return bytes;
}

// Tells a real entry from the UTF-8 fallback, which the conversions take without a word.
bool isKnown(const QString& name) { return table().codecs.contains(name); }

QStringList names() { return table().names; }

}

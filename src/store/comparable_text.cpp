/*
 * Turns a UTF-8 text into the form that searches compare. Curly quotation marks become straight
 * first, then each three-byte character whose table entry differs gives way to that entry. Both
 * steps work on the bytes and copy only once they find something to change. The table is shared by
 * all threads through an atomic pointer, null until it is set.
 */
#include "store/comparable_text.h"

#include <atomic>

namespace reader::store {

namespace {

std::atomic<const std::array<char16_t, 0x10000>*> simplified;

// Empty when the text has no curly ones.
QByteArray withStraightMarks(QByteArrayView text)
{
    // U+2018 to U+201F.
    constexpr QByteArrayView curly = "\xE2\x80";
    constexpr uchar single = 0x98, double_ = 0x9C, end = 0xA0;
    QByteArray straight;
    qsizetype copied = 0;
    for (qsizetype at = text.indexOf(curly); at >= 0 && at + 2 < text.size(); at = text.indexOf(curly, at + 2)) {
        const uchar last = uchar(text[at + 2]);
        // The ellipsis U+2026 begins with the same two bytes but ends in 0xA6, so it stays.
        if (last < single || last >= end)
            continue;
        straight.append(text.sliced(copied, at - copied)).append(last < double_ ? '\'' : '"');
        copied = at + 3;
    }
    return copied > 0 ? straight.append(text.sliced(copied)) : straight;
}

// Both scripts lie where a character takes three bytes.
void simplify(QByteArray& changed, QByteArrayView text, const std::array<char16_t, 0x10000>& characters)
{
    constexpr uchar three = 0xE0, four = 0xF0;
    for (qsizetype at = 0; at + 2 < text.size();) {
        const uchar lead = text[at];
        if (lead < three || lead >= four) {
            ++at;
            continue;
        }
        const uint unit = (lead & 0x0F) << 12 | (text[at + 1] & 0x3F) << 6 | (text[at + 2] & 0x3F);
        // An entry below 0x800 would need fewer than three bytes, so it is passed over and all
        // offsets hold. 紅, the bytes E7 B4 85, gives 0x7D05; with the entry 0x7EA2 it becomes E7
        // BA A2.
        if (const uint other = characters[unit]; other != unit && other >= 0x800) {
            if (changed.isEmpty())
                changed = text.toByteArray();
            char* const to = changed.data() + at;
            to[0] = char(three | other >> 12);
            to[1] = char(0x80 | (other >> 6 & 0x3F));
            to[2] = char(0x80 | (other & 0x3F));
        }
        at += 3;
    }
}

}

QByteArray comparableText(QByteArrayView text)
{
    QByteArray changed = withStraightMarks(text);
    if (const auto* const characters = simplified.load())
        simplify(changed, changed.isEmpty() ? text : QByteArrayView(changed), *characters);
    return changed;
}

void setSimplifiedCharacters(const std::array<char16_t, 0x10000>& characters) { simplified = &characters; }

}

/*
 * Finds the charset of a file name: UTF-8 when it fits, then GBK when the bytes look like common
 * Chinese, then what detection says. repairedFileName turns a misread name back into bytes and
 * lets fileNameOf read them anew.
 */
#include "base/file_name.h"

#include "base/charset.h"

#include <algorithm>

namespace reader {

namespace {

// Pairs of bytes that stand for the characters of everyday simplified Chinese.
bool isChinese(const QByteArray& bytes)
{
    qsizetype common = 0;
    qsizetype others = 0;
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        const auto lead = uchar(bytes[i]);
        if (lead < 0x80)
            continue;
        // A lead byte at the end has no partner; the 0 makes the answer false.
        const auto trail = i + 1 < bytes.size() ? uchar(bytes[++i]) : uchar(0);
        if (trail < 0xA1 || lead < 0xA1 || lead > 0xF7)
            return false;
        ++(lead >= 0xB0 && lead <= 0xD7 ? common : others);
    }
    return common > others;
}

}

QString fileNameOf(const QByteArray& bytes)
{
    const QString text = QString::fromUtf8(bytes);
    if (!text.contains(QChar::ReplacementCharacter))
        return text;
    const QString name = charset::decodeBytes(bytes, isChinese(bytes) ? QStringLiteral("gbk") : charset::detect(bytes));
    return name.contains(QChar::ReplacementCharacter) ? charset::decodeBytes(bytes, QStringLiteral("gbk")) : name;
}

QString repairedFileName(const QString& name)
{
    const QString western = QStringLiteral("windows-1252");
    // Characters outside Latin-1 become "?", which the comparison below notices.
    const QByteArray latin = name.toLatin1();
    const QByteArray bytes = QString::fromLatin1(latin) == name ? latin : charset::encode(name, western);
    const bool isWhole = bytes == latin || charset::decodeBytes(bytes, western) == name;
    // "Ã©" goes back to C3 A9, valid UTF-8, and becomes "é"; a real "é.txt" gives E9 2E, neither
    // UTF-8 nor Chinese, and stays.
    const bool isOther = isChinese(bytes) || !QString::fromUtf8(bytes).contains(QChar::ReplacementCharacter);
    return isWhole && isOther ? fileNameOf(bytes) : name;
}

}

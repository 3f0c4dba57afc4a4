// Stands in for the text operations of the base library until they are there.
#pragma once

#include <QCryptographicHash>
#include <QStringDecoder>
#include <QStringList>

namespace reader::TextOps {

inline QString trim(const QString& text) { return text.trimmed(); }
inline QString md5Code(const QString& text) { return QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toHex(); }
inline QString urlDecoded(const QString& text)
{
    QStringDecoder decoder(QStringDecoder::Utf8);
    const QString decoded = decoder(QByteArray::fromPercentEncoding(text.toUtf8()));
    return decoder.hasError() ? text : decoded;
}
inline QString persistURL(const QString& text)
{
    QString url = urlDecoded(text);
    if (url.endsWith('/'))
        url.chop(1);
    return url;
}
inline int compareVersion(const QString& a, const QString& b)
{
    const auto left = a.split('.', Qt::SkipEmptyParts);
    const auto right = b.split('.', Qt::SkipEmptyParts);
    for (int i = 0; i < std::min(left.size(), right.size()); ++i) {
        if (left[i].toInt() != right[i].toInt())
            return left[i].toInt() < right[i].toInt() ? -1 : 1;
    }
    return a == b ? 0 : left.size() < right.size() ? -1 : 1;
}

}

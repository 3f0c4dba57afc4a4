// Text to bytes and back in the charsets that books and web pages come in.
#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

namespace reader::charset {

// Names are lower-case and compared exactly; an unknown or empty one reads as UTF-8 with U+FFFD for bad bytes.
QString decodeBytes(const QByteArray& bytes, const QString& name);
// The text's UTF-8 bytes.
QByteArray encodeString(const QString& text);
// The text in a charset of the table; characters that it lacks become "?".
QByteArray encode(const QString& text, const QString& name);

bool isKnown(const QString& name);
QStringList names();

// The charset of a text by its first 4,096 bytes, as a name of the table; empty when nothing fits.
QString detect(const QByteArray& bytes);
// The same by the first 4,096 bytes from where it is more than ASCII: pages of links may stand before a novel.
QString detectText(const QByteArray& bytes);
// The text in the charset that `detectText` finds.
QString decodeText(const QByteArray& bytes);
// The charset of a web page, which may declare it anywhere.
QString detectPage(const QByteArray& bytes);

}

/*
 * Renames a font by putting a new name table behind its last byte and pointing the entry in the
 * table directory there. The old table stays where it is, unused, so no other table moves. Numbers
 * in font files are big-endian, which read() and append() see to.
 */
#include "ui/theme/font_file.h"

#include <QtEndian>

namespace reader {

namespace {

template <typename T> T read(const QByteArray& font, qsizetype place)
{
    // Past the end it is 0: an empty or cut file then counts 0 tables.
    return place + qsizetype(sizeof(T)) <= font.size() ? qFromBigEndian<T>(font.constData() + place) : T(0);
}

template <typename T> void append(QByteArray& table, T number)
{
    const T value = qToBigEndian(number);
    table.append(reinterpret_cast<const char*>(&value), sizeof value);
}

QByteArray nameTable(const QString& family)
{
    constexpr quint16 windows = 3, unicode = 1, english = 0x409;
    const std::pair<quint16, QString> names[] = {{1, family}, {2, QStringLiteral("Regular")}};
    constexpr quint16 recordSize = 12;
    QByteArray table, texts;
    // Format 0, 2 records, and the texts from byte 6 + 2 * 12 = 30 on.
    for (const quint16 number : {0, int(std::size(names)), int(6 + std::size(names) * recordSize)})
        append(table, number);
    for (const auto& [kind, text] : names) {
        // The place of a text is the length of those before it, so the record is written before
        // its text is added.
        for (const quint16 number : {windows, unicode, english, kind, quint16(2 * text.size()), quint16(texts.size())})
            append(table, number);
        for (const QChar character : text)
            append(texts, character.unicode());
    }
    return table + texts;
}

}

QByteArray withFamily(QByteArray font, const QString& family)
{
    const qsizetype start = font.startsWith("ttcf") ? read<quint32>(font, 12) : 0;
    const int tables = read<quint16>(font, start + 4);
    for (int i = 0; i < tables; ++i) {
        // Its name, a checksum that nobody looks at, place and length.
        const qsizetype entry = start + 12 + 16 * i;
        if (entry + 16 > font.size() || QByteArrayView(font).sliced(entry, 4) != "name")
            continue;
        const QByteArray table = nameTable(family);
        // Tables begin at multiples of 4: 10 bytes get 2 zeros, 12 get none.
        font.append((4 - font.size() % 4) % 4, '\0');
        qToBigEndian(quint32(font.size()), font.data() + entry + 8);
        qToBigEndian(quint32(table.size()), font.data() + entry + 12);
        return font + table;
    }
    return font;
}

}

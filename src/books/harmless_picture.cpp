#include "books/harmless_picture.h"

#include <QImageReader>

namespace reader {

bool isHarmlessPicture(QImageReader& reader)
{
    // Cameras and editors write a few of each.
    constexpr int kMostScans = 100;
    constexpr int kMostTexts = 12;

    const QByteArray format = reader.format();
    // Drawings and films are programs, and not every system can read them anyway.
    if (format.isEmpty() || format.startsWith("svg") || format == "mng")
        return false;
    QIODevice& file = *reader.device();
    const qint64 place = file.pos();
    const QByteArray bytes = file.seek(0) ? file.readAll() : QByteArray();
    file.seek(place);
    // Each scan passes over the whole picture.
    if (format == "jpeg" && bytes.count("\xff\xda") > kMostScans)
        return false;
    // Texts beside the picture may unpack to a thousand times their size.
    return bytes.count("zTXt") + bytes.count("iTXt") <= kMostTexts;
}

}

#include "books/harmless_picture.h"

#include <QImageReader>

#include <mutex>

namespace reader {

namespace {

// The largest cameras have 200 megapixels.
constexpr qint64 kMostPixels = 300'000'000;
// What is kept whole while it is decoded, however small it is wanted.
constexpr qint64 kMostPixelsKept = 120'000'000;
constexpr qint64 kLarge = 16'000'000;

uchar byteAt(const QByteArray& bytes, qsizetype place) { return place < bytes.size() ? uchar(bytes[place]) : 0; }

// Whether all of its scans must be there before the first line can be shown. So it counts, too, when its parts aren't where
// they belong.
bool isKeptWhole(const QByteArray& jpeg)
{
    constexpr uchar kFrame = 0xc0, kExtendedFrame = 0xc1, kScan = 0xda;
    int components = 0;
    for (qsizetype at = 2; byteAt(jpeg, at) == 0xff;) {
        const uchar marker = byteAt(jpeg, at + 1);
        if (marker == kFrame || marker == kExtendedFrame)
            components = byteAt(jpeg, at + 9);
        else if (marker == kScan)
            return components == 0 || byteAt(jpeg, at + 4) < components;
        at += 2 + (byteAt(jpeg, at + 2) << 8) + byteAt(jpeg, at + 3);
    }
    return true;
}

bool isHarmlessJpeg(const QByteArray& jpeg, qint64 pixels)
{
    // Cameras and editors write a few.
    constexpr qsizetype kMostScans = 100;
    // Each scan passes over the whole picture.
    constexpr qint64 kMostPixelsOfScans = 2'000'000'000;
    // Photographs take ten times as many bytes.
    constexpr qint64 kMostPixelsOfByte = 200;

    const qsizetype scans = jpeg.count("\xff\xda");
    if (scans > kMostScans)
        return false;
    if (pixels <= kLarge || !isKeptWhole(jpeg))
        return true;
    return pixels <= kMostPixelsKept && pixels * scans <= kMostPixelsOfScans && pixels <= jpeg.size() * kMostPixelsOfByte;
}

qint64 pixelsOf(const QImageReader& reader)
{
    const QSize size = reader.size();
    return qint64(size.width()) * size.height();
}

}

bool isHarmlessPicture(QImageReader& reader)
{
    // Cameras and editors write a few.
    constexpr int kMostTexts = 12;

    const QByteArray format = reader.format();
    // Drawings and films are programs, and not every system can read them anyway.
    if (format.isEmpty() || format.startsWith("svg") || format == "mng")
        return false;
    QIODevice& file = *reader.device();
    const qint64 place = file.pos();
    const QByteArray bytes = file.seek(0) ? file.readAll() : QByteArray();
    file.seek(place);
    // Texts beside the picture may unpack to a thousand times their size.
    if (bytes.count("zTXt") + bytes.count("iTXt") > kMostTexts)
        return false;
    const qint64 pixels = pixelsOf(reader);
    return pixels <= kMostPixels && (format != "jpeg" || isHarmlessJpeg(bytes, pixels));
}

QImage readPicture(QImageReader& reader, int longestSide)
{
    const QSize size = reader.size();
    if (longestSide > 0 && std::max(size.width(), size.height()) > longestSide)
        reader.setScaledSize(size.scaled(longestSide, longestSide, Qt::KeepAspectRatio).expandedTo({1, 1}));
    static std::mutex turns;
    std::unique_lock turn(turns, std::defer_lock);
    if (pixelsOf(reader) > kLarge)
        turn.lock();
    const QSize wanted = reader.scaledSize();
    const QImage::Format format = reader.imageFormat();
    if (!wanted.isValid() || (format != QImage::Format_Mono && format != QImage::Format_MonoLSB))
        return reader.read();
    // Two colours have none between them: letters and lines would turn into noise.
    reader.setScaledSize({});
    const QImage picture = reader.read().convertToFormat(QImage::Format_ARGB32_Premultiplied);
    return picture.scaled(wanted, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

}

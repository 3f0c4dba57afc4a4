/*
 * Decodes a picture, shrinks it, lays it on white and writes it as JPEG; when it can't be decoded
 * or saved, the input bytes go back.
 */
#include "books/compress_image.h"

#include "books/harmless_picture.h"

#include <QBuffer>
#include <QImageReader>
#include <QPainter>

namespace reader {

QByteArray compressImage(const QByteArray& image, int maxSide, int quality)
{
    QBuffer source;
    source.setData(image);
    source.open(QIODevice::ReadOnly);
    QImageReader reader(&source);
    // Cameras note how they were held.
    reader.setAutoTransform(true);
    QImage picture = isHarmlessPicture(reader) ? readPicture(reader, 2 * maxSide) : QImage();
    if (picture.isNull())
        return image;
    // Only shrinks: at 512, 2000 x 1000 becomes 512 x 256, and smaller pictures keep their size.
    if (std::max(picture.width(), picture.height()) > maxSide)
        picture = picture.scaled(maxSide, maxSide, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    // JPEG has no alpha channel, so what shines through needs a colour.
    if (picture.hasAlphaChannel()) {
        QImage ground(picture.size(), QImage::Format_RGB32);
        ground.fill(Qt::white);
        QPainter(&ground).drawImage(0, 0, picture);
        picture = ground;
    }
    QBuffer target;
    return picture.save(&target, "JPEG", quality) ? target.data() : image;
}

}

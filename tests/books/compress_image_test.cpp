/*
 * Checks how compressImage() turns encoded pictures into JPEG: large ones shrink to 512 pixels on
 * the longer side, small ones keep their size, and input that is no picture comes back unchanged.
 * The inputs are made in memory, drawn by picture() and encoded by written().
 */
#include "books/compress_image.h"

#include <QBuffer>
#include <QImageWriter>
#include <QTest>

using namespace reader;

namespace {

QByteArray written(const QImage& image, const char* format, QImageIOHandler::Transformation transformation = {})
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QImageWriter writer(&buffer, format);
    writer.setTransformation(transformation);
    writer.write(image);
    return buffer.data();
}

QByteArray picture(int width, int height, const char* format, QImageIOHandler::Transformation transformation = {})
{
    QImage image(width, height, QImage::Format_ARGB32);
    image.fill(Qt::transparent);
    return written(image, format, transformation);
}

}

class CompressImageTest : public QObject {
    Q_OBJECT

private slots:
    void sizes_data()
    {
        QTest::addColumn<QByteArray>("image");
        QTest::addColumn<QSize>("size");
        QTest::newRow("wide") << picture(1024, 512, "png") << QSize(512, 256);
        QTest::newRow("small") << picture(300, 400, "png") << QSize(300, 400);
        // The pixels are stored as 1000x500 with the turn as metadata. Applied, it gives 500x1000,
        // and scaling by 0.512 gives 256x512.
        QTest::newRow("held sideways") << picture(1000, 500, "jpeg", QImageIOHandler::TransformationRotate90) << QSize(256, 512);
    }
    void sizes()
    {
        QFETCH(QByteArray, image);
        const QByteArray compressed = compressImage(image);
        // FF D8 opens a JPEG stream, so the small PNG has to be encoded anew as well.
        QVERIFY(compressed.startsWith("\xff\xd8"));
        QTEST(QImage::fromData(compressed).size(), "size");
    }
    void others()
    {
        // Nothing shines through white paper.
        QCOMPARE(QImage::fromData(compressImage(picture(10, 10, "png"))).pixelColor(5, 5), QColor(Qt::white));
        QCOMPARE(compressImage("no picture"), "no picture");
    }
};

QTEST_GUILESS_MAIN(CompressImageTest)
#include "compress_image_test.moc"

/*
 * Builds small PNG and JPEG files in memory, asks isHarmlessPicture() about them and lets
 * readPicture() decode from the same QImageReader. written() makes real files of 16 x 16 pixels,
 * and claiming() patches the size in a JPEG's header, so that huge pictures can be tested without
 * their pixels. The check comes before the reading and mustn't use up the reader's data.
 */
#include "books/harmless_picture.h"

#include <QBuffer>
#include <QImageReader>
#include <QImageWriter>
#include <QTest>

using namespace reader;

class HarmlessPictureTest : public QObject {
    Q_OBJECT

    // A small picture with texts beside it.
    static QByteArray written(const QByteArray& format, int texts = 0, bool isProgressive = true)
    {
        QImage picture(16, 16, QImage::Format_RGB32);
        picture.fill(Qt::red);
        for (int i = 0; i < texts; ++i)
            picture.setText(QString::number(i), QString(1000, 'x'));
        QBuffer buffer;
        QImageWriter writer(&buffer, format);
        writer.setProgressiveScanWrite(isProgressive);
        writer.write(picture);
        return buffer.data();
    }

    // A JPEG that says it is larger than it is.
    static QByteArray claiming(QByteArray jpeg, int width, int height)
    {
        // indexOf() gives -1 for the marker that is missing, so the larger value is the frame
        // header, be it baseline (C0) or progressive (C2).
        const qsizetype frame = std::max(jpeg.indexOf("\xff\xc0"), jpeg.indexOf("\xff\xc2"));
        for (const auto& [place, value] : {std::pair {5, height}, {7, width}}) {
            // The high byte comes first: 30000 is 0x7530, written as 0x75 and 0x30.
            jpeg[frame + place] = char(value >> 8);
            jpeg[frame + place + 1] = char(value);
        }
        return jpeg;
    }

private slots:
    void pictures_data()
    {
        QTest::addColumn<QByteArray>("picture");
        QTest::addColumn<bool>("isHarmless");
        const QByteArray jpeg = written("jpeg");
        // The last two bytes are the end marker. Scans are repeated in front of it, and each makes
        // a decoder go over the picture again.
        const qsizetype lastScan = jpeg.lastIndexOf("\xff\xda"), end = jpeg.size() - 2;
        QTest::newRow("PNG") << written("png", 3) << true;
        QTest::newRow("PNG with a thousand texts") << written("png", 1000) << false;
        QTest::newRow("JPEG in several scans") << jpeg << true;
        QTest::newRow("JPEG in a thousand scans")
            << jpeg.first(end) + jpeg.sliced(lastScan, end - lastScan).repeated(1000) + jpeg.sliced(end) << false;
        QTest::newRow("JPEG that claims 900 megapixels") << claiming(jpeg, 30000, 30000) << false;
        // About 101 million pixels, half of what largePhotographs() lets pass; but this JPEG is
        // progressive, so its coefficients have to be kept until the last scan.
        QTest::newRow("a hundred megapixels in 500 bytes") << claiming(jpeg, 11600, 8700) << false;
        QTest::newRow("no picture") << QByteArray("<svg/>") << false;
    }
    void pictures()
    {
        QFETCH(QByteArray, picture);
        QBuffer buffer(&picture);
        buffer.open(QIODevice::ReadOnly);
        QImageReader reader(&buffer);
        const bool isHarmless = isHarmlessPicture(reader);
        QTEST(isHarmless, "isHarmless");
        // The reader is where it was.
        if (isHarmless)
            QCOMPARE(readPicture(reader).size(), QSize(16, 16));
    }

    void largePhotographs()
    {
        // As cameras write them: nothing has to be kept whole.
        QByteArray photograph = claiming(written("jpeg", 0, false), 16320, 12240);
        QBuffer buffer(&photograph);
        buffer.open(QIODevice::ReadOnly);
        QImageReader reader(&buffer);
        QVERIFY(isHarmlessPicture(reader));
        // 16320 / 1000 is 16.32, and 12240 / 16.32 is 750.
        QCOMPARE(readPicture(reader, 1000).size(), QSize(1000, 750));
    }

    // Scanned pages and drawings.
    void twoColors()
    {
        QImage stripes(64, 64, QImage::Format_Mono);
        // 0x55 is 01010101: black and white columns take turns. Eight bytes fill a line of 64
        // pixels.
        for (int y = 0; y < 64; ++y)
            std::fill_n(stripes.scanLine(y), 8, uchar(0x55));
        stripes.setColorTable({0xFF000000, 0xFFFFFFFF});
        QBuffer buffer;
        QVERIFY(stripes.save(&buffer, "png"));
        buffer.open(QIODevice::ReadOnly);
        QImageReader reader(&buffer);
        const QImage small = readPicture(reader, 16);
        QCOMPARE(small.size(), QSize(16, 16));
        // Each pixel stands for two black and two white columns, about 128 on average. Picking
        // single pixels would give 0 or 255.
        for (int x = 0; x < 16; ++x)
            QVERIFY2(std::abs(qGray(small.pixel(x, 8)) - 128) < 40, QByteArray::number(qGray(small.pixel(x, 8))));
    }
};

QTEST_GUILESS_MAIN(HarmlessPictureTest)
#include "harmless_picture_test.moc"

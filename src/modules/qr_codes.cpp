#include "screens/transfer/qr_codes.h"

// Texts of the library as UTF-8.
#define ZX_USE_UTF8 1
#include <ZXing/BitMatrix.h>
#include <ZXing/MultiFormatWriter.h>
#include <ZXing/ReadBarcode.h>

#include <QImageReader>
#include <QPainter>

namespace reader {

namespace {

// More than any code needs. Larger pictures are read smaller: they come from hundred-megapixel cameras, or do harm.
constexpr int kLongestSide = 3000;

}

class QrModule : public QObject, public QrCodes {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "reader.QrCodes")
    Q_INTERFACES(reader::QrCodes)

public:
    QImage draw(const QString& link) const override
    {
        constexpr int frame = 4;
        constexpr int moduleSize = 12;
        const ZXing::BitMatrix modules
            = ZXing::MultiFormatWriter(ZXing::BarcodeFormat::QRCode).setMargin(0).encode(link.toStdString(), 0, 0);
        QImage code(modules.width() + 2 * frame, modules.height() + 2 * frame, QImage::Format_RGB32);
        code.fill(Qt::white);
        for (int y = 0; y < modules.height(); ++y) {
            for (int x = 0; x < modules.width(); ++x) {
                if (modules.get(x, y))
                    code.setPixel(x + frame, y + frame, qRgb(0, 0, 0));
            }
        }
        return code.scaled(code.size() * moduleSize);
    }

    std::optional<QString> read(const QString& picture) const override
    {
        QImageReader reader(picture);
        reader.setDecideFormatFromContent(true);
        const QSize size = reader.size();
        if (std::max(size.width(), size.height()) > kLongestSide)
            reader.setScaledSize(size.scaled(kLongestSide, kLongestSide, Qt::KeepAspectRatio));
        // A transparent ground is light.
        const QImage image = reader.read();
        if (image.isNull())
            return {};
        QImage ground(image.size(), QImage::Format_RGB32);
        ground.fill(Qt::white);
        QPainter(&ground).drawImage(0, 0, image);
        QImage gray = ground.convertToFormat(QImage::Format_Grayscale8);

        const auto hints = ZXing::DecodeHints().setFormats(ZXing::BarcodeFormat::QRCode).setTryHarder(true).setTryRotate(true);
        // Codes of dark themes are light on dark.
        for (int pass = 0; pass < 2; ++pass, gray.invertPixels()) {
            const ZXing::ImageView view(
                gray.constBits(), gray.width(), gray.height(), ZXing::ImageFormat::Lum, int(gray.bytesPerLine()));
            const ZXing::Result result = ZXing::ReadBarcode(view, hints);
            if (result.isValid())
                return QString::fromStdString(result.text());
        }
        return {};
    }
};

}

#include "qr_codes.moc"

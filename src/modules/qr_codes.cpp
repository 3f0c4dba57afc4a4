#include "screens/transfer/qr_codes.h"

// Texts of the library as UTF-8.
#define ZX_USE_UTF8 1
#include <ZXing/BitMatrix.h>
#include <ZXing/MultiFormatWriter.h>
#include <ZXing/ReadBarcode.h>

#include <QDeadlineTimer>
#include <QPainter>

#include <csignal>

#include <fcntl.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

namespace reader {

namespace {

constexpr int kTime = 4000;

// Empty when there is none.
std::string textIn(QImage gray)
{
    const auto hints = ZXing::DecodeHints().setFormats(ZXing::BarcodeFormat::QRCode).setTryHarder(true).setTryRotate(true);
    // Codes of dark themes are light on dark.
    for (int pass = 0; pass < 2; ++pass, gray.invertPixels()) {
        const ZXing::ImageView view(
            gray.constBits(), gray.width(), gray.height(), ZXing::ImageFormat::Lum, int(gray.bytesPerLine()));
        const ZXing::Result result = ZXing::ReadBarcode(view, hints);
        if (result.isValid())
            return result.text();
    }
    return {};
}

// Green and orange are nearly as bright as their white ground, but lack one of the three colours.
QImage weakestColours(const QImage& picture)
{
    QImage gray(picture.size(), QImage::Format_Grayscale8);
    for (int y = 0; y < picture.height(); ++y) {
        const auto* pixels = reinterpret_cast<const QRgb*>(picture.constScanLine(y));
        std::transform(pixels, pixels + picture.width(), gray.scanLine(y),
            [](QRgb pixel) { return uchar(std::min({qRed(pixel), qGreen(pixel), qBlue(pixel)})); });
    }
    return gray;
}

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

    std::optional<QString> read(const QImage& picture) const override
    {
        // A transparent ground is light.
        QImage ground(picture.size(), QImage::Format_RGB32);
        ground.fill(Qt::white);
        QPainter(&ground).drawImage(0, 0, picture);
        const QImage gray = ground.convertToFormat(QImage::Format_Grayscale8);

        // Whatever looks like a corner of a code is compared with all others: a picture full of them takes minutes.
        // The library can't be stopped, but a process can.
        int ends[2];
        if (gray.isNull() || pipe2(ends, O_CLOEXEC) != 0)
            return {};
        const pid_t search = fork();
        if (search == 0) {
            std::string text = textIn(gray);
            if (text.empty())
                text = textIn(weakestColours(ground));
            _exit(write(ends[1], text.data(), text.size()) < 0);
        }
        close(ends[1]);
        QByteArray text;
        const QDeadlineTimer deadline(kTime);
        pollfd answer {ends[0], POLLIN, 0};
        while (search > 0 && poll(&answer, 1, int(deadline.remainingTime())) > 0) {
            char part[4096];
            const ssize_t size = ::read(ends[0], part, sizeof part);
            if (size <= 0)
                break;
            text.append(part, size);
        }
        close(ends[0]);
        if (search > 0) {
            kill(search, SIGKILL);
            waitpid(search, nullptr, 0);
        }
        return text.isEmpty() ? std::nullopt : std::optional(QString::fromUtf8(text));
    }
};

}

#include "qr_codes.moc"

/*
 * Lets the user pick a picture, reads its QR code on a pool thread and closes the page with the
 * text as its result. When nothing can be read, the page stays open with a toast, and another
 * picture can be tried.
 */
#include "screens/transfer/qr_logic.h"

#include "base/module.h"
#include "base/screen.h"
#include "books/harmless_picture.h"
#include "screens/transfer/qr_codes.h"
#include "settings/trans.h"

#include <QImageReader>

namespace reader {

namespace {

std::optional<QString> textOf(const QString& picture)
{
    // More than any code needs.
    constexpr int kLongestSide = 1600;
    QImageReader reader(picture);
    reader.setAutoTransform(true);
    reader.setDecideFormatFromContent(true);
    // Comes before readPicture: a refused picture isn't decoded, and counts as one without a code.
    if (!isHarmlessPicture(reader))
        return {};
    return loadModule<QrCodes>(u"qr_codes"_qs).read(readPicture(reader, kLongestSide));
}

}

QString QrLogic::title() const { return argument<QString>().value_or(Trans::tr("common_qr")); }

void QrLogic::pickPicture()
{
    if (m_scan.isRunning())
        return;
    m_scan = scan();
    start(m_scan, QStringLiteral("reading a QR code"));
}

PageTask<> QrLogic::scan()
{
    const QStringList pictures = co_await Screen::shared().pickImages();
    if (pictures.isEmpty())
        co_return;
    const auto text = co_await runOnPool([picture = pictures.first()] { return textOf(picture); });
    if (text)
        close(*text);
    else
        Screen::shared().toast(Trans::tr("common_qrError"), ToastKind::error);
}

}

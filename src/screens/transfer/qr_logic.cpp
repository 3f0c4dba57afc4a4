#include "screens/transfer/qr_logic.h"

#include "base/module.h"
#include "base/screen.h"
#include "screens/transfer/qr_codes.h"
#include "settings/trans.h"

namespace reader {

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
    const auto text
        = co_await runOnPool([picture = pictures.first()] { return loadModule<QrCodes>(u"qr_codes"_qs).read(picture); });
    if (text)
        close(*text);
    else
        Screen::shared().toast(Trans::tr("common_qrError"), ToastKind::error);
}

}

/*
 * Starts and stops the shared server, and keeps the link, the QR code and the problem text in step
 * with it. followNetwork derives them from the server's present state; a timer calls it every
 * three seconds, and toggle once after each switch.
 */
#include "screens/transfer/wlan_logic.h"

#include "base/module.h"
#include "base/screen.h"
#include "screens/transfer/qr_codes.h"
#include "server/server.h"
#include "settings/trans.h"

#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>

namespace reader {

using namespace std::chrono_literals;

namespace {

QString pictureOf(const QString& link)
{
    QByteArray png;
    QBuffer buffer(&png);
    loadModule<QrCodes>(u"qr_codes"_qs).draw(link).save(&buffer, "PNG");
    return u"data:image/png;base64,"_qs + QString::fromLatin1(png.toBase64());
}

}

bool WlanLogic::isRunning() { return Server::shared().isRunning(); }

void WlanLogic::onReady()
{
    m_look.callOnTimeout(this, &WlanLogic::followNetwork);
    m_look.start(3s);
    followNetwork();
}

void WlanLogic::toggleServer()
{
    if (!m_switching)
        start(toggle(), QStringLiteral("switching the local server"));
}

PageTask<> WlanLogic::toggle()
{
    m_switching = true;
    m_problem.clear();
    emit changed();
    try {
        if (isRunning())
            co_await Server::shared().stop();
        else
            co_await Server::shared().start();
    } catch (const PortTakenError&) {
        m_problem = Trans::tr("server_portTaken");
    } catch (...) {
        m_problem = Screen::shared().reasonOf(std::current_exception());
    }
    // Reached after a failure too, since both handlers swallow the exception; otherwise
    // toggleServer would ignore every later call.
    m_switching = false;
    followNetwork();
    emit changed();
}

void WlanLogic::followNetwork()
{
    const Server& server = Server::shared();
    const bool isReachable = server.isRunning() && server.ip() != u"0.0.0.0";
    const QString link = isReachable ? server.link() : QString();
    // While the server is stopped the text is left alone, so the reason of a failed start survives
    // the timer.
    if (server.isRunning())
        m_problem = isReachable ? QString() : Trans::tr("server_noNetwork");
    // The picture is drawn only for a new link, not at each tick. The old one is cleared first, so
    // that it can't stand beside another address.
    if (link != m_link) {
        m_link = link;
        m_qrCode.clear();
        if (!link.isEmpty())
            guarded("QR code", [&] { m_qrCode = pictureOf(link); });
    }
    emit changed();
}

void WlanLogic::copyServerAddress() const
{
    QGuiApplication::clipboard()->setText(m_link);
    Screen::shared().toast(Trans::tr("common_copied"), ToastKind::success);
}

}

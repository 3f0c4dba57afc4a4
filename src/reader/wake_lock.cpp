/*
 * Asks the desktop's screen saver service over the session bus to hold off, and withdraws the
 * request with the number it answered.
 */
#include "reader/wake_lock.h"

#include <QDBusConnection>
#include <QDBusMessage>

namespace reader {

namespace {

// Milliseconds: a desktop that doesn't answer must not hold up the way out.
constexpr int kPatience = 1000;

QDBusMessage call(const char* method, const QVariantList& arguments)
{
    auto message = QDBusMessage::createMethodCall(QStringLiteral("org.freedesktop.ScreenSaver"),
        QStringLiteral("/org/freedesktop/ScreenSaver"), QStringLiteral("org.freedesktop.ScreenSaver"),
        QString::fromLatin1(method));
    message.setArguments(arguments);
    return message;
}

}

void WakeLock::set(bool awake)
{
    // Repeating a state sends nothing, so requests don't pile up.
    if (awake == m_isSet)
        return;
    m_isSet = awake;
    auto bus = QDBusConnection::sessionBus();
    if (!bus.isConnected())
        return;
    if (awake) {
        m_cookie = bus.asyncCall(call("Inhibit", {QStringLiteral("Reader"), QStringLiteral("reading")}), kPatience);
        return;
    }
    // Withdrawing needs the number, so an answer still under way is awaited, within the call's
    // timeout. After an error there is nothing to withdraw.
    m_cookie.waitForFinished();
    if (m_cookie.isValid())
        bus.send(call("UnInhibit", {m_cookie.value()}));
}

}

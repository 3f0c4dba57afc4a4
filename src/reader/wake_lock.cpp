#include "reader/wake_lock.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

namespace reader {

namespace {

QDBusMessage call(const char* method, const QVariantList& arguments)
{
    auto message = QDBusMessage::createMethodCall(QStringLiteral("org.freedesktop.ScreenSaver"),
        QStringLiteral("/org/freedesktop/ScreenSaver"), QStringLiteral("org.freedesktop.ScreenSaver"), QString::fromLatin1(method));
    message.setArguments(arguments);
    return message;
}

}

void WakeLock::set(bool awake)
{
    if (awake == m_isSet)
        return;
    m_isSet = awake;
    auto bus = QDBusConnection::sessionBus();
    if (!bus.isConnected())
        return;
    if (!awake) {
        bus.send(call("UnInhibit", {std::exchange(m_cookie, 0)}));
        return;
    }
    // Answers within a moment; the reader opens without a look at the desktop's speed otherwise.
    const QDBusPendingReply<uint> reply = bus.call(call("Inhibit", {QStringLiteral("Reader"), QStringLiteral("reading")}), QDBus::Block, 100);
    m_cookie = reply.isValid() ? reply.value() : 0;
}

}

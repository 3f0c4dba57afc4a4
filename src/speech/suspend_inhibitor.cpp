/*
 * Asks the desktop portal over D-Bus not to suspend, and closes that request when the need ends.
 * The answer comes later, so the wanted state and the pending question are kept apart; a change in
 * between is settled when the answer arrives.
 */
#include "speech/suspend_inhibitor.h"

#include "settings/trans.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

namespace reader {

namespace {

const auto service = QStringLiteral("org.freedesktop.portal.Desktop");
constexpr uint kSuspend = 4;

}

void SuspendInhibitor::setActive(bool isActive)
{
    if (m_isActive == isActive)
        return;
    m_isActive = isActive;
    // Off and on again during a pending question sends no second one: the answer to the first
    // still serves.
    if (!isActive)
        release();
    else if (!m_isAsking)
        ask();
}

void SuspendInhibitor::ask()
{
    QDBusConnection bus = QDBusConnection::sessionBus();
    if (!bus.isConnected())
        return;
    m_isAsking = true;
    QDBusMessage question = QDBusMessage::createMethodCall(
        service, QStringLiteral("/org/freedesktop/portal/desktop"), QStringLiteral("org.freedesktop.portal.Inhibit"), QStringLiteral("Inhibit"));
    question.setArguments({QString(), kSuspend, QVariantMap {{QStringLiteral("reason"), Trans::tr(QStringLiteral("tts_playing"))}}});
    // The watcher is a child of this object, so no answer is handled after its end.
    auto* answer = new QDBusPendingCallWatcher(bus.asyncCall(question), this);
    connect(answer, &QDBusPendingCallWatcher::finished, this, [this, answer] {
        const QDBusPendingReply<QDBusObjectPath> reply = *answer;
        answer->deleteLater();
        m_isAsking = false;
        if (reply.isError())
            return;
        m_request = reply.value().path();
        // The voice may have ended meanwhile.
        if (!m_isActive)
            release();
    });
}

void SuspendInhibitor::release()
{
    if (m_request.isEmpty())
        return;
    // The path is emptied as it is sent, so a request is closed only once.
    QDBusConnection::sessionBus().asyncCall(QDBusMessage::createMethodCall(
        service, std::exchange(m_request, {}), QStringLiteral("org.freedesktop.portal.Request"), QStringLiteral("Close")));
}

}

#include "reader/screen_reader.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusVariant>

namespace reader {

namespace {
const auto service = QStringLiteral("org.a11y.Bus");
const auto path = QStringLiteral("/org/a11y/bus");
const auto properties = QStringLiteral("org.freedesktop.DBus.Properties");
const auto status = QStringLiteral("org.a11y.Status");
const auto enabled = QStringLiteral("ScreenReaderEnabled");
}

ScreenReader& ScreenReader::shared()
{
    // Lives as long as the process: what it holds needs the application object to end.
    static ScreenReader* const reader = new ScreenReader;
    return *reader;
}

// QAccessible::isActive() won't do: it is true for everything that looks at the program, as desktops do all the time.
ScreenReader::ScreenReader()
{
    QDBusConnection bus = QDBusConnection::sessionBus();
    if (!bus.isConnected())
        return;
    bus.connect(service, path, properties, QStringLiteral("PropertiesChanged"), this, SLOT(onProperties(QString, QVariantMap)));
    QDBusMessage question = QDBusMessage::createMethodCall(service, path, properties, QStringLiteral("Get"));
    question.setArguments({status, enabled});
    auto* answer = new QDBusPendingCallWatcher(bus.asyncCall(question), this);
    connect(answer, &QDBusPendingCallWatcher::finished, this, [this, answer] {
        const QDBusPendingReply<QDBusVariant> reply = *answer;
        if (!reply.isError())
            setActive(reply.value().variant().toBool());
        answer->deleteLater();
    });
}

void ScreenReader::onProperties(const QString& interface, const QVariantMap& values)
{
    if (interface == status && values.contains(enabled))
        setActive(values.value(enabled).toBool());
}

void ScreenReader::setActive(bool active)
{
    if (active == m_active)
        return;
    m_active = active;
    emit changed();
}

}

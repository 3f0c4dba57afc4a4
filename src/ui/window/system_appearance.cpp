/*
 * Answers whether the desktop looks dark and signals when that answer turns. The portal is asked
 * once over D-Bus, without blocking, and then followed through its change signal; both replies end
 * in setPortal. While the portal states no wish, the lightness of the application's palette
 * decides, and an event filter watches it for changes. The one instance is made at the first call
 * of shared(), so the application object has to exist by then.
 */
#include "ui/window/system_appearance.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusVariant>
#include <QEvent>
#include <QGuiApplication>
#include <QPalette>

namespace reader {

namespace {
const auto service = QStringLiteral("org.freedesktop.portal.Desktop");
const auto path = QStringLiteral("/org/freedesktop/portal/desktop");
const auto interface = QStringLiteral("org.freedesktop.portal.Settings");
const auto group = QStringLiteral("org.freedesktop.appearance");
const auto key = QStringLiteral("color-scheme");
}

SystemAppearance& SystemAppearance::shared()
{
    static SystemAppearance appearance;
    return appearance;
}

SystemAppearance::SystemAppearance()
{
    qGuiApp->installEventFilter(this);
    askPortal();
}

bool SystemAppearance::isDark() const
{
    const QPalette palette = QGuiApplication::palette();
    // A palette counts as dark when its text is lighter than its background.
    return m_portal.value_or(palette.color(QPalette::WindowText).lightness() > palette.color(QPalette::Window).lightness());
}

void SystemAppearance::askPortal()
{
    QDBusConnection bus = QDBusConnection::sessionBus();
    if (!bus.isConnected())
        return;
    // Otherwise the slot doesn't fit the signal.
    qRegisterMetaType<QDBusVariant>();
    // Subscribing comes before the question, so that a change between the two isn't missed.
    bus.connect(
        service, path, interface, QStringLiteral("SettingChanged"), this, SLOT(portalChanged(QString, QString, QDBusVariant)));
    QDBusMessage question = QDBusMessage::createMethodCall(service, path, interface, QStringLiteral("Read"));
    question.setArguments({group, key});
    auto* answer = new QDBusPendingCallWatcher(bus.asyncCall(question), this);
    connect(answer, &QDBusPendingCallWatcher::finished, this, [this, answer] {
        const QDBusPendingReply<QDBusVariant> reply = *answer;
        if (!reply.isError())
            setPortal(reply.value().variant());
        answer->deleteLater();
    });
}

void SystemAppearance::portalChanged(const QString& changedGroup, const QString& changedKey, const QDBusVariant& value)
{
    if (changedGroup == group && changedKey == key)
        setPortal(value.variant());
}

void SystemAppearance::setPortal(const QVariant& value)
{
    // Older portals wrap the value twice. 1 is dark, 2 is light, everything else is no wish.
    const QVariant inner = value.canConvert<QDBusVariant>() ? value.value<QDBusVariant>().variant() : value;
    // Taken before m_portal changes: going from no wish over a light palette to 2 gives false both
    // times, and nothing is emitted.
    const bool before = isDark();
    const uint scheme = inner.toUInt();
    m_portal = scheme == 1 || scheme == 2 ? std::optional(scheme == 1) : std::nullopt;
    if (isDark() != before)
        emit changed();
}

bool SystemAppearance::eventFilter(QObject* watched, QEvent* event)
{
    // A filter on the application sees the events of its other objects too, hence the check of
    // watched. With m_portal empty, isDark() is the palette's answer here.
    if (event->type() == QEvent::ApplicationPaletteChange && watched == qGuiApp && !m_portal && isDark() != m_wasDark) {
        m_wasDark = !m_wasDark;
        emit changed();
    }
    return QObject::eventFilter(watched, event);
}

}

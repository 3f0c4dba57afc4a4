/*
 * Asks the desktop's portal for a shortcut over the session bus, in two steps: CreateSession
 * yields a session, whose path BindShortcuts then needs. Each step makes a PortalRequest, which
 * listens for the Response signal, passes the results on and deletes itself. Once bound, Activated
 * signals of that session come out as pressed. The counter m_round ties answers to the key they
 * were asked for: set and release raise it, and older answers are dropped.
 */
#include "ui/window/portal_hot_key.h"

#include "base/task.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

namespace reader {

namespace {
const auto service = QStringLiteral("org.freedesktop.portal.Desktop");
const auto path = QStringLiteral("/org/freedesktop/portal/desktop");
const auto interface = QStringLiteral("org.freedesktop.portal.GlobalShortcuts");

struct Shortcut {
    QString id;
    QVariantMap properties;
};

// A text and a map in one structure, (sa{sv}) in D-Bus terms, is the form that BindShortcuts
// takes. Reading below must keep the same order.
QDBusArgument& operator<<(QDBusArgument& argument, const Shortcut& shortcut)
{
    argument.beginStructure();
    argument << shortcut.id << shortcut.properties;
    argument.endStructure();
    return argument;
}
const QDBusArgument& operator>>(const QDBusArgument& argument, Shortcut& shortcut)
{
    argument.beginStructure();
    argument >> shortcut.id >> shortcut.properties;
    argument.endStructure();
    return argument;
}

// As freedesktop.org's rules for shortcuts write keys: "CTRL+q". Empty when it has no name here.
QString triggerOf(const HotKey& hotKey)
{
    // The first code of each unbroken run, so a key follows from its distance to it: 0x70014 is 16
    // after a, hence "q". Digits run from 1 to 0: 0x70027 is 9 after one, and (9 + 1) % 10 gives
    // "0".
    constexpr qint64 a = 0x70004;
    constexpr qint64 one = 0x7001e;
    constexpr qint64 f1 = 0x7003a;
    QString key;
    if (!hotKey.usageCode)
        key = QChar(char16_t(hotKey.keyId.value_or(0)));
    else if (*hotKey.usageCode >= a && *hotKey.usageCode < one)
        key = QChar(char16_t('a' + (*hotKey.usageCode - a)));
    else if (*hotKey.usageCode >= one && *hotKey.usageCode < one + 10)
        key = QString::number((*hotKey.usageCode - one + 1) % 10);
    else if (*hotKey.usageCode >= f1 && *hotKey.usageCode < f1 + 12)
        key = QStringLiteral("F%1").arg(*hotKey.usageCode - f1 + 1);
    else
        return {};

    static const QHash<HotKeyModifier, QString> names {{HotKeyModifier::control, QStringLiteral("CTRL+")},
        {HotKeyModifier::alt, QStringLiteral("ALT+")}, {HotKeyModifier::shift, QStringLiteral("SHIFT+")},
        {HotKeyModifier::meta, QStringLiteral("LOGO+")}};
    QString trigger;
    for (const HotKeyModifier modifier : hotKey.modifiers)
        trigger += names.value(modifier);
    return trigger + key;
}

}

void PortalRequest::response(uint code, const QVariantMap& results)
{
    // Code 0 alone means that the user or the desktop agreed.
    guarded("asking the portal", [&] { done(code == 0, results); });
    // Not deleted at once, since this may run inside a signal of the watcher, which is a child of
    // this request.
    deleteLater();
}

PortalHotKey::PortalHotKey()
{
    qDBusRegisterMetaType<Shortcut>();
    qDBusRegisterMetaType<QList<Shortcut>>();
    // Otherwise the slot doesn't fit the signal.
    qRegisterMetaType<QDBusObjectPath>();
    QDBusConnection::sessionBus().connect(service, path, interface, QStringLiteral("Activated"), this,
        SLOT(activated(QDBusObjectPath, QString, qulonglong, QVariantMap)));
}

// The last of the arguments must be the map of options, for the token is added to it. Results
// reach `done` only on agreement; a refusal or a failed call emits refused instead.
void PortalHotKey::call(const QString& method, QVariantList arguments, std::function<void(const QVariantMap&)> done)
{
    static int count = 0;
    QDBusConnection bus = QDBusConnection::sessionBus();
    const QString token = QStringLiteral("reader%1").arg(++count);
    QVariantMap options = arguments.takeLast().toMap();
    options.insert(QStringLiteral("handle_token"), token);
    arguments.append(options);

    auto* request = new PortalRequest(this);
    // The round is copied when the call is made. If set or release has raised m_round since, the
    // answer is dropped without even a refusal.
    request->done = [this, round = m_round, done = std::move(done)](bool agreed, const QVariantMap& results) {
        if (round != m_round)
            return;
        if (agreed)
            done(results);
        else
            emit refused();
    };
    // The answer may come before that of the call itself, which names its place.
    const QString sender = bus.baseService().mid(1).replace(QLatin1Char('.'), QLatin1Char('_'));
    // The path is built as the portal builds it: for the bus name ":1.42" and the first token it
    // ends in "/request/1_42/reader1".
    bus.connect(service, path + QStringLiteral("/request/") + sender + QLatin1Char('/') + token,
        QStringLiteral("org.freedesktop.portal.Request"), QStringLiteral("Response"), request, SLOT(response(uint, QVariantMap)));

    QDBusMessage message = QDBusMessage::createMethodCall(service, path, interface, method);
    message.setArguments(arguments);
    auto* answer = new QDBusPendingCallWatcher(bus.asyncCall(message), request);
    // A call that fails, as where no portal runs, brings no Response signal. Code 1 lets it end
    // like a refusal, and frees the request.
    connect(answer, &QDBusPendingCallWatcher::finished, request, [answer, request] {
        if (answer->isError())
            request->response(1, {});
    });
}

void PortalHotKey::set(const HotKey& hotKey)
{
    // Must come before the call, which remembers the round that this raises.
    release();
    call(QStringLiteral("CreateSession"), {QVariantMap {{QStringLiteral("session_handle_token"), QStringLiteral("reader")}}},
        [this, hotKey](const QVariantMap& results) {
            m_session = results.value(QStringLiteral("session_handle")).toString();
            bind(hotKey);
        });
}

void PortalHotKey::bind(const HotKey& hotKey)
{
    QVariantMap properties {{QStringLiteral("description"), QCoreApplication::applicationName()}};
    // Without a trigger the shortcut is still requested, and the choice of keys is left to the
    // desktop.
    if (const QString trigger = triggerOf(hotKey); !trigger.isEmpty())
        properties.insert(QStringLiteral("preferred_trigger"), trigger);
    call(QStringLiteral("BindShortcuts"),
        {QVariant::fromValue(QDBusObjectPath(m_session)), QVariant::fromValue(QList<Shortcut> {{hotKey.identifier, properties}}),
            QString(), QVariantMap()},
        [this](const QVariantMap&) { m_isBound = true; });
}

void PortalHotKey::release()
{
    // Raised even when there is no session yet, so that the answer to a CreateSession under way
    // binds nothing.
    ++m_round;
    m_isBound = false;
    if (m_session.isEmpty())
        return;
    QDBusConnection::sessionBus().asyncCall(QDBusMessage::createMethodCall(
        service, std::exchange(m_session, {}), QStringLiteral("org.freedesktop.portal.Session"), QStringLiteral("Close")));
}

void PortalHotKey::activated(const QDBusObjectPath& session, const QString&, qulonglong, const QVariantMap&)
{
    // After a release m_session is empty, so late signals of the closed session match nothing.
    if (session.path() == m_session)
        emit pressed();
}

}

// The desktop's portals, played by a second process of this test on a bus of its own, and its lock screen.
#include "ui/window/app_lifecycle.h"
#include "ui/window/portal_hot_key.h"
#include "ui/window/system_appearance.h"

#include <QDBusAbstractAdaptor>
#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QGuiApplication>
#include <QProcess>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QWindow>

using namespace reader;

namespace {
const auto service = QStringLiteral("org.freedesktop.portal.Desktop");
const auto desktopPath = QStringLiteral("/org/freedesktop/portal/desktop");
const auto sessionPath = QStringLiteral("/org/freedesktop/portal/desktop/session/reader");

// Builds the signal by hand, because the path differs from call to call: a Response comes from its
// request's own path and not from the object that is registered.
void fire(const QString& path, const char* interface, const char* signal, const QVariantList& arguments)
{
    QDBusMessage message = QDBusMessage::createSignal(
        path, QStringLiteral("org.freedesktop.portal.") + QLatin1String(interface), QLatin1String(signal));
    message.setArguments(arguments);
    QDBusConnection::sessionBus().send(message);
}
}

// Dark when it is asked, and light a little later.
class Settings : public QDBusAbstractAdaptor {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.Settings")

public:
    explicit Settings(QObject* desktop) : QDBusAbstractAdaptor(desktop) { }

public slots:
    // Gives the same answer for every key. The value is wrapped in two variants, as this portal
    // method is known to do. The delay lets the reply arrive before the change, and `group` is
    // copied because the timer fires after the call has returned. "contrast" is sent first with
    // the same value, as a setting the listener has to tell from the colour scheme.
    QDBusVariant Read(const QString& group, const QString&)
    {
        QTimer::singleShot(200, this, [group] {
            for (const auto* key : {"contrast", "color-scheme"})
                fire(desktopPath, "Settings", "SettingChanged",
                    {group, QString::fromLatin1(key), QVariant::fromValue(QDBusVariant(2u))});
        });
        return QDBusVariant(QVariant::fromValue(QDBusVariant(1u)));
    }
};

// Grants one combination, which is pressed a little later.
class Shortcuts : public QDBusAbstractAdaptor {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.GlobalShortcuts")

public:
    explicit Shortcuts(QObject* desktop) : QDBusAbstractAdaptor(desktop) { }

public slots:
    // Always agrees. The handle given here is the one that the later Activated signal names, so
    // both must use sessionPath.
    QDBusObjectPath CreateSession(const QVariantMap& options, const QDBusMessage& call)
    {
        return answer(call, options, true, {{QStringLiteral("session_handle"), sessionPath}});
    }
    // Takes the bare message and picks the arguments itself: number 1 is the list of shortcuts,
    // number 3 the options with the request's token. Of the list, only the first entry is read.
    QDBusObjectPath BindShortcuts(const QDBusMessage& call)
    {
        const auto list = call.arguments().value(1).value<QDBusArgument>();
        list.beginArray();
        list.beginStructure();
        QString id;
        QVariantMap properties;
        list >> id >> properties;
        list.endStructure();
        list.endArray();
        // The exact text is compared, so hotKey() also checks how control, shift and 'q' are
        // written for the portal. Anything else is refused.
        const bool grants = properties.value(QStringLiteral("preferred_trigger")) == QStringLiteral("CTRL+SHIFT+q");
        if (grants) {
            // Later than the answer, so that the key is bound by the time it is pressed.
            QTimer::singleShot(200, this, [id] {
                fire(desktopPath, "GlobalShortcuts", "Activated",
                    {QVariant::fromValue(QDBusObjectPath(sessionPath)), id, 0ull, QVariantMap()});
            });
        }
        return answer(call, qdbus_cast<QVariantMap>(call.arguments().value(3)), grants, {});
    }

private:
    // Before the call itself returns, as real portals sometimes do.
    QDBusObjectPath answer(const QDBusMessage& call, const QVariantMap& options, bool agreed, const QVariantMap& results)
    {
        // A caller ":1.5" with the token "t" gets the path ".../request/1_5/t". The caller can
        // work this out beforehand and listen there before it calls; one that waited for the
        // returned path would miss the signal sent below.
        const QString sender = call.service().mid(1).replace(QLatin1Char('.'), QLatin1Char('_'));
        const QString path = desktopPath + QStringLiteral("/request/") + sender + QLatin1Char('/')
            + options.value(QStringLiteral("handle_token")).toString();
        // Code 0 stands for granted and 1 for refused.
        fire(path, "Request", "Response", {agreed ? 0u : 1u, results});
        return QDBusObjectPath(path);
    }
};

class PortalTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // With --nofork the daemon stays the process that was started here, so killing it at the
        // end reaches it. It prints its address as the first line.
        m_daemon.start(QStringLiteral("dbus-daemon"),
            {QStringLiteral("--session"), QStringLiteral("--nofork"), QStringLiteral("--print-address")});
        if (!m_daemon.waitForStarted() || !m_daemon.waitForReadyRead())
            QSKIP("no dbus-daemon here");
        // Set before the second process starts, which inherits it and so joins the same bus.
        // lockScreen() reads it again for a connection of its own.
        qputenv("DBUS_SESSION_BUS_ADDRESS", m_daemon.readLine().trimmed());
        m_portal.start(QCoreApplication::applicationFilePath(), {QStringLiteral("portal")});
        // The other process prints a line once its service is registered; calls made earlier would
        // find nobody.
        QVERIFY(m_portal.waitForReadyRead());
    }
    void cleanupTestCase()
    {
        for (QProcess* process : {&m_portal, &m_daemon}) {
            process->kill();
            process->waitForFinished();
        }
    }

    void darkDesktop()
    {
        SystemAppearance& appearance = SystemAppearance::shared();
        QList<bool> changes;
        // Declared after `changes` and so destroyed before it. That ends the connection, which the
        // shared appearance would otherwise keep, with a reference to a list that is gone.
        const QObject listener;
        connect(&appearance, &SystemAppearance::changed, &listener, [&] { changes += appearance.isDark(); });
        QTRY_COMPARE(changes, QList<bool>({true, false}));
    }

    void hotKey()
    {
        PortalHotKey key;
        // Both spies exist before the key is set, since the answer may come before the call
        // returns.
        const QSignalSpy pressed(&key, &PortalHotKey::pressed);
        const QSignalSpy refused(&key, &PortalHotKey::refused);
        key.set({QStringLiteral("bossKey"), 'q', std::nullopt, {HotKeyModifier::control, HotKeyModifier::shift}});
        QTRY_VERIFY(key.isBound());
        QTRY_COMPARE(pressed.size(), 1);
        // This does not make the one combination that Shortcuts grants. After the refusal the
        // earlier binding must not count any more either.
        key.set({QStringLiteral("bossKey"), std::nullopt, 0x7003a, {}});
        QTRY_COMPARE(refused.size(), 1);
        QVERIFY(!key.isBound());
    }

    void lockScreen_data()
    {
        QTest::addColumn<bool>("ends");
        QTest::newRow("opens again") << false;
        QTest::newRow("ends while it is locked") << true;
    }
    // The window counts as hidden while the screen is locked. It has to come back both when the
    // lock screen says that it is open and when its bus name disappears without a word.
    void lockScreen()
    {
        QFETCH(const bool, ends);
        const auto saver = QStringLiteral("org.gnome.ScreenSaver");
        const auto name = QStringLiteral("lock screen");
        const auto lock = [&](QDBusConnection& bus, bool isLocked) {
            QDBusMessage message
                = QDBusMessage::createSignal(QStringLiteral("/org/gnome/ScreenSaver"), saver, QStringLiteral("ActiveChanged"));
            message.setArguments({isLocked});
            bus.send(message);
        };
        QWindow window;
        AppLifecycle lifecycle(window);
        auto state = AppLifecycleState::detached;
        connect(&lifecycle, &AppLifecycle::changed, &window, [&](AppLifecycleState now) { state = now; });
        window.show();
        // Either state will do, as the window may or may not get the focus.
        QTRY_VERIFY(state == AppLifecycleState::resumed || state == AppLifecycleState::inactive);
        {
            // A connection of its own, so that the name can be given up without touching the
            // session bus of the program under test.
            QDBusConnection bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS"), name);
            QVERIFY(bus.registerService(saver));
            // It is heard once the program knows who has the name.
            QTRY_VERIFY((lock(bus, true), state == AppLifecycleState::hidden));
            // Disconnecting only forgets the connection's name; it closes when the last
            // QDBusConnection that refers to it goes. That is why `bus` lives in this inner block:
            // the name is lost at its end, before the wait that follows.
            if (!ends)
                lock(bus, false);
            else
                QDBusConnection::disconnectFromBus(name);
        }
        QTRY_VERIFY(state != AppLifecycleState::hidden);
        // Needed after the first row, as the next one connects under the same name and would
        // otherwise get the old connection.
        QDBusConnection::disconnectFromBus(name);
    }

private:
    QProcess m_daemon;
    QProcess m_portal;
};

// Plays two parts. Started with the argument "portal" it answers as the desktop until it is
// killed; otherwise it runs the tests, which start that second process.
int main(int argc, char** argv)
{
    QGuiApplication application(argc, argv);
    if (application.arguments().contains(QStringLiteral("portal"))) {
        QObject desktop;
        // The adaptors belong to `desktop`, and registering that object exports them with it.
        new Settings(&desktop);
        new Shortcuts(&desktop);
        QDBusConnection bus = QDBusConnection::sessionBus();
        bus.registerObject(desktopPath, &desktop);
        // Only after the object is registered, so that whoever sees the name also finds the
        // object.
        bus.registerService(service);
        puts("ready");
        // Output to a pipe is buffered; unflushed, the line would not reach initTestCase(), which
        // waits for it.
        fflush(stdout);
        return application.exec();
    }
    PortalTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "portal_test.moc"

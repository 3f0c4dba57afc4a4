/*
 * Folds the toolkit's application state, the window's visibility and the screen savers' signals
 * into one state. Whatever changes, update() works the state out afresh and emits it only if it
 * differs from the last one. The savers that report a lock are kept in a set, so the window counts
 * as hidden until the last of them has opened or left the bus.
 */
#include "ui/window/app_lifecycle.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusServiceWatcher>
#include <QGuiApplication>
#include <QWindow>

namespace reader {

namespace {

// The order of the tests matters: suspension outranks all else, and a lock outranks the focus,
// which the application may still have behind the locked screen.
AppLifecycleState stateOf(const QWindow& window, bool isLocked)
{
    const Qt::ApplicationState application = QGuiApplication::applicationState();
    if (application == Qt::ApplicationSuspended)
        return AppLifecycleState::paused;
    if (isLocked || !window.isVisible() || window.windowStates().testFlag(Qt::WindowMinimized)
        || application == Qt::ApplicationHidden)
        return AppLifecycleState::hidden;
    return application == Qt::ApplicationActive ? AppLifecycleState::resumed : AppLifecycleState::inactive;
}

}

AppLifecycle::AppLifecycle(QWindow& window) : m_window(window)
{
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &AppLifecycle::update);
    connect(&window, &QWindow::visibilityChanged, this, &AppLifecycle::update);
    auto bus = QDBusConnection::sessionBus();
    auto* watcher = new QDBusServiceWatcher(this);
    watcher->setConnection(bus);
    // Some desktops tell it under their own name alone.
    for (const auto* desktop : {"freedesktop", "gnome", "cinnamon", "mate"}) {
        const QString saver = QStringLiteral("org.%1.ScreenSaver").arg(QLatin1String(desktop));
        const QString path = QStringLiteral("/org/%1/ScreenSaver").arg(QLatin1String(desktop));
        // The message as a second argument tells setLocked() who sent the signal. That is the
        // sender's unique name, such as ":1.42", the same kind of name that serviceOwnerChanged
        // gives as the old owner, so both find the same entry.
        bus.connect(saver, path, saver, QStringLiteral("ActiveChanged"), this, SLOT(screenSaverChanged(bool, QDBusMessage)));
        watcher->addWatchedService(saver);
    }
    // One that ends can't tell any more that the screen is open again.
    connect(watcher, &QDBusServiceWatcher::serviceOwnerChanged, this,
        [this](const QString&, const QString& oldOwner) { setLocked(oldOwner, false); });
}

void AppLifecycle::screenSaverChanged(bool isActive, const QDBusMessage& signal) { setLocked(signal.service(), isActive); }

void AppLifecycle::setLocked(const QString& saver, bool isLocked)
{
    if (isLocked)
        m_lockedBy.insert(saver);
    else
        m_lockedBy.remove(saver);
    update();
}

void AppLifecycle::update()
{
    // stateOf() doesn't return detached, with which m_state begins, so the first call emits a
    // state in any case.
    const AppLifecycleState state = stateOf(m_window, !m_lockedBy.isEmpty());
    if (state == m_state)
        return;
    m_state = state;
    emit changed(state);
}

}

#include "ui/window/app_lifecycle.h"

#include <QDBusConnection>
#include <QGuiApplication>
#include <QWindow>

namespace reader {

namespace {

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
    const auto saver = QStringLiteral("org.freedesktop.ScreenSaver");
    QDBusConnection::sessionBus().connect(saver, QStringLiteral("/org/freedesktop/ScreenSaver"), saver,
        QStringLiteral("ActiveChanged"), this, SLOT(screenSaverChanged(bool)));
}

void AppLifecycle::screenSaverChanged(bool isActive)
{
    m_isLocked = isActive;
    update();
}

void AppLifecycle::update()
{
    const AppLifecycleState state = stateOf(m_window, m_isLocked);
    if (state == m_state)
        return;
    m_state = state;
    emit changed(state);
}

}

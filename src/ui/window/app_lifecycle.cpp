#include "ui/window/app_lifecycle.h"

#include <QGuiApplication>
#include <QWindow>

namespace reader {

namespace {

AppLifecycleState stateOf(const QWindow& window)
{
    const Qt::ApplicationState application = QGuiApplication::applicationState();
    if (application == Qt::ApplicationSuspended)
        return AppLifecycleState::paused;
    if (!window.isVisible() || window.windowStates().testFlag(Qt::WindowMinimized) || application == Qt::ApplicationHidden)
        return AppLifecycleState::hidden;
    return application == Qt::ApplicationActive ? AppLifecycleState::resumed : AppLifecycleState::inactive;
}

}

AppLifecycle::AppLifecycle(QWindow& window) : m_window(window)
{
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &AppLifecycle::update);
    connect(&window, &QWindow::visibilityChanged, this, &AppLifecycle::update);
}

void AppLifecycle::update()
{
    const AppLifecycleState state = stateOf(m_window);
    if (state == m_state)
        return;
    m_state = state;
    emit changed(state);
}

}

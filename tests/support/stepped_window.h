// A window that is drawn frame by frame, offscreen, and tells how long each frame held the interface thread.
#pragma once

#include "support/program.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"
#include "ui/qml_module.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QQmlEngine>
#include <QQmlIncubationController>
#include <QQuickItem>
#include <QQuickRenderControl>
#include <QQuickWindow>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <functional>
#include <memory>
#include <thread>

namespace reader {

// In milliseconds, without the waits for a busy machine.
inline double threadTime()
{
    timespec time {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

class SteppedWindow {
public:
    // The one of the program, which never ends. It shows the navigator's pages.
    static SteppedWindow& shared()
    {
        static auto* window = new SteppedWindow;
        return *window;
    }

    QQuickItem* find(const QString& name) const { return m_root->findChild<QQuickItem*>(name); }

    // One frame, without what the graphics thread does. Gives its longest step.
    double step(const std::function<void()>& change = [] { })
    {
        const double start = threadTime();
        change();
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        m_control.polishItems();
        const double middle = threadTime();
        // Windows do this in events of its own, a third of each frame.
        m_ahead.incubateFor(5);
        return std::max(middle - start, threadTime() - middle);
    }
    // Frame by frame for so long. Gives the longest step.
    double run(std::chrono::milliseconds time)
    {
        double longest = 0;
        for (QDeadlineTimer end(time); !end.hasExpired();) {
            longest = std::max(longest, step());
            // A busy interface thread would take a core from what it waits for.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return longest;
    }
    // Until what was opened has come, and shows all that it has.
    double settle() { return run(std::chrono::milliseconds(500)); }
    // Until what was closed has left, and is gone.
    double rest()
    {
        const double longest = run(std::chrono::milliseconds(600));
        m_engine.collectGarbage();
        return longest;
    }
    // There is one for all: some singletons know no other.
    QQmlEngine& engine() { return m_engine; }
    void collectGarbage() { m_engine.collectGarbage(); }

private:
    SteppedWindow()
    {
        startProgram();
        Navigator::shared().open(QStringLiteral("/"));
        m_engine.setIncubationController(&m_ahead);
        ui::setupQml(m_engine);
        m_window.setGeometry(0, 0, 1024, 768);
        QQmlComponent component(&m_engine, routes::viewUrl(QStringLiteral("Ui/RootView.qml")));
        m_root.reset(qobject_cast<QQuickItem*>(component.create()));
        m_root->setParentItem(m_window.contentItem());
        m_root->setSize(m_window.size());
    }

    QQmlEngine m_engine;
    QQmlIncubationController m_ahead;
    QQuickRenderControl m_control;
    QQuickWindow m_window {&m_control};
    std::unique_ptr<QQuickItem> m_root;
};

}

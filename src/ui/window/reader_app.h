// The root view: the window with its open pages, and what follows from changes around the program: language, themes,
// light and dark, focus, routes.
#pragma once

#include "ui/window/app_lifecycle.h"
#include "ui/window/idle_memory.h"
#include "ui/window/lifted_finger.h"

#include <QQmlEngine>
#include <QQuickView>
#include <QTimer>

namespace reader {

class ReaderApp : public QObject {
    Q_OBJECT

public:
    // Begins to load the views of the first page, on a thread of Qt's own.
    static std::unique_ptr<QQmlEngine> loadViews();
    // Opens the first page; the window isn't shown yet. Throws when the views can't be loaded.
    explicit ReaderApp(std::unique_ptr<QQmlEngine> engine = loadViews());
    ~ReaderApp() override;

    QQuickView& window() { return m_window; }

    // The book that read-aloud holds; read-aloud fills this in.
    std::function<QString()> speechBookUrl;

    // After another page has come to the top.
    void routingCallback();
    void didChangeAppLifecycleState(AppLifecycleState state);
    void didChangePlatformBrightness();

public slots:
    // Two fingers anywhere open the read-aloud screen while it has a book.
    void toSpeech();

private:
    void listenSystem();

    std::unique_ptr<QQmlEngine> m_engine;
    QQuickView m_window {m_engine.get(), nullptr};
    AppLifecycle m_lifecycle {m_window};
    IdleMemory m_idleMemory {m_window};
    LiftedFinger m_liftedFinger {m_window};
    std::optional<QString> m_lastRoute;
    QTimer m_brightnessThrottle;
};

}

// Tells the program whether it has the focus, is seen at all, or is suspended. Behind a locked screen it isn't seen.
#pragma once

#include "base/enums.h"

#include <QObject>

class QWindow;

namespace reader {

class AppLifecycle : public QObject {
    Q_OBJECT

public:
    explicit AppLifecycle(QWindow& window);

signals:
    // Each state once when it begins.
    void changed(reader::AppLifecycleState state);

private slots:
    void screenSaverChanged(bool isActive);

private:
    void update();

    QWindow& m_window;
    bool m_isLocked = false;
    AppLifecycleState m_state = AppLifecycleState::detached;
};

}

// Tells the program whether it has the focus, is seen at all, or is suspended.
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

private:
    void update();

    QWindow& m_window;
    AppLifecycleState m_state = AppLifecycleState::detached;
};

}

// Tells the program whether it has the focus, is seen at all, or is suspended. Behind a locked screen it isn't seen.
#pragma once

#include "base/enums.h"

#include <QObject>
#include <QSet>

class QDBusMessage;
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
    void screenSaverChanged(bool isActive, const QDBusMessage& signal);

private:
    void setLocked(const QString& saver, bool isLocked);
    void update();

    QWindow& m_window;
    // The services that say so, by their addresses on the bus.
    QSet<QString> m_lockedBy;
    AppLifecycleState m_state = AppLifecycleState::detached;
};

}

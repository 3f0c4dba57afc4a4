// What a window does when a finger leaves the screen, where Qt Quick takes it for a mouse.
#pragma once

#include <QObject>

class QQuickWindow;

namespace reader {

class LiftedFinger : public QObject {
public:
    explicit LiftedFinger(QQuickWindow& window);

protected:
    bool eventFilter(QObject* window, QEvent* event) override;
};

}

// Gives the system back what the program has used and freed, once its window stands still.
#pragma once

#include "base/subscription.h"

#include <QObject>
#include <QTimer>

class QQuickWindow;

namespace reader {

class IdleMemory : public QObject {
public:
    explicit IdleMemory(QQuickWindow& window);

private:
    QTimer m_rest;
    Subscription m_life;
};

}

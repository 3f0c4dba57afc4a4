// Whether anybody listens to a signal: views offer only what does something. In QML: Signals.hasListener(cell, "tap"),
// true from the moment when the view is complete.
#pragma once

#include <qqmlregistration.h>
#include <QObject>

namespace reader {

class Signals : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE static bool hasListener(QObject* object, const QString& signal);
};

}

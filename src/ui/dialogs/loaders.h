// The asynchronous loaders of a view. One that leaves is freed loader by loader: all at once takes longer than a frame.
// In QML: Loaders.last(view) is the last one that holds something, null when there is none.
#pragma once

#include <qqmlregistration.h>
#include <QQuickItem>

namespace reader {

class Loaders : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE static QQuickItem* last(QQuickItem* view);
};

}

// What asynchronous loaders have made in a view. One that leaves is freed part by part: all at once takes longer than a frame.
// In QML: Parts.last(view) is the loader of the last one, null when there is none.
#pragma once

#include <QQuickItem>

namespace reader {

class Parts : public QObject {
    Q_OBJECT

public:
    Q_INVOKABLE static QQuickItem* last(QQuickItem* view);
};

}

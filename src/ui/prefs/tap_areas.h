// What a tap does in the nine zones of a page. One of them always opens the menu: there is no other way to it.
#pragma once

#include <qqmlregistration.h>
#include <QObject>
#include <QStringList>

namespace reader {

class TapAreas : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    // The preferences, row by row.
    Q_PROPERTY(QStringList zones READ zones CONSTANT)

public:
    static QStringList zones();
    Q_INVOKABLE static void choose(const QString& zone, const QString& action);
};

}

// What stands in a TextEdit, to the character: its own text has plain blanks in place of those that don't break, which patterns
// and rules look for.   Typed.text(field.textDocument)
#pragma once

#include <qqmlregistration.h>
#include <QQuickTextDocument>

namespace reader {

class Typed : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE static QString text(QQuickTextDocument* document);
};

}

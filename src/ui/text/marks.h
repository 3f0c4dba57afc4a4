// Curly quotes and dots among Latin letters. Chinese fonts draw them as wide as a character, which leaves a gap in "Alice’s":
// there the typewriter's stand for them. Among Chinese characters they stay.
#pragma once

#include <qqmlregistration.h>
#include <QQuickItem>

namespace reader {

class Marks : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // Whether some may have to change.
    Q_INVOKABLE static bool areIn(const QString& text);
    // Fits the marks in a Text. Its binding stays.
    Q_INVOKABLE static void fit(QQuickItem* text);

    // The text with narrow marks, if those of the program's font are wide.
    static QString fitted(const QString& text);
    static QString narrowed(const QString& text);
};

}

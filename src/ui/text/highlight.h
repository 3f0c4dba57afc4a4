// Markup in which some words of a plain text stand out; HighlightText.qml shows it.
#pragma once

#include <qqmlregistration.h>
#include <QColor>
#include <QObject>

namespace reader {

class Highlight : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // For Text.StyledText.
    Q_INVOKABLE static QString markup(const QString& text, const QStringList& words, const QColor& color, bool bold);
};

}

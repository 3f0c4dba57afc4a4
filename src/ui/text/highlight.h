// Markup in which some words of a plain text stand out; HighlightText.qml shows it.
#pragma once

#include <QColor>
#include <QObject>
#include <qqmlregistration.h>

namespace reader {

class Highlight : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // For Text.StyledText.
    Q_INVOKABLE static QString markup(const QString& text, const QStringList& words, const QColor& color, bool bold);
    // Only what stands at one place, in bold letters; nothing does at -1.
    Q_INVOKABLE static QString markupAt(const QString& text, int start, int length, const QColor& color);
};

}

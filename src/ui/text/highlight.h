// Markup in which some words of a plain text stand out; HighlightText.qml shows it.
#pragma once

#include <QColor>
#include <QObject>

namespace reader {

class Highlight : public QObject {
    Q_OBJECT

public:
    // For Text.StyledText.
    Q_INVOKABLE static QString markup(const QString& text, const QStringList& words, const QColor& color, bool bold);
};

}

// The names of fonts, each in its own letters. Files are drawn on the pool: for the program's own texts Qt would have to keep
// each of them whole, and to look for all fonts anew. In QML: FontSample { font: "Song.ttf" }
#pragma once

#include <qqmlregistration.h>
#include <QColor>
#include <QObject>
#include <QQuickAsyncImageProvider>

namespace reader {

class FontSamples : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // As people read it.
    Q_INVOKABLE static QString nameOf(const QString& font);
    // For preset fonts; empty for files.
    Q_INVOKABLE static QString familyOf(const QString& font);
    // The source of an Image with the text in the font of this file; empty for preset fonts.
    Q_INVOKABLE static QString url(const QString& font, const QString& text, const QColor& color, double pixelSize);
};

class FontSampleProvider : public QQuickAsyncImageProvider {
public:
    QQuickImageResponse* requestImageResponse(const QString& id, const QSize& requestedSize) override;
};

}

/*
 * Draws a text in a font file that Qt's font database needn't know. url() packs size, colour, path
 * and text into the address of an image, the provider splits it at the slashes, and a Response
 * draws it on the pool. Preset fonts take no part in this: they get a family from familyOf() and
 * an empty url().
 */
#include "ui/theme/font_samples.h"

#include "base/drawing_pool.h"
#include "settings/own_path.h"
#include "settings/prefs_system.h"
#include "ui/theme/fonts.h"

#include <QGlyphRun>
#include <QPainter>
#include <QRawFont>

#include <atomic>

namespace reader {

namespace {

// Each reads a whole font, which may take 20 MB.
QThreadPool& pool()
{
    static QThreadPool& pool = newDrawingPool(2);
    return pool;
}

QImage nothing()
{
    QImage image(1, 1, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    return image;
}

// A single empty pixel when the file is no font, or lacks a character: Image would print each failure.
QImage draw(const QString& path, const QString& text, const QColor& color, double pixelSize)
{
    const QRawFont font(path, pixelSize, QFont::PreferNoHinting);
    // Glyph 0 stands for a missing character. One of them is enough to give up the whole sample.
    const auto glyphs = font.isValid() ? font.glyphIndexesForString(text) : QList<quint32>();
    if (glyphs.isEmpty() || glyphs.contains(0))
        return nothing();
    QList<QPointF> places;
    QPointF place(0, font.ascent());
    // Each glyph starts on the baseline where the advances before it end. Advances of 10 and 12
    // give the places 0 and 10, and an image 22 + 1 pixels wide.
    for (const QPointF& advance : font.advancesForGlyphIndexes(glyphs)) {
        places.append(place);
        place += advance;
    }
    QImage image(
        int(std::ceil(place.x())) + 1, int(std::ceil(font.ascent() + font.descent())), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QGlyphRun run;
    run.setRawFont(font);
    run.setGlyphIndexes(glyphs);
    run.setPositions(places);
    QPainter painter(&image);
    painter.setPen(color);
    painter.drawGlyphRun({}, run);
    return image;
}

// The parts are size, colour in hexadecimal, path and text. The job uses this object until it
// sends finished(), and it sends that after a cancel too, because Qt keeps the response until
// then.
class Response : public QQuickImageResponse {
public:
    explicit Response(const QStringList& parts)
    {
        pool().start([this, parts] {
            const auto text = [&](int part) {
                return QString::fromUtf8(QByteArray::fromBase64(parts.value(part).toLatin1(), QByteArray::Base64UrlEncoding));
            };
            if (!m_cancelled)
                m_image = draw(text(2), text(3), QColor::fromRgba(parts.value(1).toUInt(nullptr, 16)), parts.value(0).toDouble());
            // On Qt's own thread: told from here, it may miss an end that comes while it only begins to listen.
            QMetaObject::invokeMethod(this, &Response::finished, Qt::QueuedConnection);
        });
    }

    QQuickTextureFactory* textureFactory() const override { return QQuickTextureFactory::textureFactoryForImage(m_image); }
    // Spares the drawing only if the job hasn't come to it yet.
    void cancel() override { m_cancelled = true; }

private:
    std::atomic<bool> m_cancelled = false;
    QImage m_image = nothing();
};

}

QString FontSamples::nameOf(const QString& font) { return ReadFont::getName(font); }

QString FontSamples::familyOf(const QString& font) { return ReadFont::isPreset(font) ? Fonts::family(font) : QString(); }

QString FontSamples::url(const QString& font, const QString& text, const QColor& color, double pixelSize)
{
    const QString path = ReadFont::isPreset(font) ? QString() : ownPath(Folder::font(), font);
    if (path.isEmpty())
        return {};
    const auto encoded = [](const QString& text) {
        // This alphabet has no slash, so those in the path or the text can't add parts to the
        // address.
        return QString::fromLatin1(text.toUtf8().toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
    };
    return QStringLiteral("image://font/%1/%2/%3/%4").arg(pixelSize).arg(color.rgba(), 0, 16).arg(encoded(path), encoded(text));
}

QQuickImageResponse* FontSampleProvider::requestImageResponse(const QString& id, const QSize&)
{
    return new Response(id.split(QLatin1Char('/')));
}

}

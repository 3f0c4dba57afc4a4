#include "ui/pictures/pictures.h"

#include "base/task.h"
#include "model/book.h"
#include "settings/folder.h"
#include "settings/prefs_other.h"
#include "ui/books/drawn_cover.h"

#include <QDateTime>
#include <QFileInfo>
#include <QImageReader>
#include <QPainter>
#include <QStringList>

#include <atomic>

namespace reader {

namespace {

const QString builtInCover = QStringLiteral("assets/image/cover.png");
// The fill mode of QML's Image.
constexpr int preserveAspectCrop = 2;
// No view is larger; a picture of any size may come from the network.
constexpr int maxSide = 4096;

struct Request {
    QString file;
    int cloth = -1;
    double radius = 0;
    int fillMode = preserveAspectCrop;

    // Paths hold characters that addresses treat as their own.
    QString toId() const
    {
        // Another picture may come in under the same name, and Image keeps what it has once shown.
        const qint64 time = file.isEmpty() || file.startsWith(u':') ? 0 : QFileInfo(file).lastModified().toMSecsSinceEpoch();
        return QStringLiteral("image://picture/%1/%2/%3/%4/%5")
            .arg(cloth)
            .arg(radius)
            .arg(fillMode)
            .arg(QString::fromLatin1(file.toUtf8().toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals)))
            .arg(time);
    }
    static Request fromId(const QString& id)
    {
        const QStringList parts = id.split(QLatin1Char('/'));
        return {QString::fromUtf8(QByteArray::fromBase64(parts.value(3).toLatin1(), QByteArray::Base64UrlEncoding)),
            parts.value(0).toInt(), parts.value(1).toDouble(), parts.value(2).toInt()};
    }
};

// A side that is 0 follows from the other one.
QImage readPicture(const QString& file, QSize size, bool crop)
{
    QImageReader reader(file);
    reader.setAutoTransform(true);
    // The content tells the format: covers come under any name.
    reader.setDecideFormatFromContent(true);
    const bool turned = reader.transformation() & QImageIOHandler::TransformationRotate90;
    QSize whole = reader.size();
    if (!whole.isValid() || whole.isEmpty())
        return reader.read();
    if (turned)
        whole.transpose();

    if (size.width() <= 0 && size.height() <= 0)
        size = whole.boundedTo({maxSide, maxSide});
    else if (size.width() <= 0)
        size.setWidth(maxSide);
    else if (size.height() <= 0)
        size.setHeight(maxSide);
    const bool bothGiven = crop && size.width() < maxSide && size.height() < maxSide;
    QSize scaled = whole.scaled(size, bothGiven ? Qt::KeepAspectRatioByExpanding : Qt::KeepAspectRatio);
    // Small pictures are enlarged when they are drawn.
    if (!bothGiven && scaled.width() > whole.width())
        scaled = whole;
    reader.setScaledSize((turned ? scaled.transposed() : scaled).expandedTo({1, 1}));
    const QImage picture = reader.read();
    if (!bothGiven || picture.isNull() || picture.size() == size)
        return picture;
    return picture.copy(
        QRect((picture.width() - size.width()) / 2, (picture.height() - size.height()) / 2, size.width(), size.height()));
}

QImage withRoundCorners(const QImage& picture, double radius)
{
    if (radius <= 0 || picture.isNull())
        return picture;
    QImage round(picture.size(), QImage::Format_ARGB32_Premultiplied);
    round.fill(Qt::transparent);
    QPainter painter(&round);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(picture);
    painter.drawRoundedRect(round.rect(), radius, radius);
    return round;
}

class PictureResponse : public QQuickImageResponse {
public:
    PictureResponse(Request request, QSize size)
    {
        QThreadPool::globalInstance()->start([this, request = std::move(request), size] {
            if (!m_cancelled) {
                m_picture = withRoundCorners(request.cloth >= 0
                        ? drawCover(size, request.cloth)
                        : readPicture(request.file, size, request.fillMode == preserveAspectCrop),
                    request.radius);
            }
            emit finished();
        });
    }

    QQuickTextureFactory* textureFactory() const override { return QQuickTextureFactory::textureFactoryForImage(m_picture); }
    QString errorString() const override { return m_picture.isNull() ? QStringLiteral("this file is no picture") : QString(); }
    void cancel() override { m_cancelled = true; }

private:
    std::atomic<bool> m_cancelled = false;
    QImage m_picture;
};

QString existing(const Folder& folder, const QString& name)
{
    return name.isEmpty() || !folder.existsSync(name) ? QString() : name;
}

}

QString Pictures::url(const QString& file, double radius, int fillMode)
{
    return file.isEmpty() ? QString() : Request {file, -1, radius, fillMode}.toId();
}

QString Pictures::drawnCover(const QString& title, double radius)
{
    // The hash's low bits say little.
    const quint32 mixed = quint32(textHash(title)) * 2654435761u;
    return Request {QString(), int((mixed >> 16) % drawnCoverCount), radius}.toId();
}

PlaceholderPicture Pictures::placeholder(const QString& src, const QString& title, bool coverEmbedded)
{
    const QString defaultCover = PrefsOther::defaultCover();
    QString chosen = src == builtInCover ? QString() : src;
    const Folder folder = coverEmbedded ? Folder::cover() : Folder::image();
    if (!chosen.startsWith(QLatin1String("assets"))) {
        chosen = existing(folder, chosen);
        if (chosen.isEmpty())
            chosen = existing(folder, defaultCover);
        if (chosen.isEmpty())
            chosen = builtInCover;
    }
    PlaceholderPicture picture;
    picture.titled = !title.isEmpty() && (chosen == defaultCover || chosen == builtInCover);
    if (!chosen.startsWith(QLatin1String("assets")))
        picture.file = folder.filePath(chosen);
    else if (const QString asset = QStringLiteral(":/") + chosen; chosen != builtInCover && QFile::exists(asset))
        picture.file = asset;
    return picture;
}

QString Pictures::localFile(const QString& name) { return Folder::image().filePath(name); }

QColor Pictures::letterColor(const QString& text)
{
    const auto points = (text.isEmpty() ? QStringLiteral("X") : text).toUcs4();
    double sum = 0;
    for (const uint point : points)
        sum += point;
    constexpr double lastLetter = 40959;
    const auto shade = quint64(sum / double(points.size()) / lastLetter * 0xffffff);
    return QColor::fromRgba(quint32(0xff000000 + shade));
}

QString Pictures::firstLetter(const QString& text)
{
    if (text.isEmpty())
        return QStringLiteral("X");
    return text.left(text.at(0).isHighSurrogate() ? 2 : 1);
}

QQuickImageResponse* PictureProvider::requestImageResponse(const QString& id, const QSize& requestedSize)
{
    return new PictureResponse(Request::fromId(id), requestedSize);
}

}

/*
 * Gives QML its pictures through addresses that carry the whole request. Pictures packs file, size
 * of the corners, fill mode and the like into an id, PictureProvider unpacks it, and a
 * PictureResponse makes the image: local ones on the thread pool, those from the network after
 * PictureCache has brought the file. Covers without a file are drawn from a number instead. A
 * response and its job share a Work object, as either may end first. When files or the default
 * cover change, a revision is raised and replaced is sent.
 */
#include "ui/pictures/pictures.h"

#include "base/event_bus.h"
#include "base/events.h"
#include "base/task.h"
#include "books/harmless_picture.h"
#include "model/book.h"
#include "rules/media_headers.h"
#include "settings/own_path.h"
#include "settings/prefs_other.h"
#include "ui/books/drawn_cover.h"
#include "ui/pictures/picture_cache.h"

#include <QDateTime>
#include <QFileInfo>
#include <QImageReader>
#include <QPainter>
#include <QStringList>

#include <atomic>
#include <cmath>
#include <mutex>

namespace reader {

namespace {

const QString builtInCover = QStringLiteral("assets/image/cover.png");
// The fill modes of QML's Image.
constexpr int preserveAspectFit = 1;
constexpr int preserveAspectCrop = 2;
// A picture of any size may come from the network. Comics come in long strips.
constexpr int maxSide = 16384;
// 16,777,216 pixels, such as 4096 by 4096, which take 64 MiB at four bytes each.
constexpr double maxPixels = 16 << 20;
// Within a text there may be many pictures.
constexpr double maxPixelsInText = 1 << 20;

// All that is needed to make one image. toId and fromId have to agree on the order of the parts.
struct Request {
    // The picture's file or address.
    QString file;
    // From 0 on, a cover is drawn with this number and the file is not read; negative means the
    // picture comes from the file.
    int cloth = -1;
    double radius = 0;
    int fillMode = preserveAspectCrop;
    bool isRemote = false;
    // The page to which a picture of the network belongs.
    QString page = {};

    // Paths hold characters that addresses treat as their own.
    QString toId() const
    {
        // Another picture may come in under the same name, and Image keeps what it has once shown.
        const qint64 time = file.isEmpty() || file.startsWith(u':') ? 0 : QFileInfo(file).lastModified().toMSecsSinceEpoch();
        // The encoded texts hold neither a slash, at which fromId splits, nor a percent sign,
        // which the next arg could take for a place to fill.
        return QStringLiteral("image://picture/%1/%2/%3/%4/%5/%6/%7")
            .arg(cloth)
            .arg(radius)
            .arg(fillMode)
            .arg(int(isRemote))
            .arg(encoded(file))
            .arg(time)
            .arg(encoded(page));
    }
    static Request fromId(const QString& id)
    {
        const QStringList parts = id.split(QLatin1Char('/'));
        // The parts are numbered as in toId, where cloth is 0. Part 5, the time, is left out: it
        // only makes the address differ when the file has changed.
        return {decoded(parts.value(4)), parts.value(0).toInt(), parts.value(1).toDouble(), parts.value(2).toInt(),
            parts.value(3).toInt() != 0, decoded(parts.value(6))};
    }

private:
    static QString encoded(const QString& text)
    {
        return QString::fromLatin1(text.toUtf8().toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
    }
    static QString decoded(const QString& text)
    {
        return QString::fromUtf8(QByteArray::fromBase64(text.toLatin1(), QByteArray::Base64UrlEncoding));
    }
};

// No larger than the picture: small ones are enlarged when they are drawn. A side that is 0 follows from the other one.
QSize sizeWithin(const QSize& whole, const QSize& size, double maxPixels)
{
    // An open side gets the largest value and so sets no limit. For 200 by 0 and a picture of 1000
    // by 3000, the box becomes 200 by 3000 and the result 200 by 600.
    const QSize box(size.width() > 0 ? size.width() : maxSide, size.height() > 0 ? size.height() : maxSide);
    const QSize scaled = whole.scaled(box.boundedTo(whole), Qt::KeepAspectRatio);
    const double pixels = double(scaled.width()) * scaled.height();
    // The root, because both sides shrink by the factor: 8192 by 8192 has four times the pixels
    // allowed in 16 << 20, so each side is halved to 4096.
    return pixels > maxPixels ? scaled * std::sqrt(maxPixels / pixels) : scaled;
}

// Plans clip and scale before anything is decoded, so that a huge picture never has to be in
// memory at full size where its format can avoid that. The plan is made for the picture as it is
// seen, then turned back for the reader, which clips and scales before it applies the rotation.
QImage pictureOf(const Request& request, QSize size)
{
    QImageReader reader(request.file);
    reader.setAutoTransform(true);
    // The content tells the format: covers come under any name.
    reader.setDecideFormatFromContent(true);
    if (!isHarmlessPicture(reader))
        return {};
    // This bit is also set in a turn by 270 degrees and in the mirrored quarter turns, so it
    // stands for all cases in which width and height change places.
    const bool turned = reader.transformation() & QImageIOHandler::TransformationRotate90;
    QSize whole = reader.size();
    // Some formats don't tell their size beforehand. Without it nothing can be planned, and the
    // picture is read with no clip or scale set here.
    if (!whole.isValid() || whole.isEmpty())
        return readPicture(reader);
    if (turned)
        whole.transpose();

    // Cropping needs both sides. If one is open, the whole picture is scaled instead.
    if (request.fillMode == preserveAspectCrop && !size.isEmpty()) {
        // First cut, then scaled: a long line would become as large as it is long.
        QRect part({}, size.scaled(whole, Qt::KeepAspectRatio).expandedTo({1, 1}));
        // The part has the shape of the wanted size and lies in the middle: for 200 by 400 out of
        // 1000 by 1000, it is 500 by 1000, starting 250 from the left.
        part.moveCenter(QRect({}, whole).center());
        // In the middle, the part is as far from one edge as from the other, so swapping the axes
        // will do for either direction of the turn.
        reader.setClipRect(turned ? QRect(part.y(), part.x(), part.height(), part.width()) : part);
    } else {
        size = sizeWithin(whole, size, request.isRemote ? maxPixelsInText : maxPixels);
    }
    // The lower limit is for thin strips: 10 by 16000 fitted into a height of 300 would round to a
    // width of 0. The upper one is for cropping, where the wanted size has not been limited yet.
    size = size.boundedTo({maxSide, maxSide}).expandedTo({1, 1});
    reader.setScaledSize(turned ? size.transposed() : size);
    return readPicture(reader);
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
    // As a brush, the picture fills the rounded shape, and antialiasing smooths its edge.
    painter.setBrush(picture);
    painter.drawRoundedRect(round.rect(), radius, radius);
    return round;
}

QImage make(const Request& request, const QSize& size)
{
    return withRoundCorners(request.cloth >= 0 ? drawCover(size, request.cloth) : pictureOf(request, size), request.radius);
}

// The answer to one image request. The jobs hold the shared Work and never the response itself,
// which the engine may delete while they still run. Each job has to call finish on every path,
// even when cancelled or failed, because the engine waits for the finished signal.
class PictureResponse : public QQuickImageResponse {
public:
    PictureResponse(Request request, QSize size)
    {
        if (request.isRemote) {
            post([work = m_work, request, size] { start(fetch(work, request, size), QStringLiteral("loading a picture")); });
            return;
        }
        QThreadPool::globalInstance()->start([work = m_work, request = std::move(request), size] {
            // Looked at once, before the work begins; a picture already being decoded is
            // completed.
            work->finish(work->isCancelled ? QImage() : make(request, size));
        });
    }
    // Waits for a finish that is just writing to this object; later ones find no response and do
    // nothing.
    ~PictureResponse() override { m_work->leave(); }

    QQuickTextureFactory* textureFactory() const override { return QQuickTextureFactory::textureFactoryForImage(m_picture); }
    QString errorString() const override { return m_picture.isNull() ? QStringLiteral("this file is no picture") : QString(); }
    void cancel() override
    {
        // The flag stops a local picture that hasn't begun, the token a download. The token is
        // copied into the call, as the response may be gone by then.
        m_work->isCancelled = true;
        post([cancel = m_work->cancel] { cancel.cancel(); });
    }

private:
    // The view may be gone before its picture has come.
    struct Work {
        explicit Work(PictureResponse* response) : response(response) { }
        void finish(const QImage& picture)
        {
            // Held for as long as the response is used, so that leave, and with it the destructor,
            // can't overtake it.
            const std::lock_guard lock(mutex);
            if (!response)
                return;
            response->m_picture = picture;
            // On Qt's own thread: told from here, it may miss an end that comes while it only begins to listen.
            QMetaObject::invokeMethod(response, &PictureResponse::finished, Qt::QueuedConnection);
        }
        void leave()
        {
            const std::lock_guard lock(mutex);
            response = nullptr;
        }

        std::atomic<bool> isCancelled = false;
        const CancelToken cancel;

    private:
        std::mutex mutex;
        PictureResponse* response;
    };

    static Task<HttpHeaders> headersOf(QString url, QString page)
    {
        const MediaHeaders headers = co_await MediaHeaders::of(nullptr, page);
        HttpHeaders list;
        for (const auto& [name, value] : headers.headersFor(url))
            list.emplace_back(name, value);
        co_return list;
    }
    static Task<> fetch(std::shared_ptr<Work> work, Request request, QSize size)
    {
        QImage picture;
        // Whatever fails, the picture stays null, and errorString then reports an error to QML.
        try {
            const auto headers = [url = request.file, page = request.page] { return headersOf(url, page); };
            // From here on, the request names a local file, which make reads like any other.
            request.file = co_await PictureCache::fetch(request.file, headers, work->cancel);
            picture = co_await runOnPool([=] { return make(request, size); });
        } catch (...) {
            qInfo().noquote() << "Failed to load a picture:" << currentErrorText();
        }
        work->finish(picture);
    }

    // Set up before the constructor's body runs, which already hands it to a job.
    const std::shared_ptr<Work> m_work = std::make_shared<Work>(this);
    QImage m_picture;
};

QString existing(const Folder& folder, const QString& name)
{
    return QFileInfo(ownPath(folder, name)).isFile() ? name : QString();
}

}

Pictures::Pictures()
{
    const auto renew = [this] {
        // Raised before the signal, so that whoever listens already finds the new number.
        ++m_revision;
        emit replaced();
    };
    m_files = Event::bus().on<FileEvent>([renew](const FileEvent&) { renew(); });
    m_cover = PrefsOther::defaultCover.onChange(renew);
}

QString Pictures::url(const QString& file, double radius, int fillMode)
{
    return file.isEmpty() ? QString() : Request {file, -1, radius, fillMode}.toId();
}

QString Pictures::remote(const QString& address, const QString& page)
{
    // Fitted and not cropped, so a picture within a text is shown whole.
    return Request {address, -1, 0, preserveAspectFit, true, page}.toId();
}

QString Pictures::drawnCover(const QString& title, double radius)
{
    // The hash's low bits say little.
    const quint32 mixed = quint32(textHash(title)) * 2654435761u;
    // The upper 16 bits, brought into the range from 0 to drawnCoverCount - 1. The same title
    // always gets the same cover.
    return Request {QString(), int((mixed >> 16) % drawnCoverCount), radius}.toId();
}

// Tries the given picture, then the user's default cover, then the built-in one. A file is
// returned only if it exists; an empty one stands for the built-in cover or for an asset that
// isn't there.
PlaceholderPicture Pictures::placeholder(const QString& src, const QString& title, bool coverEmbedded)
{
    const QString defaultCover = PrefsOther::defaultCover();
    // The built-in cover counts as no choice, so that the user's default can take its place.
    QString chosen = src == builtInCover ? QString() : src;
    Folder folder = coverEmbedded ? Folder::cover() : Folder::image();
    if (!chosen.startsWith(QLatin1String("assets"))) {
        chosen = existing(folder, chosen);
        if (chosen.isEmpty()) {
            // One of the user's own pictures.
            folder = Folder::image();
            chosen = existing(folder, defaultCover);
        }
        if (chosen.isEmpty())
            chosen = builtInCover;
    }
    PlaceholderPicture picture;
    // The title goes only on covers that many books share, not on a picture chosen for this one.
    picture.titled = !title.isEmpty() && (chosen == defaultCover || chosen == builtInCover);
    // The folder has to be the one in which the name was found, which is why it changes together
    // with chosen above.
    if (!chosen.startsWith(QLatin1String("assets")))
        picture.file = folder.filePath(chosen);
    else if (const QString asset = QStringLiteral(":/") + chosen; chosen != builtInCover && QFile::exists(asset))
        picture.file = asset;
    return picture;
}

QString Pictures::localFile(const QString& name)
{
    const QString path = ownPath(Folder::image(), name);
    return QFileInfo(path).isFile() ? path : QString();
}

QColor Pictures::letterColor(const QString& text)
{
    const auto points = (text.isEmpty() ? QStringLiteral("X") : text).toUcs4();
    double sum = 0;
    for (const uint point : points)
        sum += point;
    // The average code point is spread over the 24 bits of a colour: X is 88, which gives 36045,
    // or #008ccd. An average beyond the last letter would exceed 24 bits, so the mask cuts it off.
    constexpr double lastLetter = 40959;
    // Emoji come after the last letter.
    const auto shade = quint64(sum / double(points.size()) / lastLetter * 0xffffff) & 0xffffff;
    return QColor::fromRgb(QRgb(shade));
}

QString Pictures::firstLetter(const QString& text)
{
    if (text.isEmpty())
        return QStringLiteral("X");
    // Characters such as emoji take two units in a QString, and half of one can't be shown.
    return text.left(text.at(0).isHighSurrogate() ? 2 : 1);
}

// The engine owns the response and deletes it after finished. A side of the size that QML left
// open is 0 or less, which sizeWithin allows for.
QQuickImageResponse* PictureProvider::requestImageResponse(const QString& id, const QSize& requestedSize)
{
    return new PictureResponse(Request::fromId(id), requestedSize);
}

}

#include "ui/pictures/picture_cache.h"

#include "base/save_file.h"
#include "rules/source_hosts.h"
#include "settings/folder.h"

#include <QBuffer>
#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QImageReader>

namespace reader {

namespace {

constexpr qint64 maxDownload = 32 << 20;
// A picture that trickles in for ever would keep its place.
constexpr auto maxTime = std::chrono::minutes(2);
constexpr qint64 maxFolder = 256 << 20;
constexpr int freshDays = 7;

QString folder() { return FsEntities::cachePath() + QStringLiteral("/pictures"); }

QString pathOf(const QString& url)
{
    return folder() + QLatin1Char('/')
        + QString::fromLatin1(QCryptographicHash::hash(url.toUtf8(), QCryptographicHash::Sha1).toHex());
}

// A fast scroll over a long shelf asks for hundreds of covers: a few load at once, those asked for last go first.
class Places {
public:
    Deferred<> take()
    {
        Deferred<> place;
        if (m_free > 0) {
            --m_free;
            place.resolve();
        } else {
            m_waiting.push_back(place);
        }
        return place;
    }
    void giveBack()
    {
        if (m_waiting.empty()) {
            ++m_free;
            return;
        }
        const Deferred<> next = m_waiting.back();
        m_waiting.pop_back();
        next.resolve();
    }

private:
    int m_free = 8;
    std::vector<Deferred<>> m_waiting;
};

Places& places()
{
    static Places places;
    return places;
}

struct Place {
    Place() = default;
    Place(const Place&) = delete;
    Place& operator=(const Place&) = delete;
    ~Place() { places().giveBack(); }
};

// The oldest files go when there are too many.
void trim()
{
    qint64 size = 0;
    const QFileInfoList files = QDir(folder()).entryInfoList(QDir::Files, QDir::Time);
    for (const QFileInfo& file : files) {
        size += file.size();
        if (size > maxFolder)
            QFile::remove(file.filePath());
    }
}

void store(const QString& path, QByteArray body)
{
    QBuffer buffer(&body);
    if (!QImageReader(&buffer).canRead())
        throw Error(QStringLiteral("the answer is no picture"));
    QDir().mkpath(folder());
    saveFile(path, body);
    static const bool trimmed = (trim(), true);
    Q_UNUSED(trimmed)
}

}

void PictureCache::put(const QString& url, const QByteArray& picture) { store(pathOf(url), picture); }

Task<QString> PictureCache::fetch(
    QString url, HttpHeaders headers, CancelToken cancel, std::function<void(qint64, qint64)> onProgress)
{
    const QString path = pathOf(url);
    const QFileInfo known(path);
    if (known.exists() && known.lastModified().daysTo(QDateTime::currentDateTime()) < freshDays)
        co_return QString(path);

    const Deferred<> turn = places().take();
    co_await turn;
    const Place place;
    cancel.throwIfCancelled();

    HttpRequest request;
    request.url = url;
    request.headers = headers;
    request.maxBody = maxDownload;
    request.totalTimeout = maxTime;
    request.cancel = cancel;
    request.mayBeLocal = SourceHosts::mayShow;
    request.onProgress = onProgress;
    try {
        const HttpResponse response = co_await http::send(request);
        if (!response.isSuccess())
            throw HttpError(HttpErrorKind::badResponse, QString::number(response.status), response);
        const Deferred<> stored = runOnPool([path, body = response.body] { store(path, body); });
        co_await stored;
    } catch (...) {
        if (!QFileInfo::exists(path))
            throw;
    }
    co_return QString(path);
}

}

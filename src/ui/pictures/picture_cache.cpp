/*
 * Fetches pictures into a cache folder, under names made from their addresses. A file that is new
 * enough is returned at once; otherwise the headers are asked for, a place among the running
 * downloads is awaited, and the answer is checked and stored on the pool. If anything fails, an
 * older file is still good enough. Cut-off pictures are kept too, but dated back so that the next
 * fetch tries again.
 */
#include "ui/pictures/picture_cache.h"

#include "base/save_file.h"
#include "rules/source_hosts.h"
#include "settings/cache_folder.h"

#include <QBuffer>
#include <QCryptographicHash>
#include <QDateTime>
#include <QImageReader>
#include <QtEndian>

namespace reader {

namespace {

constexpr qint64 maxDownload = 32 << 20;
// A picture that trickles in for ever would keep its place.
constexpr auto maxTime = std::chrono::minutes(2);
constexpr qint64 maxFolder = 256 << 20;
constexpr int freshDays = 7;

CacheFolder& folder()
{
    static CacheFolder folder(Folder(QStringLiteral("pictures"), FsEntities::cachePath()), maxFolder);
    return folder;
}

// Always 40 hex digits, whatever characters the address has and however long it is.
QString nameOf(const QString& url)
{
    return QString::fromLatin1(QCryptographicHash::hash(url.toUtf8(), QCryptographicHash::Sha1).toHex());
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
    // The place goes straight to the newest waiter without being counted as free. With A, B and C
    // waiting in that order, C goes first.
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

// Gives the place back however the scope is left, by an exception too. It may be made only once
// the turn has come, and a copy would give the same place back twice.
struct Place {
    Place() = default;
    Place(const Place&) = delete;
    Place& operator=(const Place&) = delete;
    ~Place() { places().giveBack(); }
};

// Without an announced length, a broken connection looks like the end. Some programs write something of their own behind it.
bool isWhole(const QByteArray& picture)
{
    constexpr qsizetype mostBehind = 4096;
    const QByteArray end = picture.last(std::min(picture.size(), mostBehind));
    if (picture.startsWith("\xff\xd8"))
        return end.contains("\xff\xd9");
    if (picture.startsWith("\x89PNG"))
        return end.contains("IEND");
    if (picture.startsWith("GIF8"))
        return end.endsWith(';') || end.endsWith('\0');
    // The length in the header leaves out the first 8 bytes: a whole file of 1000 bytes says 992.
    if (picture.startsWith("RIFF") && picture.size() >= 8)
        return picture.size() - 8 >= qFromLittleEndian<quint32>(picture.constData() + 4);
    // Formats not known here count as whole, and so does an empty array, which is why store asks
    // for that separately.
    return true;
}

void store(const QString& name, QByteArray picture)
{
    // Checked before the folder is touched, so an error page sent as a picture never replaces a
    // good file.
    QBuffer buffer(&picture);
    if (!QImageReader(&buffer).canRead())
        throw Error(QStringLiteral("the answer is no picture"));
    if (isWhole(picture))
        return folder().store(name, picture);
    // A cut-off picture never replaces a whole one. Of two cut-off ones, the larger is kept.
    QFile file(folder().filePath(name));
    const QByteArray before = file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    file.close();
    if (isWhole(before) && !before.isEmpty())
        return;
    if (picture.size() > before.size())
        folder().store(name, picture);
    // The old picture is asked for again next time.
    if (file.open(QFile::ReadWrite))
        file.setFileTime(QDateTime::currentDateTime().addDays(-freshDays), QFile::FileModificationTime);
}

}

void PictureCache::put(const QString& url, const QByteArray& picture) { store(nameOf(url), picture); }

Task<QString> PictureCache::fetch(
    QString url, Headers headers, CancelToken cancel, std::function<void(qint64, qint64)> onProgress)
{
    const QString name = nameOf(url);
    const QString path = folder().filePath(name);
    const QFileInfo known(path);
    // daysTo counts midnights, so a file from late on a Monday is out of date as soon as the next
    // Monday begins.
    if (known.exists() && known.lastModified().daysTo(QDateTime::currentDateTime()) < freshDays)
        co_return path;

    HttpRequest request;
    // Before taking a place, so that a slow answer here holds up no other download.
    if (headers)
        request.headers = co_await headers();
    const Deferred<> turn = places().take();
    co_await turn;
    const Place place;
    // The wait may have been long. Thrown after the place was taken, so that it passes to the next
    // one.
    cancel.throwIfCancelled();

    request.url = url;
    request.maxBody = maxDownload;
    request.totalTimeout = maxTime;
    request.cancel = cancel;
    request.mayBeLocal = SourceHosts::mayShow;
    request.onProgress = onProgress;
    try {
        const HttpResponse response = co_await http::send(request);
        if (!response.isSuccess())
            throw HttpError(HttpErrorKind::badResponse, QString::number(response.status), response);
        const Deferred<> stored = runOnPool([name, body = response.body] { store(name, body); });
        // Awaited, so that the file is there before its path is returned.
        co_await stored;
    } catch (...) {
        // Cancelling ends up here too: with an older file on disk, the caller gets its path
        // instead of an exception.
        if (!QFileInfo::exists(path))
            throw;
    }
    co_return path;
}

}

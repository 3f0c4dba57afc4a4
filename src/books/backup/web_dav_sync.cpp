#include "books/backup/web_dav_sync.h"

#include "base/json.h"
#include "base/save_file.h"
#include "books/backup/disk_notes.h"
#include "settings/device_info_ext.h"
#include "settings/trans.h"

#include <QDir>
#include <QMimeDatabase>

namespace reader {

namespace {

const QString root = QStringLiteral("com.mirt.reader");
// Below it. Each computer has a folder there, with its files and the list. Some servers don't list a name that begins with a dot.
const QString allUploads = QStringLiteral(".upload/");
const QString uploadsFolder = root + '/' + allUploads.chopped(1);
const QString filesName = QStringLiteral("/files");
const QString listName = QStringLiteral("/ready");

Task<QString> ownUpload()
{
    const QString device = co_await DeviceInfoExt::getDeviceId();
    co_return allUploads + device + '-' + co_await runOnPool(DiskNotes::ownName);
}

// Without those of uploads, unless it is their folder.
Task<QList<LibraryFile>> filesBelow(std::shared_ptr<WebDavClient> client, QString folder)
{
    QList<LibraryFile> files;
    for (const auto& entry : co_await client->readDirAll(folder, uploadsFolder)) {
        if (entry.size > 0)
            files.append({entry.path.mid(root.size() + 1), entry.size, entry.modified});
    }
    co_return files;
}

QStringList abandonedUploads(const QList<LibraryFile>& files)
{
    constexpr int kDaysKept = 30;
    QHash<QString, QDateTime> uploads;
    // By the server's clock.
    QDateTime newest;
    for (const LibraryFile& file : files) {
        newest = std::max(newest, file.modified);
        if (file.path.startsWith(allUploads)) {
            QDateTime& last = uploads[file.path.section(u'/', 0, 1)];
            last = std::max(last, file.modified);
        }
    }
    QStringList abandoned;
    for (const auto& [upload, last] : uploads.asKeyValueRange()) {
        if (last.isValid() && last < newest.addDays(-kDaysKept))
            abandoned += upload;
    }
    return abandoned;
}

// Nothing can be stored there, whatever it is.
struct UnusableDisk : Error {
    using Error::Error;
};

}

WebDavClient clientOf(const WebDavItem& account, const CancelToken& cancel)
{
    return {account.url, account.username, account.password, cancel};
}

WebDavSync::WebDavSync(const WebDavItem& account)
    : NetSynchro(account)
    , m_client(std::make_shared<WebDavClient>(clientOf(account)))
{
}

void WebDavSync::connectAnew(const CancelToken& cancel)
{
    m_client = std::make_shared<WebDavClient>(clientOf(account(), cancel));
}

Task<QList<LibraryFile>> WebDavSync::setup()
{
    const auto client = m_client;
    co_await client->makeFolder(root);
    Contents disk = co_await look();
    if (!disk.uploads.isEmpty()) {
        co_await finish(disk.library, disk.uploads, {});
        disk = co_await look();
    }
    for (const QString& upload : std::as_const(disk.abandoned))
        co_await remove(upload);
    co_return disk.library;
}

Task<QList<LibraryFile>> WebDavSync::getRemoteFiles()
{
    const auto client = m_client;
    if (!co_await client->hasFolder(root)) {
        // Nothing was sent there yet, unless the address leads nowhere.
        co_await client->ping();
        co_return QList<LibraryFile>();
    }
    co_return (co_await look()).library;
}

Task<WebDavSync::Contents> WebDavSync::look()
{
    constexpr int kTries = 3;
    for (int i = 1;; ++i) {
        try {
            co_return co_await readAll();
        } catch (const WebDavError& error) {
            // Another computer may just be moving its files out of the folder that is read.
            if (i == kTries || (error.status != 404 && error.status != 0))
                throw;
        }
        co_await sleepFor(std::chrono::seconds(1));
    }
}

Task<bool> WebDavSync::hasUploads()
{
    const auto client = m_client;
    try {
        co_return co_await client->hasFolder(uploadsFolder);
    } catch (const WebDavError& error) {
        // Where nobody gets at such a name, nobody has sent anything under it.
        if (error.status != 403)
            throw;
        co_return false;
    }
}

Task<WebDavSync::Contents> WebDavSync::readAll()
{
    const auto client = m_client;
    Contents disk;
    FilesByPath sent;
    QList<LibraryFile> lists;
    // First: from there they go to their places.
    QList<LibraryFile> files;
    if (co_await hasUploads())
        files = co_await filesBelow(client, uploadsFolder);
    files += co_await filesBelow(client, root);
    disk.abandoned = abandonedUploads(files);
    for (const LibraryFile& file : files) {
        if (!file.path.startsWith(allUploads))
            disk.library += file;
        else if (file.path.count(u'/') == 2 && file.path.endsWith(listName))
            lists += file;
        else
            sent[file.path] = file;
    }
    std::ranges::sort(lists, {}, &LibraryFile::modified);
    for (const LibraryFile& list : std::as_const(lists)) {
        // Half of one names nothing yet, and an empty one nothing more.
        const Json paths = parseJson(co_await client->read(root + '/' + list.path)).value_or(Json());
        if (!paths.is_array() || paths.empty())
            continue;
        const QString upload = list.path.chopped(listName.size());
        disk.uploads += upload;
        const auto known = LibraryFiles::byPath(disk.library);
        FilesByPath waiting;
        for (const Json& each : paths) {
            const QString path = textOf(each).value_or(QString());
            const LibraryFile file = sent.value(upload + filesName + '/' + path);
            const LibraryFile there = known.value(path);
            // The others are in their places, or somebody with an older version has sent newer ones there. What is shorter may
            // have come only half.
            if (file.size > 0 && !(there.modified > list.modified && there.size >= file.size))
                waiting[path] = {path, file.size, file.modified, file.path};
        }
        disk.library.removeIf([&](const LibraryFile& file) { return waiting.contains(file.path); });
        for (const Json& each : paths) {
            if (const auto file = waiting.constFind(textOf(each).value_or(QString())); file != waiting.cend())
                disk.library += *file;
        }
    }
    co_return disk;
}

Task<> WebDavSync::makeFolder(QString folder)
{
    const auto client = m_client;
    const QString below = folder.isEmpty() ? folder : '/' + folder;
    co_await client->makeFolder(root + '/' + co_await ownUpload() + filesName + below);
    co_await client->makeFolder(root + below);
}

Task<QList<LibraryFile>> WebDavSync::getWaitingFiles()
{
    const auto client = m_client;
    const QString folder = co_await ownUpload() + filesName;
    if (!co_await client->hasFolder(root + '/' + folder))
        co_return QList<LibraryFile>();
    auto files = co_await filesBelow(client, root + '/' + folder);
    for (LibraryFile& file : files) {
        file.place = file.path;
        file.path = file.path.mid(folder.size() + 1);
    }
    co_return files;
}

Task<> WebDavSync::dropWaiting(QList<LibraryFile> files, bool areAll)
{
    const auto client = m_client;
    if (areAll && co_await remove(co_await ownUpload()))
        co_return;
    try {
        for (const LibraryFile& file : files)
            co_await client->removeFile(root + '/' + file.place);
    } catch (const WebDavError& error) {
        qWarning().noquote() << "--> not deleted:" << error.message();
    }
}

// Services lock out who sends more than a file a second.
Task<> WebDavSync::awaitTurn()
{
    constexpr qint64 kPause = 1000;
    const qint64 next = m_lastUpload + kPause;
    co_await sleepFor(std::chrono::milliseconds(std::clamp<qint64>(next - QDateTime::currentMSecsSinceEpoch(), 0, kPause)));
    m_lastUpload = QDateTime::currentMSecsSinceEpoch();
}

// Whether the server takes any file at all. An empty list means nothing to others.
Task<bool> WebDavSync::isUsable(QString upload)
{
    const auto client = m_client;
    try {
        co_await client->write(root + '/' + upload + listName, "[]");
        co_return true;
    } catch (const WebDavError&) {
        co_return false;
    }
}

Task<LibraryFile> WebDavSync::uploadFile(QString path, QString file, Progress progress)
{
    const auto client = m_client;
    co_await awaitTurn();
    const qint64 size = QFileInfo(file).size();
    const QString type
        = co_await runOnPool([path] { return QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension).name(); });
    const QString upload = co_await ownUpload();
    const QString place = upload + filesName + '/' + path;
    std::exception_ptr refusal;
    try {
        co_await client->put(root + '/' + place, file, progress, type);
    } catch (const WebDavError& error) {
        // Some services only refuse large files.
        if (error.status == 413)
            throw;
        refusal = std::current_exception();
    }
    // It may be the name.
    if (refusal && !co_await isUsable(upload))
        throw UnusableDisk(reasonOf(refusal));
    if (refusal)
        std::rethrow_exception(refusal);
    // Some servers keep half of what a broken connection sent.
    const std::optional<WebDavClient::Entry> sent = co_await client->findFile(root + '/' + place);
    if (!sent || sent->size != size)
        throw WebDavError(Trans::tr("import_failure_damaged"), 0);
    co_return LibraryFile {path, sent->size, sent->modified, place};
}

Task<> WebDavSync::takeOver(QList<LibraryFile> waiting, Progress progress)
{
    const auto client = m_client;
    const QString upload = co_await ownUpload();
    Json paths = Json::array();
    for (const LibraryFile& file : waiting)
        paths.push_back(Json(file.path));
    co_await client->write(root + '/' + upload + listName, toUtf8(paths));
    try {
        // Two computers that come to this point together have both found the disk unchanged.
        if ((co_await look()).uploads.size() > 1) {
            co_await client->write(root + '/' + upload + listName, "[]");
            throw Error(Trans::tr("backup_netdisk_changed"));
        }
        co_await finish(waiting, {upload}, progress);
    } catch (const HttpError& error) {
        // The list stands, and whoever comes next moves the rest.
        if (error.kind != HttpErrorKind::cancel)
            throw;
    }
}

// Of what is ready, whoever has sent it.
Task<> WebDavSync::finish(QList<LibraryFile> files, QStringList uploads, Progress progress)
{
    const auto client = m_client;
    for (qsizetype i = 0; i < files.size(); ++i) {
        if (!files[i].place.isEmpty())
            co_await moveToPlace(files[i]);
        if (progress)
            progress(double(i + 1) / double(files.size()));
    }
    for (const QString& upload : uploads) {
        // Whoever was quicker may have begun to send anew.
        if (co_await client->findFile(root + '/' + upload + listName) && !co_await remove(upload))
            co_await client->write(root + '/' + upload + listName, "[]");
    }
}

Task<bool> WebDavSync::remove(QString upload)
{
    const auto client = m_client;
    try {
        co_await client->removeFolder(root + '/' + upload);
        co_return true;
    } catch (const WebDavError& error) {
        qWarning().noquote() << "--> not deleted:" << upload << error.message();
        co_return false;
    }
}

Task<> WebDavSync::moveToPlace(LibraryFile file)
{
    const auto client = m_client;
    const QString from = root + '/' + file.place, to = root + '/' + file.path;
    try {
        co_await client->move(from, to);
        co_return;
    } catch (const WebDavError& error) {
        qWarning().noquote() << "--> not moved:" << from << error.message();
    }
    if (!co_await client->findFile(from)) {
        // Another computer was quicker.
        const auto there = co_await client->findFile(to);
        if (there && there->size == file.size)
            co_return;
        throw Error(Trans::tr("backup_netdisk_changed"));
    }
    // The server doesn't move files.
    QString source = LibraryFiles::placeOf(file.path);
    const auto here = Dbm::FileState::of(source);
    const bool isHere = !LibraryFiles::isDatabase(file.path) && file.isSame({file.path, here.size, here.modified});
    if (!isHere) {
        source = LibraryFiles::workFolder() + QStringLiteral("/moving");
        co_await runOnPool([source] { QDir().mkpath(QFileInfo(source).path()); });
        co_await client->get(from, source, file.size);
    }
    co_await awaitTurn();
    co_await client->put(to, source);
    if (!isHere)
        QFile::remove(source);
}

Task<> WebDavSync::downloadFile(LibraryFile file, QString target, Progress progress)
{
    const auto client = m_client;
    co_await runOnPool([target] { QDir().mkpath(QFileInfo(target).path()); });
    const bool waits = !file.place.isEmpty() && co_await client->findFile(root + '/' + file.place);
    std::exception_ptr failure;
    try {
        co_await client->get(root + '/' + (waits ? file.place : file.path), target, file.size, progress);
    } catch (const DiskFullError&) {
        throw;
    } catch (...) {
        failure = std::current_exception();
    }
    if (failure) {
        // A server that goes on answering only lacks this file.
        co_await client->ping();
        throw Error(reasonOf(failure));
    }
    co_await runOnPool([=] {
        QFile received(target);
        if (received.open(QIODevice::ReadWrite | QIODevice::ExistingOnly))
            received.setFileTime(file.modified, QFileDevice::FileModificationTime);
    });
}

bool WebDavSync::endsAll(const std::exception_ptr& error) const
{
    try {
        std::rethrow_exception(error);
    } catch (const WebDavError& refused) {
        return refused.status >= 500 || refused.status == 401;
    } catch (const UnusableDisk&) {
        return true;
    } catch (const HttpError&) {
        return true;
    } catch (const DiskFullError&) {
        return true;
    } catch (...) {
        return false;
    }
}

}

#include "books/backup/web_dav_sync.h"

#include "base/json.h"
#include "base/save_file.h"
#include "settings/trans.h"

#include <QDir>
#include <QMimeDatabase>
#include <QUuid>

namespace reader {

namespace {

const QString root = QStringLiteral("com.mirt.reader");
// A random number, by which computers know the disk whatever address leads there.
const QString idName = QStringLiteral("id.txt");
// Below it. Each upload has a folder there, with its files and the list. Some servers don't list a name that begins with a dot.
const QString allUploads = QStringLiteral(".upload/");
const QString uploadsFolder = root + '/' + allUploads.chopped(1);
const QString filesName = QStringLiteral("/files");
const QString listName = QStringLiteral("/ready");

QString newName() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

// Without the files of uploads, unless it is their folder.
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
    // The newest time by the server's clock.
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
    m_client->onWait = [this](bool isWaiting) { setWaiting(isWaiting); };
}

Task<QByteArray> WebDavSync::readId()
{
    const auto client = m_client;
    const QString path = root + '/' + idName;
    co_return co_await client->findFile(path) ? co_await client->read(path) : QByteArray();
}

Task<QList<LibraryFile>> WebDavSync::setup()
{
    const auto client = m_client;
    co_await client->makeFolder(root);
    // A disk that can't store the number is known by its address.
    if ((co_await readId()).isEmpty())
        co_await takes(idName, newName().toUtf8());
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

Task<bool> WebDavSync::hasFolder(QString folder)
{
    const auto client = m_client;
    try {
        co_return co_await client->hasFolder(folder);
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
    QList<LibraryFile> lists;
    // The uploads are read first: from there files go to their places.
    QList<LibraryFile> files;
    if (co_await hasFolder(uploadsFolder))
        files = co_await filesBelow(client, uploadsFolder);
    files += co_await filesBelow(client, root);
    disk.abandoned = abandonedUploads(files);
    for (const LibraryFile& file : files) {
        if (!file.path.startsWith(allUploads))
            disk.library += file;
        else if (file.path.count(u'/') == 2 && file.path.endsWith(listName))
            lists += file;
        else
            disk.sent[file.path] = file;
    }
    // The disk's number lies there, too, and whatever others have left.
    disk.library.removeIf([](const LibraryFile& file) { return !LibraryFiles::isPart(file.path); });
    disk.placed = LibraryFiles::byPath(disk.library);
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
            const LibraryFile file = disk.sent.value(upload + filesName + '/' + path);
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
    co_await client->makeFolder(root + '/' + m_upload + filesName + below);
    co_await client->makeFolder(root + below);
}

// The first of these folders that is there.
Task<QString> WebDavSync::findUpload(QStringList names)
{
    for (const QString& name : names) {
        if (co_await hasFolder(root + '/' + name + filesName))
            co_return name;
    }
    co_return QString();
}

Task<QList<LibraryFile>> WebDavSync::getWaitingFiles()
{
    const auto client = m_client;
    const auto note = [this](const QStringList& names) {
        return DiskNotes::change(disk(), [names](DiskNotes& notes) { notes.upload = names.join(u'\n'); });
    };
    const QString noted = (co_await runOnPool([disk = disk()] { return DiskNotes::read(disk); })).upload;
    QStringList names = noted.split(u'\n', Qt::SkipEmptyParts);
    QString former = co_await findUpload(names);
    const QString fresh = allUploads + newName();
    // Copies of a computer have the same notes, and in one folder their uploads would mix: each run gives the folder a name that
    // only it knows. Two names tell that the server didn't do so the last time, or took too long: then it isn't asked again.
    if (!former.isEmpty() && names.size() == 1) {
        names += fresh;
        co_await note(names);
        try {
            co_await client->move(root + '/' + former + '/', root + '/' + fresh + '/');
        } catch (const WebDavError& error) {
            qWarning().noquote() << "--> not moved:" << former << error.message();
        }
        former = co_await findUpload(names);
    }
    m_upload = former.isEmpty() ? fresh : former;
    if (m_upload == fresh)
        co_await note({fresh});
    if (former.isEmpty())
        co_return QList<LibraryFile>();
    const QString folder = m_upload + filesName;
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
    if (areAll && co_await remove(m_upload))
        co_return;
    try {
        for (const LibraryFile& file : files)
            co_await client->removeFile(root + '/' + file.place);
    } catch (const WebDavError& error) {
        qWarning().noquote() << "--> not deleted:" << error.message();
    }
}

Task<> WebDavSync::awaitTurn()
{
    if (m_lastUpload.isValid())
        co_await sleepFor(std::max(s_pause - std::chrono::milliseconds(m_lastUpload.elapsed()), std::chrono::milliseconds(0)));
    m_lastUpload.start();
}

// Whether the server stores a text there.
Task<bool> WebDavSync::takes(QString path, QByteArray text)
{
    const auto client = m_client;
    try {
        co_await client->write(root + '/' + path, text);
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
    const QString place = m_upload + filesName + '/' + path;
    std::exception_ptr refusal;
    try {
        co_await client->put(root + '/' + place, file, progress, type);
    } catch (const WebDavError& error) {
        // Some services only refuse large files. A server in trouble refuses no name.
        if (error.status == 413 || error.status == 429 || error.status >= 500)
            throw;
        refusal = std::current_exception();
    }
    // What is refused may be the file's name, or that of the folder for uploads. An empty list means nothing to others.
    if (refusal && !co_await takes(m_upload + listName, "[]")) {
        // A full disk would take what is there already once more, or lose it.
        const LibraryFile probe {.place = QStringLiteral("probe.txt")};
        const bool isDot = !(co_await readId()).isEmpty() && co_await takes(probe.place, "[]");
        if (isDot)
            co_await dropWaiting({probe}, false);
        throw UnusableDisk(isDot ? Trans::tr("backup_netdisk_dots") : reasonOf(refusal));
    }
    if (refusal)
        std::rethrow_exception(refusal);
    // Some servers keep half of what a broken connection sent. The settings may have been written meanwhile.
    const std::optional<WebDavClient::Entry> sent = co_await client->findFile(root + '/' + place);
    if (!sent || (sent->size != size && sent->size != QFileInfo(file).size()))
        throw WebDavError(Trans::tr("import_failure_damaged"), 0);
    co_return LibraryFile {path, sent->size, sent->modified, place};
}

// Whether the files of this run wait where it has left them, the library is the one that it began with, and nobody else is about
// to replace that. The uploads are those that may have a list.
Task<bool> WebDavSync::isUnchanged(QList<LibraryFile> waiting, FilesByPath library, QStringList uploads)
{
    const auto client = m_client;
    const Contents disk = co_await look();
    const auto isAsBefore = [&](const LibraryFile& file) { return file.isSame(library.value(file.path)); };
    if (disk.uploads != uploads || disk.placed.size() != library.size() || !std::ranges::all_of(disk.placed, isAsBefore))
        co_return false;
    for (const LibraryFile& file : waiting) {
        // Empty files are no part of a library on a disk.
        if (file.size == 0 || disk.sent.value(file.place).size == file.size)
            continue;
        // Some servers don't list all that they have.
        const auto there = co_await client->findFile(root + '/' + file.place);
        if (!there || there->size != file.size)
            co_return false;
    }
    co_return true;
}

Task<> WebDavSync::takeOver(QList<LibraryFile> waiting, FilesByPath library, Progress progress)
{
    const auto client = m_client;
    const QString list = root + '/' + m_upload + listName;
    Json paths = Json::array();
    for (const LibraryFile& file : waiting)
        paths.push_back(Json(file.path));
    if (!co_await isUnchanged(waiting, library, {}))
        throw Error(Trans::tr("backup_netdisk_changed"));
    co_await client->write(list, toUtf8(paths));
    try {
        // Two computers that come to this point together have both found the disk unchanged.
        if (!co_await isUnchanged(waiting, library, {m_upload})) {
            co_await client->write(list, "[]");
            throw Error(Trans::tr("backup_netdisk_changed"));
        }
        co_await finish(waiting, {m_upload}, progress);
    } catch (const HttpError& error) {
        // The list stands, and whoever comes next moves the rest.
        if (error.kind != HttpErrorKind::cancel)
            throw;
    }
}

// Moves what is ready to its place, whoever has sent it.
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
        if (WebDavError::isBusy(error.status))
            throw;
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
        return refused.status >= 500 || refused.status == 401 || refused.status == 429;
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

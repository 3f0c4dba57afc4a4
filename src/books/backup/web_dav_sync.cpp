#include "books/backup/web_dav_sync.h"

#include "base/save_file.h"
#include "settings/device_info_ext.h"
#include "settings/trans.h"

#include <QDir>
#include <QMimeDatabase>

namespace reader {

namespace {

const QString root = QStringLiteral("com.mirt.reader");

// Nothing can be stored there, whatever it is.
struct UnusableDisk : Error {
    using Error::Error;
};

}

WebDavClient clientOf(const WebDavItem& account) { return {account.url, account.username, account.password}; }

WebDavSync::WebDavSync(const WebDavItem& account)
    : NetSynchro(account)
    , m_client(std::make_shared<WebDavClient>(clientOf(account)))
{
}

void WebDavSync::setAccount(const WebDavItem& account)
{
    NetSynchro::setAccount(account);
    m_client = std::make_shared<WebDavClient>(clientOf(account));
}

Task<> WebDavSync::setup()
{
    const auto client = m_client;
    co_await client->makeFolder(root);
}

Task<QList<LibraryFile>> WebDavSync::getRemoteFiles()
{
    const auto client = m_client;
    QList<LibraryFile> files;
    if (!co_await client->hasFolder(root)) {
        // Nothing was sent there yet, unless the address leads nowhere.
        co_await client->ping();
        co_return QList<LibraryFile>();
    }
    for (const auto& entry : co_await client->readDirAll(root)) {
        if (entry.size > 0)
            files.append({entry.path.mid(root.size() + 1), entry.size, entry.modified});
    }
    co_return files;
}

Task<> WebDavSync::makeFolder(QString folder)
{
    const auto client = m_client;
    co_await client->makeFolder(root + '/' + folder);
}

Task<LibraryFile> WebDavSync::uploadFile(QString path, QString file, Progress progress)
{
    // Services lock out who sends more.
    constexpr qint64 kPause = 1000;
    const auto client = m_client;
    const qint64 next = m_lastUpload + kPause;
    co_await sleepFor(std::chrono::milliseconds(std::clamp<qint64>(next - QDateTime::currentMSecsSinceEpoch(), 0, kPause)));
    m_lastUpload = QDateTime::currentMSecsSinceEpoch();
    const qint64 size = QFileInfo(file).size();
    co_await put(root + '/' + path, file, progress);
    const std::optional<WebDavClient::Entry> sent = co_await client->findFile(root + '/' + path);
    if (!sent || sent->size != size)
        throw WebDavError(Trans::tr("import_failure_damaged"), 0);
    co_return LibraryFile {path, sent->size, sent->modified};
}

// Some servers keep half of what a broken connection sent. Nobody fetches it under this name.
Task<> WebDavSync::put(QString path, QString file, Progress progress)
{
    const auto client = m_client;
    const QString type
        = co_await runOnPool([path] { return QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension).name(); });
    const QString passing = root + u"/.upload-"_qs + co_await DeviceInfoExt::getDeviceId();
    try {
        co_await client->put(passing, file, progress, type);
    } catch (const WebDavError& error) {
        // Some services only refuse large files.
        if (error.status == 413)
            throw;
        throw UnusableDisk(error.message());
    }
    try {
        co_await client->move(passing, path);
        co_return;
    } catch (const WebDavError& error) {
        qWarning().noquote() << "--> the server doesn't move files:" << error.message();
    }
    co_await client->put(path, file, progress, type);
}

Task<> WebDavSync::downloadFile(LibraryFile file, QString target, Progress progress)
{
    const auto client = m_client;
    co_await runOnPool([target] { QDir().mkpath(QFileInfo(target).path()); });
    std::exception_ptr failure;
    try {
        co_await client->get(root + '/' + file.path, target, file.size, progress);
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

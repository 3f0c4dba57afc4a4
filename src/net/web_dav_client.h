// The files of one account on a WebDAV server. Paths count from the account's own folder, without a slash at either end.
//
// Fails with WebDavError for what people should know, and with HttpError for the rest.
#pragma once

#include "net/http_client.h"

#include <QDateTime>

namespace reader {

// What the server refused, in the user's language.
struct WebDavError : Error {
    WebDavError(const QString& message, int status) : Error(message), status(status) { }
    // 0 when it doesn't speak WebDAV.
    int status;
};

class WebDavClient {
public:
    struct Entry {
        QString path;
        bool isFolder = false;
        qint64 size = 0;
        // Invalid when the server doesn't tell.
        QDateTime modified;
    };
    using Progress = std::function<void(double)>;

    // The token ends what runs, and refuses what comes after it.
    WebDavClient(QString url, QString user, QString password, CancelToken cancel = {});

    // Succeeds when the server knows the account.
    Task<> ping();
    // None when there is no file of that name.
    Task<std::optional<Entry>> findFile(QString path);
    Task<bool> hasFolder(QString path);
    // The files in a folder and in all folders below it, but for those in the one that is left out. Fails when they have no end.
    Task<QList<Entry>> readDirAll(QString folder, QString leftOut = {});
    // One that is there already will do. Makes those above it, too.
    Task<> makeFolder(QString path);

    Task<> put(
        QString path, QString file, Progress progress = {}, QString contentType = QStringLiteral("application/octet-stream"));
    Task<> move(QString from, QString to);
    // A folder goes with all that is in it. What isn't there will do.
    Task<> removeFolder(QString path) { return remove(path + u'/'); }
    Task<> removeFile(QString path) { return remove(path); }
    // For small files.
    Task<> write(QString path, QByteArray text);
    Task<QByteArray> read(QString path);
    // The file appears when it is complete, though it may reach the disk later. It fails when it isn't of this size.
    Task<> get(QString path, QString file, qint64 size, Progress progress = {});

private:
    Task<HttpRequest> request(QString method, QString path);
    Task<> learnLogin();
    Task<int> makeOneFolder(QString path);
    // Addresses are paths, with a slash behind those of folders.
    Task<> remove(QString address);
    Task<QList<Entry>> list(QString address, int depth);
    Task<std::optional<Entry>> entryAt(QString address);

    // With a slash at its end.
    QString m_url;
    HttpRequest::Login m_login;
    bool m_knowsLogin = false;
    CancelToken m_cancel;
};

}

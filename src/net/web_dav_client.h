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
    // Whether the server wants to be asked less often.
    static bool isBusy(int status) { return status == 429 || status == 503; }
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
    // Told when the client begins to wait for a busy server, and when it asks again.
    std::function<void(bool isWaiting)> onWait;

    // Succeeds when the server knows the account, and has its folder or can get it. Whoever has no patience hears at once that
    // the server is busy.
    Task<> ping(bool isPatient = true);
    // None when there is no file of that name.
    Task<std::optional<Entry>> findFile(QString path);
    Task<bool> hasFolder(QString path);
    // The files in a folder and in all folders below it, but for those in the one that is left out. Fails when they have no end.
    Task<QList<Entry>> readDirAll(QString folder, QString leftOut = {});
    // One that is there already will do. Makes those above it, too, also above the account's own.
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
    // The body goes into the file, if there is one. Waits for a server that wants to be asked less often.
    Task<HttpResponse> exchange(HttpRequest request, QString file = {});
    // Fails unless the server agrees.
    Task<HttpResponse> send(HttpRequest request, QString file = {});
    // What is sent is to be the file at the path. One that fails leaves nothing that keeps others from listing the folder.
    Task<> store(HttpRequest request, QString path);
    Task<> learnLogin();
    // To the folder above the account's. False where there is none.
    bool goUp();
    // Addresses are paths, with a slash behind those of folders.
    Task<> remove(QString address);
    Task<QList<Entry>> list(QString address, int depth);
    Task<std::optional<Entry>> entryAt(QString address);

    // With a slash at its end.
    QString m_url;
    // The path by which the server itself knows the account's folder, once it has listed something.
    std::optional<QString> m_place;
    HttpRequest::Login m_login;
    bool m_knowsLogin = false;
    bool m_isPatient = true;
    CancelToken m_cancel;
};

}

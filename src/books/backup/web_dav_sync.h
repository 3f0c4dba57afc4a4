// The net disk of a WebDAV account. The library lies there in a folder of its own, and changes as a whole, wherever a connection
// breaks: what a computer sends waits in a folder below, until a list there names all of it. From then on whoever reads the disk
// takes these files for the library's, and whoever writes there first moves those that still wait to their places.
#pragma once

#include "books/backup/net_synchro.h"
#include "net/web_dav_client.h"

namespace reader {

WebDavClient clientOf(const WebDavItem& account, const CancelToken& cancel = {});

class WebDavSync : public NetSynchro {
public:
    explicit WebDavSync(const WebDavItem& account);

    // Services lock out who sends more than a file a second.
    static inline std::chrono::milliseconds s_pause {1000};

    Task<QList<LibraryFile>> getRemoteFiles() override;

protected:
    void connectAnew(const CancelToken& cancel) override;
    Task<QByteArray> readId() override;
    Task<QList<LibraryFile>> setup() override;
    Task<> makeFolder(QString folder) override;
    Task<LibraryFile> uploadFile(QString path, QString file, Progress progress) override;
    Task<QList<LibraryFile>> getWaitingFiles() override;
    Task<> dropWaiting(QList<LibraryFile> files, bool areAll) override;
    Task<> takeOver(QList<LibraryFile> waiting, FilesByPath library, Progress progress) override;
    Task<> downloadFile(LibraryFile file, QString target, Progress progress) override;
    bool endsAll(const std::exception_ptr& error) const override;

private:
    struct Contents {
        // What lies in its place, and what waits, by the paths below the library's folder.
        FilesByPath placed, sent;
        QList<LibraryFile> library;
        // The folders of uploads that have a list.
        QStringList uploads;
        // The folders of uploads that were cut off, and to which nobody came back.
        QStringList abandoned;
    };
    Task<Contents> look();
    Task<Contents> readAll();
    Task<bool> hasFolder(QString folder);
    Task<QString> findUpload(QStringList names);
    Task<> awaitTurn();
    Task<bool> takes(QString path, QByteArray text);
    Task<bool> isUnchanged(QList<LibraryFile> waiting, FilesByPath library, QStringList uploads);
    Task<> finish(QList<LibraryFile> files, QStringList uploads, Progress progress);
    Task<> moveToPlace(LibraryFile file);
    // False when the server doesn't delete.
    Task<bool> remove(QString upload);

    std::shared_ptr<WebDavClient> m_client;
    // The folder in which this run's files wait.
    QString m_upload;
    QElapsedTimer m_lastUpload;
};

}

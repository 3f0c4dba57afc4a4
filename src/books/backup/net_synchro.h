// Copies the library to a net disk and back. The chosen direction wins: nothing is merged, and nothing is deleted. On either side
// files go in when all of them are there.
//
// One for each account, until the program ends: what runs goes on when its page closes. One runs at a time. Knows no view; it
// asks before it replaces what it doesn't know, and tells by toasts how a run went.
#pragma once

#include "books/backup/arrivals.h"
#include "books/backup/backup_file.h"
#include "books/backup/disk_notes.h"
#include "books/backup/doc_item.h"
#include "model/web_dav_item.h"

#include "base/cancel_token.h"
#include "base/my_progress.h"

#include <QObject>

namespace reader {

class NetSynchro : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool running READ isRunning NOTIFY changed)
    Q_PROPERTY(QString step READ step NOTIFY changed)

public:
    static std::shared_ptr<NetSynchro> of(const WebDavItem& account);
    // Whether one of them is uploading.
    static bool isAnyUploading();

    // What went wrong with a disk, in the user's language.
    static QString reasonOf(const std::exception_ptr& error);

    const WebDavItem& account() const { return m_account; }
    bool isUploading() const { return m_isUploading; }
    bool isDownloading() const { return m_isDownloading; }
    bool isRunning() const { return m_isUploading || m_isDownloading; }
    // How far the run is, 0 to 1.
    double progress() const { return m_progress; }
    // "120 / 310": the files that have come or gone. Or what the run waits for.
    QString step() const;

    // What the user chose last.
    QList<DocItem>& items() { return m_items; }

    // Both copy the files whose paths begin so; without prefixes, all files. They never fail.
    Task<> upload(bool optimize, QStringList prefixes);
    Task<> download(QStringList prefixes);
    // Ends the run and its request.
    void cancel();

    virtual Task<QList<LibraryFile>> getRemoteFiles() = 0;

signals:
    void changed();

protected:
    using Progress = std::function<void(double)>;

    explicit NetSynchro(WebDavItem account);

    // Whether the run waits for a busy disk.
    void setWaiting(bool isWaiting);
    // The name of the disk's notes.
    const QString& disk() const { return m_disk; }

    // Further requests speak to the account as it is now, and end with the token.
    virtual void connectAnew(const CancelToken&) { }
    // The disk's identifier, whatever address leads there; empty before the first upload.
    virtual Task<QByteArray> readId() = 0;
    // Makes the remote side ready, and gives the library that lies there. Fails with the reason.
    virtual Task<QList<LibraryFile>> setup() = 0;
    virtual Task<> makeFolder(QString folder) = 0;
    // Gives size and time of the file as they are there. It waits beside the library until `takeOver`.
    virtual Task<LibraryFile> uploadFile(QString path, QString file, Progress progress) = 0;
    // The files that this computer has sent and that still wait beside the library there.
    virtual Task<QList<LibraryFile>> getWaitingFiles() = 0;
    // Deletes some of the waiting files, or all. They take up room.
    virtual Task<> dropWaiting(QList<LibraryFile> files, bool areAll) = 0;
    // Makes the waiting files the library's, all at once, if that is still the one there. Cancelling it only leaves the rest of
    // the work to the next run.
    virtual Task<> takeOver(QList<LibraryFile> waiting, FilesByPath library, Progress progress) = 0;
    virtual Task<> downloadFile(LibraryFile file, QString target, Progress progress) = 0;
    // Whether the run is over with this error, and not only the file.
    virtual bool endsAll(const std::exception_ptr& error) const = 0;

private:
    struct Outcome {
        // The transferred files as they are on the disk now.
        QList<LibraryFile> done;
        // Why files were not transferred, by their paths.
        QMap<QString, QString> failed;
        // What else there is to say.
        QString note;
        // The run was cancelled before all files were transferred.
        bool isCancelled = false;

        QString reasons() const;
    };
    // Gives the file as it is on the disk.
    using Transfer = std::function<Task<LibraryFile>(LibraryFile, Progress)>;
    // What an upload sends, as it is when that begins.
    struct Shipment {
        FilesByPath here;
        // The disk has these already, with its own times; and these, which still wait there.
        QList<LibraryFile> known, waiting;
        QList<LibraryFile> missing;
        QHash<QString, DatabaseCopy> copies;
        // The edition of the library that the files come from, see Takeover.
        int edition = 0;

        QList<SharedFile> shared(const QList<LibraryFile>& there) const;
    };

    void begin(bool& isRunning);
    void end();
    Task<> awaitOthers();
    // Asks the disk for its identifier.
    Task<> findNotes();
    std::shared_ptr<MyProgress> newProgress();
    // `outcome` tells how far it came, also when it fails.
    Task<> transfer(
        QList<LibraryFile> files, std::shared_ptr<MyProgress> progress, Transfer transfer, std::shared_ptr<Outcome> outcome);
    void tellResult(const char* title, const Outcome& outcome) const;
    static void tellFailure(const char* title, const std::exception_ptr& error, const QString& more = {});

    Task<> sendAll(bool optimize, QStringList prefixes, std::shared_ptr<Outcome> outcome);
    Task<> askToReplace(FilesByPath remote, QStringList prefixes);
    Task<> optimize(QStringList prefixes, FilesByPath remote, std::shared_ptr<MyProgress> progress);
    Task<std::shared_ptr<const Shipment>> pack(FilesByPath remote, FilesByPath waiting, QStringList prefixes);
    Task<> makeFolders(QList<LibraryFile> files);
    Task<LibraryFile> send(std::shared_ptr<const Shipment> shipment, LibraryFile file, Progress progress);
    Task<> noteSent(std::shared_ptr<const Shipment> shipment, QList<LibraryFile> sent);

    Task<> fetchAll(Arrivals arrivals, QStringList prefixes, std::shared_ptr<Outcome> outcome);
    Task<LibraryFile> fetch(LibraryFile file, QString target, Progress progress);
    Task<> takeIn(Arrivals arrivals);
    Task<> tellUnchanged(std::exception_ptr failure, Arrivals arrivals);

    WebDavItem m_account;
    QList<DocItem> m_items;
    bool m_isUploading = false;
    bool m_isDownloading = false;
    bool m_isWaiting = false;
    CancelToken m_cancel;
    QString m_disk;
    double m_progress = 0;
    qsizetype m_done = 0, m_count = 0;
};

}

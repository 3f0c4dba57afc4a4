// The net disk of a WebDAV account. The library lies there in a folder of its own.
#pragma once

#include "books/backup/net_synchro.h"
#include "net/web_dav_client.h"

namespace reader {

WebDavClient clientOf(const WebDavItem& account);

class WebDavSync : public NetSynchro {
public:
    explicit WebDavSync(const WebDavItem& account);

    Task<QList<LibraryFile>> getRemoteFiles() override;

protected:
    void setAccount(const WebDavItem& account) override;
    Task<> setup() override;
    Task<> makeFolder(QString folder) override;
    Task<LibraryFile> uploadFile(QString path, QString file, Progress progress) override;
    Task<> downloadFile(LibraryFile file, QString target, Progress progress) override;
    bool endsAll(const std::exception_ptr& error) const override;

private:
    Task<> put(QString path, QString file, Progress progress);

    std::shared_ptr<WebDavClient> m_client;
    // When it began, in milliseconds since 1970.
    qint64 m_lastUpload = 0;
};

}

// What a device asks of the local server, and what it gets.
#pragma once

#include "net/file_range.h"

#include <QByteArray>
#include <QHash>
#include <QList>
#include <QString>
#include <QTemporaryFile>

#include <memory>
#include <utility>

namespace reader {

struct ServerRequest {
    QByteArray method;
    // Still percent-encoded, without its query.
    QByteArray path;
    // Names in lower case.
    QHash<QByteArray, QByteArray> headers;
    QByteArray body;
    // The body of a form with files. It goes with its last holder.
    std::shared_ptr<QTemporaryFile> form;
    // Some of the form didn't fit on the disk.
    bool isCut = false;

    bool isForm() const { return headers["content-type"].toLower().startsWith("multipart/"); }
};

struct ServerReply {
    int status = 200;
    QByteArray contentType = "application/json";
    QByteArray body;
    // Sent in place of the body, or the part of it that was asked for.
    QString file;
    QList<std::pair<QByteArray, QByteArray>> headers;
};

}

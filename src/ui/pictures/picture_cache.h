// Pictures from the network, kept as files on disk.
#pragma once

#include "net/http_client.h"

namespace reader::PictureCache {

// What the site has to be told: asked for only when the picture has to be fetched.
using Headers = std::function<Task<HttpHeaders>()>;

// The file in which the picture lies, once it is there. One that lies there for long, or
// came in cut off, is fetched anew, and stays when that fails. Fails with HttpError, or with Error when the answer is no picture.
Task<QString> fetch(QString url, Headers headers, CancelToken cancel, std::function<void(qint64, qint64)> onProgress = {});

// Keeps a picture that is known to lie there now, in place of an older one. For the pool.
void put(const QString& url, const QByteArray& picture);

}

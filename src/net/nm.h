// The client for everything that isn't a source's page: the maker's files, the account, speech services, downloads.
#pragma once

#include "base/json.h"
#include "net/http_client.h"

#include <variant>

namespace reader {

// A form with files, as browsers send it.
struct FormData {
    struct File {
        QString field;
        QString fileName;
        QByteArray content;
    };
    std::vector<std::pair<QString, QString>> fields;
    std::vector<File> files;

    QByteArray encode(const QByteArray& boundary) const;
};

namespace NM {

enum class ResponseType {
    json, // decoded when the answer says that it is JSON, else its text
    plain,
    bytes, // as a JSON value of binary kind
};

struct Options {
    HttpHeaders headers;
    // Maps go as JSON unless this names a form.
    QString contentType;
    ResponseType responseType = ResponseType::json;
    CancelToken cancel;
};

// Opens the cookie jar; once, at start-up.
Task<> setup();

// The reply's body. Fails with HttpError, for a status outside 200 to 299 too.
Task<Json> get(QString url, std::function<void(qint64, qint64)> onReceiveProgress = {}, HttpHeaders headers = {});
Task<Json> post(QString url, std::variant<Json, FormData> body = Json(), Options options = {});

// What to tell people about a failed request.
QString errorMessageOf(const HttpError& error);

}

}

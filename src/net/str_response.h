// An answer whose body was read as text.
#pragma once

#include "net/http_client.h"

namespace reader {

struct StrResponse {
    // What a server said instead of an answer.
    struct ErrorBody {
        QByteArray body;
        int statusCode = 0;
        QString statusMessage;
        QString toString() const;
    };

    HttpResponse raw;
    // Only an answer of status 200 has a text.
    std::optional<QString> body;
    std::optional<ErrorBody> errorBody;

    // An answer of status 200 without a request.
    static StrResponse fromUrl(const QString& url, const QString& body);

    // The address after all redirects.
    QString url() const { return raw.finalUrl; }
    QString toString() const;
};

namespace NetworkUtils {

// The charset that the answer declares, in lower case.
std::optional<QString> getCharset(const HttpResponse& response);
// The body as text in the declared charset, or else in the one that it seems to have. Slow for large bodies.
QString parseResponseToString(const HttpResponse& response);

}

}

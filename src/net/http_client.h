// Requests over HTTP. They run on one network thread; tasks wait for them on the interface thread.
#pragma once

#include "base/cancel_token.h"
#include "base/task.h"

#include <QByteArray>
#include <QSet>
#include <QString>

#include <chrono>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

namespace reader {

// In the order given; names are compared without regard to case.
using HttpHeaders = std::vector<std::pair<QString, QString>>;

// Whose cookies a source has: on some sites, named by what their owners have registered, it shares those of the pages in view.
// Elsewhere it has what its own requests were given.
struct SourceCookies {
    QString source;
    QSet<QString> sharedSites;
};

// Where a request would go that leads to this computer or into its network.
struct LocalServer {
    QString host;
    int port = 0;
    // The address that the name stands for.
    QString address;

    bool operator==(const LocalServer&) const = default;
    // For those who only care for the name.
    operator const QString&() const { return host; }
};

struct HttpRequest {
    // Sent as it stands: "/s?q=%u4e66" is not touched.
    QString url;
    QString method = QStringLiteral("GET");
    HttpHeaders headers;
    QByteArray body;
    // A file that is sent in place of the body, as it is when the request begins.
    QString uploadPath;

    // The client signs in itself, by one method only: with two to choose from, it would have to send a body again. A redirect to
    // another server drops it.
    struct Login {
        QString user;
        QString password;
        bool digest = false;
    };
    std::optional<Login> login;

    std::chrono::milliseconds connectTimeout = std::chrono::seconds(5);
    // The longest time without any progress while sending and receiving.
    std::chrono::milliseconds stallTimeout = std::chrono::seconds(15);
    // The longest time altogether; zero for none.
    std::chrono::milliseconds totalTimeout {0};

    bool followRedirects = true;
    int maxRedirects = 5;
    // The user entrusts this server with a library or a key, and no other that it names: only a GET goes on to one, without the
    // caller's headers, and into the local network only from there. Nothing encrypted goes on in the clear.
    bool isEntrusted = false;
    // For requests that a page can have a hand in. Which hosts get the headers `Authorization` and `Cookie`; without this,
    // a redirect to another origin drops them.
    std::function<bool(const QString& host)> getsLogin;
    // Which servers in the local network may be asked; without this, all. Called on the network thread.
    std::function<bool(const LocalServer& server)> mayBeLocal;
    // Sends and keeps the cookies of the program's jar; for a source, those that it may have.
    bool useCookies = false;
    std::optional<SourceCookies> sourceCookies;
    // A larger body ends the request with an error: some answers have no end. Zero for no limit.
    qint64 maxBody = 64 << 20;
    // The answer is complete with the first piece of its body; the rest is left where it is.
    bool onlyStart = false;
    // The body of an answer of 200 to 299 grows in this file, and not in memory. For `save`, which also cleans up.
    QString bodyPath;

    CancelToken cancel;
    // Called on the interface thread with the bytes received and the bytes expected (-1 when unknown).
    std::function<void(qint64, qint64)> onProgress;
    // The same for what is sent.
    std::function<void(qint64, qint64)> onSendProgress;
};

struct HttpResponse {
    int status = 0;
    QString statusMessage;
    HttpHeaders headers;
    QByteArray body;
    // The address after all redirects.
    QString finalUrl;
    // The addresses that redirected here, in order.
    QStringList redirects;
    // The answer came from this computer or its network.
    bool isLocal = false;
    std::chrono::milliseconds duration {0};

    // The first header of that name; empty when absent.
    QString header(const QString& name) const;
    bool isSuccess() const { return status >= 200 && status < 300; }
};

// The ways in which a request fails; each has its text in the translation tables.
enum class HttpErrorKind {
    connectionTimeout,
    sendTimeout,
    receiveTimeout,
    badCertificate,
    badResponse, // an answer outside 200 to 299
    cancel,
    connectionError,
    unknown,
    tooLarge,
    localNetwork, // `mayBeLocal` has refused the server
};

struct HttpError : Error {
    HttpError(HttpErrorKind kind, const QString& message, HttpResponse response = {})
        : Error(message)
        , kind(kind)
        , response(std::move(response))
    {
    }
    HttpErrorKind kind;
    // What the server answered, for `badResponse`.
    HttpResponse response;
};

namespace http {

// Any status is an answer here; fails with HttpError when there was none.
Task<HttpResponse> send(HttpRequest request);

// Puts what the address holds into the file, which appears only when it is complete. Fails with HttpError for an answer
// outside 200 to 299, too, and with DiskFullError.
Task<HttpResponse> save(HttpRequest request, QString path, bool isFlushed = true);

// "key=value&…" with both sides percent-encoded as UTF-8.
QByteArray formEncode(const std::vector<std::pair<QString, QString>>& fields);

}

}

/*
 * Sends requests, follows their redirects and saves answers to files. `send` loops over single
 * exchanges: it copies the request for one hop, settles which login and cookies that hop gets,
 * waits for the answer, then returns it or rewrites the request for the next address. `save` wraps
 * `send`, lets the body grow under an unfinished name and puts the file in place at the end. What
 * must outlast a hop belongs in the request, what is meant for one server in the copy.
 */
#include "net/http_client.h"

#include "base/save_file.h"
#include "base/uri.h"
#include "net/cookie_store.h"
#include "net/hosts.h"
#include "net/network_thread.h"
#include "net/wire_url.h"

namespace reader {

namespace {

using Clock = Transfer::Clock;

bool isNamed(const std::pair<QString, QString>& header, const char* name)
{
    // A header's name travels without the blanks around it.
    return header.first.trimmed().compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0;
}

void removeHeaders(HttpHeaders& headers, std::initializer_list<const char*> names)
{
    std::erase_if(headers, [&](const auto& header) {
        return std::any_of(names.begin(), names.end(), [&](const char* name) { return isNamed(header, name); });
    });
}

bool hasLogin(const HttpRequest& request)
{
    return std::any_of(request.headers.begin(), request.headers.end(),
        [](const auto& header) { return isNamed(header, "authorization") || isNamed(header, "cookie"); });
}

struct Exchange {
    HttpResponse response;
    std::optional<HttpError> error;
};

// One transfer without redirects, as a task can wait for it. `done` runs on the network thread, so
// it only posts the result, and `ended` is resolved from that message.
Task<HttpResponse> exchange(HttpRequest request, std::optional<Clock::time_point> deadline)
{
    const Deferred<Exchange> ended;
    const auto transfer = std::make_shared<Transfer>();
    const CancelToken cancel = request.cancel;
    transfer->request = std::move(request);
    transfer->deadline = deadline;
    transfer->done = [ended](HttpResponse response, std::optional<HttpError> error) {
        post([ended, result = Exchange {std::move(response), std::move(error)}]() mutable { ended.resolve(std::move(result)); });
    };
    // The first request loads libcurl, which takes longer than a frame.
    static const Deferred<> loaded = runOnPool([] { NetworkThread::shared(); });
    co_await loaded;
    // Comes before `onCancel`: the network thread drops a cancellation of a transfer that it
    // hasn't been given yet.
    NetworkThread::shared().begin(transfer);
    const Subscription subscription = cancel.onCancel([transfer] { NetworkThread::shared().cancel(transfer); });

    Exchange result = co_await ended;
    // The answer may have come while the loop was on its way to a cancellation.
    if (cancel.isCancelled())
        throw HttpError(HttpErrorKind::cancel, QStringLiteral("cancelled"));
    if (result.error)
        throw *result.error;
    co_return std::move(result.response);
}

// The jar's cookies join those that the caller sends; of two with one name the caller's counts.
void addCookies(HttpRequest& request)
{
    QStringList pairs;
    for (const auto& header : request.headers) {
        if (isNamed(header, "cookie") && !header.second.trimmed().isEmpty())
            pairs += header.second.trimmed();
    }
    // The separator in front makes each name match from its start. With "a=1;b=2" from the caller,
    // `own` is "; a=1;b=2": the jar's "a" and "b" are both found and left out, while a name that
    // merely ends in "a" isn't taken for "a".
    const QString own = "; " + pairs.join("; ");
    for (const auto& [name, value] : CookieStore::cookiesFor(request.url, request.sourceCookies)) {
        if (!own.contains("; " + name + '=') && !own.contains(';' + name + '='))
            pairs += name + '=' + value;
    }
    removeHeaders(request.headers, {"cookie"});
    if (!pairs.isEmpty())
        request.headers.emplace_back(QStringLiteral("Cookie"), pairs.join("; "));
}

// Where an answer sends its request on to; empty when it doesn't.
QString redirectOf(const HttpResponse& response)
{
    // Other statuses, 304 for one, are answers in themselves even with a location.
    static constexpr int kRedirects[] = {301, 302, 303, 307, 308};
    const QString location = response.header(QStringLiteral("location")).trimmed();
    if (location.isEmpty() || std::find(std::begin(kRedirects), std::end(kRedirects), response.status) == std::end(kRedirects))
        return {};
    try {
        return Uri::parse(response.finalUrl).resolve(Uri::parse(location)).toString();
    } catch (const Error& error) {
        throw HttpError(HttpErrorKind::unknown, "redirected to no address: " + error.message());
    }
}

// After 303 everything but HEAD goes on as GET; after 301 and 302 only POST does. 307 and 308 keep
// method and body. Relies on `redirectOf` letting no other status through.
bool becomesGet(const HttpRequest& request, int status)
{
    return (status == 303 && request.method != u"HEAD") || (status < 303 && request.method == u"POST");
}

bool isEncrypted(const Uri& uri) { return uri.origin().startsWith(u"https:"); }

// A server that goes over to an encrypted connection is the same.
bool isSameServer(const Uri& from, const Uri& to)
{
    const bool isSameHost = to.host().compare(from.host(), Qt::CaseInsensitive) == 0;
    return to.origin() == from.origin() || (isSameHost && isEncrypted(to) && !isEncrypted(from));
}

// Whether an entrusted server may send the request there.
bool mayGoOn(const HttpRequest& request, int status, const QString& target)
{
    // On a refusal `send` gives the caller the redirect itself as the answer, not an error.
    const Uri from = Uri::parse(request.url), to = Uri::parse(target);
    if (isEncrypted(from) && !isEncrypted(to))
        return false;
    // A file isn't stored because somebody shows a page in its place.
    if (becomesGet(request, status))
        return request.method == u"POST" || request.method == u"GET";
    return request.method == u"GET" || isSameServer(from, to);
}

// What says nothing of the user.
bool isPlain(const std::pair<QString, QString>& header)
{
    return isNamed(header, "user-agent") || isNamed(header, "range")
        || header.first.trimmed().startsWith(u"accept", Qt::CaseInsensitive);
}

void redirect(HttpRequest& request, int status, const QString& target)
{
    // Asked while the request still has its old method. The headers that describe the body have to
    // go with it.
    if (becomesGet(request, status)) {
        request.method = QStringLiteral("GET");
        request.body.clear();
        request.uploadPath.clear();
        removeHeaders(request.headers, {"content-type", "content-length"});
    }
    // What a caller sends to one site is no business of another.
    const Uri from = Uri::parse(request.url), to = Uri::parse(target);
    if (to.origin() != from.origin()) {
        removeHeaders(request.headers, {"host"});
        // With `getsLogin` the headers stay in the request, since `send` decides for each hop
        // anew; only a step from https to http removes them for good.
        if (!request.getsLogin || (isEncrypted(from) && !isEncrypted(to)))
            removeHeaders(request.headers, {"authorization", "cookie"});
        // The password survives only the step from http to https on one host, and only if neither
        // address names a port.
        const bool hasUsualPorts = to.port().isEmpty() && from.port().isEmpty();
        if (!isSameServer(from, to) || !hasUsualPorts)
            request.login.reset();
        if (request.isEntrusted && !isSameServer(from, to))
            std::erase_if(request.headers, std::not_fn(isPlain));
    }
    // Comes last, as the comparisons above need the old address.
    request.url = target;
}

}

QString HttpResponse::header(const QString& name) const
{
    for (const auto& [key, value] : headers) {
        if (key.compare(name, Qt::CaseInsensitive) == 0)
            return value;
    }
    return {};
}

Task<HttpResponse> http::send(HttpRequest request)
{
    const auto started = Clock::now();
    std::optional<Clock::time_point> deadline;
    // Set once before the loop, so that all redirects together share the time.
    if (request.totalTimeout.count() > 0)
        deadline = started + request.totalTimeout;
    request.url = wholeUrl(request.url);

    QStringList redirects;
    while (true) {
        // Changes to the copy end with the hop. A login withheld from one host is there again for
        // the next that may have it, and the jar is asked afresh each time.
        HttpRequest step = request;
        // Before `addCookies`, so that this drops only what the caller sent and not the jar's
        // cookies.
        if (hasLogin(step) && step.getsLogin && !step.getsLogin(hosts::hostOf(step.url)))
            removeHeaders(step.headers, {"authorization", "cookie"});
        if (request.useCookies)
            addCookies(step);
        HttpResponse response = co_await exchange(std::move(step), deadline);
        if (request.useCookies)
            CookieStore::storeFrom(response, request.sourceCookies);

        const QString target = request.followRedirects ? redirectOf(response) : QString();
        if (target.isEmpty() || (request.isEntrusted && !mayGoOn(request, response.status, target))) {
            response.redirects = redirects;
            response.duration = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - started);
            co_return response;
        }
        // With 5 allowed, the sixth redirect fails; with 0, the first one does.
        if (redirects.size() >= request.maxRedirects)
            throw HttpError(HttpErrorKind::unknown, QStringLiteral("too many redirects"));
        redirects += response.finalUrl;
        // Once a server outside has answered, no later hop may lead into the local network,
        // whatever the caller's own rule said.
        if (request.isEntrusted && !response.isLocal)
            request.mayBeLocal = [](const QString&) { return false; };
        redirect(request, response.status, target);
    }
}

Task<HttpResponse> http::save(HttpRequest request, QString path, bool isFlushed)
{
    const CancelToken cancel = request.cancel;
    request.bodyPath = unfinishedPath(path);
    // A handler can't contain `co_await`, so the failure is kept until the unfinished file has
    // been removed below.
    std::exception_ptr failure;
    try {
        HttpResponse response = co_await send(std::move(request));
        if (!response.isSuccess())
            throw HttpError(HttpErrorKind::badResponse, QString::number(response.status), response);
        co_await runOnPool([=] { finishFile(path, isFlushed); });
        // A cancellation may arrive while the file is being put in place; then the finished file
        // has to go as well.
        if (!cancel.isCancelled())
            co_return response;
        co_await runOnPool([path] { QFile::remove(path); });
        throw HttpError(HttpErrorKind::cancel, QStringLiteral("cancelled"));
    } catch (const HttpError& error) {
        // A failed write arrives as the system's text for the error, which is all there is to tell
        // a full disk by.
        const bool isFull = error.message() == qt_error_string(ENOSPC);
        failure = isFull ? std::make_exception_ptr(DiskFullError(path + u": "_qs + error.message())) : std::current_exception();
    } catch (...) {
        failure = std::current_exception();
    }
    co_await runOnPool([path] { QFile::remove(unfinishedPath(path)); });
    std::rethrow_exception(failure);
}

QByteArray http::formEncode(const std::vector<std::pair<QString, QString>>& fields)
{
    // A plus in the text is "%2B" by the time spaces become "+", so the two stay distinct: "a b+c"
    // gives "a+b%2Bc".
    const auto encoded = [](const QString& text) { return text.toUtf8().toPercentEncoding().replace("%20", "+"); };
    QByteArray result;
    for (const auto& [name, value] : fields) {
        if (!result.isEmpty())
            result += '&';
        result += encoded(name) + '=' + encoded(value);
    }
    return result;
}

}

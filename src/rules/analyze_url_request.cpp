/*
 * Builds the request from the analyzed address and sends it through nested layers. fetch() enters
 * at withQuestion or withFallback, and below these lie withSecondLook, withRetries and answer.
 * Each layer deals with one kind of trouble and lets other errors pass outward. The methods of
 * AnalyzeUrl are no coroutines themselves: they hand values to the tasks, which therefore don't
 * refer to the object.
 */
#include "base/network_utils.h"
#include "base/rule_text.h"
#include "rules/analyze_url.h"

#include <QDebug>

namespace reader {

using namespace std::chrono_literals;

namespace {

// A whole novel. Rules may need forty times the size of a page to read it.
constexpr qint64 kMaxBody = 32 << 20;
// Read at once: the way to the pool and back takes longer.
constexpr qint64 kSmallPage = 64 << 10;
// A page that trickles in for ever ends here.
constexpr auto kPageTime = 60s;
// A page may ask for any number.
constexpr qint64 kMostRetries = 10;

HttpError cancelled() { return HttpError(HttpErrorKind::cancel, QStringLiteral("cancelled")); }

QByteArray encoded(const QString& text) { return text.toUtf8().toPercentEncoding().replace("%20", "+"); }

// A redirect may have brought a query of its own: "/s?id=3" with "q=1" gives "/s?id=3&q=1", while
// "/s" gives "/s?q=1".
QString withQuery(const QString& address, const QByteArray& query)
{
    if (query.isEmpty())
        return address;
    return address + (address.contains(u'?') ? u'&' : u'?') + QString::fromUtf8(query);
}

// A source that writes "user-agent" still has the default beside it: its own counts.
HttpHeaders headersOf(const TextMap& map)
{
    const QString agent = QStringLiteral("User-Agent");
    // Looks for another spelling only. The default "User-Agent" is dropped just when one is there,
    // so a single agent is sent.
    const bool hasOwn = std::any_of(map.begin(), map.end(),
        [&](const auto& header) { return header.first != agent && header.first.compare(agent, Qt::CaseInsensitive) == 0; });
    HttpHeaders headers;
    for (const auto& [name, value] : map) {
        if (!hasOwn || name != agent)
            headers.emplace_back(name, value);
    }
    return headers;
}

// Timer and cancellation resolve the same Deferred, so the token is asked afterwards which of them
// it was. Subscription and timer have to live until then, and the timer needs a thread with an
// event loop.
Task<> wait(std::chrono::milliseconds time, CancelToken cancel)
{
    const Deferred<> over;
    const Subscription subscription = cancel.onCancel([over] { post([over] { over.resolve(); }); });
    QTimer timer;
    timer.setSingleShot(true);
    timer.callOnTimeout([over] { over.resolve(); });
    timer.start(time);
    co_await over;
    if (cancel.isCancelled())
        throw cancelled();
}

// Makes an error of any status that is no success, with the response attached. Trimming removes
// the blank that an empty status message leaves behind: "404 " becomes "404".
Task<HttpResponse> answer(HttpRequest request)
{
    const HttpResponse response = co_await http::send(std::move(request));
    if (!response.isSuccess()) {
        const QString status = QString::number(response.status) + ' ' + response.statusMessage;
        throw HttpError(HttpErrorKind::badResponse, status.trimmed(), response);
    }
    co_return response;
}

// A status is an answer already, and a bad certificate, a body that is too large or a refused
// local server would fail again in the same way.
bool isWorthRetrying(HttpErrorKind kind)
{
    return kind != HttpErrorKind::cancel && kind != HttpErrorKind::connectionTimeout && kind != HttpErrorKind::badResponse
        && kind != HttpErrorKind::badCertificate && kind != HttpErrorKind::tooLarge && kind != HttpErrorKind::localNetwork;
}

// The number counts the tries after the first: 0 gives one try, 2 gives up to three. Ten retries
// wait 1 + 3 + 8 × 5 = 44 seconds in all, besides the requests themselves.
Task<HttpResponse> withRetries(HttpRequest request, qint64 retries)
{
    retries = std::min(retries, kMostRetries);
    static constexpr std::chrono::seconds kDelays[] = {1s, 3s, 5s};
    for (qint64 retry = 1;; ++retry) {
        QString problem;
        try {
            co_return co_await answer(request);
        } catch (const HttpError& error) {
            if (retry > retries || !isWorthRetrying(error.kind))
                throw;
            // C++ allows no co_await in a catch block, so the message is carried out of it and the
            // wait comes after.
            problem = error.message();
        }
        // The first retry waits 1 s, the second 3 s, and the third and later ones 5 s.
        const auto delay = kDelays[std::min<qint64>(retry, std::size(kDelays)) - 1];
        // The rest may hold a key.
        const QString server = NetworkUtils::getBaseUrl(request.url).value_or(QString());
        qInfo().noquote() << server << "failed:" << problem << "- retry" << retry << "of" << retries << "in" << delay.count()
                          << "s";
        co_await wait(delay, request.cancel);
    }
}

// Some sites answer a redirected request with a stub the first time.
Task<HttpResponse> withSecondLook(HttpRequest request, QByteArray query, qint64 retries)
{
    const HttpResponse response = co_await withRetries(request, retries);
    // A request for the start alone is left out: its body ends with the first piece and may be
    // short for that reason.
    const bool isStub
        = request.method == u"GET" && !request.onlyStart && !response.redirects.isEmpty() && response.body.size() < 100;
    if (!isStub)
        co_return response;
    // The final address of the redirect is asked directly, with the query added again. This second
    // look has all its retries anew.
    request.url = withQuery(response.finalUrl, query);
    co_return co_await withRetries(request, retries);
}

// When an error mentions cookies, the whole sequence runs once more without them. A failure of
// that second run goes to the caller.
Task<HttpResponse> withFallback(HttpRequest request, QByteArray query, qint64 retries)
{
    try {
        co_return co_await withSecondLook(request, query, retries);
    } catch (const HttpError& error) {
        if (!request.useCookies || !error.message().contains(u"cookie", Qt::CaseInsensitive))
            throw;
    }
    request.useCookies = false;
    co_return co_await withSecondLook(request, query, retries);
}

// Tries first and asks the user only when a local server was refused. The callback notes which
// one; the note is shared because the request, and the callback with it, is copied on the way
// down. If the user declines, the first error is thrown again.
Task<HttpResponse> withQuestion(HttpRequest request, QByteArray query, qint64 retries, SourceHosts hosts)
{
    const auto refused = std::make_shared<LocalServer>();
    request.mayBeLocal = [refused, hosts](const LocalServer& server) {
        *refused = server;
        return hosts.mayReach(server);
    };
    std::exception_ptr refusal;
    try {
        co_return co_await withFallback(request, query, retries);
    } catch (const HttpError& error) {
        if (error.kind != HttpErrorKind::localNetwork)
            throw;
        refusal = std::current_exception();
    }
    if (!co_await SourceHosts::askFor(hosts, *refused))
        std::rethrow_exception(refusal);
    co_return co_await withFallback(request, query, retries);
}

QString textOfPage(const HttpResponse& response)
{
    const QString text = NetworkUtils::parseResponseToString(response);
    const bool isXml = AppPattern::xmlContentTypeRegex().hasMatch(response.header(QStringLiteral("content-type")));
    return isXml && !text.startsWith(u"<?xml") ? u"<?xml version=\"1.0\"?>"_qs + text : text;
}

// Only status 200 fills the body; another success, such as 206, goes into errorBody. Pages under
// 65,536 bytes are decoded in place, larger ones on the pool.
Task<StrResponse> fetchText(Task<HttpResponse> answer)
{
    StrResponse result;
    result.raw = co_await answer;
    if (result.raw.status == 200 && result.raw.body.size() < kSmallPage)
        result.body = textOfPage(result.raw);
    else if (result.raw.status == 200)
        result.body = co_await runOnPool([response = result.raw] { return textOfPage(response); });
    else
        result.errorBody = StrResponse::ErrorBody {result.raw.body, result.raw.status, result.raw.statusMessage};
    co_return result;
}

Task<QByteArray> given(QByteArray bytes) { co_return bytes; }

Task<QByteArray> bodyOf(Task<HttpResponse> answer)
{
    const HttpResponse response = co_await answer;
    co_return response.body;
}

Task<StrResponse> asHex(Task<QByteArray> bytes, QString url)
{
    const QByteArray content = co_await bytes;
    co_return co_await runOnPool([=] { return StrResponse::fromUrl(url, Uint8ListExtensions::toHexString(content)); });
}

}

// Names are always encoded here, values only when the analysis hasn't done it: without a charset
// "a b" becomes "a+b", with one it is "a+b" already.
QByteArray AnalyzeUrl::encodeFields() const
{
    // With a charset, the analysis has encoded the values already.
    const bool hasCharset = charset && !charset->isEmpty();
    QByteArrayList pairs;
    for (const auto& [name, value] : fieldMap)
        pairs += encoded(name) + '=' + (hasCharset || isEscaped(value) ? value.toUtf8() : encoded(value));
    return pairs.join('&');
}

QByteArray AnalyzeUrl::query() const { return method == RequestMethod::get ? encodeFields() : QByteArray(); }

// A GET is finished halfway, with its fields in the address. A POST goes on to choose between the
// raw body and the form, and the choice also settles the content type.
HttpRequest AnalyzeUrl::request() const
{
    HttpRequest request;
    request.url = withQuery(urlNoQuery, query());
    request.headers = headersOf(headerMap);
    request.useCookies = enabledCookieJar;
    request.sourceCookies = m_hosts.cookies();
    request.cancel = cancelToken;
    request.maxBody = kMaxBody;
    request.totalTimeout = patience;
    request.getsLogin = [hosts = m_hosts](const QString& host) { return hosts.getsLogin(host); };
    request.isEntrusted = m_arguments.speakText.has_value();
    request.mayBeLocal = [hosts = m_hosts](const LocalServer& server) { return hosts.mayReach(server); };
    if (method == RequestMethod::get)
        return request;

    request.method = QStringLiteral("POST");
    QString contentType;
    // The type is taken out in whatever spelling it came, so that exactly one goes back in below.
    std::erase_if(request.headers, [&contentType](const auto& header) {
        const bool isType = header.first.compare(QLatin1StringView("content-type"), Qt::CaseInsensitive) == 0;
        if (isType)
            contentType = header.second;
        return isType;
    });
    if (contentType.isEmpty())
        contentType = QStringLiteral("application/json");
    if (fieldMap.empty() && body && !body->isEmpty()) {
        request.body = body->toUtf8();
    } else {
        // A POST without any body comes here too and sends an empty form.
        request.body = encodeFields();
        contentType = QStringLiteral("application/x-www-form-urlencoded");
    }
    request.headers.emplace_back(QStringLiteral("Content-Type"), contentType);
    return request;
}

Task<HttpResponse> AnalyzeUrl::fetch(HttpRequest request) const
{
    // Sources that may not ask skip the question, and a refused local server is then simply an
    // error.
    const bool asks = mayAsk && request.mayBeLocal;
    return asks ? withQuestion(std::move(request), query(), retry, m_hosts) : withFallback(std::move(request), query(), retry);
}

Task<StrResponse> AnalyzeUrl::getStrResponse() const
{
    // Hexadecimal text is made from the bytes, so it also works for "data:" addresses and keeps
    // the longer time of `patience`; pages of text get kPageTime.
    if (type)
        return asHex(getBytesResponse(), url);
    HttpRequest page = request();
    page.totalTimeout = kPageTime;
    return fetchText(fetch(std::move(page)));
}

Task<HttpResponse> AnalyzeUrl::getResponse(ResponseType responseType) const
{
    HttpRequest raw = request();
    raw.onlyStart = responseType == ResponseType::stream;
    return fetch(std::move(raw));
}

Task<QByteArray> AnalyzeUrl::getBytesResponse() const
{
    // A "data:" address needs no network. Broken base64 throws right here, before there is a task
    // to await.
    if (const auto known = getByteArrayIfDataUri())
        return given(*known);
    return bodyOf(fetch(request()));
}

std::optional<QByteArray> AnalyzeUrl::getByteArrayIfDataUri() const
{
    static const Regex pattern(u"data:.*?;base64,(.*)"_qs);
    const auto match = pattern.match(urlNoQuery);
    if (!match)
        return {};
    // Without this option Qt skips invalid characters and would return damaged bytes as if they
    // were whole.
    const auto decoded = QByteArray::fromBase64Encoding(match->text(1).toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (!decoded)
        throw Error(QStringLiteral("the data of the address is no base64"));
    return *decoded;
}

}

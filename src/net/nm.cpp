/*
 * Builds GET and POST requests, sends them through http::send and returns the reply's body as a
 * Json value. get and post fill in an HttpRequest; both hand it to the coroutine request, which
 * turns an unsuccessful status into an HttpError and reads the body on the pool. What comes back
 * depends on the wanted ResponseType and on the content type that the server declares. In a post
 * the content type is settled before the body, because it decides how the body is encoded.
 */
#include "net/nm.h"

#include "net/cookie_store.h"
#include "net/str_response.h"
#include "settings/trans.h"

#include <QDebug>
#include <QUuid>

namespace reader {

namespace {

const QString kForm = QStringLiteral("application/x-www-form-urlencoded");

// In the header of a part, quotes and line breaks would end the name.
QByteArray partName(QString name)
{
    return name.replace(u'"', u"%22"_qs).replace(u'\r', u"%0D"_qs).replace(u'\n', u"%0A"_qs).toUtf8();
}

// Null gives no bytes, and a text goes out as it stands, whatever the content type. An object
// becomes form fields if the type names a form; the rest is written as JSON.
QByteArray encodeBody(const Json& body, const QString& contentType)
{
    if (body.is_null())
        return {};
    if (const auto text = textOf(body))
        return text->toUtf8();
    // Only the start is compared, so that a type followed by "; charset=utf-8" counts as a form
    // too.
    if (!body.is_object() || !contentType.startsWith(kForm, Qt::CaseInsensitive))
        return toUtf8(body);
    std::vector<std::pair<QString, QString>> fields;
    for (const auto& [name, value] : body.items())
        fields.emplace_back(QString::fromStdString(name), textOf(value).value_or(toText(value)));
    return http::formEncode(fields);
}

Json bodyOf(const HttpResponse& response, NM::ResponseType type)
{
    if (type == NM::ResponseType::bytes)
        return Json::binary(std::vector<std::uint8_t>(response.body.begin(), response.body.end()));
    const QString text = NetworkUtils::parseResponseToString(response);
    const QString kind = response.header(QStringLiteral("content-type")).section(u';', 0, 0).trimmed().toLower();
    if (type == NM::ResponseType::plain || (kind != u"application/json" && kind != u"text/json" && !kind.endsWith(u"+json")))
        return Json(text);
    // An empty answer becomes a null value rather than a parse error.
    if (text.isEmpty())
        return Json();
    if (auto json = parseJson(text))
        return std::move(*json);
    throw HttpError(HttpErrorKind::unknown, QStringLiteral("the answer is no JSON"), response);
}

Task<Json> request(HttpRequest request, NM::ResponseType type)
{
    const HttpResponse response = co_await http::send(std::move(request));
    if (!response.isSuccess()) {
        const QString status = QString::number(response.status) + ' ' + response.statusMessage;
        throw HttpError(HttpErrorKind::badResponse, status.trimmed(), response);
    }
    // Finding the charset and parsing can be slow for a large body, so both run on the pool, with
    // a copy of the response.
    co_return co_await runOnPool([response, type] { return bodyOf(response, type); });
}

}

QByteArray FormData::encode(const QByteArray& boundary) const
{
    QByteArray result;
    const auto addPart = [&](const QByteArray& disposition, const QByteArray& content) {
        result += "--" + boundary + "\r\nContent-Disposition: form-data; " + disposition + "\r\n\r\n" + content + "\r\n";
    };
    for (const auto& [name, value] : fields)
        addPart("name=\"" + partName(name) + '"', value.toUtf8());
    for (const File& file : files) {
        // The disposition carries a second header line here; addPart adds the blank line that ends
        // the headers.
        addPart("name=\"" + partName(file.field) + "\"; filename=\"" + partName(file.fileName)
                + "\"\r\nContent-Type: application/octet-stream",
            file.content);
    }
    return result + "--" + boundary + "--\r\n";
}

Task<> NM::setup()
{
    qInfo().noquote() << "--> NM setup";
    co_await CookieStore::setup();
}

Task<Json> NM::get(QString url, std::function<void(qint64, qint64)> onReceiveProgress, HttpHeaders headers)
{
    HttpRequest get;
    get.url = std::move(url);
    get.headers = std::move(headers);
    get.onProgress = std::move(onReceiveProgress);
    // Lists and texts; an answer without end isn't one.
    get.maxBody = 16 << 20;
    get.totalTimeout = std::chrono::minutes(1);
    co_return co_await request(std::move(get), ResponseType::json);
}

Task<Json> NM::post(QString url, std::variant<Json, FormData> body, Options options)
{
    HttpRequest post;
    post.url = std::move(url);
    post.method = QStringLiteral("POST");
    post.headers = std::move(options.headers);
    post.cancel = options.cancel;

    QString contentType = options.contentType;
    // The option wins over a header, and the first such header over later ones.
    for (const auto& [name, value] : post.headers) {
        if (contentType.isEmpty() && name.compare(QLatin1StringView("content-type"), Qt::CaseInsensitive) == 0)
            contentType = value;
    }
    // The type is added again below; without this the server would get two Content-Type headers.
    std::erase_if(post.headers,
        [](const auto& header) { return header.first.compare(QLatin1StringView("content-type"), Qt::CaseInsensitive) == 0; });
    if (const auto* form = std::get_if<FormData>(&body)) {
        // Id128 gives 32 hexadecimal digits without braces or hyphens. A fresh boundary for each
        // form makes it all but impossible that a file contains it.
        const QByteArray boundary = "----" + QUuid::createUuid().toByteArray(QUuid::Id128);
        post.body = form->encode(boundary);
        contentType = "multipart/form-data; boundary=" + QString::fromLatin1(boundary);
    } else {
        if (contentType.isEmpty())
            contentType = QStringLiteral("application/json");
        post.body = encodeBody(std::get<Json>(body), contentType);
    }
    post.headers.emplace_back(QStringLiteral("Content-Type"), contentType);
    co_return co_await request(std::move(post), options.responseType);
}

QString NM::errorMessageOf(const HttpError& error)
{
    // Indexed by the number of the kind, so the order must be that of HttpErrorKind. A kind past
    // the end gets the fixed text below.
    static const char* const kNames[] = {"connectionTimeout", "sendTimeout", "receiveTimeout", "badCertificate", "badResponse",
        "cancel", "connectionError", "unknown", "tooLarge", "localNetwork"};
    const auto kind = size_t(error.kind);
    return kind < std::size(kNames) ? Trans::tr("dio_" + QString(kNames[kind])) : QStringLiteral("Unknown network error");
}

}

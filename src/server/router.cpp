/*
 * Finds the handler for a request and gives replies their common form: a JSON object with a code,
 * a message and, if there is any, data. Routes are tried in the order in which they were added,
 * and the first whose path and method both fit answers. The body readers throw on wrong input, and
 * the router turns that into a reply with status 500.
 */
#include "server/router.h"

#include "base/screen.h"

namespace reader {

namespace {

ServerReply replyOf(int code, const QString& message, const std::optional<Json>& data)
{
    Json body = {{"code", code}, {"message", message}};
    if (data)
        body["data"] = *data;
    ServerReply reply;
    reply.body = toUtf8(body);
    return reply;
}

}

void Router::add(const QByteArray& method, const QByteArray& path, Handler handler)
{
    // "/api/book/<bookUrl>" is kept as "/api/book/" with an argument. What follows the bracket is
    // dropped, so an argument can only come last.
    const qsizetype argument = path.indexOf('<');
    m_routes.push_back({method, path.first(argument < 0 ? path.size() : argument), argument >= 0, std::move(handler)});
}

Task<ServerReply> Router::answer(ServerRequest request) const
{
    for (const Route& route : m_routes) {
        const QByteArray rest = request.path.startsWith(route.path) ? request.path.sliced(route.path.size()) : QByteArray();
        // An argument must be one non-empty piece: "/api/book/x" fits the route above,
        // "/api/book/" and "/api/book/x/y" don't.
        const bool isMeant = route.hasArgument ? !rest.isEmpty() && !rest.contains('/') : request.path == route.path;
        if (!isMeant || request.method != route.method)
            continue;
        // A copy in this coroutine's frame, so that the handler lasts while it is awaited. The
        // name for the log is also made now, before the request is moved away.
        const Handler handler = route.handler;
        const QString operation = QString::fromLatin1(request.method + ' ' + route.path);
        try {
            co_return co_await handler(std::move(request), rest);
        } catch (...) {
            printFailure(operation, std::current_exception());
            ServerReply reply = ResponseExt::badJSON(Screen::shared().reasonOf(std::current_exception()));
            reply.status = 500;
            co_return reply;
        }
    }
    ServerReply reply;
    reply.status = 404;
    reply.contentType = "text/plain";
    co_return reply;
}

ServerReply ResponseExt::okJSON(const std::optional<Json>& data) { return replyOf(0, QStringLiteral("ok"), data); }
ServerReply ResponseExt::badJSON(const QString& message, const std::optional<Json>& data) { return replyOf(-1, message, data); }
ServerReply ResponseExt::count(qint64 count) { return okJSON(Json {{"count", count}}); }

Task<Json> ServerBody::of(ServerRequest request)
{
    const auto body = co_await runOnPool([text = request.body] { return parseJson(text); });
    if (!body || !body->is_object())
        throw Error(QStringLiteral("the body is no JSON object"));
    co_return Json(*body);
}

QStringList ServerBody::texts(const Json& body, const char* key)
{
    QStringList texts;
    const Json& list = at(body, key);
    // Null passes as an empty list, since a loop over it has no steps.
    if (!list.is_null() && !list.is_array())
        throw Error(QString::fromLatin1(key) + u" is no list"_qs);
    for (const Json& item : list) {
        const auto text = textOf(item);
        if (!text)
            throw Error(QString::fromLatin1(key) + u" holds something else than texts"_qs);
        texts.append(*text);
    }
    return texts;
}

std::optional<qint64> ServerBody::looseId(const Json& value)
{
    bool isNumber = false;
    // Takes 5 as well as "5", for clients that send ids as text.
    const qint64 id = textOf(value).value_or(toText(value)).toLongLong(&isNumber);
    return isNumber ? std::optional(id) : std::nullopt;
}

// Percent signs are resolved to bytes first, because one letter may span several: "%C3%A9" is a
// single one.
QString ServerBody::decoded(const QByteArray& argument) { return QString::fromUtf8(QByteArray::fromPercentEncoding(argument)); }

}

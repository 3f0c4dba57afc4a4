// Which function answers a request. A path is matched as it was sent, percent-encoded, so that an address can be a part of it.
//   router.add("PUT", "/api/group/<id>", &renameGroup);
#pragma once

#include "base/json.h"
#include "base/task.h"
#include "server/server_message.h"

#include <functional>
#include <vector>

namespace reader {

class Router {
public:
    // The argument is what stands in the path's place in brackets, still encoded.
    using Handler = std::function<Task<ServerReply>(ServerRequest request, QByteArray argument)>;

    void add(const QByteArray& method, const QByteArray& path, Handler handler);
    // 404 when nobody answers the path, 500 when the handler fails.
    Task<ServerReply> answer(ServerRequest request) const;

private:
    struct Route {
        QByteArray method;
        // Up to the argument.
        QByteArray path;
        bool hasArgument;
        Handler handler;
    };
    std::vector<Route> m_routes;
};

// The forms of all answers. Whether something worked stands in their "code".
namespace ResponseExt {
ServerReply okJSON(const std::optional<Json>& data = {});
ServerReply badJSON(const QString& message, const std::optional<Json>& data = {});
// {"count": …}
ServerReply count(qint64 count);
}

// What the functions behind the routes read. They throw when the request is malformed.
namespace ServerBody {

// The body, which must be an object.
Task<Json> of(ServerRequest request);
// The texts of a list; none without the key.
QStringList texts(const Json& body, const char* key);
// A number, also one in a text; none for everything else.
std::optional<qint64> looseId(const Json& value);
QString decoded(const QByteArray& argument);

}

}

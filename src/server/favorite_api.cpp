/*
 * Answers the routes for the list of sites. Reading and removing go straight to the store, while
 * adding and changing are tasks of their own that run through one wrapper, which turns their
 * outcome into a count. A count of 0 thus tells the client that nothing was stored.
 */
#include "model/json_fields.h"
#include "server/api.h"
#include "server/record_list.h"
#include "store/dbm.h"
#include "store/favorite_dbm.h"

namespace reader {

namespace {

// A site that is there already changes nothing.
Task<ServerReply> counted(Task<qint64> write)
{
    qint64 count = 0;
    // A site that is taken gives count 0. The rethrow below leaves the whole try, past the last
    // handler, and becomes a 500 in the router; other exceptions are only logged and also give 0.
    try {
        count = co_await write;
    } catch (const store::SqlError& error) {
        // A full disk, say.
        if (!error.isTaken())
            throw;
    } catch (...) {
        printFailure(QStringLiteral("storing a site"), std::current_exception());
    }
    co_return ResponseExt::count(count);
}

Task<ServerReply> listSites(ServerRequest, QByteArray) { co_return co_await replyWith(co_await Dbm::favorite().gets()); }

// The body is taken by value, since a coroutine must own what it uses after it was suspended.
Task<qint64> add(Json body)
{
    const QString url = jsonFields::text(body, "url");
    if (url.isEmpty())
        co_return 0;
    co_return co_await Dbm::favorite().add(Site::unique(jsonFields::text(body, "name"), url, jsonFields::text(body, "icon")));
}

Task<qint64> change(Json body, QString siteId)
{
    auto site = co_await Dbm::favorite().getById(siteId);
    if (!site)
        co_return 0;
    // The stored values are the fallbacks: a body with only a "name" leaves url, icon and top as
    // they were.
    site->name = jsonFields::text(body, "name", site->name);
    site->url = jsonFields::text(body, "url", site->url);
    site->icon = jsonFields::text(body, "icon", site->icon);
    site->top = jsonFields::flag(body, "top", site->top);
    co_return co_await Dbm::favorite().update(*site);
}

Task<ServerReply> addSite(ServerRequest request, QByteArray)
{
    // The body is read before the wrapper starts, so a malformed one ends as a 500 and not as
    // count 0.
    co_return co_await counted(add(co_await ServerBody::of(request)));
}

Task<ServerReply> changeSite(ServerRequest request, QByteArray siteId)
{
    co_return co_await counted(change(co_await ServerBody::of(request), QString::fromUtf8(siteId)));
}

Task<ServerReply> removeSite(ServerRequest, QByteArray siteId)
{
    co_return ResponseExt::count(co_await Dbm::favorite().remove(QString::fromUtf8(siteId)));
}

Task<ServerReply> removeSites(ServerRequest request, QByteArray)
{
    const Json body = co_await ServerBody::of(request);
    co_return ResponseExt::count(co_await Dbm::favorite().removeIds(ServerBody::texts(body, "ids")));
}

}

void FavoriteApiOnServer::addFavoriteApi(Router& router)
{
    router.add("GET", "/api/site/list", &listSites);
    router.add("POST", "/api/site", &addSite);
    router.add("PUT", "/api/site/<siteId>", &changeSite);
    router.add("DELETE", "/api/site/<siteId>", &removeSite);
    router.add("POST", "/api/site/delete", &removeSites);
}

}

/*
 * Answers the web page's requests about book sources: listing, adding, changing, removing,
 * toggling and trying them out. The handlers are coroutines that await the request's body where
 * they need it, turn JSON into fields on the pool, call the store and mostly answer with a count.
 * Adding and changing meet in save(). The two trials meet in tryOut(), whose run goes on after the
 * reply and reports through the server's log. addSourceApi() ties the handlers to methods and
 * paths.
 */
#include "base/string_ext.h"
#include "books/import/source_edits.h"
#include "rules/source_http.h"
#include "script/js_engine.h"
#include "server/api.h"
#include "server/record_list.h"
#include "server/server.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

Task<ServerReply> listSources(ServerRequest, QByteArray)
{
    auto sources = co_await Dbm::bookSource().gets();
    // Thousands: whoever drops them last takes a while.
    co_return co_await replyWith(std::move(sources));
}

// For all scripts together that stand in place of a source's JSON.
constexpr std::chrono::seconds kScriptTime(5);

// None without an address, as it is stored, and when something in it is of a wrong kind: what follows it would be missing.
// On the pool, since rules from elsewhere may be scripts in place of JSON.
Deferred<std::optional<BookSourceFields>> sourceOf(Json json)
{
    // The lambda owns the JSON, so the work on the other thread doesn't depend on the caller's
    // frame.
    return runOnPool([json = std::move(json)]() -> std::optional<BookSourceFields> {
        const JsLiteralLimit scripts(kScriptTime);
        std::optional<QString> stoppedAt;
        const auto source = BookSourceFields::fromJson(json, &stoppedAt);
        const bool isNamed = !StringExt::uriRemoveTrailingSlash(source.bookSourceUrl).isEmpty();
        // One field of a wrong kind refuses the whole source, even with a good address: in
        // changeSource() a half-read one would replace rules that are stored.
        return stoppedAt || !isNamed ? std::nullopt : std::optional(source);
    });
}

Task<ServerReply> save(BookSourceFields source, std::optional<BookSourceFields> before)
{
    // An address that is taken is the one failure answered here, with a text for the user and a
    // count of 0. Other exceptions pass on to whoever awaits the handler.
    try {
        co_await SourceEdits::save(source, before);
    } catch (const SourceEdits::TakenError&) {
        co_return ResponseExt::badJSON(Trans::tr("source_editor_other_urlDuplicated"), Json {{"count", 0}});
    }
    co_return ResponseExt::count(1);
}

Task<ServerReply> addSource(ServerRequest request, QByteArray)
{
    const Json body = co_await ServerBody::of(request);
    const auto source = co_await sourceOf(body);
    if (!source)
        co_return ResponseExt::count(0);
    co_return co_await save(*source, std::nullopt);
}

Task<ServerReply> changeSource(ServerRequest request, QByteArray sourceUrl)
{
    const Json body = co_await ServerBody::of(request);
    // Looked up by the address in the path, while the body may carry a new one. save() gets both,
    // the stored source as the state before.
    const BookSourcePtr stored = co_await Dbm::bookSource().get(ServerBody::decoded(sourceUrl));
    if (!stored)
        co_return ResponseExt::count(0);
    // What the body leaves out stays, whole groups of rules too.
    Json changed = stored->toJson();
    // The merge goes one level deep: {"a": {"x": 1}} over {"a": {"x": 0, "y": 2}, "b": 3} gives
    // {"a": {"x": 1}, "b": 3}. A group that is sent has to be sent complete.
    changed.update(body);
    const auto source = co_await sourceOf(changed);
    if (!source)
        co_return ResponseExt::count(0);
    co_return co_await save(*source, *stored);
}

Task<ServerReply> removeSource(ServerRequest, QByteArray sourceUrl)
{
    co_return ResponseExt::count(co_await Dbm::bookSource().remove(ServerBody::decoded(sourceUrl)));
}

Task<ServerReply> removeSources(ServerRequest request, QByteArray)
{
    const Json body = co_await ServerBody::of(request);
    co_return ResponseExt::count(co_await Dbm::bookSource().removeIds(ServerBody::texts(body, "ids")));
}

Task<ServerReply> toggleSources(ServerRequest request, QByteArray)
{
    const Json body = co_await ServerBody::of(request);
    // Only a JSON true enables; the text "true" or the number 1 switches the sources off.
    const bool enable = at(body, "enable") == true;
    co_return ResponseExt::count(co_await Dbm::bookSource().toggleMulti(ServerBody::texts(body, "ids"), enable));
}

// Waits for a trial to end. An exception stops here and goes to the log, since the request is
// answered by then; the closing line is sent after a failure too.
Task<> follow(Task<bool> run)
{
    try {
        co_await run;
    } catch (...) {
        Server::shared().logger()->log(AnaLogLevel::SEVERE, currentErrorText());
    }
    Server::shared().sendLog(QStringLiteral("[END]调试结束!"));
}

Task<ServerReply> tryOut(ServerRequest request, Task<bool> (*run)(BookSourcePtr source, const Json& body))
{
    const Json body = co_await ServerBody::of(request);
    // The source comes from the body and not from the store, so it can be tried before it is
    // saved. Unlike sourceOf(), this asks for no stopping point and refuses only an empty address.
    const auto fields = co_await runOnPool([json = at(body, "source")] {
        const JsLiteralLimit scripts(kScriptTime);
        return BookSourceFields::fromJson(json);
    });
    if (fields.bookSourceUrl.isEmpty())
        co_return ResponseExt::badJSON(QStringLiteral("无效的参数"), body);
    // Not awaited, so the reply goes out at once. The functions given as run read the body during
    // the call; a coroutine in their place would keep a reference to a body that dies with this
    // frame.
    start(follow(run(std::make_shared<BookSource>(fields), body)), QStringLiteral("trying a source for the page"));
    co_return ResponseExt::okJSON();
}

Task<ServerReply> inspect(ServerRequest request, QByteArray)
{
    return tryOut(std::move(request), [](BookSourcePtr source, const Json& body) {
        // A body without a text as keyword is tried with a default one.
        return SourceHttp::debugSource(source, textOf(at(body, "keyword")).value_or(u"都市"_qs), Server::shared().logger());
    });
}

Task<ServerReply> inspectDiscovery(ServerRequest request, QByteArray)
{
    return tryOut(std::move(request),
        [](BookSourcePtr source, const Json&) { return SourceHttp::debugDiscovery(source, Server::shared().logger()); });
}

Task<ServerReply> isInspecting(ServerRequest, QByteArray) { co_return ResponseExt::okJSON(Json {{"data", false}}); }

}

// What stands for <sourceUrl> reaches the handler as its second argument and goes through
// ServerBody::decoded() there.
void SourceApiOnServer::addSourceApi(Router& router)
{
    router.add("GET", "/api/source/list", &listSources);
    router.add("GET", "/api/source/inspecting", &isInspecting);
    router.add("POST", "/api/source", &addSource);
    router.add("PUT", "/api/source/<sourceUrl>", &changeSource);
    router.add("DELETE", "/api/source/<sourceUrl>", &removeSource);
    router.add("POST", "/api/source/delete", &removeSources);
    router.add("POST", "/api/source/toggle", &toggleSources);
    router.add("POST", "/api/source/inspect", &inspect);
    router.add("POST", "/api/source/discovery", &inspectDiscovery);
}

}

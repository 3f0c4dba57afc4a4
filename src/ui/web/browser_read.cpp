// Reads pages whose text only a script writes.
#include "base/executors.h"
#include "net/cookie_store.h"
#include "net/hosts.h"
#include "net/own_ports.h"
#include "rules/source_hosts.h"
#include "script/js_engine.h"
#include "ui/web/browser.h"

#include <QElapsedTimer>

namespace reader {

using namespace std::chrono_literals;

namespace {

const QString userAgent = QStringLiteral("Mozilla/5.0 (iPhone; CPU iPhone OS 16_6 like Mac OS X) AppleWebKit/605.1.15 (KHTML, "
                                         "like Gecko) Version/16.6 Mobile/15E148 Safari/604.1 Edg/135.0.0.0");

// A page keeps its process busy for as long as it likes.
Task<QVariant> ask(HiddenPage& page, std::chrono::milliseconds patience)
{
    // The callback keeps its own copy, so an answer that comes after the timeout still has
    // something to resolve.
    const Deferred<QVariant> told;
    page.run(Browser::storyCall, [told](const QVariant& value) { told.resolve(value); });
    const auto wait = [](Deferred<QVariant> told) -> Task<QVariant> { co_return co_await told; };
    try {
        co_return co_await withTimeout(wait(told), patience);
    } catch (const TimeoutError&) {
        // An empty value isn't a string, so storyOf gives nothing and the loop in readPage looks
        // again, as it does for a page that isn't ready.
        co_return QVariant();
    }
}

Task<Story> readPage(QString url, std::function<bool(const Story&)> enough, SourceCookies cookies)
{
    constexpr auto longestLoad = 30s;
    constexpr auto longestAfterLoad = 5s;
    BrowserEngine* engine = co_await Browser::engine();
    if (!engine)
        co_return Story();
    // Where a name leads only the engine knows: no other computer's server on such a port is asked either.
    const auto mayLoad = [own = QUrl(url).host()](const QUrl& address) {
        const QString host = address.host();
        // The page's own host passes even when it is local. Another local host needs mayShow,
        // asked with port 80 where the address names none.
        const bool isClosed = host != own && hosts::isLocalHost(host) && !SourceHosts::mayShow({host, address.port(80), host});
        return !ownPorts::has(address.port()) && !isClosed;
    };
    HiddenLoad load {QUrl(url), {}, userAgent, JsEngine::storyJS(), mayLoad};
    // The engine has other addresses, some of which end the program.
    const bool isWeb = load.url.scheme() == u"http" || load.url.scheme() == u"https";
    // The first address is its own host, so here only the rule on ports can refuse it.
    if (!isWeb || !mayLoad(load.url))
        co_return Story();
    for (const auto& [name, value] : CookieStore::cookiesFor(url, cookies))
        load.cookies.append(QNetworkCookie(name.toUtf8(), value.toUtf8()));
    const std::unique_ptr<HiddenPage> page = engine->load(load);

    Story story;
    // When the page was last seen incomplete. If that was at 2 s, the loop ends at the first look
    // after 7 s; if it was never seen so, after 5 s.
    std::chrono::milliseconds complete = 0ms;
    QElapsedTimer time;
    time.start();
    // Read from the clock, since one question alone can take 5 s. The limit is tested between
    // rounds only, so a round begun at 29 s still runs to its end.
    for (auto now = 0ms; now < longestLoad && !page->hasFailed(); now = std::chrono::milliseconds(time.elapsed())) {
        if (page->hasCome()) {
            const QVariant told = co_await ask(*page, longestAfterLoad);
            if (auto read = co_await Browser::storyOf(told)) {
                // A later reading replaces the earlier one, and an unreadable one leaves it. The
                // last stays the result even if enough never accepts it.
                story = std::move(*read);
                if (enough(story))
                    break;
            }
        }
        if (!page->isComplete())
            complete = now;
        else if (now - complete > longestAfterLoad)
            break;
        co_await sleepFor(200ms);
    }
    // A failure discards what was read before it, too.
    co_return page->hasFailed() ? Story() : story;
}

}

const QString Browser::storyCall = QStringLiteral(R"(
(() => {
    // Half a text would pass for the whole one.
    if (document.URL === "about:blank" || document.readyState === "loading")
        return null;
    const story = parseStory(document, document.URL);
    const text = typeof story === "string" ? story : JSON.stringify(story);
    return text && text.length < 8e6 ? text : null;
})())");

Task<std::optional<Story>> Browser::storyOf(QVariant told)
{
    if (told.typeId() != QMetaType::QString)
        co_return std::nullopt;
    // Parsing millions of characters would hold up the calling thread. JSON that isn't an object
    // counts as no story.
    const auto parsed = runOnPool([text = told.toString().toUtf8()]() -> std::optional<Story> {
        const auto json = parseJson(text);
        return json && json->is_object() ? std::optional(Story::fromJson(*json)) : std::nullopt;
    });
    try {
        co_return co_await parsed;
    } catch (...) {
        qWarning().noquote() << "--> unreadable story:" << currentErrorText();
    }
    co_return std::nullopt;
}

Task<Story> Browser::read(QString url, std::function<bool(const Story&)> enough, SourceCookies cookies)
{
    // Each page takes a process with it.
    static SerialExecutor executor;
    // Held in this frame until readPage has ended and its page is destroyed, which is why the call
    // below is awaited here.
    const std::shared_ptr<void> turn = co_await executor.turn();
    co_return co_await readPage(url, std::move(enough), std::move(cookies));
}

}

#include "books/readability.h"

#include "base/executors.h"
#include "base/html.h"
#include "base/html_depth.h"
#include "base/regex.h"
#include "base/uri.h"
#include "books/book_services.h"
#include "books/head_links.h"
#include "books/refused_text.h"
#include "model/ana_cache.h"
#include "model/base_source.h"
#include "net/hosts.h"
#include "net/str_response.h"
#include "net/wire_url.h"
#include "rules/source_pool.h"
#include "script/js_engine.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

// Nobody writes a chapter of this size, but some links lead to films.
constexpr qint64 kLargestPage = 20 << 20;
constexpr qsizetype kMostChapters = 30'000;
constexpr qsizetype kLongestTitle = 300;
constexpr qsizetype kLongestText = 5'000'000;
// A page with a whole novel takes some three seconds, and several times as long on a slow computer.
constexpr auto kParseTime = 20s;

// Pages and their sheets are read one after another, on the pool, in an engine of their own.
SerialExecutor& turns()
{
    static SerialExecutor turns;
    return turns;
}

JsEngine& storyEngine()
{
    // Never destroyed: a script may still run when the program ends.
    static const auto& engine = *new std::shared_ptr(JsEngine::withPresets(
        {.memory = 512u << 20, .time = kParseTime, .countsWork = true}, {.withChardet = true, .withHappy = true}));
    return *engine;
}

// `sheets` are the rules of those to which the page links.
Task<Story> parse(HttpResponse response, QString sheets)
{
    const auto turn = co_await turns().turn();
    const auto job = [response = std::move(response), sheets]() mutable {
        JsEngine& engine = storyEngine();
        const Json html = NetworkUtils::parseResponseToString(response);
        if (isHtmlDeeperThan(html.get_ref<const std::string&>(), kHtmlMaxDepth))
            return Story();
        const Json result = engine.eval(QStringLiteral("parseStoryWithHtml(html, address, sheets)"),
            {{"html", html}, {"address", Json(response.finalUrl)}, {"sheets", Json(sheets)}});
        if (const QString error = engine.lastError(); !error.isEmpty())
            qWarning().noquote() << "reading" << response.finalUrl + ':' << error.left(kLongestTitle);
        try {
            const auto story = result.is_string() ? parseJson(textOf(result).value_or(QString())) : result;
            return story && story->is_object() ? Readability::limited(Story::fromJson(*story)) : Story();
        } catch (const Error&) {
            return Story();
        }
    };
    co_return co_await runOnPool(job, &sourcePool());
}

bool isText(const HttpResponse& response)
{
    const QString type = response.header(QStringLiteral("Content-Type")).toLower();
    return type.isEmpty() || type.startsWith(u"text/") || type.contains(u"xml") || type.contains(u"json");
}

QString visitKey(const QString& site) { return u"__visitedAs_"_qs + site; }

// A page may link to any site: there it gets nothing that the user has signed in to.
SourceCookies cookiesAt(const QString& base)
{
    const QString site = hosts::registeredDomain(hosts::hostOf(base));
    return {base, site.isEmpty() ? QSet<QString>() : QSet {site}};
}

// Some sites give a chapter only to those who come from its book. Other sites learn no more than the host, as from a browser, and
// who isn't asked over a secure connection learns nothing of one that is.
QString refererFor(const QString& url, const QString& base)
{
    const QUrl from = QUrl::fromEncoded(wireUrl(base)), to = QUrl::fromEncoded(wireUrl(url));
    const bool isWeb = from.scheme() == u"http" || from.scheme() == u"https";
    if (!isWeb || from.host().isEmpty() || (from.scheme() == u"https" && to.scheme() != u"https"))
        return {};
    const auto hidden = QUrl::RemoveFragment | QUrl::RemoveUserInfo;
    const bool isOwn = from.host() == to.host() && from.port() == to.port();
    return QString::fromLatin1(from.toEncoded(isOwn ? hidden : hidden | QUrl::RemovePath | QUrl::RemoveQuery))
        + (isOwn ? u""_qs : u"/"_qs);
}

Task<HttpResponse> fetch(QString url, QString base, CancelToken cancel)
{
    HttpHeaders headers {{QStringLiteral("User-Agent"), Readability::visitorAt(url).value_or(BaseSource::defaultUserAgent())}};
    if (const QString referer = refererFor(url, base); !referer.isEmpty())
        headers.emplace_back(QStringLiteral("Referer"), referer);
    HttpRequest request {.url = url,
        .headers = std::move(headers),
        .totalTimeout = 60s,
        // The user may read a site of the own network; other sites' links don't lead there.
        .mayBeLocal = [own = hosts::hostOf(base)](const QString& host) { return host == own; },
        .useCookies = true,
        .sourceCookies = cookiesAt(base),
        .maxBody = kLargestPage,
        .cancel = cancel};
    const HttpResponse response = co_await http::send(std::move(request));
    if (!response.isSuccess()) {
        const QString status = QString::number(response.status) + ' ' + response.statusMessage;
        throw HttpError(HttpErrorKind::badResponse, status.trimmed(), response);
    }
    co_return response;
}

// The page's linked style sheets.
QStringList sheetsIn(const HttpResponse& page)
{
    constexpr qsizetype kHead = 100'000, kMostSheets = 5;
    static const Regex sheet(u"\\brel\\s*=\\s*[\"']?stylesheet\\b"_qs, Regex::IgnoreCase);
    return headLinks(QString::fromLatin1(page.body.left(kHead)), page.finalUrl, sheet).mid(0, kMostSheets);
}

// What the sheets hide, by their addresses.
QHash<QString, Deferred<QString>>& knownSheets()
{
    static QHash<QString, Deferred<QString>> sheets;
    return sheets;
}

// Gives nothing when the sheet doesn't come: the next page asks for it again.
Task<QString> readSheet(QString url, QString base)
{
    try {
        const HttpResponse response = co_await fetch(url, base, {});
        const auto turn = co_await turns().turn();
        const auto job = [css = QString::fromUtf8(response.body)] {
            return textOf(storyEngine().eval(QStringLiteral("hidingRules(css)"), {{"css", Json(css)}})).value_or(QString());
        };
        co_return co_await runOnPool(job, &sourcePool());
    } catch (...) {
        qInfo().noquote() << "reading the style sheet" << url + ':' << currentErrorText();
        knownSheets().remove(url);
    }
    co_return QString();
}

// Sites put adverts into each chapter that these hide. Each is read once, and not waited for long.
Task<QString> hiddenBySheets(HttpResponse page, QString base)
{
    constexpr auto patience = 3s;
    // Some sites name their style sheets anew on each page.
    constexpr qsizetype kMostOfBook = 10;
    static QHash<QString, qsizetype> counts;
    if (!isText(page))
        co_return QString();
    const QStringList urls = co_await runOnPool([page] { return sheetsIn(page); });
    QList<Deferred<QString>> sheets;
    auto& known = knownSheets();
    for (const QString& url : urls) {
        if (!known.contains(url) && ++counts[base] <= kMostOfBook)
            known.insert(url, share(readSheet(url, base)));
        if (const auto sheet = known.constFind(url); sheet != known.cend())
            sheets += *sheet;
    }
    const auto all = [](QList<Deferred<QString>> sheets) -> Task<QString> {
        QString rules;
        for (const Deferred<QString>& sheet : sheets)
            rules += co_await sheet + u'\n';
        co_return rules;
    };
    try {
        co_return co_await withTimeout(all(sheets), patience);
    } catch (const TimeoutError&) {
        // The next page may have them.
    }
    co_return QString();
}

QStringList candidates(const QString& link, const QString& base)
{
    const Uri page = UriExt::parseX(base);
    const Uri target = UriExt::parseX(link);
    QStringList found {page.resolve(target).toString()};
    if (const QString origin = page.origin(); !origin.isEmpty())
        found += UriExt::parseX(origin + u'/').resolve(target).toString();
    found.removeDuplicates();
    found.removeIf([](const QString& url) { return UriExt::parseX(url).origin().isEmpty(); });
    return found;
}

}

void Readability::noteVisit(const QString& site, const QString& userAgent)
{
    if (AnaCache::instance().get(visitKey(site)) != userAgent)
        AnaCache::instance().set(visitKey(site), userAgent);
}

std::optional<QString> Readability::visitorAt(const QString& url)
{
    return AnaCache::instance().get(visitKey(hosts::registeredDomain(hosts::hostOf(url))));
}

bool Readability::isGone(const HttpError& error) { return error.response.status == 404 || error.response.status == 410; }
bool Readability::hasText(const Story& story) { return !story.textContent.isEmpty() && !RefusedText::isAll(story.textContent); }
bool Readability::hasChapters(const Story& story) { return story.isToc && !story.chapters.isEmpty(); }

bool Readability::hasAllChapters(const Story& story)
{
    constexpr qsizetype kMostNewest = 30;
    const auto isLink = [](const std::optional<StoryNode>& node) { return node && !node->href.isEmpty(); };
    const bool hasMore = isLink(story.prevPage) || isLink(story.nextPage) || isLink(story.moreToc) || !story.maybePages.isEmpty();
    if (!hasChapters(story) || hasMore || story.chapters.size() > kMostNewest)
        return hasChapters(story);
    const auto isNumbered = [](const StoryNode& chapter) { return chapter.ref >= 0; };
    const auto isFirst = [](const StoryNode& chapter) { return chapter.ref == 0 || chapter.ref == 1; };
    return std::ranges::any_of(story.chapters, isFirst) || std::ranges::none_of(story.chapters, isNumbered);
}

Task<Story> Readability::parseAnswer(QString url, QString base, CancelToken cancel)
{
    const HttpResponse response = co_await fetch(url, base, cancel);
    if (!isText(response))
        co_return Story();
    const QString sheets = co_await hiddenBySheets(response, base);
    co_return co_await parse(response, sheets);
}

Task<Story> Readability::parseStory(QString link, QString base, Enough enough, CancelToken cancel)
{
    std::exception_ptr failure;
    for (const QString& url : candidates(link, base)) {
        const QString start = base.isEmpty() ? url : base;
        Story story;
        std::exception_ptr refusal;
        try {
            const HttpResponse response = co_await fetch(url, start, cancel);
            if (!isText(response))
                co_return Story();
            const QString sheets = co_await hiddenBySheets(response, start);
            story = co_await parse(response, sheets);
        } catch (const HttpError& error) {
            refusal = std::current_exception();
            failure = failure ? failure : refusal;
            // Some sites let in browsers only. What no server answers, a browser doesn't get either.
            if (error.kind != HttpErrorKind::badResponse || isGone(error))
                continue;
        }
        cancel.throwIfCancelled();
        if (!refusal && enough(story))
            co_return story;
        const Story shown = limited(co_await BookServices::readInBrowser(url, enough, cookiesAt(start)));
        cancel.throwIfCancelled();
        const bool isBetter = story.href.isEmpty() || enough(shown) || shown.chapters.size() > story.chapters.size();
        if (!shown.href.isEmpty() && isBetter)
            co_return shown;
        if (!refusal)
            co_return story;
    }
    if (failure)
        std::rethrow_exception(failure);
    throw Error(u"no address of a page: "_qs + link.left(kLongestTitle));
}

Story Readability::limited(Story story)
{
    const auto limit = [](StoryNode& node) { node.title.truncate(kLongestTitle); };
    const auto limitAll = [&](QList<StoryNode>& nodes) {
        nodes.resize(std::min(nodes.size(), kMostChapters));
        std::ranges::for_each(nodes, limit);
    };
    story.title.truncate(kLongestTitle);
    story.textContent.truncate(kLongestText);
    limitAll(story.chapters);
    limitAll(story.maybePages);
    return story;
}

}

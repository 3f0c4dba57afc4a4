/*
 * Builds the request headers for a book's media. MediaHeaders::of gets the source's own headers,
 * running a script if they are written as one, and the constructor keeps them without those for
 * page requests, beside a Referer made from the page. Later calls merge both with the headers an
 * address names, and SourceHosts takes part before or after that merge.
 */
#include "rules/media_headers.h"

#include "base/network_utils.h"
#include "base/regex.h"
#include "net/wire_url.h"
#include "rules/source_analysis.h"
#include "rules/source_http.h"

namespace reader {

namespace {

// The page as a browser names it: without options for the request, logins and places within the page.
QString refererOf(const QString& page)
{
    static const Regex options(u"\\s*,\\s*\\{[^]*$"_qs);
    // The match stops at the first slash, question mark or hash, so an "@" further on isn't taken
    // for a login.
    static const Regex login(u"^(https?://)[^/?#]*@"_qs, Regex::IgnoreCase);
    const QString address = options.replace(page, QString());
    if (!NetworkUtils::getBaseUrl(address))
        return {};
    return QString::fromLatin1(wireUrl(login.replace(address, [](const Regex::Match& match) { return match.text(1); })));
}

bool isSecure(const QString& url) { return url.startsWith(u"https:", Qt::CaseInsensitive); }

bool hasHeader(const TextMap& headers, const QString& name)
{
    return std::ranges::any_of(
        headers, [&](const auto& header) { return header.first.trimmed().compare(name.trimmed(), Qt::CaseInsensitive) == 0; });
}

// What means only the request for a page: pictures often lie on another host. Some sources name a proxy, too, which is no header.
bool isOfPage(const QString& name)
{
    static const QStringList names {
        u"host"_qs, u"accept"_qs, u"accept-encoding"_qs, u"content-type"_qs, u"content-length"_qs, u"proxy"_qs};
    return names.contains(name.trimmed().toLower());
}

bool isScript(const QString& header) { return header.startsWith(u'@') || header.startsWith(u'<'); }

Task<TextMap> fromScript(BookSourcePtr original)
{
    // The engine goes with the copy.
    const auto source = RecordScratch::copyOf<BookSourceFields>(*original);
    co_await SourceHttp::initJsEngine(source);
    const auto analysis = std::make_shared<SourceAnalysis>(source, nullptr, std::nullopt);
    analysis->begin(QStringLiteral("请求头"), source->bookSourceUrl);
    co_return co_await SourceAnalysis::evaluate(analysis, [](AnalyzeRule& rule) { return rule.source()->getHeaderMap(); });
}

// A shelf asks for many covers of one source at once.
Task<TextMap> headersOf(BookSourcePtr source)
{
    if (!isScript(source->header.trimmed()))
        co_return source->getHeaderMap();
    // No lock guards this map, so all calls must come from one thread.
    static QHash<QString, Deferred<TextMap>> running;
    // With the header text in the key, a source whose script was edited meanwhile doesn't get the
    // old script's result.
    const QString key = source->bookSourceUrl + u'\n' + source->header;
    if (const auto known = running.constFind(key); known != running.cend()) {
        // The copy is needed because the entry may be removed during the wait, which would leave
        // the iterator dangling.
        const Deferred<TextMap> same = *known;
        co_return co_await same;
    }
    const Deferred<TextMap> headers = share(fromScript(source));
    if (!headers.isDone())
        running.insert(key, headers);
    // This runs after a failure too, so the next call starts the script afresh.
    const auto forget = qScopeGuard([key] { running.remove(key); });
    co_return co_await headers;
}

}

Task<MediaHeaders> MediaHeaders::of(BookSourcePtr source, QString page)
{
    if (!source)
        co_return MediaHeaders(SourceHosts(), {}, page);
    TextMap headers;
    try {
        headers = co_await headersOf(source);
    } catch (...) {
        // Most sites don't look at the headers.
        printFailure("the headers of " + source->bookSourceName, std::current_exception());
    }
    co_return MediaHeaders(SourceHosts(source.get()), headers, page);
}

MediaHeaders::MediaHeaders(SourceHosts hosts, const TextMap& headers, const QString& page)
    : m_hosts(std::move(hosts))
    , m_page(refererOf(page))
{
    for (const auto& [name, value] : headers) {
        if (!isOfPage(name))
            m_headers[name] = value;
    }
}

TextMap MediaHeaders::withOwn(const QString& url, const TextMap& headers, const TextMap& own) const
{
    TextMap all;
    for (const auto& [name, value] : headers) {
        // Compared without case and blanks, so that "referer" in one map and "Referer" in the
        // other don't both stay.
        if (!hasHeader(own, name))
            all[name] = value;
    }
    for (const auto& [name, value] : own)
        all[name] = value;
    const QString referer = QStringLiteral("Referer");
    // A Referer given by the source or the address wins. An https page isn't named to an http
    // address, but an http page is named to both kinds.
    if (!m_page.isEmpty() && !hasHeader(all, referer) && (isSecure(url) || !isSecure(m_page)))
        all[referer] = m_page;
    return all;
}

TextMap MediaHeaders::headersFor(const QString& url, const TextMap& own) const
{
    return m_hosts.headersFor(url, withOwn(url, m_headers, own));
}

TextMap MediaHeaders::withoutLogins(const QString& url, const TextMap& own) const
{
    // Here the merge comes last: `own` doesn't pass through SourceHosts, unlike in headersFor.
    return withOwn(url, SourceHosts().headersFor(url, m_headers), own);
}

}

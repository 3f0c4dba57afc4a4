#include "rules/source_hosts.h"

#include "model/ana_cache.h"
#include "net/cookie_jar.h"
#include "net/cookie_store.h"
#include "net/hosts.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"

#include <QUrl>

namespace reader {

namespace {

void addTexts(const Json& json, QString& all)
{
    if (json.is_string())
        all += textOf(json).value_or(QString()) + '\n';
    for (const Json& item : json.is_structured() ? json : Json::array())
        addTexts(item, all);
}

bool isPartOfName(QChar c) { return c.isLetterOrNumber() || c == u'-'; }

// Not as a part of another name: "site.com" is neither in "mysite.com" nor in "site.com.cn".
bool contains(const QString& text, const QString& name, bool orBelow)
{
    // Rules are full of words such as "home" or "server", which may be names in the local network.
    const bool isWord = !name.contains(u'.') && !name.contains(u':') && name != u"localhost";
    for (qsizetype at = 0; (at = text.indexOf(name, at, Qt::CaseInsensitive)) >= 0; ++at) {
        const QStringView before = QStringView(text).first(at), after = QStringView(text).sliced(at + name.size());
        const bool begins = before.isEmpty() || !(isPartOfName(before.back()) || (before.back() == u'.' && !orBelow));
        const bool ends
            = after.isEmpty() || !(isPartOfName(after[0]) || (after[0] == u'.' && after.size() > 1 && isPartOfName(after[1])));
        if (begins && ends && (!isWord || before.endsWith(u"//")))
            return true;
    }
    return false;
}

// Both as people write it and as it travels.
bool isNamed(const QString& text, const QString& name, bool orBelow)
{
    const QString readable = QUrl::fromAce(name.toLatin1(), QUrl::IgnoreIDNWhitelist);
    return !name.isEmpty() && (contains(text, name, orBelow) || (readable != name && contains(text, readable, orBelow)));
}

QString siteOf(const QString& url) { return hosts::registeredDomain(hosts::hostOf(url)); }

// The sites where the user has signed in for a source, with blanks between them.
QString loginKey(const QString& source) { return u"__loginSites_"_qs + source; }

QStringList loginSites(const QString& source)
{
    return AnaCache::instance().get(loginKey(source)).value_or(QString()).split(u' ', Qt::SkipEmptyParts);
}

}

SourceHosts::SourceHosts(const BaseSource* source)
{
    if (!source)
        return;
    addTexts(source->toJson(), m_text);
    m_cookies.source = source->key();
    const QStringList sites = loginSites(source->key());
    m_cookies.sharedSites = QSet<QString>(sites.begin(), sites.end());
    // Some sources have a name in place of an address.
    if (const QString own = siteOf(source->key()); !own.isEmpty())
        m_cookies.sharedSites += own;
}

void SourceHosts::noteLogin(const QString& source, const QString& page)
{
    constexpr qsizetype kMostSites = 10;
    QStringList sites = loginSites(source);
    const QString site = siteOf(page);
    if (site.isEmpty() || sites.contains(site))
        return;
    sites.prepend(site);
    AnaCache::instance().set(loginKey(source), sites.mid(0, kMostSites).join(u' '));
}

Task<> SourceHosts::keepFormerLogins()
{
    const QString done = QStringLiteral("__loginSites");
    if (AnaCache::instance().get(done))
        co_return;
    TextMap pages;
    for (const SourceFace& source : co_await Dbm::bookSource().getFaces())
        pages[source.url] = source.loginUrl;
    for (const RssSourcePtr& feed : co_await Dbm::rssSource().gets())
        pages[feed->sourceUrl] = feed->loginUrl;
    const auto jar = CookieStore::cookieJar();
    for (const auto& [source, page] : pages) {
        const QString site = siteOf(page);
        if (jar && !site.isEmpty() && site != siteOf(source) && !jar->cookiesOfSite(site).isEmpty())
            noteLogin(source, page);
    }
    AnaCache::instance().set(done, QStringLiteral("1"));
}

bool SourceHosts::getsLogin(const QString& host) const
{
    const QString domain = hosts::registeredDomain(host);
    // What lies below "com.cn" belongs to others.
    return isNamed(m_text, domain, hosts::registeredDomain("x." + domain) == domain);
}

TextMap SourceHosts::headersFor(const QString& url, const TextMap& headers) const
{
    if (getsLogin(hosts::hostOf(url)))
        return headers;
    TextMap rest;
    for (const auto& [name, value] : headers) {
        // They travel without the blanks around them.
        const QString sent = name.trimmed().toLower();
        if (sent != u"authorization" && sent != u"cookie")
            rest[name] = value;
    }
    return rest;
}

bool SourceHosts::names(const QString& host) const { return isNamed(m_text, host, false); }

}

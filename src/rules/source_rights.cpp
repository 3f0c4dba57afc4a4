#include "rules/source_rights.h"

#include "base/regex.h"
#include "model/ana_cache.h"
#include "net/cookie_store.h"
#include "net/hosts.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"

#include <QCryptographicHash>
#include <QUuid>

namespace reader {

namespace {

QString keyOf(const QString& id) { return u"__sourceRights_"_qs + id; }

QStringList textsAt(const Json& json, const char* key)
{
    QStringList texts;
    for (const Json& text : at(json, key).is_array() ? at(json, key) : Json::array())
        texts += textOf(text).value_or(QString());
    return texts;
}

// Only says that no machine asks. Sites don't let the user prove it again while the browser has one.
bool isClearance(const QByteArray& name)
{
    static const Regex names(u"^(cf_clearance|__cf_bm|__jsl.*|acw_sc__v\\d+)$"_qs);
    return names.hasMatch(QString::fromUtf8(name));
}

Json toJson(const QStringList& texts)
{
    Json list = Json::array();
    for (const QString& text : texts)
        list.push_back(text);
    return list;
}

}

QString SourceRights::idOf(Json source)
{
    for (const char* key : {"weight", "respondTime", "enabled", "enabledExplore", "customOrder", "lastUpdateTime", "singleUrl",
             "bookSourceName", "bookSourceGroup", "bookSourceComment", "sourceName", "sourceGroup", "sourceComment"})
        source.erase(key);
    // Reading an audio book sets it.
    if (const auto info = source.find("ruleBookInfo"); info != source.end() && info->is_object())
        info->erase("ttsDice");
    return QString::fromLatin1(QCryptographicHash::hash(toText(source).toUtf8(), QCryptographicHash::Sha256).toHex());
}

SourceRights::SourceRights(QString id) : id(std::move(id))
{
    const QString text = AnaCache::instance().get(keyOf(this->id)).value_or(QString());
    const Json rights = text.isEmpty() ? Json() : parseJson(text).value_or(Json());
    cookies = textOf(at(rights, "cookies")).value_or(this->id);
    sites = textsAt(rights, "sites");
    servers = textsAt(rights, "servers");
}

void SourceRights::store() const
{
    const Json rights {{"cookies", cookies}, {"sites", toJson(sites)}, {"servers", toJson(servers)}};
    AnaCache::instance().set(keyOf(id), toText(rights));
}

void SourceRights::signIn(const BaseSource& source, const QString& page)
{
    constexpr qsizetype kMostSites = 10;
    SourceRights rights(idOf(source.toJson()));
    const QString site = hosts::registeredDomain(hosts::hostOf(page));
    if (site.isEmpty() || rights.sites.contains(site))
        return;
    rights.sites.prepend(site);
    rights.sites = rights.sites.mid(0, kMostSites);
    rights.store();
}

void SourceRights::addCookies(
    const QString& id, const QString& address, QList<QNetworkCookie> cookies, const QSet<QByteArray>& before)
{
    const SourceRights rights(id);
    const auto own = CookieStore::cookiesFor(address, SourceCookies {rights.cookies, {}});
    const auto isOpen = [&](const QNetworkCookie& cookie) {
        const QByteArray start = cookie.name() + '=';
        if (isClearance(cookie.name()) || std::ranges::none_of(before, [&](const auto& old) { return old.startsWith(start); }))
            return true;
        // Many sites renew a login with each page. Of what was there only that is renewed here which the source has, too.
        return std::ranges::any_of(own,
            [&](const auto& had) { return had.first.toUtf8() == cookie.name() && before.contains(start + had.second.toUtf8()); });
    };
    cookies.removeIf([&](const QNetworkCookie& cookie) { return !isOpen(cookie); });
    if (!cookies.isEmpty())
        CookieStore::addCookies(address, cookies, rights.cookies);
}

void SourceRights::carryOver(const Json& before, const Json& source)
{
    SourceRights rights(idOf(before));
    SourceRights carried(idOf(source));
    if (carried.id == rights.id)
        return;
    carried.cookies = rights.cookies;
    carried.sites = rights.sites;
    carried.servers = rights.servers;
    carried.store();
    // Whoever brings the old rules again begins anew.
    rights.cookies = QUuid::createUuid().toString();
    rights.sites.clear();
    rights.servers.clear();
    rights.store();
}

Task<> SourceRights::keepFormer()
{
    const QString done = QStringLiteral("__sourceRights");
    if (AnaCache::instance().get(done))
        co_return;
    const auto formerKey = [](const QString& source) { return u"__loginSites_"_qs + source; };
    const auto keep = [&](const QString& source, const Json& json) {
        SourceRights rights(idOf(json));
        rights.sites = AnaCache::instance().get(formerKey(source)).value_or(QString()).split(u' ', Qt::SkipEmptyParts);
        rights.store();
    };
    QStringList urls;
    for (const SourceFace& source : co_await Dbm::bookSource().getFaces()) {
        if (AnaCache::instance().get(formerKey(source.url)))
            urls += source.url;
    }
    for (const BookSourceFields& source : co_await Dbm::bookSource().getAllOf(urls))
        keep(source.bookSourceUrl, source.toJson());
    for (const RssSourcePtr& feed : co_await Dbm::rssSource().gets()) {
        if (!AnaCache::instance().get(formerKey(feed->sourceUrl)))
            continue;
        keep(feed->sourceUrl, feed->toJson());
        urls += feed->sourceUrl;
    }
    for (const QString& url : urls)
        AnaCache::instance().set(formerKey(url), std::nullopt);
    AnaCache::instance().set(done, QStringLiteral("1"));
}

}

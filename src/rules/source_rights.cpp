/*
 * Keeps what a source has been granted: lists of sites and servers, and the name under which its
 * cookies are stored. The rights lie in AnaCache under an id, which is a hash of the source's
 * rules, so a changed rule means a new id without rights unless carryOver moves them. signIn asks
 * the user about a site and stores the consent, while addCookies picks which of the browser's
 * cookies the source gets. An object is a copy, read when it is made; changes last only after
 * store().
 */
#include "rules/source_rights.h"

#include "base/regex.h"
#include "base/screen.h"
#include "model/ana_cache.h"
#include "model/source_ext.h"
#include "net/cookie_jar.h"
#include "net/cookie_store.h"
#include "net/hosts.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"

#include <QCryptographicHash>
#include <QUuid>

namespace reader {

namespace {

QString keyOf(const QString& id) { return u"__sourceRights_"_qs + id; }

// A missing key or a value that is no array gives an empty list, so damaged rights grant nothing.
// An entry without a text becomes an empty one.
QStringList textsAt(const Json& json, const char* key)
{
    QStringList texts;
    for (const Json& text : at(json, key).is_array() ? at(json, key) : Json::array())
        texts += textOf(text).value_or(QString());
    return texts;
}

// Whether the cookie only says that no machine asks. Sites don't let the user prove it again while the browser has one.
bool isClearance(const QByteArray& name)
{
    // The pattern covers the whole name, so a longer name that merely contains one of these
    // doesn't count. The digits at the end allow for acw_sc__v2 and acw_sc__v3 alike.
    static const Regex names(u"^(cf_clearance|__cf_bm|__jsl.*|acw_sc__v\\d+)$"_qs);
    return names.hasMatch(QString::fromUtf8(name));
}

// What the id of a source has counted from the beginning, also when it is empty; by the name of the group.
const QHash<QString, QStringList>& firstFields()
{
    // Ids are stored, so these names must stay as they are. Taking one out, or adding a field that
    // came later, changes the id of the sources that hold it empty, and they lose their rights.
    static const QHash<QString, QStringList> fields {
        {u"bookSource"_qs,
            u"bookSourceType bookSourceUrl bookUrlPattern concurrentRate coverDecodeJs enabledCookieJar exploreUrl exploreScreen "
            "header loginCheckJs loginUi loginUrl ruleBookInfo ruleContent ruleExplore ruleReview ruleSearch ruleToc searchUrl "
            "variableComment"_qs.split(u' ')},
        {u"ruleBookInfo"_qs, u"init author coverUrl intro kind lastChapter name canReName tocUrl wordCount"_qs.split(u' ')},
        {u"ruleContent"_qs, u"content nextContentUrl imageStyle webJs sourceRegex replaceRegex"_qs.split(u' ')},
        {u"ruleExplore"_qs, u"author bookList bookUrl coverUrl intro kind lastChapter name wordCount"_qs.split(u' ')},
        {u"ruleReview"_qs, {u"review"_qs}},
        {u"ruleSearch"_qs, u"author bookList bookUrl coverUrl intro kind lastChapter name wordCount"_qs.split(u' ')},
        {u"ruleToc"_qs, u"chapterList chapterName chapterUrl isVip isVolume nextTocUrl updateTime"_qs.split(u' ')},
        {u"feed"_qs,
            u"sourceUrl sourceIcon variableComment jsLib enabledCookieJar concurrentRate header loginUrl loginUi loginCheckJs "
            "coverDecodeJs sortUrl articleStyle ruleArticles ruleNextPage ruleTitle rulePubDate ruleDescription ruleImage "
            "ruleLink ruleContent contentWhitelist contentBlacklist style enableJs loadWithBaseUrl cacheFirst preload "
            "showWebLog injectJs type userid usertocken reserved"_qs.split(u' ')},
    };
    return fields;
}

// An update brings fields that hold nothing yet: they must not make another source of each.
void dropEmptyNews(Json& fields, const QString& group)
{
    const QStringList first = firstFields().value(group);
    for (auto field = fields.begin(); field != fields.end();) {
        const QString name = QString::fromStdString(field.key());
        // Inner fields go first, so that a new group with nothing in it disappears too:
        // {"ruleNew": {"a": ""}} becomes {"ruleNew": {}} and then nothing.
        if (field->is_object())
            dropEmptyNews(*field, name);
        // Empty means equal to the default of its type: an empty text, 0, false, an empty list or
        // object, or null. An empty header of a book source stays, since it is among the first
        // fields.
        const bool isEmpty = *field == Json(field->type());
        // erase gives the field after the removed one, so the loop never steps on from an erased
        // place.
        field = isEmpty && !first.contains(name) ? fields.erase(field) : std::next(field);
    }
}

QString siteOf(const QString& url) { return hosts::registeredDomain(hosts::hostOf(url)); }

Json toJson(const QStringList& texts)
{
    Json list = Json::array();
    for (const QString& text : texts)
        list.push_back(text);
    return list;
}

}

// Works on its own copy, from which it takes what may change while the rules stay the same. A
// renamed or reordered source keeps its id and its rights; one with another searchUrl gets a new
// id.
QString SourceRights::idOf(Json source)
{
    for (const char* key : {"weight", "respondTime", "enabled", "enabledExplore", "customOrder", "lastUpdateTime", "singleUrl",
             "bookSourceName", "bookSourceGroup", "bookSourceComment", "sourceName", "sourceGroup", "sourceComment"})
        source.erase(key);
    // Reading an audio book sets it.
    if (const auto info = source.find("ruleBookInfo"); info != source.end() && info->is_object())
        info->erase("ttsDice");
    // The feed's pages have a copy with its whole address.
    if (const auto address = textOf(at(source, "sourceUrl")))
        source["sourceUrl"] = SourceExt::feedAddress(*address);
    dropEmptyNews(source, source.contains("sourceUrl") ? u"feed"_qs : u"bookSource"_qs);
    // The hash is of the written text, so a change in how toText writes values would give the
    // sources new ids.
    return QString::fromLatin1(QCryptographicHash::hash(toText(source).toUtf8(), QCryptographicHash::Sha256).toHex());
}

SourceRights::SourceRights(QString id) : id(std::move(id))
{
    // The parameter of the same name has been moved from; only the member still holds the id.
    const QString text = AnaCache::instance().get(keyOf(this->id)).value_or(QString());
    const Json rights = text.isEmpty() ? Json() : parseJson(text).value_or(Json());
    // Without stored rights the id itself names the cookies. After carryOver the name can differ
    // from the id: when A becomes B, B goes on with the cookies named A.
    cookies = textOf(at(rights, "cookies")).value_or(this->id);
    sites = textsAt(rights, "sites");
    servers = textsAt(rights, "servers");
}

void SourceRights::store() const
{
    // Replaces all that is stored under the id, so change only an object that was read just
    // before.
    const Json rights {{"cookies", cookies}, {"sites", toJson(sites)}, {"servers", toJson(servers)}};
    AnaCache::instance().set(keyOf(id), toText(rights));
}

// Whether the browser has cookies of the site that the source doesn't have.
bool SourceRights::lacksCookies(const QString& site) const
{
    const auto jar = CookieStore::cookieJar();
    return jar && std::ranges::any_of(jar->cookiesOfSite(site), [&](const QNetworkCookie& cookie) {
        const QString domain = cookie.domain();
        // A domain cookie begins with a dot, which no host name does. It is cut off to get an
        // address for which the source's own cookies can be looked up.
        const QString address = u"https://"_qs + (domain.startsWith(u'.') ? domain.sliced(1) : domain) + cookie.path();
        const auto own = CookieStore::cookiesFor(address, SourceCookies {cookies, {}});
        const std::pair named(QString::fromUtf8(cookie.name()), QString::fromUtf8(cookie.value()));
        // Name and value must both match: a cookie that the source has with an older value counts
        // as lacking.
        return !isClearance(cookie.name()) && std::ranges::find(own, named) == own.end();
    });
}

Task<bool> SourceRights::signIn(std::shared_ptr<const BaseSource> source, QString page)
{
    constexpr qsizetype kMostSites = 10;
    const QString id = idOf(source->toJson()), site = siteOf(page), own = siteOf(source->key());
    const SourceRights before(id);
    // Nobody is asked about a page without a site, about a site that was agreed to before, or
    // about the source's own site while the source has the browser's cookies for it.
    if (site.isEmpty() || before.sites.contains(site) || (site == own && !before.lacksCookies(site)))
        co_return true;
    const char* const tips = site == own ? "source_ownLogin_tips" : "source_otherLogin_tips";
    // Some sources have a name in place of an address.
    const QString name = own.contains(u'.') || source->key().contains(u"://") ? own : source->key();
    if (!co_await Screen::shared().confirm(
            Trans::tr("source_otherLogin_title", {{"site", site}}), Trans::tr(tips, {{"own", name}, {"site", site}})))
        co_return false;
    // Read again, since the rights may have changed while the question was open. Storing the
    // earlier copy would undo that.
    SourceRights rights(id);
    rights.sites.prepend(site);
    // The newest site is in front, so with an eleventh the one agreed to longest ago drops out and
    // is asked about again.
    rights.sites = rights.sites.mid(0, kMostSites);
    rights.store();
    co_return true;
}

// The set holds the browser's cookies from before the visit, each as name=value. Without it only
// clearance cookies pass. It is also changed here, so pass the same set for each page of a visit.
void SourceRights::addCookies(
    const QString& id, const QString& address, QList<QNetworkCookie> cookies, std::optional<QSet<QByteArray>>& before)
{
    const SourceRights rights(id);
    const auto own = CookieStore::cookiesFor(address, SourceCookies {rights.cookies, {}});
    const auto isOpen = [&](const QNetworkCookie& cookie) {
        if (isClearance(cookie.name()))
            return true;
        if (!before)
            return false;
        // The equals sign ends the name: without it, an old sid2 would make a new sid look as if
        // it had been there.
        const QByteArray start = cookie.name() + '=';
        if (std::ranges::none_of(*before, [&](const auto& old) { return old.startsWith(start); }))
            return true;
        // Many sites renew a login with each page. Of what was there only that is renewed here which the source has, too.
        const bool isOwn = std::ranges::any_of(own, [&](const auto& had) {
            // Say sid=1 was there and the browser now has sid=2. If the source has sid=1, the new
            // value is passed on. If it has sid=9 or no sid, the login is the user's own and stays
            // in the browser.
            return had.first.toUtf8() == cookie.name() && before->contains(start + had.second.toUtf8());
        });
        // The next page may renew it again.
        if (isOwn)
            before->insert(start + cookie.value());
        return isOwn;
    };
    cookies.removeIf([&](const QNetworkCookie& cookie) { return !isOpen(cookie); });
    if (!cookies.isEmpty())
        CookieStore::addCookies(address, cookies, rights.cookies);
}

// Moves the rights along when a source's rules change, so that the user isn't asked about the same
// sites again.
void SourceRights::carryOver(const Json& before, const Json& source)
{
    SourceRights rights(idOf(before));
    SourceRights carried(idOf(source));
    // With equal ids both objects share one entry, and emptying the old rights below would wipe
    // those just carried over.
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
    // The emptied rights need an entry, too. Without one, the constructor would name the cookies
    // by the id again, which may be the very name that the changed source now uses.
    rights.store();
}

// Turns the lists of sites that are stored by a source's address into rights stored by id. A mark
// in the cache keeps it from running again.
Task<> SourceRights::keepFormer()
{
    const QString done = QStringLiteral("__sourceRights");
    if (AnaCache::instance().get(done))
        co_return;
    const auto formerKey = [](const QString& source) { return u"__loginSites_"_qs + source; };
    const auto keep = [&](const QString& source, const Json& json) {
        SourceRights rights(idOf(json));
        // The former list is one text with spaces between the sites. The cookies keep their
        // default name, the id.
        rights.sites = AnaCache::instance().get(formerKey(source)).value_or(QString()).split(u' ', Qt::SkipEmptyParts);
        rights.store();
    };
    QStringList urls;
    // The faces are enough to see which sources have a former list; only those are then loaded in
    // full, as the id needs all rules.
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
    // Cleared only now, because a feed and a book source with the same address both read the same
    // list. The mark comes last, so a run that ends early is taken up again with the lists that
    // remain.
    for (const QString& url : urls)
        AnaCache::instance().set(formerKey(url), std::nullopt);
    AnaCache::instance().set(done, QStringLiteral("1"));
}

}

#include "rules/source_hosts.h"

#include "base/screen.h"
#include "model/ana_cache.h"
#include "model/tts_source.h"
#include "net/hosts.h"
#include "net/wire_url.h"
#include "rules/source_rights.h"
#include "settings/trans.h"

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

// Whether the text names the host, as people write it or as it travels.
bool isNamed(const QString& text, const QString& name, bool orBelow)
{
    const QString readable = QUrl::fromAce(name.toLatin1(), QUrl::IgnoreIDNWhitelist);
    return !name.isEmpty() && (contains(text, name, orBelow) || (readable != name && contains(text, readable, orBelow)));
}

LocalServer serverOf(const QString& url)
{
    const QUrl address = QUrl::fromEncoded(wireUrl(wholeUrl(url)));
    return {address.host(), address.port(address.scheme() == u"https" ? 443 : 80), {}};
}

// A server as the user has allowed it.
QString nameOf(const LocalServer& server)
{
    // A site may move from http to https.
    const bool isUsual = server.port == 80 || server.port == 443;
    const QString host = isUsual ? server.host : server.host + u':' + QString::number(server.port);
    // Other names may lead to another server tomorrow.
    const bool isEnough = hosts::isLocalHost(server.host) || server.address.isEmpty();
    return isEnough ? host : host + u" ("_qs + server.address + u')';
}

const QString voicesId = QStringLiteral("voices");

QString pictureKey(const LocalServer& server) { return u"__localPictures_"_qs + nameOf(server); }

// What the user has answered, by the source and the server.
QHash<QString, Deferred<bool>>& answers()
{
    static QHash<QString, Deferred<bool>> answers;
    return answers;
}

void forgetAnswers(const QString& id)
{
    answers().removeIf([&](const auto& answer) { return answer.key().startsWith(id) && answer.value().isDone(); });
}

}

SourceHosts::SourceHosts(const BaseSource* source)
{
    if (!source)
        return;
    const Json json = source->toJson();
    addTexts(json, m_text);
    m_name = textOf(at(json, json.contains("sourceName") ? "sourceName" : "bookSourceName")).value_or(QString());
    m_own = serverOf(source->key());
    m_id = SourceRights::idOf(json);
    const SourceRights rights(m_id);
    m_cookies.source = rights.cookies;
    m_cookies.sharedSites = QSet<QString>(rights.sites.begin(), rights.sites.end());
    if (dynamic_cast<const TtsSource*>(source))
        m_id = voicesId;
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
        // Headers travel without the blanks around their names.
        const QString sent = name.trimmed().toLower();
        if (sent != u"authorization" && sent != u"cookie")
            rest[name] = value;
    }
    return rest;
}

bool SourceHosts::isOwn(const LocalServer& server) const
{
    // A voice's script may make any address.
    if (m_id == voicesId)
        return !server.host.isEmpty();
    // Without its address a name stands for itself.
    return nameOf({server.host, server.port, {}}) == nameOf(m_own);
}

// What an answer counts for.
QString SourceHosts::rightFor(const LocalServer& server) const
{
    // At home a server's own name has another address each day, and a voice that had to ask again would fall silent at night.
    // What it gets is only heard: no script of its reads that.
    return nameOf(m_id == voicesId ? LocalServer {server.host, server.port, {}} : server);
}

bool SourceHosts::mayReach(const LocalServer& server) const
{
    return s_reachAll || (isOwn(server) && SourceRights(m_id).servers.contains(rightFor(server)));
}

Task<bool> SourceHosts::ask(QString name, LocalServer server)
{
    constexpr qsizetype kLongestName = 50;
    co_return co_await Screen::shared().confirm(Trans::tr("source_local_title"),
        Trans::tr("source_local_tips", {{"name", name.simplified().left(kLongestName)}, {"host", nameOf(server)}}));
}

Task<bool> SourceHosts::askFor(SourceHosts hosts, LocalServer server)
{
    if (!hosts.isOwn(server))
        co_return false;
    const QString name = hosts.rightFor(server);
    const QString key = hosts.m_id + name;
    // A source's requests come several at a time.
    if (const auto known = answers().constFind(key); known != answers().constEnd()) {
        const Deferred<bool> answer = *known;
        co_return co_await answer;
    }
    const Deferred<bool> answer;
    answers().insert(key, answer);
    bool isAllowed = false;
    try {
        isAllowed = co_await ask(hosts.m_name, server);
    } catch (...) {
        printFailure(QStringLiteral("asking for a server in the local network"), std::current_exception());
    }
    if (isAllowed) {
        SourceRights rights(hosts.m_id);
        rights.servers += name;
        rights.store();
        AnaCache::instance().set(pictureKey(server), QStringLiteral("1"));
    }
    answer.resolve(isAllowed);
    co_return isAllowed;
}

void SourceHosts::open(BaseSource& source)
{
    source.isOpen = true;
    forgetAnswers(SourceRights::idOf(source.toJson()));
}

void SourceHosts::openVoices() { forgetAnswers(voicesId); }

bool SourceHosts::mayShow(const LocalServer& server) { return s_reachAll || AnaCache::instance().get(pictureKey(server)); }

void SourceHosts::allowPicturesOf(const QString& page)
{
    const LocalServer server = serverOf(page);
    if (!server.host.isEmpty() && hosts::isLocalHost(server.host) && !mayShow(server))
        AnaCache::instance().set(pictureKey(server), QStringLiteral("1"));
}

}

/*
 * Holds the program's one cookie jar and chooses, for each request and answer, between the cookies
 * that all share and those of a single source. `setup` must run first: before it, `addCookies`
 * throws, while `cookiesFor` finds nothing and `storeFrom` drops what it gets. Reading and storing
 * ask the same `isShared`, so a source gets back what an answer set for it.
 */
#include "net/cookie_store.h"

#include "net/cookie_jar.h"
#include "net/hosts.h"
#include "net/wire_url.h"
#include "settings/folder.h"

#include <QDir>
#include <QUrl>

namespace reader::CookieStore {

namespace {

std::shared_ptr<CookieJar>& jar()
{
    static std::shared_ptr<CookieJar> jar;
    return jar;
}

QUrl urlOf(const QString& address) { return QUrl::fromEncoded(wireUrl(address)); }

bool isShared(const QUrl& url, const std::optional<SourceCookies>& source)
{
    return !source || source->sharedSites.contains(hosts::registeredDomain(url.host()));
}

}

Task<> setup()
{
    if (jar())
        throw Error(QStringLiteral("the cookie jar is already set"));
    const QString name = QStringLiteral(".cookies");
    const QString folder = FsEntities::rootPath() + '/' + name;
    // An older installation kept it beside the data root.
    const QString older = FsEntities::documentsPath() + '/' + name;
    // A folder in the new place wins, and the older one is then left alone. The move has to come
    // before the jar is made, which reads its file at once.
    if (!QFileInfo::exists(folder) && QFileInfo(older).isDir()) {
        Folder::doc().directory();
        if (!QDir().rename(older, folder))
            throw Error("can't move " + older + " to " + folder);
    }
    jar() = std::make_shared<CookieJar>(Folder(name).directory());
    // The file must be complete when the program ends; the jar itself outlives the application object.
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, jar().get(), [] { guarded("save cookies", [] { jar()->flush(); }); });
    co_return;
}

std::shared_ptr<CookieJar> cookieJar() { return jar(); }

void addCookies(const QString& uri, const QList<QNetworkCookie>& cookies, const QString& source)
{
    if (!jar())
        throw Error(QStringLiteral("the cookie jar is not set yet"));
    // A named source keeps these to itself, whatever its `sharedSites` say, as only its name is
    // known here.
    if (source.isEmpty())
        jar()->setCookiesFromUrl(cookies, urlOf(uri));
    else
        jar()->setCookiesOfSource(source, cookies, urlOf(uri));
}

std::vector<std::pair<QString, QString>> cookiesFor(const QString& url, const std::optional<SourceCookies>& source)
{
    std::vector<std::pair<QString, QString>> pairs;
    if (!jar())
        return pairs;
    const QUrl address = urlOf(url);
    for (const QNetworkCookie& cookie :
        isShared(address, source) ? jar()->cookiesForUrl(address) : jar()->cookiesOfSource(source->source, address))
        pairs.emplace_back(QString::fromUtf8(cookie.name()), QString::fromUtf8(cookie.value()));
    return pairs;
}

void storeFrom(const HttpResponse& response, const std::optional<SourceCookies>& source)
{
    if (!jar())
        return;
    QList<QNetworkCookie> cookies;
    for (const auto& [name, value] : response.headers) {
        // An answer may repeat this header, once for each cookie, and the case of header names
        // doesn't matter.
        if (name.compare(QLatin1StringView("set-cookie"), Qt::CaseInsensitive) == 0)
            cookies += QNetworkCookie::parseCookies(value.toUtf8());
    }
    if (cookies.isEmpty())
        return;
    const QUrl address = urlOf(response.finalUrl);
    if (isShared(address, source))
        jar()->setCookiesFromUrl(cookies, address);
    else
        jar()->setCookiesOfSource(source->source, cookies, address);
}

}

#include "cookie_list.h"

#include <QWebEngineCookieStore>

namespace reader {

namespace {

QByteArray keyOf(const QNetworkCookie& cookie)
{
    return cookie.name() + '\n' + cookie.domain().toUtf8() + '\n' + cookie.path().toUtf8();
}

// With a dot before it a domain means its subdomains, too.
bool fitsHost(const QString& domain, const QString& host)
{
    return domain.startsWith(u'.') ? u'.' + host == domain || host.endsWith(domain) : host == domain;
}

bool fitsPath(const QString& path, const QString& asked)
{
    return asked.startsWith(path) && (path.endsWith(u'/') || asked.size() == path.size() || asked.at(path.size()) == u'/');
}

}

CookieList::CookieList(QWebEngineCookieStore& store)
{
    connect(&store, &QWebEngineCookieStore::cookieAdded, this,
        [this](const QNetworkCookie& cookie) { m_cookies.insert(keyOf(cookie), cookie); });
    connect(&store, &QWebEngineCookieStore::cookieRemoved, this,
        [this](const QNetworkCookie& cookie) { m_cookies.remove(keyOf(cookie)); });
    store.loadAllCookies();
}

QList<QNetworkCookie> CookieList::of(const QUrl& url) const
{
    const QString host = url.host();
    const QString path = url.path().isEmpty() ? QStringLiteral("/") : url.path();
    QList<QNetworkCookie> found;
    for (const QNetworkCookie& cookie : m_cookies) {
        if (fitsHost(cookie.domain(), host) && fitsPath(cookie.path(), path)
            && (!cookie.isSecure() || url.scheme() == QLatin1String("https")))
            found.append(cookie);
    }
    return found;
}

}

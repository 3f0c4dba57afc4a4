/*
 * Mirrors a cookie store into two hashes with the same keys: the cookies that are present, and
 * those removed before they ran out. The constructor connects to the store before it asks for the
 * stored cookies, so that none of their signals is missed. Queries filter by site, and taking the
 * deletions also forgets them.
 */
#include "cookie_list.h"

#include <QDateTime>
#include <QWebEngineCookieStore>

#include <algorithm>

namespace reader {

namespace {

// The line feeds keep name "a" with domain "bc" apart from name "ab" with domain "c".
QByteArray keyOf(const QNetworkCookie& cookie)
{
    return cookie.name() + '\n' + cookie.domain().toUtf8() + '\n' + cookie.path().toUtf8();
}

bool isOf(const QNetworkCookie& cookie, const QString& site)
{
    return cookie.domain() == site || cookie.domain().endsWith(u'.' + site);
}

}

CookieList::CookieList(QWebEngineCookieStore& store)
{
    connect(&store, &QWebEngineCookieStore::cookieAdded, this, [this](const QNetworkCookie& cookie) {
        m_cookies.insert(keyOf(cookie), cookie);
        // A cookie that is set again no longer counts as deleted.
        m_deleted.remove(keyOf(cookie));
    });
    connect(&store, &QWebEngineCookieStore::cookieRemoved, this, &CookieList::onRemoved);
    store.loadAllCookies();
}

void CookieList::onRemoved(const QNetworkCookie& cookie)
{
    // A page may delete new ones for ever.
    constexpr qsizetype most = 1000;
    m_cookies.remove(keyOf(cookie));
    // Others may have a newer one than what has merely run out.
    const bool hasRunOut = !cookie.isSessionCookie() && cookie.expirationDate() <= QDateTime::currentDateTime();
    if (hasRunOut)
        return;
    if (m_deleted.size() >= most)
        m_deleted.clear();
    m_deleted.insert(keyOf(cookie), cookie);
}

QList<QNetworkCookie> CookieList::of(const QString& site) const
{
    QList<QNetworkCookie> found;
    std::ranges::copy_if(m_cookies, std::back_inserter(found), [&](const QNetworkCookie& cookie) { return isOf(cookie, site); });
    return found;
}

QList<QNetworkCookie> CookieList::takeDeleted(const QString& site)
{
    QList<QNetworkCookie> found;
    m_deleted.removeIf([&](const std::pair<const QByteArray&, QNetworkCookie&>& entry) {
        if (!isOf(entry.second, site))
            return false;
        found.append(entry.second);
        return true;
    });
    return found;
}

}

// The cookies of a profile, which tells only of changes. A site is what its owner has registered, with all below it.
#pragma once

#include <QHash>
#include <QNetworkCookie>
#include <QObject>

class QWebEngineCookieStore;

namespace reader {

class CookieList : public QObject {
public:
    explicit CookieList(QWebEngineCookieStore& store);
    QList<QNetworkCookie> of(const QString& site) const;
    // Those that the site has deleted. Each is told once.
    QList<QNetworkCookie> takeDeleted(const QString& site);

private:
    void onRemoved(const QNetworkCookie& cookie);

    QHash<QByteArray, QNetworkCookie> m_cookies;
    QHash<QByteArray, QNetworkCookie> m_deleted;
};

}

// The cookies of a profile, which tells only of changes.
#pragma once

#include <QHash>
#include <QNetworkCookie>
#include <QObject>
#include <QUrl>

class QWebEngineCookieStore;

namespace reader {

class CookieList : public QObject {
public:
    explicit CookieList(QWebEngineCookieStore& store);
    QList<QNetworkCookie> of(const QUrl& url) const;

private:
    QHash<QByteArray, QNetworkCookie> m_cookies;
};

}

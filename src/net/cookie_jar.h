// A cookie jar in a file that only its owner may read. Changes are written a moment later, off the interface thread.
#pragma once

#include "base/task.h"

#include <QNetworkCookieJar>
#include <QTimer>

#include <memory>

namespace reader {

class CookieJar : public QNetworkCookieJar {
public:
    // Reads what the folder holds; a damaged line costs that cookie alone.
    explicit CookieJar(const QString& folder);
    ~CookieJar() override;

    bool setCookiesFromUrl(const QList<QNetworkCookie>& cookies, const QUrl& url) override;
    // Keeps what only one source has: neither other sources nor the pages in view see it.
    bool setCookiesOfSource(const QString& source, QList<QNetworkCookie> cookies, const QUrl& url);
    QList<QNetworkCookie> cookiesOfSource(const QString& source, const QUrl& url) const;
    // What the file of a jar holds; without one, nothing.
    static QList<QNetworkCookie> read(const QString& path);
    static QByteArray textOf(const QList<QNetworkCookie>& cookies);
    // The registered domain that set the cookie, whoever has it.
    static QString siteOf(const QNetworkCookie& cookie);

    // Of a registered domain and all below it.
    QList<QNetworkCookie> cookiesOfSite(const QString& domain) const;
    // Writes now what waits to be written.
    void flush();
    // Runs work that replaces, deletes or reads the file: meanwhile it isn't written, and then it is read anew. What sites set
    // in between stays. One at a time.
    Task<> whileHeld(std::function<Task<>()> work);

private:
    void save();
    void dropOldest(const QString& domain);
    QByteArray content() const { return textOf(allCookies()); }

    struct File;
    std::shared_ptr<File> m_file;
    int m_number = 0;
    QTimer m_saving;
    // While the file is held: what came since, and from where.
    std::optional<QList<std::pair<QList<QNetworkCookie>, QUrl>>> m_held;
};

}

// What the program asks of the browser engine, in Qt's types alone: the module in src/browser/ fills it and knows nothing
// else of the program.
#pragma once

#include <QList>
#include <QLocale>
#include <QNetworkCookie>
#include <QUrl>
#include <QVariant>
#include <QtPlugin>

#include <functional>
#include <memory>

namespace reader {

// A page that nobody sees. It can neither ask nor show anything, is mute, and forgets everything at its end.
class HiddenPage {
public:
    virtual ~HiddenPage() = default;
    // Whether its document has come, and whether all that belongs to it has.
    virtual bool hasCome() const = 0;
    virtual bool isComplete() const = 0;
    virtual bool hasFailed() const = 0;
    // The script runs in a world of its own, where the page can't touch its functions.
    virtual void run(const QString& script, std::function<void(const QVariant&)> done) = 0;
};

struct HiddenLoad {
    QUrl url;
    // The address gets these cookies as if it had set them.
    QList<QNetworkCookie> cookies;
    QString userAgent;
    // Defines functions before `run` asks for them.
    QString script;
    // Asked for each address that the page or a server leads to.
    std::function<bool(const QUrl&)> mayLoad;
};

class BrowserEngine {
public:
    virtual ~BrowserEngine() = default;

    // Sites are asked for this language. The engine's own texts keep the one that it has begun with.
    virtual void setLocale(const QLocale& locale) = 0;
    // The profile that all pages in view share, made at the first call. It keeps sites' cookies and storage in the folder,
    // and lets nothing be downloaded.
    virtual QObject* profile(const QString& storage, const QString& cache) = 0;
    // Empties the profile's cache; false while there is no profile.
    virtual bool clearCache() = 0;
    // What the pages in view have as cookies of a site (a registered domain with all below it), what the site has deleted
    // since the last question, and a way to give them others' cookies, each with the address that has set it.
    virtual QList<QNetworkCookie> cookiesOf(const QString& site) const = 0;
    virtual QList<QNetworkCookie> takeDeletedCookies(const QString& site) = 0;
    virtual void giveCookie(const QNetworkCookie& cookie, const QUrl& url) = 0;
    virtual std::unique_ptr<HiddenPage> load(const HiddenLoad& what) = 0;
};

}

Q_DECLARE_INTERFACE(reader::BrowserEngine, "reader.BrowserEngine")

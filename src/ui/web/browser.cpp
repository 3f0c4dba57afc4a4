/*
 * Loads the browser engine once, on first need, and carries cookies between it and the jar. Both
 * sides take a cookie together with the address that sets it, so cookies are brought into the form
 * in which a site would send them and grouped by address. What is asked of the engine through
 * `running` doesn't load it.
 */
#include "ui/web/browser.h"

#include "base/module.h"
#include "net/cookie_jar.h"
#include "net/cookie_store.h"
#include "rules/source_rights.h"
#include "settings/prefs_system.h"

#include <QDateTime>
#include <QLibrary>
#include <QOpenGLContext>
#include <QProcess>

#include <unistd.h>

namespace reader {

namespace {

// Null until somebody has needed the engine.
BrowserEngine* running = nullptr;

Task<BrowserEngine*> load()
{
    // The attribute counts only if it is set before the application object is made, so it is too
    // late to set it here.
    if (!QOpenGLContext::globalShareContext()) {
        qWarning().noquote() << "--> no web pages: the program began without AA_ShareOpenGLContexts";
        co_return nullptr;
    }
    const QString path = modulePath(QStringLiteral("reader_browser"));
    // Finding and linking a library of this size takes its time. Without its sandbox it ends the whole program, unless Qt's own
    // variable lets it do without.
    const QString problem = co_await runOnPool([path]() -> QString {
        if (qEnvironmentVariableIntValue("QTWEBENGINE_DISABLE_SANDBOX") == 0 && !Browser::hasSandbox())
            return QStringLiteral("the browser engine has no sandbox here");
        QLibrary library(path);
        return library.load() ? QString() : library.errorString();
    });
    // The library stays loaded when its QLibrary goes, so the slow part is over before the
    // instance is made.
    QPluginLoader loader(path);
    auto* engine = problem.isEmpty() ? qobject_cast<BrowserEngine*>(loader.instance()) : nullptr;
    if (!engine)
        qWarning().noquote() << "--> no web pages:" << (problem.isEmpty() ? loader.errorString() : problem);
    co_return engine;
}

// Sites that want to be remembered for decades mean "as long as you like", like those without a date. Newer engines cut
// such a time to 400 days.
QNetworkCookie forJar(QNetworkCookie cookie)
{
    const QDateTime now = QDateTime::currentDateTime();
    const QDateTime end = cookie.expirationDate();
    // 399 and not 400, because a time that was cut to 400 days has a little less left by now.
    // Without a date it is a session cookie.
    if (end.isValid() && (end <= now || end >= now.addDays(399)))
        cookie.setExpirationDate({});
    return cookie;
}

QString addressOf(const QNetworkCookie& cookie)
{
    const QString domain = cookie.domain();
    return (cookie.isSecure() ? u"https://"_qs : u"http://"_qs) + (domain.startsWith(u'.') ? domain.sliced(1) : domain) + u'/';
}

// Who sets a cookie with a domain means the subdomains, too.
QNetworkCookie withoutHost(QNetworkCookie cookie)
{
    // A cookie without the dot belongs to one host. With its domain left in, setting it would open
    // it to the subdomains; left empty, the host comes from the address.
    if (!cookie.domain().startsWith(u'.'))
        cookie.setDomain({});
    return cookie;
}

// Cookies by the addresses that set them.
using Cookies = QHash<QString, QList<QNetworkCookie>>;

void add(Cookies& cookies, const QNetworkCookie& cookie) { cookies[addressOf(cookie)].append(withoutHost(forJar(cookie))); }

}

bool Browser::hasSandbox()
{
    // Tries it out by making a user namespace. This waits for another process, so load() calls it
    // on the pool. If the command can't be started, the result isn't 0 either.
    return geteuid() != 0
        && QProcess::execute(QStringLiteral("unshare"), {QStringLiteral("--user"), QStringLiteral("--map-root-user"), "true"})
        == 0;
}

Task<BrowserEngine*> Browser::engine()
{
    // Callers share one load, and its result stays: after a failure it is null until the program
    // starts again.
    static const Deferred<BrowserEngine*> engine = share<BrowserEngine*>(load());
    running = co_await engine;
    // Set at each call, so a changed language reaches an engine that already runs.
    if (running) {
        const Locale locale = PrefsSystem::locale();
        running->setLocale(QLocale(locale.language + u'_' + locale.country.value_or(QString())));
    }
    co_return running;
}

void Browser::setup()
{
    BookServices::readInBrowser = read;
    // False while no engine runs.
    BookServices::clearBrowserCache = [] { return running && running->clearCache(); };
}

void Browser::saveCookies(BrowserEngine& engine, const QString& site)
{
    guarded("--> save cookie error", [&] {
        Cookies cookies;
        for (QNetworkCookie cookie : engine.takeDeletedCookies(site)) {
            // A date in the past tells of a deletion. add() won't do here: forJar() would clear
            // that date and make it a cookie that lives.
            cookie.setExpirationDate(QDateTime::fromSecsSinceEpoch(1));
            cookies[addressOf(cookie)].append(withoutHost(cookie));
        }
        // After the deletions, so that in the list of an address a cookie that was deleted and set
        // again comes last.
        for (const QNetworkCookie& cookie : engine.cookiesOf(site))
            add(cookies, cookie);
        for (const auto& [address, ofHost] : cookies.asKeyValueRange())
            CookieStore::addCookies(address, ofHost);
    });
}

QSet<QByteArray> Browser::valuesAt(BrowserEngine& engine, const QString& site)
{
    QSet<QByteArray> values;
    const auto jar = CookieStore::cookieJar();
    // The set holds a cookie that both have once. A new value makes another entry, a new date
    // doesn't.
    for (const QNetworkCookie& cookie : engine.cookiesOf(site) + (jar ? jar->cookiesOfSite(site) : QList<QNetworkCookie>()))
        values.insert(cookie.name() + '=' + cookie.value());
    return values;
}

void Browser::giveNewCookies(
    BrowserEngine& engine, const QString& site, std::optional<QSet<QByteArray>>& before, const QString& source)
{
    guarded("--> save cookie error", [&] {
        Cookies cookies;
        // All cookies of the site go along; `before` is handed on for telling which are new.
        for (const QNetworkCookie& cookie : engine.cookiesOf(site))
            add(cookies, cookie);
        for (const auto& [address, ofHost] : cookies.asKeyValueRange())
            SourceRights::addCookies(source, address, ofHost, before);
    });
}

void Browser::giveCookies(BrowserEngine& engine, const QString& site)
{
    if (const auto jar = CookieStore::cookieJar()) {
        // The address is made from the untouched cookie, since withoutHost() may empty the domain.
        for (const QNetworkCookie& cookie : jar->cookiesOfSite(site))
            engine.giveCookie(withoutHost(cookie), QUrl(addressOf(cookie)));
    }
}

}

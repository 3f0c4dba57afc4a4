/*
 * Keeps cookies in memory through Qt's jar and copies them to a text file with one cookie a line.
 * A change starts a timer, and when it runs out the whole content goes to the pool under a rising
 * number, by which `File` drops writes that come too late. Cookies of a source lie in the same jar
 * under altered domains. While the file is held, changes are noted instead and set again once it
 * has been read anew.
 */
#include "net/cookie_jar.h"

#include "base/save_file.h"
#include "base/task.h"
#include "net/hosts.h"

#include <QCryptographicHash>
#include <QFile>
#include <QNetworkCookie>
#include <QRegularExpression>

#include <mutex>

namespace reader {

namespace {

bool isOfSite(const QNetworkCookie& cookie, const QString& domain)
{
    return cookie.domain() == domain || cookie.domain().endsWith('.' + domain);
}

// A source has its own cookies as if each site lay below a name that stands for the source, and that no site has.
QString domainOf(const QString& source)
{
    const QByteArray name = QCryptographicHash::hash(source.toUtf8(), QCryptographicHash::Sha1).toHex();
    return '.' + QString::fromLatin1(name) + ".invalid";
}

QUrl below(const QString& source, QUrl url)
{
    // An address of IPv6 has colons.
    url.setHost(url.host().replace(u':', u'-') + domainOf(source));
    return url;
}

}

// Shared with the jobs on the pool, so that a write can still finish after the jar is gone. The
// mutex guards `written` and the file's content.
struct CookieJar::File {
    QString path;
    std::mutex mutex;
    int written = 0;

    // Jobs on the pool may overtake each other: the later content stays.
    void write(const QByteArray& content, int number);
};

void CookieJar::File::write(const QByteArray& content, int number)
{
    const std::lock_guard lock(mutex);
    // If number 4 gets here before 3, `written` is 4 and the older content of 3 is dropped.
    if (number <= written)
        return;
    written = number;
    guarded("saving cookies", [&] { saveFile(path, content, ownerOnly); });
}

CookieJar::CookieJar(const QString& folder) : m_file(std::make_shared<File>())
{
    m_file->path = folder + "/cookies.txt";
    setAllCookies(read(m_file->path));
    // Each further change starts the 500 ms again, so a burst of changes ends in one write.
    m_saving.setSingleShot(true);
    m_saving.setInterval(500);
    m_saving.callOnTimeout([this] { save(); });
}

QList<QNetworkCookie> CookieJar::read(const QString& path)
{
    QList<QNetworkCookie> cookies;
    QFile file(path);
    if (file.open(QIODevice::ReadOnly)) {
        const auto now = QDateTime::currentDateTimeUtc();
        for (const QByteArray& line : file.readAll().split('\n')) {
            for (const QNetworkCookie& cookie : QNetworkCookie::parseCookies(line)) {
                // Session cookies have no date to compare and are kept from one run to the next.
                if (!cookie.domain().isEmpty() && (cookie.isSessionCookie() || cookie.expirationDate() > now))
                    cookies += cookie;
            }
        }
    }
    return cookies;
}

QString CookieJar::siteOf(const QNetworkCookie& cookie)
{
    static const QRegularExpression source(QStringLiteral("^\\.|\\.[0-9a-f]{40}\\.invalid$"));
    return hosts::registeredDomain(cookie.domain().remove(source));
}

void CookieJar::save()
{
    // Content and number are taken here, before the job runs, so the job never touches the jar
    // itself.
    runOnPool([file = m_file, content = content(), number = ++m_number] { file->write(content, number); });
}

Task<> CookieJar::whileHeld(std::function<Task<>()> work)
{
    const auto file = m_file;
    // From here on `setCookiesFromUrl` notes changes rather than starting the timer.
    m_held.emplace();
    const bool isUnsaved = m_saving.isActive();
    m_saving.stop();
    // A write that is still on its way finds a newer number.
    co_await runOnPool([file, isUnsaved, content = content(), number = ++m_number] {
        if (isUnsaved)
            return file->write(content, number);
        // Waits for a write that is under way; those still queued then have a lower number and do
        // nothing.
        const std::lock_guard lock(file->mutex);
        file->written = number;
    });
    // The failure waits until the jar has been read anew, as a handler can't contain `co_await`.
    std::exception_ptr failure;
    try {
        co_await work();
    } catch (...) {
        failure = std::current_exception();
    }
    setAllCookies(co_await runOnPool([file] { return read(file->path); }));
    // Must be emptied before the loop: only then do the repeated changes start the timer and reach
    // the file.
    const auto held = std::exchange(m_held, std::nullopt);
    for (const auto& [cookies, url] : *held)
        setCookiesFromUrl(cookies, url);
    if (failure)
        std::rethrow_exception(failure);
}

CookieJar::~CookieJar() { flush(); }

bool CookieJar::setCookiesFromUrl(const QList<QNetworkCookie>& cookies, const QUrl& url)
{
    const auto before = allCookies();
    const bool added = QNetworkCookieJar::setCookiesFromUrl(cookies, url);
    // The contents are compared because a cookie can also be removed here, which doesn't count as
    // added.
    if (allCookies() != before) {
        dropOldest(hosts::registeredDomain(url.host()));
        if (m_held)
            m_held->append({cookies, url});
        else
            m_saving.start();
    }
    return added;
}

bool CookieJar::setCookiesOfSource(const QString& source, QList<QNetworkCookie> cookies, const QUrl& url)
{
    // Checked against the real address, since under the altered one a cookie for all of "co.uk"
    // would no longer stand out. The copy is normalized for the check alone.
    cookies.removeIf([&](QNetworkCookie cookie) {
        cookie.normalize(url);
        return !validateCookie(cookie, url);
    });
    for (QNetworkCookie& cookie : cookies) {
        // An empty domain stays empty: the jar then fills in the altered host from the address it
        // is given.
        if (!cookie.domain().isEmpty())
            cookie.setDomain(cookie.domain() + domainOf(source));
    }
    return setCookiesFromUrl(cookies, below(source, url));
}

QList<QNetworkCookie> CookieJar::cookiesOfSource(const QString& source, const QUrl& url) const
{
    return cookiesForUrl(below(source, url));
}

QList<QNetworkCookie> CookieJar::cookiesOfSite(const QString& domain) const
{
    QList<QNetworkCookie> cookies = allCookies();
    cookies.removeIf([&, now = QDateTime::currentDateTimeUtc()](const QNetworkCookie& cookie) {
        return !isOfSite(cookie, domain) || (!cookie.isSessionCookie() && cookie.expirationDate() <= now);
    });
    return cookies;
}

// A site can't fill the jar, which is searched for each request.
void CookieJar::dropOldest(const QString& domain)
{
    constexpr qsizetype kMostOfASite = 180;
    QList<QNetworkCookie> cookies = allCookies();
    auto surplus
        = std::ranges::count_if(cookies, [&](const QNetworkCookie& cookie) { return isOfSite(cookie, domain); }) - kMostOfASite;
    if (surplus <= 0)
        return;
    // Qt appends new cookies, so the oldest come first: with 183 of a site, `surplus` is 3 and the
    // first three go.
    cookies.removeIf([&](const QNetworkCookie& cookie) { return surplus > 0 && isOfSite(cookie, domain) && surplus-- > 0; });
    setAllCookies(cookies);
}

void CookieJar::flush()
{
    if (!m_saving.isActive())
        return;
    m_saving.stop();
    // Written on the calling thread, and with the highest number, so that older jobs can't replace
    // it.
    m_file->write(content(), ++m_number);
}

QByteArray CookieJar::textOf(const QList<QNetworkCookie>& cookies)
{
    QByteArray lines;
    for (const QNetworkCookie& cookie : cookies)
        lines += cookie.toRawForm(QNetworkCookie::Full) + '\n';
    return lines;
}

}

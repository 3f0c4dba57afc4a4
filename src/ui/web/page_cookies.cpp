/*
 * Gives the engine the jar's cookies before a page asks a site, and the jar what the engine holds
 * after a load and on closing. `visit` notes a site as unsaved; the saving methods take that set
 * and empty it. `m_before` decides which of these sites count for the source, too. All open pages
 * share `s_open`.
 */
#include "ui/web/page_cookies.h"

#include "books/readability.h"
#include "net/hosts.h"
#include "ui/web/browser.h"

namespace reader {

PageCookies::PageCookies(BrowserEngine& engine, Source source) : m_engine(engine), m_source(std::move(source))
{
    s_open.insert(this);
}

PageCookies::~PageCookies() { s_open.remove(this); }

void PageCookies::visit(const QUrl& url, const QString& userAgent)
{
    // Saving empties the set, so this limits the sites between two saves: after twenty, a further
    // one isn't noted.
    constexpr qsizetype kMostUnsaved = 20;
    if (m_unsaved.size() >= kMostUnsaved)
        return;
    const QString site = hosts::registeredDomain(url.host());
    m_unsaved.insert(site);
    Readability::noteVisit(site, userAgent);
    const bool isHome = site == hosts::registeredDomain(hosts::hostOf(m_source.home));
    const bool isForSource = !m_source.id.isEmpty() && (isHome || !m_hasCome);
    // The first visit decides. A later one must not replace the values, or what the site has set
    // meanwhile would no longer look new.
    if (isForSource && !m_before.contains(site))
        m_before.insert(site, isHome || !m_source.staysHome ? std::optional(Browser::valuesAt(m_engine, site)) : std::nullopt);
    // A page that is open may have newer cookies than the jar.
    if (std::ranges::none_of(s_open, [&](const PageCookies* page) { return page->m_sites.contains(site); }))
        Browser::giveCookies(m_engine, site);
    // Noted only now, as the check above looks at this page, too.
    m_sites.insert(site);
}

void PageCookies::save(const QString& address) { save(m_engine, takeUnsaved(address), m_source.id, m_before); }

void PageCookies::onLoadEnd(const QString& address)
{
    save(address);
    m_hasCome = true;
}

void PageCookies::onClose(const QString& address)
{
    // Works on copies and calls the static `save`, since the page may be gone when the second is
    // over. Only the engine must still be there.
    const auto saveLater = [](BrowserEngine* engine, QSet<QString> sites, QString source, Before before) -> Task<> {
        co_await sleepFor(std::chrono::seconds(1));
        save(*engine, sites, source, before);
    };
    const QSet<QString> sites = takeUnsaved(address);
    save(m_engine, sites, m_source.id, m_before);
    // What the last answer has set is still on its way.
    start(saveLater(&m_engine, sites, m_source.id, m_before), QStringLiteral("saving cookies"));
}

QSet<QString> PageCookies::takeUnsaved(const QString& address)
{
    QSet<QString> sites = std::exchange(m_unsaved, {});
    // HTML that only names a site as its own was never there.
    if (const QString site = hosts::registeredDomain(QUrl(address).host()); m_sites.contains(site))
        sites.insert(site);
    return sites;
}

void PageCookies::save(BrowserEngine& engine, const QSet<QString>& sites, const QString& source, Before& before)
{
    for (const QString& site : sites) {
        Browser::saveCookies(engine, site);
        if (const auto known = before.find(site); known != before.end())
            Browser::giveNewCookies(engine, site, *known, source);
    }
}

}

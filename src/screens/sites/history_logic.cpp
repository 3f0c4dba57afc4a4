/*
 * Lists visited pages twenty at a time, with their periods, and stars those that are favourites.
 * load() fetches as many as are wanted so far, loadNext() appends one page and raises that number,
 * and both end in showPeriods(). The favourites are a separate set of addresses, so a change to
 * them needs no new fetch of the visits. Events from the store start whichever of the two reloads
 * they concern.
 */
#include "screens/sites/history_logic.h"

#include "base/events.h"
#include "base/string_ext.h"
#include "base/user_action.h"
#include "books/clear_range.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/favorite_dbm.h"
#include "store/history_dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

// Takes the title by value, as the coroutine may go on after the caller's string is gone.
Task<> clearPeriod(QString title)
{
    const auto period = ClearRanges::period(title);
    const qint64 count = co_await Dbm::history().count(period.start, period.end);
    const QString question = Trans::tr("mine_history_confirm", {{"m", title + u" (%1)"_qs.arg(count)}});
    if (co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), question))
        co_await Dbm::history().removeRange(period.start, period.end);
}

Task<qint64> clearRange(ClearRange range)
{
    if (range == ClearRange::today)
        return Dbm::history().removeRange(QDate::currentDate().startOfDay());
    // A missing bound is open: monthAgo removes what lies before that time, and other values that
    // get here remove the whole history.
    return Dbm::history().removeRange({}, range == ClearRange::monthAgo ? std::optional(ClearRanges::monthAgo()) : std::nullopt);
}

// Dates take long: views don't ask for them.
Task<QList<Visit>> visits(Fetch fetch)
{
    const auto sites = co_await Dbm::history().gets(fetch);
    // The lambda has its own copy of the list, so the work on the pool touches nothing that
    // belongs to the view.
    co_return co_await runOnPool([sites] {
        Periods periods;
        QList<Visit> visits;
        for (const Site& site : sites)
            visits.append({site, periods.at(site.updateAt)});
        return visits;
    });
}

}

HistoryLogic::HistoryLogic()
    : m_sites {{"siteId", &Site::id}, {"name", &Site::name}, {"address", &Site::url},
          {"period", [](const Visit& visit) { return visit.period.key; }},
          {"starred", [this](const Site& site) { return isFavorite(site); }}}
{
}

void HistoryLogic::onReady()
{
    m_reload.now();
    m_favorites.now();
    follow<SiteEvent>([this](const SiteEvent& event) {
        if (event.type == SiteType::history)
            m_reload.now();
        else if (event.type == SiteType::favorite)
            m_favorites.now();
    });
}

// From the first one on: new visits come in before the others.
PageTask<> HistoryLogic::load()
{
    // A next page still on its way would be appended to the fresh list, where its rows may already
    // be.
    m_next.stop();
    m_sites.setRecords(co_await visits({.page = 1, .size = m_wanted}));
    showPeriods();
}

void HistoryLogic::loadMore()
{
    // Fewer rows than wanted mean that the store has no more: 47 rows with 60 wanted end the
    // scrolling.
    if (m_reload.isRunning() || m_next.isRunning() || m_sites.count() < m_wanted)
        return;
    // With 40 wanted, pages 1 and 2 are here, and 40 / 20 + 1 asks for page 3.
    m_next = loadNext(m_wanted / pageSize + 1);
    start(m_next, QStringLiteral("loading more visited pages"));
}

PageTask<> HistoryLogic::loadNext(int page)
{
    const auto sites = co_await visits({.page = page, .size = pageSize});
    // Raised only when the page has come, so after a failed or stopped load the same page is asked
    // for again.
    m_wanted = page * pageSize;
    m_sites.append(sites);
    showPeriods();
}

void HistoryLogic::showPeriods()
{
    const QVariantList periods = periodsOf(m_sites.records(), [](const Visit& visit) { return visit.period; });
    // The new periods are in place before the signal goes out, and it goes out only if they
    // differ. loaded() follows in either case.
    if (std::exchange(m_periods, periods) != periods)
        emit periodsChanged();
    emit loaded();
}

PageTask<> HistoryLogic::loadFavorites()
{
    const auto favorites = co_await Dbm::favorite().gets();
    // Cleared only after the fetch, so the stars stay while it runs.
    m_favoriteUrls.clear();
    for (const Site& site : favorites)
        m_favoriteUrls.insert(site.url);
    showStars();
}

void HistoryLogic::showStars()
{
    // Setting the same records again has the stars worked out anew, since they depend on a set
    // outside the records.
    const QList<Visit> sites = m_sites.records();
    m_sites.setRecords(sites);
}

// The visit's address goes through persistURL() first, as in toggleFavorite(), so that both look
// for the same form in the set.
bool HistoryLogic::isFavorite(const Site& site) const { return m_favoriteUrls.contains(StringExt::persistURL(site.url)); }

void HistoryLogic::open(const QString& id)
{
    const int row = m_sites.rowOf(id);
    if (row < 0)
        return;
    const Site& site = m_sites.records()[row];
    // Older visits have only the readable form.
    const QString url = site.reserved.isEmpty() ? site.url : site.reserved;
    Navigator::shared().open(QStringLiteral("/web"), {}, {{"url", url}, {"title", site.name}, {"transcode", "true"}});
}

void HistoryLogic::toggleFavorite(const QString& id)
{
    const int row = m_sites.rowOf(id);
    if (row < 0)
        return;
    // A copy and not a reference, because showStars() replaces the records before the site is used
    // again below.
    const Site site = m_sites.records()[row];
    const QString address = StringExt::persistURL(site.url);
    // Shown at once: the next click may come before it is stored.
    const bool wasFavorite = m_favoriteUrls.remove(address);
    if (!wasFavorite)
        m_favoriteUrls.insert(address);
    showStars();
    // Afterwards the favourites are read from the store, which replaces what was assumed above.
    // The page may be gone by then, hence the QPointer.
    startForUser(
        wasFavorite ? Dbm::favorite().removeUrl(site.url) : Dbm::favorite().add(Site::unique(site.name, site.url, site.icon)),
        u"mine_main_favorite"_qs, [self = QPointer(this)] {
            if (self)
                self->m_favorites.now();
        });
}

void HistoryLogic::remove(const QString& id) { startForUser(Dbm::history().remove(id), u"common_delete"_qs); }

void HistoryLogic::clearDay(const QString& key) { startForUser(clearPeriod(periodTitle(key)), u"common_clean"_qs); }

void HistoryLogic::clear(int range) { startForUser(clearRange(ClearRange(range)), u"common_clean"_qs); }

}

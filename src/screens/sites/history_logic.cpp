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

Task<> clearPeriod(QString title)
{
    const QString question = Trans::tr("mine_history_confirm", {{"m", title}});
    if (!co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), question))
        co_return;
    const auto [start, end] = ClearRanges::period(title);
    co_await Dbm::history().removeRange(start, end);
}

Task<qint64> clearRange(ClearRange range)
{
    if (range == ClearRange::today)
        return Dbm::history().removeRange(QDate::currentDate().startOfDay());
    return range == ClearRange::monthAgo ? Dbm::history().removeRange({}, ClearRanges::monthAgo()) : Dbm::history().removeAll();
}

}

HistoryLogic::HistoryLogic()
    : m_sites {{"siteId", &Site::id}, {"name", &Site::name}, {"address", &Site::url},
          {"period", [this](const Site& site) { return m_dates.at(site.updateAt).key; }},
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

PageTask<> HistoryLogic::load()
{
    const auto sites = co_await Dbm::history().gets({.page = 1, .size = m_wanted});
    m_dates = Periods();
    m_periods = periodsOf(sites, [this](const Site& site) { return m_dates.at(site.updateAt); });
    m_sites.setRecords(sites);
    emit changed();
}

void HistoryLogic::loadMore()
{
    if (m_reload.isRunning() || m_sites.count() < m_wanted)
        return;
    m_wanted += pageSize;
    m_reload.now();
}

PageTask<> HistoryLogic::loadFavorites()
{
    const auto favorites = co_await Dbm::favorite().gets();
    m_favoriteUrls.clear();
    for (const Site& site : favorites)
        m_favoriteUrls.insert(site.url);
    const QList<Site> sites = m_sites.records();
    m_sites.setRecords(sites);
}

bool HistoryLogic::isFavorite(const Site& site) const { return m_favoriteUrls.contains(StringExt::persistURL(site.url)); }

void HistoryLogic::open(const QString& id)
{
    const int row = m_sites.rowOf(id);
    if (row < 0)
        return;
    const Site& site = m_sites.records()[row];
    // Older ones have only the readable form.
    const QString url = site.reserved.isEmpty() ? site.url : site.reserved;
    Navigator::shared().open(QStringLiteral("/web"), {}, {{"url", url}, {"title", site.name}, {"transcode", "true"}});
}

void HistoryLogic::toggleFavorite(const QString& id)
{
    const int row = m_sites.rowOf(id);
    if (row < 0)
        return;
    const Site& site = m_sites.records()[row];
    startForUser(isFavorite(site) ? Dbm::favorite().removeUrl(site.url)
                                  : Dbm::favorite().add(Site::unique(site.name, site.url, site.icon)),
        u"mine_main_favorite"_qs);
}

void HistoryLogic::remove(const QString& id) { startForUser(Dbm::history().remove(id), u"common_delete"_qs); }

void HistoryLogic::clearDay(const QString& key) { startForUser(clearPeriod(periodTitle(key)), u"common_clean"_qs); }

void HistoryLogic::clear(int range) { startForUser(clearRange(ClearRange(range)), u"common_clean"_qs); }

}

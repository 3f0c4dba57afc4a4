/*
 * Lists the favourite sites, opens them in the web page and sends changes to the store. A change
 * leaves m_sites as it is; the SiteEvent of the favourite type makes m_reload run load() again.
 * Methods that need a whole site look it up by id among the loaded records and do nothing when it
 * isn't there.
 */
#include "screens/sites/favorite_logic.h"

#include "base/events.h"
#include "base/string_ext.h"
#include "base/user_action.h"
#include "screens/sites/site_edit_logic.h"
#include "store/dbm.h"
#include "store/favorite_dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

void FavoriteLogic::onReady()
{
    m_reload.now();
    follow<SiteEvent>([this](const SiteEvent& event) {
        if (event.type == SiteType::favorite)
            m_reload.now();
    });
}

PageTask<> FavoriteLogic::load() { m_sites.setRecords(co_await Dbm::favorite().gets()); }

void FavoriteLogic::add() { SiteEditLogic::open(SiteEditLogic::Kind::favorite); }

void FavoriteLogic::edit(const QString& id)
{
    if (const int row = m_sites.rowOf(id); row >= 0)
        SiteEditLogic::open(SiteEditLogic::Kind::favorite, m_sites.records()[row]);
}

void FavoriteLogic::remove(const QString& id) { startForUser(Dbm::favorite().remove(id), u"common_delete"_qs); }

void FavoriteLogic::toggleTop(const QString& id)
{
    const int row = m_sites.rowOf(id);
    if (row < 0)
        return;
    // A copy, so the list shows the old state until it is loaded again.
    Site site = m_sites.records()[row];
    site.top = !site.top;
    startForUser(Dbm::favorite().update(site), u"common_pin"_qs);
}

void FavoriteLogic::open(const QString& id)
{
    if (const int row = m_sites.rowOf(id); row >= 0) {
        const Site& site = m_sites.records()[row];
        // As people type it, it may have no scheme.
        const QString start = StringExt::baseUrl(site.url);
        // Where baseUrl() gives nothing, the address goes on just as it is stored.
        Navigator::shared().open(QStringLiteral("/web"), {},
            {{"url", start.isEmpty() ? site.url : start}, {"title", site.name}, {"transcode", "true"}});
    }
}

}

/*
 * Serves one dialog for both search engines and favourites; the kind decides on the titles, the
 * checks and the store. open() hands a new logic to the overlay, setSite() takes over each edit as
 * a whole, and save() writes the result. Whether that adds or updates depends on whether a site
 * was given at the start.
 */
#include "screens/sites/site_edit_logic.h"

#include "base/reg_exps.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/engine_dbm.h"
#include "store/favorite_dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

void SiteEditLogic::open(Kind kind, const std::optional<Site>& site)
{
    Overlay overlay {QStringLiteral("Screens/SiteDialog.qml")};
    overlay.logic = std::make_unique<SiteEditLogic>(kind, site);
    Navigator::shared().show(Route::Dialog, std::move(overlay));
}

SiteEditLogic::SiteEditLogic(Kind kind, const std::optional<Site>& site)
    : m_kind(kind)
    , m_isNew(!site)
    , m_site {site.value_or(Site())}
{
}

QString SiteEditLogic::title() const
{
    if (m_kind == Kind::engine)
        return Trans::tr(m_isNew ? "mine_engine_add" : "mine_engine_edit");
    return Trans::tr(m_isNew ? "mine_fav_add" : "mine_fav_edit");
}

void SiteEditLogic::setSite(const EditedSite& site)
{
    m_site = site;
    emit siteChanged();
    touch();
}

QString SiteEditLogic::problemOf(const QString& url) const
{
    const auto words = QStringLiteral("{query}");
    if (url.isEmpty())
        return Trans::tr("form_urlIsRequired");
    if (!RegExps::url().hasMatch(url))
        return Trans::tr("form_invalidUrl");
    // The first problem found is the one shown. Only an engine needs the place for the search
    // words; a favourite passes without it.
    if (m_kind == Kind::engine && !url.contains(words))
        return Trans::tr("form_stringIsRequired", {{"m", words}});
    return {};
}

Task<bool> SiteEditLogic::save()
{
    // Cuts the form's EditedSite down to the plain Site that the store takes, and leaves the
    // form's own text untouched.
    Site site = m_site;
    // A copied address brings the end of its line along, which would end up in each search.
    site.url = site.url.trimmed();
    const bool isNew = m_isNew;
    if (m_kind == Kind::engine)
        co_await (isNew ? Dbm::engine().add(site) : Dbm::engine().update(site));
    else
        co_await (isNew ? Dbm::favorite().add(site) : Dbm::favorite().update(site));
    co_return true;
}

}

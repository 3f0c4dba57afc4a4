/*
 * Runs the sheet in which the user picks a source for discovery. The static choose opens it and
 * waits for its result; inside, each filter setter stores its value and calls loadAgain, which has
 * load fetch groups and sources anew. The sheet closes with a source only after hasCategories has
 * found something in it.
 */
#include "screens/discovery/discovery_sources.h"

#include "base/screen.h"
#include "base/user_action.h"
#include "model/book_source_explore.h"
#include "rules/source_pool.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "ui/dialogs/busy_overlay.h"
#include "ui/navigation/navigator.h"

namespace reader {

DiscoverySources::DiscoverySources()
    : m_sources({{"name", &BookSourceFields::bookSourceName}, {"group", &BookSourceFields::bookSourceGroup},
          {"url", &BookSourceFields::bookSourceUrl}, {"shown", &BookSourceFields::enabledExplore},
          {"chosen", [](const BookSourcePtr& source) { return source->bookSourceUrl == PrefsOther::discovery(); }}})
{
}

Task<BookSourcePtr> DiscoverySources::choose()
{
    const QVariant chosen = co_await Navigator::shared().show(
        Route::Sheet, {QStringLiteral("Screens/DiscoverySourceSheet.qml"), {}, nullptr, std::make_unique<DiscoverySources>()});
    // Closing without a choice leaves the variant empty, which turns into a null pointer here.
    co_return chosen.value<BookSourcePtr>();
}

Task<bool> DiscoverySources::hasCategories(BookSourcePtr source)
{
    // Without an address for discovery there is nothing to run, so the pool is spared.
    if (source->exploreUrl.isEmpty())
        co_return false;
    // The categories are kept from then on.
    co_return co_await runOnPool(
        [fields = BookSourceFields(*source), cancel = source->cancelToken] {
            // The worker gets its own BookSource built from copied fields, so it doesn't share the
            // caller's object. The cancel token is handed on, so that cancelling reaches the copy.
            BookSource copy(fields);
            copy.cancelToken = cancel;
            return !BookSourceExplore::getDiscoveryChildren(copy).isEmpty();
        },
        &sourcePool());
}

void DiscoverySources::onReady() { start(begin(), QStringLiteral("loading the sources")); }

PageTask<> DiscoverySources::begin()
{
    // The sheet opens on the type of the source in use, so this comes before the first load. If
    // that source is gone, the type stays 0.
    if (const BookSourcePtr current = co_await Dbm::bookSource().get(PrefsOther::discovery()))
        m_type = int(current->bookSourceType);
    loadAgain();
}

void DiscoverySources::setKeyword(const QString& keyword)
{
    m_keyword = keyword;
    loadAgain();
}

void DiscoverySources::setType(int type)
{
    m_type = type;
    // A group chosen under the old type may not exist under the new one, and the list would come
    // out empty.
    m_group.clear();
    loadAgain();
}

void DiscoverySources::setGroup(const QString& group)
{
    m_group = group;
    loadAgain();
}

void DiscoverySources::setAll(bool all)
{
    m_all = all;
    loadAgain();
}

void DiscoverySources::choose(const QString& url)
{
    if (const int row = m_sources.rowOf(url); row >= 0)
        start(closeWith(m_sources.records()[row]), QStringLiteral("choosing a source to discover"));
}

PageTask<> DiscoverySources::closeWith(BookSourcePtr source)
{
    // Lives until the coroutine ends, so it covers the check and the store's update on both ways
    // out.
    const auto busy = std::make_unique<Busy>();
    if (!co_await hasCategories(source)) {
        Screen::shared().toast(Trans::tr("discovery_switchFail"), ToastKind::error);
        co_return;
    }
    // Another one would come in place of a hidden source.
    if (!source->enabledExplore)
        co_await Dbm::bookSource().toggleExplore(source->bookSourceUrl, true);
    close(QVariant::fromValue(source));
}

void DiscoverySources::toggleShown(const QString& url)
{
    m_sources.change(url, [this](BookSourcePtr& source) {
        // The row changes first and the store follows; the reload then brings the list in line
        // with the filters.
        source->enabledExplore = !source->enabledExplore;
        startForUser(Dbm::bookSource().toggleExplore(source->bookSourceUrl, source->enabledExplore),
            source->enabledExplore ? u"discovery_show"_qs : u"discovery_hide"_qs, [self = QPointer(this)] {
                // The sheet may have been closed in the meantime.
                if (self)
                    self->m_reload.now();
            });
    });
}

void DiscoverySources::loadAgain()
{
    // Views show the new filter at once; load emits again when the lists are there.
    emit changed();
    m_reload.now();
}

PageTask<> DiscoverySources::load()
{
    // The chosen group isn't passed here, so the other groups stay on offer while one is selected.
    const auto groups = co_await Dbm::bookSource().getDiscoveryGroupsWithCount(m_all, m_keyword, m_type);
    auto sources = co_await Dbm::bookSource().getDiscoveries(m_all, m_group, m_keyword, m_type);
    sources.removeIf([](const BookSourcePtr& source) { return source->exploreUrl.isEmpty(); });
    m_groups.clear();
    for (const auto& [group, count] : groups) {
        if (!group.isEmpty())
            m_groups.append(group);
    }
    m_sources.setRecords(sources);
    emit changed();
}

}

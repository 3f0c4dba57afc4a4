#include "screens/discovery/discovery_sources.h"

#include "base/screen.h"
#include "model/book_source_explore.h"
#include "rules/source_pool.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "ui/dialogs/busy_overlay.h"
#include "ui/navigation/navigator.h"

namespace reader {

void DiscoverySourceList::setSources(const QList<BookSourcePtr>& sources)
{
    beginResetModel();
    m_sources = sources;
    endResetModel();
}

QVariant DiscoverySourceList::data(const QModelIndex& index, int role) const
{
    const BookSourcePtr source = m_sources.value(index.row());
    if (!source)
        return {};
    switch (role) {
    case Name:
        return source->bookSourceName;
    case Group:
        return source->bookSourceGroup;
    case Url:
        return source->bookSourceUrl;
    case Shown:
        return source->enabledExplore;
    case Chosen:
        return source->bookSourceUrl == PrefsOther::discovery();
    default:
        return {};
    }
}

QHash<int, QByteArray> DiscoverySourceList::roleNames() const
{
    return {{Name, "name"}, {Group, "group"}, {Url, "url"}, {Shown, "shown"}, {Chosen, "chosen"}};
}

Task<BookSourcePtr> DiscoverySources::choose()
{
    const QVariant chosen = co_await Navigator::shared().show(
        Route::Sheet, {QStringLiteral("Screens/DiscoverySourceSheet.qml"), {}, nullptr, std::make_unique<DiscoverySources>()});
    co_return chosen.value<BookSourcePtr>();
}

Task<bool> DiscoverySources::hasCategories(BookSourcePtr source)
{
    if (source->exploreUrl.isEmpty())
        co_return false;
    // They are kept from then on.
    co_return co_await runOnPool(
        [fields = BookSourceFields(*source)] { return !BookSourceExplore::getDiscoveryChildren(BookSource(fields)).isEmpty(); },
        &sourcePool());
}

void DiscoverySources::onReady()
{
    start(
        [](QPointer<DiscoverySources> self) -> Task<> {
            const BookSourcePtr current = co_await Dbm::bookSource().get(PrefsOther::discovery());
            if (!self)
                co_return;
            if (current)
                self->m_type = int(current->bookSourceType);
            co_await load(self);
        }(this),
        QStringLiteral("loading the sources"));
}

void DiscoverySources::setKeyword(const QString& keyword)
{
    m_keyword = keyword;
    reload();
}

void DiscoverySources::setType(int type)
{
    m_type = type;
    m_group.clear();
    reload();
}

void DiscoverySources::setGroup(const QString& group)
{
    m_group = group;
    reload();
}

void DiscoverySources::setAll(bool all)
{
    m_all = all;
    reload();
}

void DiscoverySources::choose(int row)
{
    start(
        [](QPointer<DiscoverySources> self, BookSourcePtr source) -> Task<> {
            const auto busy = std::make_unique<Busy>();
            const bool works = co_await hasCategories(source);
            if (!works)
                Screen::shared().toast(Trans::tr("discovery_switchFail"), ToastKind::error);
            else if (self)
                self->close(QVariant::fromValue(source));
        }(this, m_sources.sources().at(row)),
        QStringLiteral("choosing a source to discover"));
}

void DiscoverySources::toggleShown(int row)
{
    const BookSourcePtr source = m_sources.sources().at(row);
    source->enabledExplore = !source->enabledExplore;
    m_sources.update(row);
    start(
        [](BookSourcePtr source) -> Task<> {
            co_await Dbm::bookSource().toggleExplore(source->bookSourceUrl, source->enabledExplore);
        }(source),
        QStringLiteral("hiding a source"));
}

void DiscoverySources::reload()
{
    emit changed();
    runLoad(load(this), QStringLiteral("loading the sources"));
}

Task<> DiscoverySources::load(QPointer<DiscoverySources> self)
{
    const int load = ++self->m_load;
    const auto groups = co_await Dbm::bookSource().getDiscoveryGroupsWithCount(self->m_all, self->m_keyword, self->m_type);
    if (!self || self->m_load != load)
        co_return;
    auto sources = co_await Dbm::bookSource().getDiscoveries(self->m_all, self->m_group, self->m_keyword, self->m_type);
    if (!self || self->m_load != load)
        co_return;
    sources.removeIf([](const BookSourcePtr& source) { return source->exploreUrl.isEmpty(); });
    self->m_groups.clear();
    for (const auto& [group, count] : groups) {
        if (!group.isEmpty())
            self->m_groups.append(group);
    }
    self->m_sources.setSources(sources);
    emit self->changed();
}

}

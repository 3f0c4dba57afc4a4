/*
 * Picks a source to discover and holds one ChildBooksLogic for each of its categories. The source
 * on screen follows the preference: chooseSource just writes it, its change handler asks m_reload,
 * and changeDiscovery finds the source and passes it to show. The tab is remembered by its
 * category's address, not its position.
 */
#include "screens/discovery/discovery_logic.h"

#include "base/events.h"
#include "model/discovery.h"
#include "screens/discovery/discovery_sources.h"
#include "settings/prefs_other.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/get_navigation_ext.h"

#include <algorithm>

namespace reader {

namespace {

// The same source, apart from how well it works.
bool isSame(BookSourceFields a, const BookSourceFields& b)
{
    // Both values are made equal in the copy, so that the comparison of the JSON can't differ by
    // them.
    a.weight = b.weight;
    a.respondTime = b.respondTime;
    return a.toJson() == b.toJson();
}

}

QList<QObject*> DiscoveryLogic::children() const
{
    QList<QObject*> children;
    for (const auto& child : m_children)
        children.append(child.get());
    return children;
}

void DiscoveryLogic::setTab(int tab)
{
    // Negative numbers are refused before the cast, which would turn them into huge ones. With
    // three categories, 0 to 2 pass.
    if (tab == m_tab || tab < 0 || std::size_t(tab) >= m_children.size())
        return;
    m_tab = tab;
    emit tabChanged();
    PrefsOther::discoveryChild.set(m_children[std::size_t(tab)]->url());
}

void DiscoveryLogic::chooseSource()
{
    start(
        []() -> Task<> {
            // The preference brings the source on the screen.
            if (const BookSourcePtr source = co_await DiscoverySources::choose())
                PrefsOther::discovery.set(source->bookSourceUrl);
        }(),
        QStringLiteral("choosing a source to discover"));
}

void DiscoveryLogic::onReady()
{
    m_reload.now();
    follow<SourceEvent>([this](const SourceEvent& event) {
        // Changes that don't touch discovery count just while the main page is the current route.
        if (event.updateExplore || GetNavigationExt::isRoute(QStringLiteral("/")))
            m_reload.soon();
    });
    keep(PrefsOther::discovery.onChange([this] { m_reload.soon(); }));
}

PageTask<> DiscoveryLogic::changeDiscovery()
{
    QList<BookSourcePtr> sources;
    // The preferred source is tried first, but not if it was deleted, disabled or hidden from
    // discovery; then the store's top ten take over.
    if (const QString preferred = PrefsOther::discovery(); !preferred.isEmpty()) {
        const BookSourcePtr source = co_await Dbm::bookSource().get(preferred);
        if (source && source->enabled && source->enabledExplore)
            sources.append(source);
    }
    sources += co_await Dbm::bookSource().getTopTenDiscovery();
    BookSourcePtr found;
    for (const BookSourcePtr& source : std::as_const(sources)) {
        // Finding the categories may run a script, so the search stops at the first source that
        // has some. If none has, show gets null and empties the page.
        if (!co_await DiscoverySources::hasCategories(source))
            continue;
        found = source;
        break;
    }
    show(found);
}

void DiscoveryLogic::show(const BookSourcePtr& source)
{
    // The user stays where they are.
    if (source == m_source || (source && m_source && isSame(*source, *m_source)))
        return;
    // Must be worked out before m_source is replaced. The same address with other content means
    // that the source was edited.
    const bool wasEdited = source && m_source && source->bookSourceUrl == m_source->bookSourceUrl;
    m_source = source;
    // Views still look at them until they are told.
    auto old = std::exchange(m_children, {});
    if (source) {
        for (const DiscoveryChildPtr& child : source->discovery().children) {
            // Other rules may read other books.
            if (wasEdited)
                child->books.clear();
            m_children.push_back(std::make_unique<ChildBooksLogic>(source, child));
        }
    }
    // Looks for the remembered category in the new source. If it isn't there, or there are no
    // categories, the tab is 0.
    const auto last = std::ranges::find(m_children, PrefsOther::discoveryChild(), &ChildBooksLogic::url);
    m_tab = last == m_children.end() ? 0 : int(last - m_children.begin());
    emit sourceChanged();
    emit tabChanged();
    // The signals above have told the views by now. Deletion still waits for the event loop, and
    // release keeps the unique_ptr from deleting the object at once.
    for (auto& child : old)
        child.release()->deleteLater();
}

}

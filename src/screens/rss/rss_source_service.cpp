/*
 * Keeps the user's feeds in two lists, those that match the current query and the ones among them
 * that are switched on, and carries out what the user does with them. A change goes to the store
 * first; a reload, started by a feed event or a removal, reads the feeds anew and fills both
 * lists. Actions find a feed by its address and hold it by shared pointer, so a reload in between
 * takes nothing from them. Deleting and moving a selection copy its addresses before they wait,
 * since the selection may change meanwhile.
 */
#include "screens/rss/rss_source_service.h"

#include "base/events.h"
#include "model/source_ext.h"
#include "rules/rss_source_analyze.h"
#include "rules/source_hosts.h"
#include "rules/source_texts.h"
#include "settings/ask_to_delete.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"
#include "ui/dialogs/import_dialog.h"
#include "ui/groups/common_group_logic.h"
#include "ui/navigation/navigator.h"
#include "ui/web/open_link.h"

#include <algorithm>

namespace reader {

namespace {

// An order of 9 or more counts as pinned. Switching sets one of these two: a feed with 12 becomes
// 2, one with 2 becomes 9.
constexpr qint64 pinned = 9;
constexpr qint64 unpinned = 2;

QList<FilterGroup> filters()
{
    return {
        {"source_status", {},
            {
                {"rssSource_filter_enabled", "enabled == 1"},
                {"rssSource_filter_disabled", "enabled == 0"},
                {"rssSource_filter_singleUrl", "single_url == 1"},
                {"rssSource_filter_sort", "single_url == 0"},
            }},
        {"source_type_title", {},
            {
                {"rssSource_filter_style_0", "article_style == 0"},
                {"rssSource_filter_style_1", "article_style == 1"},
                {"rssSource_filter_style_2", "article_style == 2"},
            }},
        {"source_sort", {},
            {
                {"rssSource_filter_name", R"(sort:"source_name")"},
                {"rssSource_filter_url", R"(sort:"source_url")"},
            }},
    };
}

QList<RssSourceList::Role> roles()
{
    // Both helpers turn a field into a function that reads it from a feed. The address isn't
    // shortened: it is the key by which toggle, open and actions find the feed.
    const auto member = [](auto field) { return [field](const RssSourcePtr& source) { return (*source).*field; }; };
    // Imported ones may hold whole books, which take a view long.
    const auto text = [](auto field) { return [field](const RssSourcePtr& source) { return shortened((*source).*field); }; };
    return {{"url", member(&RssSourceFields::sourceUrl)}, {"name", text(&RssSourceFields::sourceName)},
        {"group", text(&RssSourceFields::sourceGroup)}, {"picture", member(&RssSourceFields::sourceIcon)},
        {"single", member(&RssSourceFields::singleUrl)}, {"sourceEnabled", member(&RssSourceFields::enabled)}};
}

Task<> openFeed(RssSourcePtr source)
{
    SourceHosts::open(*source);
    if (source->singleUrl) {
        auto busy = Screen::shared().busy();
        // Scripts may compute the address.
        const QString address = (co_await RssSourceAnalyze::getSingleUrl(source->copyWith())).value_or(source->sourceUrl);
        // Shown as a page, a feed would be nothing but its code.
        const bool isPlain = source->sortUrl.isEmpty() && source->ruleArticles.isEmpty();
        // The check runs only for a plain feed. An address that turns out to be a feed leaves this
        // branch and opens as a list of articles, like feeds with categories.
        const bool isFeed = isPlain && co_await RssSourceAnalyze::isFeed(source->copyWith(), address);
        busy.reset();
        if (!isFeed) {
            Navigator::shared().open(QStringLiteral("/web"), visitFor(source.get()),
                {{"url", address}, {"title", source->sourceName}, {"transcode", "true"}});
            co_return;
        }
    }
    Navigator::shared().open(QStringLiteral("/rssSort"), QVariant::fromValue(source));
}

Task<> togglePin(RssSourcePtr source)
{
    // Changes a copy, so that the listed record stays as it is while the store is written.
    RssSourceFields changed = *source;
    changed.customOrder = source->customOrder >= pinned ? unpinned : pinned;
    co_await Dbm::rssSource().update(changed, *source);
}

void edit(const RssSourcePtr& source)
{
    Navigator::shared().open(QStringLiteral("/rssSource/edit"), QVariant::fromValue(source));
}

Json toJson(const QList<RssSourceFields>& sources)
{
    Json list = Json::array();
    for (const RssSourceFields& source : sources)
        list.push_back(source.toJson());
    return list;
}

}

RssSourceService& RssSourceService::shared()
{
    // Made at the first call and never deleted, so its destructor doesn't run while the program
    // exits.
    static auto* service = new RssSourceService;
    return *service;
}

// The scope is given m_reload, which the class declares before it. With the two fields swapped, it
// would get an object that isn't built yet.
RssSourceService::RssSourceService()
    : m_list(roles(), Hidden::staysSelected)
    , m_enabled(roles(), Hidden::staysSelected)
    , m_scope(SourceScope::Of::feeds, filters(), m_reload)
{
    m_changes = Event::bus().on<RssSourceEvent>([this](const RssSourceEvent&) { m_reload.soon(); });
}

PageTask<> RssSourceService::load()
{
    // Taken once, before the first wait: the scope may change while the store is read, and
    // m_loaded must name the query that these feeds answer.
    const SourceScope::Query query = m_scope.query();
    const auto groups = co_await Dbm::rssSource().getGroups();
    const auto sources = co_await Dbm::rssSource().gets(query.filters, query.groups, query.keyword);
    if (groups != m_groups) {
        m_groups = groups;
        emit groupsChanged();
    }
    // Finding nothing may just mean that the chosen groups are gone. If some were dropped for
    // that, this result answers an outdated query, and the lists stay as they are.
    if (sources.isEmpty() && !query.groups.isEmpty() && m_scope.dropGroupsBut(groups))
        co_return;
    // Compared before m_loaded is overwritten; it tells both lists whether the records answer the
    // same query as the last ones.
    const bool isSame = query == m_loaded;
    m_loaded = query;
    m_list.setRecords(sources, isSame);
    // Unless something hides them, those that aren't listed are gone.
    if (query == SourceScope::Query())
        m_list.deselectUnlisted();
    QList<RssSourcePtr> enabled = sources;
    enabled.removeIf([](const RssSourcePtr& source) { return !source->enabled; });
    m_enabled.setRecords(enabled, isSame);
}

void RssSourceService::setShown(bool shown)
{
    // Read by changeSelected after its wait. The resets below run on opening as well as on
    // closing.
    m_isShown = shown;
    m_editor.setActive(false);
    m_list.clearSelection();
    m_scope.filter()->clear();
    m_scope.setGroups({});
}

Actions RssSourceService::menu()
{
    return {
        {"source_create", "add_circle", [] { Navigator::shared().open(QStringLiteral("/rssSource/edit")); }},
        {"source_group", "folder_open", [this] { return m_scope.chooseGroups(); }},
        {"source_merge_commit", "join", [] { Navigator::shared().open(QStringLiteral("/source/merge")); }},
        {"common_import", "download", [] { ImportDialog::open({ImportType::rssSource}); }},
    };
}

void RssSourceService::toggle(const QString& url, bool enabled) { startForUser(store(url, enabled), u"source_operation"_qs); }

Task<> RssSourceService::store(QString url, bool enabled)
{
    // The list follows only when the store has changed a row; otherwise it keeps showing the old
    // state.
    if (co_await Dbm::rssSource().toggle(url, enabled) > 0)
        m_list.change(url, [enabled](const RssSourcePtr& source) { source->enabled = enabled; });
}

void RssSourceService::open(const QString& url)
{
    if (const int row = m_list.rowOf(url); row >= 0)
        startForUser(openFeed(m_list.records()[row]), u"common_explore"_qs);
}

Actions RssSourceService::actions(const QString& url)
{
    // A reload may have taken the feed off the list; then there is nothing to offer.
    const int row = m_list.rowOf(url);
    if (row < 0)
        return {};
    const RssSourcePtr source = m_list.records()[row];
    // When this is empty, the login action is switched off.
    const QString login = SourceExt::loginPage(source->sourceUrl, source->loginUrl);
    const auto sayUnsupported = [] { Screen::shared().toast(Trans::tr("common_unsupported")); };
    return {
        {source->customOrder >= pinned ? "common_unpin" : "common_pin", "keep", [source] { return togglePin(source); }},
        {"source_toLogin", "login", [=] { return openLogin(source, login, source->sourceName); }, !login.isEmpty()},
        {"common_edit", "edit", [source] { edit(source); }},
        {"common_explore", "travel_explore", [source] { return openFeed(source); }},
        {"source_debug", "bug_report", sayUnsupported},
        {"source_disableDiscovery", "explore_off", sayUnsupported},
        {"common_delete", "delete", [this, url] { return remove({url}); }},
    };
}

Actions RssSourceService::bulkActions()
{
    const bool any = m_list.selectedCount() > 0;
    // With three selected and one of them off, this is false, and the action switches all three
    // on. Only when all are on does it switch them off. No selection gives true as well, but then
    // the actions are disabled by any.
    const bool enabled = std::ranges::all_of(
        m_list.records(), [this](const RssSourcePtr& source) { return !m_list.isSelected(source) || source->enabled; });
    return {
        {"common_delete", "delete", [this] { return removeSelected(); }, any},
        {enabled ? "common_disable" : "common_enable", enabled ? "comments_disabled" : "comment",
            [this, enabled] {
                return changeSelected(
                    [enabled](const QStringList& urls) { return Dbm::rssSource().toggleMulti(urls, !enabled); });
            },
            any},
        {"shelf_moveTo", "drive_file_move", [this] { return moveSelected(); }, any},
        {"common_export", "upload", [this] { return exportSelected(); }, any},
    };
}

Task<> RssSourceService::changeSelected(Change change)
{
    // Held until the change is through. Whether the page is still shown is asked only afterwards,
    // as the user can leave it meanwhile.
    const auto busy = Screen::shared().busy();
    co_await change(m_list.selectedKeys());
    if (m_isShown)
        Screen::shared().toast(Trans::tr("common_completed"));
}

Task<> RssSourceService::removeSelected()
{
    const QStringList urls = m_list.selectedKeys();
    // Removes the addresses that the question counted, not the keys that changeSelected passes:
    // those are read after the answer and may differ.
    if (co_await askToDelete(urls.size()))
        co_await changeSelected([=, this](const QStringList&) { return remove(urls); });
}

Task<qint64> RssSourceService::remove(QStringList urls)
{
    const qint64 removed = co_await Dbm::rssSource().removeIds(urls);
    // Hidden feeds stay selected in this list, so removed ones have to be deselected here.
    m_list.deselect(urls);
    m_reload.now();
    co_return removed;
}

Task<> RssSourceService::moveSelected()
{
    const QStringList urls = m_list.selectedKeys();
    // Without a choice nothing is moved, and the feeds stay selected.
    const auto group = co_await CommonGroupLogic::pick(CommonGroupAdapter::feeds());
    if (!group)
        co_return;
    co_await Dbm::rssSource().moveTo(urls, *group);
    m_list.deselect(urls);
}

Task<> RssSourceService::exportSelected()
{
    // Thousands take longer to free than a frame: the pool takes them.
    const auto sources = std::make_shared<QList<RssSourceFields>>(co_await Dbm::rssSource().getAllOf(m_list.selectedKeys()));
    // The exchange empties the shared list and hands its records to toJson as a temporary, so they
    // are freed where the function runs. That works once: a second call would find no feeds.
    co_await exportRecords([sources] { return toJson(std::exchange(*sources, {})); }, QStringLiteral("import_type_rssSource"),
        QStringLiteral("mine_main_rssSource"));
}

}

/*
 * Shows groups in one of two modes: choosing selects any number and closes with their names,
 * moving closes with the one that was tapped. The adapter reads and changes the stored groups, so
 * the same code serves sources and feeds. Renaming and removing change the visible list at once,
 * then start the stored change and load again from its callback. Names that were added live only
 * in m_added, and load() merges them with the stored ones.
 */
#include "ui/groups/common_group_logic.h"

#include "base/screen.h"
#include "books/import/source_edits.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

Deferred<QVariant> open(std::unique_ptr<CommonGroupLogic> logic)
{
    Overlay overlay {QStringLiteral("Ui/CommonGroupSheet.qml")};
    overlay.logic = std::move(logic);
    return Navigator::shared().show(Route::Sheet, std::move(overlay));
}

bool isName(const QString& name)
{
    if (name.isEmpty())
        Screen::shared().toast(Trans::tr("form_nameIsRequired"), ToastKind::error);
    return !name.isEmpty();
}

}

CommonGroupAdapter CommonGroupAdapter::sources()
{
    return {[](QString keyword) { return Dbm::bookSource().getGroups(keyword); }, SourceEdits::removeGroups,
        SourceEdits::renameGroup};
}

CommonGroupAdapter CommonGroupAdapter::feeds()
{
    return {[](QString keyword) { return Dbm::rssSource().getGroups(keyword); }, SourceEdits::removeFeedGroups,
        SourceEdits::renameFeedGroup};
}

CommonGroupLogic::CommonGroupLogic(CommonGroupAdapter adapter, const QStringList& chosen, Type type)
    : m_adapter(std::move(adapter))
    , m_type(type)
{
    // Selected before any records are loaded. Names that turn out not to exist are dropped by the
    // first load without a filter.
    m_groups.select(chosen);
    connect(&m_groups, &RecordModel::selectionChanged, this, &CommonGroupLogic::actionsChanged);
    connect(&m_groups, &RecordModel::countChanged, this, &CommonGroupLogic::actionsChanged);
}

Task<std::optional<QStringList>> CommonGroupLogic::choose(CommonGroupAdapter adapter, QStringList chosen)
{
    const QVariant result = co_await open(std::make_unique<CommonGroupLogic>(std::move(adapter), chosen));
    // Dismissing gives an invalid variant and so no value, while an empty list is a real choice of
    // nothing.
    co_return result.isValid() ? std::optional(result.toStringList()) : std::nullopt;
}

Task<std::optional<QString>> CommonGroupLogic::pick(CommonGroupAdapter adapter)
{
    const QVariant result = co_await open(std::make_unique<CommonGroupLogic>(std::move(adapter), QStringList(), Type::move));
    // An empty string is a valid result, meaning out of all groups; callers must tell it apart
    // from no value.
    co_return result.isValid() ? std::optional(result.toString()) : std::nullopt;
}

Actions CommonGroupLogic::actions()
{
    if (picks()) {
        return {
            {"common_add", "add", [this] { emit adding(); }}, {"shelf_moveOut", "drive_file_move", [this] { close(QString()); }}};
    }
    // The first action turns into its opposite once everything is selected, and its badge shows
    // the number selected.
    const bool all = m_groups.areAllSelected();
    Action select(all ? "source_deselect" : "source_select", all ? "deselect" : "select_all", [this] { m_groups.toggleAll(); });
    select.badge = m_groups.selectedCount();
    // What has no group can't lose it.
    const bool any = std::ranges::any_of(m_groups.selectedKeys(), [](const QString& name) { return !name.isEmpty(); });
    return {select, {"common_delete", "delete", [this] { return removeChosen(); }, any},
        {"common_commit", "done", [this] { close(chosen()); }}};
}

void CommonGroupLogic::filter(const QString& keyword)
{
    m_keyword = keyword;
    m_reload.now();
}

void CommonGroupLogic::tap(int row)
{
    if (picks())
        close(m_groups.records().at(row).name);
    else
        m_groups.toggle(row);
}

void CommonGroupLogic::rename(const QString& name, const QString& newName)
{
    const QString now = newName.trimmed();
    // The entry without a group can't be renamed, and an unchanged name needs no work. isName()
    // comes last because it shows an error for an empty name.
    if (now == name || name.isEmpty() || !isName(now))
        return;
    // Changes the tile at once, without waiting for storage.
    m_groups.change(name, [now](GroupName& group) { group.name = now; });
    // An added group isn't stored yet, so changing it in the list of added names is enough.
    if (const auto added = m_added.indexOf(name); added >= 0)
        m_added[added] = now;
    else
        startForUser(m_adapter.renameGroup(name, now), QStringLiteral("group_menu_rename"), [self = QPointer(this)] {
            if (self)
                self->m_reload.now();
        });
}

void CommonGroupLogic::add(const QString& name)
{
    if (!isName(name.trimmed()))
        return;
    // Kept apart from the stored names, so that it survives each reload and is listed whatever the
    // filter says.
    m_added.append(name.trimmed());
    m_reload.now();
}

PageTask<> CommonGroupLogic::removeChosen()
{
    QStringList names = m_groups.selectedKeys();
    // The entry without a group may be selected too, but it is no group that could be removed, nor
    // does it count in the question.
    names.removeAll(QString());
    const QString question = Trans::tr("source_groupRemoveTips", {{"m", QString::number(names.size())}});
    if (!co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), question))
        co_return;
    // The tiles go at once, and the names leave the selection with them, before the stored groups
    // change.
    QList<GroupName> left = m_groups.records();
    left.removeIf([&](const GroupName& group) { return names.contains(group.name); });
    m_groups.deselect(names);
    m_groups.setRecords(left);
    startForUser(m_adapter.removeGroups(names), QStringLiteral("common_delete"), [self = QPointer(this), names] {
        if (!self)
            return;
        // Selects the names again before loading: groups that are still listed then come back as
        // selected, and load() drops the others from the selection if there is no filter.
        self->m_groups.select(self->chosen() + names);
        self->m_reload.now();
    });
}

PageTask<> CommonGroupLogic::load()
{
    const QStringList stored = co_await m_adapter.getGroups(m_keyword);
    // The empty name comes first, then the stored groups, then the added ones. An added group that
    // has been stored since would appear twice, so duplicates go; the first of each stays in
    // place.
    QStringList names = QStringList(QString()) + stored + m_added;
    names.removeDuplicates();
    QList<GroupName> groups;
    for (const QString& name : std::as_const(names))
        groups.append({name});
    // Hundreds of tiles take longer than a frame.
    constexpr qsizetype step = 16;
    // An empty list with 40 groups to come shows 16, then 32, then all 40, with a pause for other
    // work between. A reload starts from the count already shown, so the list doesn't shrink and
    // grow again.
    for (qsizetype shown = std::max<qsizetype>(m_groups.count(), step); shown < groups.size(); shown += step) {
        m_groups.setRecords(groups.first(shown));
        co_await roundRobin();
    }
    m_groups.setRecords(groups);
    // Unless the filter hides them, those that aren't listed are gone.
    if (m_keyword.isEmpty())
        m_groups.deselectUnlisted();
}

}

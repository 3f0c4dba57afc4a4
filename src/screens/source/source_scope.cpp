/*
 * Holds the words, groups and filter that narrow a list, and asks for a reload when words or
 * groups change. The member is set first, so listeners and the reload find the new value.
 */
#include "screens/source/source_scope.h"

#include "base/events.h"
#include "ui/groups/common_group_logic.h"

namespace reader {

SourceScope::SourceScope(Of kind, QList<FilterGroup> filters, Reload& reload)
    : m_kind(kind)
    , m_filter(std::move(filters))
    , m_reload(reload)
{
    m_renames = Event::bus().on<SourceGroupEvent>([this](const SourceGroupEvent& event) {
        const QStringList groups = event.renamedIn(m_groups);
        // The list has been loaded since the sources changed, but with the old names.
        if (event.areFeeds == (m_kind == Of::feeds) && groups != m_groups)
            setGroups(groups);
    });
}

void SourceScope::search(const QString& text)
{
    m_keyword = text;
    emit changed();
    m_reload.now();
}

void SourceScope::setGroups(const QStringList& groups)
{
    m_groups = groups;
    emit changed();
    m_reload.now();
}

bool SourceScope::dropGroupsBut(const QStringList& known)
{
    QStringList left = m_groups;
    left.removeIf([&](const QString& group) { return !known.contains(group); });
    // Nothing was dropped. A reload here would make a list that stays empty load again without
    // end.
    if (left == m_groups)
        return false;
    setGroups(left);
    return true;
}

Task<> SourceScope::chooseGroups()
{
    const auto groups = co_await CommonGroupLogic::choose(
        m_kind == Of::feeds ? CommonGroupAdapter::feeds() : CommonGroupAdapter::sources(), m_groups);
    // No answer keeps the chosen groups, while an empty list clears them.
    if (groups)
        setGroups(*groups);
}

}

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
        if (event.areFeeds == (m_kind == Of::feeds))
            m_groups = event.renamedIn(m_groups);
        emit changed();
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

Task<> SourceScope::chooseGroups()
{
    const auto groups = co_await CommonGroupLogic::choose(
        m_kind == Of::feeds ? CommonGroupAdapter::feeds() : CommonGroupAdapter::sources(), m_groups);
    if (groups)
        setGroups(*groups);
}

}

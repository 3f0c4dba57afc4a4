/*
 * Numbers the roles, `selected` first and the given names after it, and tells views of a new
 * selection.
 */
#include "ui/lists/record_list.h"

namespace reader {

QHash<int, QByteArray> RecordModel::roleNames() const
{
    QHash<int, QByteArray> names {{selectedRole, "selected"}};
    for (int i = 0; i < m_roles.size(); ++i)
        names.insert(selectedRole + 1 + i, m_roles[i]);
    return names;
}

void RecordModel::announceSelection()
{
    // An empty list has no rows to name.
    if (count() > 0)
        emit dataChanged(index(0), index(count() - 1), {selectedRole});
    emit selectionChanged();
}

}

#include "ui/lists/list_filter.h"

#include <algorithm>

namespace reader {

void ListFilter::setKeyword(const QString& keyword)
{
    if (keyword == m_keyword)
        return;
    m_keyword = keyword;
    emit changed();
}

QStringList ListFilter::values() const
{
    QStringList values;
    for (const FilterGroup& section : m_choices) {
        if (!section.selected.isEmpty())
            values.append(section.selected);
    }
    return values;
}

QVariantList ListFilter::sections() const
{
    QVariantList sections;
    for (const FilterGroup& section : m_choices) {
        QStringList items;
        for (const FilterItem& item : section.items)
            items.append(item.label);
        sections.append(QVariantMap {{"title", section.title}, {"items", items}});
    }
    return sections;
}

QList<int> ListFilter::chosen() const
{
    QList<int> chosen;
    for (const FilterGroup& section : m_choices) {
        const auto item = std::ranges::find(section.items, section.selected, &FilterItem::value);
        chosen.append(item == section.items.end() ? -1 : int(item - section.items.begin()));
    }
    return chosen;
}

void ListFilter::tap(int section, int item)
{
    m_choices[section].tap(m_choices[section].items.at(item));
    emit chosenChanged();
}

void ListFilter::confirm()
{
    m_shown = false;
    emit shownChanged();
    emit changed();
}

void ListFilter::reset()
{
    if (!isActive())
        return;
    for (FilterGroup& section : m_choices)
        section.selected.clear();
    emit chosenChanged();
    emit changed();
}

void ListFilter::setGroups(const QStringList& groups)
{
    if (groups == m_groups)
        return;
    m_groups = groups;
    emit changed();
}

}

/*
 * Each section keeps its choice as an item's value, empty for none, and what views and queries
 * read is worked out from that on each call. Changes end in changed(), which tells readers to ask
 * again.
 */
#include "ui/lists/list_filter.h"

#include <algorithm>

namespace reader {

QVariantList ListFilter::sections() const
{
    QVariantList sections;
    for (const FilterGroup& section : m_sections) {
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
    for (const FilterGroup& section : m_sections) {
        // The choice is kept by value, so its place is searched for: the third item's value gives
        // 2, a value that no item has gives -1.
        const auto item = std::ranges::find(section.items, section.selected, &FilterItem::value);
        chosen.append(item == section.items.end() ? -1 : int(item - section.items.begin()));
    }
    return chosen;
}

QStringList ListFilter::values() const
{
    QStringList values;
    for (const FilterGroup& section : m_sections) {
        if (!section.selected.isEmpty())
            values.append(section.selected);
    }
    return values;
}

void ListFilter::tap(int section, int item)
{
    m_sections[section].tap(m_sections[section].items.at(item));
    emit changed();
}

void ListFilter::clear()
{
    // With nothing chosen there is no change to announce.
    if (!isActive())
        return;
    for (FilterGroup& section : m_sections)
        section.selected.clear();
    emit changed();
}

}
